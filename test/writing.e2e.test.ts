/*
 * Drives the app in a real browser, mostly to show that text typed into a note survives leaving
 * it, a refusal by the service, a change of account and quick moves between notes. Each test signs
 * in afresh and gets a `device` to act on. Some also take the `app` and change limits, accounts or
 * notes directly in its service, behind the device's back. What follows an action is mostly
 * polled, because saving, syncing and sliding pages finish some time after the call that caused
 * them.
 */
import { expect, test } from 'vitest';
import { shownPage } from '../tools/device';
import { beginNote, signedIn, titles, typeTitle } from './app';

/**
 * A fixed pause, for moments when nothing on the page tells that it's time to go on.
 */
const wait = (ms: number) => new Promise((done) => setTimeout(done, ms));

test('a new note that nothing was written into was never there', async () => {
  const { device } = await signedIn();
  await device.newNoteButton.click();
  await device.note.getByPlaceholder('Title').waitFor();
  // The first empty note is left with the back button, the second by `kill` while it's still open.
  // Neither way may leave an untitled note in the list.
  await device.back();
  await device.newNoteButton.click();
  await device.note.getByPlaceholder('Title').waitFor();
  await device.kill();
  await device.open();
  await device.newNoteButton.waitFor();
  expect(await titles(device)).toEqual([]);
});

test('a text that the account has no room for stays with its note', async () => {
  const { app, device, userID } = await signedIn();
  const { page, note } = device;
  const { accounts } = app.service;
  const { limits } = accounts.byID(userID)!;
  await beginNote(device);
  await typeTitle(device, 'Full');
  await device.back();
  // The note has to be in the service before the limit shrinks, or its creation could be what gets
  // refused instead of the text.
  await expect.poll(() => [...app.service.library(userID).table('note').keys()].length).toBe(1);

  accounts.update(userID, { limits: { ...limits, noteSizeMax: 200 } });
  // 200 letters fill the limit of 200 by themselves, so any markup around them puts the note over
  // it.
  const text = 'word'.repeat(50);
  await device.row('Full').click();
  await note.getByRole('textbox', { name: 'Note', exact: true }).click();
  await page.getByRole('button', { name: 'Bold' }).waitFor();
  await page.keyboard.type(text);
  const news = page.getByText('Couldn’t save this note');
  await news.waitFor();
  await device.back();
  await page.locator(shownPage).waitFor({ state: 'hidden' });
  await device.openNote('Full');
  await expect.poll(() => device.note.innerText()).toContain(text);
  // Until here the text could have come from the page's memory. After a reload it has to come from
  // what the device stored, and the notice has to show up again.
  await page.reload();
  await news.waitFor();
  // If the app comes back to the note, it says so itself, without a question.
  const ok = page.getByRole('button', { name: 'OK' });
  if (await ok.isVisible()) await ok.click();
  await device.openNote('Full');
  await expect.poll(() => device.note.innerText()).toContain(text);
});

