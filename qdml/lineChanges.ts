/** Finds out which old line has become which new one. */
import { type Cut, countEach, equalPairs, pairsBetween, type Range } from './sequences';
import { type Line, type Mark, textOf, thingsIn } from './textLines';
import { isCorrected, wordsIn } from './words';

/** Letters by which a line is known. */
const MOST_COMPARED = 10_000;
/** Letters. The numbers of a longer line don't belong to a name. */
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
/** What tells lines apart, beside their words. */
interface Known {
  /** The numbers that belong to the name of a line. */
  numbersOf: (line: Mark) => readonly string[];
  /** What the other one has made of the old lines. */
  other?: Version | undefined;
}
/** Old lines that have become new ones: one, or several if they were parted or put together. */
interface Group {
  olds: Range;
  nows: Range;
  /** How many words both have. */
  shared: number;
  /** Whether most of the old words are still there. */
  isKept: boolean;
}
const groupOf = (i: number, j: number, shared = 0): Group => ({
  olds: [i, i + 1],
  nows: [j, j + 1],
  shared,
  isKept: true,
});

/** What only counts the lines, such as “1. ”, “(2) ” or “b) ”. */
const COUNTER = /(?<=^|>)\(?(?:\p{N}+|[a-z])[.):] /iu;
const TABLE = '<table';
function recognized({ markup = '' }: Mark): Set<string> {
  const start = markup.slice(0, MOST_COMPARED);
  const words = wordsIn(start.replace(COUNTER, ''));
  return new Set([...words, ...thingsIn(start), ...(start.includes(TABLE) ? [TABLE] : [])]);
}

