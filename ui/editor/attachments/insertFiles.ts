import { toError } from '../../../core/errors';
import { uuid } from '../../../core/ids';
import { createLogger } from '../../../core/logger';
import type { PickedDocument, PickedImage } from '../../../host/types';
import type { CommonEditorResource, ResourceItem } from '../../../pages/editor/protocol';
import { filetypeExtension } from '../../data';
import { I18NTable, translate } from '../../i18n';
import { host, showAlert } from '../../kit';
import type { Editor } from '../screen/Editor';
import { tellOfFullAccount } from '../session/failures';
import { mimeOfName } from './mimeTypes';
import type { ResourceUploadInfo, UploadResult } from './NoteEditorResourceManager';

const logger = createLogger('editor');

/** A picture is seen before it is taken in. */
async function placeholderOf({ path, ...about }: ResourceUploadInfo): Promise<CommonEditorResource> {
  const isPicture = about.mime.startsWith('image/');
  const blob = isPicture
    ? await host()
        .resourceCache.getBlob(path)
        .catch(() => undefined)
    : undefined;
  return { ...about, ...(blob && { blob }), state: 'loading' };
}
export const requestsOfFiles = (picked: readonly PickedDocument[]): ResourceUploadInfo[] =>
  picked.map(({ uri, name, type }) => ({
    path: uri,
    mime: type || mimeOfName(name),
    filename: name || 'Attachment.bin',
    reference: uuid(),
  }));
export const requestsOfImages = (images: readonly PickedImage[]): ResourceUploadInfo[] =>
  images.map(({ path, mime, filename, width, height }) => ({
    path,
    mime,
    filename: filename || `Attachment${filetypeExtension(mime)}`,
    reference: uuid(),
    ...(width && height && { width, height }),
  }));

/** Each file has its place at the caret at once, or has one already if `isShown`. Answers whether all were taken in. */
export async function attachWithResourcesInfo(
  editor: Editor,
  requests: readonly ResourceUploadInfo[],
  isShown = false,
): Promise<boolean> {
  const { page } = editor;
  if (requests.length === 0) return true;
  if (!page) throw new Error('The editor page is gone');
  const files: ResourceUploadInfo[] = [];
  for (const file of requests)
    files.push({ ...file, isInk: file.isInk ?? (await host().editorHelper.isInkResource(file.path)) });
  const placeholders = await Promise.all(files.map(placeholderOf));
  page.send('setViewMode', false);
  page.send('focus', 'restore');
  const place = (action: ResourceItem['action']) =>
    page.ask(
      'execCommand',
      'resources',
      placeholders.map((placeholder): ResourceItem => ({ ...placeholder, action })),
    );
  // A place that was deleted while it waited is made again.
  const isPlaced = (isShown && (await place('update'))) || (await place('insert'));
  if (!isPlaced) throw new Error('The note takes no files now');
  return uploadResources(editor, files, placeholders);
}

/** Uploads the files. The note can't be left meanwhile, and is made if there is none yet. */
export async function takeIn(editor: Editor, files: readonly ResourceUploadInfo[]): Promise<UploadResult> {
  const { session, state } = editor;
  const { manager } = editor.files;
  if (!session || !manager) throw new Error('The editor page is gone');
  editor.files.setUploading(true);
  try {
    const noteID = await session.make();
    const result = await manager.uploadResources(files, state.note?.label ?? '');
    if (result.hasReachedLimit) tellOfFullAccount(noteID);
    return result;
  } finally {
    editor.files.setUploading(false);
  }
}

/**
 * Takes in files that `placeholders` show in the text, in the same order. What can't be taken in is shown as such, and the
 * answer is false.
 */
export async function uploadResources(
  editor: Editor,
  files: readonly ResourceUploadInfo[],
  placeholders: readonly CommonEditorResource[],
): Promise<boolean> {
  const { page, session } = editor;
  if (!page || !session) throw new Error('The editor page is gone');
  editor.files.setUploading(true);
  try {
    const { resources, resourceIDs } = await takeIn(editor, files);
    const items = resources.map((resource, at): ResourceItem => {
      const { reference } = placeholders[at]!;
      return { ...resource, reference, action: 'update' };
    });
    if (page.isClosed) await editor.showAtEnd(await session.make(), resources);
    else await page.ask('execCommand', 'resources', items);
    await session.save();
    return resourceIDs.length === files.length;
  } catch (error) {
    const failed = placeholders.map((placeholder) => ({ ...placeholder, state: 'error' as const }));
    page.send('updateExistingResourceInfo', failed);
    throw error;
  } finally {
    editor.files.setUploading(false);
  }
}

export const insertAttachments = (editor: Editor, picked: readonly PickedDocument[]): Promise<boolean> =>
  attachWithResourcesInfo(editor, requestsOfFiles(picked));
export const insertImageResources = (editor: Editor, images: readonly PickedImage[]): Promise<boolean> =>
  attachWithResourcesInfo(editor, requestsOfImages(images));

export function tellFailedInsertion(failure: unknown): void {
  logger.error('Error picking attachment:', toError(failure));
  showAlert(translate(I18NTable.Errors, 'errorTitle_AttachmentRetrievalFailed'), toError(failure).message);
}
