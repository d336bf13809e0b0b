/*
 * Checks that what was typed in an editor survives the end of the app, a refusal by the service,
 * and changes made elsewhere. An editor's session puts its changes into a journal on the device
 * with `keep`, and later saves them with `save` or reports them as saved with `drop`. What is left
 * in the journal is made up for at the next start, or shown to the next editor through `take`.
 * Most tests fill the journal, arrange an unlucky moment, restart the device, and compare the
 * notes it shows or the texts the service has. Many restart twice, since a recovery that repeats
 * itself would double the words.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { md5 } from '../../core/md5';
import { createTraceContext } from '../../core/trace';
import { limitsOf } from '../../noteservice/accounts/accountLimits';
import { type TestService, testService } from '../../noteservice/testClient';
import { type BlockChanges, DEFAULT_NOTE_CONTENT, marksOf } from '../../qdml';
import { ACCOUNT_LIMITS_REF } from '../contracts/constants';
import type { PendingMutation } from '../contracts/graph';
import { DRAFT_TABLE } from '../engine/graph/keyValue';
import type { GraphStore } from '../engine/graph/store';
import { keepRefused } from '../plugins/drafts';
import { person, text, until } from './testClient';

/**
 * One service serves the whole file. The tests stay apart because `setUp` makes a new person each
 * time.
 */
let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());

/** Waits long enough for a busy machine. */
const poll = <T>(read: () => T) => expect.poll(read, { timeout: 20_000 });
/** A change that adds a line to the end of the text. */
const added = (below: string, base: number, revision: number, line: string): BlockChanges => ({
  base,
  baseLength: below.length,
  revision,
  blocks: [{ id: revision, position: 1, text: `<div>${line}</div>` }],
  removed: [],
  order: [[0, below.length - 10], revision, [below.length - 10, below.length]],
});

/**
 * The closing tag `</qd-note>` has ten characters, so `below.length - 10` is where a new last line
 * goes in. In `order`, a pair is a stretch of the base text that stays, and a single number is the
 * id of a new block.
 */
const below = text('one');
/**
 * The stretch before the first `<div>` and the closing tag stay, and block 2 stands between them.
 * The old line is in neither stretch, so it is replaced and not followed by the new one.
 */
const rewritten: BlockChanges = {
  ...added(below, 1, 2, 'one, here'),
  order: [[0, below.indexOf('<div>')], 2, [below.length - 10, below.length]],
};

/**
 * The answer of `take` when the journal has nothing to show for the note.
 */
const nothing = { text: null, hash: null, label: null };

/** A device with the note "A" in its list. */
async function setUp(limits = {}) {
  const { id: userID, library, device } = person(running, { limits });
  const phone = await device();
  const { assembled, host, read, run } = phone;
  const account = () => assembled.accounts.current!;
  // `prevNoteHash` is the hash of the text that the new one was based on. Many tests leave it out.
  const write = (id: string, noteContent: string, prevNoteHash?: string) =>
    run('noteSetContent', { note: id, noteContent, prevNoteHash });
  const note = await run(`noteCreate(label: "A", noteContent: "${text('one')}")`);
  return {
    ...{ ...phone, note, userID, library, write },
    // Defaults to the note "A" and the hash of its first text. They apply only when a value is
    // left out: an explicit null goes through as it is, which is how a note that doesn't exist yet
    // is described.
    async keep(session: string, { o, n = note, m, h = md5(text('one')), b, c, t }: Record<string, unknown>) {
      const { isKept } = await run<{ isKept: boolean }>('noteKeepDraft { isKept }', {
        ...{ session, owner: o, note: n, newNote: m, baseHash: h, baseText: b, changes: c, title: t },
      });
      return isKept;
    },
    save: (session: string) => run(`noteSaveDraft(session: "${session}") { success }`),
    take: (session: string) => run<object>('noteTakeDraft { text hash label }', { note, session }),
    // Says that the session is saved up to this revision, with the hash of the text that was
    // saved.
    drop: (session: string, revision: number, saved: string) =>
      run('noteDropDraft { success }', { session, note, revision, hash: md5(saved) }),
    setOnline: (isOnline: boolean) => host.setOnline(isOnline),
    // Reads what the service has, whereas `notes` below reads what the device shows. Comparing the
    // two tells whether a change has only been made locally.
    texts: () => [...library.table('note').keys()].map((id) => library.note(id).content).sort(),
    /** The titles and texts of all notes. */
    async notes() {
      const { list } = await read<{ list: { id: string }[] }>('NoteList { list { id } }');
      const notes = await Promise.all(
        list.map(({ id }) =>
          read<{ label: string; content: { content: string } }>(
            `Note(id: "${id}") { label content { content } }`,
          ),
        ),
      );
      // Joins the title with the start of each line, so a note "A" with the lines "one" and "two"
      // becomes "A one two". A line that begins with a tag counts as an empty string and leaves a
      // second space.
      return notes
        .map(({ label, content }) => [label, ...(content.content.match(/(?<=<div>)[^<]*/g) ?? [])].join(' '))
        .sort();
    },
    keyValues: () => account().store.keyValues,
    // Lists the keys of the journal's table. An empty list means that nothing waits there any
    // more.
    journal: () => {
      const trc = createTraceContext('test');
      return account().store.keyValues.transact(trc, 'read', (tx) => tx.getKeys(trc, null, DRAFT_TABLE));
    },
    // Uploads a file for the note and returns its hash, with which a text can then show it.
    async attach(content: string) {
      await host.files.write('cache/file.txt', content);
      const file = { path: 'cache/file.txt', mime: 'text/plain', filename: 'file.txt' };
      await assembled.engine.uploadFile({ ...file, parentID: note, parentType: 'Note' });
      return md5(content);
    },
    /** A new note together with a file. */
    async import(noteContent: string, content: string) {
      await host.files.write('cache/file.txt', content);
      const files = [{ path: 'cache/file.txt', mime: 'text/plain', filename: 'file.txt' }];
      const { noteID } = await run<{ noteID: string }>('noteImport { noteID }', {
        label: 'Import',
        untitledNoteLabel: '-',
        noteContent,
        attachments: files,
      });
      return noteID;
    },
    // The limits as the device knows them, which can lag behind those the service applies.
    limits() {
      const limits = account().store.combined.read(null, ACCOUNT_LIMITS_REF);
      return limits!.NodeFields.Limits as Record<string, number>;
    },
  };
}
type Device = Awaited<ReturnType<typeof setUp>>;

