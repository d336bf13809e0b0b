/** What becomes of a recording's file, and where the next start finds its note should the app end before that. */
import { toError } from '../../../../core/errors';
import { createLogger } from '../../../../core/logger';
import type { AudioEvents } from '../../../../host/types';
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

/** A file, for what else the device keeps may come to the disk too late. */
const placeOf = (identifier: string) => `${host().files.documentsDir}/notesOfRecordings/${identifier}`;
export const rememberNote = (identifier: string, noteID: string): Promise<void> =>
  host()
    .files.write(placeOf(identifier), noteID)
    .catch((error) => logger.warn('Nobody will know where the recording belongs', error));
export const noteOf = ({ identifier }: Recording): Promise<string | null> =>
  host()
    .files.readText(placeOf(identifier))
    .catch(() => null);

/** Something else has a copy of its own. */
export async function forgetRecording({ identifier, path }: Recording): Promise<void> {
  try {
    await host().audio.forget(path);
    await host().files.unlink(placeOf(identifier));
  } catch (error) {
    logger.warn('A recording is kept twice', toError(error));
  }
}

/** What was said can't be said again: a recording that the note has no room for goes among the person's own files. */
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
