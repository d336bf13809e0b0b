/*
 * Tests how pastes, files and early letters from the app get into a note in which the user is
 * writing. Each test opens a `TestPage` in the shared `page`, which is closed afterwards, and
 * brings additions under a name that must come back in `additionsTaken`. Open words are imitated
 * with `compose`. The tests check that an addition is reported along with its text, that it waits
 * for an open word at its place, and that new content is turned away meanwhile.
 */
import { afterEach, expect, test } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import type { PageFunctionName, PageFunctions } from './protocol';
import { TestPage } from './testPage';

let page: TestPage;
afterEach(() => page.close());

const compose = (text: string) => {
  // Goes through the browser's devtools protocol, since ordinary key presses open no composition.
  // A further call replaces the open word, and an empty text ends it.
  const devtools = cdp() as unknown as { send(method: string, params: object): Promise<void> };
  return devtools.send('Input.imeSetComposition', { text, selectionStart: 1, selectionEnd: 1 });
};
const words = [{ type: 'text/plain', value: 'Red' } as const];
/**
 * The reference stays the same from `loading` to `loaded`; by it an update finds the picture that
 * was inserted before.
 */
const photo = { mime: 'image/png', reference: 'r' };
const taken = () => page.infos('additionsTaken').flat();
/** The messages that contain one of these words, by the names of their fields. */
const messagesOf = (...told: string[]) =>
  page.together.flatMap((notifications) => {
    const reports = notifications.filter(({ name }) => /^(blocks|title)Changed$/.test(name));
    // Only reports of changed text are searched, but all names in the message are returned. A
    // message that holds both words gives one entry; words spread over two messages give two.
    const isIn = told.some((word) => JSON.stringify(reports).includes(word));
    return isIn ? [notifications.map(({ name }) => name).join(' ')] : [];
  });

const loaded = { ...photo, hash: 'c0ffee', state: 'loaded' } as const;
test.each<
  {
    /**
     * Looking up the mapped type by all names gives a union of rows, so the compiler checks `args`
     * against the very function named in the same row.
     */
    [F in PageFunctionName]: [
      what: string,
      place: 'title' | 'notebody',
      reports: string,
      fn: F,
      args: Parameters<PageFunctions[F]>,
    ];
  }[PageFunctionName]
>([
  ['pasted words', 'notebody', 'blocksChanged', 'performPaste', [words, [], 'place']],
  ['words and a picture', 'notebody', 'blocksChanged', 'performPaste', [words, [loaded], 'place']],
  [
    'words for the title, and a picture for the text',
    'title',
    'titleChanged blocksChanged',
    'performPaste',
    [words, [loaded], 'place'],
  ],
  ['a picture', 'notebody', 'blocksChanged', 'execCommand', ['resources', [{ ...loaded, action: 'update' }]]],
])('%s are told in one message, with their name', async (_, place, reports, fn, args) => {
  page = await TestPage.edit('<div>a</div>');
  await page.call('execCommand', 'resources', [{ ...photo, state: 'loading', action: 'insert' }]);
  await page.call('focus', place);
  // The pastes go to this bookmark. The focus then moves to the text, so the title row shows that
  // the words follow the bookmark and not the caret.
  await page.call('bookmarkSelection', 'place');
  await page.call('focus', 'notebody');
  // Not reported yet when the command comes.
  await userEvent.keyboard('b');
  await page.bring('a', fn, ...(args as never));
  const isTold = messagesOf('Red', 'c0ffee');
  // One inner list means one message. For the title row it is additionsTaken, blocksChanged and
  // titleChanged; sorting makes their order irrelevant.
  expect(isTold.map((names) => names.split(' ').sort())).toEqual([
    [...reports.split(' '), 'additionsTaken'].sort(),
  ]);
  // Another change must not name the addition a second time.
  await userEvent.keyboard('c');
  await page.call('cleanup');
  expect(taken()).toEqual(['a']);
});

test('what changes nothing is named too, what a note refuses is not', async () => {
  page = await TestPage.edit('<div>a</div>');
  // The note has no picture with this reference, so the update finds nothing to change.
  const items = [{ ...photo, hash: 'c0ffee', action: 'update' } as const];
  await page.bring('deleted', 'execCommand', 'resources', items);
  await page.call('setEditableContent', false);
  await expect(page.bring('refused', 'performPaste', words, [], 'place')).rejects.toThrow();
  expect(taken()).toEqual(['deleted']);
});

test('while something waits for the end of a word, no other text comes', async () => {
  page = await TestPage.edit('<div>a</div>');
  await userEvent.keyboard('{End}');
  await page.call('bookmarkSelection', 'place');
  await compose('b');
  // Not awaited, since it is answered only after the word has ended. The bookmark is in the line
  // of the open word, so the paste is held; the picture names no place and waits only because the
  // paste is ahead of it.
  const paste = page.bring('a', 'performPaste', words, [], 'place');
  // In another order the note would be another one.
  const next = page.bring('b', 'execCommand', 'resources', [{ ...photo, hash: 'c0ffee', action: 'insert' }]);
  // This refusal is also what makes the page send `wordEnded` later.
  expect(await page.call('setContent', '<qd-note><div>new</div></qd-note>', 'qdml')).toBe(false);
  expect(taken()).toEqual([]);
  expect(page.infos('wordEnded')).toHaveLength(0);
  await compose('');
  await Promise.all([paste, next]);
  expect(taken()).toEqual(['a', 'b']);
  // The app may ask again.
  await page.next('wordEnded');
});

test('a file that is still being taken in keeps its place: no other text comes before it', async () => {
  page = await TestPage.edit('<div>a</div>');
  const news = ['<qd-note><div>new</div></qd-note>', 'qdml'] as const;
  await page.call('execCommand', 'resources', [{ ...photo, state: 'loading', action: 'insert' }]);
  // The loading picture has no hash yet, and the new content would drop it. Once the update brings
  // the hash, the same call succeeds.
  expect(await page.call('setContent', ...news)).toBe(false);
  await page.bring('a', 'execCommand', 'resources', [
    { ...photo, hash: 'c0ffee', state: 'loaded', action: 'update' },
  ]);
  expect(await page.body()).toContain('c0ffee');
  expect(await page.call('setContent', ...news)).toBe(true);
});

test('letters from before the page was there come in front of an open word only once it has ended', async () => {
  page = await TestPage.edit('', { note: { newNote: true } });
  await compose('b');
  // Early letters belong where the focus first was, here the line of the open word, so they are
  // held while it grows from "b" to "bd".
  const early = page.bring('a', 'insertFirst', 'c');
  await compose('bd');
  expect(await page.body()).not.toContain('c');
  // Leaving the field ends the word, which lets the "c" in.
  await page.call('blur');
  await early;
  expect(await page.body()).toBe('<div>cbd</div>');
});
