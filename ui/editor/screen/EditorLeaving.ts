import { toError } from '../../../core/errors';
import { createLogger, logAndDiscardError } from '../../../core/logger';
import { noteDeleteMutation } from '../../data/documents';
import { manuallyAttachCurrentAudioRecordingToNote } from '../attachments/audio/attachOffEditor';
import { noteEditorDataQuery } from '../documents';
import type { EditorSession } from '../session/session';
import { requestsOfPasted } from './clipboard/clipboard';
import type { Editor } from './Editor';
import { bringEarlyText, insertEarly } from './earlyText';
import { makeWithoutPage } from './newNote/makeWithoutPage';
import { isEmpty } from './opening';

const logger = createLogger('editor');

/** Sees to it that nothing is lost when the user goes away from the note. */
export class EditorLeaving {
  private readonly editor: Editor;
  private keeping: Promise<void> | undefined;

  constructor(editor: Editor) {
    this.editor = editor;
  }

  /** Before another note comes into this one's place, or the app ends: nothing is still on its way afterwards. */
  async finish(): Promise<void> {
    for (const putIn of this.editor.openForms) putIn();
    await this.editor.audio.waitForRecorderFinish();
    await this.save();
  }

  /** Ends the writing, and resolves when the data layer has every letter. */
  async save(): Promise<void> {
    // Nothing else keeps anybody here: what the page was given by then is in the text once `cleanup` is answered.
    await this.editor.files.waitForUploadToFinish();
    const { page, session } = this.editor;
    if (!session) return this.keepBeginning();
    if (!page || page.isClosed) return;
    insertEarly(this.editor);
    // With it, pictures may have come.
    await this.editor.files.waitForUploadToFinish();
    page.send('blur');
    try {
      // The last letters may still be held back; they come before the answer.
      await page.ask('cleanup');
      await session.save();
    } catch (error) {
      logger.error(`[${session.noteID}] was left without an answer`, error as Error);
    }
  }

  /** The editor isn't shown any more. */
  end(): void {
    const { editor } = this;
    // A page that is being loaded anew has none of its own yet.
    const { latestSession } = editor;
    const recording = editor.audio.handOver();
    if (recording) this.finishRecordingWithoutPage(recording);
    editor.leavePage();
    void this.keepBeginning(latestSession);
    if (editor.hasGoneBack && !recording) void logAndDiscardError(this.dropBlank(), 'An empty note stays');
  }

  /** The user leaves a new note, which its page may not have begun yet. */
  private keepBeginning(session?: EditorSession): Promise<void> {
    const { isNew, opening, state } = this.editor;
    if (!isNew) return Promise.resolve();
    if (session) return this.keepGiven(session);
    if (opening.hasBegun || state.noteID) return Promise.resolve();
    // `finish` and `end` follow each other closely: the note is made once.
    this.keeping ??= this.keepGiven().finally(() => {
      this.keeping = undefined;
    });
    return this.keeping;
  }
  private async keepGiven(session?: EditorSession): Promise<void> {
    const { editor } = this;
    const { manager, beginning: newNote, opening } = editor;
    const steps = editor.options.newNoteSteps;
    if (!session) opening.cancel();
    try {
      const make = session && (() => session.make());
      const early = editor.takeTyped?.();
      const earlyFiles = early?.files.length ? await requestsOfPasted(editor, early.files) : [];
      const bringText = early?.letters ? (id: string) => bringEarlyText(editor, id, early) : undefined;
      const { firstSession } = editor;
      const left = { manager, newNote, steps, session: firstSession, bringText, earlyFiles, make };
      const noteID = await makeWithoutPage(left);
      if (noteID && !session) editor.created(noteID);
    } catch (error) {
      editor.fail(toError(error), undefined);
    }
    // The user has stayed after all, and finds the note, or a new one.
    if (!session && editor.isShown) void opening.open();
  }

  /** A new note from which everything was taken back, such as a template, isn't one. */
  private async dropBlank(): Promise<void> {
    const { isNew, beginning, state, ending } = this.editor;
    const { noteID, isNoteEmpty } = state;
    if (!isNew || !noteID || !isNoteEmpty) return;
    await ending;
    const { isUntitled, content, tags, attachments, Attributes } = await noteEditorDataQuery.execute({
      id: noteID,
    });
    const isBlank = isUntitled && content.content !== null && isEmpty(content.content);
    const isTagged = tags.length > (beginning.tags?.length ?? 0);
    const hasReminder = Attributes.Reminder?.reminderOrder != null;
    if (isBlank && !isTagged && !attachments.length && !hasReminder)
      await noteDeleteMutation.execute({ noteID });
  }

  private finishRecordingWithoutPage(recording: string): void {
    const { latestSession, titleInPage, manager, state } = this.editor;
    const attach = async () => {
      // A note that isn't made yet is made for it.
      const noteID = state.noteID ?? (await latestSession?.make());
      if (noteID) await manuallyAttachCurrentAudioRecordingToNote(recording, manager, noteID, titleInPage);
    };
    attach().catch((error) => logger.error('There is no note for the recording', error));
  }
}
