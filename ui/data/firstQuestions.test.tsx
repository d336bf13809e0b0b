/*
 * Plays two starts of the app in one test. In the first, a note is followed and what was asked
 * gets stored; in the second, it is asked for before anything follows it. A map stands in for the
 * device's storage, `asked` collects the fields requested, and `isFirstScreenShown` marks when a
 * start is over.
 */
import { expect, test, vi } from 'vitest';
import type { PageHost } from '../../host/types';
import { isFirstScreenShown } from '../base/firstScreen';
import { testHost } from '../base/testHost';
import { setHost } from '../kit';
import { askAhead, type Doc, destroyWatcherCache, forgetFirstQuestions, gql, observe } from '.';
import { testDataLayer } from './testDataLayer';

test('a start asks at once for what the first screen followed the last time, until somebody signs out', async () => {
  const stored = new Map<string, string>();
  const keyValue = {
    getItem: async (key: string) => stored.get(key) ?? null,
    setItem: async (key: string, value: string) => void stored.set(key, value),
    removeItem: async (key: string) => void stored.delete(key),
  };
  setHost(Object.assign(testHost().host, { keyValue }) as PageHost);
  const { asked } = testDataLayer({ currentUserID: () => '1', Note: ({ id }) => ({ label: id }) });
  const user = gql('query CurrentUserIDQuery { currentUserID }') as Doc;
  const note = gql('query ($id: String!) { Note(id: $id) { label } }');

  await askAhead([user]);
  const leave = observe(note, { id: 'Rome' })(() => {});
  await vi.waitFor(() => expect(asked).toEqual(['currentUserID', 'Note']));
  isFirstScreenShown.set(true);
  await vi.waitFor(() => expect([...stored.values()].join()).toContain('Rome'));
  // Only the start itself wanted it.
  expect([...stored.values()].join()).not.toContain('currentUserID');

  // Together these steps stand for a restart: nothing is followed or cached any more, while
  // `stored` keeps its content.
  leave();
  destroyWatcherCache();
  isFirstScreenShown.set(false);
  asked.length = 0;
  // No document is handed in, so the 'Note' that is asked next can come only from storage.
  await askAhead([]);
  await vi.waitFor(() => expect(asked).toEqual(['Note']));
  forgetFirstQuestions();
  await vi.waitFor(() => expect(stored.size).toBe(0));
  isFirstScreenShown.set(true);
});
