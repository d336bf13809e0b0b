/*
 * Checks that text typed outside of notes outlives a killed browser. Each entry of `fields` leads
 * from the home screen to one field and returns its locator. The test puts a chat and a task on
 * the service, then takes the entries in turn: it opens the field, types, kills the browser,
 * starts it again and looks for the words. The rounds share one account and one device, so each
 * builds on what the earlier ones left.
 */
import { expect, test } from 'vitest';
import { type Device, openApp } from './app';

/**
 * Screens may hold buttons of the same name; the last visible one is taken. `exact` has no effect
 * on a regular expression.
 */
const press = ({ page }: Device, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true }).last().click();
async function go(device: Device, section: RegExp) {
  await press(device, 'Menu');
  await device.page.getByRole('link', { name: section }).click();
}
const message = (device: Device) => device.page.getByPlaceholder('Type a message…');

/** Where people write more than a word outside of notes, and how they get there. */
const fields = {
  'the scratch pad': async (device: Device) => device.page.getByRole('textbox', { name: 'Scratch pad' }),
  async 'a new task'(device: Device) {
    await go(device, /^Tasks/);
    await press(device, 'Options for tasks');
    await press(device, 'New task');
    return device.page.getByPlaceholder('What needs to be done?');
  },
  async 'an old task'(device: Device) {
    await go(device, /^Tasks/);
    await device.page.getByRole('button', { name: 'Call: ' }).click();
    return device.page.getByPlaceholder('What needs to be done?');
  },
  async 'the first message to somebody'(device: Device) {
    await go(device, /^Work Chat/);
    await press(device, 'New WorkChat');
    return message(device);
  },
  async 'a message in a chat'(device: Device) {
    await go(device, /^Work Chat/);
    await device.page
      .getByText(/^ben@example/)
      .first()
      .click();
    return message(device);
  },
};

test('every letter that was typed outside of notes is there after the browser was killed', async () => {
  const { app, device } = await openApp();
  app.service.accounts.create({ email: 'ann@example.com', password: 'secret1' });
  await device.enter('ann@example.com', 'secret1');
  // This makes the chat that `a message in a chat` later finds by “ben@example”.
  await device.ask(
    'mutation { threadCreate(participants: [], emails: ["ben@example.com"], message: "Hello") { result } }',
  );
  type Place = { taskGroupID: string; defaultTaskNoteID: string };
  // The task below needs the ids of both its note and its group, so these are made first.
  const place = await device.ask<Place>(`mutation {
    taskGroupCreateDefaultTaskNoteUpsert(defaultTaskNoteLabel: "To do", noteContent: "") {
      result { taskGroupID defaultTaskNoteID }
    }
  }`);
  await device.ask(
    `mutation ($note: String!, $group: String!) {
      taskCreate(container: $note, taskGroupNoteLevelID: $group, label: "Call: ", sortWeight: "5") { result }
    }`,
    { note: place.defaultTaskNoteID, group: place.taskGroupID },
  );
  const wait = (ms: number) => new Promise((done) => setTimeout(done, ms));
  // Five rounds, each with a reload, a kill and a restart, share the 240 seconds given at the end.
  for (const [name, open] of Object.entries(fields)) {
    // The entry's own name is part of the words, so a text left from another round can't pass for
    // this one.
    const words = `Ask the plumber about ${name}`;
    // Nothing lies over the screens any more.
    await device.page.reload();
    await device.newNoteButton.waitFor();
    const field = await open(device);
    // A new chat has nobody in it yet. The address is part of what must survive, and is looked for
    // again at the end of the round.
    if (name.startsWith('the first')) {
      await device.page.getByLabel('Enter name or email').fill('cora@example.com');
      await device.page.keyboard.press('Enter');
    }
    await field.click();
    await device.page.keyboard.type(words);
    // A busy machine may take longer than that for anything: the last letter is kept before a question after it is answered.
    await Promise.all([wait(100), device.ask('{ FormDrafts { key } }')]);
    await device.kill();
    await device.open();
    // A chat may open again by itself.
    const menu = device.page.getByRole('button', { name: 'Menu' });
    await menu.or(message(device)).first().waitFor();
    // If the chat is open already, the way through the menu is skipped; otherwise `open` goes
    // there as before.
    const again = (await message(device).isVisible()) ? message(device) : await open(device);
    // Part of the value is enough, since the old task's field also holds its label, “Call: ”.
    await expect.poll(() => again.inputValue(), { message: name }).toContain(words);
    if (name.startsWith('the first')) await device.page.getByText('cora@example.com').waitFor();
  }
}, 240_000);
