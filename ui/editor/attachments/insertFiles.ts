import { toError } from '../../../core/errors';
import { uuid } from '../../../core/ids';
import { createLogger, logAndDiscardError } from '../../../core/logger';
import type { PickedDocument, PickedImage } from '../../../host/types';
import type { CommonEditorResource, ResourceItem } from '../../../pages/editor/protocol';
import { filetypeExtension } from '../../data';
import { keepAddition } from '../../data/additions';
import { host } from '../../kit';
import type { EditorPage } from '../page/EditorPage';
import type { Editor } from '../screen/Editor';
import { attachChosen, elementsOf, remember } from './chosenFiles';
import { withPicture } from './fileActions';
import { mimeOfName } from './mimeTypes';
import { NoteEditorResourceManager, type ResourceUploadInfo, withinLimit } from './NoteEditorResourceManager';
import { tellOfRefused } from './refusedFiles';

const logger = createLogger('editor');

/** A picture is seen before it is taken in. */
export const placeholderOf = ({ path, ...about }: ResourceUploadInfo): Promise<CommonEditorResource> =>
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
/** Chosen or taken with the camera. */
export type AddedImage = PickedImage & Pick<ResourceUploadInfo, 'isScan'>;
export const requestsOfImages = (images: readonly AddedImage[]): ResourceUploadInfo[] =>
  images.map(({ path, mime, filename, width, height, isScan }) => ({
    path,
    mime,
    filename: filename || `Attachment${filetypeExtension(mime)}`,
    reference: uuid(),
    ...(width && height && { width, height }),
    ...(isScan && { isScan }),
  }));

/** Where the files go. The page may be taken away at any moment, but they are taken in all the same. */
export function openPage({ page, session, files: { manager } }: Editor) {
  if (!page || !session || !manager) throw new Error('The editor page is gone');
  return { page, session, manager };
}
type OpenPage = ReturnType<typeof openPage>;
/** Getting something ready takes a while, and the user may be writing on: it still belongs where the caret is now. */
export function bookmarkCaret(page: EditorPage): string {
  const id = uuid();
  page.send('bookmarkSelection', id);
  return id;
}

interface Places {
  /** The page has them already. */
  areShown?: boolean;
  /** Where the caret is, if absent. */
  bookmark?: string | undefined;
}
/** Each file has a place in the text while it is taken in. Answers what wasn't taken in. */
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
    // The page may take its time, and the app may end meanwhile.
    const choice = remember(editor.manager.owner, session, files);
    const placeholders = await Promise.all(files.map(placeholderOf));
    // Who has ended the writing while the files were read goes on reading.
    if (!bookmark || editor.state.phase === 'writing') {
      page.send('setViewMode', false);
      page.send('focus', 'restore');
    }
    const isThere = () =>
      page.ask('execCommand', 'resources', itemsOf(placeholders, 'update')).catch(() => true);
    // A place that was deleted while it waited is made again.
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
 * Takes in files that have their places in the text. What fails is shown there, and can be tried again. The note can't be
 * left meanwhile: what the page was told by then is in it in any case.
 */
export async function uploadResources(
  editor: Editor,
  chosen: readonly ResourceUploadInfo[],
  { page, session, manager }: OpenPage = openPage(editor),
  choice = remember(editor.manager.owner, session, chosen),
): Promise<readonly ResourceUploadInfo[]> {
  const end = editor.files.beginUpload();
  /** Before the page shows them: they may be wanted again at once. */
  const refuse = (files: readonly ResourceUploadInfo[]) => {
    if (!page.isClosed) for (const file of files) editor.files.refused.set(file.reference!, file);
  };
  try {
    const files = await withinLimit(choice.kept);
    const { resources, refused, hasReachedLimit } = await manager.uploadResources(
      files,
      editor.state.note?.label ?? '',
    );
    if (hasReachedLimit) tellOfRefused(refused, 'filesRefusedFull');
    refuse(refused);
    // The chosen files themselves are about to be deleted.
    const items = itemsOf(await Promise.all(resources.map((resource) => withPicture(resource))), 'update');
    if (refused.length === chosen.length) {
      page.send('execCommand', 'resources', items);
      await choice.forget(refused);
    } else {
      await choice.lackPlaces(resources, refused);
      // One that was loaded anew shows the note without their places. Whoever writes there goes on with them at its end.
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

/** A drawing that is an attachment of the note by now comes to the caret. */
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

/** The person wants a file that the note shows as refused: there may be more room now. */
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
/** Those that the page can't show as refused. */
export function tellUnseen(editor: Editor, refused: readonly ResourceUploadInfo[]): void {
  const unseen = refused.filter(({ reference }) => !editor.files.refused.has(reference!));
  if (unseen.length) tellLeft(editor, unseen);
}

/** Takes in what the person has chosen. Whatever fails is shown in the note, or told, and can be tried again. */
export async function insertChosen(
  editor: Editor,
  chosen: readonly ResourceUploadInfo[],
  bookmark?: string,
): Promise<void> {
  try {
    // A link may have led away from the note, perhaps before anything was in it.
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
