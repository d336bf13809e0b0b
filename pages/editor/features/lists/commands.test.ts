/*
 * Checks that Enter in an empty line at the end of an inner list moves that line to an outer item,
 * while the outer words below it get an item of their own.
 */
import type { Node as PMNode } from 'prosemirror-model';
import { EditorState, TextSelection } from 'prosemirror-state';
import { expect, test } from 'vitest';
import { N, schema } from '../../schema';
import { splitItem } from './commands';

const line = (words?: string) => N.paragraph.create(null, words ? schema.text(words) : null);
const list = (...items: PMNode[][]) =>
  N.list.create(
    null,
    items.map((blocks) => N.item.create(null, blocks)),
  );

test.each<[what: string, last: PMNode[][], left: PMNode[][]]>([
  ['item', [[line()]], []],
  ['line below words', [[line('b'), line()]], [[line('b')]]],
])('Enter in an empty %s leaves an inner list and keeps the words below it', (_, last, left) => {
  const doc = schema.node('doc', null, [list([list([line('a')], ...last), line('c')])]);
  // The last empty line wins; one position further than its start is inside it.
  let caret = 0;
  doc.descendants((node, pos) => {
    if (node.isTextblock && !node.content.size) caret = pos + 1;
  });
  let state = EditorState.create({ doc, selection: TextSelection.create(doc, caret) });
  splitItem(state, (tr) => {
    state = state.apply(tr);
  });
  // The single outer item becomes three: the inner list, the empty line, and c.
  expect(state.doc.firstChild!.eq(list([list([line('a')], ...left)], [line()], [line('c')]))).toBe(true);
  expect(state.selection.$from.parent.content.size).toBe(0);
});
