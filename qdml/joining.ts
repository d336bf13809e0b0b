/** Joins two texts that were made from the same one, line by line. Whatever can't be joined with certainty isn't. */
import {
  contentOf,
  countShared,
  type Line,
  linesIn,
  type Mark,
  marksIn,
  OBJECT,
  textOf,
  textWith,
  withElement,
  withTicks,
} from './textLines';
import { eitherOf, joinWords, wordsIn } from './words';

const MOST_LINES = 1000;
/** In lines that both have changed. */
const MOST_LETTERS = 40_000;
/** To find out which line has become which. */
const MOST_COMPARED = 500_000;
/** How many lines may be between the parts of one. */
const FARTHEST = 3;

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
  /** Lines that were changed and moved, or may as well come from another one. Nobody can tell where others' words belong in them. */
  vague: Map<number, Line>;
}
/** A new line that comes from an old one. */
interface Like {
  i: number;
  j: number;
  /** How many words both have. */
  shared: number;
  /** Old lines from which it may have come as well. */
  others: number[];
  /** Another new line has as much of the old one. */
  isVague: boolean;
}
/**
 * Pairs lines that were changed: a new one belongs to the old one with which it shares most words, if that is more than half, and an
 * old one has only the best of those.
 */
function likePairs(
  old: readonly Mark[],
  lines: readonly Line[],
  olds: readonly number[],
  nows: readonly number[],
): Like[] {
  if (!olds.length || !nows.length) return [];
  const most = Math.max(200, MOST_COMPARED / (olds.length + nows.length));
  const places = new Map<string, number[]>();
  const sizes = new Map<number, number>();
  /** Of short lines, a half-written word may be all there is. */
  const short = new Map<number, Set<string>>();
  for (const i of olds) {
    const words = recognized(old[i]!, most);
    sizes.set(i, words.size);
    if (words.size < 3) short.set(i, words);
    for (const word of words) {
      const found = places.get(word);
      if (found) found.push(i);
      else places.set(word, [i]);
    }
  }
  const best = new Map<number, Like>();
  for (const j of nows) {
    const words = recognized(lines[j]!, most);
    const counts = new Map<number, number>();
    for (const word of words) for (const i of places.get(word) ?? []) counts.set(i, (counts.get(i) ?? 0) + 1);
    for (const [i, few] of short) {
      const count = countIn(few, words);
      if (count) counts.set(i, count);
    }
    // Of several, the one that lacks least.
    const order = (a: Pair, b: Pair) => b[1] - a[1] || sizes.get(a[0])! - sizes.get(b[0])!;
    const [first, second] = [...counts].sort((a, b) => order(a, b) || a[0] - b[0]);
    if (!first) continue;
    const [i, shared] = first;
    if (2 * shared <= Math.min(sizes.get(i)!, words.size)) continue;
    const others = second && !order(first, second) ? [second[0]] : [];
    const other = best.get(i);
    if (!other || shared > other.shared) best.set(i, { i, j, shared, others, isVague: false });
    if (other && 2 * shared > sizes.get(i)!) best.get(i)!.isVague = true;
  }
  return [...best.values()];
}
/** What a line is known by. A blank table is still the same one. */
const recognized = ({ markup = '', place }: Pick<Mark, 'markup' | 'place'>, most?: number): Set<string> =>
  new Set([
    ...wordsIn(markup.slice(0, most)),
    ...(place === undefined ? [] : [`#${place}`]),
    ...(markup.includes('<table') ? ['#'] : []),
  ]);

/** How many of the words are among the others. A half-written one may have been finished. */
const countIn = (words: ReadonlySet<string>, others: ReadonlySet<string>): number =>
  [...words].filter((word) => others.has(word) || [...others].some((other) => other.startsWith(word))).length;

