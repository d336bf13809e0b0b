import { causesOf, ServiceError, toError } from '../../../core/errors';
import { uuid } from '../../../core/ids';
import { createLogger } from '../../../core/logger';
import type { PickedDocument, PickedImage } from '../../../host/types';
import type { CommonEditorResource, ResourceItem } from '../../../pages/editor/protocol';
import { filetypeExtension } from '../../data';
import { connector, gql } from '../../data/client';
import { LimitErrorTypes, recordLimitErrorEvents } from '../../data/events';
import { I18NTable, translate } from '../../i18n';
import { host, showAlert } from '../../kit';
import type { Editor } from '../screen/Editor';
import { isNoteSizeLimitError, isQuotaLimitError, tellOfFullAccount } from '../session/failures';

const logger = createLogger('editor');

export const noteEditorSingleAttachmentQuery = gql(
  'query ($id: String!) { Attachment(id: $id) { id mime filename width height data { url hash size } } }',
);
/** A drawing says what it is, so that every app lets it be drawn on. */
const INK_DATA = { 'quilldex.handwriting': JSON.stringify({ version: 1 }) };
const OTHER_MIME = 'application/octet-stream';

/** One file to be taken into the note. */
export interface ResourceUploadInfo {
  /** Of a file, or the address of one that somebody has picked. */
  path: string;
  mime: string;
  filename: string;
  width?: number;
  height?: number;
  /** Of the place in the text that waits for the file, if there is one. */
  reference?: string;
}

const PICKED = 'content://';
export async function uploadResource(noteID: string, { path, mime, filename }: ResourceUploadInfo) {
  const file = path.startsWith(PICKED) ? await host().resourceCache.moveFileToDirectory(path) : path;
  const isInk = await host().editorHelper.isInkResource(file);
  const { uploadedNodeID: id } = await connector.uploadFile({
    path: file,
    mime,
    filename,
    parentID: noteID,
    parentType: 'Note',
    ...(isInk && { applicationData: INK_DATA }),
  });
  const made = await noteEditorSingleAttachmentQuery.execute({ id });
  if (!made) throw new Error(`Could not retrieve attachment: ${id}`);
  return { made, isInk };
}

/** At most once for all files that were chosen together. */
function tellOfLimit(failure: Error, noteID: string): boolean {
  const isFull = isQuotaLimitError(failure);
  const isTooLarge =
    isNoteSizeLimitError(failure) ||
    causesOf(failure).some(
      (cause) => cause instanceof ServiceError && cause.errorKey.includes('resourceSizeMax'),
    );
  if (!isFull && !isTooLarge) return false;
  recordLimitErrorEvents(isFull ? LimitErrorTypes.quota : LimitErrorTypes.noteSize);
  tellOfFullAccount(noteID);
  return true;
}

/**
 * Takes the files in at the caret. Each has its place in the text at once; what can't be taken in is shown as such, and keeps
 * none of the others away. The screen can't be left meanwhile, or the text would lack what the note has. Answers whether
 * all were taken in.
 */
export async function attachWithResourcesInfo(
  editor: Editor,
  files: readonly ResourceUploadInfo[],
  isPlaceShown = false,
): Promise<boolean> {
  const { page, session } = editor;
  if (files.length === 0) return true;
  if (!page || !session) throw new Error('The editor page is gone');
  const items = files.map((file) => {
    const { path: _, ...about } = file;
    const placeholder: CommonEditorResource = { reference: uuid(), ...about, state: 'loading' };
    return { file, placeholder };
  });
  editor.setUploading(true);
  try {
    page.send('setViewMode', false);
    page.send('focus', 'restore');
    const place = (action: ResourceItem['action']) =>
      page.ask(
        'execCommand',
        'resources',
        items.map(({ placeholder }) => ({ ...placeholder, action })),
      );
    // A place that was deleted or undone while it waited is made again.
    const isPlaced = (isPlaceShown && (await place('update'))) || (await place('insert'));
    if (!isPlaced) throw new Error('The note takes no files now');
    const noteID = await session.make();
    let hasTold = false;
    let areAllIn = true;
    for (const { file, placeholder } of items) {
      try {
        const { made, isInk } = await uploadResource(noteID, file);
        const { url, hash, size: filesize } = made.data;
        const { mime, filename } = made;
        const attachment = { ...placeholder, mime, filename, url: url ?? undefined, hash, filesize, isInk };
        await page.ask('execCommand', 'resources', [{ ...attachment, state: 'loaded', action: 'update' }]);
        logger.info(`Added attachment: {${made.id}} (${hash}): ${mime} ${filesize} [${noteID}]`);
      } catch (error) {
        const failure = toError(error);
        areAllIn = false;
        if (page.isClosed) throw failure;
        logger.error(`Could not upload resource: ${file.mime} [${noteID}] ->`, failure);
        page.send('updateExistingResourceInfo', [{ ...placeholder, state: 'error' }]);
        if (!hasTold) hasTold = tellOfLimit(failure, noteID);
      }
    }
    await session.save();
    return areAllIn;
  } catch (error) {
    const failed = items.map(({ placeholder }) => ({ ...placeholder, state: 'error' as const }));
    page.send('updateExistingResourceInfo', failed);
    throw error;
  } finally {
    editor.setUploading(false);
  }
}

export const insertAttachments = (editor: Editor, picked: readonly PickedDocument[]): Promise<boolean> =>
  attachWithResourcesInfo(
    editor,
    picked.map(({ uri, name, type }) => ({
      path: uri,
      mime: type || OTHER_MIME,
      filename: name || 'Attachment.bin',
    })),
  );
export const insertImageResources = (editor: Editor, images: readonly PickedImage[]): Promise<boolean> =>
  attachWithResourcesInfo(
    editor,
    images.map(({ path, mime, filename, width, height }) => ({
      path,
      mime,
      filename: filename || `Attachment${filetypeExtension(mime)}`,
      ...(width && height && { width, height }),
    })),
  );

export function tellFailedInsertion(failure: unknown): void {
  logger.error('Error picking attachment:', toError(failure));
  showAlert(translate(I18NTable.Errors, 'errorTitle_AttachmentRetrievalFailed'), toError(failure).message);
}
