import {
  AttachmentIcon,
  CalendarIcon,
  DesktopIcon,
  type IconComponent,
  NotebookIcon,
  PersonIcon,
  ReminderIcon,
  SpaceIcon,
  TagIcon,
} from '../../kit';
import type { Filter } from '../../kit/pills';
import type { SuggestionData } from './documents';
import type { SearchFilter, SearchFilterIcon } from './grammar';

const filterIcons: Readonly<Record<SearchFilterIcon, IconComponent>> = {
  notebook: NotebookIcon,
  tag: TagIcon,
  space: SpaceIcon,
  person: PersonIcon,
  attachment: AttachmentIcon,
  contains: AttachmentIcon,
  reminder: ReminderIcon,
  calendar: CalendarIcon,
  source: DesktopIcon,
};

/** In the form that the kit draws. Filters are passed between screens, so they hold only the name of their icon. */
export const pillOf = ({ icon, closeButtonIcon: _, ...filter }: SearchFilter): Filter => ({
  ...filter,
  icon: filterIcons[icon],
});
export const pillsOf = (filters: readonly SearchFilter[]): Record<string, Filter> =>
  Object.fromEntries(filters.map((filter) => [filter.query, pillOf(filter)]));

/** The whole search as one line of text. */
export const searchTextOf = (words: string, filters: readonly SearchFilter[]): string =>
  [words.trim(), ...filters.map(({ query }) => query)].filter(Boolean).join(' ');

/** One value may stand in quotes and the other not. */
const isSameFilter = (a: string | null, b: string | null): boolean =>
  a?.replaceAll('"', '') === b?.replaceAll('"', '');
export const withFilter = (filters: readonly SearchFilter[], added: SearchFilter): SearchFilter[] => [
  ...filters.filter(({ query }) => !isSameFilter(query, added.query)),
  added,
];

/** What already narrows the search isn't offered again. A saved search may name it where the suggestion has its id. */
export const withoutApplied = (
  data: SuggestionData | undefined,
  filters: readonly SearchFilter[],
): SuggestionData | undefined =>
  data && {
    ...data,
    results: data.results.map((group) => ({
      ...group,
      results: group.results.filter(
        ({ searchFilter, type, label }) =>
          !filters.some(
            ({ query }) =>
              isSameFilter(query, searchFilter) || isSameFilter(query, `${type.toLowerCase()}:${label}`),
          ),
      ),
    })),
  };