test('what was typed and not saved is there at the next start', async () => {
  const device = await setUp();
  const { note, keep, write, library, notes } = device;
  // Without a base text, changes on a hash that the device doesn't know can't be placed, so the
  // answer is false and nothing is kept.
  await expect(keep('s', { h: 'unknown', c: added(text('one'), 0, 1, 'two') })).resolves.toBe(false);
  // The hash is that of "one", but the base length comes from "refused", which is four characters
  // longer. The changes don't fit and are turned down.
  await expect(keep('s', { c: added(text('refused'), 0, 1, 'two') })).resolves.toBe(false);
  await keep('s', { c: added(text('one'), 0, 1, 'two') });
  // The note was saved up to here, and the app ended before the journal knew that.
  await write(note, text('one', 'two'));
  // This change builds on revision 1, which the journal already has, so it can be placed although
  // its hash is unknown.
  await keep('s', { h: 'whatever', c: added(text('one', 'two'), 1, 2, 'three') });
  await device.restart();
  await poll(notes).toEqual(['A one two three']);
  // Waits for the service too, so that the second restart meets a journal whose words have already
  // been sent.
  await until('it has arrived', () =>
    [...library.table('note').keys()].some((id) => library.note(id).content?.includes('three')),
  );
  await device.restart();
  expect(await notes()).toEqual(['A one two three']);
});

/**
 * Describes a note that is still to be made: it has no id and no hash, so the base text comes
 * along, with the title for the creation.
 */
