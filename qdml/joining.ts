/** Joins two texts that were made from the same one, line by line. Whatever can't be joined with certainty isn't. */
import { countShared, type Line, linesIn, type Mark, marksIn, textWith } from './textLines';

const MOST_LINES = 1000;

type Pair = readonly [old: number, now: number];
/** How many lines are left after equal beginnings and ends. */
function countLeft(old: readonly Mark[], now: readonly Mark[]): number {
  const [shorter, longer] = [old.length, now.length].sort((a, b) => a - b) as [number, number];
  let [start, end] = [0, 0];
  while (start < shorter && old[start]!.key === now[start]!.key) start++;
  while (end < shorter - start && old.at(-1 - end)!.key === now.at(-1 - end)!.key) end++;
  return longer - start - end;
}

/** Pairs the lines with equal words, as many as possible. */
function equalPairs(old: readonly Mark[], now: readonly Mark[]): Pair[] {
  const worded = (lines: readonly Mark[]) => lines.flatMap(({ key }, i) => (key ? [i] : []));
  const [a, b] = [worded(old), worded(now)];
  const isSame = (i: number, j: number) => old[a[i]!]!.key === now[b[j]!]!.key;
  let start = 0;
  while (start < a.length && start < b.length && isSame(start, start)) start++;
  let [endA, endB] = [a.length, b.length];
  while (endA > start && endB > start && isSame(endA - 1, endB - 1)) [endA, endB] = [endA - 1, endB - 1];
  const pairs = a.slice(0, start).map((i, n): Pair => [i, b[n]!]);
  /** How many pairs there are from each place to the end. */
  const width = endB - start + 1;
  const counts = new Uint16Array((endA - start + 1) * width);
  const at = (i: number, j: number) => (i - start) * width + j - start;
  for (let i = endA - 1; i >= start; i--)
    for (let j = endB - 1; j >= start; j--)
      counts[at(i, j)] = isSame(i, j)
        ? counts[at(i + 1, j + 1)]! + 1
        : Math.max(counts[at(i + 1, j)]!, counts[at(i, j + 1)]!);
  for (let [i, j] = [start, start]; i < endA && j < endB; )
    if (isSame(i, j)) pairs.push([a[i++]!, b[j++]!]);
    else if (counts[at(i + 1, j)]! >= counts[at(i, j + 1)]!) i++;
    else j++;
  return [...pairs, ...a.slice(endA).map((i, n): Pair => [i, b[endB + n]!])];
}

/** A line that wasn't in the old text. */
interface Fresh {
  line: Line;
  /** The old line in whose place it stands, or before which. */
  at: number;
  isInPlace: boolean;
  /** The nearest old lines with words around it that are still there. */
  after: number;
  before: number;
}
/** What has become of the old lines in a text. */
interface Course {
  lines: readonly Line[];
  /** What each old line is now, if it is still there or has been changed. */
  kept: (Line | undefined)[];
  /** Where each old line is now, if it stands elsewhere. */
  moved: (Line | undefined)[];
  fresh: Fresh[];
}
/** Whether one of them may have become the other: they have more than half of their words in common. */
const isLike = ({ words }: Mark, { words: others }: Mark): boolean =>
  2 * words.filter((word) => others.includes(word)).length > Math.min(words.length, others.length);

