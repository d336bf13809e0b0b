/*
 * Drives the settings of the app in a browser that is signed in afresh for each test, and checks
 * what a setting changes elsewhere instead of the look of its switch. The first test makes its
 * choices in a row, reloads, and then looks for their effects in the notes, so its later half
 * depends on the choices of its first half. The second ends the browser right after a choice and
 * starts it again. The third adds a second account and goes back and forth between both. Notes and
 * notebooks are put straight into the service's library, and the device has to fetch them.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { shownPage } from '../tools/device';
import { signedIn } from './app';

/**
 * One of two labels tells how deep the user is: a screen opened from another one has the first,
 * the outermost has the second. leaveSettings relies on just one of them being there at a time.
 */
const wayBack = (page: Page) =>
  page.getByRole('button', { name: /^(Return to previous|Close current) screen$/ });
/** Closes the settings, however many of their screens are open. */
async function leaveSettings(page: Page): Promise<void> {
  // If two screens offer to return before one offers to close, this makes three rounds: isLast is
  // false, false, then true, and the press of the third round still happens before the loop ends.
  for (let isLast = false; !isLast; ) {
    // Waits for a button and holds on to this very element. A locator would be looked up anew
    // after the press and could find the button of the screen below, which doesn't go away.
    const button = (await wayBack(page).elementHandle())!;
    // Has to be asked before the press, which takes the button away. The answer comes without
    // waiting, and the line above has made sure that a button is there.
    isLast = await page.getByRole('button', { name: 'Close current screen' }).isVisible();
    await button.click();
    // While its screen slides away, it could be pressed again.
    await button.waitForElementState('hidden');
  }
}

test('settings do what they say, and outlive a restart', { timeout: 480_000 }, async () => {
  const { app, device, userID } = await signedIn();
  const { page } = device;
  const library = app.service.library(userID);
  library.createNotebook({ name: 'Garden' });
  library.createNote({ title: 'Plans', content: '<qd-note><div>One line</div></qd-note>' });
  await device.row('Plans').waitFor({ timeout: 60_000 });
  // From now on, the device asks for news only when there is a reason.
  Object.assign(app.service, { syncInterval: 600_000 });
  // A plain string matches any part of a name in either case, so 'menu' also finds 'Menu' and
  // several buttons may answer. Hence the first() in open.
  const button = (name: string) => page.getByRole('button', { name });
  const open = async (...path: string[]) => {
    await button('menu').first().click();
    await page.getByRole('link', { name: 'Settings' }).click();
    // The names are pressed in order, and each has to be on the screen that the one before it
    // opened.
    for (const name of path) await button(name).click();
  };

  await open('Dark mode');
  await page.getByRole('radio', { name: 'Dark mode' }).click();
  // Reads the colour that is really painted, so it works before and after a reload and without the
  // app's script.
  const ground = () => page.evaluate(() => getComputedStyle(document.body).backgroundColor);
  await expect.poll(ground).toBe('rgb(26, 26, 26)');
  await button('Return to previous screen').click();

  await button('More Settings').click();
  const form = page.frameLocator(shownPage).last();
  // A cookie that was emptied but not removed counts as gone.
  const signIns = async () => (await page.context().cookies()).filter(({ value }) => value);
  // Saves twice, so the second round works on the form as it is after an answer. The last name is
  // the one that the account button has to show below.
  for (const name of ['Ann', 'Ann Berg']) {
    await form.getByLabel('Name').fill(name);
    await form.getByRole('button', { name: 'Save' }).click();
    await form.getByText('Your name is saved').waitFor();
  }
  await button('Done').click();
  await button('Account Ann Berg').waitFor({ timeout: 5000 });
  await expect.poll(signIns).toEqual([]);
  // The forms have left no steps behind.
  await page.waitForTimeout(700);
  // A single step back has to lead to a screen with the menu button, because open presses that
  // next.
  await page.evaluate(() => history.back());
  await open('Notes');
  // The effect shows further down: one click on the note's text must not start editing, a double
  // click must.
  await page.getByRole('switch', { name: 'Edit protection' }).click();
  await button('Advanced editing').click();
  // Turned off here so that three asterisks stay text in the note typed at the end.
  await page.getByRole('switch', { name: 'Divider' }).click();
  await leaveSettings(page);

  await open('Notebooks', 'Default notebook', 'Garden');
  await page.waitForTimeout(700);
  // The app's own code hasn't come yet.
  await page.route('**/index-*.js', (route) => route.abort());
  await page.reload();
  // Asked once and not polled: with the app's script aborted, the dark ground has to be there as
  // soon as the page has loaded.
  expect(await ground()).toBe('rgb(26, 26, 26)');
  await page.unrouteAll();
  await page.reload();
  await expect.poll(ground, { timeout: 20_000 }).toBe('rgb(26, 26, 26)');
  // The reload comes back to the screen that was open, so leaveSettings has to close the settings
  // before the notes can be reached.
  await page.getByRole('heading', { name: 'Default notebook' }).waitFor();
  await leaveSettings(page);

  await device.openNote('Plans');
  const isEditing = () => button('Done').isVisible();
  await device.note.getByText('One line').click();
  // That nothing happens can't be polled for, as the first look would already pass. So editing
  // gets a second to begin wrongly.
  await page.waitForTimeout(1000);
  expect(await isEditing()).toBe(false);
  await device.note.getByText('One line').dblclick();
  await expect.poll(isEditing).toBe(true);
  await device.back();

  await device.newNoteButton.click();
  await device.note.waitFor();
  // The line break is typed as Enter. The asterisk with a space has to become a list item, which
  // proves that the editor has handled the lines before it by the time the divider is counted.
  await page.keyboard.type('New one\n***\n* item');
  await expect.poll(() => device.note.locator('li').count()).toBe(1);
  expect(await device.note.locator('hr').count()).toBe(0);
  await device.back();
  const made = () =>
    device.ask<{ parent: { label: string } }[]>(
      '{ NoteList(filters: []) { list { label parent { label } } } }',
    );
  // Looks for the notebook's name anywhere in the answer, so the order of the notes doesn't
  // matter.
  await expect.poll(async () => JSON.stringify(await made())).toContain('Garden');
});

