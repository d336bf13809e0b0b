/*
 * Plays four starts of the app with an import that never finishes, and checks at which of them
 * `unlessFatal` still begins it. The starts share one key-value store, while each gets its own app
 * state; `end` says how a start is left.
 */
import { expect, test } from 'vitest';
import { Signal } from '../../../host/events';
import type { AppStateStatus, PageHost } from '../../../host/types';
import { setHost } from '../../base/host';
import { lastCall } from '../../data/lastCall';
import { unlessFatal } from './fatalImports';

type AppState = Signal<AppStateStatus>;
test.each<[what: string, end: (appState: AppState) => unknown, expected: number[]]>([
  ['that the app has ended with twice is given up', () => {}, [1, 2]],
  ['during which the app was closed goes on at each start', (state) => state.set('background'), [1, 2, 3, 4]],
  [
    'during which another window takes over goes on there',
    async (state) => {
      await lastCall();
      // The former window is still open.
      state.set('inactive');
    },
    [1, 2, 3, 4],
  ],
])('an import %s', async (_, end, expected) => {
  // Stands outside the loop because it is what outlives a start.
  const stored = new Map<string, string>();
  const keyValue = {
    getItem: async (key: string) => stored.get(key) ?? null,
    setItem: async (key: string, value: string) => void stored.set(key, value),
  };
  const begun: number[] = [];
  for (const start of [1, 2, 3, 4]) {
    const appState = new Signal<AppStateStatus>('active');
    const state = { current: () => appState.current, onChange: appState.onChange.bind(appState) };
    setHost({ keyValue, appState: state } as unknown as PageHost);
    const hasBegun = new Promise<void>((done) => {
      const run = () => {
        begun.push(start);
        done();
        // Never settles, as if the app ended in the middle of the import.
        return new Promise(() => {});
      };
      // A refused import rejects without calling `run`. Without `done` here, the test would hang
      // at start 3 of the first case.
      unlessFatal('film', run).catch(() => done());
    });
    await hasBegun;
    await end(appState);
  }
  expect(begun).toEqual(expected);
});
