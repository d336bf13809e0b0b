import { causesOf, ServiceError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { LimitErrorTypes, recordLimitErrorEvents } from '../../data/events';
import { textsOf } from '../../i18n';
import { showAlert } from '../../kit';
import { limitOf } from './limitOf';

const logger = createLogger('editor');

const hasReached = (error: Error, errorType: string, limit: string): boolean =>
  causesOf(error).some(
    (cause) =>
      cause instanceof ServiceError && cause.errorType === errorType && limitOf(cause.errorKey) === limit,
  );
const isNoteSizeLimitError = (error: Error): boolean =>
  hasReached(error, 'LIMIT_REACHED', 'noteSizeMax') || hasReached(error, 'LIMIT_REACHED', 'Note.size');
export const isQuotaLimitError = (error: Error): boolean =>
  hasReached(error, 'QUOTA_REACHED', 'Accounting.uploadLimit') ||
  hasReached(error, 'LIMIT_REACHED', 'userUploadedLimit');

/** The save is tried again and again, by the editor and at the next start; the user needn't hear of each. */
const LEAST_BETWEEN_ALERTS_MS = 5 * 60_000;
const told = new Map<string, number>();
function tellOfUnsaved(noteID: string, why: 'saveFailureMessage' | 'saveFailureDeviceMessage'): void {
  const now = performance.now();
  const news = `${why} ${noteID}`;
  if (now - (told.get(news) ?? Number.NEGATIVE_INFINITY) < LEAST_BETWEEN_ALERTS_MS) return;
  told.set(news, now);
  const text = textsOf('NoteEditor');
  showAlert(text('saveFailureTitle'), text(why));
}
export const tellOfFullAccount = (noteID: string): void => tellOfUnsaved(noteID, 'saveFailureMessage');
export const tellOfFullDevice = (noteID: string): void => tellOfUnsaved(noteID, 'saveFailureDeviceMessage');

/** Asks whether to leave although what was written last would be lost. */
export const askToLeaveUnsaved = (): Promise<boolean> =>
  new Promise((resolve) => {
    const text = textsOf('NoteEditor');
    const button = textsOf('Alert');
    showAlert(text('saveFailureTitle'), text('leaveUnsavedMessage'), [
      { text: button('alertCancelButtonTitle'), style: 'cancel', onPress: () => resolve(false) },
      { text: button('alertLeaveButtonTitle'), style: 'destructive', onPress: () => resolve(true) },
    ]);
  });

/** True when the note or the account is full, which is then told. */
export function answerLimitError(error: Error, noteID: string): boolean {
  const kind = isNoteSizeLimitError(error)
    ? LimitErrorTypes.noteSize
    : isQuotaLimitError(error)
      ? LimitErrorTypes.quota
      : undefined;
  if (!kind) return false;
  recordLimitErrorEvents(kind);
  const which = kind === LimitErrorTypes.noteSize ? 'Note size' : 'Monthly quota';
  logger.error(`${which} limit reached! [${noteID}]:`, error);
  tellOfFullAccount(noteID);
  return true;
}
