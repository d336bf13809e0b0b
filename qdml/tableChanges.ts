/** Finds out which old row and which old column of a table has become which new one. */
import {
  type Cut,
  countEach,
  equalPairs,
  longestInOrder,
  mapVersions,
  pairsBetween,
  type Versions,
} from './sequences';
import { MERGED, type Table, textOfCell } from './tables';
import { isCorrected } from './words';

/** What stands in each cell, row by row. All rows have equally many cells. */
export type Cells = readonly (readonly string[])[];
/** In pairs of rows: each one is compared with each other one. */
const MOST_COMPARED = 1000;
const BLANK = '<td><div><br/></div></td>';

const hasWords = (text = '') => /[\p{L}\d]/u.test(text);
const isNumber = (text: string) => /\d/.test(text) && !/\p{L}/u.test(text);
/** What stands in front of each row, if that is a column of numbers, times or dates. */
function numbersIn(cells: Cells): string[] {
  const first = cells[0]?.findIndex((_, column) => cells.some((row) => hasWords(row[column]))) ?? -1;
  const numbers = cells.map((row) => row[first] ?? '');
  const areNumbers = numbers.every((text, i) => !text || isNumber(text) || (!i && cells.length > 1));
  return areNumbers && numbers.some(isNumber) ? numbers : numbers.map(() => '');
}
/** Whether they only count the rows. */
const isCount = (numbers: readonly string[]): boolean =>
  numbers.filter(isNumber).every((text, i) => Number(text.replace(/\D/g, '')) === i + 1);
/** Those that no other row has. A number may only count the rows. */
function ownTimesIn(numbers: readonly string[]): string[] {
  const count = countEach(numbers);
  return numbers.map((text) => (/\d\D+\d/.test(text) && count.get(text) === 1 ? text : ''));
}

/** Whether a cell still has its text, apart from a correction. A merged one has none of its own, and fits any. */
const isSameCell = (old?: string, now?: string): boolean =>
  old === MERGED || now === MERGED || isCorrected(old, now);

/** A row or column. */
interface Item {
  texts: readonly string[];
  text: string;
  /** Its first text with letters. */
  name: string;
  /** Must stay the same. */
  number: string;
}
const itemOf = (texts: readonly string[], number = ''): Item => ({
  texts,
  text: texts.filter((text) => text.trim()).join('\t'),
  name: texts.find((text) => /\p{L}/u.test(text)) ?? '',
  number,
});
type Items = readonly Item[];
type Test = (item: Item, next: Item) => boolean;
/**
 * Which items are still there. Each step looks only between the pairs that were found before. `isLike` tells whether one could have
 * become another one, and `isSame` whether it has, if there is no third one like it.
 */
function itemPairs(items: Items, now: Items, isLike: Test, isSame = isLike): Cut[] {
  const inPlace = (olds: Items, nows: Items): Cut[] =>
    olds.length === nows.length && olds.every((item, n) => isSame(item, nows[n]!))
      ? olds.map((_, n) => [n, n])
      : [];
  const byLabel = (labelOf: (item: Item) => string) => (olds: Items, nows: Items) => {
    const labels = olds.map(labelOf);
    return equalPairs(labels, nows.map(labelOf)).filter(([n]) => labels[n]);
  };
  /** Only if both have the text equally often. */
  const bySure = (textOf: (item: Item) => string, most: number) => {
    const [count, countNow] = [countEach(items.map(textOf)), countEach(now.map(textOf))];
    const isSure = (text: string) => count.get(text) === countNow.get(text) && count.get(text)! <= most;
    return byLabel((item) => (textOf(item) && isSure(textOf(item)) ? `${item.number}\t${textOf(item)}` : ''));
  };
  const byLikeness = (olds: Items, nows: Items): Cut[] => {
    if (olds.length * nows.length > MOST_COMPARED) return [];
    const like = olds.flatMap((item, m) =>
      nows.flatMap((next, n) => (item.text + item.number && isLike(item, next) ? [[m, n] as const] : [])),
    );
    const isOnly = ([m, n]: Cut) => like.filter(([a, b]) => a === m || b === n).length === 1;
    return longestInOrder(like.filter((pair) => isOnly(pair) && isSame(olds[pair[0]]!, nows[pair[1]]!)));
  };
  /** Not if the old one may as well have become another one: that may be “Dan, late” now, and “Dan” somebody new. */
  const byName = (olds: Items, nows: Items): Cut[] => {
    const pairs = bySure(({ name }) => name, 1)(olds, nows);
    const isOther = ([m, n]: Cut) => nows.some((next, k) => k !== n && isLike(olds[m]!, next));
    return olds.length * nows.length > MOST_COMPARED ? pairs : pairs.filter((pair) => !isOther(pair));
  };
  const steps = [
    inPlace,
    bySure(({ text }) => text, Number.POSITIVE_INFINITY),
    byName,
    inPlace,
    byLikeness,
    byLabel(({ text, number }) => (text ? '' : `blank ${number}`)),
  ];
  return steps.reduce<Cut[]>(
    (pairs, find) =>
      pairsBetween(pairs, [items.length, now.length], (olds, nows) =>
        find(items.slice(...olds), now.slice(...nows)),
      ),
    [],
  );
}

