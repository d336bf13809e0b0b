/** Tests updates of the app with stores that earlier versions have left, with changes waiting to be sent. */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { sleep } from '../../core/promises';
import { createTraceContext } from '../../core/trace';
import { openMemory } from '../../host/worker/sqlite';
import { joinBusiness } from '../../noteservice/accounts/business';
import type { Library } from '../../noteservice/library';
import { testService } from '../../noteservice/testClient';
import { noteAttributes } from '../../protocol/noteAttributes';
import { VANTLE_CONTEXT } from '../contracts/constants';
import type { Row } from '../engine/graph/rows';
import { GraphStore } from '../engine/graph/store';
import { coreMutators } from '../model/mutators';
import { coreTypes } from '../model/types';
import { getAllMigrations, registerMigration } from '../sync/migrations';
import { registerNoteAttribute } from '../sync/schemaMigrations';
import { type Device, person, testClient, until } from './testClient';

/**
 * Checks present code against databases kept in `folder` and against states that a test forces
 * into a running store. A test that is skipped by default writes a pair of files: a `.db` exported
 * while changes still wait, and a `.json` with what the service had after they were sent. The
 * tests over `stores` open each `.db` and compare the outcome with the `.json` or with values
 * computed anew. Writer and reader share `serviceWithNotes` and `summaryOf`, so changing either
 * also changes what older files are measured against.
 */
const folder = 'test/stores';
const text = (...words: string[]) =>
  `<qd-note>${words.map((word) => `<div>${word}</div>`).join('')}</qd-note>`;

/** Stored beside a store. */
interface Expected {
  /** The names of all changes that the version knew. */
  mutators: string[];
  /** What the service had once everything was sent. */
  service: ReturnType<typeof summaryOf>;
  /**
   * File names with their bytes in base64, taken while the changes still wait. An upload in the
   * queue needs them, as the database export doesn't include the host's files.
   */
  files: Record<string, string>;
}

/** Ids are derived from the account's and from seeds, so they are the same on every service. */
async function serviceWithNotes() {
  const running = await testService();
  onTestFinished(() => running.end());
  const email = 'a@example.com';
  const { id, library, device } = person(running, { email });
  // Later tests look for this title and text, and the stored files hold them too, so changing
  // either makes the older files fail.
  library.createNote({ seed: 'x', title: 'Old', content: text('Sent') });
  return { running, email, id, library, device };
}

/** The contents of an account, without ids and times. */
function summaryOf(library: Library) {
  const all = <T>(table: string) => [...library.table<T>(table).values()];
  // Sorts by the JSON form, so the order in which things reached the service doesn't matter. Equal
  // entries give 1 both ways, which can't be seen because they are identical.
  const byName = (a: object, b: object) => (JSON.stringify(a) < JSON.stringify(b) ? -1 : 1);
  type Note = ReturnType<Library['note']>;
  // The `?? null` matters inside the arrays: JSON writes an `undefined` element as null, so a
  // fresh summary would otherwise differ from the one read back from a file.
  return {
    notes: all<Note>('note')
      .map(({ title, content, deleted, notebookGuid, tagGuids, resources, attributes }) => ({
        title,
        content,
        isTrashed: Boolean(deleted),
        notebook: library.notebook(notebookGuid).name,
        tags: tagGuids.map((guid) => library.tag(guid).name).sort(),
        files: resources.map((guid) => library.resource(guid).hash),
        reminder: [attributes.reminderTime ?? null, attributes.reminderDoneTime ?? null],
        place: [attributes.latitude ?? null, attributes.placeName ?? null],
        source: [attributes.source ?? null, attributes.contentClass ?? null],
      }))
      .sort(byName),
    notebooks: all<{ name: string; stack?: string | null; guid: string }>('notebook')
      .map(({ name, stack, guid }) => [name, stack ?? null, guid === library.defaultNotebook.guid])
      .sort(byName),
    tags: all<{ name: string; parentGuid?: string | null }>('tag')
      .map(({ name, parentGuid }) => [name, parentGuid ? library.tag(parentGuid).name : null])
      .sort(byName),
    searches: all<{ name: string; query: string }>('search').map(({ name, query }) => [name, query]),
    shortcuts: Object.values(library.preferences()).flat().length,
  };
}

