/*
 * Checks that the plugin corrects selections when a transaction is applied, both between two
 * tables and on a row without cells.
 */
import { EditorState, NodeSelection, TextSelection } from 'prosemirror-state';
import { expect, test } from 'vitest';
import { withWholeCells } from '../../core/cellSelection';
import { N, schema } from '../../schema';
import { tables } from './editing';

test('who selects from within a line of one table into an empty cell of the next has the rest of that line', () => {
  const tableOf = (text: string) =>
    N.table.create(
      null,
      N.table_row.create(
        null,
        N.table_cell.create(null, N.paragraph.create(null, text ? schema.text(text) : null)),
      ),
    );
  const doc = schema.node('doc', null, [tableOf('one two'), tableOf('')]);
  const state = EditorState.create({ doc, plugins: [tables()] });
  // The first line starts at 4, after the openings of table, row, cell and paragraph, so 8 is
  // right before "two". The document ends at 23, so the other end, 19, is inside the empty
  // paragraph.
  const selected = withWholeCells(TextSelection.create(doc, 8, doc.content.size - 4))!;
  const { selection } = state.apply(state.tr.setSelection(selected));
  expect(selection.from).toBe(8);
});

test('a row without cells can’t be selected', () => {
  const cell = N.table_cell.create({ rowspan: 2 }, N.paragraph.create());
  const rows = [N.table_row.create(null, cell), N.table_row.create()];
  const doc = schema.node('doc', null, [N.table.create(null, rows), N.paragraph.create()]);
  const state = EditorState.create({ doc, plugins: [tables()] });
  // The table opens at 0 and its first row takes up 6, so the empty row is at 7.
  const row = NodeSelection.create(doc, 1 + rows[0]!.nodeSize);
  expect(state.apply(state.tr.setSelection(row)).selection.$from.parent.isTextblock).toBe(true);
});
