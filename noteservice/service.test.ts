/*
 * Runs the service as a whole and checks what its calls answer, refuse and keep: guids and names,
 * sync chunks, dates, limits, sessions, ordered failures, and data after a restart or a kill.
 * Before each test a service is started into the shared variable "running", and it is ended
 * afterwards. Signing in gives the functions that make the calls, along with the account's id and
 * email. Tests that need data to outlive a service make their own folder, start services on it one
 * after the other and end each before the next. These folders are removed once all tests are done.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeEach, expect, test } from 'vitest';
import { toHex } from '../core/hex';
import { md5 } from '../core/md5';
import { serviceGuid } from '../protocol/ids';
import { seedNotes } from './control';
import { Journal } from './journal';
import { type TestService, testService } from './testClient';
import { testProgram } from './testProcess';

const folders: string[] = [];
afterAll(() => {
  for (const folder of folders) rmSync(folder, { recursive: true, force: true });
});
/**
 * Each call makes a new directory and notes it down for removal, so a test doesn't have to clean
 * up even if it fails halfway.
 */
const folder = () => {
  const made = mkdtempSync(join(tmpdir(), 'notes-'));
  folders.push(made);
  return made;
};
let running: TestService;
beforeEach(async () => {
  running = await testService();
});
afterEach(() => running.end());

test('the same creation again is refused by its guid, a taken name by the name', async () => {
  const { note, id: owner } = await running.signIn();
  // The guid is derived from the seed, the owner and the kind, so the same seed leads to the same
  // guid again.
  const made = await note('createNote', { note: { seed: 's', title: 'A', content: 'Grüße' } });
  expect(made.guid).toBe(serviceGuid('s', owner, 'Note'));
  expect(toHex(made.contentHash!)).toBe(md5('Grüße'));
  // The length counts characters: "Grüße" has 5 of them, but takes 7 bytes in UTF-8.
  expect(made.contentLength).toBe(5);
  await expect(note('createNote', { note: { seed: 's', title: 'B' } })).rejects.toMatchObject({
    errorCode: 10,
    parameter: 'Note.guid',
  });
  await note('createTag', { tag: { seed: 't', name: 'Work' } });
  // Another seed gives another guid, so only the name can collide here. It differs in case alone,
  // which must not make it a new name.
  await expect(note('createTag', { tag: { seed: 'u', name: 'work' } })).rejects.toMatchObject({
    errorCode: 10,
    parameter: 'Tag.name',
  });
  await expect(note('createTag', { tag: { seed: 't', name: 'Other' } })).rejects.toMatchObject({
    parameter: 'Tag.guid',
  });
  await expect(note('getNote', { guid: 'x' })).rejects.toMatchObject({ identifier: 'Note.guid', key: 'x' });
});

test('chunks walk forwards and back over everything once', async () => {
  const { note } = await running.signIn();
  const guids: string[] = [];
  for (let i = 0; i < 7; i++)
    guids.push((await note('createNote', { note: { seed: `${i}`, title: `${i}` } })).guid!);
  // The update gives note 0 a newer number, so it moves behind note 6, and note 1 disappears. That
  // leaves 2 to 6 and then "again".
  await note('updateNote', { note: { guid: guids[0], title: 'again' } });
  await note('expungeNotes', { guids: [guids[1]!] });
  const filter = { includeNotes: true, includeNotebooks: true, includeExpunged: true };
  const seen: unknown[] = [];
  let after = 0;
  for (let i = 0; i < 20; i++) {
    const chunk = await note('getFilteredSyncChunk', { afterUSN: after, maxEntries: 2, filter });
    // A chunk may consist of notebooks or expunged guids alone, and then it has no list of notes.
    seen.push(...(chunk.notes ?? []).map(({ title }) => title));
    // Each chunk must get further than the one before; otherwise a device would ask for the same
    // entries forever.
    expect(chunk.chunkHighUSN).toBeGreaterThan(after);
    after = chunk.chunkHighUSN!;
    if (after >= chunk.updateCount!) break;
  }
  expect(seen).toEqual(['2', '3', '4', '5', '6', 'again']);
  const back: unknown[] = [];
  // With 6 notes, the second of two full chunks must tell that nothing is left.
  for (let before = after, i = 0; before > 0; i++) {
    // Going back, 3 notes at a time make two chunks of the 6 notes. If the second one didn't
    // answer with a prevChunkHighUSN of 0, a third round would begin and fail here.
    expect(i).toBeLessThan(2);
    const chunk = await note('getFilteredSyncChunk', {
      afterUSN: before,
      maxEntries: 3,
      filter: { includeNotes: true, reverseOrder: true },
    });
    back.push(...chunk.notes!.map(({ title }) => title));
    before = chunk.prevChunkHighUSN!;
  }
  expect(back).toEqual([...seen].reverse());
});