const newNote = { n: null, h: null, b: text(), m: { label: 'New' } };
const untitled = { untitledNoteLabel: 'Untitled' };
// Each row names a situation, brings it about, and lists the notes expected afterwards. The shared
// body restarts the device twice.
test.each<[string, (device: Device) => Promise<unknown>, string[]]>([
  ['a title alone', ({ keep }) => keep('s', { t: { label: 'B', revision: 1, ...untitled } }), ['B one']],
  [
    'a note that was never made',
    async ({ keep }) => {
      await keep('s', { ...newNote, c: added(text(), 1, 2, 'first') });
      await keep('s', { ...newNote, t: { label: 'Name', revision: 1, ...untitled } });
    },
    ['A one', 'Name first'],
  ],
  [
    'a note that was made just before the end',
    async ({ run, keep }) => {
      // The seed of the note created next is the session's name. It tells the recovery that this
      // note belongs to the journal's words, so it doesn't make a second one.
      await keep('s', { ...newNote, c: added(text(), 1, 2, 'first') });
      await run(`noteCreate(label: "New", noteContent: "${text()}", noteSeed: "s")`);
    },
    ['A one', 'New first'],
  ],
  [
    'letters, a new line and one that went again',
    async ({ keep }) => {
      const below = text('one');
      const line = (id: number, words: string) => ({ id, position: 1, text: `<div>${words}</div>` });
      const order = (...ids: number[]) => [[0, below.length - 10], ...ids, [below.length - 10, below.length]];
      // Each step builds on base 1 and sends only what is new. The lines are first "t" and "gone",
      // then "two" and "gone", then "two" alone, then "three" and "two", and at last "three" and
      // "two!". A step without `order` leaves the order as it was.
      const step = (revision: number, more: object) =>
        keep('s', { c: { base: 1, baseLength: below.length, revision, blocks: [], removed: [], ...more } });
      await step(2, { blocks: [line(1, 't'), line(2, 'gone')], order: order(1, 2) });
      await step(3, { blocks: [line(1, 'two')] });
      await step(4, { removed: [2], order: order(1) });
      await step(5, { blocks: [line(3, 'three')], order: order(3, 1) });
      await step(6, { blocks: [line(1, 'two!')] });
    },
    ['A one three two!'],
  ],
  [
    'two sessions of a note, the second on the saved text of the first',
    async ({ keep, write, note }) => {
      await keep('s1', { c: added(text('one'), 1, 2, 'two') });
      await write(note, text('one', 'two'));
      // Based on the text that the first session's words have already become part of. Those words
      // must not be added again.
      await keep('s2', { h: md5(text('one', 'two')), c: added(text('one', 'two'), 1, 2, 'three') });
    },
    ['A one two three'],
  ],
  [
    'two sessions that knew nothing of each other',
    async ({ keep }) => {
      // Both sessions add a line at the same place of the same base text, and the result is two
      // notes rather than one that mixes them.
      await keep('s1', { c: added(text('one'), 1, 2, 'left') });
      await keep('s2', { c: added(text('one'), 1, 2, 'right') });
    },
    ['A one left', 'A one right'],
  ],
  [
    'a text that was joined with another one just before the end',
    async ({ keep, write, note, setOnline }) => {
      await keep('s', { c: added(text('one'), 1, 2, 'right') });
      setOnline(false);
      await write(note, text('one', 'left'));
      // The joined text already contains "right", but the journal doesn't know that. The words
      // come back in a note of their own, so they are there twice.
      await write(note, text('one', 'right', 'left'));
    },
    ['A one right', 'A one right left'],
  ],
  [
    'a note that was deleted for good',
    async ({ run, keep, note }) => {
      await keep('s', { c: added(text('one'), 1, 2, 'two') });
      await run('noteExpunge', { note });
    },
    ['A one two'],
  ],
  [
    'a note that was deleted for good and had got its new one just before the end',
    async ({ run, keep, note }) => {
      await keep('s', { c: added(text('one'), 1, 2, 'two') });
      await run('noteExpunge', { note });
      // The seed and `textOf` tie the new note to the deleted one, so the next start finds that
      // the words already have a place.
      await run('noteCreate', {
        label: 'A',
        noteContent: text('one', 'two'),
        noteSeed: `after ${note}`,
        textOf: note,
      });
    },
    ['A one two'],
  ],
  [
    'a copy that was made just before the end, and in which somebody went on writing',
    async ({ run, keep, write, note, setOnline }) => {
      await keep('s', { c: rewritten });
      setOnline(false);
      await write(note, text('another'));
      // This seed marks the note as the copy for session "s". Since somebody has written on in it,
      // the recovery leaves it alone and the journal's text becomes a third note.
      const copy = await run(
        `noteCreate(label: "A", noteContent: "${text('one, here')}", noteSeed: "s copy")`,
      );
      await write(copy, text('one, here', 'three'));
    },
    ['A another', 'A one, here', 'A one, here three'],
  ],
  [
    'the title of a note that was deleted elsewhere, and whose text goes on in another one',
    async ({ keep, write, sync, library, note, notes }) => {
      await sync();
      library.expungeNotes([note]);
      await write(note, text('one', 'two'));
      await sync();
      await poll(notes).toEqual(['A one two']);
      // The title is kept under the id of the deleted note and has to find its way to the note in
      // which the text goes on.
      await keep('s', { t: { label: 'B', revision: 1, ...untitled } });
    },
    ['B one two'],
  ],
  [
    'a text whose title was saved before the note was deleted for good',
    async ({ run, keep, note }) => {
      await keep('s', { c: added(text('one'), 1, 2, 'two') });
      await keep('s', { t: { label: 'B', revision: 1, ...untitled } });
      // Only the title is reported as saved, so the journal keeps the text. The new note must
      // still get "B" and not the older "A".
      await run('noteDropDraft { success }', { session: 's', note, title: 1 });
      await run('noteExpunge', { note });
    },
    ['B one two'],
  ],
  [
    'a note that was put in the trash, which comes back with its files',
    async ({ run, keep, note }) => {
      await keep('s', { c: added(text('one'), 1, 2, 'two') });
      await run('noteDelete', { note });
    },
    ['A one two'],
  ],
  [
    'changes of which some are missing',
    async ({ keep }) => {
      await keep('s', { c: added(text('one'), 1, 2, 'two') });
      // Builds on revision 5 while the journal ends at 2, so the text in between is unknown. The
      // note itself is left alone, and the lines that are known go into another one.
      await keep('s', { c: added(text('one', 'two', 'lost'), 5, 6, 'three') });
    },
    ['A one', 'A two three'],
  ],
])('the next start makes up for %s, once', async (_, begin, expected) => {
  const device = await setUp();
  await begin(device);
  // The second round has to give the same list, which shows that the first has left nothing behind
  // that would be made up for again.
  for (let start = 0; start < 2; start++) {
    await device.restart();
    await poll(device.notes).toEqual(expected);
  }
});

test('a session that is saved takes nothing of another one with it', async () => {
  const device = await setUp();
  const { keep, drop, write, sync, note, notes } = device;
  await keep('s1', { c: added(text('one'), 1, 2, 'two') });
  await keep('s2', { c: added(text('one'), 1, 2, 'three') });
  await write(note, text('one', 'three'));
  // Clears only the session "s2". The line "two" of "s1" isn't in the saved text and is still to
  // come.
  await drop('s2', 2, text('one', 'three'));
  await sync();
  await device.restart();
  await poll(notes).toEqual(['A one two three']);
});

test('a text that could only be saved later stays out of a note that may be open again', async () => {
  const { host, keep, save, write, note, notes, setOnline } = await setUp();
  setOnline(false);
  await keep('s', { c: added(text('one'), 1, 2, 'left') });
  // Makes the device's own database fail, so the save breaks off and the words stay in the
  // journal.
  host.sql.isFailing = () => true;
  await expect(save('s')).rejects.toThrow();
  host.sql.isFailing = () => false;
  await write(note, text('one', 'right'));
  // The app wasn't restarted, so an editor may still show the note. The late text therefore goes
  // into a note of its own and isn't joined with "right".
  await poll(notes).toEqual(['A one left', 'A one right']);
});

test('two sessions that are too long for one note are in two', async () => {
  const { keep, restart, notes } = await setUp({ noteSizeMax: 100 });
  const lines = ['left', 'right'].map((word) => word.padEnd(40, '.'));
  for (const line of lines) await keep(line, { c: added(text('one'), 1, 2, line) });
  await restart();
  expect(await notes()).toEqual(lines.map((line) => `A one ${line}`));
});

