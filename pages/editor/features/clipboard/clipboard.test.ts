import { EditorState, TextSelection } from 'prosemirror-state';
import { expect, test } from 'vitest';
import { N, schema } from '../../core/schema';
import { paste } from './clipboard';

test.each([
  ['from within a task', 6, 'a|bxd|y'],
  ['from a whole task', 5, 'a|xd|y'],
])('all lines come that are pasted over words %s to a line below it', (_, from, expected) => {
  const [a, bc] = ['a', 'bc'].map((words) => N.task.create(null, schema.text(words)));
  const line = N.paragraph.create(null, schema.text('cd'));
  const doc = schema.node('doc', null, [N.task_group.create(null, [a!, bc!]), line]);
  let state = EditorState.create({ doc, selection: TextSelection.create(doc, from, doc.content.size - 2) });
  paste([{ type: 'text/plain', value: 'x\ny' }], () => true)(state, (tr) => {
    state = state.apply(tr);
  });
  expect(state.doc.textBetween(0, state.doc.content.size, '|')).toBe(expected);
});
