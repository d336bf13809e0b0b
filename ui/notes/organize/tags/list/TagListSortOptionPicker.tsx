/*
 * Keeps the order of the tag list in two user preferences, the option and its direction, and draws
 * the rows that change them. `useTagListSort` reads both, so the picker and other users of the
 * hook follow what `choose` stores.
 */
import {
  recordClientEvent,
  tagOrderOf,
  tagOrders,
  UserPreferenceKeys,
  type UserPreferences,
  usePreference,
} from '../../../../data';
import { textsOf } from '../../../../i18n';
import {
  ActionSheetSublist,
  ActionSheetSublistRow,
  AscendingIcon,
  animateNextLayout,
  DescendingIcon,
} from '../../../../kit';

const sortOptions = Object.values(tagOrders);
const text = textsOf('Tags');
export const sortOptionTitle = (option: number) => text(tagOrderOf(option).title);

export function useTagListSort() {
  const order = tagOrderOf(usePreference(UserPreferenceKeys.TagListSortOption, Number));
  const isAscending = usePreference(UserPreferenceKeys.TagListIsAscendingSortOrder, Boolean);
  return { order, isAscending };
}

export function TagListSortOptionPicker({ userPrefs }: { userPrefs: UserPreferences }) {
  const { order, isAscending } = useTagListSort();
  const storeOrder = (next: boolean) =>
    userPrefs.setValue(next, UserPreferenceKeys.TagListIsAscendingSortOrder);
  const choose = (option: number) => {
    // Comes before the preferences are stored, as it is the layout change following from them that
    // is to be animated.
    animateNextLayout(200);
    // Pressing the chosen row again only turns its direction round, and no event is recorded.
    if (option === order.key) return storeOrder(!isAscending);
    const { event, beginsAscending } = tagOrderOf(option);
    // Another option starts in its own direction, not in the one last used.
    storeOrder(beginsAscending);
    userPrefs.setValue(option, UserPreferenceKeys.TagListSortOption);
    recordClientEvent({ category: 'tags-list', action: event, label: 'tag-list>overflow' });
  };
  return (
    <ActionSheetSublist<number>
      items={sortOptions}
      titleForRow={(_, key) => sortOptionTitle(key)}
      selectedOptions={[order.key]}
      selectedRowIcon={isAscending ? AscendingIcon : DescendingIcon}
      onPressRow={(_, key) => choose(key)}
    />
  );
}
// Holds as long as each row has the default height; the options sheet reads it to size the
// expanded area.
TagListSortOptionPicker.height = sortOptions.length * ActionSheetSublistRow.defaultHeight;
