/** Synchronization under fire, for as many seeds as one likes: `npm run soak -- [seeds] [first seed]`. */
import { fork } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { availableParallelism, tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { LogLevel, logger, setLogLevel } from '../core/logger';
import { emptyTally, runStorm, type Tally } from '../datalayer/sync/random';
import { startNoteService } from '../noteservice';

interface Report {
  seed: number;
  failure?: string;
  tally: Tally;
}

async function work(): Promise<void> {
  const dataDir = mkdtempSync(join(tmpdir(), 'soak-'));
  const running = await startNoteService({ dataDir });
  let start = 0;
  let transcript: string[] = [];
  const tell = (text: string) => void transcript.push(`${Date.now() - start} ms: ${text}`);
  const levels = { console: { level: LogLevel.OFF }, file: { level: LogLevel.INFO, name: 'soak' } };
  logger.configure({ name: 'soak', ...levels }, { write: (_level, line) => tell(line) });
  setLogLevel(LogLevel.INFO);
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
      await runStorm(seed, running, report.tally, tell);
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

async function lead(count: number, first: number): Promise<void> {
  const total = emptyTally();
  const failures: Report[] = [];
  let next = first;
  const start = Date.now();
  const workers = Math.max(1, Math.min(count, availableParallelism() - 1));
  await Promise.all(
    Array.from(
      { length: workers },
      () =>
        new Promise<void>((resolve, reject) => {
          const child = fork(fileURLToPath(import.meta.url), [
            '--worker',
            ...(count === 1 ? ['--tell'] : []),
          ]);
          child.on('message', (report: Report | 'ready') => {
            if (report !== 'ready') {
              for (const kind in total) total[kind as keyof Tally] += report.tally[kind as keyof Tally];
              if (report.failure) {
                failures.push(report);
                console.log(report.failure);
              }
            }
            child.send(next < first + count ? next++ : 'end');
          });
          child.on('exit', (code) => (code ? reject(new Error(`A worker ended with ${code}`)) : resolve()));
        }),
    ),
  );
  console.log(JSON.stringify(total));
  console.log(
    `${count - failures.length} of ${count} seeds passed in ${Math.round((Date.now() - start) / 1000)} s`,
  );
  const missing = Object.entries(total).filter(([, times]) => times === 0);
  for (const [kind] of missing) console.log(`${kind} never happened`);
  process.exitCode = failures.length || missing.length ? 1 : 0;
}

if (process.argv[2] === '--worker') await work();
else await lead(Number(process.argv[2] ?? 1000), Number(process.argv[3] ?? 1));
