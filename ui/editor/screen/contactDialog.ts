import { logAndDiscardError } from '../../../core/logger';
import type { PickedImage } from '../../../host/types';
import type { Contact, PageNotifications } from '../../../pages/editor/protocol';
import { requestsOfImages } from '../attachments/insertFiles';
import type { ResourceUploadInfo } from '../attachments/NoteEditorResourceManager';
import { attachPhoto, type ContactChange, keepContact, putContact } from '../attachments/unfinishedContacts';
import type { Editor } from './Editor';

const requestOf = (photo?: PickedImage): ResourceUploadInfo | undefined =>
  requestsOfImages(photo ? [photo] : [])[0];

/**
 * The page wants a contact, which is written on a screen over the note. A link may take the note away meanwhile, or another
 * page may have been loaded: what was written comes into the note all the same.
 */
export function showContactDialog(editor: Editor, info: PageNotifications['showContactDialog']): void {
  const { noteID } = editor.state;
  const { keep, forget } = keepContact(editor.manager);
  /** What the note says of the contact by now. */
  let written = info.contact;
  let edited: Contact | undefined;
  /** Chosen on the screen, and not in the note yet. */
  let photo: ResourceUploadInfo | undefined;

  const put = async (change: ContactChange) => {
    const { page, session, manager } = editor;
    const putWithoutPage = async () => putContact(manager, await editor.whenMade(), change);
    if (!page) return putWithoutPage();
    // Whoever writes on while a photo is taken in isn't disturbed.
    const contact = change.photo ? undefined : change.contact;
    const isInPage = page.askUntilGone('resolveContactDialog', info.correlationId, contact, change.photo);
    await isInPage.then(() => session?.save(), putWithoutPage);
  };
  const write = async (contact: Contact) => {
    const before = written;
    written = contact;
    const note = await (editor.session?.make() ?? editor.whenMade());
    // From now on the next start must not make the note again.
    void keep({ note, contact, before, photo });
    await put({ contact, before });
    if (!photo) await forget();
  };
  const submit = async (contact: Contact) => {
    // The words don't wait for the photo, which takes its time.
    await write(contact);
    if (!photo) return;
    const end = editor.files.beginUpload();
    await attachPhoto(await editor.whenMade(), photo, (taken) => put({ contact, photo: taken })).finally(end);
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
      void logAndDiscardError(submit(contact), isLacking);
    },
    onCancel() {
      if (!close()) return;
      void forget();
      editor.page?.send('resolveContactDialog', info.correlationId);
      editor.page?.send('setViewMode', false, true);
    },
  });
}
