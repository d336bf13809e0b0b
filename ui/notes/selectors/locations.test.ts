/*
 * Checks how the tree of places is laid out in rows and narrowed down, using one small tree for
 * both tests. Rows are turned into short strings, so that a whole layout can be compared at once.
 */
import { expect, test } from 'vitest';
import {
  filterWorkspaces,
  flattenLocations,
  getSearchConditions,
  type LocationLists,
  narrowed,
} from './locations';

/**
 * The id equals the label, so rows can be told by name.
 */
const of = (type: string) => (label: string) => ({ id: label, type, label });
const [note, notebook, stack, space] = ['Note', 'Notebook', 'Stack', 'Workspace'].map(of) as [
  ReturnType<typeof of>,
  ReturnType<typeof of>,
  ReturnType<typeof of>,
  ReturnType<typeof of>,
];
const lists: LocationLists = {
  stacks: [
    { ...stack('Travel'), notebooks: [{ ...notebook('Porto'), children: [note('Hotel'), note('Train')] }] },
    { ...stack('House'), notebooks: [] },
  ],
  notebooks: [{ ...notebook('HOTELS'), children: [note('Prices')] }],
  workspaces: [
    {
      ...space('Team'),
      children: [
        note('Loose hotel'),
        { ...notebook('Plans'), children: [note('May')] },
        of('Task')('No place'),
      ],
    },
  ],
};
/**
 * ".Porto2" is Porto at depth 1 with two children; a note has no number.
 */
const rows = (from: LocationLists, isExpanded = (_: string) => true) =>
  flattenLocations(from, isExpanded).map(
    ({ label, indentation, childrenCount = '' }) => `${'.'.repeat(indentation)}${label}${childrenCount}`,
  );

test('rows stand in their places, notebooks of a space before its loose notes', () => {
  // Team counts three children but shows two, since the task gets no row.
  expect(rows(lists)).toEqual([
    ...['Travel1', '.Porto2', '..Hotel', '..Train', 'House0', 'HOTELS1', '.Prices'],
    ...['Team3', '.Plans1', '..May', '.Loose hotel'],
  ]);
  expect(rows(lists, () => false)).toEqual(['Travel1', 'House0', 'HOTELS1', 'Team3']);
});

test('a search keeps what matches and the way to it', () => {
  // HOTELS stays for its own name, though its only note is gone; House has neither a match nor
  // content.
  expect(rows(narrowed(lists, undefined, 'hotel'))).toEqual([
    ...['Travel1', '.Porto1', '..Hotel', 'HOTELS0', 'Team1', '.Loose hotel'],
  ]);
  // Without conditions for places, even emptied ones stay.
  expect(rows(narrowed(lists, { noteCallback: () => false }, ''))).toEqual([
    ...['Travel1', '.Porto0', 'House0', 'HOTELS0', 'Team1', '.Plans0'],
  ]);
  // Nothing of the original is changed.
  expect(filterWorkspaces(lists.workspaces, getSearchConditions('none'))).toEqual([]);
  expect(lists.workspaces[0]!.children).toHaveLength(3);
});
