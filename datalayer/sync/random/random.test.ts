/*
 * Runs seeded storms and shared-list sessions on one test service that both tests use, with time
 * hastened from before the first test until after the last.
 */
import { afterAll, beforeAll, test } from 'vitest';
import { commands } from '../../../noteservice/commands/commands';
import { type TestService, testService } from '../../../noteservice/testClient';
import { boardCommands } from '../../host/testBoards';
import { emptyTally, hastenTime, runLists, runStorm } from '.';

let running: TestService;
let slowDown: () => void;
beforeAll(async () => {
  slowDown = hastenTime();
  running = await testService();
  Object.assign(commands, boardCommands);
});
afterAll(async () => {
  slowDown();
  await running.end();
});

// All combinations of the three settings. `npm run soak` runs as many seeds as you like.
test('two devices and the service agree after a storm, and nothing that was written is lost', async () => {
  // The storms run one after another, and the first that fails ends the loop, so later seeds don't
  // run.
  for (let seed = 1; seed <= 8; seed++) await runStorm(seed, running, emptyTally());
}, 300_000);

test('three devices that come and go write in one list: it stays one, with everything in it once', async () => {
  for (const seed of [1, 2]) await runLists(seed, running);
}, 300_000);
