/**
 * Joins two texts that were made from the same one: lines, rows of tables and words, each by what both have changed of it. Where it
 * isn't certain what belongs where, nothing is joined.
 */
import { ownNumbersIn, type Version, versionOf } from './lineChanges';
import { SNARFER_NOTE_HEAD, SNARFER_NOTE_TAIL } from './QDMLUtil';
import { type Cut, equalPairs, joinParts, mapVersions, type Range, type Versions } from './sequences';
import { rowPairs, withSameColumns } from './tableChanges';
import { cellsIn, type Table, tableIn, withoutPlaces } from './tables';
import {
  contentOf,
  countShared,
  formOf,
  type Line,
  linesIn,
  type Mark,
  marksIn,
  OBJECT,
  textOf,
  textWith,
  thingsIn,
  withElement,
  withTicks,
} from './textLines';
import { eitherOf, isSure, joinWords, wordsIn } from './words';

type Lines = readonly Line[];
/** In lines that both have changed. */
const MOST_LETTERS = 50_000;
const lengthOf = (lines: Lines) => lines.reduce((sum, { markup }) => sum + markup.length, 0);

const ticksIn = (lines: readonly Mark[]) => lines.map(({ ticks }) => ticks).join('');
/** Neither alone is enough: two lines may have the same by chance. */
const isSame = (line: Mark | undefined, other: Mark | undefined) =>
  line?.key === other?.key && line?.form === other?.form;
const areEqual = (lines: readonly Mark[], others: readonly Mark[]) =>
  lines.length === others.length && lines.every((line, i) => isSame(line, others[i]));

/** A change by one of the two stands. Null if it isn't certain which box is which. */
function joinTicks(lines: Versions<readonly Mark[]>): string | null {
  const { old, mine, theirs } = mapVersions(lines, ticksIn);
  if (mine === theirs || theirs === old) return mine;
  if (mine === old) return theirs;
  // If one has parted a line, its box stays with the beginning.
  const [longer, shorter] = mine.length > theirs.length ? [mine, theirs] : [theirs, mine];
  if (lines.old.length === 1 && old.length === 1 && shorter.length === 1)
    return (longer[0] === old ? shorter : longer[0]) + longer.slice(1);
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
    return isSame(line, other) ? { ...other, cut, ticks: line.ticks } : { ...line, cut };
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
const hasHeading = (lines: Lines) => lines.some(({ markup }) => /^<h\d/.test(markup));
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
  // What the other has written isn't about one's new heading.
  const isMineBefore =
    hasHeading(mine) === hasHeading(theirs)
      ? fitOf(above, mine, theirs, below) >= fitOf(above, theirs, mine, below)
      : hasHeading(theirs);
  const isMineFirst = isMineInPlace || (!isTheirsInPlace && isMineBefore);
  return isMineFirst ? inOneList(above?.lists[0], mine, theirs) : inOneList(above?.lists[0], theirs, mine);
}

/** Where a line was added: its old place, and that of the last line before it that both still have. */
interface Addition {
  line: Line;
  place: number;
  last: number;
}
function additionsIn(old: readonly Mark[], { lines, olds }: Version, other: Version): Addition[] {
  let [place, last] = [0, 0];
  return lines.flatMap((line, j) => {
    const i = olds[j];
    if (i === undefined) return line.key ? { line, place, last } : [];
    place = Math.max(place, i + 1);
    if (old[i]!.key && other.kept[i] !== undefined) last = place;
    return [];
  });
}
/** Each added line, or that of the other one with which it begins: somebody has gone on with it. */
const linesBegun = (own: readonly Addition[], others: readonly Addition[]): Line[] =>
  own.map(({ line }) => {
    const isBegun = ({ line: { markup } }: Addition) =>
      line.markup.startsWith(markup.slice(0, markup.lastIndexOf('</'))) && isSure(textOf(markup));
    return others.find(isBegun)?.line ?? line;
  });