test('a text that can’t be saved is told, kept, and shown to the next editor', async () => {
  const device = await setUp({ noteSizeMax: 100 });
  const { keep, notes } = device;
  const long = 'x'.repeat(100);
  await keep('s1', { c: added(text('one'), 1, 2, long) });
  // The device knows the limit itself and rejects the save before anything is sent.
  await expect(device.save('s1')).rejects.toThrow('noteSizeMax');
  await device.restart();
  expect(await notes()).toEqual(['A one']);
  // Another session gets the long text together with the hash of the saved one, so it knows what
  // the service has.
  expect(await device.take('s2')).toEqual({ text: text('one', long), hash: md5(text('one')), label: null });
  // Once it has been shortened there, it fits.
  const below = text('one', long);
  // The first 38 characters are the opening tag with 9, the line "one" with 14, a `<div>` with 5,
  // and ten letters. The last 16 are `</div></qd-note>`. Together that makes 54, and no new block
  // is needed.
  const changes = {
    ...added(below, 1, 2, ''),
    blocks: [],
    order: [
      [0, 38],
      [below.length - 16, below.length],
    ],
  };
  await keep('s2', { c: changes });
  await device.save('s2');
  expect(await notes()).toEqual([`A one ${'x'.repeat(10)}`]);
  // Saving the shortened text also has to clear the long one from the journal, or the next editor
  // would be shown it again.
  expect(await device.take('s3')).toEqual(nothing);
});

/** A note that is too long for the service, although the device doesn't know that yet, and a way to make room again. */
async function setUpFull(less: object = { noteSizeMax: 50 }) {
  const device = await setUp();
  // Fetches the usual limits before they are lowered at the service. The device then sends what it
  // believes to be fine, and the refusal comes from the service.
  await device.sync();
  const { accounts } = running.service;
  // Remembered from before the change, so that `makeRoom` can tell when the device has the old
  // values again.
  const limits = limitsOf(accounts.byID(device.userID));
  accounts.update(device.userID, { limits: less });
  const makeRoom = async () => {
    accounts.update(device.userID, { limits: {} });
    // The first run after a start may have asked for the limits before they changed.
    await until('the device knows of it', async () => {
      await device.sync();
      const known = device.limits();
      return Object.keys(less).every((name) => known[name] === limits[name as keyof typeof limits]);
    });
  };
  // This text has 144 characters and is too long for a limit of 50, while the note's first text
  // with 33 still fits.
  return { ...device, long: text('one', 'x'.repeat(100)), makeRoom };
}
/** Waits until the service has refused so many new notes. */
const refusedNotes = (device: Device, count: number, mutator = 'noteCreate') =>
  until('it is refused', async () => {
    const waiting = await device.read<{ mutationName: string; isSetAside: boolean }[]>(
      'UnsentChanges { mutationName isSetAside }',
    );
    // Counts only changes that have been set aside. One that is merely waiting to be sent would
    // not prove a refusal.
    return waiting.filter((one) => one.isSetAside && one.mutationName === mutator).length === count;
  });
async function refused() {
  const device = await setUpFull();
  await device.write(device.note, device.long);
  // The device shows the long text at first. The old one is back once the refusal has arrived.
  await poll(device.notes).toEqual(['A one']);
  return device;
}

test('a text that the service refuses is kept and shown to the next editor', async () => {
  const { long, makeRoom, ...device } = await refused();
  // `isKept` is false because the words now wait in the journal for an editor, not as a change to
  // be sent again.
  await poll(() =>
    device.read('RefusedMutations { isKept noteText { note hash } noteFile { note } }'),
  ).toEqual([{ isKept: false, noteText: { note: device.note, hash: md5(long) }, noteFile: null }]);
  await device.restart();
  await poll(() => device.take('s')).toEqual({ text: long, hash: md5(text('one')), label: null });
  // It is saved as soon as the device knows that there is room again.
  await makeRoom();
  // The new session hasn't changed anything. Taking the text over is enough to save it.
  await device.save('s');
  await poll(device.texts).toEqual([long]);
});

test('a tick on refused words takes them along, not only itself, and the old form of all changed lines', async () => {
  const saved: PendingMutation[] = [];
  // The function is called directly with a store that can do nothing but save a pending change, so
  // the test sees exactly what it puts there.
  const pending = { save: (one: PendingMutation) => saved.push(one) };
  const store = { pending } as unknown as GraphStore;
  const change = (noteContent: string, params: object) =>
    ({
      name: 'noteSetContent',
      mutationID: noteContent,
      ids: {},
      params: { note: 'n', noteContent, ...params },
    }) as unknown as PendingMutation;
  const texts = [text('one', 'two'), text('one a', 'two'), text('one a', 'two b')] as const;
  const ticks = { Milk: true };
  // The tick follows the refused words: its `prevNoteHash` is the hash of their content "a".
  const tick = change('b', { prevNoteHash: md5('a'), ticks, linesBefore: marksOf(texts[1], texts[2]) });
  const words = change('a', { prevNoteHash: 'before', linesBefore: marksOf(texts[0], texts[1]) });
  await keepRefused(createTraceContext('test'), store, words, new Error('too long'), [tick]);
  // The two changes become one that leads from the first text to the last. It has the content of
  // the tick, the base of the words, and the old form of both changed lines. `ticks` is gone,
  // since a bare tick would leave out the refused words.
  expect(saved[0]!.params).toEqual({
    ...{ note: 'n', noteContent: 'b', prevNoteHash: 'before' },
    linesBefore: marksOf(texts[0], texts[2]),
  });
});

