/** Contacts in which somebody writes. What the app's end has left of them comes into their notes at the next start. */
import type { Contact } from '../../../pages/editor/protocol';
import { host } from '../../base/host';
import { latestFile } from '../../base/latestFile';
import { newRecordID, takeInLeftovers } from '../../base/leftovers';
import type { NoteBeginning } from '../documents';
import { isNotFoundError } from './failures';
import type { NoteEditorManager } from './NoteEditorManager';

interface UnfinishedContact {
  /** Its id, or what it is made with. */
  note: string | NoteBeginning;
  contact: Contact;
  /** What the note's card says; absent for a new one. */
  before?: Contact | undefined;
}
const folderOf = ({ owner }: NoteEditorManager) => `${host().files.documentsDir}/contacts/${owner}`;

export function keepContact(manager: NoteEditorManager) {
  const { keep, forget } = latestFile(`${folderOf(manager)}/${newRecordID()}`);
  return { keep: (unfinished: UnfinishedContact) => keep(() => JSON.stringify(unfinished)), forget };
}

/** For a note that no page shows. */
export async function putContact(
  manager: NoteEditorManager,
  noteID: string,
  { contact, before }: Omit<UnfinishedContact, 'note'>,
): Promise<void> {
  const { changeContact } = await import('../../../pages/editor/protocol/contactCard');
  await manager.changeText(noteID, (qdml) => changeContact(qdml, contact, before));
}

export const takeInContacts = (manager: NoteEditorManager): Promise<void> =>
  takeInLeftovers<UnfinishedContact>(folderOf(manager), async ({ note, ...unfinished }) => {
    const noteID = typeof note === 'string' ? note : await manager.createNote(note);
    await putContact(manager, noteID, unfinished).catch((error) => {
      // Whoever has deleted a note for good doesn't want its contact.
      if (!isNotFoundError(error)) throw error;
    });
    return true;
  });
