import { causesOf, ServiceError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { LimitErrorTypes, recordLimitErrorEvents } from '../../data/events';
import { I18NTable, textsOf, translate } from '../../i18n';
import { showAlert, whenNobodyWrites } from '../../kit';
import { limitOf } from './limitOf';

const logger = createLogger('editor');

const hasReached = (error: Error, errorType: string, limit: string): boolean =>
  causesOf(error).some(
    (cause) =>
      cause instanceof ServiceError && cause.errorType === errorType && limitOf(cause.errorKey) === limit,
  );
const isNoteSizeLimitError = (error: Error): boolean =>
  hasReached(error, 'LIMIT_REACHED', 'noteSizeMax') || hasReached(error, 'LIMIT_REACHED', 'Note.size');
/** The note or one of its files is too large. Others may still have room. */
export const isTooLarge = (error: Error): boolean =>
  isNoteSizeLimitError(error) || hasReached(error, 'LIMIT_REACHED', 'resourceSizeMax');
export const isQuotaLimitError = (error: Error): boolean =>
  hasReached(error, 'QUOTA_REACHED', 'Accounting.uploadLimit') ||
  hasReached(error, 'LIMIT_REACHED', 'userUploadedLimit');

/** The reason why a note can't be saved at the moment. */
export interface UnsavedNews {
  title: string;
  message: string;
  /** Whether the message can vanish as soon as the text is on the device. */
  endsWithSave: boolean;
}
type TakeNews = (noteID: string, news: UnsavedNews) => boolean;
const openNotes = new Set<TakeNews>();
/** Lets an open note show the message above its text. `take` returns whether the message is about that note. */
export function followUnsaved(take: TakeNews): () => void {
  openNotes.add(take);
  return () => void openNotes.delete(take);
}

/** Saving is repeated by the editor and at the next start. The user needn't hear of each failure. */
const LEAST_BETWEEN_NEWS_MS = 5 * 60_000;
const told = new Map<string, UnsavedNews & { time: number }>();
function tellOfUnsaved(noteID: string, news: UnsavedNews): void {
  const { title, message } = news;
  const last = told.get(noteID);
  const time = performance.now();
  if (last?.message === message && time - last.time < LEAST_BETWEEN_NEWS_MS) return;
  told.set(noteID, { ...news, time });
  if ([...openNotes].some((take) => take(noteID, news))) return;
  void whenNobodyWrites().then(() => showAlert(title, message));
}
/** Call it when the next failure should be reported again. Saving the note only ends some of the messages. */
export function forgetUnsaved(noteID: string, isSaved: boolean): void {
  if (!isSaved || told.get(noteID)?.endsWithSave) told.delete(noteID);
}

export function tellOfFullAccount(noteID: string): void {
  const text = textsOf('NoteEditor');
  const [title, message] = [text('saveFailureTitle'), text('saveFailureMessage')];
  tellOfUnsaved(noteID, { title, message, endsWithSave: false });
}
export function tellOfFullDevice(noteID: string): void {
  const text = textsOf('NoteEditor');
  const [title, message] = [text('saveFailureTitle'), text('saveFailureDeviceMessage')];
  tellOfUnsaved(noteID, { title, message, endsWithSave: true });
}
/** Tells the user that the text is kept on the device, and becomes a note later. */
export const tellOfUnmade = (sessionID: string): void =>
  tellOfUnsaved(sessionID, {
    title: translate(I18NTable.Errors, 'errorTitle_NoteCreationFailed'),
    message: translate(I18NTable.Errors, 'notesAreSafe'),
    endsWithSave: true,
  });

/** Asks whether to leave the note, although the last changes would be lost. */
export const askToLeaveUnsaved = (): Promise<boolean> =>
  new Promise((resolve) => {
    const text = textsOf('NoteEditor');
    const button = textsOf('Alert');
    showAlert(text('saveFailureTitle'), text('leaveUnsavedMessage'), [
      { text: button('alertCancelButtonTitle'), style: 'cancel', onPress: () => resolve(false) },
      { text: button('alertLeaveButtonTitle'), style: 'destructive', onPress: () => resolve(true) },
    ]);
  });

/** Returns whether the note or the account is full. If so, the user is told. */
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