/** Makes one change of each kind that a user can make alone and offline. */
async function changeEverything({ run, host, assembled }: Device): Promise<void> {
  const make = (label: string, more = {}) => run('noteCreate', { label, noteContent: text(label), ...more });
  const trips = await run('notebookCreate', { label: 'Trips' });
  const gone = await run('notebookCreate', { label: 'Gone' });
  const work = await run('tagCreate', { name: 'Work' });
  const home = await run('tagCreate', { name: 'Home' });
  const plans = await run('tagCreate', { name: 'Plans' });
  const note = await make('Unsent', { container: trips, tags: [work], sourceUrl: 'https://example.com' });
  // With the device offline, this and the following changes name a note that the service hasn't
  // seen, so they only succeed there if its creation is sent first.
  await run('noteSetLabel', { note, label: 'Unsent still' });
  await run('noteSetContent', { note, noteContent: text('Waiting', 'long') });
  await run('noteSetLocation', { note, latitude: 41.9, longitude: 12.5, altitude: 20 });
  await run('noteSetPlaceName', { note, placeName: 'Rome' });
  await run('noteSetSubjectDate', { note, date: 5000 });
  await run('noteSetCreated', { note, created: 4000 });
  await run('noteSetSource', { note, source: 'mobile' });
  await run('noteSetContentClass', { note, contentClass: 'quilldex.test' });
  await run('noteSetReminder', { note, reminderTime: 6000 });
  await run('noteSetReminderOrder', { note, reminderOrder: 3 });
  await run('noteSetReminderDone', { note, reminderDoneTime: 7000 });
  const other = await make('Other', { container: gone });
  await run('noteSetReminder', { note: other, reminderTime: 6000 });
  await run('noteClearReminder', { note: other });
  // Takes the note out of `gone`, which is deleted further down, so the note's fate doesn't depend
  // on what happens to a deleted notebook's contents.
  await run('noteMoveInternal', { note: other, targetContainer: trips });
  const trashed = await make('Trashed');
  await run('noteDelete', { note: trashed });
  const back = await make('Back');
  await run('noteDelete', { note: back });
  await run('noteRestore', { note: back });
  // Both names are run on a trashed note of their own; they differ in taking one id or a list.
  for (const name of ['noteExpunge', 'notesExpunge']) {
    const id = await make(name);
    await run('noteDelete', { note: id });
    await run(name, name === 'noteExpunge' ? { note: id } : { notes: [id] });
  }
  await run('tagSetName', { tag: work, name: 'Work and more' });
  await run('tagAddNote', { tag: home, note });
  // The note began with `work` and has just got `home`, so Home is the one tag left on it.
  await run('tagRemoveNote', { tag: work, note });
  await run('tagAddChildTag', { parent: home, child: plans });
  await run('tagAddChildTag', { parent: home, child: work });
  // Undoes the line before for `work` alone. In the summary Plans has the parent Home, and "Work
  // and more" has null.
  await run('tagRemoveParent', { tag: work });
  await run('tagDelete', { tag: await run('tagCreate', { name: 'Short-lived' }) });
  await run('notebookRename', { notebook: trips, label: 'Journeys' });
  await run('notebookSetAsDefault', { notebook: trips });
  await run('notebookDelete', { notebook: gone });
  const stack = await run('stackCreate', { name: 'Away', notebook: trips });
  await run('stackRename', { stack, name: 'Far away' });
  // The stack is made with this notebook, renamed and then left by it, so the summary shows
  // Journeys with null as its stack.
  await run('stackRemoveNotebook', { notebook: trips });
  const search = await run('savedSearchCreate', { label: 'Old', query: 'created:2001' });
  await run('savedSearchSetLabel', { search, label: 'Older' });
  await run('savedSearchSetQuery', { search, query: 'created:2000' });
  // The inner `run` finishes first and gives the id, so a creation and its deletion wait in the
  // queue together.
  await run('savedSearchDelete', { search: await run('savedSearchCreate', { label: 'No', query: 'no' }) });
  await run('shortcutCreate', { source: note, weight: '5' });
  // The upload names the file by its path, so the bytes have to be there before it.
  await host.files.write('cache/file.txt', 'a file');
  const file = { path: 'cache/file.txt', mime: 'text/plain', filename: 'file.txt' };
  await assembled.engine.uploadFile({ ...file, parentID: other, parentType: 'Note' });
}
/**
 * `flush` tells whether something is still left to send, so false means that the queue is empty.
 */
const flush = async ({ assembled }: Device) =>
  expect(await assembled.accounts.current!.work.flush(10_000)).toBe(false);