/** What both have added counts as if it had been there before. */
function withShared(old: readonly Mark[], mine: Version, theirs: Version): readonly Mark[] {
  const additions = [additionsIn(old, mine, theirs), additionsIn(old, theirs, mine)] as const;
  const [lines, theirLines] = [linesBegun(...additions), linesBegun(additions[1], additions[0])];
  const shared: Mark[][] = [];
  let at = 0;
  for (const [n, k] of equalPairs(
    lines.map(({ markup }) => markup),
    theirLines.map(({ markup }) => markup),
  )) {
    const [one, other] = [additions[0][n]!, additions[1][k]!];
    if (one.last !== other.last) continue;
    at = Math.max(at, one.place, other.place);
    const ticks = lines[n]!.ticks.replaceAll('1', '0');
    (shared[at] ??= []).push({ ...lines[n]!, ticks, isShared: true });
  }
  if (!shared.length) return old;
  return [...old, null].flatMap((line, i) => [...(shared[i] ?? []), ...(line ? [line] : [])]);
}

const CELL = /(<\/?t[dh]\b[^>]*>)/;

/** Two who write in one cell write in a text of its own. */
function joinCell(cell: Versions<string>): string | null {
  // Hardly two begin it in the same way: one has come again, and the other has gone on from there. Ticks have to be compared.
  const { old, mine, theirs } = mapVersions(cell, (text) => (text.includes('<qd-todo') ? '' : textOf(text)));
  if (mine !== old && mine.startsWith(old) && theirs.startsWith(mine)) return cell.theirs;
  if (theirs !== old && theirs.startsWith(old) && mine.startsWith(theirs)) return cell.mine;
  const lines = joinLines(mapVersions(cell, linesIn));
  return lines && textWith(lines).slice(SNARFER_NOTE_HEAD.length, -SNARFER_NOTE_TAIL.length);
}
function joinCells(row: Versions<string>): string | null {
  const { old, mine, theirs } = mapVersions(row, (markup) => markup.split(CELL));
  const parts = old.map((part, i) => {
    const versions = { old: part, mine: mine[i]!, theirs: theirs[i]! };
    // Between tags: those of a cell stand around it.
    return eitherOf(versions) ?? (i % 4 === 2 ? joinCell(versions) : null);
  });
  return parts.includes(null) ? null : parts.join('');
}
function joinTables(markup: Versions<string>): string | null {
  const { old, mine, theirs } = mapVersions(markup, tableIn);
  const tables = old && mine && theirs && withSameColumns({ old, mine, theirs });
  // A high cell may have become higher by both rows.
  const isHigher =
    markup.old.includes('rowspan=') &&
    [mine, theirs].every((table) => table?.rows.length !== old?.rows.length);
  if (!tables || isHigher) return null;
  const lineOf = (row: string): Line => {
    const content = contentOf(row);
    return {
      ...content,
      key: content.ticks || cellsIn(row).some((text) => text.trim()) ? content.key : '',
      lists: [],
      cut: 0,
      end: 0,
    };
  };
  const linesOf = ({ start, rows }: Table) => [
    { ...lineOf(start), key: 'start' },
    ...rows.map((row) => lineOf(row.join(''))),
  ];
  const pairsOf = (lines: readonly Mark[], now: Lines): Cut[] => {
    const [cells, cellsNow] = [lines, now].map((all) => all.slice(1).map((row) => cellsIn(row.markup!)));
    return [[0, 0], ...rowPairs(cells!, cellsNow!).map(([i, j]): Cut => [i + 1, j + 1])];
  };
  const lines = mapVersions(tables, linesOf);
  const rows = joinLines(lines, pairsOf);
  const end = eitherOf(mapVersions(tables, (table) => table.end));
  if (!rows || rows.length < 2 || end === null) return null;
  // Headings that somebody has corrected may count as new ones. Then it isn't certain that other new rows are below them.
  const firsts = [lines.mine, lines.theirs].map((all) => all[1]!.form);
  const areOld = firsts.every((form) => lines.old.some((row) => row.form === form));
  if (!areOld && rows[1]!.key !== JOINED && !firsts.includes(rows[1]!.form)) return null;
  const joined = withoutPlaces(rows.map(({ markup, ticks }) => withTicks(markup, ticks)).join('')) + end;
  // Cells that were merged may have pushed others into another column.
  const again = tableIn(joined);
  return again && linesOf(again).every((row, i) => row.markup === rows[i]!.markup) ? joined : null;
}

