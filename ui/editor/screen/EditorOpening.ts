import { createLogger } from '../../../core/logger';
import type { NoteHeader } from '../../../pages/editor/protocol';
import { host } from '../../base/host';
import { observe } from '../../data/client';
import { BUSINESS_CARD_CLASS } from '../../data/documents';
import { beginMeasurement, endMeasurement, type Measurement, MetricName } from '../../data/measurements';
import { textsOf } from '../../i18n';
import { type EditorNote, noteEditorDataQuery } from '../documents';
import { measured } from '../session/measured';
import { EditorSession, newSessionID } from '../session/session';
import type { Editor } from './Editor';
import { headerOf } from './header/noteHeader';
import { descriptorsOf, isEmpty, type Opening, openNewNote, openNote, setupOf } from './opening';

const logger = createLogger('editor');
const text = textsOf('NoteEditor');

/** Loads the note into its page, and again into each page that is loaded later. */
export class EditorOpening {
  private readonly editor: Editor;
  /** Undefined until the note was read, and null if its text isn't on the device. */
  private found: Opening | null | undefined;
  /** Counts the attempts to open the note. Results of earlier ones are ignored. */
  private attempt = 0;
  private nextTry: Promise<void> | undefined;
  /**
   * The id of the last session that has begun. An opening that isn't used returns the unsaved text that it has taken over.
   */
  private begun: string | undefined;
  private stopNote: (() => void) | undefined;
  /** The id of the notebook or space in which the note was first seen. */
  firstPlace: string | undefined;
  private untilFocus: Measurement | undefined;
  private sentHeader = '';
  private knownFiles = new Set<string>();

  constructor(editor: Editor) {
    this.editor = editor;
  }

  /** Whether the note was in a page before. */
  get hasBegun(): boolean {
    return this.begun !== undefined;
  }

  async open(): Promise<void> {
    const { editor } = this;
    const attempt = ++this.attempt;
    try {
      await editor.ending;
      const { noteID } = editor.state;
      const found = await (noteID
        ? openNote(editor.manager, noteID, editor.options.loadStartedMeasurement)
        : openNewNote(editor.beginning, this.hasBegun ? newSessionID() : editor.firstSession));
      if (attempt !== this.attempt || !editor.isShown) {
        this.giveBack(found);
        return;
      }
      if (!found) return this.lack();
      this.found = found;
      if (editor.state.phase === 'lacking') editor.set({ phase: editor.isNew ? 'writing' : 'opening' });
      this.followNote();
      this.setUp();
    } catch (error) {
      logger.error(`Could not open the note [${editor.state.noteID}]:`, error as Error);
      // The note may exist, but not be on this device yet.
      if (attempt === this.attempt) this.lack();
    }
  }
  /** Shows that the text is missing. The note opens by itself once it arrives. */
  private lack(): void {
    this.found = null;
    this.editor.set({ phase: 'lacking' });
    this.followNote();
  }
  /** Call it if the service doesn't answer. If it does later, the note opens after all. */
  stopWaiting(): void {
    const { editor } = this;
    const isSlow = editor.state.isChecking && host().network.isInternetReachable !== false;
    editor.set({ isChecking: false, isSlow });
    if (this.found !== undefined || !editor.state.noteID) return;
    this.cancel();
    this.lack();
  }
  /** Tries again to open a note whose text was missing. Resolves when it is known whether that has worked. */
  async again(): Promise<void> {
    if (this.found === null) {
      this.found = undefined;
      this.nextTry = this.open();
    }
    await this.nextTry;
  }

  private giveBack(unused: Opening | null | undefined): void {
    if (!unused?.note || (unused.unsaved?.text ?? unused.unsaved?.label) == null) return;
    this.editor.manager
      .saveDraft(unused.session, unused.note.id, async () => {})
      .catch((error) => logger.warn(`[${unused.note?.id}] still has an unsaved text`, error));
  }

  /** Follows the note in the data layer, as soon as it exists there. */
  followNote(): void {
    const { editor } = this;
    const { noteID } = editor.state;
    if (!noteID || this.stopNote) return;
    this.stopNote = observe(noteEditorDataQuery, { id: noteID })((note) => {
      if (!note) {
        // The note was deleted for good elsewhere. The page keeps showing the text.
        if (editor.state.note) editor.lose();
        return;
      }
      this.firstPlace ??= note.parent?.id;
      editor.set({ note });
      // The text has arrived on the device.
      if (note?.content.content != null) void this.again();
      this.sendHeader();
      this.sendFiles(note);
      editor.updates.compare();
    });
  }
  /** Shows what becomes of the note at its new place, where it has another id. */
  followMoved(noteID: string): void {
    this.stopNote?.();
    this.stopNote = undefined;
    this.editor.set({ noteID });
    this.followNote();
    this.editor.session?.tasks?.follow(noteID);
  }
  /** Tells the page about new attachments, which may arrive later than the text that shows them. */
  sendFiles(note: EditorNote): void {
    const files = Object.values(descriptorsOf(note)).filter(({ hash = '' }) => !this.knownFiles.has(hash));
    const { session, page } = this.editor;
    if (!session || !files.length) return;
    for (const { hash = '' } of files) this.knownFiles.add(hash);
    page?.send('updateExistingResourceInfo', files);
  }

