/** Joins two versions of one line, word by word. Tags, blanks and signs aren't words: only a word tells what stands where. */
import { type Cut, equalPairs, joinParts, mapVersions, type Versions } from './sequences';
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
/** Looking back further for the beginning of one would take long in a row of underscores. */
const LONGEST_ENTITY = 32;
/** From its first letter or digit to its last one before a blank or tag, but not a part of an entity. Long runs take very long. */
const WORD = new RegExp(
  `(?<!&[#\\w]{0,${LONGEST_ENTITY}})([${SOLID}]{1,${LONGEST_WORD}}|[\\p{L}\\p{N}](?:(?:[^\\s<&${SOLID}]|&[#\\w]+;)*[\\p{L}\\p{N}\\p{M}])?)`,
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

/** What tells a line from others. */
export const wordsIn = (markup: string, solid = '$1$2 '): string[] =>
  textOf(markup)
    .toLowerCase()
    .replace(EACH_SOLID, solid)
    .match(/[\p{L}\p{N}\p{M}]+/gu) ?? [];

const isSame = (a: string | undefined, b: string | undefined) =>
  a === b || (a !== undefined && b !== undefined && a.replace(/\s/g, ' ') === b.replace(/\s/g, ' '));
/** One of the two has changed it, or both in the same way. */
export const eitherOf = ({ old, mine, theirs }: Versions<string>): string | null =>
  isSame(mine, old) ? theirs : isSame(theirs, old) || isSame(mine, theirs) ? mine : null;
const isWhole = (markup: string) => serializeQdml(parseQdml(markup).children) === markup;

/** Between two blanks, somebody has paused in the middle of a sentence. */
const SENTENCE_END = /[.:!?…。！？：]|\s\s|<(?:br|\/(?:div|h\d|li|p))\b/;
/** The words of a line, each also as the one of its sentence, and where they end. */
function wordsOf(markup: string, sentences: Map<string, number>) {
  const parts = partsOf(markup);
  const [words, inSentences, ends]: [string[], string[], number[]] = [[], [], []];
  let [end, start] = [0, 0];
  for (const [i, part] of parts.entries()) {
    end += part.length;
    if (i % 2) {
      words.push(part);
      ends.push(end);
    } else if (SENTENCE_END.test(part) || i === parts.length - 1) {
      const own = words.slice(start);
      const text = own.join(' ');
      if (!sentences.has(text)) sentences.set(text, sentences.size);
      inSentences.push(...own.map((_, n) => `${sentences.get(text)} ${n}`));
      start = words.length;
    }
  }
  return { words, inSentences, ends };
}
/** Pairs equal words if it doesn't matter from which end one looks. Others may as well be those of another sentence. */
function certainPairs(old: readonly string[], now: readonly string[]): Cut[] {
  const fromEnd = equalPairs(old.toReversed(), now.toReversed());
  const places = new Map(fromEnd.map(([i, j]) => [old.length - 1 - i, now.length - 1 - j]));
  return equalPairs(old, now).filter(([i, j]) => places.get(i) === j);
}
/**
 * Where two versions of a line can be cut to compare them piece by piece: behind the words of unchanged sentences, and behind
 * unchanged words between these. One that was only gone on with counts as unchanged up to there.
 */
export function wordCuts(old: string, now: string): Cut[] {
  const sentences = new Map<string, number>();
  const [before, after] = [wordsOf(old, sentences), wordsOf(now, sentences)];
  const end: Cut = [before.words.length, after.words.length];
  const pairs: Cut[] = [];
  let [i, j] = [0, 0];
  for (const pair of [...equalPairs(before.inSentences, after.inSentences), end]) {
    const [from, fromNow] = [i, j];
    const between = certainPairs(before.words.slice(i, pair[0]), after.words.slice(j, pair[1]));
    pairs.push(...between.map(([a, b]): Cut => [from + a, fromNow + b]), pair);
    [i, j] = [pair[0] + 1, pair[1] + 1];
  }
  const cuts: Cut[] = [];
  [i, j] = [0, 0];
  for (const [next, nextNow] of pairs) {
    const [word, wordNow] = [before.words[i], after.words[j]];
    if (i + 1 === next && j < nextNow && word && wordNow !== word && wordNow?.startsWith(word))
      cuts.push([before.ends[i]!, after.ends[j]! - wordNow.length + word.length]);
    if (next < end[0]) cuts.push([before.ends[next]!, after.ends[nextNow]!]);
    [i, j] = [next + 1, nextNow + 1];
  }
  return cuts;
}
/** Letters that hardly two people write by chance. In a script without blanks, each tells as much as three others. */
export const isSure = (text: string): boolean => text.replace(EACH_SOLID, '$1$1$1').length >= 10;
/** Whether a text has another one, and not only the beginning of its last word. */
export function hasWhole(text: string, part: string): boolean {
  const at = text.indexOf(part);
  const next = text.slice(at + part.length);
  return at >= 0 && (!/^[\p{L}\p{N}\p{M}]/u.test(next) || IS_SOLID.test(next.charAt(0)));
}
/** Whether letters were only added, taken away or put in order at one place, as in “Cora” after “Coar”. Half must be left. */
export function isCorrected(old = '', now = ''): boolean {
  const shorter = Math.min(old.length, now.length);
  let [start, end] = [0, 0];
  while (start < shorter && old[start] === now[start]) start++;
  while (end < shorter - start && old.at(-end - 1) === now.at(-end - 1)) end++;
  const [rest = '', restNow = ''] = [old, now].map((text) => text.slice(start, text.length - end));
  const isTurned = rest.length === 2 && restNow === rest.charAt(1) + rest.charAt(0);
  const same = start + end;
  return same > 0 && 2 * same + 1 >= old.length && (!rest || !restNow || isTurned);
}
/** Both have gone on at the end of a line, behind its last unchanged word. */
function joinEnds(word: string, { old, mine, theirs }: Versions<string>): string | null {
  const [o, x, y] = [old.replace(/\s+(?=(?:<[^>]*>)*$)/, ''), mine, theirs].map(
    (text): string[] => text.match(/<[^>]*>|./gs) ?? [],
  ) as [string[], string[], string[]];
  let at = 0;
  while (at < o.length && isSame(o[at], x[at]) && isSame(o[at], y[at])) at++;
  const rest = o.slice(at).join('');
  const [a, b] = [x, y].map((text) => text.slice(at).join('')) as [string, string];
  if (rest.replace(TAGS, '')) return null;
  const before = word + o.slice(0, at).join('');
  if (!a.endsWith(rest) || !b.endsWith(rest)) {
    // One has gone on within bold words, the other behind them.
    const [inner, outer] = a.endsWith(rest) ? [a, b] : [b, a];
    const isBehind = inner.endsWith(rest) && outer.startsWith(rest) && isNext(before + inner, outer);
    return isBehind ? x.slice(0, at).join('') + inner + outer.slice(rest.length) : null;
  }
  const [my, their] = [a, b].map((end) => end.slice(0, end.length - rest.length)) as [string, string];
  // It may come again, since the service's answer was lost. That both have written the same short word says nothing.
  if (isSure(my) && hasWhole(their, my)) return theirs;
  if (isSure(their) && hasWhole(my, their)) return mine;
  const ends = [my, their] as const;
  /**
   * How well it stands behind the other: a half-written word has to be finished first, and a capital letter begins a new sentence.
   * Whoever pauses behind a blank goes on there, so each blank stays, and one without words comes before the other's.
   */
  const [myFit, theirFit] = ends.map((end) =>
    /^(?:<[^>]*>)*\s/.test(end)
      ? 2 + Number(/\S/.test(end)) + Number(/^(?:<[^>]*>|\P{L})*\p{Lu}/u.test(end))
      : Number(isNext(before, end)),
  ) as [number, number];
  // If one ends with the old last words once more, these are the ones to go on from.
  const last = before
    .slice(word.length)
    .replace(/^[^\p{L}\p{N}]+/u, '')
    .trim();
  const isAgain = (end: string) => last !== '' && end.trimEnd().endsWith(` ${last}`);
  const isMineFirst = isAgain(my) || (!isAgain(their) && theirFit >= myFit);
  const [first, second] = isMineFirst ? ends : (ends.toReversed() as [string, string]);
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
export function joinWords(versions: Versions<string>): string | null {
  const { old, mine, theirs } = mapVersions(versions, (markup) => markup.replace(BLANK, '\xa0'));
  // One may have come again, since the service's answer was lost, and the other has gone on from there.
  const [shorter, longer] = mine.length < theirs.length ? [mine, theirs] : [theirs, mine];
  if (isSure(shorter.slice(old.length)) && hasWhole(longer, shorter))
    return longer.replaceAll('\xa0', '&#160;');
  // The end isn't the same place as behind the last word, which one of them may have deleted.
  const end = old.length + 1;
  const cutsTo = (now: string): Cut[] => [...wordCuts(old, now), [end, now.length]];
  let last = '';
  const parts = joinParts(cutsTo(mine), cutsTo(theirs), (places) => {
    const texts = {
      old: old.slice(...places.old),
      mine: mine.slice(...places.mine),
      theirs: theirs.slice(...places.theirs),
    };
    const joined = eitherOf(texts) ?? (places.old[1] === end ? joinEnds(last, texts) : null);
    last = joined ?? '';
    return joined === null ? null : [joined];
  });
  const joined = parts?.join('').replaceAll('\xa0', '&#160;');
  // The end of an item comes behind the list below it.
  return joined !== undefined && isWhole(joined.startsWith('<li') ? `${joined}</li>` : joined)
    ? joined
    : null;
}
