/*
 * Runs the store on the browser's own database and `localStorage`, and checks which of the two
 * counts after a kill, a failed read or a full disk. New stores stand for new starts of the page.
 * What is stored outlives a test, so the three keys are set again before each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { keyValueStore } from './keyValue';

let copied: Record<string, string>;
beforeEach(async () => {
  const { setItem, removeItem } = keyValueStore();
  await setItem('theme', 'light');
  await setItem('order', 'by date');
  await removeItem('size');
  // Has the `::time` entries too, which decide later whether the database is newer.
  copied = { ...localStorage };
});
afterEach(() => void vi.restoreAllMocks());

/** The browser is killed before it has written down the copies of what was changed since the test began. */
function restart() {
  localStorage.clear();
  for (const [key, value] of Object.entries(copied)) localStorage.setItem(key, value);
  return keyValueStore();
}
const valuesIn = ({ getItem }: ReturnType<typeof keyValueStore>) =>
  Promise.all(['theme', 'size', 'order'].map(getItem));

test('the last changes before a kill are there again, also when the database can’t be read at the first start', async () => {
  const first = keyValueStore();
  await first.setItem('theme', 'dark');
  await first.setItem('size', 'large');
  await first.removeItem('order');
  // A removal is kept as a change with the value null. Its later time beats the old copy, so
  // `order` doesn't come back.
  expect(await valuesIn(restart())).toEqual(['dark', 'large', null]);

  const second = restart();
  const open = vi.spyOn(indexedDB, 'open').mockImplementation(() => {
    throw new Error('Internal error');
  });
  // Whoever went on with the old value would write it over the new one.
  await expect(second.getItem('theme')).rejects.toThrow('Internal error');
  await second.setItem('size', 'small');
  open.mockRestore();
  // There is no restart here, since only `localStorage` has `small`. Its time isn't earlier than
  // that of `large` in the database, so the copy counts.
  expect(await valuesIn(keyValueStore())).toEqual(['dark', 'small', null]);
});

test.each([
  ['the database', IDBObjectStore.prototype, 'put'],
  ['localStorage', Storage.prototype, 'setItem'],
] as const)('a change counts though %s has no room for it', async (_, home, write) => {
  vi.spyOn(home as IDBObjectStore, write as 'put').mockImplementation(() => {
    throw new DOMException('Full', 'QuotaExceededError');
  });
  await keyValueStore().setItem('theme', 'dark');
  expect(await keyValueStore().getItem('theme')).toBe('dark');
});

test('a change that nothing has room for fails, and the old value stays', async () => {
  for (const [home, write] of [
    [IDBObjectStore.prototype, 'put'],
    [Storage.prototype, 'setItem'],
  ] as const)
    vi.spyOn(home as IDBObjectStore, write as 'put').mockImplementation(() => {
      throw new DOMException('Full', 'QuotaExceededError');
    });
  await expect(keyValueStore().setItem('theme', 'dark')).rejects.toThrow('Full');
  // Neither place took the new value or its time, and reading still works.
  expect(await keyValueStore().getItem('theme')).toBe('light');
});
