import { toError } from '../../../../core/errors';
import { uuid } from '../../../../core/ids';
import { createLogger } from '../../../../core/logger';
import type { PastedContent } from '../../../../host/types';
import type {
  ClipboardContent,
  CommonEditorResource,
  PageNotifications,
  PasteItem,
} from '../../../../pages/editor/protocol';
import { linesOf } from '../../../../qdml';
import { filetypeExtension } from '../../../data';
import { endAddition, keepAddition, newAdditionID } from '../../../data/additions';
import { textsOf } from '../../../i18n';
import { host, showAlert } from '../../../kit';
import { elementsOf, remember } from '../../attachments/chosenFiles';
import { placeOf } from '../../attachments/fileActions';
import {
  bookmarkCaret,
  insertChosen,
  openPage,
  placeholderOf,
  tellUnseen,
  uploadResources,
} from '../../attachments/insertFiles';
import { mimeOfFile } from '../../attachments/mimeTypes';
import type { ResourceUploadInfo } from '../../attachments/NoteEditorResourceManager';
import { tellFailedInsertion } from '../../attachments/refusedFiles';
import type { Editor } from '../Editor';
import { descriptorsOf } from '../opening';

const logger = createLogger('editor');
const text = textsOf('NoteEditor');

type TitleKey = 'noteEditorCopyAttachmentsTitle' | 'noteEditorCutAttachmentsTitle';

async function areAllResourcesAvailableForCopy(
  { files: { manager } }: Editor,
  { resources = [] }: ClipboardContent,
): Promise<boolean> {
  if (manager)
    for (const resource of resources) if (!(await manager.isResourceDownloaded(resource))) return false;
  return true;
}
/** Whether everything can be copied. If not, the user is told why. */
async function canTakeAlong(editor: Editor, content: ClipboardContent, title: TitleKey): Promise<boolean> {
  const { resources = [] } = content;
  if (resources.some(({ state }) => state === 'capturing')) {
    showAlert(text(title), text('noteEditorCopyAudioAttachmentsWhileRecordingMessage'), [
      { text: text('noteEditorCopyAudioAttachmentsWhileRecordingOK'), style: 'cancel' },
    ]);
    return false;
  }
  if (await areAllResourcesAvailableForCopy(editor, content)) return true;
  showAlert(text(title), text('noteEditorCopyAttachmentsMessage'), [
    {
      text: text('noteEditorCopyAttachmentsDownload'),
      // The attachments show the progress themselves.
      onPress: () => void editor.files.manager?.downloadAllResources(resources).catch(() => {}),
    },
    { text: text('noteEditorCopyAttachmentsCancel'), style: 'cancel' },
  ]);
  return false;
}

/** Copies `content`, or the selection. `isWritten` is true if the page has already put the texts on the clipboard. */
export async function editorCopy(
  editor: Editor,
  content?: ClipboardContent,
  isWritten = false,
): Promise<void> {
  const { page } = editor;
  if (!page) return;
  try {
    const copied = content ?? (await page.ask('performCopy', true, true, true));
    if (await canTakeAlong(editor, copied, 'noteEditorCopyAttachmentsTitle'))
      await host().editorHelper.copyToPasteboard(copied, isWritten);
  } catch (error) {
    logger.error('Could not copy:', ...placeOf(editor), '->', error);
  }
}

/** Cuts the selection. The page has already put the texts on the clipboard. */
export async function editorCut(
  editor: Editor,
  { bookmark, ...copied }: PageNotifications['cutRequested'],
): Promise<void> {
  const { page } = editor;
  if (!page) return;
  try {
    if (!(await canTakeAlong(editor, copied, 'noteEditorCutAttachmentsTitle'))) return;
    // Do this before the text is deleted, or anything that isn't on the clipboard would be lost.
    await host().editorHelper.copyToPasteboard(copied, true);
    await page.askUntilGone('deleteCopied', bookmark);
  } catch (error) {
    logger.error('Could not cut:', ...placeOf(editor), '->', error);
  }
}

/**
 * `pasted` is what the page got, with the place where it belongs. Without it, the system's clipboard is read. The text is in
 * the note at once, with placeholders for files that are still being stored.
 */