function courseOf(old: readonly Mark[], lines: readonly Line[]): Course | null {
  if (countLeft(old, lines) > MOST_LINES) return null;
  const equal = equalPairs(old, lines);
  const end: Pair = [old.length, lines.length];
  const [stay, known] = [new Set(equal.map(([i]) => i)), new Set(equal.map(([, j]) => lines[j]))];
  const others = new Map(lines.flatMap((line) => (line.key && !known.has(line) ? [[line.key, line]] : [])));
  const moved = old.map(({ key }, i) => (stay.has(i) ? undefined : others.get(key)));
  const arrived = new Set(moved);

  const pairs: Pair[] = [];
  let [i, j] = [0, 0];
  for (const next of [...equal, end]) {
    for (; j < next[1]; j++) {
      const line = lines[j]!;
      let like = i;
      if (!line.key || arrived.has(line)) continue;
      while (like < next[0] && (!old[like]!.key || moved[like] || !isLike(old[like]!, line))) like++;
      if (like === next[0]) continue;
      pairs.push([like, j]);
      i = like + 1;
    }
    pairs.push(next);
    [i, j] = [next[0] + 1, next[1] + 1];
  }

  const course: Course = { lines, kept: old.map(() => undefined), moved, fresh: [] };
  [i, j] = [0, 0];
  for (const [before, nextJ] of pairs) {
    let at = i;
    for (const line of lines.slice(j, nextJ)) {
      let blank = at;
      while (blank < before && old[blank]!.key) blank++;
      if (!line.key && blank < before) {
        course.kept[blank] = line;
        at = blank + 1;
        continue;
      }
      // As far as lines are gone, new ones stand in their places.
      const isInPlace = Boolean(line.key && at < before && old[at]!.key && !moved[at] && !arrived.has(line));
      course.fresh.push({ line, at, isInPlace, after: i - 1, before });
      if (isInPlace) at++;
    }
    if (before < old.length) course.kept[before] = lines[nextJ];
    [i, j] = [before + 1, nextJ + 1];
  }
  return course;
}

/** The new lines of one text that the other has as well at the same place, and which these are there. */
function twinsOf(a: Course, b: Course): Map<Fresh, Fresh> {
  const twins = new Map<Fresh, Fresh>();
  const free = new Set(b.fresh);
  for (const one of a.fresh)
    for (const other of free)
      if (one.line.markup === other.line.markup && one.after < other.before && other.after < one.before) {
        twins.set(one, other);
        free.delete(other);
        break;
      }
  return twins;
}

/** A change by one of the two stands. Null if both have changed the same line, and differently. */
function ticksOf(old: string, a: string, b: string): string | null {
  if (a === b || b === old) return a;
  if (a === old) return b;
  if (!a || !b) return '';
  if (a.length !== old.length || b.length !== old.length) return null;
  return Array.from(old, (tick, i) => (a[i] === tick ? b[i] : a[i])).join('');
}
/** Nobody knows who ticks a line that both have written. */
const eitherTicks = (a: string, b: string) => ticksOf('0'.repeat(a.length), a, b) ?? b;

/** Whether somebody has written around a blank line. */
const isWrittenAt = ({ fresh }: Course, i: number): boolean =>
  fresh.some(({ line, after, before }) => line.key && after < i && i < before);

/** Whether one text has all that was changed in the other. */
function hasAll(old: readonly Mark[], whole: Course, part: Course): boolean {
  const twins = twinsOf(part, whole);
  return (
    part.fresh.every((one) => {
      const ticks = twins.get(one)?.line.ticks;
      return ticks !== undefined && eitherTicks(one.line.ticks, ticks) === ticks;
    }) &&
    old.every(({ key, form, ticks }, i) => {
      const [one, other] = [part.kept[i], whole.kept[i] ?? whole.moved[i]];
      if (!one) return part.moved[i] ? !whole.kept[i] : !other || (!key && isWrittenAt(part, i));
      if (one.form !== form && one.form !== other?.form) return false;
      return !other || ticksOf(ticks, one.ticks, other.ticks) === other.ticks;
    })
  );
}