/** Numbers, but none in a name such as “B2” or “B-2”, nor in an entity. Letters without capitals, as in “卵3個”, make no name. */
const AMOUNTS = /(?<![\p{Lu}\p{Ll}\p{N}]|[\p{Lu}\p{Ll}]-|&#)\p{N}+/gu;
const withoutAmounts = (line: Mark) =>
  recognized({ ...line, markup: line.markup?.slice(0, MOST_COMPARED).replace(AMOUNTS, '') });
/** Whether a line has all of these words. Somebody may have been in the middle of one. */
function hasAll(words: ReadonlySet<string>, now: Mark): boolean {
  const present = recognized(now);
  return [...words].every(
    (word) => present.has(word) || [...present].some((other) => other.startsWith(word)),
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
/** Whether only letters at one place have changed, or only amounts. Words may have been added. */
function isSameLine(old: Mark, now: Mark): boolean {
  const [text, textNow] = [shortText(old), shortText(now)];
  const areNumbersEqual = () => text.replace(/\P{N}+/gu, '') === textNow.replace(/\P{N}+/gu, '');
  return (isCorrected(text, textNow) && areNumbersEqual()) || hasAll(withoutAmounts(old), now);
}

/** Only “12” in “1. Room 12”, but “1” in “1. Room”. */
function numbersIn(line: Mark): readonly string[] {
  const isNumber = (word: string) => /\p{N}/u.test(word);
  const numbers = wordsIn(shortText(line).replace(COUNTER, '')).filter(isNumber);
  return numbers.length ? numbers : wordsIn(shortText(line)).filter(isNumber);
}
/** Anything but the words without a number: “B2”, “A-7” and “12a” have one. */
const NO_LETTERS = /&#?\w+;|(?:[\p{Lu}\p{Ll}]-?)?\p{N}+[\p{Lu}\p{Ll}]*|[^\p{L}\p{M}]/gu;
/**
 * Finds the numbers that belong to the name of a line. They do if another line of the text has the same words, as in “Room 2” and
 * “Room 3”, or if the line has no words. Others are amounts, or count the lines.
 */
export function ownNumbersIn(texts: readonly (readonly Mark[])[]): (line: Mark) => readonly string[] {
  const seen = new Map<string, string>();
  const lettersOf = (line: Mark) => {
    const letters =
      seen.get(line.key) ??
      shortText(line).slice(0, LONGEST_NAME).replace(COUNTER, '').replace(NO_LETTERS, '');
    seen.set(line.key, letters);
    return letters;
  };
  let counts: Map<string, number>[] | undefined;
  return (line) => {
    const hasName = !line.markup?.includes(TABLE) && shortText(line).length <= LONGEST_NAME;
    const numbers = hasName ? numbersIn(line) : [];
    if (!numbers.length) return numbers;
    counts ??= texts.map((lines) => countEach(lines.map(lettersOf)));
    const letters = lettersOf(line);
    return !letters || counts.some((count) => count.get(letters)! > 1) ? numbers : [];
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
  { numbersOf, other }: Known,
): Group[] {
  const wordedIn = (lines: readonly Mark[], [start, end]: Range) =>
    lines.slice(start, end).flatMap(({ key }, n) => (key ? [start + n] : []));
  const [worded, wordedNow] = [wordedIn(old, olds), wordedIn(now, nows)];
  /** Whether a number of its name is gone. */
  const isOther = (i: number, j: number) => {
    const numbers = numbersOf(old[i]!);
    const present = numbers.length ? numbersIn(now[j]!) : [];
    return numbers.some((number) => !present.includes(number));
  };
  const isSame = (i: number, n: number) => {
    const [line, next, below] = [old[i]!, now[wordedNow[n]!]!, now[wordedNow[n + 1]!]];
    // What the other one has taken out needn't be kept for a correction, which may as well be a new line.
    const isThere = !other || other.kept[i] !== undefined;
    // With more lines than before, words that are gone may have got one of their own, or the old line stands below a new one.
    const isCertain = () =>
      worded.length === wordedNow.length ||
      (countWords(line) <= countWords(next) && !(below && isSameLine(line, below)));
    return (
      !isOther(i, wordedNow[n]!) &&
      (hasAll(recognized(line), next) || (isThere && isSameLine(line, next) && isCertain()))
    );
  };
  if (worded.length <= wordedNow.length && worded.every(isSame))
    return worded.map((i, n) => groupOf(i, wordedNow[n]!));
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
      if (!isTable && 2 * shared < Math.min(line.length, ownNow[n]!.length) + least) continue;
      // A word that no other line has may as well have gone to one that has little else of the old one.
      const now = new Set(wordsNow[n]);
      const all = words[m]!.filter((word) => now.has(word)).length;
      if (!isTable && 3 * all < 2 * Math.min(words[m]!.length, now.size)) continue;
      if (isOther(worded[m]!, wordedNow[n]!)) continue;
      let group = groupOf(worded[m]!, wordedNow[n]!, isTable ? line.length : shared);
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

/** Null if too many lines were changed. Without pairs of lines, it finds out which were changed. */
export function versionOf(
  old: readonly Mark[],
  lines: readonly Line[],
  known: Known,
  found?: readonly Cut[],
): Version | null {
  const { numbersOf, other } = known;
  const nameOf = (line: Mark) => [...withoutAmounts(line), ...numbersOf(line)].join(' ');
  /** Lines in which only amounts have changed. Another one beside it may be the old one, or have its beginning. */
  const sameNames = ([i, end]: Range, [j, endNow]: Range) =>
    equalPairs(old.slice(i, end).map(nameOf), lines.slice(j, endNow).map(nameOf)).filter(([m, n]) => {
      const line = old[i + m]!;
      const isAt = (k: number) => lines[k] !== undefined && hasAll(recognized(line), lines[k]);
      const isBeside = () => !isAt(j + n) && (isAt(j + n - 1) || isAt(j + n + 1));
      const [above, now] = [lines[j + n - 1], lines[j + n]!];
      const isEnd = () => above !== undefined && isParted(line, above, now);
      const isThere = !other || other.kept[i + m] !== undefined;
      return line.key && now.key && isThere && !isBeside() && !isEnd();
    });
  const keysOf = (all: readonly Mark[]) => all.map(({ key }) => key);
  const pairs =
    found ?? pairsBetween(equalPairs(keysOf(old), keysOf(lines)), [old.length, lines.length], sameNames);
  if (Math.max(old.length, lines.length) - pairs.length > MOST_CHANGED) return null;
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
  for (const [next, nextNow] of [...pairs, [old.length, lines.length] as const]) {
    if (!found && i < next && j < nextNow)
      for (const group of changedIn(old, lines, [i, next], [j, nextNow], known)) keep(group);
    if (next < old.length) keep(groupOf(next, nextNow));
    else leaveOut(next, nextNow);
  }
  return { lines, cuts, kept, olds };
}
