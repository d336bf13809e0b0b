/*
 * Filters spaces by label, and draws the search field with a count of spaces below it.
 */
import { includeCompare, standardCompare } from '../../data';
import { getSystemLocale, I18NTable, textsOf, translate } from '../../i18n';
import { ListSectionHeader, SearchInputBar } from '../../kit';

/** Sorted by name while the user searches. */
export function findSpaces<T extends { label?: string | null }>(spaces: readonly T[], search: string) {
  // Without a search the given array itself comes back, in its own order.
  if (!search) return spaces;
  // `filter` makes a new array, so the sort leaves the caller's list as it was. A missing label
  // counts as empty text.
  return spaces
    .filter(({ label }) => includeCompare(label ?? '', search))
    .sort((a, b) => standardCompare(a.label ?? '', b.label ?? ''));
}

interface Props {
  search: string;
  onSearch(text: string): void;
  /** Nothing until it is known. */
  count: number | undefined;
}
export const SpaceSearchHeader = ({ search, onSearch, count }: Props) => (
  <>
    <SearchInputBar
      elementLabel={search}
      placeholder={translate(I18NTable.Spaces, 'spaceSearchPlaceholder')}
      shouldRenderSearchBarMockTouchable
      onChangeText={onSearch}
    />
    {count !== undefined && (
      <ListSectionHeader
        title={textsOf('SpaceList')('spaceCount', { N: count }).toLocaleUpperCase(getSystemLocale())}
      />
    )}
  </>
);
