import { expect, test } from 'vitest';
import { decorateTagListWithParents } from '../hierarchy';
import { isVisibleTag, tagListRows } from './tagRows';

const tag = (id: string, indentationLevel: number, refsCount: number, kind = 'isPersonal') => ({
  ...{ id, label: id, indentationLevel, refsCount, isBusiness: false, isShared: false, isPersonal: false },
  [kind]: true,
});
const tags = decorateTagListWithParents([
  tag('cooking', 0, 0),
  tag('baking', 1, 7),
  tag('dinner', 1, 2),
  tag('desk', 0, 0, 'isBusiness'),
  tag('family', 0, 9, 'isBusiness'),
]).filter(isVisibleTag);

test.each([
  ['by title', '', true, true, 'cooking -baking -dinner family'],
  ['by title, from Z to A on each level', '', true, false, 'family cooking -dinner -baking'],
  ['by count', '', false, true, 'cooking dinner baking family'],
  ['by count, the most used first', '', false, false, 'family baking dinner cooking'],
  ['what was found, whatever it is sorted by', 'ING', false, true, 'baking cooking'],
  ['what was found, from Z to A', 'ing', true, false, 'cooking baking'],
])('%s; a business tag without notes is left out', (_, search, isByTitle, isAscending, expected) => {
  const rows = tagListRows(tags, { search, isByTitle, isAscending, expanded: new Set(['cooking']) });
  expect(rows.map(({ label, nestingLevel }) => `${nestingLevel ? '-' : ''}${label}`).join(' ')).toBe(
    expected,
  );
});