/** `WRITE_STORE=2027-03` stores what the present version leaves behind. Run it before each release. */
test.skipIf(!process.env.WRITE_STORE)('writes a store file', async () => {
  const { library, device } = await serviceWithNotes();
  const client = await device();
  // The test that opens the stores expects this text to be cached, so nothing is exported until a
  // read returns it.
  await until('the text is here', async () => {
    const noteList = await client.read<{ list: { content: { content: string } }[] }>(
      'NoteList(pageInfo: { pageSize: 9 }) { list { content { content } } }',
    );
    return noteList.list[0]?.content.content === text('Sent');
  });
  // Stays offline until the export is done; otherwise changes could leave the queue and the stored
  // file would have nothing to test.
  client.host.setOnline(false);
  await changeEverything(client);
  const path = join(folder, process.env.WRITE_STORE!);
  writeFileSync(`${path}.db`, client.assembled.accounts.current!.store.disk.db.export());
  const files = [...client.host.files.all].map(([name, data]) => [
    name,
    Buffer.from(data).toString('base64'),
  ]);
  // Only now, with the database and the files copied, does the same device send its queue. What
  // the service has afterwards is the reference for later versions.
  client.host.setOnline(true);
  await flush(client);
  const expected: Expected = {
    mutators: Object.keys(coreMutators),
    service: summaryOf(library),
    files: Object.fromEntries(files),
  };
  writeFileSync(`${path}.json`, `${JSON.stringify(expected, null, 1)}\n`);
});

/**
 * Read while the module loads, because `test.each` needs its cases before a test runs.
 */
const stores = readdirSync(folder).filter((name) => name.endsWith('.db'));
test.each(stores)(
  'the changes that wait in the store %s are sent as they would have been then',
  async (file) => {
    const { running, email, id, library } = await serviceWithNotes();
    const path = join(folder, file.replace('.db', '.json'));
    const expected = JSON.parse(readFileSync(path, 'utf8')) as Expected;
    // `device` from `person` would sign in at once, but the store has to be imported before that.
    // This client isn't closed automatically either, hence the `close` at the end.
    const client = await testClient(running.url);
    // The name contains the account's id, which is the same as when the store was written because
    // the email and seeds are fixed.
    await client.host.sql.import(`user-${id}.db`, new Uint8Array(readFileSync(join(folder, file))));
    for (const [name, data] of Object.entries(expected.files))
      client.host.files.all.set(name, new Uint8Array(Buffer.from(data, 'base64')));
    await client.signIn(email, 'secret1');
    await flush(client);
    // An empty queue doesn't prove that the service accepted the changes, so refusals and notices
    // are checked as well.
    expect(await client.ask('{ RefusedMutations { mutationName message } StorageNotices { id } }')).toEqual({
      RefusedMutations: [],
      StorageNotices: [],
    });
    expect(summaryOf(library)).toEqual(expected.service);
    await client.assembled.close();
  },
);

test.each(stores)(
  'the store %s opens with its note and text, and its index values mean the same',
  async (file) => {
    const store = new GraphStore(
      await openMemory(new Uint8Array(readFileSync(join(folder, file)))),
      coreTypes,
    );
    // The first row is taken to be the note from the service, which was in the store before
    // `changeEverything` added others.
    const [note] = store.rowsOf('Note').allRows();
    const ref = { type: 'Note', id: note!.id };
    expect(store.combined.read(null, ref)?.label).toBe('Old');
    const cached = store.combined.readCached(null, ref, 'content.content');
    expect(cached).toMatchObject({ isStale: false, values: { 'content.content': text('Sent') } });
    for (const { typeDef } of coreTypes) {
      const rows = store.rowsOf(typeDef.name);
      // Fields whose resolver has `ends`, `edgeCount` or `usesLookups` are left out; the
      // comparison below covers the rest.
      const stored = rows.fields.filter(
        ({ resolver }) => !(resolver.ends || resolver.edgeCount || resolver.usesLookups),
      );
      // Keys the cells by field name, so a failure shows which field differs. A null row doesn't
      // throw but gives undefined for each name.
      const valuesOf = (row: Row | null) =>
        Object.fromEntries(stored.map(({ name, index }) => [name, row?.cells[index]]));
      // Compares each stored row with the one that present code derives for the same slot. A
      // difference means that older stores hold values which would now be computed otherwise, and
      // the message says which type's version to raise.
      for (const row of rows.allRows())
        expect(valuesOf(row), `Raise the version of the index configuration of ${typeDef.name}`).toEqual(
          valuesOf(store.values.rowIn(store.disk, row.slot, true)),
        );
    }
  },
);

