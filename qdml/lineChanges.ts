/** Finds out which old line has become which new one. */
import { type Cut, countEach, equalPairs, type Range } from './sequences';
import { isCorrected } from './tables';
import { type Line, type Mark, OBJECT, textOf, thingsIn } from './textLines';
import { wordsIn } from './words';

/** Letters by which a line is known. */
const MOST_COMPARED = 10_000;
/** Letters of a line that may have a number in its name. */
const LONGEST_NAME = 200;
/** Lines. */
const MOST_CHANGED = 1000;

/** What somebody has made of the old lines. */
export interface Version {
  lines: readonly Line[];
  cuts: readonly Cut[];
  /** Where each old line is now, if it is still there. It may have been changed. */
  kept: readonly (number | undefined)[];
  /** Which old line each one was. */
  olds: readonly (number | undefined)[];
}
/** Old lines that have become new ones: one, or several if they were parted or put together. */
export interface Group {
  olds: Range;
  nows: Range;
  /** How many words both have. */
  shared: number;
  /** Whether most of the old words are still there. */
  isKept: boolean;
  /** Only letters or an amount have changed. If the other one has taken out the old line, this may as well be a new one. */
  isCorrected: boolean;
}
const groupOf = (i: number, j: number, isCorrected = false): Group => ({
  olds: [i, i + 1],
  nows: [j, j + 1],
  shared: 0,
  isKept: true,
  isCorrected,
});

const TABLE = '<table';
function recognized({ markup = '' }: Mark): Set<string> {
  const start = markup.slice(0, MOST_COMPARED);
  // Somebody may have numbered the lines anew.
  const words = wordsIn(textOf(start).replace(/^\p{N}+[.)] /u, ''));
  return new Set([...words, ...thingsIn(start), ...(start.includes(TABLE) ? [TABLE] : [])]);
}

/** Whether words were only added to a line. Somebody may have been in the middle of one. */
function isAddedTo(old: Mark, now: Mark): boolean {
  const words = recognized(now);
  return [...recognized(old)].every(
    (word) => words.has(word) || [...words].some((other) => other.startsWith(word)),
  );
}
/**
 * Whether somebody has pressed Enter within a line: one now has its beginning, and another one its end. They may have written on one
 * side of it.
 */
function isParted(old: Mark, first: Mark, last: Mark): boolean {
  const [words, start, end] = [old, first, last].map(({ markup = '' }) => wordsIn(markup)) as [
    string[],
    string[],
    string[],
  ];
  const other = words.findIndex((word, i) => start[i] !== word);
  // The word before the caret may have been finished.
  const at = start[other]?.startsWith(words[other]!) ? other + 1 : other;
  const rest = words.slice(at);
  const isOnOneSide = start.length === at || end.length === rest.length;
  return other > 0 && rest.length > 0 && isOnOneSide && end.slice(-rest.length).join() === rest.join();
}

const shortText = ({ markup = '' }: Mark) => textOf(markup.slice(0, MOST_COMPARED));
const countWords = (line: Mark) => wordsIn(shortText(line)).length;
/** Whether only letters at one place have changed. */
function isSameLine(old: Mark, now: Mark): boolean {
  const [text, textNow] = [shortText(old), shortText(now)];
  return isCorrected(text, textNow) && text.replace(/\P{N}+/gu, '') === textNow.replace(/\P{N}+/gu, '');
}

/** With the letters beside them, as in “B2”, “A-7” and “12a”. */
const NUMBERS = /(?:\p{L}-?)?\p{N}+\p{L}*/gu;
const NO_LETTERS = new RegExp(`<[^>]*>|&#?\\w+;|${NUMBERS.source}|[^\\p{L}\\p{M}]`, 'gu');
/** Those of “B2” and “A-7” are none. */
const AMOUNTS = /(?<![\p{L}\p{N}]|\p{L}-)\p{N}+/gu;
/** Without what only counts the lines, such as the first one of “1. Room 12”. */
const numbersIn = (line: Mark): readonly string[] =>
  shortText(line)
    .replace(/^\p{N}+[.)] (?=.*\p{N})/u, '')
    .match(NUMBERS) ?? [];
const withoutNumbers = ({ markup = '' }: Mark) =>
  markup.length > LONGEST_NAME ? markup : markup.replace(NO_LETTERS, '');
/**
 * Tells whether a line has a number in its name: another line of the text has the same words, as in “Room 2” and “Room 3”, or there
 * are no others, as in “B2”. Otherwise the number is an amount, or counts the lines.
 */