test('a conditional update is made at the known number only', async () => {
  const { note, utility } = await running.signIn();
  const { guid, updateSequenceNum } = await note('createNote', { note: { seed: 'a', title: 'A' } });
  // Both calls send the number from the creation. The first update raises it, so the second comes
  // too late and gets the note as it stands, with the title B, instead of an error.
  const update = (title: string) =>
    utility('updateNoteIfUsnMatches', { note: { guid, updateSequenceNum, title }, options: {} });
  expect(await update('B')).toMatchObject({ updated: true, note: { title: 'B' } });
  expect(await update('C')).toMatchObject({ updated: false, note: { title: 'B' } });
});

test('an old note keeps its date until it gets other words', async () => {
  const { id, note } = await running.signIn();
  const library = running.service.library(id);
  const place = library.createNotebook({ name: 'Trips' }).guid!;
  const tag = library.createTag({ name: 'sea' }).guid!;
  // About eleven and a half days ago, so a date set by the service itself can't be mistaken for
  // it.
  const updated = Date.now() - 1e9;
  const given = { title: 'A', content: '<qd-note><div>a</div></qd-note>' };
  const { guid } = await note('createNote', { note: { ...given, updated } });
  const change = async (what: object) => {
    // No date is sent unless the caller adds one, so the service has to decide whether the change
    // counts as a new version.
    const answer = await note('updateNote', { note: { guid, title: 'A', ...what } });
    return answer.updated === updated;
  };
  // These are made one after the other on the same note. Sending the same title and content again
  // is no change of words, and neither is a move to the trash and back.
  const tidying = [{ tagGuids: [tag] }, { notebookGuid: place }, given, { active: false }, { active: true }];
  for (const what of tidying) expect([what, await change(what)]).toEqual([what, true]);
  for (const what of [{ title: 'B' }, { content: '<qd-note><div>b</div></qd-note>' }]) {
    // The change is compared along with its outcome, so that a failure shows which one it was.
    expect([what, await change(what)]).toEqual([what, false]);
    // Puts back the words and the old date, or the next change would start from a date that is
    // already new.
    await change({ ...given, updated });
  }
});

test('nobody reaches another account, and ended tokens say how they ended', async () => {
  const ann = await running.signIn();
  const ben = await running.signIn('ben@example.com');
  const { guid } = await ann.note('createNote', { note: { seed: 'a', title: 'A' } });
  // The answer names the same identifier as for a guid that doesn't exist, so Ben doesn't learn
  // that the note is there.
  await expect(ben.note('getNote', { guid })).rejects.toMatchObject({ identifier: 'Note.guid' });
  for (const [how, errorCode] of [
    ['expired', 9],
    ['revoked', 8],
  ] as const) {
    // The second round ends sessions that have already expired, and the same token then answers as
    // revoked: the latest way of ending counts.
    running.service.accounts.endSessions(ann.id, how);
    await expect(ann.note('getNote', { guid })).rejects.toMatchObject({
      errorCode,
      parameter: 'authenticationToken',
    });
  }
});

