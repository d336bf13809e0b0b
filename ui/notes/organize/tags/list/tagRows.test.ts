/*
 * Checks which rows `tagListRows` makes of one small set of tags, by title, by count and for a
 * search, in both directions.
 */
import { expect, test } from 'vitest';
import { tagOrders } from '../../../../data';
import { decorateTagListWithParents, visibleTags } from '../hierarchy';
import { tagListRows } from './tagRows';

/**
 * The computed key comes last and so overrides one of the three flags set to false before it.
 */
const tag = (id: string, indentationLevel: number, refsCount: number, kind = 'isPersonal') => ({
  ...{ id, label: id, indentationLevel, refsCount, isBusiness: false, isShared: false, isPersonal: false },
  [kind]: true,
});
/**
 * Tags stand in tree order: one at level 1 belongs to the nearest tag at level 0 above it.
 */
const all = [
  tag('cooking', 0, 0),
  tag('baking', 1, 7),
  tag('dinner', 1, 2),
  tag('desk', 0, 0, 'isBusiness'),
  tag('lamp', 1, 0, 'isBusiness'),
  tag('works', 0, 0, 'isBusiness'),
  tag('yard', 1, 1, 'isBusiness'),
  tag('family', 0, 9, 'isBusiness'),
];

// A hyphen marks a nested row. "desk" and "lamp" have no notes and appear only when searched for,
// while "works" stays because of "yard" below it.
test.each([
  ['by title', '', true, true, 'cooking -baking -dinner works -yard family'],
  ['by title, from Z to A on each level', '', true, false, 'works -yard family cooking -dinner -baking'],
  ['by count', '', false, true, 'cooking works yard dinner baking family'],
  ['by count, the most used first', '', false, false, 'family baking dinner yard works cooking'],
  ['what was found, whatever it is sorted by', 'ING', false, true, 'baking cooking'],
  ['what was found, from Z to A', 'ing', true, false, 'cooking baking'],
  ['a tag of the business that no note carries', 'desk', true, true, 'desk'],
])('%s', (_, search, isByTitle, isAscending, expected) => {
  // A search runs over all tags, the plain list over the visible ones.
  const tags = search ? decorateTagListWithParents(all) : visibleTags(all);
  const order = isByTitle ? tagOrders.Title : tagOrders.Count;
  const rows = tagListRows(tags, { search, order, isAscending, expanded: new Set(['cooking', 'works']) });
  expect(rows.map(({ label, nestingLevel }) => `${nestingLevel ? '-' : ''}${label}`).join(' ')).toBe(
    expected,
  );
});