export async function editorPaste(
  editor: Editor,
  pasted?: PastedContent & { bookmark?: string },
): Promise<void> {
  const { page, session, manager } = editor;
  if (!page || !session) return;
  const open = openPage(editor);
  const bookmark = pasted?.bookmark ?? bookmarkCaret(page);
  const addition = newAdditionID();
  const keep = async (plain: string, files: readonly CommonEditorResource[] = []) => {
    const markup = linesOf(plain.trim().replace(/\r\n?/g, '\n')) + elementsOf(files);
    try {
      await keepAddition(addition, { note: await session.make(), markup }, manager.owner);
    } catch (error) {
      logger.warn('What was pasted is on the page alone', toError(error));
    }
  };
  // Store the text first: reading the pictures takes a while, and the app may end meanwhile.
  const isKept = pasted?.plain?.trim() && keep(pasted.plain);
  // The system may ask the user for permission to read the clipboard.
  let end = pasted ? editor.files.beginUpload() : () => {};
  try {
    await isKept;
    const { plain = '', html, files } = await readClipboard(editor, pasted);
    if (!pasted) end = editor.files.beginUpload();
    const has = descriptorsOf(editor.state.note);
    const isKnown = ({ hash }: CommonEditorResource) => hash !== undefined && has[hash] !== undefined;
    const known = files.flatMap(({ file }) =>
      isKnown(file) ? { ...file, state: 'loaded' as const, progress: 1 } : [],
    );
    const requests = files.flatMap(({ file, path }) => (isKnown(file) ? [] : requestOf(file, path)));
    const items: PasteItem[] = [];
    if (plain) items.push({ type: 'text/plain', value: plain });
    if (html) items.push({ type: 'text/html', value: html });
    // Without words, the system's clipboard names the files.
    if (items.length || known.length) await keep(plain, known);
    else if (isKept) await endAddition(addition);

    if (items.length) {
      const choice = requests.length ? remember(manager.owner, session, requests) : undefined;
      const places = await Promise.all(requests.map(placeholderOf));
      // The files must be on the disk before the text is. If the app ends in between, the next start adds them.
      await choice?.isNoted.catch(() => {});
      const given = session.give(addition, 'performPaste', items, [...known, ...places], bookmark);
      if (choice) tellUnseen(editor, await uploadResources(editor, requests, open, choice));
      end();
      return await given;
    }
    const insert = known.map((file) => ({ ...file, action: 'insert' as const, bookmark }));
    const given = insert.length && session.give(addition, 'execCommand', 'resources', insert);
    await insertChosen(editor, requests, bookmark);
    end();
    await given;
  } catch (error) {
    // The next start adds what was stored.
    logger.error('Could not paste:', ...placeOf(editor), '->', error);
  } finally {
    end();
  }
}
/** If the clipboard can't be read, the text is still there, since it doesn't depend on the files. */
async function readClipboard(editor: Editor, pasted?: PastedContent) {
  try {
    const { resources = [], paths = [], ...texts } = await host().editorHelper.pasteboardContent(pasted);
    if (resources.length !== paths.length)
      logger.error('Could not paste resources, array counts do not match:', ...placeOf(editor), '->');
    const files = resources.length === paths.length ? resources : [];
    return { ...texts, files: files.map((file, i) => ({ file, path: paths[i]! })) };
  } catch (error) {
    if (!pasted) throw error;
    // The page only asks the app to paste if there are files.
    tellFailedInsertion(error);
    return { plain: pasted.plain, html: undefined, files: [] };
  }
}
/** The pasted files as requests, for a note that isn't open. */
export async function requestsOfPasted(
  editor: Editor,
  files: readonly Blob[],
): Promise<ResourceUploadInfo[]> {
  const pasted = await readClipboard(editor, { files });
  return pasted.files.map(({ file, path }) => requestOf(file, path));
}
function requestOf(
  { filename, mime, hash, isInk, width, height }: CommonEditorResource,
  path: string,
): ResourceUploadInfo {
  return {
    path,
    mime: mimeOfFile(filename, mime),
    filename: filename || `Attachment${filetypeExtension(mime)}`,
    reference: uuid(),
    ...(hash && { hash }),
    ...(isInk !== undefined && { isInk }),
    ...(width && height && { width, height }),
  };
}
