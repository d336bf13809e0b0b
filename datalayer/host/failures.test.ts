/*
 * Lets a client make changes offline, spoils its connection, disk or service in one chosen way,
 * and checks that the service ends up with each change once. Most of the tests begin with
 * busyPerson, which queues the changes, and end with contentsOf, which turns the service's tables
 * into sorted text for comparison. A trouble has to be in place before the host goes online, or
 * the queue would go out undisturbed. The tests share one running service and its switches, so
 * what a test sets there has to be cleared before the next.
 */
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { isEqual } from '../../core/immutable';
import { md5 } from '../../core/md5';
import type { FakeWorkerHost } from '../../host/fake/worker';
import type { Misfortune } from '../../noteservice';
import { type TestService, testService } from '../../noteservice/testClient';
import {
  QDRSErrorCode,
  QDRSNotFoundException,
  QDRSSystemException,
  QDRSUserException,
} from '../../protocol/service';
import { updateThriftBackoffManager } from '../service/calls/wrapThriftCall';
import { hastenTime, pause } from '../sync/random/clock';
import { person, until } from './testClient';

vi.setConfig({ testTimeout: 60_000, hookTimeout: 30_000 });
let running: TestService;
beforeAll(async () => {
  running = await testService();
});
/**
 * Used in two ways: as the end of a trouble within a test, and after each test. It can therefore
 * run twice for one test and must bear being repeated.
 */
const endFailures = () => {
  running.service.switches.clear();
  updateThriftBackoffManager(16_000);
};
// Runs after a failed test too, so a misfortune that was left on doesn't spread to the next one.
afterEach(endFailures);
afterAll(() => running.end());

/**
 * The hashes below are taken of this whole string with its markup, not of the bare words.
 */
const text = (words: string) => `<qd-note><div>${words}</div></qd-note>`;
const photo = new TextEncoder().encode('a photo');

