/*
 * Moves a note to the trash or deletes it for good, and confirms either with the same toast. Both
 * paths catch a failure themselves and log it with the note's ID, so the caller gets no rejection
 * and the user no toast. Deletion for good starts only from the destructive button of an alert.
 */
import { createLogger } from '../../core/logger';
import { noteDeleteMutation, noteExpungeMutation } from '../data/documents';
import { I18NTable, textsOf, translate } from '../i18n';
import { showAlert, showToast, VariableLengthToastContent, VariableLengthToastPlaceholder } from '../kit';

const logger = createLogger('ui');

function tellRemoved(title: string): void {
  // A blank title gives no toast, as the sentence would have no name to show; the removal itself
  // stands.
  if (!title.trim()) return;
  const text = translate(I18NTable.NoteEditor, 'deletedNoteConfirmationToastMessage', {
    NOTE_TITLE: VariableLengthToastPlaceholder.PrimaryLabel,
  });
  const data = (
    <VariableLengthToastContent toastTextWithPlaceholders={text} entityLabelPrimary={title.trim()} />
  );
  showToast({ data, position: 'bottom' });
}

export async function moveNoteToTrash(noteID: string, title: string): Promise<void> {
  try {
    await noteDeleteMutation.execute({ noteID });
    logger.info('Note moved to trash:', `[${noteID}]`);
    tellRemoved(title);
  } catch (error) {
    logger.error('Send to trash failed:', `[${noteID}]`, error);
  }
}

/** Asks first: nothing brings the note back. */
export function deleteNoteForever(noteID: string, title: string, onDeleted: () => void): void {
  const text = textsOf('NoteList');
  const remove = async () => {
    try {
      await noteExpungeMutation.execute({ noteID });
      logger.info('Note expunged:', `[${noteID}]`);
      // Reached only after the mutation has resolved, so a cancelled or failed deletion doesn't
      // call it.
      onDeleted();
      tellRemoved(title);
    } catch (error) {
      logger.error('Expunge failed:', `[${noteID}]`, error);
    }
  };
  showAlert(
    text('deleteFromTrashAlertTitle'),
    text('deleteFromTrashConfirmationDescription'),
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