test('a text that was refused takes no other text away', async () => {
  const { app, device, userID } = await signedIn();
  const { page } = device;
  const { accounts } = app.service;
  const { limits } = accounts.byID(userID)!;
  const library = app.service.library(userID);
  // Reads what the service holds, not what the device shows, in the order of the table's keys.
  const texts = () => [...library.table('note').keys()].map((id) => library.note(id).content!);
  const sync = () => device.ask('mutation { ForceDownsync(wait: true, flushMutations: true) { success } }');
  const { guid } = library.createNote({ title: 'Full', content: '<qd-note><div>old</div></qd-note>' });
  await sync();
  // In markup like that of the note above, 'short' makes 35 characters and fits, while the 100
  // letters of `long` make 130 and don't.
  accounts.update(userID, { limits: { ...limits, noteSizeMax: 100 } });
  const body = () => device.note.getByRole('textbox', { name: 'Note', exact: true });
  const write = async (text: string) => {
    // With everything selected, the typing replaces the old text instead of adding to it.
    await body().press('ControlOrMeta+a');
    await page.keyboard.type(text);
  };
  const leave = async () => {
    await device.back();
    await page.locator(shownPage).waitFor({ state: 'hidden' });
  };
  const long = 'word'.repeat(25);
  await device.row('Full').click();
  await page.getByRole('button', { name: 'Edit' }).click();
  await write(long);
  await page.getByText('Couldn’t save this note').waitFor();
  await write('short');
  // The list must have exactly one entry: the refused text may neither block the shorter one nor
  // leave a second note behind.
  await expect.poll(texts).toEqual([expect.stringContaining('short')]);
  await leave();
  await device.row('Full').click();
  await expect.poll(() => body().innerText()).toBe('short');

  await page.getByRole('button', { name: 'Edit' }).click();
  await write(long);
  await leave();
  // The order makes the conflict. The long text is still held back by the small limit when the
  // note changes in the service, and only then is there room again. With the limit lifted first,
  // the long text could be saved before there was anything to collide with.
  library.updateNote({ guid: guid!, content: '<qd-note><div>elsewhere</div></qd-note>' });
  accounts.update(userID, { limits });
  await sync();
  // The other text may have its own note by now.
  await device.row('Full').first().click();
  // `toEqual` compares by position, so it matters which of the two texts comes first, not just
  // that both are there.
  await expect.poll(texts).toEqual([expect.stringContaining(long), expect.stringContaining('elsewhere')]);
});

test('what is typed as the account changes is there when it is back, and never in the other one', async () => {
  const { app, device } = await signedIn();
  app.service.accounts.create({ email: 'bob@example.com', password: 'secret1' });
  // Changes the account without signing out first, then waits until the open note is gone and the
  // list is back. The password is the same for both accounts.
  const goOnAs = async (email: string) => {
    const login = `mutation ($email: String!) {
      clientLogin(email: $email, password: "secret1", serviceHost: "https://www.quilldex.example") { state }
    }`;
    await device.ask(login, { email });
    await device.page.locator(shownPage).waitFor({ state: 'hidden' });
    await device.newNoteButton.waitFor();
  };
  await beginNote(device);
  await typeTitle(device, 'Plan');
  await expect.poll(() => titles(device)).toEqual(['Plan']);
  // Arrives as one piece of input without single key presses, so the title becomes 'Plan B' at one
  // stroke.
  await device.page.keyboard.insertText(' B');
  // The page of the note says what it held back before the caret is in the text; it isn't saved yet.
  await device.page.keyboard.press('Enter');
  await expect.poll(() => device.page.getByRole('button', { name: 'Bold' }).isEnabled()).toBe(true);
  await goOnAs('bob@example.com');
  // Gives a late save time to land in the wrong account. A poll for an empty list would succeed at
  // once and prove nothing, so the titles are read once, after the pause.
  await wait(700);
  expect(await titles(device)).toEqual([]);
  await goOnAs('ann@example.com');
  await expect.poll(() => titles(device)).toEqual(['Plan B']);
});

test('notes that follow each other in one place keep to themselves', async () => {
  const { device } = await signedIn();
  const { page, note } = device;
  // At this width the list stays within reach beside the note, so the test can go from row to row
  // without going back.
  await page.setViewportSize({ width: 1024, height: 768 });
  const body = note.getByRole('textbox', { name: 'Note', exact: true });
  for (const title of ['First', 'Second']) {
    await beginNote(device);
    await typeTitle(device, title);
    await page.keyboard.press('Enter');
    await page.keyboard.type(`text of ${title}`);
    await page.getByRole('button', { name: 'Done' }).click();
    // No person writes a note so fast: the next press would count as the second half of a double tap.
    await wait(500);
  }
  // Both orders, so that each note is once the one that is left in a hurry. In the second round
  // 'First' already ends with '!', which is why the other note is checked with `toContain`, and
  // the one just opened with `toBe`.
  for (const [title, other] of [
    ['First', 'Second'],
    ['Second', 'First'],
  ] as const) {
    await device.row(title).click();
    await expect.poll(() => body.innerText()).toBe(`text of ${title}`);
    await page.getByRole('button', { name: 'Edit' }).click();
    await body.press('End');
    await page.keyboard.type('!');
    // Right after the last letter.
    await device.row(other).click();
    await expect.poll(() => body.innerText()).toContain(`text of ${other}`);
    await device.row(title).click();
    await expect.poll(() => body.innerText()).toBe(`text of ${title}!`);
    await device.row(other).click();
    await expect.poll(() => body.innerText()).toContain(`text of ${other}`);
  }
});

