/*
 * Checks how `UserPreferences` merges early settings, stored text and failures of the store, and
 * how stored numbers turn into sort fields. A map stands in for the key-value store of the host,
 * and each test starts with it empty. Tests write to the map directly to play an earlier start or
 * another window, then compare its text with what was set. The order of setting and loading is the
 * point of most storage tests, so keep it when changing them.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { PageHost } from '../../../host/types';
import { setHost } from '../../base/host';
import { UserPreferenceKeys as Keys } from './keys';
import {
  NoteListSortOption,
  notebookOrders,
  noteListSortType,
  noteOrders,
  reminderOrders,
  searchResultsSortType,
  sharedOrders,
  spaceListSortType,
  spaceOrders,
  spaceSortType,
  tagOrders,
} from './sortOrders';
import { UserPreferences } from './UserPreferences';

const stored = new Map<string, string>();
/**
 * Tests replace this to make reading fail. `getItem` looks it up at each call, so a replacement
 * works at once.
 */
let read = async (key: string) => stored.get(key) ?? null;
/**
 * Not reset before each test: whoever sets it must also set it back.
 */
let isFull = false;
beforeEach(() => {
  stored.clear();
  read = async (key) => stored.get(key) ?? null;
  const keyValue = {
    getItem: (key: string) => read(key),
    // The body runs at once up to its end, as it awaits nothing, so the map can be checked right
    // after `setValue`.
    setItem: async (key: string, value: string) => {
      if (isFull) throw new Error('full');
      stored.set(key, value);
    },
  };
  setHost({ keyValue } as unknown as PageHost);
});
/**
 * The constructor builds this key from the id "7".
 */
const place = 'Preferences::7';
const all = Object.values(Keys);

test('what is set before the stored text is read joins it', async () => {
  stored.set(place, '{"notelist.SortOption":2,"taglist.SortOption":1,"long gone":5}');
  const prefs = new UserPreferences('7');
  // Nothing has been loaded yet, so this value waits in memory, and the check below finds the old
  // text untouched.
  prefs.setValue(0, Keys.TagListSortOption);
  expect(stored.get(place)).toContain('"notelist.SortOption":2');
  await prefs.loadPreferencesFromPersistanceStorage(all);
  // The early 0 beats the stored 1, and the name that isn't among the loaded keys is dropped.
  expect(JSON.parse(stored.get(place)!)).toEqual({ 'notelist.SortOption': 2, 'taglist.SortOption': 0 });
});

test('what another window has stored meanwhile is taken over', async () => {
  const prefs = new UserPreferences('7');
  await prefs.loadPreferencesFromPersistanceStorage(all);
  prefs.setValue(1, Keys.NoteListSortOption);
  stored.set(place, '{"notelist.SortOption":2}');
  // Not awaited, so that the next setting falls into the middle of the reading. It counts as early
  // and joins the stored 2, while the 1 set before gives way.
  const reading = prefs.loadPreferencesFromPersistanceStorage(all);
  prefs.setValue(true, Keys.LeftHandMode);
  await reading;
  expect(JSON.parse(stored.get(place)!)).toEqual({ 'notelist.SortOption': 2, LeftHandMode: true });
});

test('a text that cannot be read is kept aside, and new settings are stored', async () => {
  stored.set(place, '{"notelist.Sor');
  const prefs = new UserPreferences('7');
  await expect(prefs.loadPreferencesFromPersistanceStorage(all)).rejects.toThrow(SyntaxError);
  prefs.setValue(true, Keys.LeftHandMode);
  // Only the values are compared, so the key of the copy is left open. Sorting puts "L" before
  // "n".
  expect([...stored.values()].sort()).toEqual(['{"LeftHandMode":true}', '{"notelist.Sor']);
});

test('a text that cannot be read stays in its place when it cannot be kept aside', async () => {
  stored.set(place, '{"notelist.Sor');
  isFull = true;
  const prefs = new UserPreferences('7');
  prefs.setValue(true, Keys.LeftHandMode);
  // Making the copy throws before the store counts as read, so later settings don't overwrite the
  // text.
  await expect(prefs.loadPreferencesFromPersistanceStorage(all)).rejects.toThrow('full');
  isFull = false;
  prefs.setValue(2, Keys.NoteListSortOption);
  // Checked without waiting, before the new attempt to read that `setValue` has started can get
  // any further.
  expect([...stored]).toEqual([[place, '{"notelist.Sor']]);
});

