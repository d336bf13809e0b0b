/*
 * Describes the cell around the start of the selection and tells whether cells can be merged or
 * split there.
 */
import { CellSelection, cellAround, mergeCells, splitCell } from 'prosemirror-tables';
import type { Selected } from '../../core/selected';

export function tableContext({ state, $from, edit }: Selected) {
  const cell = cellAround($from)?.nodeAfter;
  const { background, valign } = cell?.attrs ?? {};
  const value = { ...(background && { tablecellcolor: background }), tableverticalalign: valign || 'top' };
  // Without `dispatch`, the library's commands change nothing and only tell whether they could
  // run.
  return {
    context: cell ? { table: { value } } : {},
    enabled: {
      mergecells: edit && state.selection instanceof CellSelection && mergeCells(state),
      splitcells: edit && !!cell && splitCell(state),
    },
  };
}