export function numberedIn(
  old: readonly Mark[],
  texts: readonly (readonly Mark[])[],
): (line: Mark) => boolean {
  let counts: Map<string, number>[] | undefined;
  const countLikes = () => {
    const keys = new Set(old.map(({ key }) => key));
    const added = texts.map((lines) => lines.filter(({ key }) => !keys.has(key)));
    return [old, ...added].map((lines) => countEach(lines.map(withoutNumbers)));
  };
  return (line) => {
    if (!numbersIn(line).length) return false;
    counts ??= countLikes();
    const words = withoutNumbers(line);
    return !words || counts.some((count) => count.get(words)! > 1);
  };
}

/**
 * Which lines between two equal ones were changed: those that share more than half of the words that no other line around has. If
 * there is only one, half is enough.
 */
function changedIn(
  old: readonly Mark[],
  now: readonly Mark[],
  olds: Range,
  nows: Range,
  isNumbered: (line: Mark) => boolean,
): Group[] {
  const wordedIn = (lines: readonly Mark[], [start, end]: Range) =>
    lines.slice(start, end).flatMap(({ key }, n) => (key ? [start + n] : []));
  const [worded, wordedNow] = [wordedIn(old, olds), wordedIn(now, nows)];
  /** Whether a number of its name is gone. */
  const isOther = (line: Mark, next: Mark) => {
    const numbers = numbersIn(next);
    return isNumbered(line) && numbersIn(line).some((number) => !numbers.includes(number));
  };
  const isSame = (i: number, n: number) => {
    const [line, next, below] = [old[i]!, now[wordedNow[n]!]!, now[wordedNow[n + 1]!]];
    // With more lines than before, words that are gone may have got one of their own, or the old line stands below a new one.
    const isCertain = () =>
      worded.length === wordedNow.length ||
      (countWords(line) <= countWords(next) &&
        !(below && (isSameLine(line, below) || isAddedTo(line, below))));
    const withoutAmounts = () => line.markup?.slice(0, MOST_COMPARED).replace(AMOUNTS, '');
    const isChanged = () => isSameLine(line, next) || isAddedTo({ ...line, markup: withoutAmounts() }, next);
    return !isOther(line, next) && (isAddedTo(line, next) || (isChanged() && isCertain()));
  };
  if (worded.length <= wordedNow.length && worded.every(isSame))
    return worded.map((i, n) => {
      const j = wordedNow[n]!;
      return groupOf(i, j, !isAddedTo(old[i]!, now[j]!));
    });
  const [first, last] = [wordedNow[0]!, wordedNow.at(-1)!];
  if (worded.length === 1 && wordedNow.length > 1 && isParted(old[worded[0]!]!, now[first]!, now[last]!))
    return [{ ...groupOf(worded[0]!, first), nows: [first, last + 1] }];

  const [words, wordsNow] = [
    worded.map((i) => [...recognized(old[i]!)]),
    wordedNow.map((j) => [...recognized(now[j]!)]),
  ];
  const around = new Set(
    [old[olds[0] - 1], old[olds[1]]].flatMap((line) => (line ? [...recognized(line)] : [])),
  );
  const [count, countNow] = [countEach(words.flat()), countEach(wordsNow.flat())];
  const isOwn = (word: string) =>
    !around.has(word) && (count.get(word) ?? 0) < 2 && (countNow.get(word) ?? 0) < 2;
  const [own, ownNow] = [words, wordsNow].map((lines) => lines.map((line) => line.filter(isOwn))) as [
    string[][],
    string[][],
  ];
  const places = new Map(ownNow.flatMap((line, n) => line.map((word) => [word, n])));
  const least = worded.length === 1 && wordedNow.length === 1 ? 0 : 1;

  const groups: Group[] = [];
  for (const [m, line] of own.entries())
    for (const [n, shared] of countEach(line.flatMap((word) => places.get(word) ?? []))) {
      // The only table is the same one, even if most of its words are gone: what has become of its rows is found out later.
      const isTable = [line, ownNow[n]!].every((own) => own.includes(TABLE));
      if (isOther(old[worded[m]!]!, now[wordedNow[n]!]!)) continue;
      if (!isTable && 2 * shared < Math.min(line.length, ownNow[n]!.length) + least) continue;
      // A word that no other line has may as well have gone to one that has little else of the old one.
      const inNext = new Set(wordsNow[n]);
      const all = words[m]!.filter((word) => inNext.has(word)).length;
      if (!isTable && 3 * all < 2 * Math.min(words[m]!.length, inNext.size)) continue;
      let group = { ...groupOf(worded[m]!, wordedNow[n]!), shared: isTable ? line.length : shared };
      // Lines that have changed their order, or were parted or put together, are one group.
      for (let last = groups.pop(); last; last = groups.pop()) {
        const [from, to] = [last.nows, group.nows];
        if (last.olds[1] <= group.olds[0] && from[1] <= to[0]) {
          groups.push(last);
          break;
        }
        group = {
          ...group,
          olds: [last.olds[0], group.olds[1]],
          nows: [Math.min(from[0], to[0]), Math.max(from[1], to[1])],
          shared: last.shared + group.shared,
        };
      }
      groups.push(group);
    }
  return groups.map((group) => {
    const lines = own.filter((_, m) => worded[m]! >= group.olds[0] && worded[m]! < group.olds[1]);
    return { ...group, isKept: 2 * group.shared >= lines.flat().length + least };
  });
}

