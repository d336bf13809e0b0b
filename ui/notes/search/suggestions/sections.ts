/*
 * Sorts search results into the sections that the suggestion list shows. Entries from all groups
 * are ranked together by score, and placeOf then gives each a section and an item type, or rejects
 * it. The sections are cut to limits that they partly share, so what the earlier ones use up
 * shortens the later ones. Empty sections are dropped, and the remaining items are numbered last.
 */
import { SearchExResultType } from '../../../data/schemaEnums.generated';
import { textsOf } from '../../../i18n';
import type { SuggestionData } from '../documents';
import { getContainsFilterTitle } from '../grammar/contains';

export const SearchSuggestionItemType = {
  calendar: 'calendar',
  note: 'note',
  notebook: 'notebook',
  workspace: 'workspace',
  recentSearch: 'recentSearch',
  tag: 'tag',
  contains: 'contains',
  author: 'author',
  none: 'none',
  notebookFilter: 'notebookFilter',
  workspaceFilter: 'workspaceFilter',
  savedSearch: 'savedSearch',
} as const;
export type SearchSuggestionItemType =
  (typeof SearchSuggestionItemType)[keyof typeof SearchSuggestionItemType];

export const SuggestionSectionTypes = {
  RecentSearches: 0,
  GoToDestinations: 1,
  Filters: 2,
  SavedSearches: 3,
} as const;
export type SuggestionSectionTypes = (typeof SuggestionSectionTypes)[keyof typeof SuggestionSectionTypes];

const RECENT_SUGGESTIONS_LIMIT = 2;
/**
 * Shared by recent searches and destinations: two recent searches leave two destinations, and none
 * leaves four.
 */
const RECENT_AND_DESTINATION_SUGGESTIONS_LIMIT = 4;
/**
 * Covers recent searches, destinations and filters together. Saved searches aren't counted.
 */
const SUGGESTIONS_LIMIT = 9;

export interface SuggestionItem {
  title: string;
  score: number;
  /**
   * Empty when the entry has no id. For a saved search it is the id by which its query is loaded.
   */
  objectGuid: string;
  itemType: SearchSuggestionItemType;
  /**
   * Empty when the entry has none. For a kind of content it becomes the query of the filter.
   */
  searchFilter: string;
  /** Its place in its section. */
  listIndex: number;
}
interface SuggestionSection {
  /** Empty for the latest searches, which need none. */
  title: string;
  data: readonly SuggestionItem[];
  type: SuggestionSectionTypes;
}

/**
 * Taken from the query's own type. A group may be null there, so that has to be ruled out before
 * its results can be reached.
 */
type Entry = NonNullable<SuggestionData['results'][number]>['results'][number];
const { RecentSearches, GoToDestinations, Filters, SavedSearches } = SuggestionSectionTypes;
type Place = readonly [section: SuggestionSectionTypes, itemType: SearchSuggestionItemType];

/** Choosing a place usually opens it. But if the search already has a filter, it adds another one. */
function placeOf(type: Entry['type'], hasFilters: boolean): Place | undefined {
  switch (type) {
    case SearchExResultType.Note:
      // A note can be opened but has no filter form, so it isn't offered once the search has a
      // filter.
      return hasFilters ? undefined : [GoToDestinations, 'note'];
    case SearchExResultType.Notebook:
      return hasFilters ? [Filters, 'notebookFilter'] : [GoToDestinations, 'notebook'];
    case SearchExResultType.Workspace:
      return hasFilters ? [Filters, 'workspaceFilter'] : [GoToDestinations, 'workspace'];
    case SearchExResultType.Text:
    case SearchExResultType.History:
      return [RecentSearches, 'recentSearch'];
    case SearchExResultType.Contains:
      return [Filters, 'contains'];
    case SearchExResultType.Tag:
      return [Filters, 'tag'];
    case SearchExResultType.Author:
      return [Filters, 'author'];
    // Types without a place, such as messages, are left out of the list.
    default:
      return undefined;
  }
}

export function buildSuggestionSections(
  data: Pick<SuggestionData, 'results'>,
  hasFiltersApplied: boolean,
  savedSearches: readonly { id: string; label: string }[],
): SuggestionSection[] {
  // Saved searches keep the order they are given in and skip the ranking below. None are listed
  // once a filter is applied.
  const sections: Record<SuggestionSectionTypes, Omit<SuggestionItem, 'listIndex'>[]> = {
    [RecentSearches]: [],
    [GoToDestinations]: [],
    [Filters]: [],
    [SavedSearches]: hasFiltersApplied
      ? []
      : savedSearches.map(({ id, label }) => ({
          title: label,
          score: 0,
          objectGuid: id,
          itemType: 'savedSearch',
          searchFilter: '',
        })),
  };
  // Flattened before sorting, so that scores compare across groups. A null group counts as empty.
  const entries = data.results.flatMap((group) => group?.results ?? []);
  // Equal ones keep their order, so that rows don't jump while the user types.
  for (const entry of entries.toSorted((a, b) => (b.score ?? 0) - (a.score ?? 0))) {
    const [section, itemType] = placeOf(entry.type, hasFiltersApplied) ?? [];
    // RecentSearches is 0, so the section is compared with undefined. A plain truth test would
    // drop all recent searches.
    if (section === undefined || !itemType) continue;
    const searchFilter = entry.searchFilter ?? '';
    const title = itemType === 'contains' ? getContainsFilterTitle(searchFilter) : (entry.label ?? '');
    // A kind of content without a title can't be shown. Other types stay even if their label is
    // missing, with an empty title.
    if (itemType === 'contains' && !title) continue;
    sections[section].push({
      title,
      score: entry.score ?? 0,
      objectGuid: entry.id ?? '',
      itemType,
      searchFilter,
    });
  }

  const recent = sections[RecentSearches].slice(0, RECENT_SUGGESTIONS_LIMIT);
  const places = sections[GoToDestinations].slice(
    0,
    Math.max(0, RECENT_AND_DESTINATION_SUGGESTIONS_LIMIT - recent.length),
  );
  // Two recent searches and one destination leave room for 9 - 2 - 1 = 6 filters. The floor of 0
  // matters because slice would count a negative end from the back of the array.
  const filters = sections[Filters].slice(0, Math.max(0, SUGGESTIONS_LIMIT - recent.length - places.length));
  const text = textsOf('Search');
  const all = [
    { type: RecentSearches, title: '', items: recent },
    {
      type: GoToDestinations,
      title: text('searchSuggestionsGoToDestinationsSection'),
      items: places,
    },
    { type: Filters, title: text('searchSuggestionsApplyFilterSection'), items: filters },
    {
      type: SavedSearches,
      title: text('searchSuggestionsSavedSearchesSection'),
      items: sections[SavedSearches],
    },
  ];
  // Numbering comes after the cuts, so listIndex runs from 0 without gaps. The divider, the
  // tooltip's anchor and the recorded rank rely on that.
  return all
    .filter(({ items }) => items.length > 0)
    .map(({ items, ...section }) => ({
      ...section,
      data: items.map((item, listIndex) => ({ ...item, listIndex })),
    }));
}
