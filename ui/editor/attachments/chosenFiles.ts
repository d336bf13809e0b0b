/** Files that somebody has chosen or pasted for a note whose text doesn't show them yet. The next start goes on where the app ended. */
import { toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { newRecordID, takeInLeftovers } from '../../base/leftovers';
import { host } from '../../kit';
import { noteHeadQuery } from '../documents';
import type { EditorPage } from '../page/EditorPage';
import type { NoteEditorManager } from '../session/NoteEditorManager';
import { addWords, type ComingWords, withCount } from '../session/plainWords';
import { attachWithoutPage } from './attachWithoutPage';
import { copyPicked } from './copies';
import type { ResourceUploadInfo } from './NoteEditorResourceManager';
import { tellOfRefused } from './refusedFiles';

const logger = createLogger('editor');

/** Words that were pasted with files have a record of their own, since the files may be refused. */
interface Choice extends Partial<ComingWords> {
  noteID: string;
  files: readonly ResourceUploadInfo[];
}
/** Each choice has a file of its own: what else the device keeps may come to the disk too late. */
const folder = () => `${host().files.documentsDir}/chosen`;
const write = (id: string, choice: Choice) =>
  host()
    .files.write(`${folder()}/${id}`, JSON.stringify(choice))
    .catch((error) => logger.warn('The next start won’t know of what was chosen or pasted', error));
const forget = (id: string) => host().files.unlink(`${folder()}/${id}`);

/** What a picker gives lasts no longer than the app. A file that can't be kept is refused when it is taken in. */
async function keep(file: ResourceUploadInfo): Promise<ResourceUploadInfo> {
  if (!file.path.startsWith('content://')) return file;
  return { ...file, path: await copyPicked(file.path).catch(() => file.path) };
}

/**
 * Call `forget` once the note shows the files, or once the user was told of those that it refused: pass them, and they stay
 * for another try.
 */
export function remember(note: Promise<string>, chosen: readonly ResourceUploadInfo[]) {
  const id = newRecordID();
  const keepAll = async () => {
    const files = [...chosen];
    const choice = { noteID: await note, files };
    // Keeping a long film takes a while. If the app ends before that, the next start can at least say that it is missing.
    await write(id, choice);
    for (const [i, file] of chosen.entries()) {
      files[i] = { ...(await keep(file)), isRemembered: true };
      if (files[i].path !== file.path) await write(id, choice);
    }
    return files;
  };
  const kept = keepAll();
  // Whoever awaits it later hears of a failure, which until then would count as a crash.
  kept.catch(() => {});
  const forgetAll = async (refused: readonly ResourceUploadInfo[] = []) => {
    // Nothing was kept for a note that couldn't be made.
    const copies = (await kept.catch(() => [])).map(({ path }) => path);
    const { files } = host();
    const isDone = (path: string) =>
      path.startsWith(`${files.cacheDir}/`) && !refused.some((file) => file.path === path);
    await forget(id).catch(() => {});
    for (const path of copies.filter(isDone)) await files.unlink(path).catch(() => {});
  };
  return { kept, forget: forgetAll };
}

/** Pasted words. Call `forget` once the note has them. */
export async function rememberWords(makeNote: () => Promise<string>, words: string) {
  const id = newRecordID();
  let coming: ComingWords = { words, heldBefore: null };
  const keep = async (changed: ComingWords) => {
    coming = changed;
    await write(id, { noteID: await makeNote(), files: [], ...coming });
  };
  // Whoever puts them into the note hears of it if it can't be made.
  await keep(coming).catch(() => {});
  return {
    words,
    /** Call it before the page is given the words: whether it has taken them can't be asked once it has gone. */
    async comeInto(page: EditorPage) {
      if (coming.heldBefore !== null || page.isClosed) return;
      try {
        await keep(withCount(coming, (await page.readNote()).qdml));
      } catch (error) {
        logger.warn('Pasted words may come twice if the page goes now', toError(error));
      }
    },
    /** For a note that no page shows. */
    addTo: async (manager: NoteEditorManager) => addWords(manager, await makeNote(), coming, keep),
    forget: () => forget(id).catch(() => {}),
  };
}
export type PastedWords = Awaited<ReturnType<typeof rememberWords>>;

/** For a note that no page shows: the files come to its end. */
export async function attachChosen(
  manager: NoteEditorManager,
  noteID: string,
  title: string,
  chosen: readonly ResourceUploadInfo[],
): Promise<void> {
  const choice = remember(Promise.resolve(noteID), chosen);
  let refused = chosen;
  try {
    const taken = await attachWithoutPage(manager, noteID, title, await choice.kept);
    refused = taken.refused;
    if (refused.length) tellOfRefused(refused, taken.hasReachedLimit ? 'filesRefusedFull' : 'filesRefused');
  } catch (error) {
    logger.error(`[${noteID}] lacks the files that were chosen for it`, error);
    tellOfRefused(chosen, 'filesRefused', () => void attachChosen(manager, noteID, title, chosen));
  } finally {
    await choice.forget(refused);
  }
}

/** Goes on where the last run ended. */
export async function takeInChosen(manager: NoteEditorManager): Promise<void> {
  await takeInLeftovers<Choice>(folder(), async (choice, keep) => {
    const { noteID, files, words = '' } = choice;
    // It may be in another account, whose turn comes.
    const note = await noteHeadQuery.execute({ id: noteID }).catch(() => null);
    if (!note) return false;
    // Fails as long as the text isn't on the device, also without words: the files need it, too.
    // Earlier versions of the app didn't count, and kept words that came with files twice.
    await addWords(manager, note.id, { heldBefore: 0, ...choice, words }, keep);
    await attachChosen(manager, note.id, note.label, files);
    return true;
  });
}
