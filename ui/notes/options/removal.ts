/*
 * Moves notes to the trash, restores them and deletes them for good, with a log entry and a toast
 * for each success. Failures are only logged here: the first two actions report them as false,
 * while deletion for good runs after an alert and reports through callbacks. Both ways of removing
 * a note read its title first, because the toast names it.
 */
import { createLogger } from '../../../core/logger';
import { gql, noteDeleteMutation, noteExpungeMutation } from '../../data';
import { listedNameQuery } from '../../data/noteNames';
import { I18NTable, textsOf, translate } from '../../i18n';
import { showAlert, showToast } from '../../kit';
import { checkDefaultTaskNoteBeforeDelete } from '../../tasks/operations/deletion';
import { tellOf } from './tellOf';

export const noteRestoreMutation = gql(
  'mutation RestoreNote($note: String!) { noteRestore(note: $note) { success } }',
);

const logger = createLogger('ui');
const text = textsOf('NoteEditor');

/**
 * A note with a blank title gets no toast, since the message would have no name to show.
 */
function tellRemoved(label: string): void {
  if (label.trim())
    tellOf(label, (NOTE_TITLE) => text('deletedNoteConfirmationToastMessage', { NOTE_TITLE }));
}

/** False when it failed, or when the user keeps the note that collects new tasks. */
export async function moveNoteToTrash(noteID: string): Promise<boolean> {
  // The check returns a function, which is called at once and runs the callback only if the
  // removal may go ahead. The result therefore comes out through this variable, which stays false
  // when the callback is not run.
  let isMoved = false;
  await checkDefaultTaskNoteBeforeDelete(noteID, async () => {
    isMoved = await move(noteID);
  })();
  return isMoved;
}
async function move(noteID: string): Promise<boolean> {
  try {
    // Shares the `try` with the deletion, so a failed title lookup stops the move and the note
    // stays where it is.
    const label = await listedNameQuery.execute({ id: noteID });
    await noteDeleteMutation.execute({ noteID });
    logger.info('Note moved to trash (overflow):', `[${noteID}]`, label);
    tellRemoved(label);
    return true;
  } catch (error) {
    logger.error('Send to trash or finding label failed:', `[${noteID}]`, error);
    return false;
  }
}

/**
 * Unlike the removals, this looks up no title, as its toast does not name the note.
 */
export async function restoreNoteFromTrash(noteID: string): Promise<boolean> {
  try {
    await noteRestoreMutation.execute({ note: noteID });
    logger.info('Note restored from trash:', `[${noteID}]`);
    showToast({ data: text('noteEditorRestoreNoteToastMsg'), position: 'bottom' });
    return true;
  } catch (error) {
    logger.error('Failed to restore note:', `[${noteID}]`, error);
    return false;
  }
}

interface Deletion {
  /** Called before the user is told. */
  onDeleted?: () => void;
  /** Also called after a failure. */
  onEnd?: () => void;
}
/** Asks first: nothing brings the note back. */
export function deleteNoteForever(noteID: string, { onDeleted, onEnd }: Deletion = {}): void {
  const remove = async () => {
    try {
      const label = await listedNameQuery.execute({ id: noteID });
      await noteExpungeMutation.execute({ noteID });
      logger.info('Note expunged:', `[${noteID}]`, label);
      // Comes before the toast and only after a successful deletion.
      onDeleted?.();
      tellRemoved(label);
    } catch (error) {
      logger.error('Expunge or finding label failed:', `[${noteID}]`, error);
    }
    // Stands behind the `catch` so that it runs after success and failure alike. It is not called
    // when the user cancels, because then `remove` never starts.
    onEnd?.();
  };
  showAlert(
    translate(I18NTable.NoteList, 'deleteFromTrashAlertTitle'),
    translate(I18NTable.NoteList, 'deleteFromTrashConfirmationDescription'),
    [
      { text: translate(I18NTable.Alert, 'alertCancelButtonTitle'), style: 'cancel' },
      {
        text: translate(I18NTable.Alert, 'alertDeleteButtonTitle'),
        style: 'destructive',
        onPress: () => void remove(),
      },
    ],
    { cancelable: false },
  );
}
