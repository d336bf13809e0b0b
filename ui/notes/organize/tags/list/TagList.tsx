import { useEffect, useState } from 'react';
import { createLogger } from '../../../../../core/logger';
import type { Screen, ScreenPropsAndNavigation } from '../../../../app/navigation/routes';
import { useShowTag } from '../../../../app/shell/accessors';
import { useEffectSafeNavMethods, useUserPreferences } from '../../../../data';
import { I18NTable, translate } from '../../../../i18n';
import { useExpandedIds, useNavigation } from '../../../../kit';
import { listBar } from '../../../listBar';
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
import { TagListSortOption } from './tagRows';

const logger = createLogger('tags');

/** All tags of the user. */
export const TagList: Screen = () => {
  const { getParam } = useNavigation();
  const { setParams, push } = useEffectSafeNavMethods();
  const userPrefs = useUserPreferences();
  const showTag = useShowTag();
  const { sortOption, isAscending } = useTagListSort();
  const [isTagsTooltipEnabled, onTagsTooltipDismiss] = useTagsTooltip();
  const [search, setSearch] = useState('');
  const { expanded, isExpanded, toggleExpanded } = useExpandedIds();
  const isEditMode = getParam('isEditMode', false);

  useEffect(() => {
    const stopEditMode = () => setParams({ isEditMode: false });
    const showTagListOptions = async () => {
      try {
        const sections = await tagListOptions(userPrefs, () => setParams({ isEditMode: true }));
        push('ActionSheet', { sections });
      } catch (error) {
        logger.error('Failed to show the options of the tags', error);
      }
    };
    setParams({
      // It may have been written down with the other parameters.
      isEditMode: false,
      isSearchBarFocus: false,
      onPressNavigationButton: () => void showTagListOptions(),
      onPressDone: stopEditMode,
      stopEditMode,
    });
  }, [setParams, push, userPrefs]);

  const create = async (tagName: string) => {
    if (!(await createTag(tagName))) return;
    setSearch('');
    showTagToast('tagSuccessfullyCreated', tagName);
  };
  const showOptions = (id: string, label: string) =>
    void showTagOptions(id, label, { push, stopEditMode: getParam('stopEditMode') }).catch((error) =>
      logger.error('Failed to show overflow options', error),
    );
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
        isSortedByTitle={sortOption !== TagListSortOption.Count}
        renderItem={renderTagRow}
        Header={
          <TagListHeader search={search} onSearch={setSearch} onCreateTag={(name) => void create(name)} />
        }
      />
    </ActiveSwipeProvider>
  );
};
TagList.navigationOptions = (screen: ScreenPropsAndNavigation) => {
  const { getParam } = screen.navigation;
  const run = (name: string) => () => getParam<() => void>(name)?.();
  return listBar(screen, {
    title: translate(I18NTable.Collections, 'tags'),
    right: (
      <TagListNavigationButtons
        isEditMode={getParam('isEditMode', false)}
        onPress={run('onPressNavigationButton')}
        onPressDone={run('onPressDone')}
        stopEditMode={getParam('stopEditMode')}
        dismissHeader={getParam('dismissHeader', false)}
      />
    ),
  });
};
