import { toError } from '../../../core/errors';
import { uuid } from '../../../core/ids';
import { createLogger, logAndDiscardError } from '../../../core/logger';
import type { PickedDocument, PickedImage } from '../../../host/types';
import type { CommonEditorResource, ResourceItem } from '../../../pages/editor/protocol';
import { filetypeExtension } from '../../data';
import { keepAddition } from '../../data/additions';
import { host } from '../../kit';
import { isNoteThere } from '../documents';
import type { EditorPage } from '../page/EditorPage';
import type { Editor } from '../screen/Editor';
import { attachChosen, elementsOf, remember } from './chosenFiles';
import { withPicture } from './fileActions';
import { mimeOfFile } from './mimeTypes';
import { NoteEditorResourceManager, type ResourceUploadInfo, withinLimit } from './NoteEditorResourceManager';
import { tellOfRefused } from './refusedFiles';

const logger = createLogger('editor');

/** Shows a picture before it is stored in the note. */
export const placeholderOf = ({ path, ...about }: ResourceUploadInfo): Promise<CommonEditorResource> =>
  withPicture({ ...about, state: 'loading' }, path);
/** Other apps may pass the path of a file of this app, which must not get into a note. */
function isOutside({ uri }: PickedDocument): boolean {
  if (/^(?!file:)[a-z][a-z\d+.-]*:/i.test(uri)) return true;
  logger.error('Security Rejected to insert attachment for inner halcyon file. url:', uri);
  return false;
}
export const requestsOfFiles = (picked: readonly PickedDocument[]): ResourceUploadInfo[] =>
  picked.filter(isOutside).map(({ uri, name, type }) => ({
    path: uri,
    mime: mimeOfFile(name, type),
    filename: name || 'Attachment.bin',
    reference: uuid(),
  }));
/** Chosen or taken with the camera. */
export type AddedImage = PickedImage & Pick<ResourceUploadInfo, 'isScan'>;
export const requestsOfImages = (images: readonly AddedImage[]): ResourceUploadInfo[] =>
  images.map(({ path, mime, filename, width, height, isScan }) => ({
    path,
    mime: mimeOfFile(filename, mime),
    filename: filename || `Attachment${filetypeExtension(mime)}`,
    reference: uuid(),
    ...(width && height && { width, height }),
    ...(isScan && { isScan }),
  }));

/** What is needed to add files. The page may close at any moment, but the files are stored all the same. */
export function openPage({ page, session, files: { manager } }: Editor) {
  if (!page || !session || !manager) throw new Error('The editor page is gone');
  return { page, session, manager };
}
type OpenPage = ReturnType<typeof openPage>;
/** Marks the place of the caret. Preparing something takes a while, and the user may go on writing. */
export function bookmarkCaret(page: EditorPage): string {
  const id = uuid();
  page.send('bookmarkSelection', id);
  return id;
}

interface Places {
  /** Whether the page already shows placeholders for them. */
  areShown?: boolean;
  /** Where to insert the files. Without it, at the caret. */
  bookmark?: string | undefined;
}
/** Shows a placeholder in the text for each file while it is being stored. Returns the files that were refused. */
export async function attachWithResourcesInfo(
  editor: Editor,
  requests: readonly ResourceUploadInfo[],
  { areShown = false, bookmark }: Places = {},
): Promise<readonly ResourceUploadInfo[]> {
  if (requests.length === 0) return [];
  const open = openPage(editor);
  const { page, session } = open;
  const at = bookmark ?? bookmarkCaret(page);
  const end = editor.files.beginUpload();
  try {
    const { editorHelper } = host();
    const files = await Promise.all(
      requests.map(async (file) => ({
        ...file,
        isInk: file.isInk ?? (await editorHelper.isInkResource(file.path)),
      })),
    );
    // Keep the files, since the page may take its time, and the app may end meanwhile.
    const choice = remember(editor.manager.owner, session, files);
    const placeholders = await Promise.all(files.map(placeholderOf));
    // If the user has stopped editing meanwhile, don't begin again.
    if (!bookmark || editor.state.phase === 'writing') {
      page.send('setViewMode', false);
      page.send('focus', 'restore');
    }
    const isThere = () =>
      page.ask('execCommand', 'resources', itemsOf(placeholders, 'update')).catch(() => true);
    // If the placeholder was deleted while it waited, add it again.
    if (!areShown || !(await isThere()))
      page.send('execCommand', 'resources', itemsOf(placeholders, 'insert', at));
    return await uploadResources(editor, files, open, choice);
  } finally {
    end();
  }
}
const itemsOf = (
  resources: readonly CommonEditorResource[],
  action: ResourceItem['action'],
  bookmark?: string,
) => resources.map((resource): ResourceItem => ({ ...resource, action, ...(bookmark && { bookmark }) }));

/**
 * Stores files that have placeholders in the text. Refused files are shown there, and can be tried again. Meanwhile the note
 * can't be left, so everything that the page was told by then is in it.
 */