/** What begins and ends a line, and its words between. */
const ELEMENT = /^((?:<(?:li|qd-todo|div|h\d|p)\b[^>]*>)*)(.*?)(<\/(?:div|h\d|p)>)?$/s;
/** Joins the words of one line. Either may have made something else of the line itself, such as an item of a list. */
function joinLine({ old, mine, theirs }: Versions<Line, Mark>): Pick<Line, 'lists' | 'markup'> | null {
  const parts = mapVersions<Mark, readonly string[]>({ old, mine, theirs }, ({ markup }) =>
    ELEMENT.exec(withElement(markup!))!.map((part) => part ?? ''),
  );
  const words = joinWords(mapVersions(parts, ([, , inner]) => inner!));
  const inElement = ([, start, , end]: readonly string[], inner: string) => start + inner + end;
  const isOld = ({ lists }: Line, part: readonly string[]) =>
    formOf(inElement(part, parts.old[2]!), lists) === old.form;
  const isMine = isOld(theirs, parts.theirs);
  const areSame = inElement(parts.mine, '') + mine.lists === inElement(parts.theirs, '') + theirs.lists;
  if (words === null || !(isMine || isOld(mine, parts.mine) || areSame)) return null;
  return {
    lists: (isMine ? mine : theirs).lists,
    markup: inElement(isMine ? parts.mine : parts.theirs, words),
  };
}

/** Joins what two have made of one line, or of several that one has parted or put together. */
function joinChanged(lines: Versions<Lines, readonly Mark[]>): Line | null {
  const all = [lines.old, lines.mine, lines.theirs];
  const first = { old: lines.old[0]!, mine: lines.mine[0]!, theirs: lines.theirs[0]! };
  if (lines.old.some(({ markup }) => markup === undefined)) return null;
  const line = { ...first.mine, key: JOINED, cut: Math.max(first.mine.cut, first.theirs.cut) };
  const isOne = all.every(({ length }) => length === 1);
  const areAll = (kind: RegExp) => isOne && all.flat().every(({ markup }) => kind.test(markup!));
  const join = areAll(/<table/) ? joinTables : areAll(/^<tr\b/) ? joinCells : null;
  if (join) {
    const cells = join(mapVersions<Mark, string>(first, ({ markup, ticks }) => withTicks(markup!, ticks)));
    return cells === null ? null : { ...line, ...contentOf(cells), key: JOINED };
  }
  const ticks = joinTicks(lines);
  let joined: string | Pick<Line, 'lists' | 'markup'> | null = null;
  if (all.flat().some(({ markup }) => OBJECT.test(markup!))) return null;
  if (isOne) joined = joinLine(first);
  else if ([...lines.mine, ...lines.theirs].every(({ lists }) => lists.join() === line.lists.join())) {
    // Nobody knows which part words behind the old end go on with.
    const [end0, myEnd, theirEnd] = [lines.old, lines.mine, lines.theirs].map((each) =>
      wordsIn(each.at(-1)!.markup!).at(-1),
    );
    if (myEnd !== end0 && theirEnd !== end0) return null;
    const end = line.lists.length ? '</li>' : '';
    joined = joinWords(
      mapVersions<readonly Mark[], string>(lines, (each) =>
        each.map(({ markup }) => withElement(markup!)).join(end),
      ),
    );
  }
  if (joined === null || ticks === null) return null;
  return { ...line, ticks, ...(typeof joined === 'string' ? { markup: joined } : joined) };
}
const JOINED = 'joined';

