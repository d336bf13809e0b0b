/**
 * Joins two texts that were made from the same one: lines, rows of tables and words, each by what both have changed of it. Where it
 * isn't certain what belongs where, nothing is joined.
 */
import { countEach, isAddedTo, thingsIn, type Version, versionOf } from './lineChanges';
import { equalPairs, joinParts } from './sequences';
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

type Lines = readonly Line[];
const ticksIn = (lines: readonly Mark[]) => lines.map(({ ticks }) => ticks).join('');
const areEqual = (lines: readonly Mark[], others: readonly Mark[]) =>
  lines.length === others.length &&
  lines.every(({ key, form }, i) => key === others[i]!.key && form === others[i]!.form);

/** A change by one of the two stands. Null if it isn't certain which box is which. */
function joinTicks(old: string, mine: string, theirs: string): string | null {
  if (mine === theirs || theirs === old) return mine;
  if (mine === old) return theirs;
  if (mine.length !== old.length || theirs.length !== old.length) return null;
  return Array.from(old, (tick, i) => (mine[i] === tick ? theirs[i] : mine[i])).join('');
}
function withTicksOf(lines: Lines, ticks: string): Lines {
  let at = 0;
  return ticks === ticksIn(lines)
    ? lines
    : lines.map((line) => ({ ...line, ticks: ticks.slice(at, (at += line.ticks.length)) }));
}

/** Unchanged lines are as they were there, and lists that one has joined are one. */
const withRestOf = (lines: Lines, others: Lines): Lines =>
  lines.map((line, i) => {
    const other = others.at(i - lines.length);
    if (!other || (other.cut <= line.cut && other.markup === line.markup)) return line;
    const cut = Math.max(line.cut, other.cut);
    return other.form === line.form ? { ...other, cut, ticks: line.ticks } : { ...line, cut };
  });

/** How well new lines go on the lists around them and each other's if they stand in this order. */
const fitOf = (above: Line | undefined, first: Lines, second: Lines, below: Line | undefined): number =>
  [
    [above, first[0]],
    [first.at(-1), second[0]],
    [second.at(-1), below],
  ].reduce((sum, [a, b]) => sum + countShared(a?.lists ?? [], b?.lists ?? []), 0);
/** Deeper items first, words below the list last: so each stays below the item it was written below, in one list. */
function inOneList(list: string | undefined, first: Lines, second: Lines): Lines {
  const depthOf = ({ lists }: Line) => (lists[0] === list ? lists.length : 0);
  const waiting = [...first];
  const lines = second.flatMap((line) => {
    const end = waiting.findIndex((other) => depthOf(other) < depthOf(line));
    return [...waiting.splice(0, end < 0 ? waiting.length : end), line];
  });
  return [...lines, ...waiting];
}
/** Both have added lines. Null if they have put something else in place of the same one. */
function joinAdded(
  mine: Lines,
  theirs: Lines,
  [above, below]: readonly (Line | undefined)[],
  [isMineInPlace, isTheirsInPlace]: readonly boolean[],
): Lines | null {
  if (!mine.length || !theirs.length) return [...mine, ...theirs];
  if (isMineInPlace && isTheirsInPlace) {
    const isBlank = (lines: Lines) => lines.every(({ key }) => !key);
    return isBlank(mine) ? theirs : isBlank(theirs) ? mine : null;
  }
  const isMineFirst =
    isMineInPlace ||
    (!isTheirsInPlace && fitOf(above, mine, theirs, below) >= fitOf(above, theirs, mine, below));
  return isMineFirst ? inOneList(above?.lists[0], mine, theirs) : inOneList(above?.lists[0], theirs, mine);
}

/** For each new line, the old place at which it stands, and that of the last line before it that both still have. */
function placesIn(old: readonly Mark[], { lines, kept }: Version, other: Version) {
  const olds = new Map([...kept].map(([i, j]) => [j, i]));
  let [place, last] = [0, 0];
  return lines.map((_, j) => {
    const i = olds.get(j);
    if (i === undefined) return { place, last };
    place = Math.max(place, i + 1);
    if (old[i]!.key && other.kept.has(i)) last = place;
    return null;
  });
}
/** What both have added counts as if it had been there before. */
function withShared(old: readonly Mark[], mine: Version, theirs: Version): readonly Mark[] {
  const [places, theirPlaces] = [placesIn(old, mine, theirs), placesIn(old, theirs, mine)];
  const [markups, theirMarkups] = [mine, theirs].map(({ lines }) =>
    lines.map(({ key, markup }) => key && markup),
  ) as [string[], string[]];
  const shared = new Map<number, Mark[]>();
  let at = 0;
  for (const [j, k] of equalPairs(markups, theirMarkups)) {
    const [one, other, line] = [places[j], theirPlaces[k], mine.lines[j]!];
    if (!one || one.last !== other?.last || !line.key) continue;
    at = Math.max(at, one.place, other.place);
    const lines = shared.get(at) ?? [];
    shared.set(at, [...lines, { ...line, ticks: line.ticks.replaceAll('1', '0') }]);
  }
  return shared.size
    ? [...old, null].flatMap((line, i) => [...(shared.get(i) ?? []), ...(line ? [line] : [])])
    : old;
}

