import { uuid } from '../../../../core/ids';
import { createLogger } from '../../../../core/logger';
import type { PastedContent } from '../../../../host/types';
import type { ClipboardContent, CommonEditorResource, PasteItem } from '../../../../pages/editor/protocol';
import { filetypeExtension } from '../../../data';
import { textsOf } from '../../../i18n';
import { host, showAlert } from '../../../kit';
import { type PastedWords, remember, rememberWords } from '../../attachments/chosenFiles';
import { placeOf } from '../../attachments/fileActions';
import {
  bookmarkCaret,
  type Hold,
  hasTaken,
  holdOf,
  insertChosen,
  openPage,
  placeholderOf,
  tellUnseen,
  uploadResources,
} from '../../attachments/insertFiles';
import { OTHER_MIME } from '../../attachments/mimeTypes';
import type { ResourceUploadInfo } from '../../attachments/NoteEditorResourceManager';
import { tellFailedInsertion } from '../../attachments/refusedFiles';
import type { EditorPage } from '../../page/EditorPage';
import type { Editor } from '../Editor';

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

export async function editorCut(editor: Editor, isWritten = false): Promise<void> {
  const { page } = editor;
  if (!page) return;
  try {
    const copied = await page.ask('performCopy', true, true, true);
    if (!(await canTakeAlong(editor, copied, 'noteEditorCutAttachmentsTitle'))) return;
    // Before the text goes: what isn't on the clipboard would be lost.
    await host().editorHelper.copyToPasteboard(copied, isWritten);
    await page.ask('performCut', true, true, true);
  } catch (error) {
    logger.error('Could not cut:', ...placeOf(editor), '->', error);
  }
}

/** `pasted` is what the page was handed, with the place where it belongs; otherwise the system is asked. */
export async function editorPaste(
  editor: Editor,
  pasted?: PastedContent & { bookmark?: string },
): Promise<void> {
  const { page, session } = editor;
  if (!page) return;
  const open = session && openPage(editor);
  const bookmark = pasted?.bookmark ?? bookmarkCaret(page);
  const hold = holdOf(editor);
  // The system may ask the user first whether the app may read its clipboard.
  if (pasted) hold.begin();
  let words: PastedWords | undefined;
  const keepWords = async (plain = '') => {
    if (session && plain.trim())
      words ??= await rememberWords(editor.manager.owner, () => session.make(), plain);
  };
  const put = async (items: PasteItem[], files: readonly CommonEditorResource[] = []) => {
    if (open) await pasteInto(editor, open, { items, files, bookmark, words, hold });
    else page.send('performPaste', items, [...files], bookmark);
  };
  // Reading the pictures keeps the app busy for a while, and it may end meanwhile.
  await keepWords(pasted?.plain);
  try {
    const { plain, html, resources = [], paths = [] } = await host().editorHelper.pasteboardContent(pasted);
    if (plain?.trim()) await keepWords(plain);
    else {
      // Without words, the system's clipboard names the files.
      await words?.forget();
      words = undefined;
    }
    const items: PasteItem[] = [];
    if (plain) items.push({ type: 'text/plain', value: plain });
    if (html) items.push({ type: 'text/html', value: html });
    if (resources.length !== paths.length)
      logger.error('Could not paste resources, array counts do not match:', ...placeOf(editor), '->');
    const known = resources.length && !page.isClosed ? await hashesInNote(page) : new Set();
    const files = resources.length === paths.length ? resources : [];
    const isKnown = ({ hash }: CommonEditorResource) => hash !== undefined && known.has(hash);
    const shown = files.filter(isKnown).map((file) => ({ ...file, state: 'loaded' as const, progress: 1 }));
    const requests = files.flatMap((file, at) => (isKnown(file) ? [] : requestOf(file, paths[at]!)));

    if (items.length > 0) {
      const paste = { items, files: shown, bookmark, words, hold };
      if (requests.length) await pasteWithFiles(editor, open ?? openPage(editor), paste, requests);
      else await put(items, shown);
    } else {
      if (shown.length)
        await hold.letGoFor(
          page.askUntilGone(
            'execCommand',
            'resources',
            shown.map((file) => ({ ...file, action: 'insert', bookmark })),
          ),
        );
      await hold.letGoFor(insertChosen(editor, requests, bookmark));
    }
  } catch (error) {
    logger.error('Could not paste:', ...placeOf(editor), '->', error);
    // The page hands over only what holds files.
    if (pasted) tellFailedInsertion(error);
    // The words don't depend on the files.
    try {
      const plain = session ? words?.words : pasted?.plain;
      if (plain) await put([{ type: 'text/plain', value: plain }]);
    } catch (failure) {
      // They stay on the disk.
      logger.error('Pasted words wait for the next start:', ...placeOf(editor), '->', failure);
    }
  } finally {
    hold.end();
  }
}
type OpenPage = ReturnType<typeof openPage>;
interface Paste {
  items: PasteItem[];
  /** Those that the note has, and places for others. */
  files: readonly CommonEditorResource[];
  bookmark: string;
  words: PastedWords | undefined;
  hold: Hold;
}
/** Each page takes one paste after the other: words of one that are counted in the note must not pass for another's. */
const turns = new WeakMap<EditorPage, Promise<unknown>>();
/** If the page was left meanwhile, what it should have taken comes to the note's end. */
async function pasteInto(
  editor: Editor,
  { page, session }: OpenPage,
  { items, files, bookmark, words, hold }: Paste,
): Promise<boolean> {
  const earlier = turns.get(page);
  const give = async () => {
    await hold.letGoFor(Promise.resolve(earlier));
    await words?.comeInto(page);
    const asked = page.askUntilGone('performPaste', items, [...files], bookmark);
    const isTaken = await hasTaken(page, hold.letGoFor(asked));
    if (!isTaken) await words?.addTo(editor.manager);
    return isTaken;
  };
  const turn = give();
  turns.set(
    page,
    turn.catch(() => {}),
  );
  const taken = files.filter(({ state }) => state !== 'loading');
  const isTaken = await turn;
  if (isTaken) await session.save();
  else if (taken.length) await editor.manager.showFiles(await session.make(), taken);
  await words?.forget();
  return isTaken;
}
/** The words are in the note at once, with a place for each file that is still to be taken in. */
async function pasteWithFiles(
  editor: Editor,
  open: OpenPage,
  paste: Paste,
  requests: readonly ResourceUploadInfo[],
): Promise<void> {
  // On the disk before the words are: should the app end in between, its next start brings the files.
  const choice = remember(editor.manager.owner, open.session.make(), requests);
  try {
    const places = await Promise.all(requests.map((request) => placeholderOf(request)));
    const isShown = await pasteInto(editor, open, { ...paste, files: [...paste.files, ...places] });
    const uploading = uploadResources(editor, requests, open, choice, isShown);
    // It holds the user itself, and lets go while the page waits for the end of a word.
    paste.hold.end();
    tellUnseen(editor, await uploading);
  } catch (error) {
    await choice.forget();
    throw error;
  }
}
async function hashesInNote(page: EditorPage): Promise<Set<string | undefined>> {
  return new Set((await page.ask('resources')).map(({ hash }) => hash));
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
