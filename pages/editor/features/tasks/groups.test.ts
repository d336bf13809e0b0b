/*
 * Checks that a label survives the way into a node and back, though the node shows less of it.
 */
import { expect, test } from 'vitest';
import { schema } from '../../schema';
import { taskNode, taskOf } from './groups';

test('a task keeps its endless accents until its words change', () => {
  const task = { noteLevelID: 't', label: `a${'\u0301'.repeat(40)}`, status: 'open', sortWeight: '1' };
  const node = taskNode(task);
  // Of 41 characters, the letter and 30 accents are shown.
  expect(node.textContent).toHaveLength(31);
  expect(taskOf(node)).toEqual(task);
  expect(taskOf(node.copy(node.content.addToEnd(schema.text('b')))).label).toBe(`${node.textContent}b`);
});
