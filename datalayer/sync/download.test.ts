/*
 * Drives whole sync engines against one shared test service and checks what lands in the local
 * database, which calls went out and in which order. The service starts once; person() makes a
 * fresh account on it, and device() signs an engine in to that account and puts it on a list that
 * is emptied and destroyed after the test. A typical test starts a device, waits with until for a
 * condition, then changes the service or its answers and syncs again. The list of calls outlives a
 * single test, so calls are counted from a length remembered just before the step in question.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { NotFoundError, RetryError, SchemaMigrationError, StorageError } from '../../core/errors';
import { LogLevel, setLogLevel } from '../../core/logger';
import { openMemory } from '../../host/worker/sqlite';
import { type TestService, testService } from '../../noteservice/testClient';
import type { TMessageSyncChunk, TNote, TSyncChunk } from '../../protocol/service';
import { PERSONAL_USER_CONTEXT, PERSONAL_USER_REF } from '../contracts/constants';
import { OfflineContentStrategy } from '../contracts/plugins';
import type { ThriftComm } from '../contracts/stores';
import { until } from '../host/testClient';
import { processSyncUpdates } from './chunks';
import { ContentFetchSyncActivity } from './contentFetch';
import { syncMessages } from './incremental';
import { registerMigration, SchemaMigrationActivity } from './migrations';
import { syncCadenzoProps, toUserClientInfo } from './periodic';
import { interruptible, STORAGE_FULL, SYNC_FLAGS } from './state';
import { type TestEngineOptions, testEngine } from './testEngine';
import { orSkip } from './unreadable';

vi.setConfig({ testTimeout: 30_000, hookTimeout: 30_000 });
setLogLevel(LogLevel.OFF);
let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());
/**
 * Filled by device(). The clean-up takes the engines out with splice(0), which empties the list as
 * it reads it, so no engine is destroyed a second time after the next test.
 */
const open: Awaited<ReturnType<typeof testEngine>>[] = [];
afterEach(async () => {
  // The switches belong to the shared service, so a delay or a dropped connection left set here
  // would also hit the next test.
  running.service.switches.clear();
  for (const { engine, trc } of open.splice(0)) await engine.destructor(trc());
});

/**
 * Counts on through the whole file, because the accounts of earlier tests still exist on the
 * service and the address has to differ from theirs.
 */
let people = 0;
function person(notes = 0) {
  const { accounts } = running.service;
  const user = accounts.create({ email: `d${++people}@example.com`, password: 'secret1' });
  const library = running.service.library(user.id);
  // The extra fields are spread last, so a caller can override title or content as well as add
  // fields such as updated.
  const write = (i: number, more: TNote = {}) =>
    library.createNote({
      seed: `${i}`,
      title: `${i}`,
      content: `<qd-note><div>${i}</div></qd-note>`,
      ...more,
    });
  // Titles follow the order of writing: 700 notes are called 0 to 699, and 699 is the newest.
  // Several tests read the download order from these titles.
  for (let i = 0; i < notes; i++) write(i);
  // Takes a new token for the same account at each call, so calling it twice gives two separate
  // devices of one person. Passing an exported database as an option stands for a restarted
  // program.
  const device = async (options: Omit<TestEngineOptions, 'signIn'> = {}) => {
    const signIn = accounts.result(user, accounts.newToken(user.id, 'test'));
    const fixture = await testEngine(running.url, { signIn, ...options });
    open.push(fixture);
    return fixture;
  };
  return { user, library, write, device };
}
type Device = Awaited<ReturnType<typeof testEngine>>;
const labels = async ({ store, trc }: Device) =>
  (await store.getGraphNodesByType(trc(), null, 'Note')).map(({ label }) => label);
/**
 * Tells that the app has opened, not that the download is complete: older notes and the rest of a
 * chat may still be on their way, so tests that need them wait for a count as well.
 */
const isOver = ({ events }: Device) => events.includes('BOOTSTRAP_SYNC_FINISHED');
/**
 * The returned promise settles with the sync itself, so a test can await it before counting calls,
 * or catch its failure.
 */
