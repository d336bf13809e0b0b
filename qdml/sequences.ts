/**
 * A three-way merge, as in version control: two people have changed the same list, each by themselves, and each change goes where
 * it was made. If one has made "a x b" of "a b", and the other "a b c", both together are "a x b c".
 */

/** Something, and what two people have made of it. */
export interface Versions<T, Old = T> {
  old: Old;
  mine: T;
  theirs: T;
}
export const mapVersions = <T, U>({ old, mine, theirs }: Versions<T>, make: (one: T) => U): Versions<U> => ({
  old: make(old),
  mine: make(mine),
  theirs: make(theirs),
});

/**
 * Up to these places, the old items have become the new ones. If “a b c” has become “a x c”, the cuts are 0–0, 1–1 behind “a”, 2–1
 * since “b” is gone, 2–2 since “x” was added, and 3–3.
 */
export type Cut = readonly [old: number, now: number];
export type Range = readonly [start: number, end: number];

export function countEach<T>(items: Iterable<T>): Map<T, number> {
  const counts = new Map<T, number>();
  for (const item of items) counts.set(item, (counts.get(item) ?? 0) + 1);
  return counts;
}

/** Others are left unpaired. */
const DEEPEST = 50;

/** Of pairs in the order of their old items, as many as also have their new ones in order. */
export function longestInOrder(pairs: readonly Cut[]): Cut[] {
  /** The last pair of the best row of each length, and the pair before each one. */
  const ends: number[] = [];
  const before = pairs.map(([, now], i) => {
    let [low, high] = [0, ends.length];
    while (low < high) {
      const middle = (low + high) >> 1;
      if (pairs[ends[middle]!]![1] < now) low = middle + 1;
      else high = middle;
    }
    ends[low] = i;
    return ends[low - 1];
  });
  const row: Cut[] = [];
  for (let i = ends.at(-1); i !== undefined; i = before[i]) row.push(pairs[i]!);
  return row.reverse();
}

/** Pairs the items that both have equally often, as many as stand in one order. Blank ones tell nothing. */
function surePairs(
  old: readonly string[],
  now: readonly string[],
  [start, end]: Range,
  [startNow, endNow]: Range,
) {
  const places = new Map<string, [old: number[], now: number[]]>();
  for (let i = start; i < end; i++) {
    const found = places.get(old[i]!);
    if (found) found[0].push(i);
    else if (old[i]) places.set(old[i]!, [[i], []]);
  }
  for (let j = startNow; j < endNow; j++) places.get(now[j]!)?.[1].push(j);
  const pairs = [...places.values()].flatMap(([olds, nows]) =>
    olds.length === nows.length ? olds.map((i, n): Cut => [i, nows[n]!]) : [],
  );
  return longestInOrder(pairs.sort(([a], [b]) => a - b));
}
/** Which old items are still there: equal ones at the beginning, those that are sure, and the same again between these. */
export function equalPairs(old: readonly string[], now: readonly string[]): Cut[] {
  const pairs: Cut[] = [];
  const compare = ([i, end]: Range, [j, endNow]: Range, depth: number) => {
    while (i < end && j < endNow && old[i] === now[j]) pairs.push([i++, j++]);
    if (i === end || j === endNow) return;
    const sure = depth < DEEPEST ? surePairs(old, now, [i, end], [j, endNow]) : [];
    for (const [next, nextNow] of sure) {
      compare([i, next], [j, nextNow], depth + 1);
      pairs.push([next, nextNow]);
      [i, j] = [next + 1, nextNow + 1];
    }
    if (sure.length) return compare([i, end], [j, endNow], depth + 1);
    let same = 0;
    while (end - same > i && endNow - same > j && old[end - same - 1] === now[endNow - same - 1]) same++;
    if (same) compare([i, end - same], [j, endNow - same], depth + 1);
    for (; same > 0; same--) pairs.push([end - same, endNow - same]);
  };
  compare([0, old.length], [0, now.length], 0);
  return pairs;
}

/** Adds pairs that are found between those already known. They count from the beginning of each gap. */
export function pairsBetween(
  pairs: readonly Cut[],
  end: Cut,
  find: (olds: Range, nows: Range) => readonly Cut[],
): Cut[] {
  let [i, j] = [0, 0];
  return [...pairs, end].flatMap(([next, nextNow], n) => {
    const [from, fromNow] = [i, j];
    [i, j] = [next + 1, nextNow + 1];
    const found = from < next && fromNow < nextNow ? find([from, next], [fromNow, nextNow]) : [];
    const all = found.map(([m, k]): Cut => [from + m, fromNow + k]);
    return n < pairs.length ? [...all, [next, nextNow] as const] : all;
  });
}

/**
 * Joins two versions of a list part by part: what stands between old places at which both can be cut. The cuts are in order, and
 * include the end. If there are several at one old place, items were added between them. Null if one part can't be joined.
 *
 * If the other has made “a b c d” of “a b c”, whose cuts are 0–0, 1–1, 2–2, 3–3 and 3–4, the parts are “a”, “b” with nothing in its
 * place, the added “x”, “c”, and the added “d”.
 */
export function joinParts<T>(
  mine: readonly Cut[],
  theirs: readonly Cut[],
  join: (places: Versions<Range>) => readonly T[] | null,
): T[] | null {
  const joined: T[] = [];
  let [from, myFrom, theirFrom] = [0, 0, 0];
  for (let [n, k] = [0, 0]; n < mine.length; n++) {
    const [old, my] = mine[n]!;
    while (k < theirs.length && theirs[k]![0] < old) k++;
    if (theirs[k]?.[0] !== old) continue;
    const their = theirs[k]![1];
    while (mine[n + 1]?.[0] === old) n++;
    while (theirs[k + 1]?.[0] === old) k++;
    for (const [myTo, theirTo] of [
      [my, their],
      [mine[n]![1], theirs[k]![1]],
    ] as const) {
      if (from === old && myFrom === myTo && theirFrom === theirTo) continue;
      const part = join({ old: [from, old], mine: [myFrom, myTo], theirs: [theirFrom, theirTo] });
      if (!part) return null;
      for (const item of part) joined.push(item);
      [from, myFrom, theirFrom] = [old, myTo, theirTo];
    }
  }
  return joined;
}
