/*
 * Checks without a channel how a text's selection decides which part of an answer the caller gets,
 * and how a new answer takes over unchanged objects from the previous one.
 */
import { expect, test } from 'vitest';
import { reuse } from './client';
import { shapeOf, unwrap } from './document';

// Each row holds a text, the whole answer and what the caller gets. The brace inside the string
// "a{b" must not open a selection. With `stack: {}` the way down goes on to `id`, finds undefined
// and ends as null.
test.each([
  ['query ($id: String!) { Notebook(id: $id) { label } }', { Notebook: { label: 'Ideas' } }, 'Ideas'],
  ['{ Notebook(id: "a{b") { stack { ... on Stack { id } } } }', { Notebook: { stack: { id: 's' } } }, 's'],
  ['{ Notebook(id: "a") { stack { ... on Stack { id } } } }', { Notebook: { stack: {} } }, null],
  ['{ Notebook(id: "a") { stack { ... on Stack { id } } } }', { Notebook: { stack: null } }, null],
  ['{ Notebooks(orderBy: label) { list { label id } } }', { Notebooks: { list: [{ id: 1 }] } }, [{ id: 1 }]],
  [
    'mutation m($f: A = {b: 1}) { go(f: $f) { success result } }',
    { go: { success: true } },
    { success: true },
  ],
  ['{ me }', { me: '7' }, '7'],
  ['{ User(id: "u") { map } }', { User: { map: { onlyKey: 1 } } }, { onlyKey: 1 }],
  ['{ a: Note(id: "1") { label } }', { a: { label: 'x' } }, 'x'],
  [
    'fragment F on Note { id label } query Q { Note(id: "1") { ...F } }',
    { Note: { id: 1, label: 2 } },
    { id: 1, label: 2 },
  ],
])('%s', (text, data, expected) => {
  expect(unwrap(shapeOf(text).root, data)).toEqual(expected);
});

test('an answer keeps the rows that are the same', () => {
  const old = { list: [{ id: 1, a: { b: 1 } }, { id: 2 }], count: 2 };
  // Rows are matched by `id`, not by place: row 2 moves from index 1 to 0 and stays the same
  // object.
  const next = reuse(old, { list: [{ id: 2 }, { id: 1, a: { b: 1 } }, { id: 3 }], count: 3 }) as typeof old;
  expect(next.list[0]).toBe(old.list[1]);
  expect(next.list[1]).toBe(old.list[0]);
  expect(reuse(old, structuredClone(old))).toBe(old);
  expect(reuse({ a: undefined, b: 1 }, { b: 1 })).toEqual({ b: 1 });
});
