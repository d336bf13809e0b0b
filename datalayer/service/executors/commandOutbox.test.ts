/** What a device sends again after the service was put back to a backup, and what it must not. */
import { expect, onTestFinished, test, vi } from 'vitest';
import { MILLIS_IN_ONE_DAY as DAY } from '../../../core/time';
import { openMemory } from '../../../host/worker/sqlite';
import type { PendingMutation } from '../../contracts/graph';
import { GraphStore } from '../../engine/graph/store';
import { coreTypes } from '../../model/types';
import { CommandOutbox } from './commandOutbox';

const change: PendingMutation = {
  ...{ mutationID: 'a', name: 'taskCreate', params: {}, ids: {}, timestamp: Date.now(), userID: 7 },
  ...{ thriftTimestamp: 1, vaultUserID: null, state: 'waiting', waitingFor: {} },
};
/** A service that has lost whatever it is asked about. */
async function setUp() {
  const store = new GraphStore(await openMemory(), coreTypes);
  // Returns the ids it is given, so each command it is asked about counts as lost.
  const findLost = vi.fn(async (_auth: string, ids: readonly string[]) => ids);
  const sent: PendingMutation[] = [];
  // Picks the fifth argument, the mutations, and writes no results. The outbox takes a missing
  // error as success and removes the command.
  const runMutations = async (...[, , , , mutations]: [...unknown[]]) => sent.push(...(mutations as never[]));
  const executor = { findLost, runMutations };
  const outbox = new CommandOutbox({ store, executor, auth: async () => 'auth', onRefused: async () => {} });
  onTestFinished(() => outbox.stop());
  // followService starts sending without returning a promise. The send after it joins that run, so
  // awaiting it covers both.
  const follow = async (run: string) => {
    outbox.followService(run);
    await outbox.send();
  };
  return { store, findLost, sent, follow };
}

test.each([
  ['made long ago, and sent only now', 30 * DAY, 0, ['a']],
  ['answered before all backups', 0, 30 * DAY, []],
  ['answered when the clock was ahead', 0, -30 * DAY, []],
])('a command that was %s', async (_, sinceMade, sinceAnswered, expected) => {
  const { store, sent, follow } = await setUp();
  const now = Date.now();
  // Holds for one call of Date.now only, the one that notes when the answer came. A negative value
  // puts that moment 30 days ahead.
  vi.spyOn(Date, 'now').mockReturnValueOnce(now - sinceAnswered);
  store.sent.add({ ...change, timestamp: now - sinceMade });
  await follow('run b');
  expect(sent.map(({ mutationID }) => mutationID)).toEqual(expected);
});

test('the service is asked again until it has said what it has lost, and then no more', async () => {
  const { store, findLost, sent, follow } = await setUp();
  store.sent.add(change);
  // Only the first question fails. The outbox then sets a timer of its own for the next one, so
  // the test has to poll for the result.
  findLost.mockRejectedValueOnce(new Error('A stranger has answered'));
  await follow('run b');
  await expect.poll(() => sent).toMatchObject([{ mutationID: 'a', isLost: true }]);
  await follow('run b');
  // One question failed and one was answered. The second 'run b' asks nothing, because that run
  // has been checked.
  expect(findLost).toHaveBeenCalledTimes(2);
});