/** Lines that are new in a list stay in it when the other has made another kind of list of it. */
function followLists(
  { lines, kept }: Course,
  joined: readonly (Line | undefined)[],
): Map<Line, readonly string[]> {
  const lists = new Map(kept.flatMap((line, i) => (line && joined[i] ? [[line, joined[i].lists]] : [])));
  for (const [j, line] of lines.entries())
    for (const beside of [lines[j - 1], lines[j + 1]]) {
      const now = beside && lists.get(beside);
      if (!now || lists.has(line) || line.lists[0] !== beside.lists[0]) continue;
      const end = countShared(line.lists, beside.lists);
      lists.set(
        line,
        line.lists.map((tag, depth) => (depth < end && now[depth]) || tag),
      );
    }
  return lists;
}

/** What becomes of each old line. Null if both have changed the same one, and differently. */
function joinOldLines(old: readonly Mark[], mine: Course, theirs: Course): (Line | undefined)[] | null {
  const joined: (Line | undefined)[] = [];
  for (const [i, { key, form, ticks }] of old.entries()) {
    const [x, y] = [mine.kept[i], theirs.kept[i]];
    let line = x?.form === form ? y : x;
    if (!key) {
      const isGone = !x || !y;
      if (isGone && isWrittenAt(mine, i) && isWrittenAt(theirs, i)) line = x ?? y;
      else if (isGone) line = undefined;
    } else if (x?.form !== form && y?.form !== form) {
      // Both have changed it, or taken it out.
      if (x?.markup !== y?.markup || x?.form !== y?.form || !mine.moved[i] !== !theirs.moved[i]) return null;
    }
    const now = line && x && y ? ticksOf(ticks, x.ticks, y.ticks) : line?.ticks;
    if (now === null && key) return null;
    joined.push(line && { ...line, ticks: now ?? line.ticks, cut: Math.max(x?.cut ?? 0, y?.cut ?? 0) });
  }
  return joined;
}

/** The ticks of new lines that both have, and of lines that one has ticked and the other moved. */
function ticksOfFresh(
  old: readonly Mark[],
  mine: Course,
  theirs: Course,
  twins: ReadonlyMap<Fresh, Fresh>,
): Map<Line, string | null> {
  const ticksNow = new Map<Line, string | null>();
  for (const [one, other] of twins) ticksNow.set(other.line, eitherTicks(one.line.ticks, other.line.ticks));
  for (const [i, { ticks }] of old.entries())
    for (const [elsewhere, here] of [
      [mine.moved[i], theirs.kept[i]],
      [theirs.moved[i], mine.kept[i]],
    ])
      if (elsewhere && here) ticksNow.set(elsewhere, ticksOf(ticks, elsewhere.ticks, here.ticks));
  return ticksNow;
}

/** How well new lines go on the lists around them and each other's if they stand in this order. */
const fitOf = (
  above: Line | undefined,
  first: readonly Line[],
  second: readonly Line[],
  below?: Line,
): number =>
  [
    [above, first[0]],
    [first.at(-1), second[0]],
    [second.at(-1), below],
  ].reduce((sum, [a, b]) => sum + countShared(a?.lists ?? [], b?.lists ?? []), 0);

/** Deeper items first, words below the list last: so each stays below the item it was written below, in one list. */
function addBoth(out: Line[], first: readonly Line[], second: readonly Line[]): void {
  const list = out.at(-1)?.lists[0];
  const depthOf = ({ lists }: Line) => (lists[0] === list ? lists.length : 0);
  const waiting = [...first];
  for (const line of second) {
    while (waiting.length && depthOf(waiting[0]!) >= depthOf(line)) out.push(waiting.shift()!);
    out.push(line);
  }
  out.push(...waiting);
}

