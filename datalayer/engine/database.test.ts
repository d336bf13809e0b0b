/*
 * Runs `getNodeCachedField` on fake timers against a stub store with nothing cached, so that each
 * call needs a fill, which the test answers by hand.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { AccountDatabase, type DatabaseDeps } from './database';

afterEach(() => {
  vi.useRealTimers();
});

test('all who ask at once share one answer, and who asks again later gets another try', async () => {
  vi.useFakeTimers();
  const node = { id: 'n', type: 'Note' };
  const combined = { readCached: () => null, read: () => node };
  const deps = { store: { combined, config: { nodeTypes: {} } }, bestContext: async () => 'mine' };
  const database = new AccountDatabase(deps as unknown as DatabaseDeps);
  const answers: ((text: string) => void)[] = [];
  const fill = () => new Promise((resolve) => answers.push(resolve));
  const ask = () => database.getNodeCachedField({ watcher: null } as never, node, 'content', fill);
  const first = [ask(), ask()];
  // 6000 ms is past the 5000 ms of patience, so the next call starts a second fill.
  await vi.advanceTimersByTimeAsync(6000);
  const second = [ask()];
  await vi.advanceTimersByTimeAsync(1);
  expect(answers).toHaveLength(2);
  answers[0]!('late');
  await Promise.all(first);
  // The first fill has ended, but its end must leave the newer entry in place, or this call would
  // start a third.
  second.push(ask());
  answers[1]!('text');
  const texts = (await Promise.all([...first, ...second])).map((field) => field?.values.content);
  expect(texts).toEqual(['late', 'late', 'text', 'text']);
  expect(answers).toHaveLength(2);
});
