import { toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { forgetTaken } from '../../app/shell/takenPictures';
import {
  endAddition,
  isAdditionDone,
  isWaitedFor,
  refusedFilesQuery,
  takeInAdditionsMutation,
  unfinishedAdditions,
} from '../../data/additions';
import { observe } from '../../data/client';
import { host, whenNobodyWrites } from '../../kit';
import type { NoteEditorManager } from '../session/NoteEditorManager';
import { attachRecording } from './audio/attachOffEditor';
import { forgetRecording, RECORDER } from './audio/recordings';
import { attachChosen } from './chosenFiles';
import type { ResourceUploadInfo } from './NoteEditorResourceManager';
import { tellOfRefused } from './refusedFiles';

const logger = createLogger('editor');

/** Tells the user about files that couldn't be added to any note, if no screen was waiting for them. */
export function tellOfLeftFiles(manager: NoteEditorManager): () => void {
  const told = new Set<string>();
  let isOver = false;
  const stop = observe(refusedFilesQuery)(async (refusals) => {
    const news = refusals.filter(({ id }) => !told.has(id) && !isWaitedFor(id));
    if (!news.length) return;
    for (const { id } of news) told.add(id);
    await whenNobodyWrites();
    if (isOver) return;
    for (const { id, note, files, limit } of news) {
      const left = files as unknown as ResourceUploadInfo[];
      // Files of a picker are gone when the app has ended, unless they were copied in time.
      const kept = left.filter(({ path }) => !path.startsWith('content://'));
      if (limit) tellOfRefused(left, 'filesRefusedFull');
      else
        tellOfRefused(
          left,
          'filesRefused',
          kept.length ? () => void attachChosen(manager, note, kept) : undefined,
        );
      endAddition(id).catch((error) => logger.warn('The next start tells of the files again', error));
    }
  });
  return () => {
    isOver = true;
    stop();
  };
}

/** Completes the notes with everything that was still being added when the app ended. */
export async function takeInUnfinished(manager: NoteEditorManager): Promise<void> {
  // Do this first: it may include a recording, whose file is deleted once the note has it.
  await takeInAdditionsMutation.execute();
  await forgetTaken();
  const recordings = await host().audio.getUnfinished();
  if (!recordings.length) return;
  const known = new Map((await unfinishedAdditions(RECORDER)).map(({ id, addition }) => [id, addition]));
  for (const recording of recordings)
    try {
      const { identifier } = recording;
      const { note, title = '' } = known.get(identifier) ?? {};
      // The note may be gone by now. Then the data layer makes another one.
      if (typeof note === 'string') await attachRecording(manager, note, title, recording);
      else if (await isAdditionDone(identifier)) await forgetRecording(recording);
      // The note belongs to another account, and is completed when that is in use.
    } catch (error) {
      logger.error('A recording is still without its note', toError(error));
    }
}