/** A file that the service has refused, so that it is only on the device. The note's text may show it. */
async function refusedFile() {
  const device = await setUpFull({ resourceSizeMax: 5 });
  const hash = await device.attach('a long file');
  // A refused file leaves an entry in the journal, which is how the test notices the refusal.
  await until('it is refused', async () => (await device.journal()).length > 0);
  const media = `<qd-media type="text/plain" hash="${hash}"/>`;
  const files = () => [...device.library.table<{ noteGuid: string }>('resource').values()];
  return { ...device, hash, media, files };
}

test.each([false, true])(
  'a refused file arrives when there is room, after a new start: %s',
  async (isNew) => {
    const { note, hash, media, files, makeRoom, ...device } = await refusedFile();
    await poll(() => device.read('RefusedMutations { errorName noteFile { note filename } }')).toEqual([
      { errorName: 'ServiceError', noteFile: { note, filename: 'file.txt' } },
    ]);
    // Until the file arrives, an editor can show it from the device's cache.
    const waiting = await device.read(`NoteWaitingFiles(note: "${note}") { url hash filename }`);
    expect(waiting).toEqual([{ url: expect.stringMatching(/^qd-cache:/), hash, filename: 'file.txt' }]);
    await device.write(note, text(media));
    await until('the device knows why', async () => {
      await device.sync();
      // The device first has to learn the low limit, so that the later change to a higher one is
      // news to it.
      return device.limits().resourceSizeMax === 5;
    });
    await makeRoom();
    // Without a restart, the news that there is room must be enough to send the file. With one,
    // the entry in the journal has to be found again.
    if (isNew) await device.restart();
    await poll(files).toMatchObject([{ noteGuid: note, hash, active: true }]);
    await poll(device.journal).toEqual([]);
  },
);

test('a refused file comes into the copy that another device has made of its text meanwhile', async () => {
  const { note, hash, media, files, library, makeRoom, ...device } = await refusedFile();
  await device.write(note, text(media));
  await poll(device.texts).toEqual([text(media)]);
  library.updateNote({ guid: note, content: text('other') });
  const attributes = { conflictSourceNoteGuid: note };
  // The copy shows the file and names the note it comes from, while the note's own text no longer
  // shows it. The file therefore has to go to the copy.
  const { guid } = library.createNote({ seed: 'copy', title: 'A', content: text(media), attributes });
  await makeRoom();
  await device.restart();
  await poll(() => files().find((file) => file.noteGuid === guid)).toMatchObject({ hash, active: true });
});

test('the copy of a text gets its file as soon as there is room', async () => {
  const { note, library, makeRoom, ...device } = await setUpFull({ resourceSizeMax: 5 });
  const { accounts } = running.service;
  // Keeps the low limits for later, since the file must first get through with the usual ones.
  const { limits } = accounts.byID(device.userID)!;
  await makeRoom();
  const hash = await device.attach('a long file');
  const media = `<qd-media type="text/plain" hash="${hash}"/>`;
  await device.write(note, text(media));
  await poll(device.texts).toEqual([text(media)]);
  accounts.update(device.userID, { limits });
  await until('the device knows of it', async () => {
    await device.sync();
    return device.limits().resourceSizeMax === 5;
  });
  device.setOnline(false);
  // The hash names the common base of both texts. The one from elsewhere follows at the service,
  // so the two collide when the device is online again.
  await device.write(note, text(media, 'here'), md5(text(media)));
  library.updateNote({ guid: note, content: text(media, 'elsewhere') });
  device.setOnline(true);
  await poll(device.texts).toEqual([text(media, 'elsewhere'), text(media, 'here')]);
  const places = () =>
    [...library.table<{ noteGuid: string }>('resource').values()].map((file) => file.noteGuid);
  // The copy already has its text, but its file is over the limit and is still missing there.
  expect(places()).toEqual([note]);
  await makeRoom();
  await poll(places).toHaveLength(2);
  await poll(device.journal).toEqual([]);
});

test('a new note that the account has no room for is there as soon as it has', async () => {
  const { makeRoom, restart, ...device } = await setUpFull();
  // Here the device knows of the low limit before it saves, so the refusal below comes from the
  // device and not from the service.
  await device.sync();
  const long = 'x'.repeat(100);
  await device.keep('s', { ...newNote, c: added(text(), 1, 2, long) });
  await expect(device.save('s')).rejects.toThrow('noteSizeMax');
  await restart();
  expect(await device.notes()).toEqual(['A one']);
  await makeRoom();
  // Arrives without another restart or `save`, because the device acts on the new limits by
  // itself.
  await poll(device.notes).toEqual(['A one', `New ${long}`]);
});