const range = (from: number, to: number) => Array.from({ length: to - from }, (_, n) => from + n);
/** The words that a line has more often than another one. */
function wordsBeyond(line: Mark, other: Mark): Set<string> {
  const counts = new Map<string, number>();
  for (const word of wordsIn(line.markup ?? '')) counts.set(word, (counts.get(word) ?? 0) + 1);
  for (const word of wordsIn(other.markup ?? '')) counts.set(word, (counts.get(word) ?? 0) - 1);
  return new Set([...counts].flatMap(([word, count]) => (count > 0 ? word : [])));
}
/** Whether an old line has become part of another one. */
function isJoinedTo(old: Mark, other: Mark, now: Line): boolean {
  const [words, added] = [recognized(old), wordsBeyond(now, other)];
  return words.size > 0 && 2 * [...words].filter((word) => added.has(word)).length >= words.size;
}
/** Whether a new line has most of what an old one has lost, up to its end or from its beginning on. */
function isPart(line: Line, old: Mark, now: Line, isBelow: boolean): boolean {
  const [words, present] = [recognized(line), recognized(now)];
  const lost = new Set([...wordsBeyond(old, now)].filter((word) => !countIn(new Set([word]), present)));
  const edge = new Set([wordsIn(old.markup ?? '').at(isBelow ? -1 : 0)!]);
  const isCut = countIn(edge, lost) > 0 && countIn(edge, words) > 0;
  return isCut && 2 * countIn(lost, words) > Math.min(lost.size, words.size);
}
/**
 * Puts the parts of old lines together that somebody has parted: each is still one line for the others. Null if none was. If other
 * lines are between the parts, the old one is added to the vague ones.
 */
function withWholeLines(
  old: readonly Mark[],
  lines: readonly Line[],
  like: readonly Like[],
  fresh: ReadonlySet<number>,
  vague: Map<number, Line>,
): Line[] | null {
  const out = [...lines] as (Line | undefined)[];
  const paired = new Set(like.map(({ j }) => j));
  for (const { i, j } of like)
    for (const step of [-1, 1]) {
      let [at, between] = [j + step, 0];
      const isOther = (line: Line) =>
        line.key && fresh.has(at) && !paired.has(at) && !isPart(line, old[i]!, lines[j]!, step > 0);
      while (lines[at] && between < FARTHEST && (!lines[at]!.key || isOther(lines[at]!))) {
        if (lines[at]!.key) between++;
        at += step;
      }
      if (!lines[at]?.key || !fresh.has(at) || paired.has(at) || between === FARTHEST) continue;
      const all = lines.slice(Math.min(at, j), Math.max(at, j) + 1);
      const [first] = all as [Line];
      const areAlike = all.every(
        (line) => line.lists.join() === first.lists.join() && !/<t[dr]\b/.test(line.markup),
      );
      if (between || !areAlike) vague.set(i, lines[at]!);
      // A third part is found when these are one line.
      else if (out[j] && out[at]) {
        const ticks = all.map((line) => line.ticks).join('');
        const markup = all.map((line) => line.markup).join(first.lists.length ? '</li>' : '');
        out.fill(undefined, Math.min(at, j), Math.max(at, j) + 1);
        out[j] = { ...first, ...contentOf(markup), ticks };
        break;
      }
    }
  const whole = out.filter((line) => line !== undefined);
  return whole.length < lines.length ? whole : null;
}

