import type { Node as PMNode } from 'prosemirror-model';
import type { Command } from 'prosemirror-state';
import { fixTables, isInTable, selectedRect } from 'prosemirror-tables';
import { after } from '../../core/blocks';
import { N } from '../../core/schema';

export function newTable(rows: number, columns: number): PMNode {
  const cell = () => N.table_cell.create(null, N.paragraph.create());
  const row = () => N.table_row.create(null, Array.from({ length: columns }, cell));
  const border = 'border-collapse:collapse;width:100%;';
  return N.table.create({ style: border }, Array.from({ length: rows }, row));
}

/** Tables whose rows differ in length stay as they are until rows or columns are changed, which needs them whole. */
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
