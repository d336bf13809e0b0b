/*
 * Checks which suggestions reach the sections, in what order and under which headings. A short
 * string of letters stands for the groups of a result, and the sections are flattened to strings
 * for comparison.
 */
import { expect, test } from 'vitest';
import type { SearchExResultType } from '../../../data/schemaEnums.generated';
import { buildSuggestionSections } from './sections';

const kinds: Record<string, SearchExResultType> = {
  h: 'HISTORY',
  n: 'NOTE',
  b: 'NOTEBOOK',
  s: 'WORKSPACE',
  t: 'TAG',
  a: 'AUTHOR',
  m: 'MESSAGE',
};
/** One group for each word, with an entry for each letter; the first ones score best. */
const groups = (words: string) =>
  words.split(' ').map((word) => ({
    type: 'NOTE' as const,
    results: [...word].map((letter, i) => ({
      id: `${letter}${i}`,
      type: kinds[letter]!,
      label: `${letter}${i}`,
      score: -i,
      searchFilter: null,
    })),
  }));
const saved = [{ id: 'x', label: 'Octopus' }];

// In the first case two of three recent searches stay, which leaves 4 - 2 = 2 places for notes. In
// the second, four notebooks leave 9 - 4 = 5 places for tags. With a filter, notes, messages and
// saved searches drop out, and equal scores keep the order of their groups: b0 s0 t0 a0 before b1
// s1.
test.each([
  ['hhh nnnnn', false, ['h0 h1', 'GO TO…: n0 n1', 'SAVED SEARCHES: Octopus']],
  [
    'bbbbbb tttttttttttt',
    false,
    ['GO TO…: b0 b1 b2 b3', 'APPLY FILTER: t0 t1 t2 t3 t4', 'SAVED SEARCHES: Octopus'],
  ],
  ['nn bb ss t a m', true, ['APPLY FILTER: b0 s0 t0 a0 b1 s1']],
  ['m', true, []],
])('of "%s", with a filter: %s', (words, hasFilters, expected) => {
  const sections = buildSuggestionSections({ results: groups(words) }, hasFilters, saved);
  // The recent searches have an empty title, which is filtered out here, so their line starts with
  // the first item.
  const shown = sections.map(({ title, data }) =>
    [title && `${title}:`, ...data.map((item) => item.title)].filter(Boolean).join(' '),
  );
  expect(shown).toEqual(expected);
});

test('a kind of content has a name that people know, or isn’t offered', () => {
  const results = ['contains:"table"', 'contains:nonsense'].map((searchFilter) => ({
    id: '',
    type: 'CONTAINS' as const,
    label: searchFilter,
    score: null,
    searchFilter,
  }));
  const [section, ...others] = buildSuggestionSections(
    { results: [{ type: 'CONTAINS', results }] },
    false,
    [],
  );
  expect(section?.data.map(({ title }) => title)).toEqual(['Tables']);
  expect(others).toEqual([]);
});
