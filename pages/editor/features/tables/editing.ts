import { type EditorState, Plugin, type Transaction } from 'prosemirror-state';
import { tableEditing } from 'prosemirror-tables';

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