test('nothing is written over while the store itself does not answer, and what was set then is stored once it does', async () => {
  stored.set(place, '{"LeftHandMode":true}');
  read = () => Promise.reject(new Error('locked'));
  const prefs = new UserPreferences('7');
  await expect(prefs.loadPreferencesFromPersistanceStorage(all)).rejects.toThrow('locked');
  prefs.setValue(2, Keys.NoteListSortOption);
  // Joins the attempt that `setValue` has just started, and waits until it has failed too.
  await expect(prefs.loadPreferencesFromPersistanceStorage(all)).rejects.toThrow('locked');
  expect(stored.get(place)).toBe('{"LeftHandMode":true}');
  read = async (key) => stored.get(key) ?? null;
  prefs.setValue(1, Keys.TagListSortOption);
  // The retry belongs to `setValue`, which returns no promise, so the test has to poll for the
  // result.
  await expect
    .poll(() => JSON.parse(stored.get(place)!))
    .toEqual({ LeftHandMode: true, 'notelist.SortOption': 2, 'taglist.SortOption': 1 });
});

test('values are read as numbers and flags', () => {
  // Without an id there is no place to store, so no host is needed.
  const prefs = new UserPreferences();
  const set = (value: unknown) => prefs.setValue(value, 'k');
  expect([prefs.numberFor('k', 5), prefs.safeBooleanFor('k', true)]).toEqual([5, true]);
  set(null);
  // `Number(null)` is 0, so a stored null doesn't give the fallback 5.
  expect([prefs.numberFor('k', 5), prefs.safeBooleanFor('k', true)]).toEqual([0, false]);
  set('many');
  // "many" becomes NaN, which gives the fallback, but as a text with letters it is true.
  expect([prefs.numberFor('k', 5), prefs.booleanFor('k')]).toEqual([5, true]);
});

test('who follows a setting hears of it until they stop', () => {
  const prefs = new UserPreferences();
  const listener = vi.fn();
  const subscription = prefs.subscribe('k', listener);
  // Listeners are kept in a set, so the second subscription adds nothing, and one `unsubscribe`
  // ends both.
  prefs.subscribe('k', listener);
  prefs.setValue(1, 'k');
  prefs.setValue(2, 'other');
  subscription.unsubscribe();
  prefs.setValue(3, 'k');
  expect(listener.mock.calls).toEqual([[1]]);
});

test('every stored option means a field, unknown ones the usual', () => {
  // The arrow function keeps `map` from passing the index as the second argument, which chooses
  // the kind of list.
  expect([0, 1, 2, 3, 4, undefined].map((option) => noteListSortType(option))).toEqual([
    'updated',
    'created',
    'label',
    'deleted',
    'updated',
    'updated',
  ]);
  // The same number means another field here: 1 is "label", but "created" in the list above.
  expect([1, 2, 3, 4].map((option) => noteListSortType(option, 'reminderList'))).toEqual([
    'label',
    'reminderTime',
    'updated',
    'created',
  ]);
  expect(searchResultsSortType(NoteListSortOption.DateUpdated)).toBe('UPDATED');
  expect(searchResultsSortType(undefined)).toBe('RELEVANCE');
  expect([1, 2, 3].map((option) => spaceSortType(option)[0])).toEqual(['label', 'updated', 'created']);
  expect([1, 2, 3].map(spaceListSortType)).toEqual(['label', 'updated', 'created']);
});

test('each sort order is stored under a number of its own', () => {
  const tables = [noteOrders, notebookOrders, tagOrders, reminderOrders, spaceOrders, sharedOrders];
  for (const table of tables) {
    const options = Object.values(table).map(({ key }) => key);
    // A set drops repeated numbers, so both lists are equal only if there are none. Different
    // tables may share numbers.
    expect(options).toEqual([...new Set(options)]);
  }
});
