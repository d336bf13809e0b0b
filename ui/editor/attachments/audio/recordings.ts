import { toError } from '../../../../core/errors';
import { createLogger } from '../../../../core/logger';
import type { AudioEvents } from '../../../../host/types';
import { endAddition, keepAddition } from '../../../data/additions';
import { textsOf } from '../../../i18n';
import { host, showToast } from '../../../kit';
import type { ResourceUploadInfo } from '../NoteEditorResourceManager';

const logger = createLogger('editor');
const text = textsOf('NoteEditor');

export type Recording = AudioEvents['AudioManagerRecorderEventDidStop'];
export const requestOf = ({ path, mime, filename }: Recording, reference: string): ResourceUploadInfo => ({
  path,
  mime,
  filename,
  reference,
  isInk: false,
});

/** The parts of the recording are on the disk. An addition with the same identifier knows the note. */
export const RECORDER = 'recorder';
export const rememberNote = (identifier: string, note: string, owner: number | undefined): Promise<unknown> =>
  keepAddition(identifier, { note, maker: RECORDER }, owner).catch((error) =>
    logger.warn('Nobody will know where the recording belongs', error),
  );

/** Deletes a recording once it was copied elsewhere. */
export async function forgetRecording({ identifier, path }: Recording): Promise<void> {
  try {
    await endAddition(identifier);
    await host().audio.forget(path);
  } catch (error) {
    logger.warn('A recording is kept twice', toError(error));
  }
}

/**
 * Nobody can repeat what was said. So if there is no room in the note, the recording is saved among the user's own files.
 */
export async function rescue(recording: Recording): Promise<void> {
  const { path, filename, mime } = recording;
  try {
    if (!(await host().resourceCache.saveResourceToLocalStorage(path, filename, mime))) return;
    showToast({ data: text('noteEditorAttachmentSavedAndroid'), position: 'bottom' });
    await forgetRecording(recording);
  } catch (error) {
    logger.error('The recording waits for the next start', toError(error));
  }
}
