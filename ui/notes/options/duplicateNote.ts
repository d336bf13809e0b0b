/*
 * Copies a note into the container that it already sits in and tells the user how that went.
 * duplicateNote fetches missing attachments, looks up the parent and the listed name, runs the
 * copy mutation, sets the reminder time if one was given, and shows a message that names the
 * original. A spinner covers all of it, and an error on the way ends in an alert and undefined
 * instead of a rejection.
 */
import { createLogger } from '../../../core/logger';
import { QDRS_NOTE_TITLE_LEN_MAX } from '../../../protocol/service/limits';
import {
  copyNoteMutation,
  gql,
  LimitErrorTypes,
  noteSetReminderMutation,
  reasonOf,
  recordClientEvent,
  recordLimitErrorEvents,
} from '../../data';
import { listedNameQuery } from '../../data/noteNames';
import { isQuotaLimitError } from '../../editor/session/failures';
import { I18NTable, translate } from '../../i18n';
import { hideSpinner, showAlert, showSpinner } from '../../kit';
import { fetchFiles, missingAttachments } from '../attachments';
import { tellOf } from './tellOf';

const logger = createLogger('ui');

const copySourceQuery = gql('query CopySource($id: String!) { Note(id: $id) { parent { id type } } }');

/** Shortens a long title, so that there is room for the words that mark the copy. */
function titleOfCopy(label: string): string {
  const titled = (NOTE_TITLE: string) =>
    translate(I18NTable.Actions, 'copiedNoteTitleFormat', { NOTE_TITLE });
  // Formatting an empty title measures the fixed words. With a limit of 255 and the seven
  // characters of “ - Copy”, 248 remain for the title. White space left at the cut goes as well.
  const room = QDRS_NOTE_TITLE_LEN_MAX - titled('').length;
  // Half an emoji would be left as a sign that says nothing.
  return titled(label.length > room ? label.slice(0, room).replace(/\s*[\ud800-\udbff]?$/, '') : label);
}

/** Makes a copy beside the note and answers its id, or nothing when that failed. */
export async function duplicateNote(
  noteID: string,
  { title, reminderTime }: { title?: string; reminderTime?: number | null } = {},
): Promise<string | undefined> {
  const start = Date.now();
  showSpinner();
  try {
    // Comes before the mutation, so that files which can still be fetched are there when the copy
    // is made.
    await fetchFiles(await missingAttachments(noteID));
    const parent = await copySourceQuery.execute({ id: noteID });
    const label = await listedNameQuery.execute({ id: noteID });
    const newTitle = titleOfCopy(label);
    const { result: copy, lacksFile } = await copyNoteMutation.execute({
      note: noteID,
      container: parent!.id,
      label: newTitle,
    });
    const kind = parent!.type === 'Notebook' ? 'Note duplicated:' : 'Note duplicated (space):';
    logger.info(kind, `[${noteID}]`, title, `[${copy}]`, newTitle);
    // A time of 0 passes this check, while null and undefined don't. The copy's id is needed, so
    // this can't run earlier.
    if (reminderTime != null) await noteSetReminderMutation.execute({ note: copy!, reminderTime });
    tellOf(label, (NOTE_TITLE) =>
      translate(I18NTable.NoteEditor, 'copyNoteConfirmationToastMessage', { NOTE_TITLE }),
    );
    if (lacksFile)
      showAlert(
        translate(I18NTable.NoteEditor, 'copyNoteWithoutFilesTitle'),
        translate(I18NTable.NoteEditor, 'copyNoteWithoutFilesMessage'),
      );
    const loadTime = Date.now() - start;
    recordClientEvent({ category: 'note', action: 'duplicate', label: 'note>overflow', loadTime });
    return copy!;
  } catch (error) {
    logger.error('Unable to duplicate note:', `[${noteID}]`, title, error);
    if (isQuotaLimitError(error as Error)) recordLimitErrorEvents(LimitErrorTypes.quota);
    showAlert(translate(I18NTable.NoteEditor, 'copyNoteFailed'), reasonOf(error));
    return undefined;
  } finally {
    // Runs after success and failure alike, so the spinner never outlasts the call.
    hideSpinner();
  }
}