/** What has become of the old lines. Null if too many were changed. Without pairs of lines, it finds out which were changed. */
export function groupsIn(
  old: readonly Mark[],
  lines: readonly Line[],
  isNumbered: (line: Mark) => boolean,
  found?: readonly Cut[],
): readonly Group[] | null {
  const keysOf = (all: readonly Mark[]) => all.map(({ key }) => key);
  const equal = found ?? equalPairs(keysOf(old), keysOf(lines));
  if (Math.max(old.length, lines.length) - equal.length > MOST_CHANGED) return null;
  if (found) return found.map(([i, j]) => groupOf(i, j));
  const nameOf = (line: Mark) =>
    isNumbered(line) || OBJECT.test(line.markup ?? '')
      ? ''
      : wordsIn(shortText(line).replace(AMOUNTS, '')).join(' ');
  const groups: Group[] = [];
  let [i, j] = [0, 0];
  /** Up to there, lines whose words stand once: they are the same ones, whatever their numbers are. */
  const sameNames = (end: number, endNow: number): Cut[] => {
    const [names, namesNow] = [old.slice(i, end).map(nameOf), lines.slice(j, endNow).map(nameOf)];
    const pairs = equalPairs(names, namesNow).filter(([n]) => names[n]);
    // The old line may also stand below a new one.
    const isBelow = ([m, n]: Cut) => n + 1 < endNow && isAddedTo(old[m]!, lines[n + 1]!);
    return pairs.map(([m, n]): Cut => [i + m, j + n]).filter((pair) => !isBelow(pair));
  };
  const addUpTo = ([next, nextNow]: Cut) => {
    if (i < next && j < nextNow) groups.push(...changedIn(old, lines, [i, next], [j, nextNow], isNumbered));
    if (next < old.length) groups.push(groupOf(next, nextNow, old[next]!.key !== lines[nextNow]!.key));
    i = next + 1;
    j = nextNow + 1;
  };
  for (const pair of [...equal, [old.length, lines.length] as const]) {
    if (i < pair[0] && j < pair[1]) sameNames(...pair).forEach(addUpTo);
    addUpTo(pair);
  }
  return groups;
}

/** A correction only counts if the other text still has that line. */
export function versionOf(
  old: readonly Mark[],
  lines: readonly Line[],
  groups: readonly Group[],
  others: readonly Group[],
): Version {
  const isThere: boolean[] = [];
  for (const { olds, isKept } of others) for (let i = olds[0]; i < olds[1]; i++) isThere[i] = isKept;
  const cuts: Cut[] = [[0, 0]];
  const kept: (number | undefined)[] = Array(old.length).fill(undefined);
  const olds: (number | undefined)[] = Array(lines.length).fill(undefined);
  let [i, j] = [0, 0];
  const cut = (next: number, nextNow: number) => {
    const [last, lastNow] = cuts.at(-1)!;
    if (next !== last || nextNow !== lastNow) cuts.push([next, nextNow]);
  };
  /**
   * Up to here, old lines are gone. If there are as many new ones, each stands in place of one. Otherwise they stay together, where the
   * last of them was.
   */
  const leaveOut = (next: number, nextNow: number) => {
    const areEach = next - i === nextNow - j;
    // What somebody has written into a blank line stands before what others have added there.
    const isWrittenIn = j < nextNow && old.slice(i, next).every(({ key }) => !key);
    while (i < next) {
      i++;
      if (!isWrittenIn) cut(i, j);
      if (areEach) cut(i, ++j);
    }
    if (old[next]?.key !== '') cut(next, nextNow);
  };
  const keep = ({ olds: from, nows, isKept }: Group) => {
    leaveOut(from[0], nows[0]);
    for (i = from[0]; i < from[1]; i++) if (isKept) kept[i] = nows[0];
    if (isKept) olds[nows[0]] = from[0];
    j = nows[1];
    cut(i, j);
  };
  for (const group of groups) if (!group.isCorrected || isThere[group.olds[0]]) keep(group);
  leaveOut(old.length, lines.length);
  return { lines, cuts, kept, olds };
}
