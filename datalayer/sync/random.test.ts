import { afterAll, beforeAll, expect, test } from 'vitest';
import { type TestService, testService } from '../../noteservice/testClient';
import { emptyTally, runStorm } from './random';

let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());

test('two devices and the service agree after a storm, and nothing that was written is lost', async () => {
  const tally = emptyTally();
  const first = Date.now() % 1_000_000;
  const seeds = Array.from({ length: 30 }, (_, i) => first + i);
  const workers = Array.from({ length: 5 }, async () => {
    for (let seed = seeds.pop(); seed !== undefined; seed = seeds.pop()) await runStorm(seed, running, tally);
  });
  await Promise.all(workers);
  for (const [kind, times] of Object.entries(tally)) expect(times, kind).toBeGreaterThan(0);
}, 120_000);
