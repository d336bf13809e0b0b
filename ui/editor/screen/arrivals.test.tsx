/*
 * Checks that pasted content reaches the note whole and once, even if the user leaves, the note
 * changes or the app is killed meanwhile. `writeAndCopy` writes an `a` and fills the clipboard;
 * `pasteInWord` then pastes while an input method is in the middle of a word, which makes the page
 * wait before it inserts anything. The tests bring about an end in this gap and look at the note's
 * content and at the records in `dataLayer.additions`.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { PermissionError, StorageError } from '../../../core/errors';
import { md5 } from '../../../core/md5';
import type { PasteboardContent } from '../../../host/types';
import { type Addition, withAddition } from '../../../protocol/additions';
import { applyBlockChanges, type BlockChanges } from '../../../qdml';
import { connector } from '../../data/client';
import { lastCall } from '../../data/lastCall';
import { host } from '../../kit';
import { wait } from '../../kit/testScreen';
import { deafen, edit, tidyUp } from './testEditor';

afterEach(tidyUp);

const recorded = {
  Attachment: () => ({
    id: 'a',
    mime: 'image/png',
    filename: 'cat.png',
    applicationDataKeys: [],
    data: { url: 'qd-cache://a', hash: 'c0ffee', size: 7 },
  }),
};

/**
 * The markup refers to the picture by its hash, and `catFile` supplies the resource with that
 * hash. Paths and resources belong together by their position.
 */
const cat = '<qd-media hash="c0ffee"></qd-media>';
const catFile = { resources: [{ hash: 'c0ffee', mime: 'image/png' }], paths: ['cat'] };
const pasteKeys = '{Control>}v{/Control}';
/** Without it there would be nothing to paste; what comes of that is up to the test. */
async function writeAndCopy(plain = ''): Promise<void> {
  const copyPicture = (event: ClipboardEvent) => {
    event.clipboardData!.setData('text/html', '<img src="data:image/png;base64,a">');
    event.clipboardData!.setData('text/plain', plain);
    // Without this the browser would copy its own selection, and the data set above would be
    // ignored.
    event.preventDefault();
  };
  addEventListener('copy', copyPicture, { once: true });
  await userEvent.keyboard('a');
  expect(document.execCommand('copy')).toBe(true);
}
/**
 * Goes through the browser's debugging protocol, because the usual keyboard functions can't leave
 * a word unfinished as an input method does.
 */
const type = (method: string, params: object) =>
  (cdp() as unknown as { send(method: string, params: object): Promise<void> }).send(
    `Input.${method}`,
    params,
  );
const endWord = () => type('insertText', { text: 'b' });
/** Pastes what comes only once the keyboard has begun a word, for whose end the page waits. */
async function pasteInWord(content: PasteboardContent): Promise<void> {
  let finishReading = (_: PasteboardContent) => {};
  host().editorHelper.pasteboardContent = () =>
    new Promise((resolve) => {
      // Keeps the promise open, so the test decides when the clipboard has been read. The paste
      // begins first, then the word, and only then does the content arrive.
      finishReading = resolve;
    });
  await userEvent.keyboard(pasteKeys);
  // Shows that the page has received the paste. Beginning the word earlier could let it overtake
  // the paste.
  await expect.element(page.getByRole('button', { name: 'Done' })).toBeDisabled();
  await type('imeSetComposition', { text: 'b', selectionStart: 1, selectionEnd: 1 });
  finishReading(content);
}

test.each([
  ['a page', `<p><b>Cat</b></p>${cat}<p>Mouse</p>`, 1, /a<b>Cat<.*<qd-media [^>]*hash="c0ffee".*Mouse/],
  ['a picture', undefined, 1, /a.*<qd-media [^>]*hash="c0ffee"/],
  ['the same picture again', undefined, 2, /a(.*<qd-media [^>]*hash="c0ffee"){2}/],
])(
  'who leaves right after pasting %s has it whole, without waiting for a word’s end',
  async (_, html, times, expected) => {
    vi.spyOn(connector, 'uploadFile').mockResolvedValue({ uploadedNodeID: 'a' });
    const { isReady, getByRole, note, redraw } = await edit(recorded);
    await isReady();
    await writeAndCopy();
    const done = getByRole('button', { name: 'Done' });
    // The first copy has to be in the note completely before the same picture is pasted again. The
    // second must then not be taken for a repetition of the first.
    if (times > 1) {
      host().editorHelper.pasteboardContent = async () => catFile;
      await userEvent.keyboard(pasteKeys);
      await expect.poll(() => note.content).toContain('hash="c0ffee"');
      await expect.element(done).toBeEnabled();
    }
    await pasteInWord({ ...(html && { html }), ...catFile });
    // Long before the note is let go of in any case.
    await expect.element(done, { timeout: 10_000 }).toBeEnabled();
    await lastCall();
    await redraw(null);
    await expect.poll(() => note.content).toMatch(expected);
  },
);