export async function uploadResources(
  editor: Editor,
  chosen: readonly ResourceUploadInfo[],
  { page, session, manager }: OpenPage = openPage(editor),
  choice = remember(editor.manager.owner, session, chosen),
): Promise<readonly ResourceUploadInfo[]> {
  const end = editor.files.beginUpload();
  /** Do this before the page shows them as refused, since the user may try again at once. */
  const refuse = (files: readonly ResourceUploadInfo[]) => {
    if (!page.isClosed) for (const file of files) editor.files.refused.set(file.reference!, file);
  };
  try {
    const files = await withinLimit(choice.kept);
    const { resources, refused, hasReachedLimit } = await manager.uploadResources(
      files,
      editor.state.note?.label ?? '',
    );
    const noteID = await manager.noteID;
    if (refused.length === chosen.length && !(await isNoteThere(noteID))) {
      // It was deleted for good. The files go into the note that gets its last words, and the words go first.
      const references = chosen.map(({ reference }) => reference!);
      await page.ask('deleteResourcesByReference', references).catch(() => {});
      await session.save();
      const { note, refused: left } = await editor.manager.finishAddition(noteID, choice.id);
      return note && !left.length ? [] : chosen;
    }
    if (hasReachedLimit) tellOfRefused(refused, 'filesRefusedFull');
    refuse(refused);
    // The chosen files themselves are about to be deleted.
    const items = itemsOf(await Promise.all(resources.map((resource) => withPicture(resource))), 'update');
    if (refused.length === chosen.length) {
      page.send('execCommand', 'resources', items);
      await choice.forget(refused);
    } else {
      await choice.lackPlaces(resources, refused);
      // If the page was loaded again, it has no placeholders. Then the files are added where the user writes, or at the end.
      const isAnew = page.isClosed && editor.session !== undefined;
      const atEnd = items
        .filter(({ hash }) => hash)
        .map((item): ResourceItem => ({ ...item, action: 'insert', pos: 'bottom' }));
      const given = (isAnew ? editor.session! : session).give(
        choice.id,
        'execCommand',
        'resources',
        isAnew ? atEnd : items,
      );
      void logAndDiscardError(
        given.then(() => choice.forget(refused)),
        'Files wait for their places in the text',
      );
    }
    return refused;
  } catch (error) {
    logger.error('The files weren’t taken in:', toError(error));
    refuse(chosen);
    const failed = chosen.map(({ reference }) => ({ reference, state: 'error' as const }));
    page.send('updateExistingResourceInfo', failed);
    await choice.forget(chosen);
    return chosen;
  } finally {
    end();
  }
}

/** Inserts a drawing at the caret, after it was stored as an attachment of the note. */
export async function insertDrawing(editor: Editor, id: string, addition: string): Promise<void> {
  const { page, latestSession, manager } = editor;
  if (!latestSession) throw new Error('The note was never open');
  const bookmark = page && bookmarkCaret(page);
  const note = await latestSession.make();
  const drawing = await new NoteEditorResourceManager({ noteID: note, listenToCache: false }).ceResource(
    id,
    true,
  );
  if (!drawing?.hash) throw new Error('The drawing is gone');
  await keepAddition(addition, { note, markup: elementsOf([drawing]) }, manager.owner);
  const items = itemsOf([await withPicture(drawing)], 'insert', bookmark);
  await latestSession.give(addition, 'execCommand', 'resources', items);
}

/** The user wants to try again with a refused file, since there may be more room now. */
export async function uploadAgain(editor: Editor, reference: string): Promise<void> {
  const file = editor.files.refused.get(reference);
  const { page, state } = editor;
  if (!file || !page) return;
  const wasWriting = state.phase === 'writing';
  editor.files.refused.delete(reference);
  page.send('setViewMode', false, false);
  page.send('updateExistingResourceInfo', [{ reference, state: 'loading' }]);
  await uploadResources(editor, [file]);
  if (!wasWriting) page.send('setViewMode', true);
}

const tellLeft = (editor: Editor, files: readonly ResourceUploadInfo[]): void =>
  tellOfRefused(files, 'filesRefused', () => void insertChosen(editor, files));
/** Tells the user about refused files that the page can't show. */
export function tellUnseen(editor: Editor, refused: readonly ResourceUploadInfo[]): void {
  const unseen = refused.filter(({ reference }) => !editor.files.refused.has(reference!));
  if (unseen.length) tellLeft(editor, unseen);
}

/** Adds the chosen files to the note. Refused files are shown there, or reported, and can be tried again. */
export async function insertChosen(
  editor: Editor,
  chosen: readonly ResourceUploadInfo[],
  bookmark?: string,
): Promise<void> {
  try {
    // The user may have followed a link out of the note, perhaps before it had any text.
    if (!editor.page) {
      const noteID = await editor.whenMade();
      return await attachChosen(editor.manager, noteID, chosen);
    }
    tellUnseen(editor, await attachWithResourcesInfo(editor, chosen, { bookmark }));
  } catch (error) {
    logger.error('The note took no files:', toError(error));
    tellLeft(editor, chosen);
  }
}
export const insertAttachments = (editor: Editor, picked: readonly PickedDocument[]): Promise<void> =>
  insertChosen(editor, requestsOfFiles(picked));
export const insertImageResources = (
  editor: Editor,
  images: readonly AddedImage[],
  bookmark?: string,
): Promise<void> => insertChosen(editor, requestsOfImages(images), bookmark);
