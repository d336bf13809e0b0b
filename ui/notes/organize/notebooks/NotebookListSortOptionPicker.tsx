import {
  NotebookListSortOption,
  recordClientEvent,
  UserPreferenceKeys,
  useNotebookListOrderPreference,
  useNotebookListSortPreference,
  useUserPreferences,
} from '../../../data';
import { type TextKey, textsOf } from '../../../i18n';
import { ActionSheetSublist, AscendingIcon, DescendingIcon } from '../../../kit';

const text = textsOf('Actions');
const { Title, DateUpdated, DateCreated } = NotebookListSortOption;

const options: Readonly<Record<NotebookListSortOption, { title: TextKey<'Actions'>; action: string }>> = {
  [Title]: { title: 'notebooksSortByTitleOption', action: 'sort-by-title' },
  [DateUpdated]: { title: 'notebooksSortByDateUpdatedOption', action: 'sort-by-updateddate' },
  [DateCreated]: { title: 'notebooksSortByDateCreatedOption', action: 'sort-by-createddate' },
};
const keys = [Title, DateUpdated, DateCreated].map((key) => ({ key }));
export const notebookSortTitle = (option: number): string =>
  text((options[option as NotebookListSortOption] ?? options[Title]).title);

/** Titles begin with A, dates with the newest. A press on what is chosen turns the order. */
export function NotebookListSortOptionPicker() {
  const preferences = useUserPreferences();
  const chosen = useNotebookListSortPreference();
  const isAscending = useNotebookListOrderPreference() === 'ASC';
  return (
    <ActionSheetSublist
      items={keys}
      titleForRow={(_, key) => notebookSortTitle(key)}
      selectedOptions={[chosen]}
      selectedRowIcon={isAscending ? AscendingIcon : DescendingIcon}
      onPressRow={(_, key) => {
        const { action } = options[key];
        recordClientEvent({ category: 'notebook-list', action, label: 'notebook-list>overflow' });
        const isNextAscending = key === chosen ? !isAscending : key === Title;
        preferences.setValue(isNextAscending, UserPreferenceKeys.NotebookListIsAscendingSortOrder);
        preferences.setValue(key, UserPreferenceKeys.NotebookListSortOption);
      }}
    />
  );
}
