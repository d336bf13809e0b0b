import { toError } from '../../../core/errors';
import { createLogger, logAndDiscardError } from '../../../core/logger';
import type { CommonEditorResource, Contact, PageNotifications } from '../../../pages/editor/protocol';
import { attachChosen } from '../attachments/chosenFiles';
import { requestsOfImages, takeIn } from '../attachments/insertFiles';
import type { ResourceUploadInfo } from '../attachments/NoteEditorResourceManager';
import { tellOfRefused } from '../attachments/refusedFiles';
import { keepContact, putContact } from '../session/unfinishedContacts';
import type { Editor } from './Editor';

const logger = createLogger('editor');

/**
 * The page wants a contact, which is written on a screen over the note. A link may take the note away meanwhile, or another
 * page may have been loaded: what was written comes into the note all the same.
 */
export function showContactDialog(editor: Editor, info: PageNotifications['showContactDialog']): void {
  const { noteID } = editor.state;
  const answer = (contact?: Contact, photo?: CommonEditorResource) =>
    editor.page?.send('resolveContactDialog', info.correlationId, contact, photo);

  /** What the note says of the contact by now. */
  let written = info.contact;
  const { keep, forget } = keepContact(editor.manager);
  const put = async (contact: Contact, before: Contact | undefined) => {
    const { page, session, manager } = editor;
    const putWithoutPage = async () => putContact(manager, await editor.whenMade(), { contact, before });
    if (!page) return putWithoutPage();
    const isInPage = page.askUntilGone('resolveContactDialog', info.correlationId, contact);
    await isInPage.then(() => session?.save(), putWithoutPage);
  };
  const write = (contact: Contact) => {
    void logAndDiscardError(put(contact, written).then(forget), 'A contact isn’t in its note yet');
    written = contact;
  };
  let edited: Contact | undefined;
  const writeEdited = () => edited && write(edited);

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
    onEdit(contact) {
      edited = contact;
      const note = editor.state.noteID ?? editor.session?.beginning;
      const hasWords = Object.values(contact).some(({ length }) => length);
      if (!written && !hasWords) void forget();
      else if (note) keep({ note, contact, before: written });
    },
    onSubmit(contact, photo) {
      if (!close()) return;
      // The words don't wait for the photo, which takes its time.
      write(contact);
      const [file] = requestsOfImages(photo ? [photo] : []);
      if (file) void attachPhoto(editor, file, (picture) => answer(undefined, picture));
    },
    onCancel() {
      if (!close()) return;
      void forget();
      answer();
      editor.page?.send('setViewMode', false, true);
    },
  });
}

/** Takes in the photo of a contact. If a link led away from the note meanwhile, it comes to the note's end. */
async function attachPhoto(
  editor: Editor,
  photo: ResourceUploadInfo,
  show: (photo: CommonEditorResource) => void,
): Promise<void> {
  const { noteID } = editor.state;
  if (!editor.page && noteID) return attachChosen(editor.manager, noteID, editor.titleInPage, [photo]);
  const end = editor.files.beginUpload();
  try {
    const { resources, refused, hasReachedLimit } = await takeIn(editor, [photo]);
    if (refused.length) {
      if (!hasReachedLimit) throw new Error('It was refused');
    } else if (editor.page) show(resources[0]!);
    else await editor.manager.showFiles(await editor.whenMade(), resources);
  } catch (error) {
    logger.error('A contact lacks its photo:', toError(error));
    tellOfRefused([photo], 'filesRefused', () => void attachPhoto(editor, photo, show));
  } finally {
    end();
  }
}