// The first picture's upload is held up until the second one is waiting for the end of the word.
// The second must not block the first, nor keep the user in the note.
test('a page whose picture has come can be left though another picture waits for a word’s end', async () => {
  let finishUpload = () => {};
  const first = new Promise<{ uploadedNodeID: string }>((resolve) => {
    finishUpload = () => resolve({ uploadedNodeID: 'a' });
  });
  vi.spyOn(connector, 'uploadFile').mockReturnValueOnce(first).mockResolvedValue({ uploadedNodeID: 'a' });
  const { isReady, getByRole, note, redraw } = await edit(recorded);
  await isReady();
  await writeAndCopy();
  host().editorHelper.pasteboardContent = async () => ({ html: `<p>Cat</p>${cat}`, ...catFile });
  await userEvent.keyboard(pasteKeys);
  await expect.poll(() => note.content).toContain('Cat');
  await pasteInWord({ resources: [{ hash: 'beef', mime: 'image/png' }], paths: ['dog'] });
  await wait(500);
  finishUpload();
  await expect.element(getByRole('button', { name: 'Done' }), { timeout: 10_000 }).toBeEnabled();
  await lastCall();
  await redraw(null);
  // Both pictures are found under one hash, since the data layer gives the same answer for each
  // upload. The `beef` of the clipboard isn't looked for.
  await expect.poll(() => note.content).toMatch(/Cat(.*<qd-media [^>]*hash="c0ffee"){2}/);
});

test('who ends the writing while a pasted page waits for a word’s end has it in its place', async () => {
  vi.spyOn(connector, 'uploadFile').mockResolvedValue({ uploadedNodeID: 'a' });
  const { isReady, getByRole, note } = await edit(recorded);
  await isReady();
  await writeAndCopy();
  await pasteInWord({ html: `<p>Cat</p>${cat}`, ...catFile });
  await getByRole('button', { name: 'Done' }).click({ timeout: 10_000 });
  // The pasted page follows the `a`, where the cursor was when it was pasted, and the unfinished
  // `b` comes after it.
  await expect.poll(() => note.content).toMatch(/aCat<.*<qd-media [^>]*hash="c0ffee".*b</);
});

/** What is on the disk after an answer of the data layer. */
interface Disk {
  text: string;
  records: Addition[];
}
/** What the next start makes of it, if the app is killed now: how often the note has the words, and the picture. */
function afterRestart({ text, records }: Disk): string {
  const taken = { id: 'a', hash: 'c0ffee', mime: 'image/png' };
  // Adds every record that is still on the disk to the saved text, as if all its files had been
  // uploaded. Words that are both in the text and in a record are counted twice, and words in
  // neither are missing.
  const whole = records.reduce(
    (content, addition) =>
      withAddition(
        content,
        addition,
        (addition.files ?? []).map(() => taken),
      ),
    text,
  );
  // Gives the two counts as one string. A text with `Mouse` and a record with the picture make `1
  // 1`; if the record had the word as well, it would be `2 1`.
  return `${whole.split('Mouse').length - 1} ${whole.split('c0ffee').length - 1}`;
}

test.each<
  [fate: string, happens: (open: Awaited<ReturnType<typeof edit>>) => Promise<unknown>, end?: string]