function courseOf(old: readonly Mark[], lines: readonly Line[]): Course | null {
  if (countLeft(old, lines) > MOST_LINES) return null;
  const equal = equalPairs(old, lines);
  const end: Pair = [old.length, lines.length];
  const [stay, known] = [new Set(equal.map(([i]) => i)), new Set(equal.map(([, j]) => lines[j]))];
  const others = new Map(lines.flatMap((line) => (line.key && !known.has(line) ? [[line.key, line]] : [])));
  const moved = old.map(({ key }, i) => (stay.has(i) ? undefined : others.get(key)));
  const arrived = new Set(moved);

  const olds = range(0, old.length).filter((at) => old[at]!.key && !stay.has(at) && !moved[at]);
  const nows = range(0, lines.length).filter(
    (at) => lines[at]!.key && !known.has(lines[at]) && !arrived.has(lines[at]),
  );
  const like = likePairs(old, lines, olds, nows);
  const areInOrder = (a: Like, [i, j]: Pair) => (a.i - i) * (a.j - j) > 0;
  const inPlace = like.filter(
    (one) =>
      equal.every((pair) => areInOrder(one, pair)) &&
      like.every(
        (other) => other === one || other.shared < one.shared || areInOrder(one, [other.i, other.j]),
      ),
  );
  const vague = new Map<number, Line>();
  const whole = withWholeLines(old, lines, inPlace, new Set(nows), vague);
  if (whole) return courseOf(old, whole);
  for (const one of like) {
    if (one.isVague || one.others.length || !inPlace.includes(one)) vague.set(one.i, lines[one.j]!);
    for (const other of one.others) if (!like.some(({ i }) => i === other)) vague.set(other, lines[one.j]!);
  }
  // Of lines that were joined, the first stands for all.
  const taken = new Map(inPlace.map((one) => [one.i, one]));
  for (const [n, i] of olds.entries())
    for (const one of [taken.get(olds[n - 1]!), taken.get(olds[n + 1]!)])
      if (one && !taken.has(i) && isJoinedTo(old[i]!, old[one.i]!, lines[one.j]!)) {
        vague.set(i, lines[one.j]!).set(one.i, lines[one.j]!);
        one.i = Math.min(one.i, i);
      }
  const pairs = [...equal, ...inPlace.map(({ i, j }): Pair => [i, j]), end].sort(([a], [b]) => a - b);
  const course: Course = { lines, kept: old.map(() => undefined), moved, fresh: [], vague };
  let [i, j] = [0, 0];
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
      if (one?.form !== form && part.vague.get(i)?.markup !== whole.vague.get(i)?.markup) return false;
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

/** Whether the line above or below has more than half of its words, too. One of them is easily taken for the other. */
function isLikeNext(old: readonly Mark[], i: number): boolean {
  const words = recognized(old[i]!);
  const next = [old.slice(0, i).findLast(({ key }) => key), old.slice(i + 1).find(({ key }) => key)];
  return next.some((line) => {
    const others = recognized(line ?? {});
    return 2 * [...words].filter((word) => others.has(word)).length > Math.min(words.size, others.size);
  });
}
/** Whether words were only added to it. */
function hasWordsOf(line: Line, { markup = '' }: Mark): boolean {
  const words = wordsIn(line.markup).sort();
  let at = -1;
  return wordsIn(markup)
    .sort()
    .every((word) => (at = words.indexOf(word, at + 1)) >= 0);
}

/** Whether it still has more than half of the old words. A half-written one may have been finished. */
function comesFrom(line: Line, old: Mark): boolean {
  const words = recognized(old);
  return 2 * countIn(words, recognized(line)) > words.size;
}

/** Joins what two have made of one line. Null if it isn't certain what belongs where. */
function joinLine(old: readonly Mark[], i: number, mine: Line, theirs: Line): Line | null {
  const { markup, ticks } = old[i]!;
  if (markup === undefined || mine.lists.join() !== theirs.lists.join()) return null;
  if (!comesFrom(mine, old[i]!) || !comesFrom(theirs, old[i]!)) return null;
  if (isLikeNext(old, i) && !(hasWordsOf(mine, old[i]!) && hasWordsOf(theirs, old[i]!))) return null;
  const versions = [markup, mine.markup, theirs.markup] as const;
  if (versions.every((one) => one.includes('<table'))) {
    const all = [ticks, mine.ticks, theirs.ticks].map((own, k) => withTicks(versions[k]!, own));
    const table = joinTables(all);
    return table === null ? null : { ...mine, ...contentOf(table), key: JOINED };
  }
  const ticksNow = ticksOf(ticks, mine.ticks, theirs.ticks);
  let joined: string | null = null;
  if (versions.every((one) => one.startsWith('<tr')))
    joined = joinCells(versions.map((row) => row.split(CELL)));
  else if (!versions.some((one) => OBJECT.test(one))) joined = joinWords(versions.map(withElement));
  return joined === null || ticksNow === null
    ? null
    : { ...mine, key: JOINED, ticks: ticksNow, markup: joined };
}
const wordsOf = (markup: string) => textOf(markup).split(' ').sort().join(' ');
const JOINED = 'joined';
const CELL = /(<t[dh]\b[^>]*>)/;

function joinCells([old, mine, theirs]: readonly string[][]): string | null {
  const cells = old!.map((cell, i) => eitherOf(cell, mine![i]!, theirs![i]!));
  return cells.includes(null) ? null : cells.join('');
}
/** A table as lines: what stands before its rows, and these. Null if its cells don't stand one below the other. */
function rowsIn(table: string): { lines: Line[]; end: string; width: number } | null {
  const parts = table.split(/(<tr\b.*?<\/tr>)/s);
  const end = parts.pop()!;
  const widths = new Set(parts.flatMap((part, i) => (i % 2 ? part.split(CELL).length : [])));
  const isPlain = widths.size === 1 && !parts.some((part, i) => i && i % 2 === 0 && part.trim());
  if (!isPlain || /(?:col|row)span=|<table\b.*<table\b/s.test(table)) return null;
  const lines = parts
    .filter((_, i) => i === 0 || i % 2)
    .map((part, i) => ({ ...contentOf(part), ...(i === 0 && { key: 'head' }), lists: [], cut: 0, end: 0 }));
  return { lines, end, width: [...widths][0]! };
}
function joinTables(versions: readonly string[]): string | null {
  const [old, mine, theirs] = versions.map(rowsIn);
  if (!old || !mine || !theirs || mine.width !== old.width || theirs.width !== old.width) return null;
  // While no row has come or gone, blank and equal ones are known by their places.
  const keys = old.lines.map(({ key }) => key);
  const isVague = ({ key, markup }: Line) => !textOf(markup) || keys.indexOf(key) !== keys.lastIndexOf(key);
  const vague = new Set(
    old.lines
      .slice(1)
      .filter(isVague)
      .map(({ key }) => key),
  );
  const isInPlace = (row: Line, next: Line | undefined) =>
    next && (vague.has(row.key) || row.key === next.key || comesFrom(next, row));
  const [rows, myRows, theirRows] = [old, mine, theirs].map(({ lines }) => {
    const areInPlace = lines.length === keys.length && old.lines.every((row, i) => isInPlace(row, lines[i]));
    return lines.map((line, i) => {
      const isKnown = i > 0 && areInPlace;
      const key = vague.has(line.key) && isKnown ? `${line.key} ${i}` : line.key;
      return { ...line, key, place: isKnown && (lines !== old.lines || vague.has(line.key)) ? i : undefined };
    });
  }) as [Line[], Line[], Line[]];
  const joined = joinLines(rows, myRows, theirRows);
  const end = eitherOf(old.end, mine.end, theirs.end);
  return joined && end !== null
    ? joined.map(({ markup, ticks }) => withTicks(markup, ticks)).join('') + end
    : null;
}
/** Whether a table's columns still mean the same: their first row may only be added to, or go, and no row has its words in other cells. */
function hasColumnsOf(old: readonly Mark[], { lines, kept, moved, fresh }: Course): boolean {
  const [, first] = old;
  if (!first?.markup?.startsWith('<tr')) return true;
  const apart = new Map(old.map(({ markup = '' }) => [wordsOf(markup), wordsIn(markup).sort().join()]));
  const isShifted = ({ markup }: Line) =>
    (apart.get(wordsOf(markup)) ?? wordsIn(markup).sort().join()) !== wordsIn(markup).sort().join();
  if (lines.some(isShifted)) return false;
  if (moved[1]) return true;
  return kept[1] ? hasWordsOf(kept[1], first) : !fresh.some(({ line }) => line === lines[1]);
}

/** What becomes of each old line. Null if both have changed the same one, and differently. */
function joinOldLines(old: readonly Mark[], mine: Course, theirs: Course): (Line | undefined)[] | null {
  const joined: (Line | undefined)[] = [];
  let letters = 0;
  for (const [i, { key, form, ticks }] of old.entries()) {
    const [x, y] = [mine.kept[i], theirs.kept[i]];
    let line = x?.form === form ? y : x;
    if (!key) {
      const isGone = !x || !y;
      if (isGone && isWrittenAt(mine, i) && isWrittenAt(theirs, i)) line = x ?? y;
      else if (isGone) line = undefined;
    } else if (x?.form !== form && y?.form !== form) {
      // Both have changed it, or taken it out.
      // A row that one has typed over may be a new one of the other, in another place.
      const isRow = old[i]!.markup?.startsWith('<tr');
      if (isRow && !x && !y && mine.fresh.length && theirs.fresh.length) return null;
      if (mine.vague.get(i)?.markup !== theirs.vague.get(i)?.markup) return null;
      if (x?.markup !== y?.markup || x?.form !== y?.form || !mine.moved[i] !== !theirs.moved[i]) {
        letters += Math.max(...[old[i]!, x, y].map((line) => line?.markup?.length ?? 0));
        const isSure = x && y && letters <= MOST_LETTERS;
        const both = isSure ? joinLine(old, i, x, y) : null;
        if (!both) return null;
        joined.push({ ...both, cut: Math.max(x!.cut, y!.cut) });
        continue;
      }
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

/**
 * Whether each word of the lines that both have changed is there as often as in one of the texts, or as often as both changes
 * explain. It wouldn't be if both had moved it, for example.
 */
function hasEachWord(
  old: readonly Mark[],
  joined: readonly (Line | undefined)[],
  lines: readonly Line[],
  mine: Course,
  theirs: Course,
): boolean {
  const left = new Map<string, number>();
  const add = (line: Pick<Mark, 'markup'>, by: number, counts = left) => {
    for (const word of wordsIn(line.markup ?? '', '$1 '))
      if (counts === left || left.get(word)) counts.set(word, (counts.get(word) ?? 0) + by);
  };
  for (const [i, line] of old.entries()) {
    const [x, y] = [mine.kept[i], theirs.kept[i]];
    if (!line.key || !line.markup || !x || !y || x.form === line.form || y.form === line.form) continue;
    for (const one of [x, y]) add(one, 1);
    for (const one of [line, joined[i]!]) add(one, -1);
  }
  if (![...left.values()].some(Boolean)) return true;
  const [now, my, their] = [lines, mine.lines, theirs.lines].map((all) => {
    const counts = new Map<string, number>();
    for (const line of all) add(line, 1, counts);
    return counts;
  });
  return [...left].every(([word, by]) => {
    const more = (now!.get(word) ?? 0) - Math.max(my!.get(word) ?? 0, their!.get(word) ?? 0);
    return !by || more * by >= 0;
  });
}

/** Whether no line is there more often than in one of the texts. */
function isEachOnce(joined: readonly Line[], mine: Course, theirs: Course): boolean {
  const [inMine, inTheirs] = [countWords(mine.lines), countWords(theirs.lines)];
  return [...countWords(joined)].every(
    ([key, count]) => key === JOINED || count <= Math.max(inMine.get(key) ?? 0, inTheirs.get(key) ?? 0),
  );
}
function countWords(lines: readonly Line[]): Map<string, number> {
  const counts = new Map<string, number>();
  for (const { key } of lines) if (key) counts.set(key, (counts.get(key) ?? 0) + 1);
  return counts;
}

function joinLines(
  old: readonly Mark[],
  myLines: readonly Line[],
  theirLines: readonly Line[],
): readonly Line[] | null {
  const [mine, theirs] = [courseOf(old, myLines), courseOf(old, theirLines)];
  if (!mine || !theirs || !hasColumnsOf(old, mine) || !hasColumnsOf(old, theirs)) return null;
  // Changes that wait since an earlier version don't tell what their lines were, so the others must still have these.
  const isUnknown = ({ key, markup }: Mark, i: number) =>
    key && markup === undefined && !theirs.kept[i] && !theirs.moved[i];
  if (old.some(isUnknown)) return null;
  if (hasAll(old, theirs, mine)) return theirLines;
  if (hasAll(old, mine, theirs)) return myLines;
  const joined = joinOldLines(old, mine, theirs);
  const lines = joined && addFresh(old, joined, mine, theirs);
  const isSure = lines && isEachOnce(lines, mine, theirs) && hasEachWord(old, joined, lines, mine, theirs);
  return isSure ? lines : null;
}
/** `marks` are those of the text that both were made from. Null if the two can't be joined. */
export function joinTexts(marks: string, myText: string, theirText: string): string | null {
  const [mine, theirs] = [linesIn(myText), linesIn(theirText)];
  const lines = joinLines(marksIn(marks, mine), mine, theirs);
  if (lines === theirs) return theirText;
  return lines === mine ? myText : lines && textWith(lines);
}