test('deleting a notebook puts its notes into the trash of the default one, where older ones keep their date', async () => {
  const { note } = await running.signIn();
  const { guid: notebookGuid } = await note('createNotebook', { notebook: { seed: 'b', name: 'Trips' } });
  const made = await note('createNote', { note: { seed: 'a', title: 'A', notebookGuid } });
  // This note is created in the trash already, with a deletion date that must survive the move to
  // another notebook.
  const old = { seed: 'o', title: 'Old', notebookGuid, active: false, deleted: 5000 };
  const { guid: trashed } = await note('createNote', { note: old });
  await note('expungeNotebook', { guid: notebookGuid });
  const now = await note('getNoteWithResultSpec', { guid: made.guid, resultSpec: {} });
  const { guid } = await note('getDefaultNotebook');
  expect(now).toMatchObject({ active: false, notebookGuid: guid });
  // Without a higher number, devices that have already synced would never hear of the move.
  expect(now.updateSequenceNum).toBeGreaterThan(made.updateSequenceNum!);
  expect(await note('getNote', { guid: trashed })).toMatchObject({ deleted: 5000, notebookGuid: guid });
  // The name can be used again.
  await note('createNotebook', { notebook: { seed: 'c', name: 'trips' } });
});

test('limits and refusals leave nothing behind', async () => {
  const { note, id } = await running.signIn();
  const { accounts } = running.service;
  const before = await note('getSyncState');
  // The default notebook counts as well, so a maximum of 2 allows "One" and refuses "Two". The
  // first text is over the size of 100, and the second one of 90 would bring the uploads to 180,
  // above 150.
  accounts.update(id, { limits: { userNotebookCountMax: 2, noteSizeMax: 100, uploadLimit: 150 } });
  const create = (seed: string, content: string) =>
    note('createNote', { note: { seed, title: 'A', content } });
  await expect(create('a', 'x'.repeat(101))).rejects.toMatchObject({ errorCode: 6 });
  await create('b', 'x'.repeat(90));
  await expect(create('c', 'x'.repeat(90))).rejects.toMatchObject({ errorCode: 7 });
  await note('createNotebook', { notebook: { seed: 'a', name: 'One' } });
  const more = { notebook: { seed: 'b', name: 'Two' } };
  await expect(note('createNotebook', more)).rejects.toMatchObject({ errorCode: 6, parameter: 'Notebook' });
  // The first note is deleted only if the second one can be deleted, too.
  const guids = [(await create('d', '')).guid!, 'unknown'];
  await expect(note('expungeNotes', { guids })).rejects.toMatchObject({ key: 'unknown' });
  // Three things were made: the notes b and d and the notebook "One". None of the refused calls
  // may use up a number.
  expect((await note('getSyncState')).updateCount).toBe(before.updateCount! + 3);
  const filter = { includeNotes: true, includeExpunged: true };
  // Both notes must still be there and none reported as expunged, which shows that the refused
  // deletion didn't remove its first note.
  const chunk = await note('getFilteredSyncChunk', { afterUSN: 0, maxEntries: 9, filter });
  expect([chunk.notes!.length, chunk.expungedNotes]).toEqual([2, undefined]);
});

test('a limit that was raised holds for accounts of older versions, too', async () => {
  const { note, user, id } = await running.signIn();
  const { accountLimits } = await user('getUser');
  // Stored for the account is a maximum that the default notebook alone would reach. The creation
  // must succeed nevertheless, and the account must show the higher limit again.
  const limits = { ...accountLimits, userNotebookCountMax: 1 } as Record<string, number>;
  running.service.accounts.update(id, { limits });
  await note('createNotebook', { notebook: { seed: 'a', name: 'Trips' } });
  expect((await user('getUser')).accountLimits).toEqual(accountLimits);
});

test('a limit that was raised reaches the devices after the next start', async () => {
  const dataDir = folder();
  // One call is one whole run of the service on the same data. The date is read before the change
  // is made, so a change can show up in the next run at the earliest.
  const lastUpdated = async (change = (_: TestService['service']) => {}) => {
    const { service, end, signIn } = await testService({ dataDir });
    const { note } = await signIn('ann@example.com');
    const { userLastUpdated } = await note('getSyncState');
    change(service);
    await end();
    return userLastUpdated!;
  };
  const first = await lastUpdated();
  // As an older version has left it.
  const lower = ({ journal }: TestService['service']) =>
    journal.commit(() => journal.set('limits', 'all', { limits: { userNotebookCountMax: 1 }, since: 0 }));
  // This run still shows the old date and leaves the lower limits behind. The next start notices
  // the difference and moves the date once; the start after that must not move it again.
  expect(await lastUpdated(lower)).toBe(first);
  const news = await lastUpdated();
  expect(news).toBeGreaterThan(first);
  expect(await lastUpdated()).toBe(news);
});

