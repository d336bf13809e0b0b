import { logAndDiscardError } from '../../../core/logger';
import type { PickedImage } from '../../../host/types';
import type { CommonEditorResource, Contact, PageNotifications } from '../../../pages/editor/protocol';
import { requestsOfImages } from '../attachments/insertFiles';
import type { ResourceUploadInfo } from '../attachments/NoteEditorResourceManager';
import { attachPhoto, keepContact } from '../attachments/unfinishedContacts';
import type { Editor } from './Editor';

const requestOf = (photo?: PickedImage): ResourceUploadInfo | undefined =>
  requestsOfImages(photo ? [photo] : [])[0];

/**
 * The page wants a contact, which is written on a screen over the note. A link may take the note away meanwhile, or another
 * page may have been loaded: what was written comes into the note all the same.
 */
export function showContactDialog(editor: Editor, info: PageNotifications['showContactDialog']): void {
  const { noteID } = editor.state;
  const { keep, forget, putWithoutPage } = keepContact(editor.manager);
  /** What the note says of the contact by now. */
  let written = info.contact;
  let edited: Contact | undefined;
  /** Chosen on the screen, and not in the note yet. */
  let photo: ResourceUploadInfo | undefined;

  /** False when the page has gone, and the note has got it without one. */
  const put = async (noteID: string, contact?: Contact, taken?: CommonEditorResource): Promise<boolean> => {
    const { page, session } = editor;
    const isInPage = page?.askUntilGone('resolveContactDialog', info.correlationId, contact, taken);
    if (await isInPage?.then(() => true).catch(() => false)) {
      await session?.save();
      return true;
    }
    await putWithoutPage(noteID);
    return false;
  };
  const write = async (contact: Contact): Promise<void> => {
    const before = written;
    written = contact;
    const note = await (editor.session?.make() ?? editor.whenMade());
    // From now on the next start must not make the note again.
    void keep({ note, contact, before, photo });
    // The words don't wait for the photo, which takes its time. Writing on meanwhile isn't disturbed.
    if (!(await put(note, contact))) return;
    if (photo) {
      const end = editor.files.beginUpload();
      const show = async (taken: CommonEditorResource) => void (await put(note, undefined, taken));
      await attachPhoto(note, photo, show).finally(end);
    }
    await forget();
  };
  const isLacking = 'A contact isn’t in its note yet';
  const writeEdited = () => edited && void logAndDiscardError(write(edited), isLacking);

  let isOpen = true;
  /** False when the screen has answered before: it does so once more as it goes. */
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