test('what was chosen just before the browser was killed holds', { timeout: 240_000 }, async () => {
  const { device } = await signedIn();
  // These helpers read device.page at every call, because the browser is ended and started between
  // calls and a page taken out once would belong to the ended one.
  const option = (name: string) => device.page.getByRole('radio', { name });
  const ground = () => device.page.evaluate(() => getComputedStyle(document.body).backgroundColor);
  const open = async (...path: string[]) => {
    await device.page.getByRole('button', { name: 'menu' }).first().click();
    await device.page.getByRole('link', { name: 'Settings' }).click();
    for (const name of path) await device.page.getByRole('button', { name }).click();
  };
  // Leaves a tenth of a second between the choice and the end, so a choice that is stored much
  // later would be lost. Afterwards the app may start with its notes or with the settings, and
  // both lead back to the notes.
  const die = async () => {
    await device.page.waitForTimeout(100);
    await device.kill();
    await device.open();
    await device.newNoteButton.or(wayBack(device.page)).waitFor();
    // If they were open for more than two seconds, as on a busy machine, they are open again.
    if (!(await device.newNoteButton.isVisible())) await leaveSettings(device.page);
  };
  await open('Notebooks', 'Offline notebooks');
  await option('Download selected notebooks').click();
  await die();
  await open('Dark mode');
  await option('Dark mode').click();
  await expect.poll(ground).toBe('rgb(26, 26, 26)');
  await die();
  await expect.poll(ground).toBe('rgb(26, 26, 26)');
  await open('Notebooks', 'Offline notebooks');
  // The data layer learns only now what is to be kept.
  await device.page.waitForTimeout(7000);
  expect(await option('Download selected notebooks').isChecked()).toBe(true);
});

test('two accounts share a device, and nothing else', { timeout: 480_000 }, async () => {
  const { app, device, userID } = await signedIn();
  const { page } = device;
  const kim = app.service.accounts.create({
    email: 'kim@example.com',
    password: 'secret1',
    name: 'Kim Vale',
  });
  app.service.library(userID).createNote({ title: 'Ann’s plans' });
  app.service.library(kim.id).createNote({ title: 'Kim’s plans' });
  const button = (name: string) => page.getByRole('button', { name });
  const settings = async () => {
    await button('menu').first().click();
    await page.getByRole('link', { name: 'Settings' }).click();
  };
  await settings();
  await button('Account').click();
  await button('Add account').click();
  await device.signIn('kim@example.com', 'secret1');
  await device.row('Kim’s plans').waitFor();
  // A count doesn't wait. It means something only because the other account's note is already on
  // the screen.
  expect(await page.getByText('Ann’s plans').count()).toBe(0);

  await settings();
  await button('Account').click();
  await page.getByRole('radio', { name: 'ann@example.com' }).click();
  await device.row('Ann’s plans').waitFor();
  // Matches the note's title as well as the name Kim Vale.
  expect(await page.getByText('Kim').count()).toBe(0);

  // Leaving one leads to the other.
  await settings();
  await button('Sign out').click();
  await button('Sign out ann').click();
  await device.row('Kim’s plans').waitFor();
  await settings();
  await button('Account').click();
  await expect.poll(() => page.getByRole('radio').count()).toBe(1);
});
