/*
 * Carries out what a new note should begin with besides its first text: an attachment, a template,
 * a task or a reminder. The steps leave by one of two ways. take() runs them in an editor whose
 * page shows its text; takeWithoutPage() hands HTML and files to a caller that has no page, and
 * that caller then calls remind() with the note's id. Both set isTaken, which turns isNeeded off,
 * and both take down the spinner that showWaiting() may have put up.
 */
import { toError } from '../../../../core/errors';
import { createLogger } from '../../../../core/logger';
import type { PickedDocument } from '../../../../host/types';
import type { NewNoteParams } from '../../../app/shell/AppNavigation';
import { NoteCreationAttachmentType } from '../../../app/shell/NewNoteNavigation';
import { NoteEventEntryPoint } from '../../../data';
import { keepAddition, newAdditionID } from '../../../data/additions';
import { noteSetReminderMutation, noteSetReminderOrderMutation } from '../../../data/documents';
import { hideSpinner, showSpinner } from '../../../kit';
import {
  checkNotificationsPermission,
  type PresentAsModal,
} from '../../../services/permissions/notificationsPermission';
import {
  type AddedImage,
  insertChosen,
  requestsOfFiles,
  requestsOfImages,
} from '../../attachments/insertFiles';
import type { ResourceUploadInfo } from '../../attachments/NoteEditorResourceManager';
import { tellFailedInsertion } from '../../attachments/refusedFiles';
import { handleInsertPanelEvent } from '../../bars/insert/insertActions';
import { InsertPanelItemKind } from '../../panels/InsertPanel';
import type { EditorSession } from '../../session/session';
import { applyTemplate, findTemplate, tellFailedTemplate } from '../../templates/noteTemplates';
import { editorPaste } from '../clipboard/clipboard';
import type { Editor } from '../Editor';
import { wordsOf } from './makeWithoutPage';

const logger = createLogger('editor');

/** A new note that begins with one of these does what the insert panel does. */
const panelItems: Partial<Record<NoteCreationAttachmentType, InsertPanelItemKind>> = {
  NewAudioRecording: InsertPanelItemKind.AudioRecording,
  NewCameraAttachment: InsertPanelItemKind.Camera,
  NewPhotoAttachment: InsertPanelItemKind.Image,
  // Browsers can't tell which photo is the newest.
  NewLastPhotoAttachment: InsertPanelItemKind.Image,
};

/** What a new note should begin with, besides its first text. */
export class NewNoteSteps {
  private readonly params: NewNoteParams;
  private readonly present: PresentAsModal;
  /**
   * True while this object has a spinner up, so that each showSpinner() is matched by one
   * hideSpinner().
   */
  private isWaiting = false;
  private isTaken = false;
  /** HTML text that no page has got yet. */
  private html = '';

  constructor(params: NewNoteParams, present: PresentAsModal) {
    this.params = params;
    this.present = present;
    const { attachment } = params.initialAttachment ?? {};
    // A string is HTML to insert. Lists of images or documents stay in params, where `files` reads
    // them.
    if (typeof attachment === 'string') this.html = attachment;
  }
  /**
   * False once the steps are taken, and for a note with no attachment, reminder, task or template,
   * so such a note shows no spinner.
   */
  private get isNeeded(): boolean {
    const { initialAttachment, initialReminder, taskNote, templateGuid } = this.params;
    return !this.isTaken && !!(initialAttachment || initialReminder || taskNote || templateGuid);
  }

  /** Shows that something is being prepared, until the page is ready or the user leaves. */
  showWaiting(): void {
    if (!this.isNeeded || this.isWaiting) return;
    this.isWaiting = true;
    showSpinner();
  }
  private endWaiting(): void {
    if (this.isWaiting) hideSpinner();
    this.isWaiting = false;
  }

