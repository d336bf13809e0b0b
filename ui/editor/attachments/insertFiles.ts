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
import { withPicture } from './fileActions';
import { mimeOfName } from './mimeTypes';
import {
  NoteEditorResourceManager,
  type ResourceUploadInfo,
  type UploadResult,
  withinLimit,
} from './NoteEditorResourceManager';

const logger = createLogger('editor');

/** A picture is seen before it is taken in. */
const placeholderOf = ({ path, ...about }: ResourceUploadInfo): Promise<CommonEditorResource> =>
  withPicture({ ...about, state: 'loading' }, path);
/** Other apps may name a file of this one, which must not leave with a note. */
function isOutside({ uri }: PickedDocument): boolean {
  if (/^(?!file:)[a-z][a-z\d+.-]*:/i.test(uri)) return true;
  logger.error('Security Rejected to insert attachment for inner halcyon file. url:', uri);
  return false;
}
export const requestsOfFiles = (picked: readonly PickedDocument[]): ResourceUploadInfo[] =>
  picked.filter(isOutside).map(({ uri, name, type }) => ({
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

/** Where the files go. The page may be taken away at any moment, but they are taken in all the same. */
export function openPage({ page, session, files: { manager } }: Editor) {
  if (!page || !session || !manager) throw new Error('The editor page is gone');
  return { page, session, manager };
}
type OpenPage = ReturnType<typeof openPage>;

/** Each file has its place at the caret at once, or has one already if `isShown`. Answers whether all were taken in. */
export async function attachWithResourcesInfo(
  editor: Editor,
  requests: readonly ResourceUploadInfo[],
  isShown = false,
  at?: OpenPage,
): Promise<boolean> {
  if (requests.length === 0) return true;
  const place = at ?? openPage(editor);
  const { page } = place;
  const files: ResourceUploadInfo[] = [];
  for (const file of requests)
    files.push({ ...file, isInk: file.isInk ?? (await host().editorHelper.isInkResource(file.path)) });
  const placeholders = await Promise.all(files.map(placeholderOf));
  page.send('setViewMode', false);
  page.send('focus', 'restore');
  // A place that was deleted while it waited is made again.
  const isPlaced =
    (isShown && (await change(place, 'update', placeholders))) ||
    (await change(place, 'insert', placeholders));
  if (!isPlaced && !page.isClosed) throw new Error('The note takes no files now');
  return uploadResources(editor, files, placeholders, place);
}

/** False when the page didn't take them. */
async function change(
  { page }: Pick<OpenPage, 'page'>,
  action: ResourceItem['action'],
  resources: readonly CommonEditorResource[],
): Promise<boolean> {
  const items = resources.map((resource) => ({ ...resource, action }));
  try {
    return await page.ask('execCommand', 'resources', items);
  } catch (error) {
    if (page.isClosed) return false;
    throw error;
  }
}

/** Uploads the files. The note can't be left meanwhile, and is made if there is none yet. */
export async function takeIn(
  editor: Editor,
  files: readonly ResourceUploadInfo[],
  { session, manager }: OpenPage = openPage(editor),
): Promise<UploadResult> {
  editor.files.setUploading(true);
  try {
    const noteID = await withinLimit(session.make());
    const result = await manager.uploadResources(files, editor.state.note?.label ?? '');
    if (result.hasReachedLimit) tellOfFullAccount(noteID);
    return result;
  } finally {
    editor.files.setUploading(false);
  }
}

/**
 * Takes in files that `placeholders` show in the text, in the same order. What can't be taken in is shown as such.
 */
export async function uploadResources(
  editor: Editor,
  files: readonly ResourceUploadInfo[],
  placeholders: readonly CommonEditorResource[],
  at: OpenPage = openPage(editor),
): Promise<boolean> {
  const { page, session } = at;
  editor.files.setUploading(true);
  try {
    const { resources } = await takeIn(editor, files, at);
    const shown = resources.map((resource, i) => ({ ...resource, reference: placeholders[i]!.reference }));
    await change(at, 'update', shown);
    // The page may have gone before or after it took them.
    if (!page.isClosed) {
      await session.save();
      return resources.every(({ state }) => state !== 'error');
    }
    await editor.showAtEnd(await session.make(), resources);
    const refused = resources.find(({ state }) => state === 'error');
    if (refused) throw new Error(refused.filename);
    return true;
  } catch (error) {
    const failed = placeholders.map((placeholder) => ({ ...placeholder, state: 'error' as const }));
    page.send('updateExistingResourceInfo', failed);
    throw error;
  } finally {
    editor.files.setUploading(false);
  }
}

/** A drawing that is an attachment of the note by now comes to the caret, or to the end if the page has gone. */
export async function insertDrawing(editor: Editor, id: string): Promise<void> {
  const { page, session } = editor;
  const noteID = await editor.whenMade();
  const manager = new NoteEditorResourceManager({ noteID, listenToCache: false });
  const drawing = await manager.ceResource(id, true);
  if (!drawing) throw new Error('The drawing is gone');
  if (page && (await change({ page }, 'insert', [await withPicture(drawing)]))) await session?.save();
  else await editor.showAtEnd(noteID, [drawing]);
}

export const insertAttachments = (editor: Editor, picked: readonly PickedDocument[]): Promise<boolean> =>
  attachWithResourcesInfo(editor, requestsOfFiles(picked));
export const insertImageResources = (editor: Editor, images: readonly PickedImage[]): Promise<boolean> =>
  attachWithResourcesInfo(editor, requestsOfImages(images));

export function tellFailedInsertion(failure: unknown): void {
  logger.error('Error picking attachment:', toError(failure));
  showAlert(translate(I18NTable.Errors, 'errorTitle_AttachmentRetrievalFailed'), toError(failure).message);
}
