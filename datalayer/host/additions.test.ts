/*
 * Tests that words and files handed over for a note, called additions, get there once, though the
 * app is killed, the disk fails or the note is deleted, and when leftovers are cleared away.
 * `setUp` gives a test a device with one note, and the test keeps an addition there under an id.
 * The addition then goes in through `finish`, through `takeIn`, or with a save that names its id.
 * `restart` closes the app and opens it again on the same host, so only what was stored survives.
 * Results are compared as the one-line summaries that `notes` makes.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { md5 } from '../../core/md5';
import { type TestService, testService } from '../../noteservice/testClient';
import type { Addition, AdditionResult } from '../../protocol/additions';
import type { BlockChanges } from '../../qdml';
import { person } from './testClient';

let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());
// The tests share one service, so a refusal set by one test would otherwise hit the next.
afterEach(() => running.service.switches.clear());

const text = (...blocks: string[]) => `<qd-note>${blocks.join('')}</qd-note>`;
const words = '<div>Met Ann</div>';

/** The text of the note that each device begins with. */
const before = text('<div>one</div>');
/**
 * Makes the change that an editor would send for one block added at the end of `before`. It fits
 * that base text only, since its length and ranges are computed from it.
 */
function writtenBelow(block: string): BlockChanges {
  const end = before.length - '</qd-note>'.length;
  // Pairs are ranges of the base text, and a bare number is the id of a new block. `before` has 33
  // characters and its closing tag 10, so this is [[0, 23], 1, [23, 33]]: the old text, the block,
  // the closing tag.
  const order: BlockChanges['order'] = [[0, end], 1, [end, before.length]];
  const blocks = [{ id: 1, position: 1, text: block }];
  return { base: 1, baseLength: before.length, revision: 2, blocks, removed: [], order };
}

