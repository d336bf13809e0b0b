/** How the user has sorted the lists, in the data layer's words. */
import {
  IndexOrderType,
  type NoteSortField,
  type WorkspaceDirectorySortField,
  type WorkspaceSortField,
} from '../schemaEnums.generated';
import { usePreference } from './accessors';
import { UserPreferenceKeys as Keys } from './keys';
import { NoteListPreviewType } from './options';
import {
  noteListSortType,
  type SharedWithMeListSortOption,
  spaceListSortType,
  workspaceDirectorySortType,
} from './sortOrders';

const { Asc, Desc } = IndexOrderType;
const useOption = (key: string): number => usePreference(key, Number);
/**
 * Truthiness decides: true gives 'ASC', while false, null and undefined give 'DESC'.
 */
const orderOf = (isAscending: unknown): IndexOrderType => (isAscending ? Asc : Desc);

/** For the lists that store whether they ascend: notes, trash, search results, notebooks and tags. */
const useAscendingPreference = (key: string): IndexOrderType => usePreference(key, orderOf);
/** For the lists that store the order itself: reminders, spaces, their directory and contents, shared with me. */
export const useOrderPreference = (key: string): IndexOrderType =>
  usePreference(key, String) as IndexOrderType;

/**
 * The stored key goes through `noteOrders`: 2 gives 'label', and a key missing there gives
 * 'updated'.
 */
export const useNoteSortPreference = (): NoteSortField =>
  noteListSortType(useOption(Keys.NoteListSortOption));
export const useNoteOrderPreference = () => useAscendingPreference(Keys.NoteListIsSortOrderAscending);
/**
 * Uses the same table as the other notes: 3 gives 'deleted', but an unknown key gives 'updated',
 * not the order of `DefaultTrash`.
 */
export const useTrashNoteSortPreference = (): NoteSortField =>
  noteListSortType(useOption(Keys.TrashNoteListSortOption));
export const useTrashNoteOrderPreference = () =>
  useAscendingPreference(Keys.TrashNoteListIsSortOrderAscending);
/**
 * The mode matters because the tables number their orders differently: 2 gives 'reminderTime'
 * here, but 'label' for notes.
 */
export const useReminderListSortPreference = (): NoteSortField =>
  noteListSortType(useOption(Keys.RemindersListSortOption), 'reminderList');
/**
 * Gives the stored key, not a field; `notebookOrderOf` turns it into an entry with the field.
 */
export const useNotebookListSortPreference = () => useOption(Keys.NotebookListSortOption);
export const useNotebookListOrderPreference = () =>
  useAscendingPreference(Keys.NotebookListIsAscendingSortOrder);
/**
 * Also a key, since `sharedOrders` has no fields. The cast checks nothing at run time.
 */
export const useSharedWithMeListSortPreference = () =>
  useOption(Keys.SharedWithMeListSortOption) as SharedWithMeListSortOption;
/**
 * Key 3 gives 'created', and an unknown one 'updated'.
 */
export const useSpaceListSortPreference = (): WorkspaceSortField =>
  spaceListSortType(useOption(Keys.SpaceListSortOption));
/**
 * Shares the table of the spaces, so the same keys mean the same fields.
 */
export const useWorkspaceDirectorySortPreference = (): WorkspaceDirectorySortField =>
  workspaceDirectorySortType(useOption(Keys.WorkspaceDirectorySortOption));

export function usePreviewType(): { previewType: NoteListPreviewType; isCardList: boolean } {
  // Small and Medium, 0 and 1, both leave `isCardList` false.
  const previewType = useOption(Keys.NoteListPreviewType) as NoteListPreviewType;
  return { previewType, isCardList: previewType === NoteListPreviewType.Card };
}
