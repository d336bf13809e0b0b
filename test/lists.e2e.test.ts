/*
 * Puts notes, notebooks, tags and the trash in order through one device's buttons, then signs in
 * on a second device and looks for the result. handsOn ties its helpers to one page, so the test
 * holds a set for each device. The steps build on each other: a note can only move to a notebook
 * that exists, and a later rename decides the name to look for. The second device opens after the
 * last change, so it has to load the finished state.
 */
import { expect, onTestFinished, test } from 'vitest';
import { Device, signedIn } from './app';

/** What a person does on the lists of the app. */
function handsOn({ page }: Device) {
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).first();
  const press = (name: string) => button(name).click();
  /** Rows also say how much is in them. */
  const row = (name: string) => button(new RegExp(`^${name}(,|$| )`));
  const go = async (section: string) => {
    await press('Menu');
    await page.getByRole('link', { name: section, exact: true }).click();
  };
  return {
    press,
    row,
    go,
    said: (words: string) => page.getByText(words).waitFor(),
    /** Fills in a form that asks for a name. */
    async name(text: string, save: string) {
      // No name is given, so the form's field must be the only textbox on the page; Playwright
      // refuses to fill one of several.
      await page.getByRole('textbox').fill(text);
      await press(save);
      // Waits until the form is gone, or the next press could still meet it.
      await page.getByRole('textbox').waitFor({ state: 'detached' });
    },
    // Stops once the option is pressed; whatever that opens is left for the caller to finish.
    async withNote(title: string, option: string) {
      await go('Notes');
      await row(title).click();
      await press('Note menu options');
      // The note behind the sheet has buttons of the same name.
      await page.getByRole('dialog').getByRole('button', { name: option, exact: true }).click();
    },
  };
}

test('a life that was put in order on one device is found so on another', async () => {
  const { app, device: a, userID } = await signedIn();
  const library = app.service.library(userID);
  for (const title of ['Soup', 'Tent', 'Old list'])
    library.createNote({ seed: title, title, content: `<qd-note><div>${title} for all</div></qd-note>` });
  const { press, row, go, said, name, withNote } = handsOn(a);

  await go('Notebooks');
  await press('New notebook');
  await name('Recipes', 'Create');
  await press('Note list options');
  await press('Move to stack');
  await press('New stack');
  await name('Home', 'Create');
  await withNote('Soup', 'Move note');
  await press('Expand, Home');
  await a.page.getByRole('radio', { name: 'Recipes' }).click();
  await press('Done');
  await said('Moved to “Recipes”');

  await go('Tags');
  for (const tag of ['food', 'winter']) {
    await press('New tag');
    await name(tag, 'Create');
  }
  await press('Tag options');
  await press('Edit tags');
  // The last of these buttons is that of “winter”, as the message awaited below confirms.
  await a.page.getByRole('button', { name: 'Tag options' }).last().click();
  await press('Move tag');
  await row('food').click();
  await said('Tag “winter” moved under “food”');
  await withNote('Soup', 'Add tag');
  await press('Expand, food');
  await a.page.getByRole('checkbox', { name: /^winter/ }).click();
  await press('Done');

  await go('Notebooks');
  await press('Expand, Home');
  await row('Recipes').click();
  await press('Note list options');
  // The shortcut is made before the rename, and the other device looks for it as “Cooking”, so it
  // has to follow the notebook rather than keep the old name.
  await press('Add to shortcuts');
  await press('Note list options');
  await press('Rename notebook');
  await name('Cooking', 'Rename');

  for (const title of ['Tent', 'Old list']) await withNote(title, 'Move to trash');
  await go('Trash');
  await row('Tent').click();
  await press('Restore note');
  await said('Note restored');

  const b = new Device(app.url);
  onTestFinished(() => b.close());
  await b.open();
  await b.signIn('ann@example.com', 'secret1');
  const other = handsOn(b);
  const sees = (row: string) => b.page.getByRole('button', { name: row, exact: true }).waitFor();
  await other.go('Notebooks');
  await other.press('Expand, Home');
  // One label proves two things: the rename arrived, and “Soup” is in the notebook.
  await sees('Cooking, Notebook contains 1 note');
  await other.go('Tags');
  await other.press('Expand, food');
  await sees('winter, Tag contains 1 note');
  await other.go('Shortcuts');
  await other.row('Cooking').waitFor();
  await other.go('Notes');
  // These rows come first because count() doesn't wait: on a list still empty, the check for “Old
  // list” would pass without meaning.
  await Promise.all(['Soup', 'Tent'].map((title) => other.row(title).waitFor()));
  expect(await other.row('Old list').count()).toBe(0);
  await other.go('Trash');
  await other.row('Old list').waitFor();
  expect(await other.row('Tent').count()).toBe(0);
}, 240_000);
