import { placesOfWords } from '../../../core/words';

export interface Chunk {
  start: number;
  end: number;
  highlight: boolean;
}

const literal = (word: string) => word.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');

/** For each character of the sanitized text, its position in the text that is shown; and one more for the end. */
function placesOf(text: string, sanitize: (text: string) => string): number[] {
  const places: number[] = [];
  let at = 0;
  for (const character of text) {
    for (const _ of Array(sanitize(character).length)) places.push(at);
    at += character.length;
  }
  return [...places, at];
}

/** Every place where one of the words stands. */
export function findChunks(
  text: string,
  searchWords: readonly string[],
  sanitize?: (text: string) => string,
): Chunk[] {
  const searched = sanitize ? sanitize(text) : text;
  // If sanitizing changed the length, positions have to be mapped character by character.
  const places = sanitize && searched.length !== text.length ? placesOf(text, sanitize) : undefined;
  const placeOf = (at: number) => places?.[at] ?? at;
  const found = searchWords
    .filter((word) => word !== '')
    .flatMap((word) => {
      const wanted = sanitize ? sanitize(word) : word;
      return wanted === '' ? [] : [...searched.matchAll(new RegExp(literal(wanted), 'gi'))];
    })
    .map((match) => ({ start: placeOf(match.index), end: placeOf(match.index + match[0].length) }));
  return cover(text, found);
}

/** Every place where a search has found one of its words. */
export const findWords = (text: string, searchWords: readonly string[]): Chunk[] =>
  cover(text, placesOfWords(text, searchWords));

/** The whole text in order; overlapping and touching finds become one highlighted chunk. */
function cover(text: string, found: { start: number; end: number }[]): Chunk[] {
  const chunks: Chunk[] = [];
  let at = 0;
  for (const { start, end } of found.sort((a, b) => a.start - b.start)) {
    const last = chunks.at(-1);
    if (last?.highlight && start <= last.end) last.end = Math.max(last.end, end);
    else {
      if (start > at) chunks.push({ start: at, end: start, highlight: false });
      chunks.push({ start, end, highlight: true });
    }
    at = chunks.at(-1)!.end;
  }
  if (at < text.length) chunks.push({ start: at, end: text.length, highlight: false });
  return chunks;
}

const open = '<b>';
const close = '</b>';

/** The words between b tags, the first and last with their tag. A tag that never closes marks nothing. */
function taggedWords(text: string): string[] {
  const words: string[] = [];
  let at = 0;
  for (;;) {
    const start = text.indexOf(open, at);
    if (start < 0) return words;
    const end = text.indexOf(close, start);
    if (end < 0) return words;
    words.push(...text.slice(start, end + close.length).split(' '));
    at = end + 1;
  }
}

/** Only whole words: if the marked title is "a", not every "a" in the text should be highlighted. */
const edge = '(?<!\\p{L}(?=\\p{L}))';

/** The words between b tags, wherever they occur. The chunks still contain the tags. */
export function findTagged(text: string): Chunk[] {
  const found = taggedWords(text)
    .filter((word) => word !== '')
    .flatMap((word) => [...text.matchAll(new RegExp(edge + literal(word) + edge, 'giu'))])
    .map((match) => ({ start: match.index, end: match.index + match[0].length }));
  return cover(text, found);
}

/** Matches that touch are one chunk, with several pairs of tags. */
export const withoutTags = (chunk: string) => chunk.replaceAll(open, '').replaceAll(close, '');
