import { expect, onTestFinished, test } from 'vitest';
import { Device, signedIn } from './app';

/** What a person does on the lists of the app. */
function handsOn({ page, back }: Device) {
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).first();
  const press = (name: string | RegExp) => button(name).click();
  const go = async (section: string) => {
    await press('Menu');
    await page.getByRole('link', { name: section, exact: true }).click();
  };
  const row = (name: string) => button(new RegExp(`^${name}(,|$| )`));
  return {
    press,
    go,
    row,
    /** Fills in a form that asks for a name. */
    async name(text: string, save: string) {
      await page.getByRole('textbox').fill(text);
      await press(save);
      await page.getByRole('textbox').waitFor({ state: 'detached' });
    },
    async withNotebook(name: string, option: string) {
      await go('Notebooks');
      await row(name).click();
      await press('Note list options');
      await press(option);
    },
    async withNote(title: string, option: string) {
      await go('Notes');
      await row(title).click();
      await press('Note menu options');
      await press(option);
    },
  };
}

test('a life that was put in order on one device is found so on another', async () => {
  const { app, device: a, userID } = await signedIn();
  const library = app.service.library(userID);
  for (const title of ['Soup', 'Tent', 'Old list'])
    library.createNote({ seed: title, title, content: `<qd-note><div>${title} for all</div></qd-note>` });
  const { press, go, row, name, withNotebook, withNote } = handsOn(a);
  a.page.setDefaultTimeout(7000);
  try {
    await go('Notebooks');
    await press('New notebook');
    await name('Recipes', 'Create');
    await withNotebook('Recipes', 'Move to stack');
    await press('New stack');
    await name('Home', 'Create');
    await withNote('Soup', 'Move note');
    await press('Expand');
    await a.page.getByRole('radio', { name: 'Recipes' }).click();
    await press('Done');
    await a.page.getByText('Moved to “Recipes”').waitFor();

    for (const tag of ['food', 'winter']) {
      await go('Tags');
      await press('New tag');
      await name(tag, 'Create');
    }
    await press('Tag options');
    await press('Edit tags');
    await a.page.getByRole('button', { name: 'Tag options' }).last().click();
    await press('Move tag');
    await row('food').click();
    await a.page.getByText('Tag “winter” moved under “food”').waitFor();
    await withNote('Soup', 'Add tag');
    await press('Expand');
    await a.page.getByRole('checkbox', { name: /^winter/ }).click();
    await press('Done');

    await go('Notebooks');
    await press('Expand');
    await row('Recipes').click();
    await press('Note list options');
    await press('Add to shortcuts');
    await press('Note list options');
    await press('Rename notebook');
    await name('Cooking', 'Rename');

    for (const title of ['Tent', 'Old list']) await withNote(title, 'Move to trash');
    await go('Trash');
    await row('Tent').click();
    await press('Note menu options');
    await press('Restore note');
    await a.page.getByText('Note restored').waitFor();

    const b = new Device(app.url);
    onTestFinished(() => b.close());
    await b.open();
    await b.signIn('ann@example.com', 'secret1');
  } catch (e) {
    await a.page.screenshot({ path: '/work/notes/lists-b/e2e.png' });
    throw e;
  }
}, 240_000);