/** A device with the note "A" that says "one". */
async function setUp() {
  const { id: userID, library, device } = person(running);
  const phone = await device();
  const { assembled, host, read, run } = phone;
  const note = await run(`noteCreate(label: "A", noteContent: "${before}")`);
  return {
    ...{ ...phone, userID, note, library },
    keep: (id: string, addition: Addition) =>
      run<{ isDone: boolean }>('additionKeep { isDone }', { id, addition }),
    finish: (id: string) => run<AdditionResult>('additionFinish { note attachments refused limit }', { id }),
    takeIn: () => run<{ waiting: number }>('additionsTakeIn { waiting }'),
    refused: () => read<{ files: { filename: string }[] }[]>('RefusedFiles { id files }'),
    // The content of the file is its own name, so a test can work out the hash that it will have
    // in a note.
    async file(name: string) {
      const path = `cache/picked/${name}`;
      await host.files.write(path, name);
      return { path, mime: 'text/plain', filename: name };
    },
    /** The app is killed and starts again. */
    async restart(meanwhile?: () => Promise<unknown>) {
      // Closing may fail while the disk is made to fail, and a killed app wouldn't close properly
      // either. `meanwhile` runs between the two lives of the app, when its files aren't open.
      await assembled.close().catch(() => {});
      await meanwhile?.();
      host.sql.isFailing = () => false;
      await phone.restart();
    },
    // Sums up each note outside the trash as its label, then the texts and file hashes in the
    // order of the content, then the attachments in brackets, as in "A: one Met Ann [plan]".
    // Sorting makes the result independent of the order of the list.
    async notes() {
      const { list } = await read<{ list: { id: string }[] }>('NotesNotInTrash { list { id } }');
      const notes = await Promise.all(
        list.map(({ id }) =>
          read<{ label: string; content: { content: string }; attachments: { filename: string }[] }>(
            `Note(id: "${id}") { label content { content } attachments { filename } }`,
          ),
        ),
      );
      return notes
        .map(({ label, content, attachments }) =>
          [
            `${label}:`,
            ...(content.content.match(/(?<=<div>)[^<]+|(?<= hash=")\w+/g) ?? []),
            ...attachments.map(({ filename }) => `[${filename}]`),
          ].join(' '),
        )
        .sort();
    },
  };
}
type Device = Awaited<ReturnType<typeof setUp>>;

/**
 * Matches the content that `file('plan')` writes.
 */
const plan = md5('plan');
test.each<[string, (device: Device) => Promise<Addition>, string[]]>([
  [
    'words and a file for a note',
    async ({ note, file }) => ({ note, markup: words, files: [await file('plan')] }),
    [`A: one Met Ann ${plan} [plan]`],
  ],
  [
    'a page that is shared for a new note, with its picture in the middle',
    async ({ file }) => ({
      note: { label: 'Clip', untitledNoteLabel: 'Untitled' },
      markup: `${words}<qd-media type="text/plain" hash="p1"/><div>end</div>`,
      files: [{ ...(await file('plan')), placeholder: 'p1' }],
    }),
    ['A: one', `Clip: Met Ann ${plan} end [plan]`],
  ],
])('%s: there once, whenever the app is killed', async (_, make, expected) => {
  // Each round starts with a new device and lets the disk work one step longer than the round
  // before: with 0 the first step fails, with 3 the fourth. So the app is interrupted once at each
  // step.
  for (let writes = 0; ; writes++) {
    const device = await setUp();
    device.host.setOnline(false);
    const addition = await make(device);
    await device.keep('a', addition);
    let left = writes;
    device.host.sql.isFailing = () => left-- <= 0;
    await device.finish('a').catch(() => {});
    // Something left over means that `finish` ended before the disk began to fail, so no step
    // remains to be tried. It is read before the restart, because closing uses the disk too.
    const isOver = left > 0;
    await device.restart();
    await device.takeIn();
    // The system may hand over the same shared thing twice.
    expect(await device.keep('a', addition)).toEqual({ isDone: true });
    // The addition is already in the note, so finishing it once more must change nothing.
    await device.finish('a');
    // The round is on both sides only so that a failed comparison shows which one it was.
    expect([writes, await device.notes()]).toEqual([writes, expected]);
    await device.assembled.close();
    if (isOver) {
      // Guards against a loop that ends at once because the disk was hardly asked, which would
      // prove nothing.
      expect(writes).toBeGreaterThan(3);
      return;
    }
  }
});

// A note in the trash comes back with its old text and the words. One that is deleted for good
// can't, so the words get a new note with the same label, without "one".
test.each<[string, (device: Device) => Promise<unknown>, string[]]>([
  ['in the trash', ({ note, run }) => run(`noteDelete(note: "${note}")`), ['A: one Met Ann']],
  [
    'deleted for good',
    async ({ note, run }) => {
      await run(`noteDelete(note: "${note}")`);
      await run(`noteExpunge(note: "${note}")`);
    },
    ['A: Met Ann'],
  ],
])('what comes into a note that is %s meanwhile isn’t lost', async (_, meanwhile, expected) => {
  const device = await setUp();
  await device.keep('a', { note: device.note, markup: words });
  await meanwhile(device);
  await device.sync();
  await device.finish('a');
  expect(await device.notes()).toEqual(expected);
});

test('what comes for a new note that is made already, and in the trash, brings it back', async () => {
  const { keep, finish, run, notes } = await setUp();
  // Both additions carry the same seed, which is what leads the second one to the note made for
  // the first.
  const note = { label: 'New', untitledNoteLabel: '', noteSeed: 'page' };
  await keep('a', { note, markup: words });
  const { note: made } = await finish('a');
  await run(`noteDelete(note: "${made}")`);
  await keep('b', { note, markup: '<div>and Ben</div>' });
  await finish('b');
  expect(await notes()).toEqual(['A: one', 'New: Met Ann and Ben']);
});

/**
 * Both ways of saving name the hash of the text they start from, and both already contain the
 * words of the addition.
 */
const takenWords = { baseHash: md5(before), changes: writtenBelow(words) };
const takenText = { prevNoteHash: md5(before), noteContent: text('<div>one</div>', words) };
test.each([
  ['the journal', 'noteKeepDraft { isKept }', { session: 's', ...takenWords }],
  ['the note', 'noteSetContent', takenText],
])(
  'words that a page has taken are there once, whenever the app is killed as they go into %s',
  async (_, save, given) => {
    for (let writes = 0; ; writes++) {
      const device = await setUp();
      const { run, note, host, keep } = device;
      host.setOnline(false);
      await keep('a', { note, markup: words });
      let left = writes;
      host.sql.isFailing = () => left-- <= 0;
      // Naming the addition ties it to the save. If the save fails, `takeIn` has to bring the
      // words; if it succeeds, `takeIn` must not add them again.
      await run(save, { note, additions: ['a'], ...given }).catch(() => {});
      const isOver = left > 0;
      await device.restart();
      await device.takeIn();
      expect([writes, await device.notes()]).toEqual([writes, ['A: one Met Ann']]);
      await device.assembled.close();
      if (isOver) return;
    }
  },
);

test('a photo that has to wait for its note can’t be given up by the screen that has handed it over', async () => {
  const device = await setUp();
  const { run, note, host, keep, finish, takeIn, notes, file } = device;
  await keep('photo', { note, files: [await file('plan')] });
  host.sql.isFailing = () => true;
  expect(await finish('photo')).toMatchObject({ note: null });
  host.sql.isFailing = () => false;
  const end = () => run('additionEnd(id: "photo") { success }');
  // The photo is still waiting, so the screen can't end it. Only after `takeIn` has put it into
  // the note does the same call succeed.
  expect(await end()).toEqual({ success: false });
  await takeIn();
  expect(await notes()).toEqual([`A: one ${plan} [plan]`]);
  expect(await end()).toEqual({ success: true });
});

test('what is left for a note comes when it is opened, behind what was typed there', async () => {
  const device = await setUp();
  const { run, note, keep } = device;
  await keep('a', { note, markup: words });
  // This one is for another note. It is neither counted as waiting nor made into a note when only
  // the first note is opened.
  await keep('b', { note: { label: 'B', untitledNoteLabel: '' }, markup: words });
  await device.restart();
  const changes = writtenBelow('<div>two</div>');
  const open = () => run(`additionsTakeIn(note: "${note}") { waiting }`);
  await run('noteKeepDraft { isKept }', { session: 's', note, baseHash: md5(before), changes });
  // The draft isn't saved yet, so the addition waits. Once it is saved, the words go in behind
  // "two".
  expect(await open()).toEqual({ waiting: 1 });
  await device.run('noteSaveDraft(session: "s") { success }');
  expect(await open()).toEqual({ waiting: 0 });
  expect(await device.notes()).toEqual(['A: one two Met Ann']);
});

test('words come at once after a start, before the files that take longer', async () => {
  const device = await setUp();
  const { note, keep, file } = device;
  await keep('a', { note, files: [await file('plan')] });
  await keep('b', { note: { label: 'B', untitledNoteLabel: '' }, markup: words });
  await device.restart();
  // Nobody calls `takeIn` here: the start itself has to do it. The words come first although the
  // file was kept before them.
  await expect.poll(device.notes, { timeout: 3000 }).toEqual(['A: one', 'B: Met Ann']);
  await expect.poll(device.notes).toEqual([`A: one ${plan} [plan]`, 'B: Met Ann']);
});

test('a file that an open page shows doesn’t come twice', async () => {
  const device = await setUp();
  const { run, note, keep, file } = device;
  await keep('file', { note, files: [await file('plan')] });
  const content = text('<div>one</div>', `<qd-media type="text/plain" hash="${plan}"/>`);
  // This save doesn't name the addition, so only the hash in the content can tell that the file is
  // there already.
  await run('noteSetContent', { note, noteContent: content });
  await device.restart();
  await device.takeIn();
  expect(await device.notes()).toEqual([`A: one ${plan}`]);
});

test('letters that were typed before the page of a new note was there stand before those that it had, in one note', async () => {
  const { keep, restart, takeIn, notes, run } = await setUp();
  const empty = text();
  const root = '<qd-note>'.length;
  await keep('a', {
    note: { untitledNoteLabel: 'Untitled', noteContent: empty, noteSeed: 'page' },
    markup: '<div>Red</div><div>milk</div>',
    isFirst: true,
  });
  // The length and order from `writtenBelow` belong to `before`, so they are replaced for an empty
  // note: [[0, 9], 1, [9, 19]] puts the block between the tags.
  const changes: BlockChanges = {
    ...writtenBelow('<div> eggs</div>'),
    baseLength: empty.length,
    order: [[0, root], 1, [root, empty.length]],
  };
  await run('noteKeepDraft { isKept }', {
    session: 'page',
    newNote: { untitledNoteLabel: 'Untitled' },
    baseText: empty,
    changes,
  });
  await restart();
  await takeIn();
  // `notes` puts a space between blocks, and " eggs" begins with one. A single space therefore
  // shows that "milk" and " eggs" were joined in one block.
  expect(await notes()).toEqual(['A: one', expect.stringMatching(/: Red milk eggs$/)]);
});

test('a file that is gone is told of, and keeps nothing else away; a screen gets back what it was making', async () => {
  const device = await setUp();
  const { read, note, keep, file, takeIn, refused, notes } = device;
  const gone = { path: 'cache/picked/gone', mime: 'text/plain', filename: 'gone' };
  await keep('a', { note, files: [gone, await file('plan')] });
  await keep('b', { note, files: [await file('photo')], maker: 'camera' });
  await device.restart();
  await takeIn();
  expect(await notes()).toEqual([`A: one ${plan} [plan]`]);
  expect(await refused()).toMatchObject([{ files: [{ filename: 'gone' }] }]);
  expect(await read('UnfinishedAdditions(maker: "camera") { id }')).toEqual([{ id: 'b' }]);
  // The copy of "plan" is cleared once it is in the note, while "photo" stays for the camera that
  // gets its work back.
  expect(await device.host.files.list('cache/picked')).toEqual(['photo']);
});

test('unfinished work is dropped after months, but not because a clock was wrong for a moment', async () => {
  const { keep, takeIn, restart, read } = await setUp();
  await keep('drawing', { note: '', maker: 'drawing', work: 'a line' });
  await restart();
  const now = Date.now();
  const after = async (days: number) => {
    vi.spyOn(Date, 'now').mockReturnValue(now + days * 24 * 60 * 60 * 1000);
    await takeIn();
    // Only `takeIn` sees the shifted clock.
    vi.restoreAllMocks();
    return (await read<unknown[]>('UnfinishedAdditions(maker: "drawing") { id }')).length;
  };
  // The first look at day 100 drops nothing, and going back to day 0 makes it count for nothing.
  // The drawing goes only when day 108 follows a second look at day 100.
  expect([await after(100), await after(0), await after(100), await after(108)]).toEqual([1, 1, 1, 0]);
});

test('copies that no addition names are cleared after a while, but not because a clock was wrong for a moment', async () => {
  const device = await setUp();
  const { note, keep, file, host } = device;
  await keep('a', { note, files: [await file('photo')], maker: 'camera' });
  await file('given-up');
  const now = Date.now();
  const after = async (days: number) => {
    vi.spyOn(Date, 'now').mockReturnValue(now + days * 24 * 60 * 60 * 1000);
    await device.takeIn();
    vi.restoreAllMocks();
    return host.files.list('cache/picked');
  };
  const both = ['photo', 'given-up'];
  // "photo" outlasts even day 48, because an addition names it.
  expect([await after(40), await after(0), await after(40), await after(48)]).toEqual([
    both,
    both,
    both,
    ['photo'],
  ]);
});

test('what waits for a note comes into it with its file, though the device has to download the note again first', async () => {
  const device = await setUp();
  const { note, host, keep, finish, file, sync, restart, userID } = device;
  const { accounts, switches } = running.service;
  const { limits } = accounts.byID(userID)!;
  // There is room for the file, but not for the words.
  accounts.update(userID, { limits: { ...limits, noteSizeMax: before.length + 'plan'.length } });
  await sync();
  host.setOnline(false);
  await keep('a', { note, markup: words, files: [await file('plan')] });
  expect(await finish('a')).toMatchObject({ note: null });
  accounts.update(userID, { limits });
  // The notebooks come, the notes not yet.
  let chunks = 0;
  // The first chunk passes, since `chunks` is still 0, and later ones are refused.
  switches.chance = (method) => (method === 'getFilteredSyncChunk' && chunks++ ? { status: 503 } : undefined);
  await restart(async () => {
    // Only the files of accounts are damaged. The device's own file, which holds who is signed in,
    // stays whole.
    const names = (await host.sql.list()).filter((name) => name.startsWith('user-'));
    for (const name of names) await host.sql.damage(name, ['node', 'cols']);
  });
  host.setOnline(true);
  // Until the note is here, what is to be sent for it is shown in another one.
  await expect.poll(device.notes).toEqual(['A:']);
  await finish('a');
  // Now the note itself can arrive, and what waited must end up in it, with no second note left
  // over.
  switches.clear();
  host.setOnline(false);
  host.setOnline(true);
  await expect.poll(device.takeIn, { timeout: 10_000 }).toEqual({ waiting: 0 });
  await sync();
  expect(await device.notes()).toEqual([`A: one Met Ann ${plan} [plan]`]);
});
