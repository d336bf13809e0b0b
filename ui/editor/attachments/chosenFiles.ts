/** Keeps chosen files until the text of their note shows them. */
import { toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import type { CommonEditorResource } from '../../../pages/editor/protocol';
import { mediaElement } from '../../../qdml';
import { forgetTaken } from '../../app/shell/takenPictures';
import { host } from '../../base/host';
import {
  type AddedFile,
  type AddedNote,
  type Addition,
  endAddition,
  keepAddition,
  newAdditionID,
} from '../../data/additions';
import type { NoteBeginning } from '../documents';
import type { NoteEditorManager } from '../session/NoteEditorManager';
import type { EditorSession } from '../session/session';
import { copyPicked } from './copies';
import { OTHER_MIME } from './mimeTypes';
import { kindData, type ResourceUploadInfo, recordLimit } from './NoteEditorResourceManager';
import { tellOfRefused } from './refusedFiles';

const logger = createLogger('editor');

/** Copies a file, since those of a picker only last as long as the app. If that fails, the file is refused later. */
async function keep(file: ResourceUploadInfo): Promise<ResourceUploadInfo> {
  if (!file.path.startsWith('content://')) return file;
  return { ...file, path: await copyPicked(file.path).catch(() => file.path) };
}
export const addedFile = (info: ResourceUploadInfo): AddedFile => ({
  path: info.path.replace('file://', ''),
  mime: info.mime,
  filename: info.filename,
  ...kindData(info),
});

export const addedNote = ({ session, owner: _, ...note }: NoteBeginning): AddedNote => ({
  ...note,
  noteSeed: session,
});

/**
 * Keeps the files until their note shows them. Call `forget` then, or after the user was told about refused files. Pass
 * these, and they stay for another try.
 */
export function remember(
  owner: number | undefined,
  place: string | Pick<EditorSession, 'noteID' | 'beginning' | 'make'>,
  chosen: readonly ResourceUploadInfo[],
) {
  const id = newAdditionID();
  /** Returns false if the disk is full. */
  const keepFor = (note: string | AddedNote, what: Omit<Addition, 'note'>): Promise<boolean> =>
    keepAddition(id, { ...what, note }, owner).then(
      () => true,
      (error) => {
        logger.warn('The next start won’t know of what was chosen', toError(error));
        return false;
      },
    );
  const findNote = async (): Promise<string> => {
    if (typeof place === 'string') return place;
    // Store the files first: if the app ended in between, there would only be an empty note.
    if (!place.noteID) await keepFor(addedNote(place.beginning), { files: chosen.map(addedFile) });
    return place.make();
  };
  const note = findNote();
  const write = async (what: Omit<Addition, 'note'>) => keepFor(await note, what);
  // Copying a long film takes a while. If the app ends before that, the next start can at least say that it is missing.
  const isNoted = note.then(() => write({ files: chosen.map(addedFile) }));
  const keepAll = async () => {
    await isNoted;
    const files = [...chosen];
    for (const [i, file] of chosen.entries()) {
      files[i] = { ...(await keep(file)), isRemembered: true };
      if (files[i].path !== file.path) await write({ files: files.map(addedFile) });
    }
    return files;
  };
  const kept = keepAll();
  // Errors are handled where this is awaited. Without this line, they would count as a crash.
  kept.catch(() => {});
  const dropCopies = async (refused: readonly ResourceUploadInfo[]) => {
    // If the note couldn't be created, nothing was kept for it.
    const copies = (await kept.catch(() => [])).map(({ path }) => path);
    const { files } = host();
    const isDone = (path: string) =>
      path.startsWith(`${files.cacheDir}/`) && !refused.some((file) => file.path === path);
    for (const path of copies.filter(isDone)) await files.unlink(path).catch(() => {});
    await forgetTaken();
  };
  return {
    id,
    isNoted,
    kept,
    /**
     * All files except the refused ones are attachments now, and only lack their places in the text. The copies must be
     * deleted: if the app ended now, the camera would offer a picture that is already in its note.
     */
    async lackPlaces(attachments: readonly CommonEditorResource[], refused: readonly ResourceUploadInfo[]) {
      if (await write({ markup: elementsOf(attachments) })) void dropCopies(refused);
    },
    async forget(refused: readonly ResourceUploadInfo[] = []): Promise<void> {
      // If something still waits for its note, it needs the files.
      if (await endAddition(id).catch(() => true)) await dropCopies(refused);
    },
  };
}
export const elementsOf = (attachments: readonly CommonEditorResource[]): string =>
  attachments.flatMap(({ hash, mime = OTHER_MIME }) => (hash ? mediaElement({ hash, mime }) : [])).join('');

/** Adds the files to the end of a note that isn't open. Returns those that were refused. */
async function attachWithoutPage(
  manager: NoteEditorManager,
  noteID: string,
  chosen: readonly ResourceUploadInfo[],
): Promise<{ refused: readonly ResourceUploadInfo[]; hasReachedLimit: boolean }> {
  const choice = remember(manager.owner, noteID, chosen);
  const files = await choice.kept;
  const { refused, limit } = await manager.finishAddition(noteID, choice.id);
  const left = chosen.filter((_, i) => refused.some(({ path }) => path === addedFile(files[i]!).path));
  return { refused: left, hasReachedLimit: limit !== null && recordLimit(limit) };
}

/** Tells the user of files that the note has refused. */
export async function attachChosen(
  manager: NoteEditorManager,
  noteID: string,
  chosen: readonly ResourceUploadInfo[],
): Promise<void> {
  const tryAgain = (files: readonly ResourceUploadInfo[]) => () => void attachChosen(manager, noteID, files);
  try {
    const { refused, hasReachedLimit } = await attachWithoutPage(manager, noteID, chosen);
    if (!refused.length) return;
    if (hasReachedLimit) tellOfRefused(refused, 'filesRefusedFull');
    else tellOfRefused(refused, 'filesRefused', tryAgain(refused));
  } catch (error) {
    logger.error(`[${noteID}] lacks the files that were chosen for it`, error);
    tellOfRefused(chosen, 'filesRefused', tryAgain(chosen));
  }
}