test('no change that was ever released is unknown', () => {
  // Stored changes carry the name of their time. If `a` becomes `b` with `formerNames: ['a']`,
  // both count as known.
  const known = Object.entries(coreMutators).flatMap(([name, def]) => [name, ...(def.formerNames ?? [])]);
  const released = readdirSync(folder)
    .filter((name) => name.endsWith('.json'))
    .flatMap((name) => (JSON.parse(readFileSync(join(folder, name), 'utf8')) as Expected).mutators);
  expect(
    released.filter((name) => !known.includes(name)),
    'Add these as `formerNames`',
  ).toEqual([]);
});

test('a change in a state that only another version knew is sent', async () => {
  const { library, device } = await serviceWithNotes();
  const phone = await device();
  phone.host.setOnline(false);
  await phone.run('noteCreate(label: "Unsent", noteContent: "")');
  const { disk } = phone.assembled.accounts.current!.store;
  // Has no condition, so each waiting change gets this state. It bypasses the running app, which
  // is closed next so that the restart reads the altered rows.
  disk.run(`update pending set json = json_set(json, '$.state', 'queued')`);
  await phone.assembled.close();

  phone.host.setOnline(true);
  await phone.restart();
  await flush(phone);
  expect(summaryOf(library).notes.map(({ title }) => title)).toEqual(['Old', 'Unsent']);
});

test('a repair that needs the service keeps nobody from their notes, and comes when it can', async () => {
  const { device } = await serviceWithNotes();
  const trc = createTraceContext('test');
  const path = ['schemaMigrations'];
  const repairs = [
    'Membership.invitedTime-1.29',
    'BlockedProfile-1.12',
    'NoteContentInfo.taskGroupNoteLevelIDs',
  ];
  // The migrations to be recorded as done, which leaves just the three in `repairs` open for the
  // next start.
  const others = getAllMigrations().filter((name) => !repairs.includes(name));
  const { assembled, host, restart } = await device();
  const info = { id: 'groups', type: 'NoteContentInfo' };
  // Makes the store look older in one transaction: the three repairs count as not done, and the
  // node has `taskGroups` but no `taskGroupNoteLevelIDs`, which the last repair must fill.
  await assembled.accounts.current!.store.transact(trc, 'age', async (tx) => {
    await tx.replaceSyncState(trc, path, Object.fromEntries(others.map((name) => [name, 1])));
    await tx.replaceNode(trc, VANTLE_CONTEXT, {
      ...info,
      label: '',
      localChangeTimestamp: 0,
      version: 1,
      owner: 0,
      syncContexts: [],
      NodeFields: { created: 1, updated: 1, taskGroups: ['g'] },
      inputs: {},
      outputs: {},
    });
  });
  await assembled.close();

  host.setOnline(false);
  await restart();
  // Taken after the restart, which puts the new app's members into the same `assembled`. A store
  // read from it earlier would belong to the closed app.
  const { store } = assembled.accounts.current!;
  const repaired = async () => {
    const applied = await store.getSyncState<object>(trc, null, path);
    // There may be no such state at all, which counts as no repair done.
    return repairs.filter((name) => name in (applied ?? {})).length;
  };
  // One repair can finish offline and the next needs the service, so the count rests at 1. If more
  // were done at once, this would wait in vain.
  await until('the first repair is done', async () => (await repaired()) === 1);
  const shown = () => store.getSyncState<{ syncProgressType: string }>(trc, null, ['SyncType']);
  // The second repair is still open here, yet no progress may be shown to the user.
  await until('nobody waits for the second', async () => (await shown())?.syncProgressType === 'NONE');
  host.setOnline(true);
  await until('all are done', async () => (await repaired()) === repairs.length);
  // The node was stored with `taskGroups: ['g']`, so the repaired field must hold the same one id.
  const { NodeFields } = (await store.confirmed.getNode(trc, null, info))!;
  expect(NodeFields.taskGroupNoteLevelIDs).toEqual(['g']);
});