/** A user who makes one change of every kind while offline. */
async function busyPerson() {
  const { library, device } = person(running);
  // The seed serves as title and content alike, so an untouched note reads "dated, dated" in the
  // expected lists. Fields in more come last and override these.
  const note = (seed: string, more = {}) =>
    library.createNote({ seed, title: seed, content: text(seed), ...more }).guid;
  const notebook = (name: string) => library.createNotebook({ seed: name, name }).guid;
  const tag = (name: string, more = {}) => library.createTag({ seed: name, name, ...more }).guid;
  const old = { seed: 'old search', name: 'old search', query: 'a' };
  const search = library.createSearch(old).guid!;
  const parent = tag('parent');
  // Most of these are named after the change they will get. Some need a state to start from: the
  // untagged note has a tag to lose, and the restored and expunged ones begin inactive.
  const given = {
    titled: note('titled'),
    written: note('written'),
    pictured: note('pictured'),
    dated: note('dated'),
    moved: note('moved'),
    tagged: note('tagged'),
    untagged: note('untagged', { tagGuids: [parent] }),
    trashed: note('trashed'),
    restored: note('restored', { active: false }),
    expunged: note('expunged', { active: false }),
    renamed: notebook('renamed'),
    stacked: notebook('stacked'),
    removed: notebook('removed'),
    tag: tag('tag'),
    child: tag('child'),
    goneTag: tag('gone tag'),
  };
  const phone = await device();
  const { host, run } = phone;
  // Must come before the first change, so that the changes pile up and meet the trouble together.
  host.setOnline(false);
  const trips = await run('notebookCreate', { label: 'Trips' });
  // The note goes into a notebook that itself exists only on the device so far, so the service has
  // to learn of the notebook first.
  const rome = await run('noteCreate', { label: 'Rome', noteContent: text('Forum'), container: trips });
  // A change of content names the hash of the content it replaces. For Rome that is the text given
  // at its creation, for the written note its seed.
  const prevNoteHash = md5(text('Forum'));
  await run('noteSetContent', { note: rome, noteContent: text('Forum at night'), prevNoteHash });
  await run('noteSetLabel', { note: given.titled, label: 'Title' });
  await run('noteSetContent', {
    note: given.written,
    noteContent: text('Letter'),
    prevNoteHash: md5(text('written')),
  });
  // The file has to be on the device before the upload and the import below, which both read it
  // from this path.
  await host.files.write('cache/photo', photo);
  const file = { path: 'cache/photo', mime: 'image/png', filename: 'photo.png' };
  await phone.assembled.engine.uploadFile({ ...file, parentID: given.pictured, parentType: 'Note' });
  await run('noteImport { noteID }', {
    ...{ label: 'Import', noteContent: text('Page'), untitledNoteLabel: '-', attachments: [file] },
  });
  await run('noteSetReminder', { note: given.dated, reminderTime: 5000 });
  await run('noteMove', { note: given.moved, targetContainer: trips });
  // The inner call finishes first, and its result is the tag that the note gets. So this line
  // queues two changes, the second depending on the first.
  await run('tagAddNote', { note: given.tagged, tag: await run('tagCreate', { name: 'Urgent' }) });
  await run('tagRemoveNote', { note: given.untagged, tag: parent });
  await run('noteDelete', { note: given.trashed });
  await run('noteRestore', { note: given.restored });
  await run('noteExpunge', { note: given.expunged });
  await run('notebookRename', { notebook: given.renamed, label: 'Office' });
  await run('stackCreate', { notebook: given.stacked, name: 'Stack' });
  await run('notebookDelete', { notebook: given.removed });
  await run('tagSetName', { tag: given.tag, name: 'Work' });
  await run('tagAddChildTag', { parent, child: given.child });
  await run('tagDelete', { tag: given.goneTag });
  await run('savedSearchCreate', { label: 'New', query: 'b' });
  await run('savedSearchSetQuery', { search, query: 'c' });
  // Kept as the last change: a test below takes its arrival as the sign that the queue has gone
  // through.
  await run('shortcutCreate', { source: given.titled, weight: '5' });
  return {
    ...phone,
    library,
    // Looks up the current account at each call instead of keeping it, as the tests restart the
    // device between flushes. The tests read a falsy result as nothing left to send.
    flush: () => phone.assembled.accounts.current!.work.flush(5000),
  };
}
type Library = Awaited<ReturnType<typeof busyPerson>>['library'];

/** Everything that the service has, by the names that people see. */
function contentsOf(library: Library) {
  // Rows are not merged, so a note created twice shows up as two equal lines and fails the
  // comparison. The lists are sorted because the order of the rows depends on the order in which
  // changes arrived.
  const all = <T>(table: Parameters<Library['table']>[0]) => [...library.table<T>(table).values()] as T[];
  const tagName = (guid: string) => library.tag(guid).name;
  return {
    notes: all<ReturnType<Library['note']>>('note')
      .map((note) =>
        [
          note.title,
          note.content.replace(/<[^>]*>/g, ''),
          library.notebook(note.notebookGuid).name,
          ...note.tagGuids.map(tagName),
          note.deleted ? 'in the trash' : '',
          note.attributes?.reminderTime ?? '',
          note.resources.length ? `${note.resources.length} file` : '',
        ]
          .filter(Boolean)
          .join(', '),
      )
      .sort(),
    notebooks: all<{ name: string; stack?: string }>('notebook')
      .map(({ name, stack }) => (stack ? `${stack}/${name}` : name))
      .sort(),
    tags: all<{ name: string; parentGuid?: string }>('tag')
      .map(({ name, parentGuid }) => (parentGuid ? `${tagName(parentGuid)}/${name}` : name))
      .sort(),
    searches: all<{ name: string; query: string }>('search')
      .map(({ name, query }) => `${name}: ${query}`)
      .sort(),
    shortcuts: Object.values(library.preferences()).flat().length,
  };
}

/**
 * What is left when each change has been done once. The expunged note, the removed notebook and
 * the gone tag are missing on purpose. The order is that of a plain sort, capitals before small
 * letters, so "Title" stands before "dated".
 */
