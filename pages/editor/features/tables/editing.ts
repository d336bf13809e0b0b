import { type EditorState, Plugin, type Transaction } from 'prosemirror-state';
import { CellSelection, cellAround, tableEditing } from 'prosemirror-tables';
import { Decoration, DecorationSet } from 'prosemirror-view';

/**
 * The library completes tables whose rows differ in length at any change of their document, and undo would leave the
 * added cells. Ours stay as written; commands that need a whole table complete it first.
 */
export function tables(): Plugin {
  const { spec } = tableEditing();
  return new Plugin({
    ...spec,
    appendTransaction(transactions: readonly Transaction[], _before: EditorState, state: EditorState) {
      // Compared with itself, no table has changed, and only the selection is put right.
      return spec.appendTransaction!.call(this as never, transactions, state, state);
    },
  });
}

/** A frame around the cell that holds the caret: the table's bar changes that one. */
export const currentCell = new Plugin({
  props: {
    decorations({ doc, selection }) {
      const $cell = selection instanceof CellSelection ? null : cellAround(selection.$from);
      const cell = $cell?.nodeAfter;
      if (!cell) return null;
      const frame = Decoration.node($cell.pos, $cell.pos + cell.nodeSize, { class: 'current-cell' });
      return DecorationSet.create(doc, [frame]);
    },
  },
});
