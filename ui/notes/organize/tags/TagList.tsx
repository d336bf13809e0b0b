/*
 * Shows the tags with a search field and a count above them. The entries get their parents, lose
 * those that isVisible rejects, and are turned by rowsOf into the rows that VirtualList draws as
 * TagCells. The search text and the expanded ids are state of this component, the sort order comes
 * from the user's preferences, and whether a search is open is read from the navigation
 * parameters. While it is open, the head stands above the list instead of scrolling with it.
 */
import { useMemo, useState } from 'react';
import { View } from 'react-native';
import { includeCompare, standardCompare, UserPreferenceKeys, usePreference } from '../../../data';
import { I18NTable, textsOf, translate } from '../../../i18n';
import {
  EmptyStateContent,
  HeaderLarge,
  ListSectionHeader,
  SearchInputBar,
  space,
  useFontScale,
  useNavigation,
  usePullToRefresh,
  useSafeAreaInsets,
  useScrollUpdatingNavigationHeaderCallback,
  useTheme,
  useTraitCollection,
  VirtualList,
} from '../../../kit';
import {
  type DecoratedTag,
  decorateTagListWithParents,
  type TagHierarchyEntry,
  type TagRowItem,
  tagListItemHierarchy,
} from './hierarchy';
import { ROW_HEIGHT, TagCell } from './TagCell';

const text = textsOf('Tags');

/**
 * These numbers are compared with the stored preference, so changing them would change what a
 * saved choice means.
 */
const TagListSortOption = { Title: 0, Count: 1 } as const;

/** A business tag that no note carries belongs to others. */
const isVisible = ({ isBusiness, refsCount, isPersonal, isShared }: DecoratedTag): boolean =>
  (isBusiness && refsCount !== 0) || isPersonal || isShared;

/**
 * Only the order by title without a search gives a tree; everything else is flat at level 0.
 * Matches are sorted by name even if the preference is Count, but the chosen direction still
 * applies. Without a search, counts of 5, 0 and 2 come out as 0, 2, 5, or as 5, 2, 0 when
 * descending.
 */
function rowsOf(
  tags: readonly DecoratedTag[],
  search: string,
  expanded: ReadonlySet<string>,
  sort: { isByTitle: boolean; isAscending: boolean },
): TagRowItem[] {
  if (!search && sort.isByTitle) return tagListItemHierarchy(undefined, tags, expanded, sort.isAscending);
  // filter and map make a new array, so sorting and reversing in place leave the memoised tags as
  // they are.
  const flat = tags
    .filter(({ label }) => !search || includeCompare(label, search))
    .map(({ id, label, refsCount }) => ({
      id,
      label,
      ...(!search && { refsCount }),
      nestingLevel: 0,
      hasNestedTags: false,
    }))
    .sort((a, b) => (search ? standardCompare(a.label, b.label) : (a.refsCount ?? 0) - (b.refsCount ?? 0)));
  // Reversing turns ties round as well: tags with equal counts swap places between the two
  // directions.
  return sort.isAscending ? flat : flat.reverse();
}

interface Props {
  /** Nothing while they load. */
  tags?: readonly TagHierarchyEntry[];
  onPress(tagID: string): void;
}
/** All tags, as a tree or by how often they are used, and what is searched among them. */
export function TagList({ tags, onPress }: Props) {
  const navigation = useNavigation();
  const { list } = useTheme();
  const { top } = useSafeAreaInsets();
  const { isVerticalSizeCompact } = useTraitCollection();
  const rowHeight = Math.round(ROW_HEIGHT * Math.max(1, useFontScale()));
  const [search, setSearch] = useState('');
  const [expanded, setExpanded] = useState<ReadonlySet<string>>(new Set());
  const sortOption = usePreference<number>(
    UserPreferenceKeys.TagListSortOption,
    Number,
    TagListSortOption.Title,
  );
  const isAscending = usePreference(UserPreferenceKeys.TagListIsAscendingSortOrder, Boolean, true);
  // Any stored number other than that of Count means by title.
  const isByTitle = sortOption !== TagListSortOption.Count;
  const refresh = usePullToRefresh();
  const onScroll = useScrollUpdatingNavigationHeaderCallback(navigation);

  // Parents must be found before filtering, because they are derived from the complete depth-first
  // list. A tag below a hidden one keeps that parent's id, so the tree doesn't reach it.
  const visible = useMemo(() => tags && decorateTagListWithParents(tags).filter(isVisible), [tags]);
  const rows = useMemo(
    () => visible && rowsOf(visible, search, expanded, { isByTitle, isAscending }),
    [visible, search, expanded, isByTitle, isAscending],
  );
  const toggle = (id: string) =>
    setExpanded((before) => {
      // A changed copy is needed: with the same Set, neither React nor the memo of the rows would
      // notice. delete answers false if the id wasn't there, and then it is added.
      const after = new Set(before);
      if (!after.delete(id)) after.add(id);
      return after;
    });

  const isSearching = navigation.getParam('isSearchBarFocus', false);
  // The top inset is dropped only for a bar with a way back. The one that appears on scrolling
  // lies over the list and takes no room.
  const hasBar = navigation.getParam('isBackButtonVisible', false) && !isSearching;
  // Without search text this includes tags under closed parents, so it can exceed the number of
  // rows. While the tags load it is undefined and the line with the count is left out.
  const count = search ? rows?.length : visible?.length;
  const head = (
    <>
      {!isVerticalSizeCompact && !isSearching && (
        <HeaderLarge title={translate(I18NTable.Collections, 'tags')} style={{ paddingTop: space.md }} />
      )}
      <SearchInputBar
        elementLabel={search}
        placeholder={text('tagSearchPlaceholder')}
        shouldRenderSearchBarMockTouchable
        onChangeText={setSearch}
      />
      {count !== undefined && (
        <ListSectionHeader title={text(isSearching ? 'matchingTagsCount' : 'tagsCount', { N: count })} />
      )}
    </>
  );
  return (
    <View style={{ flex: 1, backgroundColor: list.backgroundColor, paddingTop: hasBar ? 0 : top }}>
      {isSearching && head}
      <VirtualList
        data={rows ?? []}
        keyOf={({ id }) => id}
        rowHeight={rowHeight}
        renderItem={(row) => (
          <TagCell
            id={row.id}
            refsCount={row.refsCount}
            nestingLevel={row.nestingLevel}
            expandable={row.hasNestedTags}
            isExpanded={expanded.has(row.id)}
            onExpand={toggle}
            onPress={onPress}
            searchedLabel={search}
          />
        )}
        header={isSearching ? null : head}
        empty={tags?.length === 0 ? <EmptyStateContent mainText={text('emptyTagsDescriptionMain')} /> : null}
        refresh={refresh}
        onScroll={onScroll}
        contentContainerStyle={{ paddingBottom: 2 * space.xxxl }}
      />
    </View>
  );
}
