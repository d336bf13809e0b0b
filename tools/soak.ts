/**
 * Synchronization under fire, for as many seeds as one likes: `npm run soak -- [seeds] [first seed]`. With `--prove` each
 * way to break it must be found out within that many seeds.
 */
import { fork } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { availableParallelism, tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { LogLevel, logger } from '../core/logger';
import { emptyTally, runStorm, type Tally } from '../datalayer/sync/random';
import { startNoteService } from '../noteservice';
import { type Sabotage, sabotages } from './sabotage';

interface Report {
  seed: number;
  failure?: string;
  tally: Tally;
}

async function work(sabotage: Sabotage | undefined): Promise<void> {
  sabotage?.begin?.();
  const dataDir = mkdtempSync(join(tmpdir(), 'soak-'));
  const running = await startNoteService({ dataDir });
  let start = 0;
  let transcript: string[] = [];
  const tell = (text: string) => void transcript.push(`${Date.now() - start} ms: ${text}`);
  const levels = { console: { level: LogLevel.OFF }, file: { level: LogLevel.INFO, name: 'soak' } };
  logger.configure({ name: 'soak', ...levels }, { write: (_level, line) => tell(line) });
  process.on('message', async (seed: number | 'end') => {
    if (seed === 'end') {
      await running.close();
      rmSync(dataDir, { recursive: true });
      process.exit(0);
    }
    start = Date.now();
    transcript = [];
    const report: Report = { seed, tally: emptyTally() };
    try {
      await runStorm(seed, running, report.tally, tell, sabotage?.onKill);
    } catch (error) {
      report.failure = error instanceof Error ? error.message : String(error);
      const file = join(tmpdir(), `storm-${seed}.log`);
      writeFileSync(file, `${transcript.join('\n')}\n${report.failure}\n`);
      report.failure += ` (${file})`;
    }
    process.send!(report);
  });
  process.send!('ready');
}

/** Answers the failures, and stops at the first when that is all that is asked. */
async function storms(
  count: number,
  first: number,
  total: Tally,
  sabotage = '',
  isFirstEnough = false,
): Promise<{ failures: Report[]; done: number }> {
  const failures: Report[] = [];
  let next = first;
  let done = 0;
  const isOver = () => next >= first + count || (isFirstEnough && failures.length > 0);
  const run = () =>
    new Promise<void>((resolve, reject) => {
      const child = fork(fileURLToPath(import.meta.url), ['--worker', sabotage]);
      child.on('message', (report: Report | 'ready') => {
        if (report !== 'ready') {
          done++;
          for (const kind in total) total[kind as keyof Tally] += report.tally[kind as keyof Tally];
          if (report.failure) failures.push(report);
          if (report.failure && !isFirstEnough) console.log(report.failure);
        }
        child.send(isOver() ? 'end' : next++);
      });
      child.on('exit', (code) => (code ? reject(new Error(`A worker ended with ${code}`)) : resolve()));
    });
  const workers = Math.max(1, Math.min(count, availableParallelism() - 1));
  await Promise.all(Array.from({ length: workers }, run));
  return { failures, done };
}

async function lead(count: number, first: number): Promise<void> {
  const total = emptyTally();
  const start = Date.now();
  const { failures } = await storms(count, first, total);
  console.log(JSON.stringify(total));
  const seconds = Math.round((Date.now() - start) / 1000);
  console.log(`${count - failures.length} of ${count} seeds passed in ${seconds} s`);
  const missing = Object.entries(total).filter(([, times]) => times === 0);
  for (const [kind] of missing) console.log(`${kind} never happened`);
  process.exitCode = failures.length || missing.length ? 1 : 0;
}

async function prove(count: number): Promise<void> {
  for (const name in sabotages) {
    const { failures, done } = await storms(count, 1, emptyTally(), name, true);
    const [found] = failures;
    console.log(found ? `${name}: found after ${done} seeds` : `${name}: NOT FOUND in ${done} seeds`);
    if (!found) process.exitCode = 1;
  }
}

const [task, ...rest] = process.argv.slice(2);
if (task === '--worker') await work(sabotages[rest[0] ?? '']);
else if (task === '--prove') await prove(Number(rest[0] ?? 1000));
else await lead(Number(task ?? 1000), Number(rest[0] ?? 1));