const sync = ({ manager, trc }: Device) =>
  manager.addImmediateActivity(trc(), manager.getImmediateIncrementalSync(trc(), false, 5));
/** Changes the answers of one method of the note store. */
const answering =
  (method: string, change: (answer: never, args: unknown[]) => unknown) =>
  (comm: ThriftComm): ThriftComm => ({
    ...comm,
    // Wraps the store at each request for one, whatever its address, so the change holds for the
    // personal store and for others alike.
    getNoteStore: (url: string) =>
      new Proxy(comm.getNoteStore(url), {
        // The real call goes out first and the change gets its answer, so the service still counts
        // it. Other members are handed back as they are. The real method is called without its
        // object here, so it must not rely on this.
        get: (target, name) => {
          const own = target[name as keyof typeof target] as (...args: unknown[]) => Promise<never>;
          return name === method ? async (...args: unknown[]) => change(await own(...args), args) : own;
        },
      }),
  });

test('the newest notes come first and the app opens with them; a killed program goes on where it was', async () => {
  const { device, library } = person(700);
  const first = await device();
  await first.start();
  await until('the app is open', () => isOver(first));
  const shown = await labels(first);
  expect(shown.length).toBeLessThan(700);
  // Title 450 is the 250th newest of 700 (699 - 450 + 1), so this asks for a good part of the
  // newest notes, while the length check above proves that the older ones are still missing.
  expect(shown).toEqual(expect.arrayContaining(['699', '500', '450']));
  // Stops the first device halfway, so that the exported database holds an unfinished position for
  // the second one to take up.
  await first.manager.pauseSyncing(first.trc());

  const second = await device({ database: await openMemory(first.db.export()) });
  const before = running.service.calls.length;
  await second.start();
  await until('all are there', async () => (await second.notes()) === 700);
  const fetched = running.service.calls.slice(before).filter((name) => name === 'getFilteredSyncChunk');
  // At most four chunk calls may follow the restart, which shows that the stored position is used.
  expect(fetched.length).toBeLessThan(5);
  await until('nothing is left', async () => {
    // This position counts down: it starts at a high update number and reaches 0 when the oldest
    // notes are in. The position called notestore holds the newest number known instead, and is
    // compared with the service's own count below.
    const position = await second.state<{ lastUpdateCount: number }>(
      PERSONAL_USER_CONTEXT,
      'backgroundNotes',
    );
    return position?.lastUpdateCount === 0;
  });
  expect(library.meta.usn).toBe(
    (await second.state<{ lastUpdateCount: number }>(PERSONAL_USER_CONTEXT, 'notestore'))?.lastUpdateCount,
  );
});

function writeChat({ email }: { email: string }, count: number): void {
  const { messages } = running.service;
  // The other side of the chat is a person of its own, created without notes, so the note counts
  // of the account under test stay as they were.
  const friend = person().user;
  const first = messages.create(friend, [{ type: 4, id: email }], { body: '<msg>0</msg>' }, false);
  const { messageThreadId } = first as { messageThreadId: number };
  // Starts at 1 because message 0 was sent along with the new thread. A count of 450 thus gives
  // the bodies 0 to 449.
  for (let i = 1; i < count; i++) messages.send(friend, { messageThreadId, body: `<msg>${i}</msg>` });
}
const messagesOn = async ({ store, trc }: Device) =>
  (await store.getGraphNodeRefsByType(trc(), null, 'Message')).length;

test('a long chat keeps nobody from the first notes, and comes before the others', async () => {
  const { device, user } = person(300);
  writeChat(user, 450);
  const one = await device();
  const isComing = async () => (await one.state<{ isChatComing?: boolean }>('SyncType'))?.isChatComing;
  const steps: string[] = [];
  // Called with the name of each method. Returning undefined lets the call through untouched; the
  // delay for chat calls in the open app keeps the chat unfinished long enough for the check of
  // isChatComing below.
  running.service.switches.chance = (method) => {
    const name = { getMessageSyncChunk: 'chat', getFilteredSyncChunk: 'notes' }[method];
    // Methods outside the small table give no name and are left out, so the expected order lists
    // nothing but chat and note chunks.
    if (name) steps.push(isOver(one) ? `${name} in the open app` : name);
    return name === 'chat' && isOver(one) ? { delay: 200 } : undefined;
  };
  await one.start();
  await until('the app is open', () => isOver(one));
  expect(await isComing()).toBe(true);
  // The remaining notes come after the chat, so once 300 are there the list of steps is complete
  // and can be compared as a whole.
  await until('all are there', async () => (await one.notes()) === 300);
  // The account itself comes first.
  expect(steps.join(', ')).toBe(
    `notes, chat, notes, ${'chat in the open app, '.repeat(3)}notes in the open app`,
  );
  expect(await isComing()).toBe(false);
  expect(await messagesOn(one)).toBe(450);
});

