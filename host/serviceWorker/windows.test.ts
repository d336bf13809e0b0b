/*
 * Gives `wakeOwner` made-up pages whose `navigate` only records its calls, then checks the record.
 */
import { expect, test } from 'vitest';
import { wakeOwner } from './windows';

test('of all windows, only those of the app that may sleep are loaded anew', async () => {
  const loaded: string[] = [];
  // Each page but `asleep` fails exactly one condition of the filter: id, visibility or path.
  const pages = [
    ['who asks', '/', 'hidden'],
    ['asleep', '/#notification=1', 'hidden'],
    ['in sight', '/', 'visible'],
    ['licences', '/legal.html', 'hidden'],
    ['published note', '/service/shard/s1/sh/1/2', 'hidden'],
  ].map(([id, path, visibilityState]) => ({
    id,
    url: `https://notes.example${path}`,
    visibilityState,
    navigate: async (to: string) => void loaded.push(`${id} ${to}`),
  }));
  await wakeOwner({ matchAll: async () => pages }, 'who asks');
  // `pathname` leaves out the fragment, so `/#notification=1` counts as `/`.
  expect(loaded).toEqual(['asleep /']);
});
