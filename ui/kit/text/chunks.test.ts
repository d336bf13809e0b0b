/*
 * Checks how texts are cut into chunks by putting highlighted ones in brackets, so that each
 * expected string shows both where the finds lie and that no other letter was lost.
 */
import { expect, test } from 'vitest';
import { type Chunk, findChunks, findTagged, withoutTags } from './chunks';

/** Plain chunks as they are, highlighted ones in brackets. */
const marked = (text: string, chunks: Chunk[]) =>
  chunks
    .map(({ start, end, highlight }) => (highlight ? `[${text.slice(start, end)}]` : text.slice(start, end)))
    .join('');

// In 'abcdef' the finds 0 to 3 and 2 to 5 overlap and become one chunk, 0 to 5.
test.each([
  ['Work at the workshop', ['work'], '[Work] at the [work]shop'],
  ['plain', [], 'plain'],
  ['plain', [''], 'plain'],
  ['1+1 (a.b)', ['1+1', '(a.b'], '[1+1] [(a.b])'],
  ['abcdef', ['abc', 'cde'], '[abcde]f'],
  ['', ['a'], ''],
])('finds the words of %j', (text, words, expected) => {
  expect(marked(text, findChunks(text, words))).toBe(expected);
});

test('finds words where they stand in the shown text, however the searched one was made', () => {
  const plain = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '');
  // Two accents are separate characters and vanish in `plain`, so the last 'cafe' is found at 14
  // but stands at 16.
  const text = 'Cafe\u0301 cre\u0300me \u{1F600} cafe';
  const found = findChunks(text, ['CAFE', 'crème'], plain).filter(({ highlight }) => highlight);
  expect(found.map(({ start, end }) => text.slice(start, end).normalize())).toEqual([
    'Café',
    'crème',
    'cafe',
  ]);
});

test.each([
  ['tap <b>New note</b> now', 'tap [New] [note] now'],
  ['<b>a</b> and <b>z</b>', '[a] and [z]'],
  ['<b>a</b><b>z</b>', '[az]'],
  ['no tags', 'no tags'],
  ['never <b>closed', 'never <b>closed'],
  ['</b> first <b>x</b>', '</b> first [x]'],
  ['Copied “<b>Plan a trip</b>” again', 'Copied “[Plan] [a] [trip]” again'],
  ['Отчёт «<b>Где я был</b>»', 'Отчёт «[Где] [я] [был]»'],
])('marks what b tags enclose in %j', (text, expected) => {
  // Both sides lose their tags, so a tag that never closes only has to leave its text without
  // brackets.
  expect(withoutTags(marked(text, findTagged(text)))).toBe(withoutTags(expected));
});