  /** Sets up the page as soon as both the page and the text are there. */
  setUp(): void {
    const { editor, found } = this;
    const { page, manager, beginning, isNew, searchRequest } = editor;
    const { hideKeyboardOnOpen, hasTemplateBar, loadStartedMeasurement } = editor.options;
    const { phase } = editor.state;
    if (!page?.isReady || !found || editor.session) return;
    const { note, text: content, unsaved } = found;
    const isLost = note !== undefined && manager.getIsNoteInPermanentErrorState(note.id);
    const isWritable = note?.CommandPolicy.canEditContent !== false && !isLost && phase !== 'gone';
    const isWaiting = !isNew && !this.hasBegun && isEmpty(content) && !hideKeyboardOnOpen;
    const viewMode = !isWritable || !(phase === 'writing' || isWaiting);
    const session: EditorSession = new EditorSession(
      {
        id: found.session,
        ...(note ? { noteID: note.id, hash: note.content.hash } : { newNote: beginning }),
        text: content,
        label: found.title,
        untitledNoteLabel: text('untitledNoteLabel'),
        isContactNote: note?.Attributes.contentClass === BUSINESS_CARD_CLASS,
        ...(found.taskGroups && { taskGroups: found.taskGroups }),
        ...(loadStartedMeasurement && { loadStartedMeasurement }),
      },
      page,
      manager,
      {
        onCreated: (id) => editor.created(id),
        onFailure: (error) => editor.fail(error, session),
        onSaved: () => editor.saved(),
        onMovedOn: () => editor.updates.compare(),
      },
    );
    editor.begin(page, session);
    this.begun = found.session;
    editor.titleInPage = found.title;
    this.sentHeader = '';
    this.knownFiles = new Set(Object.keys(descriptorsOf(note)));
    editor.set({ phase: viewMode ? 'reading' : 'writing' });
    const sourceOfChange = session.tasks?.sourceOfChange;
    this.untilFocus = beginMeasurement(MetricName.NoteEditorCEFocus, loadStartedMeasurement);
    const setup = setupOf(found, {
      viewMode,
      hideKeyboardOnOpen,
      hasTemplateBar,
      // These may have changed while the note was being read.
      fontScale: editor.fontScale,
      darkmode: editor.isDark,
      searchRequest,
      sourceOfChange,
    });
    measured(MetricName.NoteEditorCESetup, loadStartedMeasurement, page.askUntilGone('setup', setup)).then(
      // Don't show an empty page, which would look as if the text were gone.
      (isShown) => isShown || editor.set({ phase: 'lacking' }),
      (error) => {
        // The page was removed, and another one will be set up.
        if (page.isClosed) return;
        logger.error(`The page could not be set up for [${note?.id}]:`, error);
        editor.set({ phase: 'lacking' });
      },
    );
    page.send('setActiveContent', isWritable);
    if (isLost) {
      const message = 'Note not found during load, setting editor to perpetual read-only state';
      logger.error(`${message}: [${note.id}]:`, note.label);
      editor.lose();
    }
    if (unsaved) session.takeOver(unsaved);
    this.sendHeader();
    editor.updates.compare();
    // A note that was opened with a text or title is created even if the user types nothing.
    if (!note && (beginning.noteContent || beginning.label))
      session.make().catch((error) => editor.fail(error, session));
  }

  endWaitForFocus(): void {
    if (this.untilFocus) endMeasurement(this.untilFocus);
  }

  private sendHeader(): void {
    const { session, page, state } = this.editor;
    const header = state.note && JSON.stringify(headerOf(state.note));
    if (!session || !header || header === this.sentHeader) return;
    this.sentHeader = header;
    page?.send('setNoteHeader', JSON.parse(header) as NoteHeader);
  }

  /** Call it when the note isn't to be opened any more. */
  cancel(): void {
    this.attempt++;
    if (!this.found?.note) this.found = undefined;
  }
  /** Call it when the page is removed. */
  end(): void {
    this.stopNote?.();
    this.stopNote = undefined;
    this.cancel();
    if (this.found?.session !== this.begun) this.giveBack(this.found);
    this.found = undefined;
  }
}
