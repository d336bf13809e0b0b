/*
 * Checks that changes made on a device end up correctly in the note service. One test service is
 * started for all tests, and each test creates its own person with a library on it and a device.
 * Mutations go through `run` on the device, `sent` is awaited before the service's side is
 * examined, and `library` shows what the service holds. `ask` queries the device itself, so both
 * sides can be compared.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type TestService, testService } from '../../noteservice/testClient';
import { person, until } from './testClient';

/**
 * Shared by all tests. Each makes its own person, which is why a test can count all the notes in
 * its library.
 */
let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());

/** A user with one device. */
async function withPhone() {
  const { library, device } = person(running, { name: 'Ann' });
  const phone = await device();
  // The device's functions are spread for direct use, and `phone` is kept as well for access to
  // its host, for instance to cut the connection.
  return { ...phone, library, phone };
}

test('changes of notes, notebooks, stacks, tags, searches and shortcuts reach the service', async () => {
  const { library, run, sent, ask } = await withPhone();
  const trips = await run('notebookCreate', { label: 'Trips' });
  const work = await run('tagCreate', { name: 'Work' });
  const home = await run('tagCreate', { name: 'Home' });
  // The note starts with the tag `work`. Adding `home` and removing `work` below must leave
  // exactly `[home]` at the service.
  const note = await run('noteCreate', {
    label: 'Rome',
    container: trips,
    noteContent: '<qd-note><div>One</div></qd-note>',
    tags: [work],
  });
  await run('noteSetSource', { note, source: 'mobile' });
  await run('noteSetLabel', { note, label: 'Rome in May' });
  const noteContent = '<qd-note><div>Two</div></qd-note>';
  // The mutation returns the hash of the new content, which the query at the end of this part must
  // find on the device too.
  const hash = await run('noteSetContent', { note, noteContent });
  await run('tagAddNote', { tag: home, note });
  await run('tagRemoveNote', { tag: work, note });
  await run('noteSetReminder', { note, reminderTime: 5000 });
  await run('noteSetReminderDone', { note, reminderDoneTime: 6000 });
  await run('tagAddChildTag', { parent: home, child: work });
  await run('stackCreate', { name: 'Away', notebook: trips });
  const search = await run('savedSearchCreate', { label: 'Old', query: 'created:2001' });
  await run('savedSearchSetLabel', { search, label: 'Older' });
  await run('shortcutCreate', { source: note, weight: '5' });
  await run('notebookSetAsDefault', { notebook: trips });
  await sent();
  expect(library.note(note)).toMatchObject({
    title: 'Rome in May',
    content: noteContent,
    notebookGuid: trips,
    tagGuids: [home],
    attributes: { source: 'mobile', reminderTime: 5000, reminderDoneTime: 6000 },
  });
  expect(library.tag(work).parentGuid).toBe(home);
  expect(library.notebook(trips)).toMatchObject({ name: 'Trips', stack: 'Away' });
  expect(library.defaultNotebook.guid).toBe(trips);
  expect(library.search(search).name).toBe('Older');
  // The shortcut is looked for as the note's guid anywhere in the serialized preferences, so the
  // test doesn't depend on how they are laid out.
  expect(JSON.stringify(library.preferences())).toContain(note);
  // No copy was made, since there was no conflict.
  expect(library.table('note').size).toBe(1);
  expect(await ask(`{ Note(id: "${note}") { content { hash content } } }`)).toEqual({
    Note: { content: { hash, content: noteContent } },
  });

  // A done time of 0 takes the done mark away, while the same call moves the reminder from 5000 to
  // 7000.
  await run('noteSetReminderDone', { note, reminderDoneTime: 0, reminderTime: 7000 });
  await run('noteDelete', { note });
  await sent();
  // An absent attribute may be missing or null, so the checks here and below turn both into null.
  const { reminderTime, reminderDoneTime } = library.note(note).attributes ?? {};
  expect([reminderTime, reminderDoneTime ?? null]).toEqual([7000, null]);
  // A deleted note can still be read and carries a deletion time. That differs from an expunged
  // one, for which the lookup throws at the end of this test.
  expect(library.note(note).deleted).toBeGreaterThan(0);
  await run('noteRestore', { note });
  await run('noteClearReminder', { note });
  await run('stackRemoveNotebook', { notebook: trips });
  await run('savedSearchDelete', { search });
  await run('tagDelete', { tag: home });
  await sent();
  expect(library.note(note).deleted ?? null).toBeNull();
  // Neither the trip through the trash nor leaving the stack may change the notebook the note is
  // in.
  expect(library.note(note).notebookGuid).toBe(trips);
  expect(library.note(note).attributes?.reminderTime ?? null).toBeNull();
  expect(library.notebook(trips).stack ?? null).toBeNull();
  expect(() => library.search(search)).toThrow();
  expect(() => library.tag(home)).toThrow();
  await run('noteExpunge', { note });
  await sent();
  expect(() => library.note(note)).toThrow();
}, 30_000);

