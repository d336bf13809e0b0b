/*
 * Checks that what a user did offline reaches the service although the local storage is damaged,
 * full, failing or slow to start. Most tests begin with unsent, which leaves a notebook and a
 * typed word waiting on an offline client, then spoil the storage, usually between closing and
 * restarting the client. Afterwards they go online and compare the service's own tables with
 * everything. Notices tell whether the app saw damage and how much it rescued.
 */
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import type { FakeWorkerHost } from '../../host/fake/worker';
import { type TestService, testService } from '../../noteservice/testClient';
import { heirID } from '../../protocol/ids';
import { SyncManager } from '../sync/manager';
import { START_AGAIN_MS } from './accounts';
import { type Device, person, until } from './testClient';

vi.setConfig({ testTimeout: 30_000, hookTimeout: 30_000 });
let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());
// The service is shared, so a failure switched on by one test would otherwise reach the next.
afterEach(() => running.service.switches.clear());

const text = (word: string) => `<qd-note><div>${word}</div></qd-note>`;

/**
 * A user with a note on the service, a notebook created offline, and a word in the journal that no editor has saved.
 */
async function unsent() {
  const { id, email, library, device } = person(running);
  const { guid } = library.createNote({ title: 'Note', content: text('one') });
  const client = await device();
  // Reads the note while still online, so that its content is on the device before the connection
  // goes.
  await client.ask(`{ Note(id: "${guid}") { content { content } } }`);
  client.host.setOnline(false);
  await client.run('notebookCreate(label: "Trips")');
  // The order rebuilds the note from pieces of its base text, which is 33 characters long: 0 to 9
  // is the opening <qd-note>, block 1 replaces the old <div>one</div> at 9 to 23, and 23 to 33 is
  // the closing tag. The result equals text('typed').
  await client.ask(
    `mutation ($changes: JSON, $text: String!) {
      noteKeepDraft(session: "s", note: "${guid}", baseText: $text, changes: $changes) { isKept }
    }`,
    {
      text: text('one'),
      changes: {
        base: 0,
        baseLength: text('one').length,
        revision: 1,
        removed: [],
        blocks: [{ id: 1, position: 1, text: '<div>typed</div>' }],
        order: [[0, 9], 1, [23, 33]],
      },
    },
  );
  const all = <T>(table: string) => [...library.table<T>(table).values()];
  // Looks at the service's tables, not at the client, so it shows only what has really been sent.
  const arrived = () => ({
    notebooks: all<{ name: string }>('notebook').map(({ name }) => name),
    notes: all<{ content: string }>('note').map(({ content }) => content),
  });
  return { client, email, id, guid, arrived };
}
/** A call that fails just when the network comes back is repeated half a minute later. */
const ARRIVAL = { timeout: 45_000 };
/**
 * Exactly one note, with the typed text: a second copy, or the old text, would fail the
 * comparison. "My notebook" is there without the test creating it.
 */
const everything = { notebooks: ['My notebook', 'Trips'], notes: [text('typed')] };
const titles = async ({ read }: Device) =>
  (await read<{ list: { label: string }[] }>('NotesNotInTrash { list { label } }')).list.map(
    ({ label }) => label,
  );
const notices = ({ read }: Device) =>
  read<{ id: string; rescued: string }[]>('StorageNotices { id rescued }');
const goOnline = (client: Device) => {
  client.host.setOnline(true);
  return client.sync();
};
/**
 * The storage is changed after the client has closed and before it opens again, so the new start
 * is the first to meet the change.
 */
const restart = async (client: Device, meanwhile: (host: FakeWorkerHost) => unknown) => {
  await client.assembled.close();
  await meanwhile(client.host);
  await client.restart();
};
const fileOf = async ({ sql }: FakeWorkerHost, start = 'user-') =>
  (await sql.list()).find((name) => name.startsWith(start))!;

test.each([
  ['nodes', ['cols', 'node']],
  ['cached', ['cached', 'state']],
  ['index', ['cols', 'sqlite_autoindex_pending_1']],
])(
  'a damaged file of an account is downloaded again, and what was unsent goes out (%s)',
  async (_, tables) => {
    const { client, arrived } = await unsent();
    await restart(client, async (host) => host.sql.damage(await fileOf(host), tables));
    // The client is still offline here, so the rescue can't depend on the service.
    await expect.poll(() => notices(client)).toMatchObject([{ rescued: 'whole' }]);
    await goOnline(client);
    await expect.poll(arrived, ARRIVAL).toEqual(everything);
    expect(await titles(client)).toEqual(['Note']);
  },
);

