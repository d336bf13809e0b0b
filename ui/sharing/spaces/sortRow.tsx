/*
 * Builds the row of an action sheet that names the current sort order of a list and expands into a
 * picker for changing it.
 */
import type { UserPreferences } from '../../data';
import { textsOf } from '../../i18n';
import { type ActionSheetOption, SortIcon } from '../../kit';
import { SortOptionPicker } from '../../notes/options/SortOptionPicker';
import { getSortObject, type SortedScreen } from '../../notes/options/sortObject';

const pickerHeight = 150;

/** Says how a list is sorted, and opens the choice. */
export function sortRow(screenName: SortedScreen, preferences: UserPreferences): ActionSheetOption {
  // The title and the picker both follow from screenName, so the row describes the same preference
  // that the picker changes.
  const { sortKey, rowTitles } = getSortObject(screenName);
  return {
    key: 'sortSpacesByAction',
    title: textsOf('Actions')('sortByActionTitle'),
    image: SortIcon,
    // Read when the sheet asks for it, not when the row is built.
    selectedOption: () => rowTitles(preferences.numberFor(sortKey)),
    renderExpandedArea: () => <SortOptionPicker screenName={screenName} />,
    expandedAreaHeight: () => pickerHeight,
  };
}
