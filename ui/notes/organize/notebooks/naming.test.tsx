/*
 * Tests the screen that names a notebook, both for a new one and for one that gets another name.
 * showNaming answers the queries with two notebooks of the user's own and an external one, and
 * records the names sent to the server, the notebooks opened and the navigation. Without a
 * notebookId among its parameters the screen creates; with one it renames.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { AppNavigationContext } from '../../../app/shell/AppNavigation';
import { testDataLayer } from '../../../data/testDataLayer';
import { show } from '../../../kit/testScreen';
import { Framed } from '../../testFramed';
import { NotebookCreation } from './NotebookCreation';

const field = () => page.getByPlaceholder('Notebook Name');
const isOff = (name: string) =>
  page.getByRole('button', { name }).element().matches(':disabled, [aria-disabled=true]');

/**
 * The second parameter decides how the server answers a creation; it may throw to refuse it.
 */
async function showNaming(params: object, create: (name: unknown) => unknown = () => ({ result: 'new' })) {
  const asked: unknown[] = [];
  const notebook = (label: string, isExternal = false) => ({ id: label, label, isExternal });
  testDataLayer({
    NotebookList: () => ({ list: [notebook('Travel'), notebook('Recipes'), notebook('Maps', true)] }),
    // push returns a length above zero, so the expression goes on to the answer after recording
    // the name.
    notebookCreate: ({ notebookName }) => asked.push(notebookName) && create(notebookName),
    notebookRename: ({ notebookName }) => asked.push(notebookName) && { result: 'Travel' },
  });
  const opened: string[] = [];
  const actions = { showNotebook: (id: string) => opened.push(id) };
  const { log } = await show(
    <AppNavigationContext value={actions as never}>
      <Framed Content={NotebookCreation} />
    </AppNavigationContext>,
    { params: { ...params } },
  );
  return { asked, opened, log };
}

test('a new notebook is handed to whoever asked for it, with a name that is free', async () => {
  const told: unknown[] = [];
  const onNotebookCreated = (...of: unknown[]) => told.push(of);
  const { asked, opened, log } = await showNaming({
    onNotebookCreated,
    disableOpenNotebookOnCreation: true,
  });
  expect(isOff('Create')).toBe(true);
  // Spaces at the ends and the case of letters don't make a name different: this one collides with
  // “Travel”.
  await field().fill(' TRAVEL ');
  await expect.element(page.getByRole('alert')).toHaveTextContent('already a notebook named “TRAVEL”');
  expect(isOff('Create')).toBe(true);
  // Enter goes past the disabled button, so it is tried separately. The list of requests below
  // holds only “Maps”, which shows that nothing was sent here.
  field()
    .element()
    .dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  // Somebody else's notebook doesn't take the name away.
  await field().fill(' Maps ');
  await expect.poll(() => isOff('Create')).toBe(false);
  await page.getByRole('button', { name: 'Create' }).click();
  // The caller gets the id from the server's answer and the name without the spaces that were
  // typed.
  await expect.poll(() => told).toEqual([['new', 'Maps']]);
  expect(asked).toEqual(['Maps']);
  expect(log).toContain('pop');
  expect(opened).toEqual([]);
});

test('a refused notebook leaves the name in its field, says why, and can be tried again', async () => {
  // Read anew at each creation, so the same name is refused first and accepted after the flag is
  // changed.
  let isFull = true;
  const { log } = await showNaming({}, () => {
    if (!isFull) return { result: 'new' };
    throw Object.assign(new Error('type=LIMIT_REACHED limit=userNotebookCountMax'), { name: 'ServiceError' });
  });
  await field().fill('One more');
  await page.getByRole('button', { name: 'Create' }).click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  await expect.element(field()).toHaveValue('One more');
  // The screen must stay open, or the typed name would be lost.
  expect(log).not.toContain('pop');
  isFull = false;
  await page.getByRole('button', { name: 'Create' }).click();
  await expect.poll(() => log).toContain('pop');
});

test('a notebook may keep its name in other letters', async () => {
  const { asked } = await showNaming({ notebookId: 'Travel' });
  await expect.element(field()).toHaveValue('Travel');
  // The name is unchanged, so there is nothing to rename. “travel” below equals it apart from
  // case, yet isn't taken by another notebook.
  expect(isOff('Rename')).toBe(true);
  await field().fill('travel');
  await expect.poll(() => isOff('Rename')).toBe(false);
  await page.getByRole('button', { name: 'Rename' }).click();
  await expect.element(page.getByText('Renamed notebook to "travel"')).toBeVisible();
  expect(asked).toEqual(['travel']);
});
