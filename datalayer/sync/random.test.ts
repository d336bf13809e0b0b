import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startNoteService } from '../../noteservice';
import { emptyTally, runStorm } from './random';

const dataDir = mkdtempSync(join(tmpdir(), 'notes-'));
let running: Awaited<ReturnType<typeof startNoteService>>;
beforeAll(async () => {
  running = await startNoteService({ dataDir });
});
afterAll(async () => {
  await running.close();
  rmSync(dataDir, { recursive: true });
});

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
