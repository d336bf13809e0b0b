import { toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import type { CommonEditorResource, ResourceItem } from '../../../pages/editor/protocol';
import { textsOf } from '../../i18n';
import { hideSpinner, host, showAlert, showSpinner, showToast } from '../../kit';
import type { Editor } from '../screen/Editor';
import type { NoteEditorResourceManager } from './NoteEditorResourceManager';

const logger = createLogger('editor');
const text = textsOf('NoteEditor');
/** Names the note in what is logged. */
export const placeOf = ({ state }: Editor) => [`[${state.noteID}]:`, state.note?.label] as const;

function savedText(mime = '') {
  if (mime.includes('image/')) return 'noteEditorImageSavedAndroid';
  return mime.includes('video/') ? 'noteEditorVideoSavedAndroid' : 'noteEditorAttachmentSavedAndroid';
}
export async function saveAttachment(
  resource: CommonEditorResource,
  manager: NoteEditorResourceManager,
): Promise<void> {
  try {
    if (!(await manager.saveResourceToLocalStorage(resource))) return;
    showToast({ data: text(savedText(resource.mime)), position: 'bottom' });
  } catch (error) {
    logger.error('Unable to save attachment: ', toError(error));
    showToast({ data: text('noteEditorAttachmentSaveFailure'), position: 'bottom' });
  }
}
export async function shareAttachment(
  { filename, mime, ...resource }: CommonEditorResource,
  manager: NoteEditorResourceManager,
): Promise<void> {
  try {
    const path = await manager.backingFileForResource(resource);
    await host().shareSheet.open({
      url: `file://${path}`,
      ...(filename && { filename }),
      ...(mime && { mime }),
    });
  } catch (error) {
    logger.error('Could not share attachment: ', toError(error));
  }
}

/** Runs the action once the file is on the device; the user is told when it can't be had. */
export async function performAfterDownload(
  editor: Editor,
  resource: CommonEditorResource,
  action: (manager: NoteEditorResourceManager) => void | Promise<void>,
): Promise<void> {
  const { manager } = editor.files;
  if (!manager) return;
  editor.files.block(true);
  try {
    await manager.downloadResource(resource);
  } catch (error) {
    logger.error('Could not download resource file:', ...placeOf(editor), '->', toError(error));
    showAlert(text('downloadError'), text('downloadErrorMessage'), [{ text: text('downloadErrorOK') }]);
    return;
  } finally {
    editor.files.block(false);
  }
  await action(manager);
}

/**
 * Puts the attachment that a drawing was made on in the place of the old one, as one step that can be undone. With a flag's
 * name the old one stays, unless it is a drawing itself.
 */
export async function updateResource(
  editor: Editor,
  oldID: string,
  newID: string,
  reference: string,
  flagName?: 'isInk',
): Promise<void> {
  const { page } = editor;
  const { manager } = editor.files;
  if (!page || !manager) return;
  const [old, next] = await Promise.all([manager.ceResource(oldID), manager.ceResource(newID)]);
  if (!old || !next) {
    logger.error('Cannot update resource:', oldID, newID, old, next, ...placeOf(editor));
    return;
  }
  const resource = { ...next, reference, ...(flagName && { [flagName]: true }) };
  const item: ResourceItem =
    flagName && !old.isInk
      ? { ...resource, action: 'insert' }
      : { ...resource, action: 'update', undoable: true, originalURL: old.url };
  await page.askUntilGone('execCommand', 'resources', [item]);
}

export async function annotateResource(
  editor: Editor,
  resource: CommonEditorResource,
  resourceId: string,
): Promise<void> {
  const { page, state, navigation } = editor;
  const { manager } = editor.files;
  if (!page || !manager || !state.noteID) return;
  const wasViewMode = state.isViewMode;
  editor.files.block(true);
  showSpinner();
  try {
    await manager.downloadResource(resource);
    const doc = await manager.getBase64ForResource(resource);
    page.send('setViewMode', wasViewMode);
    navigation.navigate('AnnotateStack', {
      doc,
      noteId: state.noteID,
      updateResource: updateResource.bind(null, editor),
      resourceId,
      resource,
      setViewMode: (isViewMode: boolean) => editor.page?.send('setViewMode', isViewMode),
    });
  } catch (error) {
    logger.error('Could not get path to image file:', ...placeOf(editor), '->', toError(error));
  } finally {
    editor.files.block(false);
    hideSpinner();
  }
}
