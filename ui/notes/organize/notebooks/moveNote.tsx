import { createLogger } from '../../../../core/logger';
import { noteLabelQuery, reasonOf } from '../../../data';
import { textsOf } from '../../../i18n';
import { hideSpinner, SimpleToastContent, showAlert, showSpinner, showToast } from '../../../kit';
import { fetchFiles, missingAttachments } from '../../attachments';
import { tellOf } from '../../options';
import { accountsOf, noteMoveMutation } from './documents';

const logger = createLogger('ui');
const text = textsOf('NoteEditor');

async function staysInAccount(noteID: string, { id, kind }: MoveTarget): Promise<boolean> {
  const accounts = await accountsOf.note.execute({ id: noteID });
  const there = await accountsOf[kind].execute({ id });
  return there?.some((account) => accounts?.includes(account)) ?? true;
}

/** Moving a note to another account makes a new one, for which its files must be on the device. */
async function fetchAttachments(noteID: string, target: MoveTarget, cancelled: AbortSignal): Promise<void> {
  let isWaiting = false;
  try {
    if (await staysInAccount(noteID, target)) return;
    const missing = await missingAttachments(noteID);
    if (!missing.length || cancelled.aborted) return;
    isWaiting = true;
    showSpinner();
    await Promise.race([fetchFiles(missing), new Promise((end) => cancelled.addEventListener('abort', end))]);
  } catch (error) {
    logger.error('Could not retrieve all attachments for move note:', `[${noteID}]`, '->', error);
  } finally {
    if (isWaiting) hideSpinner();
  }
}

const labelOf = (noteID: string) => noteLabelQuery.execute({ id: noteID }).catch(() => undefined);

function tellMoved({ label, isNew }: MoveTarget): void {
  const textWith = (CONTAINER_NAME: string) => text('moveNoteToast', { CONTAINER_NAME });
  if (!isNew) return tellOf(label, textWith);
  showToast({ position: 'bottom', data: <SimpleToastContent text={textWith(label.trim())} lines={2} /> });
}

export interface MoveTarget {
  id: string;
  label: string;
  kind: 'notebook' | 'space';
  /** The place was created on this screen. */
  isNew?: boolean;
}
interface Steps {
  /** Aborted when the user gives up the move, which is possible until the screen closes. */
  cancelled: AbortSignal;
  close(): void;
  /** Called when the note has got another id, in another account. */
  onNewID(id: string): Promise<void>;
}
/** Closes the screen on which the place was chosen before the move itself. */
export async function moveNote(
  noteID: string,
  target: MoveTarget,
  { cancelled, close, onNewID }: Steps,
): Promise<void> {
  await fetchAttachments(noteID, target, cancelled);
  if (cancelled.aborted) return;
  close();
  try {
    const { result, lacksFile } = await noteMoveMutation.execute({ noteID, containerID: target.id });
    logger.info(
      'Note moved:',
      `[${noteID}]:`,
      await labelOf(result ?? noteID),
      '-> to',
      target.id,
      target.label,
    );
    tellMoved(target);
    if (!result || result === noteID) return;
    await onNewID(result);
    // The original, which has all files, is in the trash.
    if (lacksFile) showAlert(text('moveNoteWithoutFilesTitle'), text('moveNoteWithoutFilesMessage'));
  } catch (error) {
    logger.error('Could not move note:', `[${noteID}]:`, await labelOf(noteID), '->', error);
    showAlert(text('moveNoteFailed'), reasonOf(error));
  }
}
