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
import { OTHER_MIME } from '../../attachments/mimeTypes';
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
/** False when the user was told why it can't be taken along. */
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
      // The attachments themselves show how it goes.
      onPress: () => void editor.files.manager?.downloadAllResources(resources).catch(() => {}),
    },
    { text: text('noteEditorCopyAttachmentsCancel'), style: 'cancel' },
  ]);
  return false;
}

/** Without `content` the selection. `isWritten` when the page has put its texts on the clipboard already. */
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

/** The page has put the texts on the clipboard already. */
export async function editorCut(
  editor: Editor,
  { bookmark, ...copied }: PageNotifications['cutRequested'],
): Promise<void> {
  const { page } = editor;
  if (!page) return;
  try {
    if (!(await canTakeAlong(editor, copied, 'noteEditorCutAttachmentsTitle'))) return;
    // Before the text goes: what isn't on the clipboard would be lost.
    await host().editorHelper.copyToPasteboard(copied, true);
    await page.askUntilGone('deleteCopied', bookmark);
  } catch (error) {
    logger.error('Could not cut:', ...placeOf(editor), '->', error);
  }
}

/**
 * `pasted` is what the page was handed, with the place where it belongs; otherwise the system is asked. The words are in the
 * note at once, with a place for each file that is still to be taken in.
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
  // Reading the pictures keeps the app busy for a while, and it may end meanwhile.
  const isKept = pasted?.plain?.trim() && keep(pasted.plain);
  // The system may ask the user first whether the app may read its clipboard.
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
      // On the disk before the words are: should the app end in between, its next start brings the files.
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
    // What was kept is brought in by the next start.
    logger.error('Could not paste:', ...placeOf(editor), '->', error);
  } finally {
    end();
  }
}
/** Of a clipboard that can't be read, the words are still there: they don't depend on the files. */
async function readClipboard(editor: Editor, pasted?: PastedContent) {
  try {
    const { resources = [], paths = [], ...texts } = await host().editorHelper.pasteboardContent(pasted);
    if (resources.length !== paths.length)
      logger.error('Could not paste resources, array counts do not match:', ...placeOf(editor), '->');
    const files = resources.length === paths.length ? resources : [];
    return { ...texts, files: files.map((file, i) => ({ file, path: paths[i]! })) };
  } catch (error) {
    if (!pasted) throw error;
    // The page hands over only what holds files.
    tellFailedInsertion(error);
    return { plain: pasted.plain, html: undefined, files: [] };
  }
}
/** For a note that no page shows. */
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
    mime: mime || OTHER_MIME,
    filename: filename || `Attachment${filetypeExtension(mime)}`,
    reference: uuid(),
    ...(hash && { hash }),
    ...(isInk !== undefined && { isInk }),
    ...(width && height && { width, height }),
  };
}
