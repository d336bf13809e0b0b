import { afterAll, beforeAll, expect, test } from 'vitest';
import { commands } from '../../noteservice/commands';
import { type TestService, testService } from '../../noteservice/testClient';
import { boardCommands } from '../host/testBoards';
import { emptyTally, hastenTime, runStorm } from './random';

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

test('two devices and the service agree after a storm, and nothing that was written is lost', async () => {
  const tally = emptyTally();
  const missing = () => Object.entries(tally).flatMap(([kind, times]) => (times ? [] : [kind]));
  let seed = Date.now() % 1_000_000;
  const [enough, most] = [seed + 30, seed + 150];
  // What happens seldom may take some more of them.
  const isNeeded = () => seed < enough || (seed < most && missing().length > 0);
  const workers = Array.from({ length: 5 }, async () => {
    while (isNeeded()) await runStorm(seed++, running, tally);
  });
  await Promise.all(workers);
  expect(missing(), 'What never happened').toEqual([]);
  // Some seconds, and minutes on a machine that has other things to do as well.
}, 600_000);