test.each([
  ['title', []],
  ['title and text', ['x'.repeat(100)]],
])(
  'a new note that the service refuses stays, and arrives once there is room, with its whole %s',
  async (_, lines) => {
    const { makeRoom, ...device } = await setUpFull();
    const { run, write } = device;
    // Offline, the creation and the changes after it are all waiting before the service refuses
    // the first of them.
    device.setOnline(false);
    const id = await run('noteCreate', { label: 'P', noteContent: DEFAULT_NOTE_CONTENT, noteSeed: 's' });
    if (lines.length) await write(id, text(...lines));
    await run('noteSetLabel', { note: id, label: 'Plan' });
    device.setOnline(true);
    await refusedNotes(device, 1);
    const all = ['A one', ['Plan', ...lines].join(' ')];
    // Also once the device knows that there is no room.
    await device.sync();
    expect(await device.notes()).toEqual(all);
    await device.restart();
    expect(await device.notes()).toEqual(all);
    // The note is shown on the device, but the service still has only the first one.
    expect(device.texts()).toEqual([text('one')]);
    await makeRoom();
    await poll(device.texts).toHaveLength(2);
    // The later title and text have to arrive with the note, not the state in which it was
    // created.
    expect(await device.notes()).toEqual(all);
  },
);

test('a new note that the service refuses holds up nothing else in its notebook, and its tag no other note', async () => {
  const device = await setUpFull({ noteSizeMax: 100 });
  const { run, note, library } = device;
  const { guid } = library.defaultNotebook;
  // Comes first in the notebook on purpose. Each later change below concerns that notebook, the
  // tag or another note, and must get past it.
  const long = await run('noteCreate', { label: 'Long', noteContent: device.long, container: guid });
  await refusedNotes(device, 1);
  const tag = await run('tagCreate(name: "Tag")');
  for (const each of [long, note]) await run(`tagAddNote(note: "${each}", tag: "${tag}")`);
  await run('notebookRename', { notebook: guid, label: 'Mine' });
  await device.write(note, text('one', 'two'));
  await run('noteCreate', { label: 'B', noteContent: text('new'), container: guid });
  // The long note is missing from the list, and the new one behind it has arrived all the same.
  await poll(device.texts).toEqual([text('new'), text('one', 'two')]);
  expect(library.notebook(guid!).name).toBe('Mine');
  // The tag was put on the refused note first, which must not keep it from this one.
  await poll(() => library.note(note).tagGuids).toEqual([tag]);
});

test.each(['noteCreate', 'noteImportInternal'])(
  'a new note that the service refuses is gone with all that was done with it once it is deleted for good: %s',
  async (mutator) => {
    const { long, makeRoom, ...device } = await setUpFull();
    const { read, run } = device;
    const create = () => run('noteCreate', { label: 'B', noteContent: long });
    // Both ways of making a note are covered, since an import is refused under another mutation
    // name and has a file with it.
    const id = mutator === 'noteCreate' ? await create() : await device.import(long, 'a file');
    await refusedNotes(device, 1, mutator);
    await run(`noteSetLabel(note: "${id}", label: "C")`);
    await device.write(id, text('x'.repeat(100)));
    // Two groups of tasks, each with a task that is changed afterwards, so the clean-up has to
    // follow several steps that hang on one another.
    for (const group of ['g', 'h']) {
      const task = await run(
        `taskCreate(container: "${id}", label: "Pack", taskGroupNoteLevelID: "${group}")`,
      );
      await run(`taskUpdate(task: "${task}", label: "Pack all")`);
    }
    await run(`templateCreate(note: "${id}", label: "Copy", content: "one")`);
    for (const name of ['noteDelete', 'noteExpunge']) await run(`${name}(note: "${id}")`);
    // It is refused once more.
    await device.sync();
    // With room again, anything that had been left over would now be sent and show up at the
    // service.
    await makeRoom();
    await poll(() => read('UnsentChanges { mutationName }')).toEqual([]);
    expect(await read('RefusedMutations { mutationName }')).toEqual([]);
    expect(device.texts()).toEqual([text('one')]);
    // A template has its own copy of everything.
    expect(await read('Templates { list { label } }')).toEqual({ list: [{ label: 'Copy' }] });
  },
);

test('a note that was merged from a refused one stays on the device, though that is deleted for good', async () => {
  const device = await setUpFull();
  const { read, run, note, long } = device;
  const id = await run('noteCreate', { label: 'B', noteContent: long });
  await refusedNotes(device, 1);
  await run(
    `noteMerge(noteIDs: ["${note}", "${id}"], label: "M", separateContent: false, keepLabels: false, keepOriginalNotes: false) { mergedNoteID }`,
  );
  await run(`noteExpunge(note: "${id}")`);
  // The merged note has taken its words from the deleted one and is itself too long to send. It
  // has to be kept in its own right, and must not be cleared away with its source.
  await poll(() => read('RefusedMutations { mutationName isKept }')).toEqual([
    { mutationName: 'noteImportInternal', isKept: true },
  ]);
});

test('an imported note that the service refuses stays, and arrives with its file and what was written since', async () => {
  const { makeRoom, long, ...device } = await setUpFull();
  const media = `<qd-media type="text/plain" hash="${md5('a file')}"/>`;
  const id = await device.import(text(media, 'x'.repeat(100)), 'a file');
  await refusedNotes(device, 1, 'noteImportInternal');
  await device.write(id, text(media, 'y'.repeat(100)));
  await device.restart();
  // The line with the file yields an empty string, hence the two spaces after "Import". The
  // letters are those written after the import.
  expect(await device.notes()).toEqual(['A one', `Import  ${'y'.repeat(100)}`]);
  expect(device.texts()).toEqual([text('one')]);
  await makeRoom();
  // The note has the same id at the service as it had on the device, so references to it still
  // hold.
  await poll(() => device.library.table('note').has(id)).toBe(true);
  await poll(() => device.library.note(id)).toMatchObject({
    content: text(media, 'y'.repeat(100)),
    resources: [expect.any(String)],
  });
});