const CELL = /(<t[dh]\b[^>]*>)/;
const ROW = /^<tr\b/;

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
/** Whether columns still mean the same: a table's first row may only be added to, and no row has its words in other cells. */
function hasColumnsOf(old: Lines, { lines, kept }: Version): boolean {
  const cellsOf = ({ markup }: Line) => wordsIn(markup).sort().join();
  const wordsOf = ({ markup }: Line) => textOf(markup).split(' ').sort().join(' ');
  const cells = new Map(old.map((row) => [wordsOf(row), cellsOf(row)]));
  const first = lines[kept.get(1) ?? -1];
  const isShifted = (row: Line) => (cells.get(wordsOf(row)) ?? cellsOf(row)) !== cellsOf(row);
  return first !== undefined && isAddedTo(old[1]!, first) && !lines.some(isShifted);
}
function joinTables(tables: readonly string[]): string | null {
  const [old, mine, theirs] = tables.map(rowsIn);
  if (!old || !mine || !theirs || mine.width !== old.width || theirs.width !== old.width) return null;
  const versions = [mine, theirs].map(({ lines }) => versionOf(old.lines, lines)) as [Version, Version];
  const rows = versions.every((one) => hasColumnsOf(old.lines, one)) && joinLines(old.lines, ...versions);
  const end = eitherOf(old.end, mine.end, theirs.end);
  return rows && end !== null
    ? rows.map(({ markup, ticks }) => withTicks(markup, ticks)).join('') + end
    : null;
}

/** Joins what two have made of one line, or of several that one has parted or put together. */
function joinChanged(old: readonly Mark[], mine: Lines, theirs: Lines): Line | null {
  const [first, ...others] = [...mine, ...theirs] as [Line, ...Line[]];
  const versions = [old, mine, theirs];
  const isOne = versions.every(({ length }) => length === 1);
  if (others.some(({ lists }) => lists.join() !== first.lists.join())) return null;
  if (old.some(({ markup }) => markup === undefined)) return null;
  const markups = versions.map((lines) =>
    lines.map(({ markup }) => withElement(markup!)).join(first.lists.length ? '</li>' : ''),
  );
  const line = { ...first, key: 'joined', cut: Math.max(mine[0]!.cut, theirs[0]!.cut) };
  if (isOne && markups.every((markup) => markup.includes('<table'))) {
    const table = joinTables(markups.map((markup, k) => withTicks(markup, versions[k]![0]!.ticks)));
    return table === null ? null : { ...line, ...contentOf(table), key: 'joined' };
  }
  const ticks = joinTicks(ticksIn(old), ticksIn(mine), ticksIn(theirs));
  let markup: string | null = null;
  if (isOne && markups.every((row) => ROW.test(row))) {
    if (isAddedTo(old[0]!, mine[0]!) && isAddedTo(old[0]!, theirs[0]!))
      markup = joinCells(markups.map((row) => row.split(CELL)));
  } else if (!markups.some((one) => OBJECT.test(one))) markup = joinWords(markups);
  return markup === null || ticks === null ? null : { ...line, ticks, markup };
}

/** New lines stay in the lists around them when the other has made lists of another kind of these. */
function inListsOf(old: readonly Mark[], { lines, kept, cuts }: Version, other: Version): Version {
  const lists = new Map<Line | undefined, readonly string[]>();
  for (const [i, j] of kept) {
    const [line, theirs] = [lines[j]!, other.lines[other.kept.get(i) ?? -1]];
    if (theirs) lists.set(line, line.form === old[i]!.form ? theirs.lists : line.lists);
  }
  const follow = (line: Line, j: number) => {
    const beside = [lines[j - 1], lines[j + 1]].find(
      (one) => lists.has(one) && one?.lists[0] === line.lists[0],
    );
    if (!beside || lists.has(line)) return line;
    const [now, end] = [lists.get(beside)!, countShared(line.lists, beside.lists)];
    const listsNow = line.lists.map((tag, depth) => (depth < end && now[depth]) || tag);
    lists.set(line, listsNow);
    return { ...line, lists: listsNow };
  };
  const isChanged = [...lists].some(([line, now]) => line!.lists.join() !== now.join());
  return { lines: isChanged ? lines.map(follow) : lines, kept, cuts };
}

