/*
 * Checks the three ways of arranging shared things, with `drawn` turning sections into short
 * strings so that titles, grouping and order are compared at once. Times are fixed, so the results
 * don't depend on the day of the run.
 */
import { expect, test } from 'vitest';
import {
  type SharedItem,
  type SharedSection,
  sectionsByDate,
  sectionsBySharer,
  sectionsByTitle,
} from './sections';

const now = new Date(2026, 10, 20, 12).getTime();
const DAY = 86_400_000;
/**
 * The name goes into `parent`, as for a membership; passing null as the sharer leaves the person
 * unknown.
 */
const member = (label: string, created: number, sharer: string | null = 'Ann', type = 'Notebook') =>
  ({
    id: label,
    type: 'Membership',
    label: '',
    created,
    parent: { id: `${label}!`, type, label },
    sharer: sharer && { id: sharer, label: sharer },
  }) as SharedItem;
const invitation = (label: string, invitationType: string) =>
  ({ id: label, type: 'Invitation', label, created: now, invitationType, sharer: null }) as SharedItem;
const drawn = (sections: SharedSection[]) =>
  sections.map(({ title, data }) => `${title}: ${data.map(({ id }) => id).join(' ')}`);

/**
 * Out of order on purpose. Counted from November 20, 2026, "spring" is 200 days old and still in
 * the same year, while "timeless" has no date.
 */
const items = [
  member('older', new Date(2024, 5, 1).getTime()),
  member('recent', now - 10 * DAY),
  member('spring', now - 200 * DAY),
  member('timeless', null as never),
  member('latest', now - DAY),
  member('last', new Date(2025, 11, 20).getTime()),
];
test('by date: the last weeks, this year, then year by year', () => {
  // "timeless" joins 2024, the oldest year present, and sorts as time 0, which puts it behind
  // "older".
  const newestFirst = ['RECENTS: latest recent', 'THIS YEAR: spring', '2025: last', '2024: older timeless'];
  expect(drawn(sectionsByDate(items, 'DESC', false, now))).toEqual(newestFirst);
  expect(drawn(sectionsByDate(items, 'ASC', false, now))).toEqual([
    '2024: timeless older',
    '2025: last',
    'THIS YEAR: spring',
    'RECENTS: recent latest',
  ]);
  expect(sectionsByDate(items, 'DESC', true, now)[0]).toMatchObject({
    title: 'RECENTLY ADDED',
    isDateless: true,
  });
  // On January 5 the item from December 20 is 16 days old, but it belongs to last year and so
  // isn't listed as recent.
  const newYear = new Date(2026, 0, 5).getTime();
  expect(drawn(sectionsByDate([items[5]!], 'DESC', false, newYear))).toEqual(['2025: last']);
});

test('by title: whatever is no notebook counts as a note', () => {
  const shared = [
    member('b', 1),
    member('C', 1),
    invitation('a', 'NOTE'),
    member('d', 1, 'Ann', 'Workspace'),
  ];
  // The workspace and the offered note make up the two notes. Capital C stands between b and d, so
  // case doesn't decide the order.
  expect(drawn(sectionsByTitle(shared, 'ASC'))).toEqual(['2 Notebooks  •  2 Notes: a b C d']);
});

test('by person: the latest first, whichever way the people stand', () => {
  const shared = [
    member('old', 1, 'Bo'),
    member('new', 2, 'Bo'),
    member('x', 3, 'Ann'),
    member('nobody’s', 4, null),
  ];
  // "new" stays ahead of "old" in both directions; only the people change places.
  const people = ['From Ann: x', 'From Bo: new old', 'From Unknown user: nobody’s'];
  expect(drawn(sectionsBySharer(shared, 'ASC'))).toEqual(people);
  expect(drawn(sectionsBySharer(shared, 'DESC'))).toEqual([...people].reverse());
});