>([
  ['stays', endWord],
  [
    'is left',
    async ({ getByRole, redraw }) => {
      await getByRole('button', { name: 'Done' }).click();
      await redraw(null);
    },
  ],
  ['is taken away', ({ redraw }) => redraw(null)],
  [
    'hangs',
    async ({ redraw }) => {
      deafen();
      await redraw(null);
    },
  ],
  [
    'may only be read',
    async ({ note, dataLayer }) => {
      note.inTrash = true;
      await dataLayer.push();
    },
  ],
  [
    'is deleted',
    async ({ note, dataLayer, redraw }) => {
      note.isDeleted = true;
      await dataLayer.push();
      await wait(100);
      note.isDeleted = false;
      await redraw(null);
    },
  ],
  [
    'is changed back',
    async ({ getByRole, note }) => {
      await endWord();
      await expect.poll(() => note.content).toContain('c0ffee');
      // One step back may not undo the whole paste. The pause lets each step be saved, since the
      // loop looks at the saved content and not at the page.
      while (note.content.includes('Mouse')) {
        await getByRole('button', { name: 'Undo' }).click();
        await wait(1200);
      }
    },
    '0 0',
  ],
])(
  'a page that is pasted in the middle of a word is there once, whenever the app is killed, if the note %s',
  async (_, happens, end = '1 1') => {
    vi.spyOn(connector, 'uploadFile').mockResolvedValue({ uploadedNodeID: 'a' });
    const moments: Disk[] = [];
    const changes: BlockChanges[] = [];
    const before = '<qd-note></qd-note>';
    /** Of the last session, until it is in the note. */
    let isInJournal = false;
    const open = await edit({
      ...recorded,
      noteKeepDraft(given) {
        // `push` returns the new length, which is above zero, so the flag becomes true with the
        // first changes that are kept.
        if (given.changes) isInJournal = changes.push(given.changes as BlockChanges) > 0;
        return { isKept: true };
      },
      noteSaveDraft() {
        // The list isn't emptied, so it has all changes since the beginning and is applied to the
        // empty note each time, not to the last content.
        if (isInJournal) open.note.content = applyBlockChanges(before, changes);
        isInJournal = false;
        return { success: true };
      },
      noteSetContent({ noteContent, note }) {
        // What the data layer brings in by itself gets a note of its own then.
        if (!note && open.note.inTrash) throw new PermissionError('cannot edit note content');
        open.note.content = String(noteContent);
        return { result: md5(open.note.content) };
      },
    });
    // Takes a picture of the disk after each answer, as a kill at that moment would leave it.
    // Changes that are only in the journal count as text, because the next start would apply them.
    open.dataLayer.onAnswer = () =>
      moments.push({
        text: isInJournal ? applyBlockChanges(before, changes) : open.note.content,
        records: [...open.dataLayer.additions.values()],
      });
    const { isReady, dataLayer } = open;
    await isReady();
    await writeAndCopy();
    await pasteInWord({ plain: 'Mouse', html: `<p>Mouse</p>${cat}`, ...catFile });
    await expect.poll(() => dataLayer.additions.size).toBe(2);
    // Earlier moments don't count: until both records exist, part of the paste isn't on the disk
    // yet.
    const isWhole = moments.length;
    await happens(open);
    await expect.poll(() => dataLayer.additions.size).toBe(0);
    await wait(300);
    const made = moments.slice(isWhole).map(afterRestart);
    expect(made.at(-1)).toBe(end);
    // At no moment may anything be missing or double. When the paste is undone, the counts have to
    // change on the way, so only the last moment is checked there.
    if (end === '1 1') expect(new Set(made)).toEqual(new Set([end]));
  },
);

test.each<[what: string, content: () => Promise<PasteboardContent>, expected: RegExp]>([
  [
    'a page',
    async () => ({ plain: 'Mouse', html: `<p>Mouse</p>${cat}`, ...catFile }),
    /^<qd-note><div>a<\/div><div>Mouse<\/div><qd-media [^>]*hash="c0ffee" \/><\/qd-note>$/,
  ],
  [
    'what can’t be read',
    () => Promise.reject(new Error('The clipboard is empty')),
    /^<qd-note><div>a<\/div><div>Mouse<\/div><\/qd-note>$/,
  ],
  // The words name the file.
  [
    'a picture alone',
    async () => ({ plain: '', ...catFile }),
    /^<qd-note><div>a<\/div><qd-media [^>]*hash="c0ffee" \/><\/qd-note>$/,
  ],
])('who leaves while the clipboard is read finds %s at the end of the note', async (_, content, expected) => {
  vi.spyOn(connector, 'uploadFile').mockResolvedValue({ uploadedNodeID: 'a' });
  const { isReady, redraw, note, dataLayer } = await edit(recorded);
  await isReady();
  // Puts the words into the paste event itself, apart from what the host reads later. They are
  // what remains if that reading fails, as in the second row.
  await writeAndCopy('Mouse');
  let finishReading = () => {};
  host().editorHelper.pasteboardContent = () =>
    new Promise((resolve) => {
      finishReading = () => resolve(content());
    });
  await userEvent.keyboard(pasteKeys);
  // The words are on the disk before that.
  await expect
    .poll(() => [...dataLayer.additions.values()].map(({ markup }) => markup))
    .toEqual(['<div>Mouse</div>']);
  await redraw(null);
  finishReading();
  await expect.poll(() => note.content).toMatch(expected);
  await expect.poll(() => dataLayer.additions.size).toBe(0);
});

// The journal refuses every draft, so the records can't end when a draft is kept. They have to
// last until the whole text is saved, and end then.
test('what the journal has no room for ends with the save that has it', async () => {
  const { isReady, note, dataLayer } = await edit({
    noteKeepDraft() {
      throw new StorageError('full', 'database or disk is full');
    },
  });
  await isReady();
  await writeAndCopy();
  await pasteInWord({ plain: 'Mouse' });
  await endWord();
  await expect.poll(() => dataLayer.additions.size).toBe(0);
  expect(note.content.split('Mouse')).toHaveLength(2);
  // The save of the open editor has brought in the words. Finishing the addition in the data layer
  // as well would add them again.
  expect(dataLayer.asked).not.toContain('additionFinish');
});