test('notes get a new attribute from the service, and changes that have waited don’t clear it', async () => {
  const running = await testService();
  onTestFinished(() => running.end());
  const { accounts } = running.service;
  const [ann, ben] = [person(running), person(running)];
  const { vaultUserID } = joinBusiness(accounts, ben.id, { id: 7, name: 'Harbour Works' });
  const business = running.withToken(accounts.newToken(vaultUserID, 'web'));
  const note = { attributes: { placeName: 'Rome' } };
  const notebookGuid = ann.library.createNotebook({ name: 'Trips' }).guid!;
  const single = ann.library.createNote(note).guid;
  const deleted = ben.library.createNote(note).guid;
  /** In each place, one that is changed and one that isn’t. */
  const make = async () => [
    ben.library.createNote(note).guid,
    ann.library.createNote({ ...note, notebookGuid }).guid,
    (await business.note('createNote', { note: { ...note, title: 'Plan', content: text() } })).guid!,
  ];
  // `make` runs twice. `changed` gets four ids, in the order Ben's own, Ann's notebook, the
  // business and Ann's single note; `others` gets the first three kinds. The check of `libraries`
  // relies on this order.
  const [changed, others] = [[...(await make()), single], await make()];
  const inviting = await ann.device();
  const guests = `emails: ["${ben.email}"], privilege: EDIT`;
  await inviting.run(`notebookInvite(notebook: "${notebookGuid}", ${guests})`);
  await inviting.run(`noteInvite(note: "${single}", ${guests})`);

  // The version before doesn’t know the attribute yet.
  const at = noteAttributes.findIndex(({ name }) => name === 'placeName');
  // Changes the shared array in place, so whatever reads it in this process lacks the attribute
  // until `update` puts it back at the same index.
  const [attribute] = noteAttributes.splice(at, 1);
  const update = () => noteAttributes.splice(at, 0, attribute!);
  // The array outlives this test, so a failed start has to restore it before the error goes on.
  const { assembled, host, read, refresh, restart, run, sent } = await ben.device().catch((error) => {
    update();
    throw error;
  });
  const trc = createTraceContext('test');
  // Gives null when the device lacks the note and undefined when the note is there without a
  // place. The checks below depend on the difference.
  const placeOf = async (id: string) => {
    const note = await assembled.accounts.current!.store.getNode(trc, null, { id, type: 'Note' });
    return note && (note.NodeFields.Attributes as { Location: { placeName?: string } }).Location.placeName;
  };
  // `until` goes on while it gets a falsy value, so null means that fewer or more than two
  // invitations were found.
  const { list } = await until('there are two invitations', async () => {
    await refresh();
    const found = await read<{ list: { id: string }[] }>('InvitationsForMe { list { id } }');
    return found.list.length === 2 ? found : null;
  });
  for (const { id } of list) await run(`invitationAccept(invitation: "${id}")`);
  await until('all notes are here', async () => {
    await refresh();
    // A missing note gives null, which isn't undefined, so this waits for all eight notes and
    // shows that none has the attribute yet.
    const places = await Promise.all([deleted, ...changed, ...others].map(placeOf));
    return places.every((place) => place === undefined);
  });
  host.setOnline(false);
  // These changes wait with notes that lack `placeName`, although the service has "Rome" for them.
  for (const id of changed) await run('noteSetLabel', { note: id, label: 'New' });
  await assembled.close();
  // Removed while the app is closed, so the device still has this note when it starts to read
  // notes again.
  ben.library.expungeNotes([deleted]);

  update();
  // Changes could be sent while it runs.
  registerMigration('An earlier one', () => sleep(100));
  // Registered after the slow migration, so the waiting changes have time to be sent too early if
  // the start doesn't hold them back.
  registerNoteAttribute('placeName');
  host.setOnline(true);
  await restart();
  // The waiting changes must get through even while sync is paused; the other notes are awaited
  // only after `StartSync`.
  await run('PauseSync { success }');
  await sent();
  // One library for each id in `changed`, in the same order. The business with id 7 has its
  // library under -7.
  const libraries = [ben.library, ann.library, running.service.library(-7), ann.library];
  const atService = libraries.map((library, i) => library.note(changed[i]));
  // Both values count: "New" shows that the change arrived, "Rome" that it didn't clear the
  // attribute.
  expect(atService.map(({ title, attributes }) => [title, attributes.placeName])).toEqual(
    changed.map(() => ['New', 'Rome']),
  );
  await run('StartSync { success }');
  await until('the others are read again', async () =>
    (await Promise.all(others.map(placeOf))).every((place) => place === 'Rome'),
  );
  // Null, not undefined: the note itself has left the device.
  expect(await placeOf(deleted)).toBeNull();
});
