import { toError } from '../../../core/errors';
import { uuid } from '../../../core/ids';
import { createLogger } from '../../../core/logger';
import type { PickedDocument, PickedImage } from '../../../host/types';
import type { CommonEditorResource, ResourceItem } from '../../../pages/editor/protocol';
import { filetypeExtension } from '../../data';
import { host } from '../../kit';
import type { EditorPage } from '../page/EditorPage';
import type { Editor } from '../screen/Editor';
import { attachChosen, remember } from './chosenFiles';
import { withPicture } from './fileActions';
import { mimeOfName } from './mimeTypes';
import {
  NoteEditorResourceManager,
  type ResourceUploadInfo,
  type UploadResult,
  withinLimit,
} from './NoteEditorResourceManager';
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
/** The page may go before or after it has taken what it was given. */
export const hasTaken = (page: EditorPage, asked: Promise<unknown>): Promise<boolean> =>
  asked.then(
    () => !page.isClosed,
    () => false,
  );

/** A page that takes longer waits for the end of the word that is being written. */
const USUAL_ANSWER_MS = 500;

/** Keeps the user in the note as an upload does. */
export function holdOf({ files }: Editor) {
  let end = () => {};
  const begin = () => {
    const before = end;
    end = files.beginUpload();
    before();
  };
  return {
    begin,
    end: () => end(),
    /** Who wants to leave meanwhile ends the word by that. */
    async letGoFor<T>(answer: Promise<T>): Promise<T> {
      const timer = setTimeout(() => end(), USUAL_ANSWER_MS);
      try {
        return await answer;
      } finally {
        clearTimeout(timer);
        begin();
      }
    },
  };
}
export type Hold = ReturnType<typeof holdOf>;

/** Getting something ready takes a while, and the user may be writing on: it still belongs where the caret is now. */
export function bookmarkCaret(page: EditorPage): string {
  const id = uuid();
  page.send('bookmarkSelection', id);
  return id;
}

/**
 * Each file has its place at the bookmark, by default where the caret is, or has one already if `isShown`. Answers what
 * wasn't taken in.
 */
export async function attachWithResourcesInfo(
  editor: Editor,
  requests: readonly ResourceUploadInfo[],
  isShown = false,
  bookmark?: string,
): Promise<readonly ResourceUploadInfo[]> {
  if (requests.length === 0) return [];
  const open = openPage(editor);
  const { page, session } = open;
  const at = bookmark ?? bookmarkCaret(page);
  const { editorHelper } = host();
  const files = await Promise.all(
    requests.map(async (file) => ({
      ...file,
      isInk: file.isInk ?? (await editorHelper.isInkResource(file.path)),
    })),
  );
  // The page may take its time, and the app may end meanwhile.
  const choice = remember(editor.manager.owner, session.make(), files);
  const placeholders = await Promise.all(files.map(placeholderOf));
  // Who has ended the writing while the files were read goes on reading.
  if (!bookmark || editor.state.phase === 'writing') {
    page.send('setViewMode', false);
    page.send('focus', 'restore');
  }
  // Without an answer: the files don't wait for a page that is busy.
  const place = (action: ResourceItem['action']) =>
    page.ask('execCommand', 'resources', itemsOf(placeholders, action, at)).catch(() => undefined);
  let isPlaced = isShown ? await place('update') : false;
  // A place that was deleted while it waited is made again.
  if (isPlaced === false) isPlaced = await place('insert');
  if (isPlaced === false) {
    await choice.forget(files);
    throw new Error('The note takes no files now');
  }
  return uploadResources(editor, files, open, choice);
}
const itemsOf = (
  resources: readonly CommonEditorResource[],
  action: ResourceItem['action'],
  bookmark?: string,
) => resources.map((resource): ResourceItem => ({ ...resource, action, ...(bookmark && { bookmark }) }));

/** Uploads the files. The note can't be left meanwhile, and is made if there is none yet. */
async function takeIn(
  editor: Editor,
  files: readonly ResourceUploadInfo[],
  { session, manager }: OpenPage = openPage(editor),
): Promise<UploadResult> {
  const end = editor.files.beginUpload();
  try {
    await withinLimit(session.make());
    const result = await manager.uploadResources(files, editor.state.note?.label ?? '');
    if (result.hasReachedLimit) tellOfRefused(result.refused, 'filesRefusedFull');
    return result;
  } finally {
    end();
  }
}

/** Takes in files that have their places in the text. What fails is shown there, and can be tried again. */
export async function uploadResources(
  editor: Editor,
  chosen: readonly ResourceUploadInfo[],
  at: OpenPage = openPage(editor),
  choice = remember(editor.manager.owner, at.session.make(), chosen),
  hasPlaces = true,
): Promise<readonly ResourceUploadInfo[]> {
  const { page, session } = at;
  let refused: readonly ResourceUploadInfo[] = [];
  /** Before the page shows them: they may be wanted again at once. */
  const refuse = (files: readonly ResourceUploadInfo[]) => {
    refused = files;
    if (hasPlaces && !page.isClosed)
      for (const file of files) editor.files.refused.set(file.reference!, file);
  };
  const hold = holdOf(editor);
  hold.begin();
  try {
    const { resources, refused: left } = await takeIn(editor, await withinLimit(choice.kept), at);
    refuse(left);
    // The chosen files themselves are about to be deleted.
    const shown = await Promise.all(resources.map((resource) => withPicture(resource)));
    const show = () => hold.letGoFor(page.askUntilGone('execCommand', 'resources', itemsOf(shown, 'update')));
    if (hasPlaces && (await hasTaken(page, show()))) await session.save();
    else await editor.manager.showFiles(await session.make(), resources);
  } catch (error) {
    logger.error('The files weren’t taken in:', toError(error));
    refuse(chosen);
    const failed = chosen.map(({ reference }) => ({ reference, state: 'error' as const }));
    page.send('updateExistingResourceInfo', failed);
  } finally {
    hold.end();
    await choice.forget(refused);
  }
  return refused;
}

/** A drawing that is an attachment of the note by now comes to the caret, or to the end if the page has gone. */
export async function insertDrawing(editor: Editor, id: string): Promise<void> {
  const { page, session } = editor;
  const bookmark = page && bookmarkCaret(page);
  const noteID = await editor.whenMade();
  const manager = new NoteEditorResourceManager({ noteID, listenToCache: false });
  const drawing = await manager.ceResource(id, true);
  if (!drawing) throw new Error('The drawing is gone');
  const items = itemsOf([await withPicture(drawing)], 'insert', bookmark);
  const isShown = await page?.askUntilGone('execCommand', 'resources', items).catch(() => false);
  if (isShown) await session?.save();
  else await editor.manager.showFiles(noteID, [drawing]);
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
    tellUnseen(editor, await attachWithResourcesInfo(editor, chosen, false, bookmark));
  } catch (error) {
    logger.error('The note took no files:', toError(error));
    tellLeft(editor, chosen);
  }
}
export const insertAttachments = (editor: Editor, picked: readonly PickedDocument[]): Promise<void> =>
  insertChosen(editor, requestsOfFiles(picked));
export const insertImageResources = (
  editor: Editor,
  images: readonly PickedImage[],
  bookmark?: string,
): Promise<void> => insertChosen(editor, requestsOfImages(images), bookmark);