/** Whether an item has lost its old text and got the new one. If there are as many of these as before, items were only moved. */
function isOwnBy(items: Items, now: Items, textOf: (item: Item) => string): Test {
  const [count, countNow] = [countEach(items.map(textOf)), countEach(now.map(textOf))];
  const by = (text: string) => (countNow.get(text) ?? 0) - (count.get(text) ?? 0);
  return (item, next) => {
    const [text, textNow] = [textOf(item), textOf(next)];
    // A single letter may be the beginning of anything.
    const isOwn = (one: string, change: number) =>
      (one.length < 2 && textNow.startsWith(text)) || Math.sign(by(one)) === change;
    return text === textNow || (isOwn(text, -1) && isOwn(textNow, 1));
  };
}

/** Which old rows are still there. Those that aren't certain are left out. */
export function rowPairs(old: Cells, now: Cells): Cut[] {
  const [numbers, numbersNow] = [numbersIn(old), numbersIn(now)];
  const areKept = String(numbers.filter(Boolean)) === String(numbersNow.filter(Boolean));
  const rowsIn = (cells: Cells, numbers: readonly string[]) => {
    const areCounts = isCount(numbers);
    return cells.map((row, i) => {
      const number = numbers[i]!;
      // Somebody may have numbered them anew. A time or date that stands alone still tells which row it is.
      const isApart = number && (areKept || areCounts || row.filter(hasWords).length > 1);
      return itemOf(isApart ? row.with(row.indexOf(number), '') : row, areKept ? number : '');
    });
  };
  const [rows, rowsNow] = [rowsIn(old, numbers), rowsIn(now, numbersNow)];
  /** Whether texts were only added, or only taken away, apart from corrections. */
  const isLike = (row: Item, next: Item) =>
    row.number === next.number &&
    (next.name !== '' || !row.name) &&
    [row, next].some(({ texts }) =>
      texts.every((text, column) => !text || isSameCell(row.texts[column], next.texts[column])),
    );
  const tests = [isOwnBy(rows, rowsNow, ({ text }) => text), isOwnBy(rows, rowsNow, ({ name }) => name)];
  const isOwn: Test = (row, next) => tests.every((test) => test(row, next));
  const pairs = itemPairs(rows, rowsNow, isLike, (row, next) => isOwn(row, next) && isLike(row, next));
  // What is planned for one of these may be another thing now, but not if others have got new ones.
  if (pairs.some(([i, j]) => numbers[i] !== numbersNow[j])) return pairs;
  const [times, timesNow] = [ownTimesIn(numbers), ownTimesIn(numbersNow)];
  return pairsBetween(pairs, [rows.length, rowsNow.length], ([i, end], [j, endNow]) =>
    equalPairs(times.slice(i, end), timesNow.slice(j, endNow)).filter(
      ([n, k]) => times[i + n] && isOwn(rows[i + n]!, rowsNow[j + k]!),
    ),
  );
}

