/*
 * Lets several people, each with an account and a device of their own, work on shared notes and
 * chats at once. `person` sets one up and returns the steps that the tests combine, along with the
 * person's library on the service, from which `texts` reads what was really stored. Both tests
 * take a right away while somebody is typing and then compare the longest line that was seen on
 * the screen with the stored notes. The watching must begin before the typing, and the typing must
 * run alongside the other person's clicks.
 */
import { expect, onTestFinished, test } from 'vitest';
import type { NoteRecord } from '../noteservice/library';
import { Device, startApp } from './app';

type App = Awaited<ReturnType<typeof startApp>>;
const signIn = (device: Device, email: string) => device.signIn(email, 'secret1');
/** A person with an account and a device, and what they do with others. */
async function person(app: App, name: string, begin = signIn) {
  const email = `${name.toLowerCase()}@example.com`;
  const { id } = app.service.accounts.create({ email, password: 'secret1', name });
  const library = app.service.library(id);
  // The others see the chat from its first message on.
  if (name === 'Ann') library.updatePreferences({ 'quilldex.workchatactive': ['true'] });
  const device = new Device(app.url);
  onTestFinished(() => device.close());
  await device.open();
  // The account and the open device exist by now, so another `begin` may use both: Dora's comes in
  // through a mailed link.
  await begin(device, email);
  const { page } = device;
  const press = (button: string | RegExp) =>
    page.getByRole('button', { name: button, exact: true }).first().click();
  const go = async (section: string) => {
    await press('Menu');
    await page.getByRole('link', { name: section }).click();
  };
  const choose = async (...emails: string[]) => {
    for (const each of emails) {
      await page.getByPlaceholder('Enter name or email').or(page.getByRole('textbox').first()).fill(each);
      await page.keyboard.press('Enter');
    }
  };
  return {
    email,
    device,
    library,
    press,
    go,
    choose,
    // Joins the contents of all notes, so a search finds a text in whichever note it ended up.
    texts: () => [...library.table<NoteRecord>('note').values()].map(({ content }) => content).join('\n'),
    async add(notebook: string) {
      await go('Shared with Me');
      await press('Add');
      await page.getByText(`Added “${notebook}”`).waitFor();
      await go('Notes');
    },
    // Needs the note open. `End` puts the caret behind the line that was clicked, so “, rope”
    // turns “Tent” into “Tent, rope”.
    async write(text: string) {
      await press('Edit');
      await device.note.getByText('Tent').click();
      await page.keyboard.press('End');
      await page.keyboard.type(text);
    },
    async say(message: string) {
      await page.getByPlaceholder('Type a message…').fill(message);
      await press('Send');
    },
    // Matches by part of the text; an empty message therefore matches each list item on the page.
    heard: (message: string) => page.getByRole('listitem').filter({ hasText: message }),
  };
}

/** The longest version of a line of the open note: what once stood there counts, whatever is shown in the end. */
async function longestOf({ note }: Device, beginning: string): Promise<() => Promise<string>> {
  // The handle keeps `seen` in the page, where the observer goes on changing it, so the returned
  // function reads its latest state. Nothing is read at the start: until the first change after
  // this call the text is empty.
  const longest = await note.evaluateHandle((main, start) => {
    const seen = { text: '' };
    const read = () => {
      for (const { textContent: text } of main.querySelectorAll('div'))
        if (text.startsWith(start) && text.length > seen.text.length) seen.text = text;
    };
    new MutationObserver(read).observe(main, { subtree: true, childList: true, characterData: true });
    return seen;
  }, beginning);
  // Typing may be cut off right after a comma and a space; the space at the end doesn't count.
  return () => longest.evaluate(({ text }) => text.trim());
}

