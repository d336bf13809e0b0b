import { toError } from '../../../core/errors';
import { createLogger, logAndDiscardError } from '../../../core/logger';
import { noteDeleteMutation } from '../../data/documents';
import { manuallyAttachCurrentAudioRecordingToNote } from '../attachments/audio/attachOffEditor';
import { isNoteUsedQuery, noteEditorDataQuery } from '../documents';
import type { EditorSession } from '../session/session';
import { requestsOfPasted } from './clipboard/clipboard';
import type { Editor } from './Editor';
import { bringEarlyText, insertEarly } from './earlyText';
import { makeWithoutPage } from './newNote/makeWithoutPage';
import { isEmpty } from './opening';

const logger = createLogger('editor');

/** Makes sure that nothing is lost when the user leaves the note. */
export class EditorLeaving {
  private readonly editor: Editor;
  private keeping: Promise<void> | undefined;

  constructor(editor: Editor) {
    this.editor = editor;
  }

  /** Finishes everything. Call it before another note replaces this one, or before the app ends. */
  async finish(): Promise<void> {
    for (const putIn of this.editor.openForms) putIn();
    await this.editor.audio.waitForRecorderFinish();
    await this.save();
  }

  /** Ends the writing, and resolves when the data layer has every letter. */
  async save(): Promise<void> {
    // Only wait for the uploads. Everything else that the page has got is in the text when it has answered `cleanup`.
    await this.editor.files.waitForUploadToFinish();
    const { page, session } = this.editor;
    if (!session) return this.keepBeginning();
    if (!page || page.isClosed) return;
    insertEarly(this.editor);
    // This may have included pictures.
    await this.editor.files.waitForUploadToFinish();
    page.send('blur');
    try {
      // The page sends the last letters before it answers.
      await page.ask('cleanup');
      await session.save();
    } catch (error) {
      logger.error(`[${session.noteID}] was left without an answer`, error as Error);
    }
  }

  /** Call it when the editor isn't shown any more. */
  end(): void {
    const { editor } = this;
    // A page that is still loading has no session yet, so use the last one.
    const { latestSession } = editor;
    const recording = editor.audio.handOver();
    if (recording) this.finishRecordingWithoutPage(recording);
    editor.leavePage();
    void this.keepBeginning(latestSession);
    if (editor.hasGoneBack && !recording) void logAndDiscardError(this.dropBlank(), 'An empty note stays');
  }

  /** Saves a new note that the user leaves, even if its page isn't loaded yet. */
  private keepBeginning(session?: EditorSession): Promise<void> {
    const { isNew, opening, state } = this.editor;
    if (!isNew) return Promise.resolve();
    if (session) return this.keepGiven(session);
    if (opening.hasBegun || state.noteID) return Promise.resolve();
    // `finish` and `end` follow each other closely, but the note must only be created once.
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
    // The user has come back, so open the note, or a new one.
    if (!session && editor.isShown) void opening.open();
  }

  /** Deletes a new note if everything in it was undone, such as a template, and it was used for nothing else. */
  private async dropBlank(): Promise<void> {
    const { isNew, beginning, state, ending, isGivenAway, opening } = this.editor;
    const { noteID, isNoteEmpty } = state;
    if (!isNew || !noteID || !isNoteEmpty || isGivenAway) return;
    await ending;
    if (await isNoteUsedQuery.execute({ id: noteID })) return;
    const { isUntitled, content, tags, attachments, Attributes, parent } = await noteEditorDataQuery.execute({
      id: noteID,
    });
    const isBlank = isUntitled && content.content !== null && isEmpty(content.content);
    const isTagged = tags.length > (beginning.tags?.length ?? 0);
    const hasReminder = Attributes.Reminder?.reminderOrder != null;
    const isMoved = parent?.id !== opening.firstPlace;
    if (isBlank && !isTagged && !attachments.length && !hasReminder && !isMoved)
      await noteDeleteMutation.execute({ noteID });
  }

  private finishRecordingWithoutPage(recording: string): void {
    const { latestSession, titleInPage, manager, state } = this.editor;
    const attach = async () => {
      // If the note doesn't exist yet, create it for the recording.
      const noteID = state.noteID ?? (await latestSession?.make());
      if (noteID) await manuallyAttachCurrentAudioRecordingToNote(recording, manager, noteID, titleInPage);
    };
    attach().catch((error) => logger.error('There is no note for the recording', error));
  }
}