/** New lines stay in the lists around them when the other has made lists of another kind of these. */
function inListsOf(old: readonly Mark[], version: Version, other: Version): Version {
  const { lines, olds } = version;
  const lists = new Map<Line | undefined, readonly string[]>();
  for (const [j, i = -1] of olds.entries()) {
    const theirs = other.lines[other.kept[i] ?? -1];
    if (theirs && isSame(lines[j], old[i]) && !isSame(theirs, old[i])) lists.set(lines[j], theirs.lists);
  }
  const follow = (line: Line, j: number) => {
    const beside = [lines[j - 1], lines[j + 1]].find(
      (one) => lists.has(one) && one?.lists[0] === line.lists[0],
    );
    if (!beside || olds[j] !== undefined) return line;
    const [now, end] = [lists.get(beside)!, countShared(line.lists, beside.lists)];
    const listsNow = line.lists.map((tag, depth) => (depth < end && now[depth]) || tag);
    lists.set(line, listsNow);
    return { ...line, lists: listsNow };
  };
  return lists.size ? { ...version, lines: lines.map(follow) } : version;
}

/** Lines of the old text, of both new ones, and of the joined one. */
type Part = readonly (readonly Mark[])[];
/** How often each item is in the old text, in both new ones, and in the joined one. */
function countsIn(parts: readonly Part[], itemsOf: (line: Mark) => readonly string[]) {
  const counts = new Map<string, number[]>();
  for (const part of parts)
    for (const [k, lines] of part.entries())
      for (const item of lines.flatMap(itemsOf)) {
        const own = counts.get(item) ?? [0, 0, 0, 0];
        own[k]!++;
        counts.set(item, own);
      }
  return [...counts];
}
/** How often an item should be there: as often as both changes explain, or less if both have written or deleted the same one. */
function limitsOf([old, mine, theirs]: readonly number[]): { both: number; same: number } {
  const both = mine! + theirs! - old!;
  if (mine! > old! && theirs! > old!) return { both, same: Math.max(mine!, theirs!) };
  return { both, same: mine! < old! && theirs! < old! ? Math.min(mine!, theirs!) : both };
}
const wordsOf = ({ markup = '' }: Mark) => [...wordsIn(markup, '$1 '), ...thingsIn(markup)];
const isEachWordThere = (parts: readonly Part[]): boolean =>
  countsIn(parts, wordsOf).every(([, counts]) => {
    const { both, same } = limitsOf(counts);
    return (counts[3]! - both) * (counts[3]! - same) <= 0;
  });
/** Whether no line is there again that one has deleted or moved. */
const isNoLineTwice = (parts: readonly Part[]): boolean =>
  countsIn(parts, (line) => (line.key !== JOINED && wordsOf(line).length ? [line.markup!] : [])).every(
    ([, counts]) => {
      const { both, same } = limitsOf(counts);
      return counts[3]! <= Math.max(both, same);
    },
  );

/** Joins what stands between two places at which both texts can be cut. Null if it isn't certain what belongs where. */
function joinPart(
  text: Versions<Version, readonly Mark[]>,
  places: Versions<Range>,
  lines: Versions<Lines, readonly Mark[]>,
): Lines | null {
  const { old, mine, theirs } = lines;
  const [start] = places.old;
  const isKept = ({ kept }: Version) => old.every((_, n) => kept[start + n] !== undefined);
  const isOnlyMine = areEqual(old, theirs) && !areEqual(old, mine);
  // Cells have boxes of their own, and rows may have changed their order.
  const isInCells = ({ markup = '' }: Mark) =>
    markup.includes('<table') || (markup.startsWith('<tr') && mine.length > 0 && theirs.length > 0);
  const isTickedInCells = ticksIn(mine) !== ticksIn(theirs) && old.some(isInCells);
  if (!isTickedInCells && (isOnlyMine || areEqual(old, mine) || areEqual(mine, theirs))) {
    const [now, other, version] = isOnlyMine ? [mine, theirs, text.mine] : [theirs, mine, text.theirs];
    const ticks = joinTicks(lines);
    if (isKept(version)) return ticks === null ? null : withRestOf(withTicksOf(now, ticks), other);
    // Who has ticked a line that is gone needs no tick any more, unless it was moved, or it is a row that has another name now.
    const isTicked = other.some(({ key, ticks }, i) => key && ticks !== old[i]?.ticks);
    const isMoved = ({ key, markup }: Line, j: number) =>
      version.olds[j] === undefined && (markup.startsWith('<tr') || old.some((line) => line.key === key));
    return isTicked && version.lines.some(isMoved) ? null : now;
  }
  if (old.every(({ key }) => !key)) {
    // New lines come before a blank one that both still have.
    const rest = mine.at(-1)?.key === '' && theirs.at(-1)?.key === '' ? theirs.slice(-1) : [];
    const newIn = (all: Lines) => all.slice(0, all.length - rest.length);
    const around = [text.mine.lines[places.mine[0] - 1], text.theirs.lines[places.theirs[1]]];
    const isInPlace = ({ kept }: Version) =>
      Boolean(text.old[start - 1]?.key) && kept[start - 1] === undefined;
    const areInPlace = [isInPlace(text.mine), isInPlace(text.theirs)];
    const added = joinAdded(newIn(mine), newIn(theirs), around, areInPlace);
    return added && [...added, ...rest];
  }
  const both = isKept(text.mine) && isKept(text.theirs) && joinChanged(lines);
  return both ? [both] : null;
}

