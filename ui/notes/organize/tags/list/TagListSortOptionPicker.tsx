import { recordClientEvent, UserPreferenceKeys, type UserPreferences, usePreference } from '../../../../data';
import { textsOf } from '../../../../i18n';
import {
  ActionSheetSublist,
  ActionSheetSublistRow,
  AscendingIcon,
  animateNextLayout,
  DescendingIcon,
} from '../../../../kit';
import { TagListSortOption } from './tagRows';

const { Title, Count } = TagListSortOption;
type SortKey = typeof Title | typeof Count;

const sortOptions = [
  { key: Title, ascending: false },
  { key: Count, ascending: false },
] as const;
const text = textsOf('Tags');
export const sortOptionTitle = (key: number) => text(key === Count ? 'count' : 'title');

export function useTagListSort() {
  const option = usePreference(UserPreferenceKeys.TagListSortOption, Number);
  const isAscending = usePreference(UserPreferenceKeys.TagListIsAscendingSortOrder, Boolean);
  return { sortOption: option === Count ? Count : Title, isAscending } as const;
}

const trackSortPreference = (key: SortKey) =>
  recordClientEvent({
    category: 'tags-list',
    action: key === Count ? 'sort-by-notecount' : 'sort-by-title',
    label: 'tag-list>overflow',
  });

export function TagListSortOptionPicker({ userPrefs }: { userPrefs: UserPreferences }) {
  const { sortOption, isAscending } = useTagListSort();
  const storeOrder = (next: boolean) =>
    userPrefs.setValue(next, UserPreferenceKeys.TagListIsAscendingSortOrder);
  const choose = (key: SortKey) => {
    animateNextLayout(200);
    if (key === sortOption) return storeOrder(!isAscending);
    storeOrder(true);
    userPrefs.setValue(key, UserPreferenceKeys.TagListSortOption);
    trackSortPreference(key);
  };
  return (
    <ActionSheetSublist<SortKey>
      items={sortOptions}
      titleForRow={(_, key) => sortOptionTitle(key)}
      selectedOptions={[sortOption]}
      selectedRowIcon={isAscending ? AscendingIcon : DescendingIcon}
      onPressRow={(_, key) => choose(key)}
    />
  );
}
TagListSortOptionPicker.height = sortOptions.length * ActionSheetSublistRow.defaultHeight;