const everything = {
  notes: [
    'Import, Page, My notebook, 1 file',
    'Rome, Forum at night, Trips',
    'Title, titled, My notebook',
    'dated, dated, My notebook, 5000',
    'moved, moved, Trips',
    'pictured, pictured, My notebook, 1 file',
    'restored, restored, My notebook',
    'tagged, tagged, My notebook, Urgent',
    'trashed, trashed, My notebook, in the trash',
    'untagged, untagged, My notebook',
    'written, Letter, My notebook',
  ],
  notebooks: ['My notebook', 'Office', 'Stack/stacked', 'Trips'],
  tags: ['Urgent', 'Work', 'parent', 'parent/child'],
  searches: ['New: b', 'old search: c'],
  shortcuts: 1,
};
/** A new note comes back at the next start, before its notebook is tried again. */
const rome = 'Rome, Forum at night, My notebook';
/**
 * The new line for Rome sorts into the same place as the old one, so the list needs no sorting
 * again.
 */
const kept = {
  ...everything,
  notes: everything.notes.map((note) => (note.startsWith('Rome') ? rome : note)),
};

/** The file of a note that may not be changed, or is gone, goes into a note of the user's own. */
const picturedApart = ['pictured, My notebook, 1 file', 'pictured, pictured, My notebook'];

/** Causes a problem. Returns a function that ends it. */
type Trouble = (host: FakeWorkerHost) => (() => void) | Promise<() => void>;
/**
 * Matches the start of the method's name: createNote and updateTag count as writes, while a name
 * that starts with get does not. By default, then, reading goes on during a trouble of the
 * service.
 */
const isWrite = (method: string) => /^(create|update|expunge|upload|untag|set)/.test(method);
/**
 * Only the inner function touches the running service. The table of cases is built when the module
 * loads, before beforeAll has set it, so doing the work any earlier would fail.
 */
const service =
  (misfortune: Misfortune, isMeant = isWrite): Trouble =>
  () => {
    // An undefined result lets the call through as usual.
    running.service.switches.chance = (method) => (isMeant(method) ? misfortune : undefined);
    return endFailures;
  };
const { INTERNAL_ERROR, UNKNOWN, SHARD_UNAVAILABLE, RATE_LIMIT_REACHED, AUTH_EXPIRED } = QDRSErrorCode;
const system = (errorCode: number) =>
  service({ exception: new QDRSSystemException({ errorCode, message: 'trouble' }) });
const user = (errorCode: number) =>
  service({ exception: new QDRSUserException({ errorCode, parameter: 'Thing' }) });
/**
 * Spoils the answer and not the request: the service has done the work by the time the body is
 * changed, so sending a change again could double it. Unlike service, it affects reads as well as
 * writes. The original request function is called apart from its object and put back at the end.
 */
const answers =
  (change: (body: Uint8Array) => Uint8Array): Trouble =>
  ({ http }) => {
    const { request } = http;
    http.request = async (asked) => {
      const answer = await request(asked);
      const body = change(answer.body);
      // The text is decoded from the changed body, so that both ways of reading the answer agree.
      // Status and the other fields stay as they were.
      return { ...answer, body, text: () => new TextDecoder().decode(body) };
    };
    return () => {
      http.request = request;
    };
  };
const page = new TextEncoder().encode('<html>Please sign in</html>');
/**
 * The fault covers the device's own database, while the service goes on working.
 */
const failingDisk: Trouble = ({ sql }) => {
  sql.isFailing = () => true;
  return () => {
    sql.isFailing = () => false;
  };
};

