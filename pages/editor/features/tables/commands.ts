import type { Node as PMNode } from 'prosemirror-model';
import { type Command, type EditorState, TextSelection } from 'prosemirror-state';
import {
  CellSelection,
  cellAround,
  deleteColumn,
  deleteRow,
  deleteTable,
  fixTables,
  isInTable,
  selectedRect,
  TableMap,
} from 'prosemirror-tables';
import { after } from '../../core/blocks';
import { N } from '../../schema';

export function newTable(rows: number, columns: number): PMNode {
  const cell = () => N.table_cell.create(null, N.paragraph.create());
  const row = () => N.table_row.create(null, Array.from({ length: columns }, cell));
  const border = 'border-collapse:collapse;width:100%;';
  return N.table.create({ style: border }, Array.from({ length: rows }, row));
}

/**
 * Completes a table whose rows differ in length before the command changes rows or columns. Until then, the table stays as
 * it is.
 */
export const onWholeTable =
  (command: Command): Command =>
  (state, dispatch) => {
    if (!isInTable(state)) return false;
    const whole = selectedRect(state).map.problems && fixTables(state);
    if (!whole) return command(state, dispatch);
    const tr = after(state, whole, command);
    if (tr) dispatch?.(tr);
    return tr !== null;
  };

/** Whether some cells of the table span several rows. */
export function hasTallCells(state: EditorState): boolean {
  const rows = isInTable(state) ? selectedRect(state).table.children : [];
  return rows.some((row) => row.children.some(({ attrs }) => attrs.rowspan > 1));
}

const cellDefaults = { background: '', valign: 'top' };
/** Changes selected cells. The library would do nothing if the last of them has the value already. */
export const setCells =
  (name: keyof typeof cellDefaults, value: string): Command =>
  ({ selection, tr }, dispatch) => {
    const $cell = cellAround(selection.$from);
    const set = (at: number) => {
      const present = tr.doc.nodeAt(at)!.attrs[name] || cellDefaults[name];
      if (present !== value) tr.setNodeAttribute(at, name, value);
    };
    if (selection instanceof CellSelection) for (const { $from } of selection.ranges) set($from.before());
    else if ($cell) set($cell.pos);
    if (tr.docChanged) dispatch?.(tr);
    return tr.docChanged;
  };

/**
 * Deletes rows or columns. If all are selected, the library would keep some, so the whole table is deleted. Otherwise the
 * caret stays in the table, even if its outer cells are gone.
 */
const deleting =
  (command: Command, isAll: (rect: ReturnType<typeof selectedRect>) => boolean): Command =>
  (state, dispatch) => {
    const rect = selectedRect(state);
    if (isAll(rect)) return deleteTable(state, dispatch);
    const { tableStart, top, left } = rect;
    return command(
      state,
      dispatch &&
        ((tr) => {
          const { map, width, height } = TableMap.get(tr.doc.nodeAt(tableStart - 1)!);
          const cell = map[Math.min(top, height - 1) * width + Math.min(left, width - 1)]!;
          dispatch(tr.setSelection(TextSelection.near(tr.doc.resolve(tableStart + cell + 1))));
        }),
    );
  };
export const deleteRows = onWholeTable(
  deleting(deleteRow, ({ top, bottom, map }) => top === 0 && bottom === map.height),
);
export const deleteColumns = onWholeTable(
  deleting(deleteColumn, ({ left, right, map }) => left === 0 && right === map.width),
);
