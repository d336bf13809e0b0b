/** Contacts in which somebody writes. What the app's end has left of them comes into their notes at the next start. */
import { uuid } from '../../../core/ids';
import { safeParse } from '../../../core/json';
import { createLogger } from '../../../core/logger';
import type { Contact } from '../../../pages/editor/protocol';
import { host } from '../../base/host';
import { latestFile } from '../../base/latestFile';
import type { NoteBeginning } from '../documents';
import { isNotFoundError } from './failures';
import type { NoteEditorManager } from './NoteEditorManager';

const logger = createLogger('editor');

interface UnfinishedContact {
  /** Its id, or what it is made with. */
  note: string | NoteBeginning;
  contact: Contact;
  /** What the note's card says; absent for a new one. */
  before?: Contact | undefined;
}
/** Those of this run: somebody is still writing. */
const begun = new Set<string>();
const folderOf = ({ owner }: NoteEditorManager) => `${host().files.documentsDir}/contacts/${owner}`;

export function keepContact(manager: NoteEditorManager) {
  const id = uuid();
  begun.add(id);
  const { keep, forget } = latestFile(`${folderOf(manager)}/${id}`);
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

export async function takeInContacts(manager: NoteEditorManager): Promise<void> {
  const { files } = host();
  const folder = folderOf(manager);
  for (const id of await files.list(folder).catch(() => [])) {
    if (begun.has(id)) continue;
    try {
      const unfinished = safeParse<UnfinishedContact>(await files.readText(`${folder}/${id}`));
      if (unfinished) {
        const { note } = unfinished;
        const noteID = typeof note === 'string' ? note : await manager.createNote(note);
        await putContact(manager, noteID, unfinished).catch((error) => {
          // Whoever has deleted a note for good doesn't want its contact.
          if (!isNotFoundError(error)) throw error;
        });
      }
      await files.unlink(`${folder}/${id}`);
    } catch (error) {
      logger.error('A contact is still without its note', error);
    }
  }
}