test('a word stays in its note, though a photo for that shows as a new one until the notes are downloaded again', async () => {
  const { client, id, guid, arrived } = await unsent();
  await client.host.files.write('cache/photo', 'a photo');
  const photo = { path: 'cache/photo', mime: 'text/plain', filename: 'photo.txt' };
  await client.assembled.engine.uploadFile({ ...photo, parentID: guid, parentType: 'Note' });
  const { switches } = running.service;
  let chunks = 0;
  // The first chunk passes, because chunks++ yields 0; each later one gets a 503. The download of
  // the notes thus begins but can't finish until the switches are cleared.
  switches.chance = (method) => (method === 'getFilteredSyncChunk' && chunks++ ? { status: 503 } : undefined);
  await restart(client, async (host) => host.sql.damage(await fileOf(host), ['cols', 'node']));
  client.host.setOnline(true);
  await expect.poll(() => titles(client)).toEqual(['Note']);
  // Its page asks for what was typed there.
  const shown = heirID(guid, id);
  await client.run(`noteTakeDraft(note: "${shown}", session: "t") { text }`);
  // The journal is tried again each second.
  await new Promise((done) => setTimeout(done, 1500));
  switches.clear();
  // Goes offline first, so that the client sees the network come back once more now that the
  // service answers.
  client.host.setOnline(false);
  await goOnline(client);
  await expect.poll(arrived, ARRIVAL).toEqual(everything);
});

test('damage that is found while the app runs is mended at once, and told of until it was read', async () => {
  const { client, guid, arrived } = await unsent();
  const { db } = client.assembled.accounts.current!.store.disk;
  await client.restart();
  // The damage is found only when the note is read.
  db.exec('update node set json = substr(json, 1, 20)');
  // The read may fail or not; what counts is that it makes the app notice the damage.
  await client.ask(`{ Note(id: "${guid}") { label } }`).catch(() => {});
  await expect.poll(() => notices(client)).toMatchObject([{ rescued: 'whole' }]);
  await goOnline(client);
  await expect.poll(arrived, ARRIVAL).toEqual(everything);
  const { id } = (await notices(client))[0]!;
  await client.run(`storageNoticeDismiss(id: "${id}") { success }`);
  expect(await notices(client)).toEqual([]);
});

test('without its own file the device asks to sign in, and then sends what was unsent', async () => {
  const { client, email, arrived } = await unsent();
  // Bytes that are all 7 lack the header of an SQLite file, so the device's database can't be
  // opened. The account's own file isn't touched.
  await restart(client, (host) => host.sql.import('device.db', new Uint8Array(8192).fill(7)));
  expect(await client.ask('{ currentUserID }')).toEqual({ currentUserID: null });
  expect(await notices(client)).toMatchObject([{ rescued: 'partial' }]);
  client.host.setOnline(true);
  // Nobody is signed in after the loss, and what was unsent has to wait for this sign-in.
  await client.signIn(email, 'secret1');
  await expect.poll(arrived, ARRIVAL).toEqual(everything);
});

test.each([
  ['full', (host: FakeWorkerHost, isBad: boolean) => host.sql.setFull(isBad)],
  ['failing', (host: FakeWorkerHost, isBad: boolean) => void (host.sql.isFailing = () => isBad)],
])('with a %s disk the app starts with all notes, and goes on by itself later', async (_, set) => {
  const { client, arrived } = await unsent();
  await restart(client, (host) => set(host, true));
  expect(await titles(client)).toEqual(['Note']);
  // The screens wait for that.
  const state = () => client.ask('{ SyncState { progressPercent } }');
  // Progress must reach 100 even offline and with a bad disk, or the screens would wait forever.
  await expect.poll(state).toEqual({ SyncState: { progressPercent: 100 } });
  client.host.setOnline(true);
  set(client.host, false);
  // No sync is requested here, unlike in goOnline: the client has to notice by itself that disk
  // and network are back.
  await expect.poll(arrived, { timeout: 25_000 }).toEqual(everything);
  // A disk that is full or failing isn't damage, so the user is told of no rescue.
  expect(await notices(client)).toEqual([]);
});

test('an account is there although synchronization can’t start, which is tried again by itself', async () => {
  const { library, device } = person(running);
  library.createNote({ title: 'Note', content: text('one') });
  const client = await device();
  await client.assembled.close();
  const later = globalThis.setTimeout;
  // Only the wait before starting again is cut to 50 ms. It uses the setTimeout saved above, as
  // the replacement can't call itself.
  vi.spyOn(globalThis, 'setTimeout').mockImplementation(((work: () => void, time?: number, ...args: []) =>
    later(work, time === START_AGAIN_MS ? 50 : time, ...args)) as never);
  // Only the first attempt fails; the next one reaches the real method.
  vi.spyOn(SyncManager.prototype, 'initAuth').mockRejectedValueOnce(new Error('The queue is broken'));
  onTestFinished(() => void vi.restoreAllMocks());
  await client.restart();
  expect(await client.ask('{ NotesNotInTrash { count } }')).toEqual({ NotesNotInTrash: { count: 1 } });
  await until('synchronization has started', async () => {
    const syncState = await client.read<{ progressPercent: number | null }>('SyncState { progressPercent }');
    return syncState.progressPercent === 100;
  });

  // The same when the account has just got a new file, which is still empty.
  vi.spyOn(SyncManager.prototype, 'initAuth').mockRejectedValueOnce(new Error('The queue is broken'));
  // Reports damage by hand, so that the account gets a new file while the first start of
  // synchronization on it fails. The note can return only through a later attempt.
  client.assembled.accounts.current!.store.disk.onDamage();
  await expect.poll(() => notices(client)).toMatchObject([{ rescued: 'whole' }]);
  await expect.poll(() => titles(client), ARRIVAL).toEqual(['Note']);
});