test('two people plan a trip in one notebook and talk about it; a third loses access, but no word', async () => {
  const app = await startApp();
  onTestFinished(app.close);
  const [ann, ben, cora] = await Promise.all([person(app, 'Ann'), person(app, 'Ben'), person(app, 'Cora')]);

  const { guid: notebookGuid } = ann.library.createNotebook({ seed: 'trip', name: 'Trip' });
  const content = '<qd-note><div>Tent</div></qd-note>';
  ann.library.createNote({ seed: 'list', title: 'Packing', notebookGuid, content });
  await ann.go('Notebooks');
  await ann.press(/^Trip/);
  await ann.press('Note list options');
  await ann.press('Share notebook');
  await ann.press('Invite someone icon');
  await ann.choose(ben.email, cora.email);
  await ann.press('Send');
  await Promise.all([ben.add('Trip'), cora.add('Trip')]);

  await Promise.all([ben, cora].map(({ press }) => press(/^Packing/)));
  await ben.write(', rope');
  await expect.poll(ann.texts).toContain('Tent, rope');
  await ben.device.back();
  await cora.device.note.getByText('Tent, rope').waitFor();
  await cora.write(', lamp');
  const written = await longestOf(cora.device, 'Tent, rope');
  // Not awaited yet: 39 keys at 60 ms take about 2.3 seconds, and Ann's two clicks are meant to
  // fall into that time. The observer of the line above is already in place.
  const writesOn = cora.device.page.keyboard.type(', matches, candles, a map and a whistle', { delay: 60 });
  await ann.press(/^Cora: Can/);
  await ann.press('Remove access');
  // The remaining keys are still pressed after the access is gone, and must not end the test with
  // an error.
  await writesOn;
  await cora.device.page.getByText('This note no longer exists').waitFor();
  // Whatever didn't reach the notebook in time is in a note of her own.
  expect(await written()).toContain('Tent, rope, lamp, m');
  // The longest line must stand whole in one of the two libraries. A part in each wouldn't match.
  await expect.poll(() => ann.texts() + cora.texts()).toContain(await written());

  await ann.press('Done');
  await ann.device.page.setViewportSize({ width: 1024, height: 768 });
  await ann.go('Work Chat');
  await ann.press('New WorkChat');
  await ann.choose(ben.email);
  await ann.say('Ferry at nine?');
  await ann.heard('Ferry at nine?').waitFor();
  // Beside the list, the field keeps the focus.
  await ann.device.page.keyboard.type('Or at ten?');
  await ann.press('Send');
  // Who has left it and turns the tablet twice wants no keyboard.
  const field = ann.device.page.getByPlaceholder('Type a message…');
  await field.blur();
  // At this width the field leaves the page, so the one that comes back below is newly made and
  // could take the focus by itself.
  await ann.device.page.setViewportSize({ width: 390, height: 844 });
  await field.waitFor({ state: 'detached' });
  await ann.device.page.setViewportSize({ width: 1024, height: 768 });
  await field.waitFor();
  expect(await field.evaluate((it) => it === document.activeElement)).toBe(false);
  await ben.go('Work Chat');
  await ben.press(/^Ann/);
  await ben.heard('Ferry at nine?').waitFor();
  await ben.say('I’ll be there');
  await ann.heard('I’ll be there').waitFor();
  // One is the chat's row in the list.
  expect(await ann.heard('').count()).toBe(1 + 3);
});

test('a mailed link opens its note after a sign-in, and a right that is taken away while writing costs no word', async () => {
  const app = await startApp();
  onTestFinished(app.close);
  const ann = await person(app, 'Ann');
  const content = '<qd-note><div>Tent</div></qd-note>';
  ann.library.createNote({ seed: 'list', title: 'Packing', content });
  await ann.press(/^Packing/);
  await ann.press('Share note');

  // Ann invites from within Dora's way in, since the address must have an account before the
  // letter goes out.
  const dora = await person(app, 'Dora', async (device, email) => {
    await ann.press(/^Invite someone/);
    await ann.choose(email);
    await ann.press('Send');
    const { page } = device;
    const letter = page.getByRole('link', { name: 'Open the note' });
    await page.goto(`${app.url}/service/mail`);
    // Ann's click on “Send” doesn't wait for the letter, so the page is loaded again until the
    // link is there. If it never comes, the test's own time limit ends this.
    while (!(await letter.isVisible())) await page.reload();
    await letter.click();
    await page.getByLabel('E-mail address').fill(email);
    await page.getByLabel('Password').fill('secret1');
    await page.keyboard.press('Enter');
    await page.getByRole('button', { name: 'Open in the app' }).click();
    // The sign-in on the page behind the link doesn't count for the app, which asks again.
    await device.enter(email, 'secret1');
    await page.getByRole('button', { name: 'Add', exact: true }).click();
    await device.note.getByText('Tent').waitFor();
  });
  await dora.write(', rope');
  await expect.poll(ann.texts).toContain('Tent, rope');
  const written = await longestOf(dora.device, 'Tent, rope');
  const writesOn = dora.device.page.keyboard.type(', matches, candles, a map and a whistle', { delay: 60 });
  await ann.press(/^Dora: Can/);
  // Unlike “Remove access”, this leaves the note open to Dora, so the page says “View only”
  // instead of closing it.
  await ann.press('Can view');
  await writesOn;
  const { page } = dora.device;
  await page.getByText('View only').waitFor();
  // By key, whoever may only read comes to the text, and so can scroll it.
  const next = async () => {
    await page.keyboard.press('Tab');
    return page.evaluate(() => document.activeElement?.tagName);
  };
  await page.getByRole('button', { name: 'Note menu options' }).focus();
  // Each poll presses `Tab` once more, 300 ms apart, starting from the menu button. While the
  // focus is inside the note's frame, the outer document names the `IFRAME` as its active element.
  await expect.poll(next, { interval: 300 }).toBe('IFRAME');
  expect(await written()).toContain('Tent, rope, m');
  await expect.poll(() => ann.texts() + dora.texts()).toContain(await written());
});
