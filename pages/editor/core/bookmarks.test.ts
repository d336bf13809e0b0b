/*
 * Checks that a bookmarked selection still yields exactly its own content after others have
 * changed the note. Each case names the blocks, the selection, the changes and the lines left
 * after the cut. The bookmarks must be mapped after every single change, since their positions
 * belong to the document before it. Where the selected content was changed or is gone, no
 * selection comes back and nothing is cut.
 */
import type { Node as PMNode } from 'prosemirror-model';
import {
  AllSelection,
  EditorState,
  NodeSelection,
  type Selection,
  TextSelection,
  type Transaction,
} from 'prosemirror-state';
import { CellSelection } from 'prosemirror-tables';
import { expect, test } from 'vitest';
import { N, schema } from '../schema';
import { Bookmarks } from './bookmarks';

/**
 * The schema refuses empty text nodes, so an empty line gets no content.
 */
const line = (text: string) => N.paragraph.create(null, text ? schema.text(text) : null);
const cell = (text: string) => N.table_cell.create(null, line(text));
const row = (...texts: string[]) => N.table_row.create(null, texts.map(cell));
const picture = N.paragraph.create(null, N.media.create({ hash: 'c0ffee' }));

/** What stands in each line, "–" for a divider and "*" for a picture. */
const linesOf = (doc: PMNode): string => {
  const lines: string[] = [];
  doc.descendants((node) => {
    if (node.type === N.rule) lines.push('–');
    // Empty lines count too: a table whose first cell was emptied begins with "|".
    if (node.isTextblock) lines.push(node.textBetween(0, node.content.size, '', '*'));
  });
  return lines.join('|');
};

type Change = (tr: Transaction) => void;
/**
 * A negative place means the end of the note as it is by then.
 */
const put =
  (at: number, node: PMNode): Change =>
  (tr) =>
    tr.insert(at < 0 ? tr.doc.content.size : at, node);
/**
 * Without `to` it only inserts; with an empty text it deletes.
 */
const write =
  (text: string, from: number, to = from): Change =>
  (tr) =>
    tr.insertText(text, from, to);
const all = (doc: PMNode) => new AllSelection(doc);
const words =
  (from: number, to = from) =>
  (doc: PMNode) =>
    TextSelection.create(doc, from, to);

const note = [N.rule.create(), line('a'), picture];
/**
 * The cells start at 2, 7, 14 and 19. Selecting from 2 to 14 thus takes the first column, "a" and
 * "c", and a row put in at 13 comes between them.
 */
const table = N.table.create(null, [row('a', 'b'), row('c', 'd')]);
test.each<
  [what: string, blocks: PMNode[], select: (doc: PMNode) => Selection, changes: Change[], left: string]
>([
  ['a whole note', note, all, [], ''],
  ['a whole note, below which a line comes', note, all, [put(-1, line('new'))], 'new'],
  ['a whole note, above which a line comes', note, all, [put(0, line('new'))], 'new'],
  [
    'a whole note, whose offered last line somebody else has taken',
    [N.rule.create(), N.paragraph.create({ spare: true })],
    all,
    [(tr) => tr.replaceWith(1, 3, line('new'))],
    'new',
  ],
  ['a whole note, in which somebody writes', note, all, [write('b', 2)], '–|ba|*'],
  ['words, beside which others come', [line('one')], words(1, 4), [write('two', 4), write('(', 1)], '(two'],
  ['words that have gone', [line('a'), N.rule.create()], words(1, 2), [write('', 1, 2)], '|–'],
  ['nothing, before a divider', [line(''), N.rule.create()], words(1), [], '|–'],
  [
    'a divider that has gone, before another',
    [line('a'), N.rule.create(), N.rule.create()],
    (doc) => NodeSelection.create(doc, 3),
    [(tr) => tr.delete(3, 4)],
    'a|–',
  ],
  ['words before a table and in it', [line('a'), table], words(1, 8), [write('b', 1)], 'b||b|c|d'],
  ['cells of a table', [table], (doc) => CellSelection.create(doc, 2, 14), [put(-1, line('e'))], '|b||d|e'],
  [
    'cells, between which a row comes',
    [table],
    (doc) => CellSelection.create(doc, 2, 14),
    [put(13, row('x', 'y'))],
    'a|b|x|y|c|d',
  ],
])('what is cut late is exactly what was selected: %s', (_, blocks, select, changes, left) => {
  let state = EditorState.create({ doc: schema.node('doc', null, blocks) });
  const bookmarks = new Bookmarks();
  bookmarks.set('late', select(state.doc));
  for (const change of changes) {
    const { tr } = state;
    change(tr);
    state = state.apply(tr);
    bookmarks.map(tr.mapping);
  }
  const selection = bookmarks.words('late', state.doc);
  // Without a selection the note is compared as the changes left it.
  const { doc } = selection ? state.tr.setSelection(selection).deleteSelection() : state;
  expect(linesOf(doc)).toBe(left);
});
