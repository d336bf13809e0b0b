/** How fast synchronization is, against what it has to reach: `npm run bench -- [notes]`. Ends with 1 when it is too slow. */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { testClient, until } from '../datalayer/host/testClient';
import { startNoteService } from '../noteservice';

const count = Number(process.argv[2] ?? 50_000);
const MINUTE = 60_000;
let isTooSlow = false;
function report(what: string, value: number, most: number, unit = 'ms'): void {
  const isFine = value <= most;
  if (!isFine) isTooSlow = true;
  const rounded = Math.round(value * 10) / 10;
  console.log(`${isFine ? 'ok  ' : 'SLOW'} ${what}: ${rounded} ${unit} (at most ${most})`);
}

const dataDir = mkdtempSync(join(tmpdir(), 'bench-'));
const { service, url, close } = await startNoteService({ dataDir });
const email = 'bench@example.com';
const { id } = service.accounts.create({ email, password: 'secret1' });
const library = service.library(id);
library.commit(() => {
  for (let i = 0; i < count; i++)
    library.createNote({
      seed: `${i}`,
      title: `Note ${i}`,
      content: `<qd-note><div>The text of note ${i}</div></qd-note>`,
    });
});

const phone = await testClient(url);
const start = performance.now();
const since = () => performance.now() - start;
await phone.signIn(email, 'secret1');

let slowest = 0;
let isOver = false;
const looking = (async () => {
  while (!isOver) {
    const begin = performance.now();
    await phone.ask(
      '{ NotesNotInTrash(orderBy: updated, pageInfo: { pageSize: 50 }) { list { id label } } }',
    );
    slowest = Math.max(slowest, performance.now() - begin);
    await new Promise((done) => setTimeout(done, 100));
  }
})();

await until('the app opens', () => phone.events.includes('BOOTSTRAP_SYNC_FINISHED'), MINUTE);
report('from sign-in to the open app', since(), 5000);
type Counted = { NotesNotInTrash: { count: number } };
const shown = async () =>
  ((await phone.ask('{ NotesNotInTrash { count } }')) as Counted).NotesNotInTrash.count;
await until('all notes are there', async () => (await shown()) >= count, 10 * MINUTE);
report(`all ${count} notes`, since() / 1000, 180, 's');
isOver = true;
await looking;
report('slowest query meanwhile', slowest, 100);

const sync = () => phone.ask('mutation { ForceDownsync(wait: true) { success } }');
await sync();
const times: number[] = [];
let calls = 0;
for (let i = 0; i < 10; i++) {
  const [before, begin] = [service.calls.length, performance.now()];
  await sync();
  times.push(performance.now() - begin);
  calls = Math.max(calls, service.calls.length - before);
}
report('a look that finds nothing new', times.sort((a, b) => a - b)[5]!, 30);
report('requests for it', calls, 2, 'requests');

service.switches.next('createNote', { delay: 1000 });
const create = (label: string) =>
  phone.ask(`mutation { noteCreate(label: "${label}", noteContent: "<qd-note></qd-note>") { result } }`);
await create('first');
await new Promise((done) => setTimeout(done, 100));
const begin = performance.now();
await create('second');
if ((await shown()) !== count + 2) throw new Error('A new note is not shown at once');
report('a new note is shown while the service hangs', performance.now() - begin, 50);

await phone.assembled.close();
await close();
rmSync(dataDir, { recursive: true });
process.exit(isTooSlow ? 1 : 0);
