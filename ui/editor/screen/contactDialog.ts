import { logAndDiscardError } from '../../../core/logger';
import type { PickedImage } from '../../../host/types';
import type { CommonEditorResource, Contact, PageNotifications } from '../../../pages/editor/protocol';
import { keepAddition, newAdditionID } from '../../data/additions';
import { requestsOfImages } from '../attachments/insertFiles';
import type { ResourceUploadInfo } from '../attachments/NoteEditorResourceManager';
import { attachPhoto, keepContact } from '../attachments/unfinishedContacts';
import type { Editor } from './Editor';

const requestOf = (photo?: PickedImage): ResourceUploadInfo | undefined =>
  requestsOfImages(photo ? [photo] : [])[0];

/**
 * Opens a screen for editing a contact of the note. Even if a link closes the note meanwhile, or the page reloads, the
 * contact is added to the note.
 */
export function showContactDialog(editor: Editor, info: PageNotifications['showContactDialog']): void {
  const { noteID } = editor.state;
  const { manager, latestSession } = editor;
  const { keep, forget, handOver } = keepContact(manager);
  /** The contact as the note shows it now. */
  let written = info.contact;
  let edited: Contact | undefined;
  /** A photo that was chosen on the screen, and isn't in the note yet. */
  let photo: ResourceUploadInfo | undefined;

  const write = async (card: Contact): Promise<void> => {
    const before = written;
    written = card;
    const end = editor.files.beginUpload();
    try {
      const note = await (latestSession?.make() ?? editor.whenMade());
      const give = async (id: string, contact?: Contact, taken?: CommonEditorResource): Promise<void> => {
        if (latestSession)
          await latestSession.give(id, 'resolveContactDialog', info.correlationId, contact, taken);
        else await manager.finishAddition(note, id);
      };
      // Add the text without waiting for the photo, which takes longer. The user can go on writing.
      const photoToCome = photo && keepContact(manager);
      await photoToCome?.keep({ note, contact: card, before: card, photo });
      // The note exists now, so the next start must not create it again.
      await keep({ note, contact: card, before });
      const given = handOver((id) => give(id, card));
      if (photo && photoToCome) {
        await attachPhoto(note, photo, async (taken) => {
          const { hash = '', mime = '' } = taken;
          const id = newAdditionID();
          const contact = { card, before: card, photo: { hash, mime } };
          await keepAddition(id, { note, contact }, manager.owner);
          void logAndDiscardError(give(id, undefined, taken), 'A photo waits for its contact');
        });
        await photoToCome.forget();
      }
      end();
      await given;
    } finally {
      end();
    }
  };
  const isLacking = 'A contact isn’t in its note yet';
  const writeEdited = () => edited && void logAndDiscardError(write(edited), isLacking);

  let isOpen = true;
  /** Returns false if the screen has answered already. It does that once more when it closes. */
  const close = (): boolean => {
    if (!isOpen) return false;
    isOpen = false;
    editor.openForms.delete(writeEdited);
    editor.page?.send('setActiveContent', editor.state.canEdit);
    return true;
  };
  editor.openForms.add(writeEdited);
  editor.page?.send('setActiveContent', false);
  editor.navigation.navigate('ContactEditorScreenStack', {
    ...(noteID && { noteId: noteID }),
    info,
    onEdit(contact, chosen) {
      edited = contact;
      photo = requestOf(chosen);
      const note = editor.state.noteID ?? editor.session?.beginning;
      const hasWords = Object.values(contact).some(({ length }) => length);
      if (!written && !hasWords) void forget();
      else if (note) void keep({ note, contact, before: written, photo });
    },
    onSubmit(contact, chosen) {
      if (!close()) return;
      photo = requestOf(chosen);
      void logAndDiscardError(write(contact), isLacking);
    },
    onCancel() {
      if (!close()) return;
      void forget();
      editor.page?.send('resolveContactDialog', info.correlationId);
      editor.page?.send('setViewMode', false, true);
    },
  });
}
