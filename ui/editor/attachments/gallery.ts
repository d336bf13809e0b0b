/*
 * Shows a note's pictures on a gallery screen laid over the editor and lets that screen act on the
 * page beneath it. The page is held in view mode while the gallery is open, and its callbacks lift
 * that mode just long enough to select or delete. Whether the user was writing is remembered from
 * the start and decides what closing does.
 */
import type { GallerySelection, PageNotifications } from '../../../pages/editor/protocol';
import { NoteEventEntryPoint } from '../../data';
import type { Editor } from '../screen/Editor';
import { annotateResource, updateResource } from './fileActions';

/** Opens the pictures over the note. The page isn't edited meanwhile, so that no keyboard appears. */
export async function openImageGallery(
  editor: Editor,
  { items, startIndex }: PageNotifications['imagegallery'],
): Promise<void> {
  const { page, state, navigation, files } = editor;
  if (!page || !state.noteID) return;
  let isWriting = !(await page.ask('isInViewMode'));
  if (isWriting) page.send('setViewMode', true);
  navigation.navigate('ImageGalleryStack', {
    items,
    noteId: state.noteID,
    startIndex,
    resourceManager: files.manager,
    async select(image: GallerySelection) {
      page.send('setViewMode', false, false);
      const isThere = await page.ask('select', image);
      page.send('setViewMode', true);
      return isThere;
    },
    ...(state.canEdit && {
      delete() {
        page.send('setViewMode', false);
        page.send('delete', false, NoteEventEntryPoint.ObjectBar);
        // Only who writes is offered to undo it.
        isWriting = true;
      },
      update: updateResource.bind(null, editor),
      annotate: annotateResource.bind(null, editor),
    }),
    // Permission is read again here, because it may have changed since the gallery opened.
    onClose() {
      if (isWriting && editor.state.canEdit) editor.writeAgain();
    },
  });
}
