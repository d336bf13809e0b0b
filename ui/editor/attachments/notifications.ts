/*
 * Connects what the page reports to the functions that carry it out, each called with the editor
 * first. The handlers return nothing, so whoever calls them can't wait for the work or learn how
 * it ended. Where a promise goes through logAndDiscardError, a failure ends up in the log under
 * the given text.
 */
import { logAndDiscardError } from '../../../core/logger';
import { editorCopy, editorCut, editorPaste } from '../screen/clipboard/clipboard';
import type { HandlersOf } from '../screen/notifications';
import { ceUseGoogleDriveData } from './drive/driveFiles';
import { openImageGallery } from './gallery';
import { uploadAgain } from './insertFiles';

/** What the page reports of its attachments and of the clipboard. */
export const attachmentNotifications: HandlersOf<
  | 'resourceNeeded'
  | 'lengthNeeded'
  | 'uploadAgain'
  | 'useGoogleDriveData'
  | 'imagegallery'
  | 'copyRequested'
  | 'cutRequested'
  | 'pasteRequested'
  | 'setClipboardContent'
> = {
  // The third argument is handed on untouched, here and for the other reports that carry it.
  resourceNeeded: (editor, picture, from) => void editor.files.show(picture, from),
  lengthNeeded: (editor, sound, from) =>
    void logAndDiscardError(editor.files.tellLength(sound, from), 'A sound doesn’t say how long it is'),
  uploadAgain: (editor, { reference }) => void uploadAgain(editor, reference),
  imagegallery: (editor, request) =>
    void logAndDiscardError(openImageGallery(editor, request), 'The images can’t be shown'),
  useGoogleDriveData: (editor, request, from) => void ceUseGoogleDriveData(editor, request, from),
  copyRequested: (editor) => void editorCopy(editor),
  cutRequested: (editor, cut) => void editorCut(editor, cut),
  pasteRequested: (editor, pasted) => void editorPaste(editor, pasted),
  setClipboardContent: (editor, content) => void editorCopy(editor, content, true),
};
