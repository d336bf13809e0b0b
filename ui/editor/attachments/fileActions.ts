import { toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import type { CommonEditorResource, ResourceItem } from '../../../pages/editor/protocol';
import { isImage, mimeClassification, ResourceClassification } from '../../../qdml';
import { textsOf } from '../../i18n';
import { askToShare, hideSpinner, host, showAlert, showSpinner, showToast } from '../../kit';
import type { Editor } from '../screen/Editor';
import type { NoteEditorResourceManager } from './NoteEditorResourceManager';
import { readSheet } from './sketchFile';

/** An attachment that is opened to be drawn on. */
export interface AnnotatedAttachment {
  noteId: string;
  /** Of its file on this device. */
  path: string;
  resourceId: string;
  resource: CommonEditorResource;
  /** Puts the new attachment in the place of the old one, wherever that is shown. */
  updateResource(oldID: string, newID: string, reference?: string, flagName?: 'isInk'): Promise<void>;
  /** Of the page that the note is written in. */
  setViewMode(isViewMode: boolean): void;
}

const logger = createLogger('editor');
const text = textsOf('NoteEditor');
/** Names the note in what is logged. */
export const placeOf = ({ state }: Editor) => [`[${state.noteID}]:`, state.note?.label] as const;

function savedText(mime: string | undefined) {
  const kind = mimeClassification(mime);
  if (kind === ResourceClassification.Image) return 'noteEditorImageSavedAndroid';
  return kind === ResourceClassification.Video
    ? 'noteEditorVideoSavedAndroid'
    : 'noteEditorAttachmentSavedAndroid';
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
    showToast({ data: text('noteEditorAttachmentSaveFailure'), position: 'bottom', isLasting: true });
  }
}
export async function shareAttachment(
  resource: CommonEditorResource,
  manager: NoteEditorResourceManager,
): Promise<void> {
  const { filename, mime } = resource;
  try {
    const path = await manager.backingFileForResource(resource);
    const outcome = await host().shareSheet.open({
      url: `file://${path}`,
      ...(filename && { filename }),
      ...(mime && { mime }),
    });
    if (outcome === 'needsPress')
      askToShare(
        text('objectBarShareExportMore'),
        filename ?? '',
        () => void shareAttachment(resource, manager),
      );
  } catch (error) {
    logger.error('Could not share attachment: ', toError(error));
  }
}

const tellFailedDownload = (): void =>
  showAlert(text('downloadError'), text('downloadErrorMessage'), [{ text: text('downloadErrorOK') }]);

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
    // The user has left the note meanwhile.
    if (editor.files.manager !== manager) return;
    logger.error('Could not download resource file:', ...placeOf(editor), '->', toError(error));
    tellFailedDownload();
    return;
  } finally {
    editor.files.block(false);
  }
  await action(manager);
}

/** With the file of a picture that is on the device, the page shows it at once. */
export async function withPicture(
  resource: CommonEditorResource,
  address = resource.url,
): Promise<CommonEditorResource> {
  if (!address || !isImage(resource.mime)) return resource;
  try {
    return { ...resource, blob: await host().resourceCache.getBlob(address) };
  } catch (error) {
    logger.warn('A picture can’t be shown yet:', toError(error));
    return resource;
  }
}

/**
 * Puts the attachment that was drawn on in the place of the old one, as one step that can be undone. With a flag's name the
 * old one stays, unless it is a drawing itself. Rejects when the note doesn't show the new one.
 */
export async function updateResource(
  editor: Editor,
  oldID: string,
  newID: string,
  reference?: string,
  flagName?: 'isInk',
): Promise<void> {
  const { page } = editor;
  const { manager } = editor.files;
  if (!page || !manager) throw new Error('The editor page is gone');
  const [old, next] = await Promise.all([manager.ceResource(oldID), manager.ceResource(newID)]);
  if (!old || !next) {
    logger.error('Cannot update resource:', oldID, newID, old, next, ...placeOf(editor));
    throw new Error('The attachment is gone');
  }
  const resource = {
    ...(await withPicture(next)),
    ...(reference && { reference }),
    ...(flagName && { [flagName]: true }),
  };
  const change = (item: ResourceItem) => page.askUntilGone('execCommand', 'resources', [item]);
  const isReplaced =
    (!flagName || old.isInk) &&
    (await change({ ...resource, action: 'update', undoable: true, originalURL: old.url }));
  // The old one may have been deleted from the text meanwhile.
  if (!isReplaced && !(await change({ ...resource, action: 'insert' })))
    throw new Error('The note can’t be changed now');
  await editor.session?.save();
}

/** Whether such a file can be opened and drawn on here. */
export const canAnnotate = (mime = ''): boolean =>
  mimeClassification(mime) === ResourceClassification.PDF || host().drawing.canOpen(mime);

/** Opens the attachment to be drawn on. A drawing whose lines are known can be changed itself. */
export async function annotateResource(
  editor: Editor,
  resource: CommonEditorResource,
  resourceId: string,
  replace: AnnotatedAttachment['updateResource'] = updateResource.bind(null, editor),
): Promise<void> {
  const { page, state, navigation } = editor;
  const { manager } = editor.files;
  if (!page || !manager || !state.noteID) return;
  editor.files.block(true);
  showSpinner();
  try {
    // The gallery has just changed it, which is reported later.
    const wasViewMode = await page.askUntilGone('isInViewMode');
    await manager.downloadResource(resource);
    const path = await manager.backingFileForResource(resource);
    const attachment: AnnotatedAttachment = {
      path,
      noteId: state.noteID,
      updateResource: replace,
      resourceId,
      resource,
      setViewMode: (isViewMode) => editor.page?.send('setViewMode', isViewMode),
    };
    page.send('setViewMode', wasViewMode);
    const sheet = resource.isInk ? readSheet(await host().files.readBytes(path)) : null;
    if (sheet) navigation.navigate('InkStack', { isNewNote: false, drawing: { ...attachment, sheet } });
    else navigation.navigate('AnnotateStack', attachment);
  } catch (error) {
    if (editor.files.manager !== manager) return;
    logger.error('Could not get path to image file:', ...placeOf(editor), '->', toError(error));
    tellFailedDownload();
  } finally {
    editor.files.block(false);
    hideSpinner();
  }
}