/** Puts the new lines between the old ones. Null if both have written something else in place of the same line. */
function addFresh(
  old: readonly Mark[],
  joined: readonly (Line | undefined)[],
  mine: Course,
  theirs: Course,
): Line[] | null {
  const twins = twinsOf(mine, theirs);
  const shared = new Set([...twins].flat());
  const ticksNow = ticksOfFresh(old, mine, theirs, twins);
  const listsNow = new Map([...followLists(mine, joined), ...followLists(theirs, joined)]);
  const linesOf = (fresh: readonly Fresh[]) =>
    fresh.map(({ line }) => ({
      ...line,
      ticks: ticksNow.get(line) ?? line.ticks,
      lists: listsNow.get(line) ?? line.lists,
    }));
  const out: Line[] = [];
  const [myRest, theirRest] = [[...mine.fresh], [...theirs.fresh]];
  /** Whether I have written something in place of the old line above. What I add below it goes on from there. */
  let isReplacedByMe = false;
  for (let i = 0; i <= old.length; i++) {
    const [my, their] = [takeUpTo(i, myRest), takeUpTo(i, theirRest)];
    /** Whether my new lines come before theirs here. */
    let areMineFirst = isReplacedByMe;
    if (my.before.length && their.before.length) {
      const [a, b, below] = [linesOf(my.before), linesOf(their.before), joined.slice(i).find(Boolean)];
      areMineFirst ||= fitOf(out.at(-1), a, b, below) >= fitOf(out.at(-1), b, a, below);
    }
    /** My new lines since the last one that both have. They are placed together with theirs. */
    let unplaced: Fresh[] = [];
    const placeWith = (theirLines: readonly Fresh[]) => {
      const [a, b] = [linesOf(unplaced), linesOf(theirLines)];
      if (areMineFirst) addBoth(out, a, b);
      else addBoth(out, b, a);
      unplaced = [];
    };
    for (const one of my.before) {
      const twin = twins.get(one);
      const at = twin ? their.before.indexOf(twin) : -1;
      if (at >= 0) {
        placeWith(their.before.splice(0, at));
        out.push(...linesOf(their.before.splice(0, 1)));
      } else if (!twin) unplaced.push(one);
    }
    placeWith(their.before);
    const line = joined[i];
    if (line) out.push(line);
    // Only one of the two may have written something else in place of a line.
    isReplacedByMe = my.instead.some((one) => !shared.has(one));
    if (isReplacedByMe && their.instead.some((one) => !shared.has(one))) return null;
    out.push(...linesOf(isReplacedByMe ? [...their.instead, ...my.instead] : their.instead));
  }
  return out;
}
/** Takes away the first lines, up to those before an old line or in its place. */
function takeUpTo(i: number, fresh: Fresh[]): { before: Fresh[]; instead: Fresh[] } {
  const end = fresh.findIndex(({ at }) => at > i);
  const taken = fresh.splice(0, end < 0 ? fresh.length : end);
  return {
    before: taken.filter(({ isInPlace }) => !isInPlace),
    instead: taken.filter(({ isInPlace }) => isInPlace),
  };
}

/** Whether no line is there more often than in one of the texts. */
function isEachOnce(joined: readonly Line[], mine: Course, theirs: Course): boolean {
  const [inMine, inTheirs] = [countWords(mine.lines), countWords(theirs.lines)];
  return [...countWords(joined)].every(
    ([key, count]) => count <= Math.max(inMine.get(key) ?? 0, inTheirs.get(key) ?? 0),
  );
}
function countWords(lines: readonly Line[]): Map<string, number> {
  const counts = new Map<string, number>();
  for (const { key } of lines) if (key) counts.set(key, (counts.get(key) ?? 0) + 1);
  return counts;
}

/** `marks` are those of the text that both were made from. Null if the two can't be joined. */
export function joinTexts(marks: string, myText: string, theirText: string): string | null {
  const old = marksIn(marks);
  const [mine, theirs] = [courseOf(old, linesIn(myText)), courseOf(old, linesIn(theirText))];
  if (!mine || !theirs) return null;
  if (hasAll(old, theirs, mine)) return theirText;
  if (hasAll(old, mine, theirs)) return myText;
  const joined = joinOldLines(old, mine, theirs);
  const lines = joined && addFresh(old, joined, mine, theirs);
  return lines && isEachOnce(lines, mine, theirs) ? textWith(lines) : null;
}
