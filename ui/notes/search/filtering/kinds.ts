import { createLogger } from '../../../../core/logger';
import type { SearchFilter } from '../grammar';

const logger = createLogger('search');

/** What a filter is about; the value is also its row's key. */
export const FilterMainRowType = {
  Reminder: 'filter-type-reminder',
  Tag: 'filter-type-tag',
  LocatedIn: 'filter-type-locatedIn',
  Contains: 'filter-type-contains',
  Author: 'filter-type-author',
  Source: 'filter-type-source',
  CreatedDate: 'filter-type-created',
  UpdatedDate: 'filter-type-updated',
  None: 'none',
} as const;
export type FilterMainRowType = (typeof FilterMainRowType)[keyof typeof FilterMainRowType];

const kinds: Readonly<Record<string, FilterMainRowType>> = {
  reminderOrder: FilterMainRowType.Reminder,
  tagGuid: FilterMainRowType.Tag,
  nbGuid: FilterMainRowType.LocatedIn,
  spaceGuid: FilterMainRowType.LocatedIn,
  source: FilterMainRowType.Source,
  contains: FilterMainRowType.Contains,
  creatorID: FilterMainRowType.Author,
  created: FilterMainRowType.CreatedDate,
  updated: FilterMainRowType.UpdatedDate,
};
function getFilterMainRowType({ query }: Pick<SearchFilter, 'query'>): FilterMainRowType {
  const prefix = query.split(':')[0]!;
  if (Object.hasOwn(kinds, prefix)) return kinds[prefix]!;
  logger.info('Unrecognized FilterMainRowType');
  return FilterMainRowType.None;
}

const ofKind = (filters: readonly SearchFilter[], kind: FilterMainRowType) =>
  filters.filter((filter) => getFilterMainRowType(filter) === kind);
/** The filters, with those of one kind replaced. Filters that have no row stay as they are. */
export const replaceKind = (
  filters: readonly SearchFilter[],
  kind: FilterMainRowType,
  next: readonly SearchFilter[],
): SearchFilter[] => [...filters.filter((filter) => getFilterMainRowType(filter) !== kind), ...next];
export { ofKind as filtersOfKind };

/** Whether both hold the same filters, in whatever order. */
export const areSameFilters = (a: readonly SearchFilter[], b: readonly SearchFilter[]): boolean =>
  a.length === b.length && a.every(({ query }) => b.some((other) => other.query === query));
