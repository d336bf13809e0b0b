/*
 * Checks how parents are derived from indentation and how the tree becomes rows, on one small set
 * of tags and one very deep chain.
 */
import { expect, test } from 'vitest';
import { decorateTagListWithParents, tagListItemHierarchy } from './hierarchy';

const tag = (id: string, indentationLevel: number) => ({
  id,
  label: id,
  refsCount: 1,
  indentationLevel,
  isBusiness: false,
  isShared: false,
  isPersonal: true,
});
/**
 * The tree is a with b and d below it, c below b, and e beside a.
 */
const tags = decorateTagListWithParents([tag('a', 0), tag('b', 1), tag('c', 2), tag('d', 1), tag('e', 0)]);

test('each tag knows the one above it', () => {
  expect(tags.map(({ parent }) => parent)).toEqual([undefined, 'a', 'b', 'a', undefined]);
});

// In the last case the roots turn to e, a and the children of a to d, b; c still follows its own
// parent b.
test.each([
  ['nothing is expanded', '', true, 'a e'],
  ['children stand under their tag', 'a', true, 'a b d e'],
  ['a closed tag hides all below it', 'b', true, 'a e'],
  ['the other way round, each level is turned by itself', 'a b', false, 'e a d b c'],
])('%s', (_, expanded, keepOrder, rows) => {
  const shown = tagListItemHierarchy(undefined, tags, new Set(expanded.split(' ')), keepOrder);
  expect(shown.map(({ id }) => id).join(' ')).toBe(rows);
});

test('what lies under a tag that is left out is left out', () => {
  const rest = tags.filter(({ id }) => id !== 'b');
  expect(tagListItemHierarchy('a', rest, new Set(['a', 'b']), true).map(({ id }) => id)).toEqual(['d']);
});

// One level for each tag: listing them by recursion could exhaust the call stack.
test('thousands of tags may stand below each other', () => {
  const chain = decorateTagListWithParents(Array.from({ length: 8000 }, (_, i) => tag(`t${i}`, i)));
  const rows = tagListItemHierarchy(undefined, chain, new Set(chain.map(({ id }) => id)), true);
  expect(rows.map(({ id }) => id)).toEqual(chain.map(({ id }) => id));
});
