/** Finds out which old line has become which new one. */
import { type Cut, equalPairs, type Range } from './sequences';
import type { Line, Mark } from './textLines';
import { wordsIn } from './words';

/** Letters by which a line is known. */
const MOST_COMPARED = 10_000;

/** What somebody has made of the old lines. */
export interface Version {
  lines: readonly Line[];
  cuts: readonly Cut[];
  /** Where old lines are now, if they are still there. They may have been changed. */
  kept: ReadonlyMap<number, number>;
}
/** Old lines that have become new ones: one, or several if they were parted or put together. */
interface Group {
  olds: Range;
  nows: Range;
  /** How many words both have. */
  shared: number;
}

export function countEach<T>(items: Iterable<T>): Map<T, number> {
  const counts = new Map<T, number>();
  for (const item of items) counts.set(item, (counts.get(item) ?? 0) + 1);
  return counts;
}

/** What a line has beside words. */
export const thingsIn = (markup: string): string[] =>
  markup.match(/<(?:qd-media|hr)\b[^>]*>|\p{Extended_Pictographic}/gu) ?? [];
function recognized({ markup = '' }: Mark): Set<string> {
  const start = markup.slice(0, MOST_COMPARED);
  return new Set([...wordsIn(start), ...thingsIn(start), ...(start.match(/<table\b/) ?? [])]);
}

/** Whether words were only added to a line. Somebody may have been in the middle of one. */
export function isAddedTo(old: Mark, now: Mark): boolean {
  const words = recognized(now);
  return [...recognized(old)].every(
    (word) => words.has(word) || [...words].some((other) => other.startsWith(word)),
  );
}

const SEVERAL = -1;
/** In which line each word is. */
function placesIn(lines: readonly Mark[], places: readonly number[], others: readonly number[]) {
  const found = new Map<string, number>();
  for (const at of others)
    for (const word of lines[at] ? recognized(lines[at]) : []) found.set(word, SEVERAL);
  for (const at of places)
    for (const word of recognized(lines[at]!)) found.set(word, found.has(word) ? SEVERAL : at);
  return found;
}
const sizesIn = (places: ReadonlyMap<string, number>, others: ReadonlyMap<string, number>) =>
  countEach([...places].flatMap(([word, at]) => (others.get(word) === SEVERAL ? SEVERAL : at)));

/**
 * Which lines between two equal ones were changed: those that share more than half of the words that no other line around has. If
 * there is only one, half is enough.
 */
function groupsIn(
  old: readonly Mark[],
  now: readonly Mark[],
  olds: Range,
  nows: Range,
  kept: Map<number, number>,
) {
  const wordedIn = (lines: readonly Mark[], [start, end]: Range) =>
    lines.slice(start, end).flatMap(({ key }, n) => (key ? [start + n] : []));
  const [worded, wordedNow] = [wordedIn(old, olds), wordedIn(now, nows)];
  if (worded.length === wordedNow.length && worded.every((i, n) => isAddedTo(old[i]!, now[wordedNow[n]!]!))) {
    for (const [n, i] of worded.entries()) kept.set(i, wordedNow[n]!);
    return worded.map(
      (i, n): Group => ({ olds: [i, i + 1], nows: [wordedNow[n]!, wordedNow[n]! + 1], shared: 0 }),
    );
  }
  const places = placesIn(old, worded, [olds[0] - 1, olds[1]]);
  const placesNow = placesIn(now, wordedNow, []);
  const [sizes, sizesNow] = [sizesIn(places, placesNow), sizesIn(placesNow, places)];
  const isSingle = worded.length === 1 && wordedNow.length === 1;
  const areMost = (shared: number, size: number) => 2 * shared + Number(isSingle) > size;

  const pairs = [...places].flatMap(([word, i]) => {
    const j = placesNow.get(word) ?? SEVERAL;
    return i === SEVERAL || j === SEVERAL ? [] : `${i} ${j}`;
  });
  const groups: Group[] = [];
  for (const [pair, count] of countEach(pairs)) {
    const [i, j] = pair.split(' ').map(Number) as [number, number];
    if (!areMost(count, Math.min(sizes.get(i)!, sizesNow.get(j)!))) continue;
    let group: Group = { olds: [i, i + 1], nows: [j, j + 1], shared: count };
    // What has changed its order, or was parted or put together, is one group.
    while (groups.length && (groups.at(-1)!.olds[1] > i || groups.at(-1)!.nows[1] > group.nows[0])) {
      const last = groups.pop()!;
      group = {
        olds: [last.olds[0], i + 1],
        nows: [Math.min(last.nows[0], group.nows[0]), Math.max(last.nows[1], group.nows[1])],
        shared: last.shared + group.shared,
      };
    }
    groups.push(group);
  }
  for (const {
    olds: [start, end],
    nows: [at],
    shared,
  } of groups) {
    const own = worded.filter((i) => i >= start && i < end);
    const size = own.reduce((sum, i) => sum + (sizes.get(i) ?? 0), 0);
    if (areMost(shared, size)) for (const i of own) kept.set(i, at);
  }
  return groups;
}

export function versionOf(old: readonly Mark[], lines: readonly Line[]): Version {
  const cuts: Cut[] = [[0, 0]];
  const kept = new Map<number, number>();
  let [i, j] = [0, 0];
  /** Up to here, old lines are gone, and new ones stand where the last of them was. */
  const goTo = (next: number, nextNow: number) => {
    const isOver = old.slice(i, next).some(({ key }) => key);
    if (j === nextNow) for (; i < next; i++) cuts.push([i, j]);
    // What somebody has written into a blank line stands before what others have added there.
    if (isOver) cuts.push([next, j]);
    if (old[next]?.key !== '') cuts.push([next, nextNow]);
    [i, j] = [next, nextNow];
  };
  const pairs = equalPairs(
    old.map(({ key }) => key),
    lines.map(({ key }) => key),
  );
  for (const [next, nextNow] of [...pairs, [old.length, lines.length] as const]) {
    if (i < next && j < nextNow)
      for (const { olds, nows } of groupsIn(old, lines, [i, next], [j, nextNow], kept)) {
        goTo(olds[0], nows[0]);
        [i, j] = [olds[1], nows[1]];
        cuts.push([i, j]);
      }
    goTo(next, nextNow);
    if (next === old.length) break;
    kept.set(next, nextNow);
    [i, j] = [next + 1, nextNow + 1];
    cuts.push([i, j]);
  }
  return { lines, cuts, kept };
}