test('a tap on a tool counts while a new note still slides in and the keyboard moves the tool away', async () => {
  const { device } = await signedIn();
  await device.becomePhone();
  const { page } = device;
  const checklist = page.getByRole('button', { name: 'Checklist' });
  await device.newNoteButton.click();
  // A trial click waits until the button stands still and can be hit, but doesn't press it. The
  // box measured next is therefore its final place.
  await checklist.click({ trial: true });
  const { x, y } = (await checklist.boundingBox())!;
  await device.back();
  const session = await page.context().newCDPSession(page);
  // Start and end are sent separately, so that the keyboard can come up while the finger is down.
  // An end carries no touch points.
  const touch = (type: 'touchStart' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints });
  await device.newNoteButton.click();
  await checklist.waitFor();
  await touch('touchStart', { x: x + 24, y: y + 24 });
  await device.showKeyboard();
  await touch('touchEnd');
  await device.note.getByRole('checkbox').waitFor();
});

test('a touch on the list counts while the note that was left still slides away', async () => {
  const { app, device, userID } = await signedIn();
  for (const title of ['Plans', 'Ideas'])
    app.service.library(userID).createNote({ title, content: `<qd-note><div>${title} here</div></qd-note>` });
  await device.becomePhone();
  // Measured while the list is at rest, because the touch below goes to bare coordinates. A click
  // on the row itself would wait until the animation is over, and the test would miss its moment.
  await device.row('Ideas').click({ trial: true });
  const next = (await device.row('Ideas').boundingBox())!;
  await device.openNote('Plans');
  await device.note.getByText('Plans here').waitFor();
  await device.touchOnce(device.page.getByRole('button', { name: 'Return to previous screen' }).last());
  // Before it moves, nobody can mean the list.
  await device.page.waitForFunction(
    (note) => document.querySelector(note)?.getBoundingClientRect().x !== 0,
    shownPage,
  );
  await device.touchAt(next.x + next.width / 2, next.y + next.height / 2);
  await device.note.getByText('Ideas here').waitFor();
});

test('each typeface that a note can be written with has letters of its own', async () => {
  const { device } = await signedIn();
  const { page, note } = device;
  await device.newNoteButton.click();
  await note.getByRole('textbox', { name: 'Note', exact: true }).click();
  // The first bold word isn't invisible until they come.
  expect(await note.evaluate(() => document.fonts.check('bold 1em "Source Sans Pro"'))).toBe(true);
  await page.getByRole('button', { name: 'Formatting' }).click();
  await page.getByRole('button', { name: /^Font/ }).click();
  // A declared typeface counts as loaded only once something has needed it. The set merges the
  // several faces of one family.
  const drawn = () =>
    page.evaluate(() => [
      ...new Set([...document.fonts].filter(({ status }) => status === 'loaded').map(({ family }) => family)),
    ]);
  // Browsers may report a family with its quotes, so they are removed. Other loaded families are
  // allowed.
  await expect
    .poll(async () => (await drawn()).map((name) => name.replaceAll('"', '')))
    .toEqual(expect.arrayContaining(['Noto Serif', 'Roboto Slab', 'Dancing Script', 'Caveat']));
});
