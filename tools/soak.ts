/** Long runs of the tests that chance drives: `npm run soak -- graph 5000`, or `graph 1 1234` for one seed. */
import { LogLevel, setLogLevel } from '../core/logger';
import { runSeed as runGraph } from '../datalayer/engine/random';

const soaks: Record<string, (seed: number) => Promise<void>> = {
  graph: runGraph,
};

const [name = 'graph', count = '1000', from = '1'] = process.argv.slice(2);
const run = soaks[name];
if (!run) throw new Error(`There are ${Object.keys(soaks).join(', ')}`);
setLogLevel(LogLevel.OFF);
let failures = 0;
for (let seed = Number(from); seed < Number(from) + Number(count); seed++)
  await run(seed).catch((error: Error) => {
    failures++;
    console.error(`${error.message}\n`);
  });
console.log(`${name}: ${count} seeds, ${failures} failed`);
process.exit(failures ? 1 : 0);
