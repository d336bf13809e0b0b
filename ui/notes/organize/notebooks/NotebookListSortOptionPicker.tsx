/*
 * Lets the user choose how notebooks are sorted and writes the choice to the preferences. The
 * chosen row and its arrow are read back from there through hooks, so the picker keeps no state of
 * its own.
 */
import {
  notebookOrderOf,
  notebookOrders,
  recordClientEvent,
  UserPreferenceKeys,
  useNotebookListOrderPreference,
  useNotebookListSortPreference,
  useUserPreferences,
} from '../../../data';
import { textsOf } from '../../../i18n';
import { ActionSheetSublist, AscendingIcon, DescendingIcon } from '../../../kit';

const text = textsOf('Actions');
export const notebookSortTitle = (option: number): string => text(notebookOrderOf(option).title);

/** A press on the chosen row turns the order round. */
export function NotebookListSortOptionPicker() {
  const preferences = useUserPreferences();
  const chosen = useNotebookListSortPreference();
  const isAscending = useNotebookListOrderPreference() === 'ASC';
  return (
    <ActionSheetSublist<number>
      items={Object.values(notebookOrders)}
      titleForRow={(_, key) => notebookSortTitle(key)}
      selectedOptions={[chosen]}
      selectedRowIcon={isAscending ? AscendingIcon : DescendingIcon}
      onPressRow={(_, key) => {
        const { event, beginsAscending } = notebookOrderOf(key);
        recordClientEvent({ category: 'notebook-list', action: event, label: 'notebook-list>overflow' });
        // Title chosen, Date created pressed: the keys differ, so beginsAscending applies and
        // gives false, the newest first. A second press finds the same key and flips it to true.
        const isNextAscending = key === chosen ? !isAscending : beginsAscending;
        // Both values are written on each press; with the key alone, a new order would inherit the
        // direction of the last one.
        preferences.setValue(isNextAscending, UserPreferenceKeys.NotebookListIsAscendingSortOrder);
        preferences.setValue(key, UserPreferenceKeys.NotebookListSortOption);
      }}
    />
  );
}
