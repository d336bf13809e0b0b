/**
 * Runs the random tests with many seeds: `npm run soak -- sync --seeds 5000 --from 1 --workers 3`, or without a name for all
 * of them. A failure names a file that tells what happened before it.
 */
import { fork } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { availableParallelism, tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { parseArgs } from 'node:util';
import { LogLevel, logger } from '../core/logger';
import { runSeed } from '../datalayer/engine/random';
import { boardCommands } from '../datalayer/host/testBoards';
import { IndexFollower } from '../datalayer/search/random/indexFollower';
import {
  emptyLists,
  emptyReturns,
  emptyTally,
  hastenTime,
  runLists,
  runReturns,
  runStorm,
  type Tally,
  uptime,
} from '../datalayer/sync/random';
import { commands } from '../noteservice/commands/commands';
import { serviceWithBackup } from '../noteservice/testBackup';
import { testService } from '../noteservice/testClient';
import { emptyPlayerTally, runPlayer } from './player';

interface Trial {
  /** How often each thing has happened. Each must happen at least once. */
  tally?: Record<string, number>;
  run(seed: number, tell: (text: string) => void): Promise<void>;
  close?(): Promise<void>;
}
const trials: Record<string, () => Promise<Trial>> = {
  /** Mutations against a plain model, with refusals, kills and restarts. */
  graph: async () => ({ run: runSeed }),
  /** The same, followed by the search index. */
  search: async () => ({
    run: (seed, tell) =>
      runSeed(seed, tell, (store, last) => new IndexFollower(store, last as IndexFollower | null)),
  }),
  /** Two devices and the note service, with lost answers, broken connections and kills. */
  sync: async () => {
    hastenTime();
    const running = await testService();
    Object.assign(commands, boardCommands);
    const tally: Tally = emptyTally();
    return {
      tally: tally as never,
      run: (seed, tell) => runStorm(seed, running, tally, tell),
      close: running.end,
    };
  },
  /** Three devices that write in one list, each in lines of its own. */
  lists: async () => {
    hastenTime();
    const running = await testService();
    const tally = emptyLists();
    return { tally, run: (seed, tell) => runLists(seed, running, tally, tell), close: running.end };
  },
  /** Two devices and a service that is put back to backups. */
  returns: async () => {
    hastenTime();
    const tally = emptyReturns();
    return {
      tally,
      run: async (seed, tell) => runReturns(seed, await serviceWithBackup(), tally, tell),
    };
  },
  /** A person who writes notes in the built app. */
  typing: async () => {
    const tally = emptyPlayerTally();
    return { tally: tally as never, run: (seed, tell) => runPlayer(seed, tell, tally) };
  },
};

/** The service remembers all those people, which fills the memory in the end. */
const SEEDS_PER_WORKER = 300;

interface Report {
  failure?: string;
  tally: Record<string, number>;
}

async function work(name: string): Promise<void> {
  const trial = await trials[name]!();
  let start = 0;
  let transcript: string[] = [];
  const tell = (text: string) => void transcript.push(`${Math.round(uptime() - start)} ms: ${text}`);
  const levels = { console: { level: LogLevel.OFF }, file: { level: LogLevel.INFO, name: 'soak' } };
  logger.configure({ name: 'soak', ...levels }, { write: (_level, line) => tell(line) });
  // The service tells of each failure, and most of these are wanted here.
  console.error = (...words) => tell(words.join(' '));
  process.on('message', async (seed: number | 'end') => {
    if (seed === 'end') {
      await trial.close?.();
      process.exit(0);
    }
    start = uptime();
    transcript = [];
    const report: Report = { tally: {} };
    const before = { ...trial.tally };
    try {
      await trial.run(seed, tell);
    } catch (error) {
      report.failure = error instanceof Error ? error.message : JSON.stringify(error);
      const file = join(tmpdir(), `${name}-${seed}.log`);
      writeFileSync(file, `${transcript.join('\n')}\n${report.failure}\n`);
      report.failure += ` (${file})`;
    }
    for (const kind in trial.tally) report.tally[kind] = trial.tally[kind]! - before[kind]!;
    process.send!(report);
  });
  process.send!('ready');
}

async function lead(name: string, count: number, first: number, workerCount: number): Promise<void> {
  const start = Date.now();
  const total: Record<string, number> = {};
  let failures = 0;
  let done = 0;
  let next = first;
  const run = async (): Promise<void> => {
    while (next < first + count) await runSome();
  };
  const runSome = () =>
    new Promise<void>((resolve, reject) => {
      const child = fork(fileURLToPath(import.meta.url), ['--worker', name]);
      let left = SEEDS_PER_WORKER;
      child.on('message', (report: Report | 'ready') => {
        if (report !== 'ready') {
          for (const kind in report.tally) total[kind] = (total[kind] ?? 0) + report.tally[kind]!;
          if (report.failure) {
            failures++;
            console.log(report.failure);
          }
          if (++done % 100 === 0 && done < count) console.log(`${done - failures} of ${done} passed so far`);
        }
        child.send(left-- > 0 && next < first + count ? next++ : 'end');
      });
      child.on('exit', (code) => (code ? reject(new Error(`A worker ended with ${code}`)) : resolve()));
    });
  const workers = Math.max(1, Math.min(count, workerCount));
  await Promise.all(Array.from({ length: workers }, run));
  if (Object.keys(total).length) console.log(JSON.stringify(total));
  const seconds = Math.round((Date.now() - start) / 1000);
  console.log(`${name}: ${count - failures} of ${count} seeds passed in ${seconds} s`);
  const missing = Object.keys(total).filter((kind) => total[kind] === 0);
  for (const kind of missing) console.log(`${kind} never happened`);
  if (failures || missing.length) process.exitCode = 1;
}

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    seeds: { type: 'string' },
    from: { type: 'string', default: '1' },
    workers: { type: 'string', default: String(availableParallelism() - 1) },
    worker: { type: 'boolean' },
  },
});
const [name] = positionals;
if (values.worker) await work(name!);
else
  for (const each of name ? [name] : Object.keys(trials)) {
    if (!(each in trials)) throw new Error(`There are ${Object.keys(trials).join(' and ')}`);
    // Writing in real browsers takes half a minute for each seed.
    const count = Number(values.seeds ?? (each === 'typing' ? 20 : 1000));
    await lead(each, count, Number(values.from), Number(values.workers));
  }