/** How often all versions have each item, if that differs. */
function countDifferent(versions: readonly (readonly string[])[]): [item: string, counts: number[]][] {
  const counts = versions.map(countEach);
  return [...new Set(counts.flatMap((count) => [...count.keys()]))].flatMap((item) => {
    const all = counts.map((count) => count.get(item) ?? 0);
    return new Set(all).size > 1 ? [[item, all]] : [];
  });
}
/** Whether each word is there as often as both changes explain, and no line twice that both have added. */
function isExplained(old: readonly Mark[], mine: Lines, theirs: Lines, joined: Lines): boolean {
  const lines = countDifferent(
    [old, mine, theirs, joined].map((all) => all.map(({ markup = '' }) => markup)),
  );
  const words: string[][] = [[], [], [], []];
  for (const [markup, counts] of lines) {
    const own = [...wordsIn(markup, '$1 '), ...thingsIn(markup)];
    const [before, my, their, now] = counts as [number, number, number, number];
    if (own.length && now > Math.max(my, their) && Math.min(my, their) > before) return false;
    for (const [k, count] of counts.entries())
      for (let n = 0; n < count; n++) for (const word of own) words[k]!.push(word);
  }
  return countDifferent(words).every(([, counts]) => {
    const [before, my, their, now] = counts as [number, number, number, number];
    const both = my + their - before;
    // They may have written or deleted the same one.
    const same =
      (my - before) * (their - before) > 0 ? (my > before ? Math.max(my, their) : Math.min(my, their)) : both;
    return (now - both) * (now - same) <= 0;
  });
}

function joinLines(before: readonly Mark[], myVersion: Version, theirVersion: Version): Lines | null {
  let [mine, theirs] = [
    inListsOf(before, myVersion, theirVersion),
    inListsOf(before, theirVersion, myVersion),
  ];
  const old = withShared(before, mine, theirs);
  if (old !== before) [mine, theirs] = [versionOf(old, mine.lines), versionOf(old, theirs.lines)];
  const joined = joinParts(
    mine.cuts,
    theirs.cuts,
    ([start, end], [myStart, myEnd], [theirStart, theirEnd]) => {
      const was = old.slice(start, end);
      const [my, their] = [mine.lines.slice(myStart, myEnd), theirs.lines.slice(theirStart, theirEnd)];
      const isKept = ({ kept }: Version) => was.every((_, n) => kept.has(start + n));
      const isOnlyMine = areEqual(was, their) && !areEqual(was, my);
      if (isOnlyMine || areEqual(was, my) || areEqual(my, their)) {
        const [now, other, version] = isOnlyMine ? [my, their, mine] : [their, my, theirs];
        const ticks = joinTicks(ticksIn(was), ticksIn(my), ticksIn(their));
        if (isKept(version)) return ticks === null ? null : withRestOf(withTicksOf(now, ticks), other);
        // Who has ticked a line that is gone needs no tick any more, unless it was moved.
        if (other.every(({ key, ticks }, i) => !key || ticks === was[i]?.ticks)) return now;
        const places = new Set(version.kept.values());
        const isMoved = ({ key }: Line, j: number) => !places.has(j) && was.some((line) => line.key === key);
        return version.lines.some(isMoved) ? null : now;
      }
      if (was.every(({ key }) => !key)) {
        // New lines come before a blank one that both still have.
        const rest = my.at(-1)?.key === '' && their.at(-1)?.key === '' ? their.slice(-1) : [];
        const newIn = (lines: Lines) => lines.slice(0, lines.length - rest.length);
        const around = [mine.lines[myStart - 1], theirs.lines[theirEnd]];
        const areInPlace = [mine, theirs].map(
          ({ kept }) => Boolean(old[start - 1]?.key) && !kept.has(start - 1),
        );
        const added = joinAdded(newIn(my), newIn(their), around, areInPlace);
        return added && [...added, ...rest];
      }
      // One has taken all of them out, and the other some.
      const isRest = (lines: Lines) => lines.every((line) => was.some((one) => areEqual([one], [line])));
      if (!(my.length && their.length) && isRest([...my, ...their])) return [];
      const both = isKept(mine) && isKept(theirs) && joinChanged(was, my, their);
      return both ? [both] : null;
    },
  );
  return joined && isExplained(before, mine.lines, theirs.lines, joined) ? joined : null;
}

/** Whether their text has all of mine, and nothing that I have deleted. It may come again, since the service's answer was lost. */
function hasAll(old: readonly Mark[], mine: Lines, theirs: Lines): boolean {
  const { kept } = versionOf(mine, theirs);
  const isThere = (line: Line, j: number) => {
    const now = theirs[kept.get(j) ?? -1];
    return now?.lists.join() === line.lists.join() && now.ticks === line.ticks && isAddedTo(line, now);
  };
  const wordsOf = (lines: readonly Mark[]) => lines.flatMap(({ markup = '' }) => wordsIn(markup));
  const isLess = ([, [before, my, their]]: [string, number[]]) => my! >= before! || their! <= my!;
  return (
    new Set(kept.values()).size === kept.size &&
    mine.every((line, j) => !line.key || isThere(line, j)) &&
    countDifferent([old, mine, theirs].map(wordsOf)).every(isLess)
  );
}

/** `marks` are those of the text that both were made from. Null if the two can't be joined. */
export function joinTexts(marks: string, myText: string, theirText: string): string | null {
  const [mine, theirs] = [linesIn(myText), linesIn(theirText)];
  const old = marksIn(marks, [...theirs, ...mine]);
  const lines = joinLines(old, versionOf(old, mine), versionOf(old, theirs));
  if (!lines) return hasAll(old, mine, theirs) ? theirText : null;
  const isWhole = (text: Lines) => text.length === lines.length && text.every((line, i) => line === lines[i]);
  return isWhole(theirs) ? theirText : isWhole(mine) ? myText : textWith(lines);
}