test('what was done without a connection arrives as one history, without a copy of any note', async () => {
  const { library, phone, run, sent, ask } = await withPhone();
  const text = (words: string) => `<qd-note><div>${words}</div></qd-note>`;
  // From here until the connection returns, the device has to manage alone, including using the
  // ids of a notebook and a note the service hasn't heard of.
  phone.host.setOnline(false);
  const notebook = await run('notebookCreate', { label: 'Trips' });
  const note = await run('noteCreate', { label: 'Rome', noteContent: text('a'), container: notebook });
  // Asks the device, not the service, so it also works offline.
  const read = async () =>
    (await ask(`{ Note(id: "${note}") { content { hash } } TagList { list { refsCount } } }`)) as {
      Note: { content: { hash: string } };
      TagList: { list: { refsCount: number }[] };
    };
  // Each edit names the hash of the text it replaces: `b` is based on `a`, then `c` on the hash
  // returned for `b`. This makes the edits one unbroken history, not rival versions.
  let prevNoteHash = (await read()).Note.content.hash;
  for (const words of ['b', 'c']) {
    prevNoteHash = await run('noteSetContent', { note, noteContent: text(words), prevNoteHash });
    // Creates the tag and puts it on the note in one step, so there are two tags for the count
    // further down.
    await run('tagCreate', { name: words, note });
  }
  phone.host.setOnline(true);
  await sent();
  // Exactly one note with the last text may exist. A conflict copy would show up as a second
  // entry.
  expect([...library.table<{ content: string }>('note').values()].map(({ content }) => content)).toEqual([
    text('c'),
  ]);

  // The notes of a deleted notebook are in the trash at once, and still are when the service has confirmed it.
  await run('notebookDelete', { notebook });
  // Both tags are still on the list, but the only note bearing them is in the trash and no longer
  // counts.
  const inTrash = { TagList: { list: [{ refsCount: 0 }, { refsCount: 0 }] } };
  // Read before `sent`, so this is the device's own reckoning; the same check afterwards covers
  // the state once the change has gone out.
  expect(await read()).toMatchObject(inTrash);
  await sent();
  expect(await read()).toMatchObject(inTrash);
  // Its notebook is gone, so the trashed note now belongs to the default notebook.
  expect(library.note(note)).toMatchObject({ notebookGuid: library.defaultNotebook.guid });
  expect(library.note(note).deleted).toBeGreaterThan(0);
}, 30_000);

test('a note that somebody has moved before its maker heard of it stays there', async () => {
  const { library, device } = person(running);
  const notebookGuid = library.createNotebook({ seed: 'other', name: 'Other' }).guid!;
  const { run, host, assembled } = await device();
  // The next `createNote` is carried out but its answer gets lost, so the device doesn't know that
  // its note has arrived.
  running.service.switches.next('createNote', { drop: 'after' });
  const guid = await run('noteCreate(label: "n", noteContent: "<qd-note></qd-note>")');
  // Gives `undefined` until the note is in the library, which lets `until` wait for it.
  const note = () => library.table<{ notebookGuid: string }>('note').get(guid);
  await until('it has arrived', note);
  // Offline before the move, so that the device can't settle the lost answer while the note is
  // still in its first notebook.
  host.setOnline(false);
  library.updateNote({ guid, notebookGuid });
  host.setOnline(true);
  // The wait ends once `flush` gives a falsy result. Only then does the last check mean something:
  // the device has dealt with its unanswered creation, and the note must still be in the notebook
  // it was moved to.
  await until('the device knows', async () => !(await assembled.accounts.current!.work.flush(5000)));
  expect(note()!.notebookGuid).toBe(notebookGuid);
});
