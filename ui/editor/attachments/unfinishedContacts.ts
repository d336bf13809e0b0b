/** Contacts in which somebody writes. What the app's end has left of them comes into their notes at the next start. */
import { toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import type { CommonEditorResource, Contact } from '../../../pages/editor/protocol';
import { host } from '../../base/host';
import { latestFile } from '../../base/latestFile';
import { newRecordID, takeInLeftovers } from '../../base/leftovers';
import type { NoteBeginning } from '../documents';
import { isNotFoundError } from '../session/failures';
import type { NoteEditorManager } from '../session/NoteEditorManager';
import { NoteEditorResourceManager, type ResourceUploadInfo } from './NoteEditorResourceManager';
import { tellOfRefused } from './refusedFiles';

const logger = createLogger('editor');

interface UnfinishedContact {
  /** Its id, or what it is made with. */
  note: string | NoteBeginning;
  contact: Contact;
  /** What the note's card says; absent for a new one. */
  before?: Contact | undefined;
  /** One that was chosen now. */
  photo?: ResourceUploadInfo | undefined;
}
const folderOf = ({ owner }: NoteEditorManager) => `${host().files.documentsDir}/contacts/${owner}`;

export function keepContact(manager: NoteEditorManager) {
  const { keep, forget } = latestFile(`${folderOf(manager)}/${newRecordID()}`);
  return { keep: (unfinished: UnfinishedContact) => keep(() => JSON.stringify(unfinished)), forget };
}

/** What a card is to say and show. */
export interface ContactChange {
  contact: Contact;
  before?: Contact | undefined;
  photo?: CommonEditorResource | undefined;
}
/** For a note that no page shows. */
export async function putContact(
  manager: NoteEditorManager,
  noteID: string,
  { contact, before, photo }: ContactChange,
): Promise<void> {
  const { changeContact } = await import('../../../pages/editor/protocol/contactCard');
  await manager.changeText(noteID, (qdml) => changeContact(qdml, contact, before, photo));
}

/** Takes in the photo of a contact whose words are in the note. Its file stays until the next start. */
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

export const takeInContacts = (manager: NoteEditorManager): Promise<void> =>
  takeInLeftovers<UnfinishedContact>(folderOf(manager), async ({ note, contact, before, photo }) => {
    const noteID = typeof note === 'string' ? note : await manager.createNote(note);
    try {
      await putContact(manager, noteID, { contact, before });
    } catch (error) {
      // Whoever has deleted a note for good doesn't want its contact.
      if (isNotFoundError(toError(error))) return true;
      throw error;
    }
    if (photo)
      await attachPhoto(noteID, photo, (taken) => putContact(manager, noteID, { contact, photo: taken }));
    return true;
  });
