import { editorCopy, editorCut, editorPaste } from '../screen/clipboard/clipboard';
import type { HandlersOf } from '../screen/notifications';

/** What the page reports of its attachments and of the clipboard. */
export const attachmentNotifications: HandlersOf<
  'resourceNeeded' | 'copyRequested' | 'cutRequested' | 'pasteRequested' | 'setClipboardContent'
> = {
  resourceNeeded: (editor, picture, from) => void editor.files.show(picture, from),
  copyRequested: (editor) => void editorCopy(editor),
  cutRequested: (editor) => void editorCut(editor, true),
  pasteRequested: (editor, pasted) => void editorPaste(editor, pasted),
  setClipboardContent: (editor, content) => void editorCopy(editor, content, true),
};
