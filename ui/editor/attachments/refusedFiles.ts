import { StorageError, toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { I18NTable, textsOf, translate } from '../../i18n';
import { showAlert } from '../../kit';
import type { ResourceUploadInfo } from './NoteEditorResourceManager';

const logger = createLogger('editor');
const text = textsOf('NoteEditor');

/** Tells the user which files aren't in the note, or wait for room at the service. */
export function tellOfRefused(
  files: readonly Pick<ResourceUploadInfo, 'filename'>[],
  reason: 'filesRefused' | 'filesRefusedFull' | 'filesWaiting' = 'filesRefused',
  tryAgain?: () => void,
): void {
  const COUNT = files.length;
  // Set apart, or the parts of a name would change places in Arabic.
  const NAMES = files
    .map(({ filename }) => translate(I18NTable.Utils, 'quoted', { WORDS: `\u2068${filename}\u2069` }))
    .join(', ');
  showAlert(text('filesRefusedTitle', { COUNT }), text(reason, { COUNT, NAMES }), [
    { text: text('filesRefusedOK'), ...(tryAgain && { style: 'cancel' }) },
    ...(tryAgain ? [{ text: text('filesRefusedTryAgain'), onPress: tryAgain }] : []),
  ]);
}

/** The device gave no file. */
export function tellFailedInsertion(failure: unknown): void {
  logger.error('Error picking attachment:', toError(failure));
  if (failure instanceof StorageError)
    showAlert(
      translate(I18NTable.NotebookSettings, 'storageFullTitle'),
      translate(I18NTable.Errors, 'deviceFullForFile'),
    );
  else
    showAlert(translate(I18NTable.Errors, 'errorTitle_AttachmentRetrievalFailed'), toError(failure).message);
}
