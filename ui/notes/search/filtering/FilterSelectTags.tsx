/*
 * Lists the tags as a tree, or as flat matches once a name is typed, and turns presses into
 * `tagGuid:` filters. The tags are loaded once and kept apart from the selection, which lives in
 * useFilters. Rows and filter area meet in one toggle, with the id inside the query as the link
 * between them.
 */
import { useEffect, useMemo, useState } from 'react';
import { createLogger } from '../../../../core/logger';
import type { Screen } from '../../../app/navigation/routes';
import { allTagsWithHierarchyQuery, includeCompare } from '../../../data';
import { space, useExpandedIds } from '../../../kit';
import {
  type TagHierarchyEntry,
  type TagRowItem,
  tagListItemHierarchy,
  visibleTags,
} from '../../organize/tags/hierarchy';
import { TagCell } from '../../organize/tags/TagCell';
import { TagSearchInput } from '../../organize/tags/TagSearchInput';
import { TagSelectionList } from '../../organize/tags/TagSelectionList';
import { AnimatedFilterArea } from './AnimatedFilterArea';
import { FilterMainRowType } from './kinds';
import { useFilters } from './selecting';

const logger = createLogger('search');
const queryOf = (id: string) => `tagGuid:${id}`;
/**
 * Undoes queryOf. A query without the prefix comes back whole, so it can still be matched and
 * removed.
 */
const idOf = (query: string) => query.split('tagGuid:')[1] ?? query;

/** The tags as they were when the screen opened: rows don't move under a finger. */
function useTagsOnce(): readonly TagHierarchyEntry[] {
  const [tags, setTags] = useState<readonly TagHierarchyEntry[]>([]);
  useEffect(() => {
    // The query may settle after the screen has gone; the flag then keeps the late result out of
    // the state. After a failure the list stays empty.
    let isWanted = true;
    allTagsWithHierarchyQuery.execute().then(
      (found) => isWanted && setTags(found),
      (error) => logger.error('FILTER NOTES: Could not get tags from hierarchy query: ', error),
    );
    return () => {
      isWanted = false;
    };
  }, []);
  return tags;
}

/** Any number of tags. */
export const FilterSelectTags: Screen = () => {
  const tags = useTagsOnce();
  const { filters, add, remove } = useFilters(FilterMainRowType.Tag);
  // The labels come from the filters, so a chosen tag has its name even before the tags are
  // loaded.
  const selected = new Map(filters.map(({ query, label }) => [idOf(query), label]));
  const { expanded, isExpanded, toggleExpanded } = useExpandedIds();
  const [tagName, setTagName] = useState('');
  // Matches are all put at level 0 without an expander, because a parent may not match itself.
  // With three matches, the first two get a divider.
  const rows = useMemo((): TagRowItem[] => {
    const listed = visibleTags(tags);
    if (!tagName) return tagListItemHierarchy(undefined, listed, expanded, true);
    const found = listed.filter(({ label }) => includeCompare(label, tagName));
    return found.map(({ id, label }, i) => ({
      id,
      label,
      nestingLevel: 0,
      hasNestedTags: false,
      showDivider: i < found.length - 1,
    }));
  }, [tags, tagName, expanded]);
  // Deleting a filter passes no label. None is needed, as its id is selected and leads to the
  // removing branch.
  const toggle = (id: string, label = '') => {
    if (selected.has(id)) remove(({ query }) => idOf(query) === id);
    else add({ label, icon: 'tag', query: queryOf(id) });
  };
  const renderRow = ({ id, label, nestingLevel, hasNestedTags, showDivider }: TagRowItem) => (
    <TagCell
      id={id}
      hideCount
      nestingLevel={nestingLevel}
      expandable={hasNestedTags}
      isExpanded={isExpanded(id)}
      onExpand={toggleExpanded}
      searchedLabel={tagName}
      showSelectIcon
      isSelectedTags={selected.has(id)}
      showDivider={showDivider}
      disabledSwipeableRow
      onPress={() => toggle(id, label)}
    />
  );
  return (
    <AnimatedFilterArea filters={filters} onPressDeleteFilter={({ query }) => toggle(idOf(query))}>
      <TagSearchInput
        tagName={tagName}
        onChangeText={setTagName}
        style={{ marginHorizontal: space.lg, marginVertical: space.md }}
      />
      <TagSelectionList
        data={rows}
        tagName={tagName}
        selectedTags={selected}
        renderItem={renderRow}
        renderFilterItem={renderRow}
      />
    </AnimatedFilterArea>
  );
};
