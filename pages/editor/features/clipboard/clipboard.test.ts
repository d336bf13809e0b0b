/*
 * Checks that pasting several lines over a selection from a task into a paragraph loses neither
 * the pasted lines nor the rest of the paragraph.
 */
import { EditorState, TextSelection } from 'prosemirror-state';
import { expect, test } from 'vitest';
import { N, schema } from '../../schema';
import { paste } from './clipboard';

test('all lines come that are pasted over a task and the start of a line that can’t join it', () => {
  const group = N.task_group.create(null, N.task.create(null, schema.text('a')));
  const line = N.paragraph.create(null, [schema.text('b'), N.hard_break.create(), schema.text('c')]);
  const doc = schema.node('doc', null, [group, line]);
  // Position 2 is before `a` and 7 is behind `b`, so the break and `c` aren't selected.
  let state = EditorState.create({ doc, selection: TextSelection.create(doc, 2, 7) });
  paste([{ type: 'text/plain', value: 'x\ny' }], () => true)(state, (tr) => {
    state = state.apply(tr);
  });
  expect(state.doc.textContent).toBe('xyc');
});