test('the rest of a chat doesn’t wait for the next poll when the connection breaks', async () => {
  const { device, user } = person(3);
  writeChat(user, 300);
  const one = await device();
  let isBroken = false;
  running.service.switches.chance = (method) => {
    // Lets the calls before the opening pass, since they fetch the first part of the chat, and
    // breaks a single call after it. The flag is set before the drop, so the retry goes through.
    if (method !== 'getMessageSyncChunk' || !isOver(one) || isBroken) return undefined;
    isBroken = true;
    return { drop: 'before' };
  };
  await one.start();
  await until('all messages are there', async () => (await messagesOn(one)) === 300);
  // Without this the test would also pass if the whole chat had arrived before the app opened and
  // no connection had been broken.
  expect(isBroken).toBe(true);
});

test('a look that finds nothing new asks twice and wakes nobody', async () => {
  const { device, library, write } = person(3);
  const one = await device();
  await one.start();
  await until('it is downloaded', async () => isOver(one) && (await one.notes()) === 3);
  // Clears up whatever the first download has left to do, so that the sync measured below starts
  // from rest.
  await sync(one);
  const before = running.service.calls.length;
  const { updateNumber } = one.store;
  const woken: string[] = [];
  const watcher = {
    id: 'w',
    dependOn: (key: string) => one.store.dependencies.add(key, { invalidate: () => woken.push(key) }),
    triggerAfterTime() {},
  };
  // Reading with the watcher is what registers it, here for the list of notes and for the sync
  // contexts. Both reads must come before the sync, or nothing could be woken.
  await one.store.getGraphNodesByType(one.trc(), watcher, 'Note');
  await one.store.getAllSyncContextMetadata(one.trc(), watcher);
  await sync(one);
  expect(running.service.calls.slice(before)).toEqual(['getMessageSyncChunk', 'getSyncState']);
  expect(woken).toEqual([]);
  // A few writes of the sync's own bookkeeping are allowed, as long as they touch no key that the
  // watcher depends on.
  expect(one.store.updateNumber - updateNumber).toBeLessThan(5);

  write(3);
  // Takes the first note in the table, which is title 0, so that one sync has to bring both a new
  // note and a removal.
  library.expungeNotes([[...library.table<{ guid: string }>('note').values()][0]!.guid]);
  await sync(one);
  expect((await labels(one)).sort()).toEqual(['1', '2', '3']);
});

test('one note that nobody can read keeps no other away, and a later version asks for it again', async () => {
  const { device } = person(4);
  let isSpoilt = true;
  const spoil = (chunk: TSyncChunk) => {
    // A number where a list of tags belongs makes the conversion of this one note fail, while the
    // rest of the chunk stays readable.
    for (const note of chunk.notes ?? []) if (isSpoilt && note.title === '2') note.tagGuids = 5 as never;
    return chunk;
  };
  const one = await device({ wrap: answering('getFilteredSyncChunk', spoil) });
  await one.start();
  await until('the others are there', async () => isOver(one) && (await one.notes()) === 3);
  const unreadable = () => one.store.getCustomSyncStateKeys(one.trc(), null, 'unreadableObjects');
  expect(await unreadable()).toHaveLength(1);
  // The next build can't read it either, the one after it can.
  for (const [build, missing] of [
    ['second', 1],
    ['third', 0],
  ] as const) {
    // The pairs run through the same loop: with the second build the note is still spoilt, leaving
    // 1 unreadable and 3 notes; with the third it is readable, leaving 0 and 4.
    isSpoilt = missing > 0;
    // A changed build is the reason to ask again. The build that has asked is kept in the state,
    // which is what the wait below looks for.
    one.engine.di.build = build;
    await until('it has asked', async () => {
      await sync(one).catch(() => {});
      return (await one.state('unreadableAskedAgain', PERSONAL_USER_CONTEXT)) === build;
    });
    expect([(await unreadable()).length, await one.notes()]).toEqual([missing, 4 - missing]);
  }
  // The build stays the same from here on and nothing is unreadable any more, so a further sync
  // must not ask for chunks.
  const before = running.service.calls.length;
  await sync(one);
  expect(running.service.calls.slice(before)).not.toContain('getFilteredSyncChunk');
});

