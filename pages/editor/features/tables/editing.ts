import { type EditorState, Plugin, type Transaction } from 'prosemirror-state';
import { CellSelection, cellAround, tableEditing } from 'prosemirror-tables';
import { Decoration, DecorationSet } from 'prosemirror-view';
import { CellsOfText, reachesOverCells, selectionBetween, withWholeCells } from '../../core/cellSelection';
import { insidesOf } from '../../core/dom';
import { selectPastTable } from './pastTables';

/**
 * At any change, the library completes all tables whose rows differ in length, and Undo leaves the added cells there. Here
 * tables stay as written. Commands that need a complete table complete it first.
 */
export function tables(): Plugin {
  const { spec } = tableEditing();
  return new Plugin({
    ...spec,
    props: {
      ...spec.props,
      handleKeyDown(view, event) {
        const isCovered = event.shiftKey && selectPastTable(view, event);
        return isCovered || !!spec.props!.handleKeyDown!.call(this as never, view, event);
      },
      createSelectionBetween(view, $anchor, $head) {
        const dragged = spec.props!.createSelectionBetween!.call(this as never, view, $anchor, $head);
        const isInText = $anchor.parent.inlineContent && $head.parent.inlineContent;
        return dragged ?? (isInText ? selectionBetween($anchor, $head) : null);
      },
      handleDOMEvents: {
        ...spec.props!.handleDOMEvents,
        // With Ctrl or Alt, the selection moves by words, which only the browser can do.
        keydown(view, { key, shiftKey, ctrlKey, altKey }) {
          if (!shiftKey || !(ctrlKey || altKey) || !key.startsWith('Arrow')) return false;
          insidesOf(view).domObserver.flush();
          return view.state.selection instanceof CellsOfText;
        },
        // Phone keyboards insert text without a key event. The browser would join the selected cells to make room for it.
        beforeinput(view, { inputType }) {
          const { selection, tr } = view.state;
          if (view.editable && inputType.startsWith('insert') && reachesOverCells(selection))
            view.dispatch(tr.deleteSelection());
          return false;
        },
      },
    },
    appendTransaction(transactions: readonly Transaction[], _before: EditorState, state: EditorState) {
      const selection = withWholeCells(state.selection);
      if (selection) return state.tr.setSelection(selection);
      // The library would select the whole first line.
      if (reachesOverCells(state.selection)) return null;
      // Called with the same state twice, the library finds no changed table, and only corrects the selection.
      const tr = spec.appendTransaction!.call(this as never, transactions, state, state);
      const cells = tr && withWholeCells(tr.selection);
      return cells ? tr.setSelection(cells) : tr;
    },
  });
}

/** Draws a frame around the cell with the caret, since the table's bar changes that cell. */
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
