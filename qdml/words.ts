/** Joins two versions of one line, word by word. Tags, blanks and signs aren't words: only a word tells what stands where. */
import { textOf } from './textLines';
import { parseQdml, serializeQdml } from './tree';

/** The scripts without blanks between words. */
const SOLID =
  '\\p{scx=Han}\\p{scx=Hiragana}\\p{scx=Katakana}\\p{scx=Thai}\\p{scx=Lao}\\p{scx=Khmer}\\p{scx=Myanmar}';
const [IS_SOLID, EACH_SOLID] = [
  new RegExp(`[${SOLID}]`, 'u'),
  new RegExp(`([${SOLID}])(?=([${SOLID}]?))`, 'gu'),
];
const LONGEST_WORD = 200;
/** From its first letter or digit to its last one before a blank or tag, but not a part of an entity. Long runs take very long. */
const WORD = new RegExp(
  `(?<!&[#\\w]*)([${SOLID}]{1,${LONGEST_WORD}}|[\\p{L}\\p{N}](?:(?:[^\\s<&${SOLID}]|&[#\\w]+;)*[\\p{L}\\p{N}\\p{M}])?)`,
  'u',
);
const TAG = /(<[^>]*>)/;
const TAGS = /<[^>]*>/g;
const BLANK = /&#160;|&nbsp;/g;
let segmenter: Intl.Segmenter | undefined;

/** Its words, with what stands before, between and behind them. */
function partsOf(markup: string): string[] {
  const parts = [''];
  const add = (part: string, isWord: boolean) => {
    if (isWord) parts.push(part, '');
    else parts[parts.length - 1] += part;
  };
  for (const [i, piece] of markup.split(TAG).entries())
    if (i % 2) add(piece, false);
    else
      for (const [k, part] of piece.split(WORD).entries())
        if (k % 2 && IS_SOLID.test(part)) {
          segmenter ??= new Intl.Segmenter(undefined, { granularity: 'word' });
          for (const { segment, isWordLike } of segmenter.segment(part)) add(segment, Boolean(isWordLike));
        } else add(part, k % 2 === 1);
  return parts;
}

/** What tells a line from others: its words, in a table together with their columns. */
export function wordsIn(markup: string, solid = '$1$2 '): string[] {
  const cells = markup.split(/(?=<t[dhr]\b)/);
  let column = 0;
  return cells.flatMap((cell) => {
    column = cell.startsWith('<tr') ? 0 : column + 1;
    const words =
      textOf(cell)
        .toLowerCase()
        .replace(EACH_SOLID, solid)
        .match(/[\p{L}\p{N}\p{M}]+/gu) ?? [];
    return cells.length > 1 ? words.map((word) => `${column} ${word}`) : words;
  });
}

const isSame = (a: string | undefined, b: string | undefined) =>
  a === b || (a !== undefined && b !== undefined && a.replace(/\s/g, ' ') === b.replace(/\s/g, ' '));
/** One of the two has changed it, or both in the same way. */
export const eitherOf = (old: string, mine: string, theirs: string): string | null =>
  isSame(mine, old) ? theirs : isSame(theirs, old) || isSame(mine, theirs) ? mine : null;
const isWhole = (markup: string) => serializeQdml(parseQdml(markup).children) === markup;

/** Tags alone don't end a word. */
const isTorn = (between: string | undefined) => /^(?:<(?!br\b)[^>]*>)+$/.test(between ?? '');
/** The places of words that nobody has touched: all three have them equally often, and in the same order. */
function anchorsOf(texts: readonly string[][]): number[][] {
  const torn = new Set(
    texts.flatMap((parts) =>
      parts.filter(
        (_, i) =>
          i % 2 && ((i > 1 && isTorn(parts[i - 1])) || (i < parts.length - 2 && isTorn(parts[i + 1]))),
      ),
    ),
  );
  const counts = texts.map((parts) => {
    const count = new Map<string, number>();
    for (let i = 1; i < parts.length; i += 2) count.set(parts[i]!, (count.get(parts[i]!) ?? 0) + 1);
    return count;
  });
  const places = texts.map((parts) =>
    parts.flatMap((part, i) =>
      i % 2 && !torn.has(part) && counts.every((count) => count.get(part) === counts[0]!.get(part))
        ? [i]
        : [],
    ),
  );
  const isEqual = (at: number) => new Set(texts.map((parts, k) => parts[places[k]!.at(at)!])).size === 1;
  const { length } = places[0]!;
  let [start, end] = [0, 0];
  while (start < length && isEqual(start)) start++;
  while (end < length - start && isEqual(-1 - end)) end++;
  return places.map((all) => [...all.slice(0, start), ...all.slice(length - end)]);
}

/** Where two versions of a line can be cut to compare them piece by piece: behind unchanged words, and behind the blanks there. */
export function cutsBetween(...texts: readonly [old: string, now: string]): [inOld: number, inNow: number][] {
  const parts = texts.map(partsOf);
  const anchors = anchorsOf(parts);
  const ends = parts.map((all) => {
    let end = 0;
    return all.map((part) => (end += part.length));
  });
  return anchors[0]!.flatMap((inOld, n): [number, number][] => {
    const places = [inOld, anchors[1]![n]!];
    const [a, b] = places.map((at, k) => ends[k]![at]!) as [number, number];
    const [blank, blankNow] = places.map((at, k) => /^\s/.exec(parts[k]![at + 1]!)?.[0]);
    // A typed one may be of another kind, until something stands behind it.
    const hasBlank = blank && blankNow && (blank === blankNow || a + 1 === texts[0].length);
    return hasBlank
      ? [
          [a, b],
          [a + 1, b + 1],
        ]
      : [[a, b]];
  });
}

