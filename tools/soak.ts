/**
 * The tests that chance drives, for as many seeds as one likes: `npm run soak -- [seeds] [first seed]` runs them all,
 * `npm run soak -- graph 5000` one of them. What happened before a failure is in a file that the failure names.
 */
import { fork } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { availableParallelism, tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { LogLevel, logger, setLogLevel } from '../core/logger';
import { runSeed } from '../datalayer/engine/random';
import { emptyTally, runStorm, type Tally } from '../datalayer/sync/random';
import { startNoteService } from '../noteservice';

interface Trial {
  /** What must have happened at least once, with how often it has. */
  tally?: Record<string, number>;
  run(seed: number, tell: (text: string) => void): Promise<void>;
  close?(): Promise<void>;
}
const trials: Record<string, () => Promise<Trial>> = {
  /** Mutations against a plain model, with refusals, kills and restarts. */
  graph: async () => ({ run: runSeed }),
  /** Two devices and the note service, with lost answers, broken connections and kills. */
  sync: async () => {
    const dataDir = mkdtempSync(join(tmpdir(), 'soak-'));
    const running = await startNoteService({ dataDir });
    const tally: Tally = emptyTally();
    return {
      tally: tally as never,
      run: (seed, tell) => runStorm(seed, running, tally, tell),
      async close() {
        await running.close();
        rmSync(dataDir, { recursive: true });
      },
    };
  },
};

interface Report {
  failure?: string;
  tally: Record<string, number>;
}

async function work(name: string): Promise<void> {
  const trial = await trials[name]!();
  let start = 0;
  let transcript: string[] = [];
  const tell = (text: string) => void transcript.push(`${Date.now() - start} ms: ${text}`);
  const levels = { console: { level: LogLevel.OFF }, file: { level: LogLevel.INFO, name: 'soak' } };
  logger.configure({ name: 'soak', ...levels }, { write: (_level, line) => tell(line) });
  setLogLevel(LogLevel.INFO);
  process.on('message', async (seed: number | 'end') => {
    if (seed === 'end') {
      await trial.close?.();
      process.exit(0);
    }
    start = Date.now();
    transcript = [];
    const report: Report = { tally: {} };
    const before = { ...trial.tally };
    try {
      await trial.run(seed, tell);
    } catch (error) {
      report.failure = error instanceof Error ? error.message : String(error);
      const file = join(tmpdir(), `${name}-${seed}.log`);
      writeFileSync(file, `${transcript.join('\n')}\n${report.failure}\n`);
      report.failure += ` (${file})`;
    }
    for (const kind in trial.tally) report.tally[kind] = trial.tally[kind]! - before[kind]!;
    process.send!(report);
  });
  process.send!('ready');
}

async function lead(name: string, count: number, first: number): Promise<void> {
  const total: Record<string, number> = {};
  let failures = 0;
  let next = first;
  const start = Date.now();
  const workers = Math.max(1, Math.min(count, availableParallelism() - 1));
  await Promise.all(
    Array.from(
      { length: workers },
      () =>
        new Promise<void>((resolve, reject) => {
          const child = fork(fileURLToPath(import.meta.url), ['--worker', name]);
          child.on('message', (report: Report | 'ready') => {
            if (report !== 'ready') {
              for (const kind in report.tally) total[kind] = (total[kind] ?? 0) + report.tally[kind]!;
              if (report.failure) {
                failures++;
                console.log(report.failure);
              }
            }
            child.send(next < first + count ? next++ : 'end');
          });
          child.on('exit', (code) => (code ? reject(new Error(`A worker ended with ${code}`)) : resolve()));
        }),
    ),
  );
  if (Object.keys(total).length) console.log(JSON.stringify(total));
  const seconds = Math.round((Date.now() - start) / 1000);
  console.log(`${name}: ${count - failures} of ${count} seeds passed in ${seconds} s`);
  const missing = Object.keys(total).filter((kind) => total[kind] === 0);
  for (const kind of missing) console.log(`${kind} never happened`);
  if (failures || missing.length) process.exitCode = 1;
}

const [, , ...given] = process.argv;
if (given[0] === '--worker') await work(given[1]!);
else {
  const names = given[0] && given[0] in trials ? [given.shift()!] : Object.keys(trials);
  for (const name of names) await lead(name, Number(given[0] ?? 1000), Number(given[1] ?? 1));
}