test('a new note that is refused before its editor calls it saved stays', async () => {
  const { makeRoom, long, ...device } = await setUpFull();
  await device.keep('s', { ...newNote, c: added(text(), 1, 2, 'x'.repeat(100)) });
  await device.run('noteCreate', { label: 'New', noteContent: long, noteSeed: 's' });
  await refusedNotes(device, 1);
  // The editor reports its text as saved only after the refusal, and the journal lets go of it.
  // From then on the words hang on the refused creation alone.
  await device.drop('s', 3, long);
  await makeRoom();
  await device.restart();
  await poll(device.notes).toEqual(['A one', `New one ${'x'.repeat(100)}`]);
});

test('refused new notes that say nothing but their titles stay apart, and are there once', async () => {
  const { makeRoom, ...device } = await setUpFull();
  const { run, keep } = device;
  const titled = (label: string) => ({ t: { label, revision: 1, ...untitled } });
  device.setOnline(false);
  // The two notes have the same content, so only their seeds tell them apart. The first seed is
  // also the name of the session that is kept below.
  for (const label of ['P', 'Q'])
    await run('noteCreate', { label, noteContent: DEFAULT_NOTE_CONTENT, noteSeed: label });
  device.setOnline(true);
  await refusedNotes(device, 2);
  // The editor of the first note had written more. Another one had only just begun.
  await keep('P', { ...newNote, ...titled('Plan') });
  const below = DEFAULT_NOTE_CONTENT;
  // Has the same base text as the refused notes but another session name, so its line must not end
  // up in "P" or "Q".
  await keep('R', { ...newNote, b: below, c: added(below, 1, 2, 'first'), ...titled('R') });
  await makeRoom();
  for (let start = 0; start < 2; start++) {
    await device.restart();
    // "P" has become "Plan" through its own session, and "Q" is unchanged. The second start must
    // not add any of them again.
    await poll(device.notes).toEqual(['A one', 'Plan', 'Q', 'R first']);
  }
});

test.each(['in the journal', 'in a note of its own'])(
  'a refused file follows its text when the note is deleted for good: %s',
  async (place) => {
    const { note, hash, media, files, library, makeRoom, ...device } = await refusedFile();
    if (place === 'in the journal') {
      // Here the text with the file was only typed. The journal has to bring back both the words
      // and the file after the note is gone.
      await device.keep('s', { h: md5(text('one')), b: text('one'), c: added(text('one'), 1, 2, media) });
      for (const name of ['noteDelete', 'noteExpunge']) await device.run(name, { note });
      // At the next start, there is no room for the text either.
      running.service.accounts.update(device.userID, { limits: { resourceSizeMax: 5, noteSizeMax: 50 } });
      await until('the device knows of it', async () => {
        await device.sync();
        return device.limits().noteSizeMax === 50;
      });
      await device.restart();
    } else {
      // Here the note vanishes at the service, and the device learns of it when it sends the text,
      // which then goes into a new note.
      library.expungeNotes([note]);
      await device.write(note, text('one', media));
      await poll(device.texts).toEqual([text('one', media)]);
    }
    await makeRoom();
    await device.restart();
    await poll(files).toMatchObject([{ hash, active: true }]);
    // The file has to be in the note whose text shows it. A file attached to another note would
    // satisfy the check before.
    await poll(() => library.note(files()[0]!.noteGuid).content).toContain(hash);
    expect([...library.table('note').keys()]).toHaveLength(1);
  },
);

test('what was written on a refused text takes its place when it is saved', async () => {
  const { long, ...device } = await refused();
  // The note's editor is still open.
  const order = [[0, 9], 2, [long.length - 10, long.length]];
  await device.keep('s', { h: md5(long), b: long, c: { ...added(long, 1, 2, 'short'), order } });
  await device.write(device.note, text('short'));
  await device.drop('s', 2, text('short'));
  // The refused text was the base of what has been saved, so it must not be offered to the next
  // editor.
  expect(await device.take('s2')).toEqual(nothing);
});

// The delays let the second text meet the refusal of the first at different moments: before it
// arrives, while it is dealt with, or afterwards.
test.each([0, 2, 4, 8, 16])(
  'a text that follows a refused one %i ms later takes its place',
  async (delay) => {
    const { long, note, write, ...device } = await setUpFull();
    await write(note, long, md5(text('one')));
    await new Promise((done) => setTimeout(done, delay));
    const order = [[0, 9], 2, [long.length - 10, long.length]];
    await device.keep('s', { h: md5(long), b: long, c: { ...added(long, 1, 2, 'short'), order } });
    // Names the long text as its base, although the service has refused that one or is about to.
    await write(note, text('short'), md5(long));
    await device.drop('s', 2, text('short'));
    await poll(() => device.library.note(note).content).toBe(text('short'));
    expect(await device.take('s2')).toEqual(nothing);
  },
);

test('what was written on a refused text takes its place at the next start', async () => {
  const { long, makeRoom, ...device } = await refused();
  await device.keep('s', { h: md5(long), b: long, c: added(long, 1, 2, 'end') });
  await makeRoom();
  await device.restart();
  // The session's line stands on the refused text, so both arrive together as one text and not as
  // two notes.
  await poll(device.texts).toEqual([long.replace('</qd-note>', '<div>end</div></qd-note>')]);
  expect(await device.take('s2')).toEqual(nothing);
});

