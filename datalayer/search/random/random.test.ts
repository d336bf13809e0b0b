/*
 * Plays random histories of a graph, one for each seed, with an index follower beside them: first
 * all must pass, then an engine that loses documents must make at least one fail.
 */
import { expect, test } from 'vitest';
import { LogLevel, setLogLevel } from '../../../core/logger';
import type { NativeSearchEngine } from '../../../host/types';
import { runSeed, type StartFollowing } from '../../engine/random';
import { IndexFollower } from './indexFollower';

setLogLevel(LogLevel.OFF);
const follow =
  (wrap?: (native: NativeSearchEngine) => NativeSearchEngine): StartFollowing =>
  (store, last) =>
    new IndexFollower(store, last as IndexFollower | null, wrap);

test('the index finds what is in the graph, whatever happens and whenever the app ends', async () => {
  for (let seed = 1; seed <= 40; seed++)
    await expect(runSeed(seed, undefined, follow())).resolves.toBeUndefined();
}, 120_000);

test('the comparison notices lost changes', async () => {
  let changes = 0;
  const forgetful = (native: NativeSearchEngine): NativeSearchEngine => ({
    ...native,
    addDocument: async (...args) => {
      // Loses the 10th document, the 20th and so on. The count goes on from seed to seed, as
      // `changes` is declared outside the wrapper.
      if (++changes % 10 !== 0) await native.addDocument(...args);
    },
  });
  const failures: unknown[] = [];
  for (let seed = 1; seed <= 5; seed++)
    await runSeed(seed, undefined, follow(forgetful)).catch((error) => failures.push(error));
  expect(failures.length).toBeGreaterThan(0);
}, 60_000);