test.each([
  ['is half done', false],
  ['has ended', true],
])('what can’t be read while a sign-in %s isn’t given up', async (_when, isKnown) => {
  const { store, trc } = await person().device();
  const context = 'LinkedNotebook:x';
  // In one case the context of the shared notebook is not stored yet, in the other it is. The
  // outcome has to be the same.
  if (isKnown)
    await store.transact(trc(), 'test', (tx) =>
      tx.createSyncContext(trc(), context, { userID: 1, isVaultUser: false }),
    );
  const note = { guid: 'n', updateSequenceNum: 1 };
  // The error names the context as missing, not the note, so it says nothing about whether the
  // note itself can be read.
  const read = async () => Promise.reject(new NotFoundError(context, 'Missing'));
  // Repeats the attempt because giving up could depend on a count of failures: the third try must
  // pass the error on just like the first.
  for (let tries = 0; tries < 3; tries++)
    await expect(
      store.transact(trc(), 'test', (tx) =>
        orSkip(trc(), tx, { syncContext: context, type: 'Note', object: note }, read),
      ),
    ).rejects.toThrow('Missing');
});

test('a service that was set back gets no endless questions', async () => {
  const { device } = person(2);
  let isBack = false;
  const one = await device({
    wrap: answering('getSyncState', (state: { updateCount: number }) =>
      isBack ? { ...state, updateCount: state.updateCount - 1 } : state,
    ),
  });
  await one.start();
  await until('it is downloaded', () => isOver(one));
  // Set after the download, so the device's stored position is now one ahead of what the service
  // reports, a gap that no amount of asking can close.
  isBack = true;
  const before = running.service.calls.length;
  await expect(sync(one)).resolves.toBe(true);
  // The sync has to end as a success after five calls at most instead of looping until the numbers
  // agree.
  expect(running.service.calls.length - before).toBeLessThan(6);
});

test('a chunk is written in slices, and its number with the last', async () => {
  const { device } = person(200);
  const one = await device();
  const positions: (number | undefined)[] = [];
  const { transact } = one.store;
  // Looks at the stored position right after a slice has been committed. Calls that come with an
  // outer transaction are passed over, as their writes are not final yet.
  one.store.transact = async (trc, name, body, outer) => {
    const result = await transact.call(one.store, trc, name, body as never, outer);
    if (name === 'convertSyncChunk' && !outer) {
      const state = await one.state<{ lastUpdateCount: number }>(PERSONAL_USER_CONTEXT, 'backgroundNotes');
      // Skips chunks that were written before the first note arrived, so the first entry belongs
      // to a slice of notes.
      if (await one.notes()) positions.push(state?.lastUpdateCount);
    }
    return result as never;
  };
  await one.start();
  await until('it is downloaded', () => isOver(one));
  // The 200 notes take two slices: after the first the old high number still stands, after the
  // second it is 0. A program killed in between therefore fetches the chunk again instead of
  // losing its second half.
  expect(positions.slice(0, 2)).toEqual([expect.any(Number), 0]);
  expect(positions[0]).toBeGreaterThan(200);
});

