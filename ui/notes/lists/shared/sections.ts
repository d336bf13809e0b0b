/*
 * Sorts shared things and divides them into titled sections by date, by title or by person.
 * Memberships and invitations keep their kind and name in different places, so `kindOf` and
 * `labelOf` read them for the rest of the code. Two of the arrangements sort first and group
 * afterwards, relying on `groupBy` to keep the order it is given. The input arrays are never
 * changed.
 */
import { MILLIS_IN_ONE_DAY } from '../../../../core/time';
import {
  IndexOrderType,
  type SharedInvitationsData,
  type SharedMembershipsData,
  standardCompare,
} from '../../../data';
import { textsOf } from '../../../i18n';

const text = textsOf('SharedWithMe');
/**
 * Ages of 0 to 30 whole days count as recent; 31 doesn't.
 */
const RECENT_DAYS = 31;

export type SharedItem = SharedMembershipsData | SharedInvitationsData;
export interface SharedSection {
  title: string;
  data: readonly SharedItem[];
  /** Its rows name who shared, but not when. */
  isDateless?: boolean;
}

export const isInvitation = (item: SharedItem): item is SharedInvitationsData => item.type === 'Invitation';
/** "notebook", "note" or another kind of thing. */
export const kindOf = (item: SharedItem): string =>
  (isInvitation(item) ? item.invitationType : item.parent.type).toLowerCase();
export const labelOf = (item: SharedItem): string => (isInvitation(item) ? item.label : item.parent.label);

/**
 * Sorts a copy. The sign turns the comparison round, so items that compare as equal keep their
 * given order in both directions.
 */
const inOrder = <T>(items: readonly T[], order: IndexOrderType, compare: (a: T, b: T) => number): T[] => {
  const sign = order === IndexOrderType.Asc ? 1 : -1;
  return [...items].sort((a, b) => sign * compare(a, b));
};
/**
 * Without a date an item counts as time 0, older than anything dated after 1970.
 */
const byTime = (a: SharedItem, b: SharedItem) => (a.created ?? 0) - (b.created ?? 0);

/**
 * A Map keeps its keys in the order they first appear, and each group keeps the order of the
 * items.
 */
function groupBy<K>(items: readonly SharedItem[], keyOf: (item: SharedItem) => K): Map<K, SharedItem[]> {
  const groups = new Map<K, SharedItem[]>();
  for (const item of items) {
    const key = keyOf(item);
    const group = groups.get(key);
    if (group) group.push(item);
    else groups.set(key, [item]);
  }
  return groups;
}

/** The last weeks, the rest of this year, then year by year; the other way round with the oldest first. */
export function sectionsByDate(
  items: readonly SharedItem[],
  order: IndexOrderType,
  isBusiness: boolean,
  now = Date.now(),
): SharedSection[] {
  const thisYear = new Date(now).getFullYear();
  // The year in local time. Null and 0 both count as no date.
  const yearOf = ({ created }: SharedItem) => (created ? new Date(created).getFullYear() : undefined);
  // What has no date is as old as the oldest.
  const oldest = Math.min(thisYear, ...items.flatMap((item) => yearOf(item) ?? []));
  // With items from 2024 and 2026 and one undated, the undated one lands in 2024.
  const years = groupBy(inOrder(items, order, byTime), (item) => yearOf(item) ?? oldest);
  // Rounds down: 30 days and 23 hours give 30 and are recent. A time in the future gives a
  // negative age and is recent too.
  const isRecent = ({ created }: SharedItem) =>
    Math.floor((now - (created ?? 0)) / MILLIS_IN_ONE_DAY) < RECENT_DAYS;
  // Both first sections are taken from this year alone, so early in January an item from December
  // appears under its year even if it is a few days old.
  const current = years.get(thisYear) ?? [];
  const recent: SharedSection = {
    title: text(isBusiness ? 'recentlyAdded' : 'firstSectionTitleSectionList'),
    data: current.filter(isRecent),
    isDateless: isBusiness,
  };
  const rest: SharedSection = {
    title: text('secondSectionTitleSectionList'),
    data: current.filter((item) => !isRecent(item)),
  };
  // Always the latest year first, since the whole list is turned round at the end if need be.
  const others = [...years]
    .filter(([year]) => year !== thisYear)
    .sort(([a], [b]) => b - a)
    .map(([year, data]): SharedSection => ({ title: `${year}`, data }));
  // Empty sections go, so no heading stands without rows. Items were already sorted by `order`;
  // reversing here turns the sections to match.
  const sections = [recent, rest, ...others].filter(({ data }) => data.length > 0);
  return order === IndexOrderType.Asc ? sections.reverse() : sections;
}

/** All in one, under a title that counts them. */
export function sectionsByTitle(items: readonly SharedItem[], order: IndexOrderType): SharedSection[] {
  // A membership may have an empty label of its own, and then the name of what it leads to
  // decides.
  const titleOf = (item: SharedItem) => item.label || labelOf(item);
  // Whatever is no notebook is counted as a note, so the two numbers add up to all items.
  const notebooks = items.filter((item) => kindOf(item) === 'notebook').length;
  return [
    {
      title: text('sortByTitleSectionHeader', {
        COUNT_NOTEBOOKS: notebooks,
        COUNT_NOTES: items.length - notebooks,
      }),
      data: inOrder(items, order, (a, b) => standardCompare(titleOf(a), titleOf(b))),
    },
  ];
}

/** Person by person, and of each the latest first. */
export function sectionsBySharer(items: readonly SharedItem[], order: IndexOrderType): SharedSection[] {
  // The label is the key, so people with the same label share a section, and those without one
  // come together under the general wording.
  const people = groupBy(
    inOrder(items, IndexOrderType.Desc, byTime),
    ({ sharer }) => sharer?.label || text('unknownSharerNameLabel'),
  );
  // `order` applies to the people; their items were sorted before and stay latest first.
  return inOrder([...people], order, ([a], [b]) => standardCompare(a, b)).map(([SHARER_NAME, data]) => ({
    title: text('sortBySharerSectionHeader', { SHARER_NAME }),
    data,
  }));
}
