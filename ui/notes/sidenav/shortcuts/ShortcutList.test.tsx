/*
 * Runs the real `ShortcutList` in a browser against a data layer made up in `showShortcuts`. That
 * layer holds a list that removals change, so the screen goes through the same round as in use: a
 * gesture calls the mutation, the layer pushes, and the list is drawn anew. The tests cover
 * opening a stack, both ways of removing, and what stands there once no shortcut is left.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { destroyWatcherCache } from '../../../data';
import { testDataLayer } from '../../../data/testDataLayer';
import { drag, show } from '../../../kit/testScreen';
import { Framed } from '../../testFramed';
import { ShortcutList } from './ShortcutList';

/**
 * Exact, so that `Soup` doesn't also match a longer text that contains it.
 */
const text = (value: string) => page.getByText(value, { exact: true });

/**
 * Long enough to pass the activation distance, so the swipe acts without a press on the button.
 */
const far = [-20, -90, -200, -320].map((x) => [x, 0] as const);

/**
 * Waits until the first row has its name, then returns the array of removed ids. The array keeps
 * filling afterwards, so tests can poll it.
 */
async function showShortcuts() {
  // What the test before this one followed no longer hears of changes.
  destroyWatcherCache();
  const stack = {
    id: 'Stack:Home v2.0',
    type: 'Stack',
    notebooks: [{ id: 'garden', type: 'Notebook', label: 'Garden' }],
  };
  // The ids of the shortcuts differ from those of their sources, which shows that removal goes by
  // the shortcut's own id.
  let list = [
    { id: 'first', source: { id: 'soup', type: 'Note' } as object },
    { id: 'second', source: stack },
  ];
  const removed: unknown[] = [];
  const layer = testDataLayer({
    ShortcutList: () => ({ count: list.length, list }),
    // A note without a title goes by its first line.
    Note: () => ({ label: 'Untitled', isUntitled: true, snippet: 'Soup · Leeks' }),
    Stack: () => ({ label: 'Home v2.0' }),
    Notebook: () => ({ label: 'Garden', isPartialNotebook: false, childrenCount: 2 }),
    NoteList: () => ({ list: [{ id: 'soup', label: 'Soup', updated: 1 }] }),
    shortcutRemove({ id }) {
      removed.push(id);
      // The list is replaced before the push, so that the queries answer without the removed
      // shortcut.
      list = list.filter((shortcut) => shortcut.id !== id);
      void layer.push();
      return { success: true };
    },
  });
  await show(<Framed Content={ShortcutList} />);
  await expect.element(text('Soup')).toBeVisible();
  return removed;
}

test('a stack opens to its notebooks, which are no shortcuts of their own', async () => {
  await showShortcuts();
  // Stacks start closed, so the notebook mustn't be there before the click.
  expect(text('Garden').query()).toBeNull();
  await page.getByRole('button', { name: 'Expand' }).click();
  await expect.element(text('Garden')).toBeVisible();
  await expect.element(text('(2)')).toBeVisible();
  const garden = text('Garden').element();
  // The same drag removes a shortcut in the next test. Here the row must stay where it is, since a
  // notebook inside a stack can't be swiped.
  await drag(garden, far);
  expect(garden.getBoundingClientRect().left).toBeGreaterThan(0);
});

test('without shortcuts there are the latest notes, and how to make one', async () => {
  const removed = await showShortcuts();
  await drag(text('Soup').element(), far);
  await expect.poll(() => removed).toEqual(['first']);
  // A short swipe only shows the button.
  const near = [-20, -60, -80, -90, -90].map((x) => [x, 0] as const);
  await drag(text('Home v2.0').element(), near, 60);
  // Checked before the press, to show that the short swipe alone has removed nothing.
  expect(removed).toEqual(['first']);
  await page.getByRole('button', { name: 'Delete this Shortcut' }).click();
  await expect.poll(() => removed).toEqual(['first', 'second']);
  await expect.element(text('RECENTS')).toBeVisible();
  // With both shortcuts gone, this `Soup` comes from the answer to `NoteList`, as a recent note.
  await expect.element(text('Soup')).toBeVisible();
  await expect.element(text('Create shortcuts for quick access')).toBeVisible();
});
