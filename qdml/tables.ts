/** Takes tables apart into rows and cells. */
import { textOf, thingsIn } from './textLines';

export interface Table {
  /** What stands before the rows. */
  start: string;
  /** The start tag of each one, its cells, and what follows them, such as the end of a heading. */
  rows: readonly (readonly string[])[];
  end: string;
}

/** A stranger may have written cells that go on over thousands of columns. */
const MOST_CELLS = 10_000;
const CELL = /<t[dh]\b.*?<\/t[dh]>/gs;
/** Stand where a merged cell goes on, and where a row is shorter than others. */
const [COVERED, MISSING] = ['<td covered></td>', '<td missing></td>'];
export const withoutPlaces = (markup: string): string =>
  markup.replaceAll(COVERED, '').replaceAll(MISSING, '');

/** Instead of the words of a cell that is merged with another one. */
export const MERGED = '\t';
/** What tells a cell from others: its words, pictures, files and check boxes, ticked or not. */
export const textOfCell = (cell: string): string => {
  const boxes = cell.match(/<qd-todo\b/g)?.map(() => '☐') ?? [];
  return cell === COVERED ? MERGED : [textOf(cell), ...thingsIn(cell), ...boxes].join(' ').trim();
};
export const cellsIn = (row: string): string[] => (row.match(CELL) ?? []).map(textOfCell);

/** Null if it is too large, or if it has no rows or another table in it. */
export function tableIn(markup: string): Table | null {
  if (!markup.includes('</tr>') || /<table\b.*<table\b/s.test(markup)) return null;
  const end = markup.lastIndexOf('</tr>') + '</tr>'.length;
  const [start = '', ...written] = markup.slice(0, end).split(/(?=<tr\b)/);
  /** For how many more rows the cell above goes on in each column. */
  const below: number[] = [];
  const rows: string[][] = [];
  for (const row of written) {
    const cells: string[] = [];
    const add = (cell: string, rowsBelow: number) => {
      below[cells.length] = rowsBelow;
      cells.push(cell);
    };
    const addCovered = () => {
      while (below[cells.length]) add(COVERED, below[cells.length]! - 1);
    };
    for (const cell of row.match(CELL) ?? []) {
      addCovered();
      const tag = cell.slice(0, cell.indexOf('>'));
      const [across = 1, down = 1] = [/\bcolspan=["']?(\d+)/, /\browspan=["']?(\d+)/].map(
        (span) => Number(span.exec(tag)?.[1]) || 1,
      );
      if ((cells.length + across) * written.length > MOST_CELLS) return null;
      for (let n = 0; n < across; n++) add(n ? COVERED : cell, down - 1);
    }
    for (addCovered(); cells.length < below.length; addCovered()) add(MISSING, 0);
    rows.push([row.slice(0, row.search(/<t[dh]\b|<\/tr>/)), ...cells, row.slice(row.lastIndexOf('</tr>'))]);
  }
  for (const row of rows) row.splice(-1, 0, ...Array(below.length + 2 - row.length).fill(MISSING));
  return { start, rows, end: markup.slice(end) };
}