function joinLines(
  lines: Versions<Lines, readonly Mark[]>,
  pairsOf?: (old: readonly Mark[], now: Lines) => readonly Cut[],
): Lines | null {
  const numbersOf = ownNumbersIn([lines.old, lines.mine, lines.theirs]);
  const versionsIn = (old: readonly Mark[], texts: readonly Lines[]) => {
    const look = (now: Lines, other?: Version) =>
      versionOf(old, now, { numbersOf, other }, pairsOf?.(old, now));
    // A correction counts if the other text still has that line.
    const again = (version: Version, other: Version) =>
      other.kept.includes(undefined) ? look(version.lines, other) : version;
    const [mine, theirs] = texts.map((now) => look(now));
    const my = mine && theirs && again(mine, theirs);
    return my ? [my, again(theirs, my)] : [];
  };
  const [my, their] = versionsIn(lines.old, [lines.mine, lines.theirs]);
  if (!my || !their) return null;
  const followed = [inListsOf(lines.old, my, their), inListsOf(lines.old, their, my)] as const;
  const old = withShared(lines.old, ...followed);
  const [mine, theirs] =
    old === lines.old
      ? followed
      : versionsIn(
          old,
          followed.map((version) => version.lines),
        );
  if (!mine || !theirs) return null;

  const changed: Part[] = [];
  let letters = 0;
  const joined = joinParts(mine.cuts, theirs.cuts, (places) => {
    const part = {
      old: old.slice(...places.old),
      mine: mine.lines.slice(...places.mine),
      theirs: theirs.lines.slice(...places.theirs),
    };
    const [isMine, isTheirs] = [!areEqual(part.old, part.mine), !areEqual(part.old, part.theirs)];
    if (isMine && isTheirs) letters += Math.max(lengthOf(part.mine), lengthOf(part.theirs));
    const now = letters > MOST_LETTERS ? null : joinPart({ old, mine, theirs }, places, part);
    if (now && (isMine || isTheirs || part.old.some((line) => line.isShared)))
      changed.push([part.old.filter((line) => !line.isShared), part.mine, part.theirs, now]);
    return now;
  });
  return joined && isEachWordThere(changed) && isNoLineTwice(changed) ? joined : null;
}

/** `marks` are those of the text that both were made from. Null if the two can't be joined. */
export function joinTexts(marks: string, myText: string, theirText: string): string | null {
  const [mine, theirs] = [linesIn(myText), linesIn(theirText)];
  let old = marksIn(marks, mine);
  if (old.some(({ markup }) => markup === undefined)) old = marksIn(marks, [...theirs, ...mine]);
  const lines = joinLines({ old, mine, theirs });
  const isWhole = (text: Lines) =>
    text.length === lines?.length && text.every((line, i) => line === lines[i]);
  return isWhole(theirs) ? theirText : isWhole(mine) ? myText : lines && textWith(lines);
}
