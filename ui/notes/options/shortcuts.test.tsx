/*
 * Tests the shortcut functions, and the action sheet row that uses them, against an in-memory data
 * layer. The handlers read and change `shortcuts`, and a test sets `fails` to the name of the step
 * that should throw. `asked` lists the operations that were requested, which lets a test show that
 * one was left out.
 */
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { ServiceError } from '../../../core/errors';
import { listedNameQuery } from '../../data/noteNames';
import { testDataLayer } from '../../data/testDataLayer';
import { ActionSheet } from '../../kit';
import { fakeNavigation } from '../../kit/testNavigation';
import { show } from '../../kit/testScreen';
import { drawnRow } from './drawnRow';
import { addShortcut, isShortcut, removeFromShortcuts } from './shortcuts';
import { ToggleShortcutActionSheetRow } from './ToggleShortcutActionSheetRow';

let shortcuts: { id: string; sortOrder: string; source: { id: string; type: string } | null }[];
let asked: string[];
let fails: string | undefined;
const failing = (name: string) => {
  if (fails === name) throw new Error(name);
};
beforeEach(() => {
  shortcuts = [];
  fails = undefined;
  const layer = testDataLayer({
    ShortcutList: () => {
      failing('read');
      // Hands out a copy, so later changes to `shortcuts` don't alter a list that was already
      // delivered.
      return { count: shortcuts.length, list: [...shortcuts] };
    },
    async shortcutCreate({ source, weight }) {
      // The delay keeps a creation pending long enough for a second press to fall into it.
      await new Promise((resolve) => setTimeout(resolve, 50));
      failing('create');
      // Needs an error of its own kind: `addShortcut` shows the alert only for a reached limit,
      // not for the plain errors of `failing`.
      if (fails === 'full') throw new ServiceError('LIMIT_REACHED', 'Shortcut');
      const id = `shortcut to ${source}`;
      shortcuts.push({ id, sortOrder: weight as string, source: { id: source as string, type: 'Note' } });
      void layer.push();
      return { result: id };
    },
    shortcutRemove({ id }) {
      failing('remove');
      shortcuts = shortcuts.filter((one) => one.id !== id);
      void layer.push();
      return { success: true };
    },
    Note: () => ({ label: 'A <b>bold</b> plan' }),
  });
  asked = layer.asked;
});

test('shortcuts line up in the order in which they were added, and leave by what they lead to', async () => {
  // A shortcut whose source is gone must not break the search by source, yet its rank still
  // counts: the first new one has to sort behind "9".
  shortcuts.push({ id: 'lost', sortOrder: '9', source: null });
  for (const id of ['a', 'b', 'c']) expect(await addShortcut(id)).toBe(`shortcut to ${id}`);
  const ranks = shortcuts.map(({ sortOrder }) => sortOrder);
  // Equality with the sorted set proves two things at once: no rank occurs twice, and each new one
  // sorts behind those before it.
  expect(ranks).toEqual([...new Set(ranks)].sort());
  expect(await removeFromShortcuts('b')).toBe(true);
  expect([await isShortcut('a'), await isShortcut('b')]).toEqual([true, false]);
  // Emptied so that the next check sees the second removal alone. It reads the list, finds nothing
  // and sends no removal.
  asked.length = 0;
  expect(await removeFromShortcuts('b')).toBe(false);
  expect(asked).toEqual(['ShortcutList']);
});

test('a full list of shortcuts takes no more, and says so', async () => {
  fails = 'full';
  await show(null);
  expect(await addShortcut('b')).toBeNull();
  await expect.element(page.getByText('Your shortcuts are full')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
});

test('who asks hears of a failure', async () => {
  shortcuts.push({ id: '1', sortOrder: '1', source: { id: 'a', type: 'Note' } });
  // The failures surface differently. A failed removal rejects, while a failed read makes
  // `removeFromShortcuts` answer false and `isShortcut` reject; `addShortcut` answers null for
  // either of its steps.
  fails = 'remove';
  await expect(removeFromShortcuts('a')).rejects.toThrow();
  fails = 'create';
  expect(await addShortcut('b')).toBeNull();
  fails = 'read';
  expect([await addShortcut('b'), await removeFromShortcuts('a')]).toEqual([null, false]);
  await expect(isShortcut('a')).rejects.toThrow();
});

/**
 * `log` collects the calls made on the fake navigation, so "pop" in it means that the sheet was
 * closed.
 */
const sheet = (id: string, log: string[]) => {
  const row = drawnRow('shortcuts', ToggleShortcutActionSheetRow, {
    node: { id },
    shortcutLabelQuery: listedNameQuery,
  });
  return <ActionSheet navigation={fakeNavigation({ sections: [{ key: 'main', data: [row] }] }, log)} />;
};
const button = (name: string) => page.getByRole('button', { name });
const toast = () => page.getByTestId('toast').query()?.textContent;

test('a row adds one shortcut however often it is pressed, closes its sheet and names the note', async () => {
  const log: string[] = [];
  await show(sheet('a', log));
  const add = button('Add to shortcuts').element() as HTMLElement;
  add.click();
  // 20 ms is less than the 50 ms that a creation takes, so the second click lands while the first
  // is still under way.
  await new Promise((resolve) => setTimeout(resolve, 20));
  add.click();
  await expect.element(button('Remove from shortcuts')).toBeVisible();
  // The tags in the title must appear as written, not as formatting.
  await expect.poll(toast).toBe('Shortcut created for “A <b>bold</b> plan”');
  await expect.poll(() => log).toEqual(['pop']);
  expect(shortcuts).toHaveLength(1);
});

test('what failed keeps the sheet open and says nothing', async () => {
  const log: string[] = [];
  fails = 'create';
  await show(sheet('b', log));
  await button('Add to shortcuts').click();
  await expect.poll(() => asked).toContain('shortcutCreate');
  // Waits beyond the 50 ms of the creation, so its failure has arrived before the test checks that
  // nothing happened.
  await new Promise((resolve) => setTimeout(resolve, 100));
  fails = undefined;
  expect([log, toast()]).toEqual([[], undefined]);
  // The same row must work again after a failure, so whatever blocks repeated presses has to be
  // released then too.
  await button('Add to shortcuts').click();
  await expect.poll(() => log).toEqual(['pop']);
});
