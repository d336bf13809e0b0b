/** Brings tables to the same columns, so that their rows can be compared cell by cell. */
import { mapVersions, type Versions } from './sequences';
import { textOf } from './textLines';

const ROWS = /<tr\b.*?<\/tr>/gs;
/** Where the cells of a row begin, and where it ends. */
const CELL_START = /(?=<t[dh]\b|<\/tr>)/;
const BLANK_CELL = '<td><div><br/></div></td>';

/** What stands in the cells of each column, apart from blank ones. */
function columnsIn(table: string): string[][] {
  const rows = (table.match(ROWS) ?? []).map((row) => row.split(CELL_START).slice(1, -1).map(textOf));
  return rows[0]!.map((_, i) => rows.flatMap((row) => row[i] || []));
}
/** Before which column of the narrower table the wider one has others: where most of the rest have the same cells. */
function placeOfNew(narrow: readonly string[][], wide: readonly string[][]): number {
  const countSame = (column: readonly string[], other: readonly string[]) => {
    const cells = new Set(other);
    return column.filter((cell) => cells.has(cell)).length;
  };
  let [place, more, most] = [0, 0, 0];
  for (const [i, column] of narrow.entries()) {
    more += countSame(column, wide[i]!) - countSame(column, wide[i + wide.length - narrow.length]!);
    if (more >= most) [place, most] = [i + 1, more];
  }
  return place;
}
/**
 * Gives the other tables blank columns where one has added some, and takes away those that one has deleted. Null if somebody has
 * written in these, or if both have changed the columns in different ways.
 */
export function withSameColumns(tables: Versions<string>): Versions<string> | null {
  const { old, mine, theirs } = mapVersions(tables, columnsIn);
  const changed = mine.length === old.length ? theirs : mine;
  const [added, gone] = [changed.length - old.length, old.length - changed.length];
  const place = added > 0 ? placeOfNew(old, changed) : placeOfNew(changed, old);
  const isFit = (now: string[][]) => {
    if (now.length === changed.length) return now.every(([first], i) => first === changed[i]![0]);
    const isUnchanged = (column: string[], i: number) =>
      column.length <= old[place + i]!.length && column.every((cell) => old[place + i]!.includes(cell));
    return now.length === old.length && now.slice(place, place + Math.max(0, gone)).every(isUnchanged);
  };
  if (!added || !isFit(mine) || !isFit(theirs)) return null;
  return mapVersions(tables, (table) =>
    table.replace(ROWS, (row) => {
      const cells = row.split(CELL_START);
      if (cells.length === old.length + 2)
        cells.splice(place + 1, gone, ...Array(Math.max(0, added)).fill(BLANK_CELL));
      return cells.join('');
    }),
  );
}
