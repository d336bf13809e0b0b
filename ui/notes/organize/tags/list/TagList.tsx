/*
 * Puts together the screen of all tags: the bar, the header with search and creation, and the
 * list. The search text, the expanded ids and the edit mode live here and go down to
 * TagListFlatList and to each TagCell, while the sort order comes from useTagListSort.
 * TagListFlatList fetches the tags and calls renderTagRow for each row it draws.
 * ActiveSwipeProvider has to enclose the list, since the cells use the open swipe they have in
 * common.
 */
import { useCallback, useEffect, useState } from 'react';
import { createLogger } from '../../../../../core/logger';
import type { Screen } from '../../../../app/navigation/routes';
import { useShowTag } from '../../../../app/shell/accessors';
import { useBar } from '../../../../app/shell/useBar';
import { useEffectSafeNavMethods, useIsBusinessUser, useUserPreferences } from '../../../../data';
import { I18NTable, translate } from '../../../../i18n';
import { useExpandedIds } from '../../../../kit';
import { ActiveSwipeProvider } from '../../../SwipeableRow';
import { createTag } from '../createTag';
import type { TagRowItem } from '../hierarchy';
import { showTagOptions } from '../options/tagOptions';
import { TagCell } from '../TagCell';
import { showTagToast } from '../tagToast';
import { useTagsTooltip } from '../useTagsTooltip';
import { tagListOptions } from './listOptions';
import { TagListFlatList } from './TagListFlatList';
import { TagListHeader } from './TagListHeader';
import { TagListNavigationButtons } from './TagListNavigationButtons';
import { useTagListSort } from './TagListSortOptionPicker';

const logger = createLogger('tags');

export const TagList: Screen = () => {
  const { setParams, push } = useEffectSafeNavMethods();
  const userPrefs = useUserPreferences();
  const showTag = useShowTag();
  const isBusiness = useIsBusinessUser();
  const { order, isAscending } = useTagListSort();
  const [isTagsTooltipEnabled, onTagsTooltipDismiss] = useTagsTooltip();
  const [search, setSearch] = useState('');
  // The set decides which rows the list computes, and isExpanded how each cell is drawn; both must
  // come from the same hook to agree.
  const { expanded, isExpanded, toggleExpanded } = useExpandedIds();
  const [isEditMode, setIsEditMode] = useState(false);

  // The screen may have been stored while a search was open.
  useEffect(() => setParams({ isSearchBarFocus: false }), [setParams]);

  const stopEditMode = useCallback(() => setIsEditMode(false), []);
  // The sections are awaited before the sheet is pushed, so if they fail, no sheet opens and the
  // error is only logged.
  const showListOptions = async () => {
    try {
      push('ActionSheet', { sections: await tagListOptions(userPrefs, () => setIsEditMode(true)) });
    } catch (error) {
      logger.error('Failed to show the options of the tags', error);
    }
  };
  useBar({
    title: translate(I18NTable.Collections, 'tags'),
    hasLargeTitle: true,
    buttons: (
      <TagListNavigationButtons
        isEditMode={isEditMode}
        stopEditMode={stopEditMode}
        onPress={() => void showListOptions()}
      />
    ),
  });

  // A failure has already been reported by createTag, which answers undefined. The search then
  // stays as it is, so the name can be corrected and tried again.
  const create = async (tagName: string) => {
    if (!(await createTag(tagName))) return;
    // In a business, only a search shows a tag without notes, so the search stays open.
    if (!isBusiness) setSearch('');
    // Shown in a business too, where the search stays open.
    showTagToast('tagSuccessfullyCreated', tagName);
  };
  // The callers are event handlers that don't wait for the promise, so a rejection has to be
  // caught here.
  const showOptions = (id: string, label: string) =>
    void showTagOptions(id, label, { push, stopEditMode }).catch((error) =>
      logger.error('Failed to show overflow options', error),
    );
  // Swiping is off in edit mode, where the button in the row opens the same options, and during a
  // search. The swipe handlers ignore which option was chosen, as both a long swipe and a tap lead
  // to showOptions.
  const renderTagRow = (row: TagRowItem, index: number) => (
    <TagCell
      id={row.id}
      refsCount={row.refsCount}
      nestingLevel={row.nestingLevel}
      expandable={row.hasNestedTags}
      isExpanded={isExpanded(row.id)}
      onExpand={toggleExpanded}
      index={index}
      searchedLabel={search}
      isEditMode={isEditMode}
      disabledSwipeableRow={isEditMode || search !== ''}
      isTagsTooltipEnabled={isTagsTooltipEnabled}
      onTagsTooltipDismiss={onTagsTooltipDismiss}
      onPress={showTag}
      onPressOptionsCell={() => showOptions(row.id, row.label)}
      onSwipeBeyondActivationDistance={() => showOptions(row.id, row.label)}
      onSelectedSwipeOption={() => showOptions(row.id, row.label)}
    />
  );
  return (
    <ActiveSwipeProvider>
      <TagListFlatList
        tagName={search}
        expandedTags={expanded}
        isSortOrderAscending={isAscending}
        order={order}
        renderItem={renderTagRow}
        Header={
          <TagListHeader search={search} onSearch={setSearch} onCreateTag={(name) => void create(name)} />
        }
      />
    </ActiveSwipeProvider>
  );
};
