import { createLogger } from '../../../../core/logger';
import type { AppNavigation } from '../../../app/shell/AppNavigation';
import { noteLabelQuery } from '../../../data';
import { I18NTable, translate } from '../../../i18n';
import {
  hideSpinner,
  SimpleToastContent,
  showSpinner,
  showToast,
  VariableLengthToastContent,
  VariableLengthToastPlaceholder,
} from '../../../kit';
import { fetchFiles, missingAttachments } from '../../attachments';
import { noteMoveMutation } from './documents';

const logger = createLogger('ui');

/** In another account the note is made anew, out of the files that are on the device. */
async function fetchAttachments(noteID: string): Promise<void> {
  let isWaiting = false;
  try {
    const missing = await missingAttachments(noteID);
    if (!missing.length) return;
    isWaiting = true;
    showSpinner();
    await fetchFiles(missing);
  } catch (error) {
    logger.error('Could not retrieve all attachments for move note:', `[${noteID}]`, '->', error);
  } finally {
    if (isWaiting) hideSpinner();
  }
}

const labelOf = (noteID: string) => noteLabelQuery.execute({ id: noteID }).catch(() => undefined);

function tellMoved({ label, isNew }: MoveTarget): void {
  const textWith = (CONTAINER_NAME: string) =>
    translate(I18NTable.NoteEditor, 'moveNoteToast', { CONTAINER_NAME });
  showToast({
    position: 'bottom',
    data: isNew ? (
      <SimpleToastContent text={textWith(label.trim())} lines={2} />
    ) : (
      <VariableLengthToastContent
        toastTextWithPlaceholders={textWith(VariableLengthToastPlaceholder.PrimaryLabel)}
        entityLabelPrimary={label.trim()}
      />
    ),
  });
}

export interface MoveTarget {
  id: string;
  label: string;
  /** Made on the way. */
  isNew?: boolean;
}
/** Closes the screen on which the place was chosen before the move itself. */
export async function moveNote(
  noteID: string,
  target: MoveTarget,
  { close, showNoteEditor }: { close(): void } & Pick<AppNavigation, 'showNoteEditor'>,
): Promise<void> {
  await fetchAttachments(noteID);
  close();
  try {
    const { result } = await noteMoveMutation.execute({ noteID, containerID: target.id });
    logger.info(
      'Note moved:',
      `[${noteID}]:`,
      await labelOf(result ?? noteID),
      '-> to',
      target.id,
      target.label,
    );
    tellMoved(target);
    if (result && result !== noteID) await showNoteEditor(result, { replaceScreen: true });
  } catch (error) {
    logger.error('Could not move note:', `[${noteID}]:`, await labelOf(noteID), '->', error);
  }
}
