/** How the user has sorted the lists, in the data layer's words. */
import {
  IndexOrderType,
  type NoteSortField,
  type WorkspaceDirectorySortField,
  type WorkspaceSortField,
} from '../schemaEnums.generated';
import { usePreference } from './accessors';
import { UserPreferenceKeys as Keys } from './keys';
import {
  NotebookListSortOption,
  NoteListPreviewType,
  NoteListSortOption,
  noteListSortType,
  RemindersListSortOption,
  SharedWithMeListSortOption,
  spaceListSortType,
  workspaceDirectorySortType,
} from './options';

const { Asc, Desc } = IndexOrderType;
const useOption = (key: string, otherwise: number) => usePreference<number>(key, Number, otherwise);
const orderOf = (isAscending: unknown) => (isAscending ? Asc : Desc);

/** For the lists that store whether they ascend: notes, trash, search results, notebooks and tags. */
const useAscendingPreference = (key: string, otherwise: IndexOrderType): IndexOrderType =>
  usePreference<IndexOrderType>(key, orderOf, otherwise);
/** For the lists that store the order itself: reminders, spaces, their directory and contents, shared with me. */
export const useOrderPreference = (key: string, otherwise: IndexOrderType): IndexOrderType =>
  usePreference(key, String, otherwise) as IndexOrderType;

export const useNoteSortPreference = (): NoteSortField =>
  noteListSortType(useOption(Keys.NoteListSortOption, NoteListSortOption.Default));
export const useNoteOrderPreference = () => useAscendingPreference(Keys.NoteListIsSortOrderAscending, Desc);
export const useTrashNoteSortPreference = (): NoteSortField =>
  noteListSortType(useOption(Keys.TrashNoteListSortOption, NoteListSortOption.DefaultTrash));
export const useTrashNoteOrderPreference = () =>
  useAscendingPreference(Keys.TrashNoteListIsSortOrderAscending, Desc);
export const useReminderListSortPreference = (): NoteSortField =>
  noteListSortType(useOption(Keys.RemindersListSortOption, RemindersListSortOption.Default), 'reminderList');
export const useNotebookListSortPreference = (): NotebookListSortOption =>
  useOption(Keys.NotebookListSortOption, NotebookListSortOption.Default) as NotebookListSortOption;
export const useNotebookListOrderPreference = () =>
  useAscendingPreference(Keys.NotebookListIsAscendingSortOrder, Asc);
export const useSharedWithMeListSortPreference = () =>
  useOption(
    Keys.SharedWithMeListSortOption,
    SharedWithMeListSortOption.Default,
  ) as SharedWithMeListSortOption;
export const useSpaceListSortPreference = (key: string, otherwise: number): WorkspaceSortField =>
  spaceListSortType(useOption(key, otherwise));
export const useWorkspaceDirectorySortPreference = (
  key: string,
  otherwise: number,
): WorkspaceDirectorySortField => workspaceDirectorySortType(useOption(key, otherwise));

export function usePreviewType(): { previewType: NoteListPreviewType; isCardList: boolean } {
  const previewType = useOption(Keys.NoteListPreviewType, NoteListPreviewType.Default) as NoteListPreviewType;
  return { previewType, isCardList: previewType === NoteListPreviewType.Card };
}