test('what has come back since it was expunged stays', async () => {
  const { device, library } = person(1);
  const one = await device();
  await one.start();
  await until('it is downloaded', async () => isOver(one) && (await one.notes()) === 1);
  const [note] = library.table<{ guid: string; usn: number }>('note').values();
  const { NoteConverter } = await import('../convert/note');
  // Goes straight to the handling of removals, with an update number of the test's choosing and no
  // more of the parameters than the transaction.
  const expunge = (highUSN: number) =>
    one.store.transact(one.trc(), 'test', (tx) =>
      processSyncUpdates(
        one.trc(),
        { graphTransaction: tx } as never,
        PERSONAL_USER_CONTEXT,
        NoteConverter,
        [note!.guid],
        highUSN,
        null,
      ),
    );
  // A removal is valid up to an update number. If the note carries 5, a removal up to 4 is older
  // than the note and leaves it, while one up to 5 deletes it.
  await expunge(note!.usn - 1);
  await expect(one.notes()).resolves.toBe(1);
  await expunge(note!.usn);
  await expect(one.notes()).resolves.toBe(0);
});

test('texts and files are kept for use without a connection, few at a time', async () => {
  const { device, library } = person(2);
  const [note] = library.table<{ guid: string }>('note').values();
  // The one byte differs from file to file and so do the hashes, which keeps the eight files apart
  // when requests are counted by hash.
  for (let i = 0; i < 8; i++)
    library.addResource({
      noteGuid: note!.guid,
      data: Uint8Array.of(i),
      mime: 'text/plain',
      attributes: { fileName: `${i}` },
    });
  const asked: string[] = [];
  let atOnce = 0;
  let most = 0;
  const resourceManager = {
    async fetchResource(_trc: unknown, { hash }: { hash: string }) {
      most = Math.max(most, ++atOnce);
      // push returns the new length, so place is the number of the request, counted from 1 over
      // all files and repeated tries.
      const place = asked.push(hash);
      // Holds the request open for a moment, so that others running beside it show up in the
      // highest count.
      await new Promise((done) => setTimeout(done, 20));
      atOnce--;
      // The first file comes at the second try, as the third, for which there is no room; the second one never.
      if (place === 1) throw new RetryError('later', 0);
      if (place === 2) throw new Error('never');
      if (place === 3) throw new StorageError('full', 'disk is full');
    },
  };
  const one = await device({
    resourceManager,
    strategy: OfflineContentStrategy.EVERYTHING,
    di: { backgroundNoteContentSyncConfig: { pollingIntervalMilliseconds: 10 } },
  });
  await one.start();
  const node = () => one.store.getNode(one.trc(), null, { id: note!.guid, type: 'Note' });
  // The note counts as kept although one file failed for good; otherwise a single broken file
  // would hold it back forever.
  await until('all is kept', async () => (await node())?.NodeFields.contentDownloaded === true);
  // More of them would take all of a browser’s connections.
  expect(most).toBeLessThanOrEqual(2);
  expect(new Set(asked).size).toBe(8);
  // Eight files and two repeats: the first and the third are asked for again, while the second,
  // which failed with a plain error, is not.
  expect(asked).toHaveLength(10);
  const text = await one.store.getNodeCachedField(
    one.trc(),
    null,
    { id: note!.guid, type: 'Note' },
    'content.content',
  );
  expect(text?.values['content.content']).toContain('<div>0</div>');
});

test('the texts of the newest notes are fetched first', async () => {
  const { device, write } = person();
  // Date.UTC rolls over the end of a month, so day 40 of January is 9 February and the dates keep
  // rising with the title.
  for (let i = 0; i < 40; i++) write(i, { updated: Date.UTC(2026, 0, 1 + i) });
  const fetched: string[] = [];
  const one = await device({
    strategy: OfflineContentStrategy.EVERYTHING,
    wrap: answering('getNoteWithResultSpec', (note: TNote) => {
      fetched.push(note.title!);
      return note;
    }),
  });
  await one.start();
  await until('the first ones are there', () => fetched.length >= 10);
  // Expects 39 down to 30, the reverse of the order of writing.
  expect(fetched.slice(0, 10)).toEqual(Array.from({ length: 10 }, (_, i) => `${39 - i}`));
});