test('calls fail as tests ask them to, over HTTP too', async () => {
  const { note, email } = await running.signIn();
  const order = (path: string, body: object) =>
    fetch(`${running.url}/control/${path}`, { method: 'POST', body: JSON.stringify(body) });
  const create = () => note('createNote', { note: { seed: 'a', title: 'A' } });
  const exception = { type: 'system', errorCode: 19, rateLimitDuration: 9 };
  // The failures wait in line, and each is used up by one matching call: first the system error,
  // then the status 503, then the connection dropped after the work is done.
  await order('next', { email, method: 'createNote', misfortune: { exception } });
  await order('next', { method: '*', misfortune: { status: 503 } });
  await order('next', { method: 'createNote', misfortune: { drop: 'after' } });
  await expect(create()).rejects.toMatchObject({ errorCode: 19, rateLimitDuration: 9 });
  await expect(create()).rejects.toThrow('HTTP 503');
  await expect(create()).rejects.toThrow('fetch failed');
  // The answer got lost, but the note was created.
  await expect(create()).rejects.toMatchObject({ errorCode: 10, parameter: 'Note.guid' });

  // A service started without control must not offer these paths at all.
  const closed = await testService({ isControlled: false });
  expect((await fetch(`${closed.url}/control/clear`, { method: 'POST' })).status).toBe(404);
  await closed.end();
});

test('a large account starts again with all its numbers and names', async () => {
  const dataDir = folder();
  const first = await testService({ dataDir });
  const { id } = await first.signIn();
  seedNotes(first.service, id, 2500);
  const { meta } = first.service.library(id);
  await first.end();
  const second = await testService({ dataDir });
  const { note } = await second.signIn();
  expect(second.service.library(id).meta).toEqual(meta);
  // Going back from the highest number must fill the chunk at once, which shows that the order of
  // the notes was restored along with their count.
  const chunk = await note('getFilteredSyncChunk', {
    afterUSN: meta.usn,
    maxEntries: 250,
    filter: { includeNotes: true, reverseOrder: true },
  });
  expect(chunk.notes).toHaveLength(250);
  // The names must be known again after the restart, so one already taken is still refused,
  // whatever its case.
  await expect(note('createNotebook', { notebook: { name: 'archive' } })).rejects.toMatchObject({
    parameter: 'Notebook.name',
  });
  await second.end();
});

test('what was acknowledged is there after a kill in the middle of writes', async () => {
  const dataDir = folder();
  // The child writes without a pause and sets both tables in one commit. It reports a number only
  // after that commit has returned, so the message i vouches for the entries 0 to i.
  const start = await testProgram(`
    import { Journal } from './journal.ts';
    const journal = new Journal(process.argv[2]);
    for (let i = 0; ; i++) {
      journal.commit(() => { journal.set('a', String(i), 'x'.repeat(5000)); journal.set('b', String(i), i); });
      process.send(i);
    }`);
  const child = start(dataDir);
  let last = -1;
  await new Promise<void>((done) => {
    // The number goes on rising after 200 until the kill takes effect, so what is checked is the
    // last one received.
    child.on('message', (n) => {
      last = n as number;
      if (last === 200) done();
    });
  });
  child.kill('SIGKILL');
  // The folder is opened only once the child is gone, so that the two never write to the journal
  // at the same time.
  await new Promise((done) => child.once('exit', done));
  const journal = new Journal(dataDir);
  // There may be more entries than reported, since the kill can come between a commit and its
  // message, but never fewer.
  expect(journal.table('a').size).toBeGreaterThanOrEqual(last + 1);
  // A commit cut off in the middle must show in neither table; different sizes would mean that
  // half of it was kept.
  expect(journal.table('a').size).toBe(journal.table('b').size);
});
