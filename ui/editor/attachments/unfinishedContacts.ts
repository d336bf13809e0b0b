/** Contacts that are being edited. If the app ends, the next start adds them to their notes. */
import { toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import type { CommonEditorResource, Contact } from '../../../pages/editor/protocol';
import { type Addition, latestAddition } from '../../data/additions';
import type { NoteBeginning } from '../documents';
import type { NoteEditorManager } from '../session/NoteEditorManager';
import { addedFile, addedNote } from './chosenFiles';
import { NoteEditorResourceManager, type ResourceUploadInfo } from './NoteEditorResourceManager';
import { tellOfRefused } from './refusedFiles';

const logger = createLogger('editor');

interface UnfinishedContact {
  /** The id of the note, or the values for creating it. */
  note: string | NoteBeginning;
  contact: Contact;
  /** The contact as the note's card shows it. Undefined for a new card. */
  before?: Contact | undefined;
  /** One that was chosen now. */
  photo?: ResourceUploadInfo | undefined;
}
const additionOf = ({ note, contact: card, before, photo }: UnfinishedContact): Addition => ({
  note: typeof note === 'string' ? note : addedNote(note),
  contact: { card, ...(before && { before }), ...(photo && { photo: 0 }) },
  ...(photo && { files: [addedFile(photo)] }),
});

export function keepContact(manager: NoteEditorManager) {
  const latest = latestAddition(manager.owner);
  return {
    keep: (unfinished: UnfinishedContact) => latest.keep(() => additionOf(unfinished)),
    forget: latest.forget,
    handOver: latest.handOver,
  };
}

/** Stores the photo of a contact whose card is in the note already. The copied file stays until the next start. */
export async function attachPhoto(
  noteID: string,
  photo: ResourceUploadInfo,
  show: (photo: CommonEditorResource) => Promise<void>,
): Promise<void> {
  try {
    const manager = new NoteEditorResourceManager({ noteID, listenToCache: false, reportsLimitErrors: true });
    const file = { ...photo, isRemembered: true };
    const { resources, refused, hasReachedLimit } = await manager.uploadResources([file], '');
    if (hasReachedLimit) return tellOfRefused(refused, 'filesRefusedFull');
    if (refused.length) throw new Error('It was refused');
    await show(resources[0]!);
  } catch (error) {
    logger.error('A contact lacks its photo:', toError(error));
    tellOfRefused([photo], 'filesRefused', () => void attachPhoto(noteID, photo, show));
  }
}