test.each([
  ['the account waits', 'convertSyncChunk'],
  ['one text is tried at a time', 'noteContentToGraph'],
])('on a full device %s, which is said until there is room again', async (_, write) => {
  const { device } = person(9);
  const one = await device({ strategy: OfflineContentStrategy.EVERYTHING });
  const { engine, trc, store } = one;
  const { transact } = engine;
  let tries = 0;
  // Fails just the transaction with the given name, which is the second argument, so the flag for
  // a full device and other state can still be written.
  engine.transact = (async (...args: Parameters<typeof transact>) => {
    if (args[1] !== write) return transact.apply(engine, args);
    tries++;
    throw new StorageError('failing', 'disk I/O error');
  }) as typeof transact;
  await one.start();
  const isFull = () => engine.getEphemeralFlag(trc(), SYNC_FLAGS, STORAGE_FULL);
  await until('it is said', isFull);
  // The first failure is enough to raise the flag, and no second attempt has been made by then.
  expect(tries).toBe(1);
  // Putting the real method back stands for free space. Nothing is started by hand after this, so
  // the engine has to try again by itself.
  engine.transact = transact;
  const isKept = async () =>
    (await one.notes()) === 9 &&
    (await store.getGraphNodesByType(trc(), null, 'Note')).every(
      ({ NodeFields }) => NodeFields.contentDownloaded,
    );
  await until('all texts are there', isKept);
  await until('it is taken back', async () => !(await isFull()));
});

test('without a wish for offline use nothing is fetched', async () => {
  const { device } = person(1);
  const one = await device();
  await one.start(false);
  // No offline strategy was passed to the device, and the activity is run directly instead of
  // waiting for its turn.
  const activity = new ContentFetchSyncActivity(one.engine.di, one.manager.activityContext, null);
  await expect(activity.runSync(one.trc())).resolves.toBeUndefined();
});

test('fix-ups run once each; too many of them mean a new download', async () => {
  const { device } = person();
  const one = await device();
  await one.start(false);
  const ran: string[] = [];
  // Builds a new activity for each run, so what has been done must be remembered in the database
  // and not in the object.
  const run = () =>
    new SchemaMigrationActivity(one.engine.di, one.manager.activityContext).runSync(one.trc());
  for (let i = 0; i < 30; i++) registerMigration(`fix-${i}`, async () => void ran.push(`fix-${i}`));
  await expect(run()).resolves.toBeUndefined();
  await expect(run()).resolves.toBeUndefined();
  expect(ran).toHaveLength(30);
  registerMigration('bad', async () => Promise.reject(new Error('no')));
  registerMigration('after', async () => void ran.push('after'));
  // The failure is returned, not thrown. The fix-up behind it does not run either, as the count at
  // the end is still 30.
  await expect(run()).resolves.toMatchObject({ message: 'fail to migrate schema: bad' });
  for (let i = 30; i < 60; i++) registerMigration(`fix-${i}`, async () => void ran.push(`fix-${i}`));
  // Now 32 are waiting: bad, after and 30 new ones. That is too many, so none of them is tried and
  // the error calls for a new download.
  await expect(run()).resolves.toBeInstanceOf(SchemaMigrationError);
  expect(ran).toHaveLength(30);
  // Progress that a killed app was showing doesn't stay after a restart.
  const again = await device({ database: await openMemory(one.db.export()) });
  await again.start(false);
  expect(await again.state('SyncType')).toMatchObject({ syncProgressType: 'INITIAL_DOWNSYNC' });
});

