/**
 * One hook for each action, so that screens needn't use the contexts. Those that open a list do nothing if it is already on
 * top. To open it once more, push its route.
 */
import { useCallback, useContext } from 'react';
import { logger } from '../../../core/logger';
import { useNavigator } from '../navigation/controller';
import { type AppNavigation, AppNavigationContext, type NotePlace } from './AppNavigation';
import { AppNavigationNewNoteEditorContext } from './NewNoteNavigation';

const action =
  <K extends keyof AppNavigation>(name: K) =>
  (): AppNavigation[K] =>
    useContext(AppNavigationContext)[name];
export const useIsNoteEditorShowingInDetail = action('isNoteEditorShowingInDetail');
export const useShowSearchAttachments = action('showSearchAttachments');
export const useShowNoteEditor = action('showNoteEditor');
export const useShowNoteList = action('showNoteList');
export const useShowNotebook = action('showNotebook');
export const useShowSpace = action('showSpace');
export const useShowSavedSearchResults = action('showSavedSearchResults');
export const useShowTag = action('showTag');
export const useShowThread = action('showThread');
export const useCloseDrawer = action('closeDrawer');

const useNewNote = () => useContext(AppNavigationNewNoteEditorContext);
export const useGetContainerAndTags = () => useNewNote().getContainerAndTags;
export const useShowNewNoteEditor = () => useNewNote().showNewNoteEditor;
export const useShowCameraForNewNote = () => useNewNote().showCameraForNewNote;
export const useShowDocumentPickerForNewNote = () => useNewNote().showDocumentPickerForNewNote;
export const useShowRecorderForNewNote = () => useNewNote().showRecorderForNewNote;
export const useShowTaskEditor = () => useNewNote().showTaskEditor;
export const useShowAddReminder = () => useNewNote().showAddReminder;
export const useShowTemplateGallery = () => useNewNote().showTemplateGallery;

/** Opens the screen for a new handwritten note, which goes where any new note from here would go. */
export function useOpenInkScreen() {
  const navigator = useNavigator();
  const getContainerAndTags = useGetContainerAndTags();
  return useCallback(
    async ({ container, tags }: { container?: { id: string }; tags?: NotePlace['tags'] } = {}) => {
      try {
        const place = await getContainerAndTags();
        navigator.root.navigate('InkStack', {
          container: container?.id ?? place.container.id,
          tags: tags ?? place.tags,
          isNewNote: true,
        });
      } catch (error) {
        logger.error('Failed to open Ink Screen: ', error);
      }
    },
    [navigator, getContainerAndTags],
  );
}