// A case without a third entry must end with everything and with no change refused on the way. A
// case with one must have at least one refusal, and ends as the entry says. For answers cut in
// half, slice drops the fraction, so 7 bytes leave 3.
test.each<[string, Trouble, typeof everything?]>([
  ['status 403', service({ status: 403 })],
  ['status 404', service({ status: 404 })],
  ['status 429', service({ status: 429 })],
  ['status 503', service({ status: 503 })],
  ['status 511', service({ status: 511 })],
  ['a connection that breaks before the work', service({ drop: 'before' })],
  ['a connection that breaks after the work', service({ drop: 'after' })],
  ['a login page', answers(() => page)],
  ['answers cut in half', answers((body) => body.slice(0, body.length / 2))],
  ['a disk that takes nothing', failingDisk],
  ['INTERNAL_ERROR', system(INTERNAL_ERROR)],
  ['UNKNOWN', user(UNKNOWN)],
  ['SHARD_UNAVAILABLE', system(SHARD_UNAVAILABLE)],
  ['RATE_LIMIT_REACHED', system(RATE_LIMIT_REACHED)],
  ['AUTH_EXPIRED', user(AUTH_EXPIRED)],
  ['LIMIT_REACHED', user(QDRSErrorCode.LIMIT_REACHED), kept],
  ['QUOTA_REACHED', user(QDRSErrorCode.QUOTA_REACHED), kept],
  ['BAD_DATA_FORMAT', user(QDRSErrorCode.BAD_DATA_FORMAT), kept],
  ['DATA_REQUIRED', user(QDRSErrorCode.DATA_REQUIRED), kept],
  ['DATA_CONFLICT', user(QDRSErrorCode.DATA_CONFLICT), kept],
  ['UNSUPPORTED_OPERATION', user(QDRSErrorCode.UNSUPPORTED_OPERATION), kept],
  [
    'PERMISSION_DENIED',
    user(QDRSErrorCode.PERMISSION_DENIED),
    {
      ...kept,
      notes: kept.notes.flatMap((note) => (note.startsWith('pictured') ? picturedApart : note)),
    },
  ],
  [
    'not found',
    service({ exception: new QDRSNotFoundException({ identifier: 'Thing', key: 'k' }) }),
    // Changes to something that is gone are dropped, also its new name, but no text and no file is.
    {
      notes: expect.arrayContaining([rome, 'written, Letter, My notebook', ...picturedApart]),
      notebooks: expect.arrayContaining(['Office', 'Trips']),
      tags: expect.arrayContaining(['Urgent']),
      searches: everything.searches,
      shortcuts: 0,
    },
  ],
])('%s loses and doubles nothing that was done', async (_name, trouble, outcome) => {
  const busy = await busyPerson();
  const end = await trouble(busy.host);
  busy.host.setOnline(true);
  // Several rounds, so that changes are tried again while the trouble lasts and not just once.
  for (let i = 0; i < 7; i++) await busy.flush();
  const refusals = () => busy.read<{ mutationID: string }[]>('RefusedMutations { mutationID mutationName }');
  // Checked before the trouble ends, because the retries below empty the list.
  expect((await refusals()).length > 0).toBe(outcome !== undefined);
  // The trouble has to be over before the restart and the retries, or they would run into it
  // again.
  await end();
  await busy.restart();
  // The list is read once, before the first retry, and the retries then run one after another in
  // that order.
  for (const { mutationID } of await refusals())
    await busy.run(`refusedMutationRetry(mutationID: "${mutationID}") { success }`);
  await until('everything is sent', async () => !(await busy.flush()));
  expect(await refusals()).toEqual([]);
  // Comparing whole lists finds lost and doubled changes alike. In the not found case,
  // arrayContaining asks only that the named lines are there.
  expect(contentsOf(busy.library)).toEqual(outcome ?? everything);
});