test('the copy of a note without a title has none either', async () => {
  const { read, sync, library, note, ...device } = await setUp();
  await sync();
  library.updateNote({ guid: note, title: 'Untitled', attributes: { noteTitleQuality: 0 } });
  await sync();
  device.setOnline(false);
  // Replaces the same line as the text written next, so the two can't be joined and saving makes a
  // copy.
  await device.keep('s', { c: rewritten });
  await device.write(note, text('another'));
  await device.save('s');
  // Both the note and its copy count as untitled. A copy that took the words "Untitled" for a real
  // title would fail here.
  expect(await read('NoteList { list { label isUntitled } }')).toEqual({
    list: Array(2).fill({ label: 'Untitled', isUntitled: true }),
  });
});

// The first two rows add a line, which can be joined with the other text. The last one changes the
// line that was also changed elsewhere, which can't.
test.each([
  ['joined', false, added(below, 1, 2, 'two'), [text('elsewhere', 'two')]],
  ['joined', true, added(below, 1, 2, 'two'), [text('elsewhere', 'two')]],
  [
    'kept beside it if both have changed the same line',
    true,
    rewritten,
    [text('elsewhere'), text('one, here')],
  ],
])(
  'what was typed is %s when another text has come from elsewhere, known here: %s',
  async (_, isKnown, typed, texts) => {
    const device = await setUp();
    const { keep, sync, library, note } = device;
    await sync();
    await keep('s', { c: typed });
    library.updateNote({ guid: note, content: text('elsewhere') });
    // If the device knows the other text already, it can join the two at the start. If not, the
    // difference only shows when it talks to the service.
    if (isKnown) await sync();
    for (let start = 0; start < 2; start++) {
      await device.restart();
      await poll(device.texts).toEqual(texts);
      await sync();
    }
    // In the last row, the note itself has the typed words, and the text from elsewhere is in the
    // copy.
    expect(library.note(note).content).toBe(texts.at(-1));
  },
);

test('what is said in the editor of another account stays out of this one', async () => {
  const device = await setUp();
  // The owner is another account than the one signed in, as with an editor that is still open
  // after a change of accounts.
  const other = { o: device.userID + 1 };
  await expect(device.keep('s', { ...newNote, ...other, c: added(text(), 1, 2, 'a') })).rejects.toThrow(
    'account',
  );
  const create = 'mutation ($o: Float) { noteCreate(noteContent: "secret", owner: $o) { result } }';
  await expect(device.ask(create, other)).rejects.toThrow('account');
  await device.restart();
  // The rejected words must not have reached the journal either, or this restart would bring them
  // back.
  expect(await device.notes()).toEqual(['A one']);
});

test('what is typed while the journal is being saved is saved too', async () => {
  const device = await setUp();
  const { keep, save, notes } = device;
  let below = text('one');
  await keep('s', { c: added(below, 0, 1, '1') });
  const saves: Promise<unknown>[] = [];
  for (let n = 2; n < 30; n++) {
    // Deliberately not awaited, so that the next change is kept while this save is still running.
    saves.push(save('s'));
    below = below.replace('</qd-note>', `<div>${n - 1}</div></qd-note>`);
    // Brings its base text along: the lines up to `n - 1`, with the line `n` added. With `n` at 2,
    // the base has "one" and "1", and "2" is new.
    await keep('s', { h: md5(below), b: below, c: added(below, n - 1, n, String(n)) });
  }
  await Promise.all(saves);
  await save('s');
  expect(await notes()).toEqual([`A one ${Array.from({ length: 29 }, (_, i) => i + 1).join(' ')}`]);
});

/** A change that makes these words the second line. */
const secondLine = (revision: number, words: string) => ({
  ...added(below, 0, revision, ''),
  blocks: [{ id: 1, position: 1, text: `<div>${words}</div>` }],
  order: [[0, below.length - 10], 1, [below.length - 10, below.length]],
});
test('a line that is written on while the journal is being saved stays one line of one note', async () => {
  const device = await setUp();
  await device.keep('s', { c: secondLine(1, 'x') });
  for (let revision = 2; revision < 20; revision++) {
    const saved = device.save('s');
    // Lets a few more turns of the microtask queue pass in each round, so the next change reaches
    // the running save at another step each time.
    for (let turns = revision; turns > 0; turns--) await null;
    await device.keep('s', { b: below, c: secondLine(revision, 'x'.repeat(revision)) });
    await saved;
  }
  await device.restart();
  // Each revision rewrote the same block, so there is one line with the 19 letters of the last
  // one. A change taken for new would have added a line or a note.
  await poll(device.notes).toEqual([`A one ${'x'.repeat(19)}`]);
});

test('what is typed at the moment when the journal has been saved is still to come', async () => {
  const device = await setUp();
  await device.keep('s', { c: secondLine(1, 'two') });
  const { pending } = device.assembled.accounts.current!.store;
  const { save } = pending;
  let typing: Promise<boolean> | undefined;
  // Replaced for this test only, to type exactly when the save hands over its change. `??=` keeps
  // it to one time, even if more changes are saved.
  pending.save = (...change) => {
    typing ??= device.keep('s', { c: secondLine(2, 'two, three') });
    return save.apply(pending, change);
  };
  await device.save('s');
  // The change is accepted although the session is being saved at that moment.
  expect(await typing).toBe(true);
  await device.restart();
  // The second text replaces the line that was saved, since both belong to block 1. Clearing the
  // whole session after the save would have lost it.
  await poll(device.notes).toEqual(['A one two, three']);
});