/** Which old columns are still there. Undefined if they have changed their order. */
export function columnPairs(old: Cells, now: Cells, rows: readonly Cut[]): Cut[] | undefined {
  if (!rows.length && old.some((row) => row.some(Boolean))) return undefined;
  // A title may stand alone above them. If another row is in their place now, they were none.
  const heads = [old, now].map((cells) => cells.findIndex((row) => row.filter(hasWords).length > 1));
  const areHeadings = rows.every(([i, j]) => (i === heads[0]) === (j === heads[1]));
  const columnsIn = (cells: Cells, side: 0 | 1) => {
    const paired = rows.map((pair) => cells[pair[side]]!);
    // Others may have changed their order.
    const others =
      rows.length < Math.min(old.length, now.length) ? cells.filter((row) => !paired.includes(row)) : [];
    const textsIn = (column: number) => [
      ...paired.map((row) => row[column]!),
      others
        .map((row) => row[column]!)
        .sort()
        .join(' ')
        .trim(),
    ];
    return cells[0]!.map((_, column) => {
      const item = itemOf(textsIn(column));
      return areHeadings ? { ...item, name: cells[heads[side]!]?.[column] ?? '' } : item;
    });
  };
  const [columns, columnsNow] = [columnsIn(old, 0), columnsIn(now, 1)];
  const hasName = isOwnBy(columns, columnsNow, ({ name }) => (areHeadings ? name : ''));
  const pairs = itemPairs(
    columns,
    columnsNow,
    (column, next) =>
      !column.text ||
      (hasName(column, next) && column.texts.some((one, i) => isSameCell(one, next.texts[i]))),
  );
  const isMoved = columns.length === columnsNow.length && pairs.some(([i, j]) => i !== j);
  const names = new Set(columnsNow.map(({ name }) => name));
  const isLost = ({ name }: Item, i: number) =>
    name && names.has(name) && !pairs.some(([column]) => column === i);
  if (isMoved || columns.some(isLost)) return undefined;
  // If all others are still there, the last one may have got new words in its only cell. With another heading, it is another one.
  const [last, lastNow] = [columns, columnsNow].map((all) =>
    all.find((_, i) => !pairs.some(([column]) => column === i)),
  );
  const isRewritten =
    columns.length === columnsNow.length &&
    pairs.length === columns.length - 1 &&
    rows.some(([row], i) => row && last?.texts[i] === last?.text && lastNow?.texts[i]);
  return isRewritten ? columns.map((_, i) => [i, i]) : pairs;
}

/**
 * Gives all tables the columns of whoever has changed these. Null if it isn't certain which is which, if somebody has written in a
 * column that the other has taken out, or if both have changed them in different ways.
 */
export function withSameColumns(tables: Versions<Table>): Versions<Table> | null {
  const textsIn = ({ rows }: Table) => rows.map((row) => row.slice(1, -1).map(textOfCell));
  const { old, mine, theirs } = mapVersions(tables, textsIn);
  const width = old[0]!.length;
  /** Which old column each one was. */
  const columnsOf = (now: Cells) => {
    const pairs = columnPairs(old, now, rowPairs(old, now));
    return pairs && now[0]!.map((_, column) => pairs.find(([, j]) => j === column)?.[0]);
  };
  const [my, their] = [columnsOf(mine), columnsOf(theirs)];
  if (!my || !their) return null;
  const [areMine, areTheirs] = [my, their].map((all) => all.length !== width || all.includes(undefined));
  // If both have changed them, it may be the same change that comes again.
  const namesOf = (columns: typeof my, cells: Cells) =>
    columns.map((column, j) => column ?? cells.find((row) => row[j])?.[j] ?? Number.NaN);
  const theirNames = namesOf(their, theirs);
  const isAgain = my.length === their.length && namesOf(my, mine).every((name, j) => name === theirNames[j]);
  if (areMine && areTheirs && !isAgain) return null;

  const [columns, changed, other] = areMine ? [my, mine, theirs] : [their, theirs, mine];
  const withColumns = (row: readonly string[], blank = '') =>
    columns.map((column) => (column === undefined ? blank : row[column]!));
  const gone = old[0]!.flatMap((_, column) => (columns.includes(column) ? [] : column));
  if (gone.length && !isAgain) {
    /** With their markup, since a tick counts, too. */
    const cellsOf = ({ rows }: Table, column: number) =>
      countEach(rows.map((row) => row[column + 1]!).filter(textOfCell));
    const isWritten = (column: number) => {
      const before = cellsOf(tables.old, column);
      const now = cellsOf(areMine ? tables.theirs : tables.mine, column);
      return [...now].some(([cell, count]) => count > (before.get(cell) ?? 0));
    };
    // Without that column, it may not be certain any more which row is which.
    const restOf = (cells: Cells) => cells.map((row) => withColumns(row));
    const areCertain = (now: Cells, rest: Cells) =>
      String(rowPairs(restOf(old), rest)) === String(rowPairs(old, now));
    if (!areCertain(changed, changed) || !areCertain(other, restOf(other)) || gone.some(isWritten))
      return null;
  }
  const even = (table: Table, isDone = false): Table => {
    const rowOf = (row: readonly string[]) => [row[0]!, ...withColumns(row.slice(1, -1), BLANK), row.at(-1)!];
    return isDone ? table : { ...table, rows: table.rows.map(rowOf) };
  };
  return { old: even(tables.old), mine: even(tables.mine, areMine), theirs: even(tables.theirs, areTheirs) };
}
