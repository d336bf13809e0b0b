/*
 * Connects the host's table requests to editor commands, which go through `editor.run` with a name
 * and the `from` they were given. Commands that change rows, columns or the spans of cells are
 * wrapped in `onWholeTable`, here or where they are defined, while deleting the whole table needs
 * no such step.
 */
import {
  addColumnAfter,
  addColumnBefore,
  addRowAfter,
  addRowBefore,
  deleteTable,
  isInTable,
  mergeCells,
  selectedRect,
  splitCell,
} from 'prosemirror-tables';
import type { EditorView } from 'prosemirror-view';
import { insertBlocks } from '../../core/blocks';
import { normalColor } from '../../core/colors';
import { isRightToLeft } from '../../core/dom';
import type { Editor } from '../../editor';
import type { PageFunctions } from '../../protocol';
import { deleteColumns, deleteRows, newTable, onWholeTable, setCells } from './commands';

/** Whether the first column of the table stands on the right, as in Arabic. */
const isFromRight = (view: EditorView): boolean =>
  isInTable(view.state) && isRightToLeft(view, selectedRect(view.state).tableStart);

export const tablesFunctions = (editor: Editor) =>
  ({
    insertTable(rows, columns, _justify, _unused, from) {
      // Limits the count to whole numbers from 1 to 50: 2.7 gives 2, 80 gives 50, and 0 or NaN
      // gives 1.
      const size = (count: number) => Math.min(Math.max(Math.floor(count) || 1, 1), 50);
      editor.run(insertBlocks([newTable(size(rows), size(columns))], true), 'inserttable', from);
    },
    insertTableColumn(left, from) {
      // The library counts columns in reading order, so left means before only in tables that
      // start on the left. In tables from right to left, the two are swapped.
      const isBefore = left !== isFromRight(editor.view);
      editor.run(onWholeTable(isBefore ? addColumnBefore : addColumnAfter), 'insertcolumn', from);
    },
    insertTableRow: (above, from) =>
      void editor.run(onWholeTable(above ? addRowBefore : addRowAfter), 'insertrow', from),
    deleteTableColumns: (from) => void editor.run(deleteColumns, 'deletecolumns', from),
    deleteTableRows: (from) => void editor.run(deleteRows, 'deleterows', from),
    deleteTable: (from) => void editor.run(deleteTable, 'deletetable', from),
    mergeCells: (from) => void editor.run(onWholeTable(mergeCells), 'mergecells', from),
    splitCells: (from) => void editor.run(onWholeTable(splitCell), 'splitcells', from),
    setTableFitNoteColumnWidth(from) {
      editor.run(
        (state, dispatch) => {
          if (!isInTable(state)) return false;
          const { tableStart, table } = selectedRect(state);
          const { tr } = state;
          const style = 'border-collapse:collapse;width:100%;';
          // `tableStart` is just inside the table, so the table itself is one before it. The
          // columns as written go too, since they could hold widths.
          tr.setNodeMarkup(tableStart - 1, null, { ...table.attrs, columns: '', style });
          // New attributes don't change the size of a node, so positions from the old table stay
          // correct throughout.
          table.descendants((node, pos) => {
            if (!node.attrs.colwidth && !/width/.test(node.attrs.style ?? '')) return;
            const kept = (node.attrs.style as string).replace(/(?:min-|max-)?width:[^;]*;/g, '');
            tr.setNodeMarkup(tableStart + pos, null, { ...node.attrs, colwidth: null, style: kept });
          });
          dispatch?.(tr);
          return true;
        },
        'fitwidth',
        from,
      );
    },
    setTableVerticalAlignment: (valign, from) =>
      void editor.run(setCells('valign', valign), 'tableverticalalign', from),
    // Without a colour, the cell's own background is cleared.
    setTableCellColor: (color, from) =>
      void editor.run(setCells('background', color ? normalColor(color) : ''), 'tablecellcolor', from),
  }) satisfies Partial<PageFunctions>;