test('messages are read until none are left; unknown people are asked for once', async () => {
  const { device } = person();
  const one = await device();
  await one.start(false);
  // The highest event number goes from 4 to 7 and then stays there without bringing messages,
  // which marks the end. The second chunk names person 5 without describing them, so they have to
  // be looked up.
  const chunks: TMessageSyncChunk[] = [
    { chunkMaxEventId: 4, threads: [], messages: [], identities: [] },
    { chunkMaxEventId: 7, threads: [{ id: 1, participantIds: [5] } as never], messages: [], identities: [] },
    { chunkMaxEventId: 7 },
  ];
  const seen: unknown[] = [];
  let threads = 0;
  const messageStore = {
    async getMessageSyncChunk(_trc: unknown, _token: string, filter: { afterEventId: number }) {
      seen.push(filter.afterEventId);
      return chunks.shift();
    },
    async getThreads() {
      threads++;
      return { identities: [{ id: 5 }] };
    },
  };
  const progress: number[] = [];
  const activity = new ContentFetchSyncActivity(one.engine.di, one.manager.activityContext, null);
  const params = activity.initParams('personal', 'messages', 200);
  const comm = { ...one.engine.thriftComm, getMessageStore: () => messageStore } as never;
  const setProgress = async (_trc: unknown, fraction: number) => void progress.push(fraction);
  // Lays the two replacements over the real parameters through the prototype, so everything else
  // is still read from the original.
  const run = syncMessages(
    one.trc(),
    Object.assign(Object.create(params), { thriftComm: comm, setProgress }),
  );
  // Both a clean end and a NotFoundError are accepted, since the invented thread may refer to
  // things the graph lacks; another error fails the test.
  await run.catch((error) => expect(error).toBeInstanceOf(NotFoundError));
  expect(seen.slice(0, 2)).toEqual([0, 4]);
  expect(threads).toBeLessThanOrEqual(1);
  // Progress must not go backwards. The copy matters, because sort changes its array in place and
  // would make the comparison pass every time.
  expect(progress).toEqual([...progress].sort((a, b) => a - b));
});

test('a call that never ends lets go when the activity is stopped', async () => {
  const stopping = new AbortController();
  const { signal } = stopping;
  const params = {
    signal,
    // A getter, so each read reflects the signal at that moment; a promise stored once would stay
    // resolved after the abort.
    get yieldCheck() {
      return signal.aborted ? Promise.reject(new Error('stopped')) : Promise.resolve();
    },
  };
  // The inner promise never settles, so the abort alone can end the wait, with the error taken
  // from yieldCheck.
  const waiting = interruptible(params, new Promise(() => {}));
  stopping.abort();
  await expect(waiting).rejects.toThrow('stopped');
});

test('experiments are asked for at a secure address alone, with a plain description of the user', async () => {
  // Months count from 0, so this is 1 May 2020, just before the limit in the expected answer. Of
  // the language tag, the first hyphen alone becomes an underscore.
  const user = {
    NodeFields: {
      created: Date.UTC(2020, 4, 1),
      serviceLevel: 'BASIC',
      Attributes: { preferredLanguage: 'zh-Hant-TW' },
    },
  };
  const host = 'https://www.quilldex.example';
  const info = JSON.parse(toUserClientInfo({ clientType: 3, platform: 'x', host, user: user as never }));
  expect(info).toMatchObject({
    is_account_created_before_2020_06_01: 'TRUE',
    language: 'LANGUAGE_CODE_UNKNOWN',
    language_code: 'zh_hant-tw',
    requesting_environment: 'production',
    subscription_level: 'BASIC',
  });
  expect(info).not.toHaveProperty('requesting_page');
  // The first prefix merely contains the word https, the second has no shard part, and the third
  // has both words but is no address. With an empty thriftComm, the refusal has to come before any
  // request.
  for (const webApiUrlPrefix of ['http://a.example/https/shard/', 'https://a.example/', 'https shard'])
    await expect(
      syncCadenzoProps({} as never, { auth: { urls: { webApiUrlPrefix } }, thriftComm: {} } as never, 1, 'x'),
    ).rejects.toThrow('Incorrect webPrefixUrl');
});

test('another language of the account orders the lists anew', async () => {
  const { device, user } = person(1);
  const one = await device();
  await one.start();
  await until('it is downloaded', () => isOver(one));
  await expect(one.store.getStoredLocale()).resolves.toBe('en-US');
  running.service.accounts.update(user.id, { preferredLanguage: 'de' });
  await sync(one);
  // The new order may be written after the sync has ended, so the test waits for it instead of
  // reading it once.
  await until('the order is German', async () => (await one.store.getStoredLocale()) === 'de');
  await expect(one.store.getNode(one.trc(), null, PERSONAL_USER_REF)).resolves.toMatchObject({
    NodeFields: { Attributes: { preferredLanguage: 'de' } },
  });
});