  /** Call it whenever the page shows its text. Only the first call does something. */
  take(editor: Editor): void {
    // Comes before the checks, so the spinner goes away even if there is nothing to take.
    this.endWaiting();
    const { page, session } = editor;
    // Without a page or session it returns before isTaken is set, so a later call can still do the
    // steps.
    if (!this.isNeeded || !page || !session) return;
    this.isTaken = true;
    // Not awaited: the template, task and reminder below start meanwhile, and a failed insertion
    // doesn't stop them.
    this.attach(editor, session).catch(tellFailedInsertion);
    const { templateGuid } = this.params;
    if (templateGuid)
      findTemplate(templateGuid)
        .then((template) => applyTemplate(editor, template))
        .catch(tellFailedTemplate);
    if (this.params.taskNote) page.send('insertTask', NoteEventEntryPoint.ToolBar);
    if (this.params.initialReminder)
      session.make().then(
        (noteID) => this.remind(noteID),
        // If this fails, the editor reports it with its next save.
        () => {},
      );
  }
  /**
   * The first match wins: a panel action, the clipboard, HTML, then files. A list of type Image,
   * for example, has no panel item and leaves `html` empty, so it ends at insertChosen().
   */
  private async attach(editor: Editor, session: EditorSession): Promise<void> {
    const { attachmentType } = this.params.initialAttachment ?? {};
    if (!attachmentType) return;
    const kind = panelItems[attachmentType];
    if (kind) handleInsertPanelEvent(editor, { kind, isFromPanel: false });
    else if (attachmentType === NoteCreationAttachmentType.NewClipboardAttachment) await editorPaste(editor);
    else if (this.html) await this.insertHtml(editor, session);
    else await insertChosen(editor, this.files);
  }
  private async insertHtml({ manager }: Editor, session: EditorSession): Promise<void> {
    const { html } = this;
    // Emptied before the first await, so that takeWithoutPage() can't hand out the same HTML while
    // this insertion is under way.
    this.html = '';
    const addition = newAdditionID();
    // The addition is kept before the page gets it, as text and links only. The page then receives
    // the full HTML under the same id.
    await keepAddition(addition, { note: await session.make(), markup: wordsOf(html) }, manager.owner);
    await session.give(addition, 'insertHtml', html);
  }
  /**
   * The casts rely on attachmentType telling what the list holds. Other types give no files.
   */
  private get files(): ResourceUploadInfo[] {
    const { attachment, attachmentType } = this.params.initialAttachment ?? {};
    if (attachmentType === NoteCreationAttachmentType.Image)
      return requestsOfImages(attachment as readonly AddedImage[]);
    if (attachmentType === NoteCreationAttachmentType.Attachment)
      return requestsOfFiles(attachment as readonly PickedDocument[]);
    return [];
  }

  /** Returns the contents for a note whose page was never loaded. Actions, such as starting a recording, aren't included. */
  takeWithoutPage(): { html: string; files: ResourceUploadInfo[]; hasReminder: boolean } {
    this.endWaiting();
    // isNeeded must be read before isTaken is set, because it is false from then on.
    const { html, isNeeded } = this;
    this.html = '';
    this.isTaken = true;
    const hasReminder = isNeeded && this.params.initialReminder !== undefined;
    return { html, files: isNeeded ? this.files : [], hasReminder };
  }
  /**
   * Expects the id of a note that exists. An order without a time is stored, but then it returns
   * without checking the permission for notifications. If storing fails, that is logged and the
   * permission isn't checked either.
   */
  async remind(note: string): Promise<void> {
    const { reminderTime, reminderOrder } = this.params.initialReminder ?? {};
    const place = [`[${note}]:`, this.params.label] as const;
    try {
      if (reminderOrder) {
        await noteSetReminderOrderMutation.execute({ note, reminderOrder });
        logger.info('Reminder order set on new note:', reminderOrder, ...place);
      }
      if (!reminderTime) return;
      await noteSetReminderMutation.execute({ note, reminderTime });
      logger.info('Reminder set on new note:', reminderTime, ...place);
    } catch (error) {
      logger.warn('Failed to set initial reminder:', toError(error));
      return;
    }
    await checkNotificationsPermission(this.present);
  }
}