test.each([
  ['fails', { status: 503 }],
  ['is out of reach', { exception: new QDRSSystemException({ errorCode: SHARD_UNAVAILABLE }) }],
  ['is closed', { exception: new QDRSUserException({ errorCode: QDRSErrorCode.ACCOUNT_CLEAR }) }],
])('a change whose own part of the service %s holds up nothing else', async (_name, misfortune) => {
  const busy = await busyPerson();
  // The function that would end the trouble is dropped, so it lasts for the whole test and
  // afterEach clears it.
  await service(misfortune, (method) => method === 'createSearch')(busy.host);
  busy.host.setOnline(true);
  // The shortcut was the last change made, so preferences with a key in them mean that the queue
  // got past the failing search. A count of 0 keeps the wait going.
  await until('the rest is sent', async () => {
    await busy.flush();
    return Object.keys(busy.library.preferences()).length;
  });
  // An exact comparison: the new search is the one change still unsent, and it is marked as set
  // aside instead of blocking the others.
  expect(await busy.ask('{ UnsentChanges { mutationName isSetAside } }')).toEqual({
    UnsentChanges: [{ mutationName: 'savedSearchCreate', isSetAside: true }],
  });
});

test.each<[string, (busy: Awaited<ReturnType<typeof busyPerson>>) => unknown]>([
  ['somebody asks for news', ({ run }) => run('ForceDownsync(wait: false) { success }')],
  [
    'the network comes back',
    ({ host }) => {
      // Going offline first is what makes the second step a change; the host is already online by
      // then.
      for (const isOnline of [false, true]) host.setOnline(isOnline);
    },
  ],
])('calls that are never answered are sent anew when %s, and done once', async (_name, hurry) => {
  const busy = await busyPerson();
  onTestFinished(hastenTime());
  const silent = new Set<string>();
  // The real function is taken before the spy replaces it; otherwise the mock would call itself
  // without end.
  const { fetch } = globalThis;
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, options) => {
    // Waits for the real answer first, so the service has done the work even when the answer is
    // then withheld. That is what makes a second sending risky.
    const answer = await fetch(address, options);
    const { signal, body } = options ?? {};
    // Takes the first run of at least four letters in the binary body as the method's name;
    // shorter runs before it are skipped. A call without a body gets no name and passes through.
    const [name] = body ? /[a-z]{4,}/i.exec(new TextDecoder().decode(body as Uint8Array))! : [];
    // The first call of each kind arrives, but its answer never does.
    if (!signal || !name || silent.has(name)) return answer;
    // Noted before the answer is withheld, so the next call of the same kind gets its answer.
    silent.add(name);
    // This promise can end only by the caller's abort, which is why calls without a signal are let
    // through above.
    return new Promise((_, fail) => signal.addEventListener('abort', () => fail(signal.reason)));
  });
  onTestFinished(() => void vi.restoreAllMocks());
  busy.host.setOnline(true);
  // Stops as soon as the contents are right. After 400 rounds it gives up, and the comparison
  // below then shows what differs.
  for (let left = 400; left && !isEqual(contentsOf(busy.library), everything); left--) {
    await hurry(busy);
    await pause(50);
  }
  expect(contentsOf(busy.library)).toEqual(everything);
  // Makes sure that answers were really withheld for these calls; without it the test could pass
  // with nothing disturbed.
  expect([...silent]).toEqual(expect.arrayContaining(['createNote', 'updateNoteIfUsnMatches', 'updateTag']));
  expect(await busy.ask('{ RefusedMutations { mutationID } }')).toEqual({ RefusedMutations: [] });
});

test('what pauses after a failure goes out when the app comes back into view', async () => {
  const { library, device } = person(running);
  const { run } = await device();
  let tries = 0;
  // Only createNote is counted, as the && stops earlier for other methods. Its first call sees 0
  // and gets status 503, the second sees 1 and goes through.
  running.service.switches.chance = (method) =>
    method === 'createNote' && tries++ === 0 ? { status: 503 } : undefined;
  await run(`noteCreate(label: "Train", noteContent: "${text('Platform 4')}")`);
  // Asking for news before the first attempt had failed would prove nothing about the pause.
  await until('it has failed', () => tries);
  await run('ForceDownsync(wait: false) { success }');
  const notes = () => [...library.table<{ title: string }>('note').values()];
  // The array must match in length too, so a second "Train" would fail here.
  await expect.poll(notes, { timeout: 10_000 }).toMatchObject([{ title: 'Train' }]);
});