/** Marks a word. No note can hold it. */
const FINISHED = '\x01';
const countOf = (parts: readonly string[], word: string) => parts.filter((part) => part === word).length;
/**
 * Somebody may have been in the middle of the last word, and has finished or corrected it since. What was written so far counts as
 * unchanged, so that the others' words stand before or behind it.
 */
function finishLast(texts: readonly string[][]): void {
  const old = texts[0]!;
  const last = old.length - 2;
  const word = old[last];
  if (!word || old[last + 1]!.replace(TAGS, '').trim()) return;
  for (const [parts, others] of [
    [texts[1]!, texts[2]!],
    [texts[2]!, texts[1]!],
  ] as const) {
    const at = parts[last - 2] === old[last - 2] ? last : parts.lastIndexOf(old[last - 2]!) + 2;
    const now = parts[at];
    if (!now || now === word) continue;
    let shared = 0;
    while (shared < word.length && word[shared] === now[shared]) shared++;
    const isTypo =
      /^\p{L}+$/u.test(word) && shared > 1 && 2 * shared >= word.length && word.length - shared < 3;
    if (shared < word.length && !isTypo) continue;
    const isOnlyThere = countOf(others, word) === countOf(old, word);
    const there = isOnlyThere
      ? others.lastIndexOf(word)
      : others.findIndex((part, i) => i % 2 && part === word && others[i - 2] === old[last - 2]);
    if (there < 0) continue;
    // Others like it are other words.
    const kept = FINISHED + word.slice(0, shared);
    [old[last], others[there], parts[at]] = [kept, kept, kept];
    parts[at + 1] = now.slice(shared) + parts[at + 1];
    return;
  }
}

const SURE = 10;
/** Both have gone on at the end of a line, behind its last unchanged word. */
function joinEnds(word: string, old: string, mine: string, theirs: string): string | null {
  const [o, x, y] = [old.replace(/\s+(?=(?:<[^>]*>)*$)/, ''), mine, theirs].map(
    (text): string[] => text.match(/<[^>]*>|./gs) ?? [],
  ) as [string[], string[], string[]];
  let at = 0;
  while (at < o.length && isSame(o[at], x[at]) && isSame(o[at], y[at])) at++;
  const rest = o.slice(at).join('');
  const [a, b] = [x, y].map((text) => text.slice(at).join('')) as [string, string];
  if (rest.replace(TAGS, '') || !a.endsWith(rest) || !b.endsWith(rest)) return null;
  const [my, their] = [a, b].map((end) => end.slice(0, end.length - rest.length)) as [string, string];
  if (!isWhole(my) || !isWhole(their)) return null;
  // It may come again, since the service's answer was lost. That both have written the same short word says nothing.
  if (my.length >= SURE && their.includes(my)) return theirs;
  if (their.length >= SURE && my.includes(their)) return mine;
  const ends = [my, their] as const;
  const before = word + o.slice(0, at).join('');
  /**
   * How well it stands behind the other: a half-written word has to be finished first. Whoever pauses behind a blank goes on
   * there, so each blank stays, and one without words comes before the other's.
   */
  const [myFit, theirFit] = ends.map((end) =>
    /^(?:<[^>]*>)*\s/.test(end) ? (end.trim() ? 3 : 2) : Number(isNext(before, end)),
  ) as [number, number];
  const [first, second] = theirFit >= myFit ? ends : (ends.toReversed() as [string, string]);
  if (!Math.max(myFit, theirFit) || !isNext(before + first, second)) return null;
  // Both may have ended the same sentence.
  const [sign = ''] = /^[.:!?…。！？：]+/.exec(second) ?? [];
  const added = first + second.slice(first.startsWith(sign) ? sign.length : 0);
  return x.slice(0, at).join('') + added + rest;
}
/** Whether new words begin here, and none goes on. */
function isNext(before: string, end: string): boolean {
  const last = before.replace(TAGS, '').slice(-LONGEST_WORD);
  let at = 0;
  return partsOf(last + end.replace(TAGS, '')).every((part, i) => {
    const start = at;
    at += part.length;
    return i % 2 === 0 || last.length <= start || at <= last.length;
  });
}

/** Null if it isn't certain what belongs where. */
export function joinWords(versions: readonly string[]): string | null {
  const texts = versions.map((markup) => partsOf(markup.replace(BLANK, '\xa0')));
  finishLast(texts);
  const anchors = anchorsOf(texts);
  let joined = '';
  for (let n = 0; n <= anchors[0]!.length; n++) {
    const [old, mine, theirs] = texts.map((parts, k) => {
      const from = n ? anchors[k]![n - 1]! + 1 : 0;
      return parts.slice(from, anchors[k]![n]).join('');
    }) as [string, string, string];
    const isEnd = n === anchors[0]!.length;
    const part =
      eitherOf(old, mine, theirs) ??
      (isEnd ? joinEnds(n ? texts[0]![anchors[0]![n - 1]!]! : '', old, mine, theirs) : null);
    if (part === null) return null;
    joined += part + (isEnd ? '' : texts[0]![anchors[0]![n]!]!);
  }
  joined = joined.replaceAll('\xa0', '&#160;').replace(FINISHED, '');
  // The end of an item comes behind the list below it.
  return isWhole(joined.startsWith('<li') ? `${joined}</li>` : joined) ? joined : null;
}
