/*
 * Checks that `after` carries over what a plugin adds to the first change, so that the command's
 * positions fit the joined document.
 */
import { EditorState, TextSelection } from 'prosemirror-state';
import { expect, test } from 'vitest';
import { joinTouchingLists } from '../features/lists/touching';
import { N, schema } from '../schema';
import { after } from './blocks';

test('a command comes after a change by which two lists become one', () => {
  const list = N.list.create(null, N.item.create(null, N.paragraph.create(null, schema.text('a'))));
  const doc = schema.node('doc', null, [list, N.rule.create(), list]);
  const state = EditorState.create({ doc, plugins: [joinTouchingLists] });
  const { nodeSize } = list;
  // Each list is 7 long, one letter and two for each of three nodes, so this deletes the divider
  // from 7 to 8.
  const tr = after(state, state.tr.delete(nodeSize, nodeSize + 1), (between, dispatch) => {
    const end = TextSelection.atEnd(between.doc);
    dispatch?.(between.tr.setSelection(end).insertText('b'));
    return true;
  });
  expect(tr!.doc.childCount).toBe(1);
  expect(tr!.doc.textContent).toBe('aab');
});
