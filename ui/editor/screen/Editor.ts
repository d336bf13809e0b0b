import { useSyncExternalStore } from 'react';
import { toError } from '../../../core/errors';
import { createLogger, logAndDiscardError } from '../../../core/logger';
import type { FindResults, NoteHeader, PageNotification } from '../../../pages/editor/protocol';
import { type NoteEditorExternalEventType, onNoteEditorEvent } from '../../app/shell/noteEditorEvent';
import { takeEarlyText } from '../../app/shell/useEarlyText';
import type { Navigation } from '../../base/navigation';
import { createStore } from '../../base/store';
import type { ShowEvent } from '../../calendar/event/useShowEvent';
import { observe } from '../../data/client';
import { BUSINESS_CARD_CLASS, noteDeleteMutation } from '../../data/documents';
import { type Measurement, MetricName } from '../../data/measurements';
import { GLOBAL_PREFERENCES, preferencesOf } from '../../data/preferences';
import { I18NTable, textsOf, translate } from '../../i18n';
import { host, showAlert } from '../../kit';
import type { AppRater, AppRaterTrigger } from '../../onboarding/appRater/AppRaterContext';
import {
  type MicrotemplateButtonData,
  MicrotemplateEventTypes,
  onMicrotemplateEvent,
} from '../../onboarding/microtemplates/events';
import { manuallyAttachCurrentAudioRecordingToNote } from '../attachments/audio/attachOffEditor';
import { EditorAudio } from '../attachments/audio/EditorAudio';
import { EditorFiles } from '../attachments/EditorFiles';
import { findWaiting } from '../attachments/NoteEditorResourceManager';
import { EditorBars } from '../bars/EditorBars';
import { onItem } from '../bars/events';
import {
  type EditorNote,
  LONGEST_WAIT_FOR_TEXT_MS,
  type NewNote,
  noteCheckForUpdatesMutation,
  noteEditorDataQuery,
  noteHeadQuery,
} from '../documents';
import { EditorPage } from '../page/EditorPage';
import { answerLimitError, isNotFoundError, tellOfFullDevice } from '../session/failures';
import { measured } from '../session/measured';
import type { NoteEditorManager } from '../session/NoteEditorManager';
import { EditorSession, QUIET_MS } from '../session/session';
import { applyTemplate, tellFailedTemplate } from '../templates/noteTemplates';
import { editorPreferences } from './editorPreferences';
import { EditorFind, noResults } from './find/EditorFind';
import { headerOf } from './header/noteHeader';
import { handleCustomItemEvent } from './itemEvents';
import { attachLocationToNewNote, type NotePosition } from './newNote/location';
import { makeWithoutPage } from './newNote/makeWithoutPage';
import type { NewNoteSteps } from './newNote/NewNoteSteps';
import { type NotificationHandlers, notificationHandlers } from './notifications';
import { descriptorsOf, isEmpty, type Opening, openNewNote, openNote, setupOf, titleOf } from './opening';
import type { Printout } from './printing';

const logger = createLogger('editor');
const text = textsOf('NoteEditor');

/** What can be done with the open note. */
export type EditorPhase =
  /** The page doesn't have the text yet. */
  | 'opening'
  /** The text isn't on the device, or can't be shown. */
  | 'lacking'
  | 'reading'
  /** A new note is written from the start: what is typed before its page is there comes into it. */
  | 'writing'
  /** The note doesn't exist any more, and never will again. What is shown of it can't be changed. */
  | 'gone';

/** What the editor's components draw. */
export interface EditorState {
  /** Absent as long as a new note isn't made. */
  noteID: string | undefined;
  /** As the data layer has it now. */
  note: EditorNote | undefined;
  /** What was known of the note first. */
  head: { label: string; parent: { label: string } | null } | undefined;
  phase: EditorPhase;
  /** The page shows the text. */
  isContentLoaded: boolean;
  /** The service is being asked for a newer text, or for the one that is missing. */
  isChecking: boolean;
  isBodyFocused: boolean;
  /** There is no text yet, so templates are offered ... */
  isNoteEmpty: boolean;
  /** ... until the title shows that the user knows what to write. */
  isTitleTyped: boolean;
  undo: { canUndo: boolean; canRedo: boolean };
  canEdit: boolean;
  /** The panel for finding is open. */
  isFinding: boolean;
  findResults: FindResults;
  /** Files are being taken in; until then the note can't be left. */
  isUploading: boolean;
  /** Sound is being recorded into the note; until that ends, so does the writing not. */
  isRecording: boolean;
  /** Something is done that no touch may disturb. */
  isBlocked: boolean;
  /** What is being printed. */
  printout: Printout | undefined;
  /** One thing of the note fills the page. */
  isFullSize: boolean;
  /** Something is searched for that the note doesn't have. */
  hasFoundNothing: boolean;
}

/** Other screens mean the note that they lie over. */
let latestInFront: Editor | undefined;

/** So long a screen that slides away may lie over this one. */
const UNCOVERING_FRAMES = 20;
const LONGEST_WAIT_FOR_CARET_MS = 1000;

export interface EditorOptions {
  /** Absent for a new note, which is made with the first thing that is written into it. */
  noteID?: string | undefined;
  newNote?: NewNote | undefined;
  /** An empty note waits to be written in, unless nobody has asked for it. */
  hideKeyboardOnOpen: boolean;
  /** An empty note has templates over its tools, so its page needn't offer them. */
  hasTemplateBar: boolean;
  /** Begun when the user asked for the note. */
  loadStartedMeasurement?: Measurement | undefined;
  fontScale: number;
  isDark: boolean;
  /** The words of the search that led to the note. */
  searchRequest?: string | undefined;
  /** By it a tour that shows people around addresses the bar. */
  formattingBarOwner?: string | undefined;
  navigation: Navigation;
  /** Where a new note was begun, if whoever opened it knows. */
  initialLocation?: NotePosition | undefined;
  /** What a new note was asked for with, besides its text. */
  newNoteSteps?: NewNoteSteps | undefined;
  showEvent: ShowEvent;
  onCreated(noteID: string): void;
}

/**
 * One open note: its page, its session and what is known of both. It lives outside React; components draw slices of its
 * state, and what the page reports goes through the table in notifications.ts.
 */
export class Editor {
  readonly isNew: boolean;
  page: EditorPage | undefined;
  titleInPage = '';
  isTitleFocused = false;
  /** The caret has been in the text. */
  hasWritten = false;
  /** The screen's, as it is now. */
  navigation: Navigation;
  /** Set by the screen, too. */
  appRater: AppRater | undefined;
  /** What has happened first that is a reason to ask how the user likes the app. */
  private appRaterTrigger: AppRaterTrigger | undefined;
  readonly manager: NoteEditorManager;
  readonly bars: EditorBars;
  readonly audio = new EditorAudio(this);
  readonly files = new EditorFiles(this);
  readonly find = new EditorFind(this);
  /** The user has gone back from the note, and nothing that lay over it can still bring something. */
  hasGoneBack = false;
  /** One for each form that lies over the note, such as a contact's: it writes what the form says so far into the note. */
  readonly openForms = new Set<() => void>();
  readonly options: EditorOptions;
  private readonly beginning: NewNote;
  private readonly store;
  /** Each page has its own: what it says while it is taken away still belongs there. */
  private readonly sessions = new WeakMap<EditorPage, EditorSession>();
  private latestSession: EditorSession | undefined;
  /** Null while the text isn't on the device, absent as long as the note is to be opened: at first, and for a new page. */
  private opening: Opening | null | undefined;
  /** Counts the attempts to open the note; an older one has nothing to say any more. */
  private attempt = 0;
  /** The last page's end, which comes before the note is opened again. */
  private ending: Promise<void> | undefined;
  /** The session that has begun last; an opening that leads to none gives back what it took over. */
  private begun: string | undefined;
  private isInFront = true;
  private isDark: boolean;
  private sentHeader = '';
  private comparison = 0;
  private nextComparison: ReturnType<typeof setTimeout> | undefined;
  private stopNote: (() => void) | undefined;
  private stops: (() => void)[] | undefined;

  constructor(manager: NoteEditorManager, options: EditorOptions) {
    this.manager = manager;
    this.options = options;
    this.navigation = options.navigation;
    this.bars = new EditorBars(this, options.formattingBarOwner);
    this.isNew = !options.noteID;
    this.isDark = options.isDark;
    this.beginning = options.newNote ?? {};
    this.store = createStore<EditorState>({
      noteID: options.noteID,
      note: undefined,
      head: undefined,
      phase: this.isNew ? 'writing' : 'opening',
      isContentLoaded: false,
      isChecking: options.noteID !== undefined,
      isBodyFocused: false,
      isNoteEmpty: false,
      isTitleTyped: false,
      undo: { canUndo: false, canRedo: false },
      canEdit: true,
      isFinding: false,
      findResults: noResults,
      hasFoundNothing: false,
      isUploading: false,
      isRecording: false,
      isBlocked: false,
      isFullSize: false,
      printout: undefined,
    });
  }

  get state(): EditorState {
    return this.store.get();
  }
  set(change: Partial<EditorState>): void {
    const before = this.state;
    const next = { ...before, ...change };
    if (before.phase === 'gone') next.phase = 'gone';
    next.canEdit = next.note?.CommandPolicy.canEditContent !== false && next.phase !== 'gone';
    this.store.set(next);
    if (next.canEdit !== before.canEdit && this.session) {
      // Whoever is writing sees at once that it has ended, and why.
      if (!next.canEdit) this.page?.send('setViewMode', true);
      this.page?.send('setActiveContent', next.canEdit);
    }
    if (next.phase !== before.phase) this.compare();
  }
  /** There is no text to show, and none is on its way. */
  get isUnavailable(): boolean {
    return this.state.phase === 'lacking' && !this.state.isChecking;
  }
  /** Draws the component again when its slice has changed. */
  use<T>(slice: (state: EditorState) => T): T {
    // biome-ignore lint/correctness/useHookAtTopLevel: it is a hook by another name
    return useSyncExternalStore(this.store.follow, () => slice(this.state));
  }

  /** From the first drawing on; gives back its end. */
  start(): () => void {
    const { noteID, loadStartedMeasurement } = this.options;
    this.stops = [
      onItem(({ owner, payload }) => handleCustomItemEvent(this, owner, payload)),
      onMicrotemplateEvent((event) => {
        if (event.type === MicrotemplateEventTypes.SHOW_MICROTEMPLATE_PREVIEW && this.state.isBodyFocused)
          this.showTemplate(event.payload);
      }),
      this.manager.onRefusal((refusal) => {
        const { note, noteID } = this.state;
        if (refusal.noteID !== noteID) return;
        if (refusal.isNotFound) this.lose();
        else if (refusal.filename !== undefined && note)
          void logAndDiscardError(
            findWaiting(note.id).then(() => this.sendFiles(note)),
            'A waiting file isn’t shown',
          );
      }),
      onNoteEditorEvent(({ type }) => latestInFront === this && this.answerEvent(type)),
      // Whoever leaves the app may not come back.
      host().appState.onChange((state) => state !== 'active' && void this.session?.save()),
    ];
    this.options.newNoteSteps?.showWaiting();
    void this.open();
    if (noteID) {
      noteHeadQuery.execute({ id: noteID }).then(
        (head) => this.set({ head }),
        // The note itself tells what is wrong.
        () => {},
      );
      const check = noteCheckForUpdatesMutation.execute({ id: noteID });
      measured(MetricName.NoteEditorVelloraCheckUpdatesLoad, loadStartedMeasurement, check)
        .catch((error) => logger.warn('Check for updates failed - note might be stale', error))
        .finally(() => this.set({ isChecking: false }));
    }
    const patience = setTimeout(() => this.stopWaiting(), LONGEST_WAIT_FOR_TEXT_MS);
    return () => {
      clearTimeout(patience);
      for (const stop of this.stops ?? []) stop();
      if (this.appRaterTrigger) this.appRater?.showAppRater(this.appRaterTrigger);
      this.appRaterTrigger = undefined;
      this.stops = undefined;
      const { session } = this;
      const isRecording = this.audio.handOver();
      if (isRecording) this.finishRecordingWithoutPage();
      this.leavePage();
      void this.keepBeginning(session);
      if (this.hasGoneBack && !isRecording) void logAndDiscardError(this.dropBlank(), 'An empty note stays');
    };
  }

  /** The user leaves a new note, which its page may not have begun yet. */
  private keepBeginning(session?: EditorSession): Promise<void> {
    if (!this.isNew) return Promise.resolve();
    if (session) return this.keepGiven(session);
    if (this.begun || this.state.noteID) return Promise.resolve();
    // Whoever is asked to finish goes away right after that.
    this.keeping ??= this.keepGiven().finally(() => {
      this.keeping = undefined;
    });
    return this.keeping;
  }
  private keeping: Promise<void> | undefined;
  private async keepGiven(session?: EditorSession): Promise<void> {
    const { manager, beginning: newNote } = this;
    const steps = this.options.newNoteSteps;
    if (!session) this.attempt++;
    try {
      const make = session && (() => session.make());
      const earlyText = session ? '' : takeEarlyText();
      const noteID = await makeWithoutPage({ manager, newNote, steps, earlyText, make });
      if (noteID && !session) this.created(noteID);
    } catch (error) {
      this.fail(toError(error), undefined);
    }
    // Whoever stays after all finds the note, or a new one.
    if (!session && this.stops) void this.open();
  }

  /** A new note from which everything was taken back, such as a template, isn't one. */
  private async dropBlank(): Promise<void> {
    const { noteID, isNoteEmpty } = this.state;
    if (!this.isNew || !noteID || !isNoteEmpty) return;
    await this.ending;
    const { isUntitled, content, tags, attachments, Attributes } = await noteEditorDataQuery.execute({
      id: noteID,
    });
    const isBlank = isUntitled && content.content !== null && isEmpty(content.content);
    const isTagged = tags.length > (this.beginning.tags?.length ?? 0);
    const hasReminder = Attributes.Reminder?.reminderOrder != null;
    if (isBlank && !isTagged && !attachments.length && !hasReminder)
      await noteDeleteMutation.execute({ noteID });
  }

  /** Resolves when a new note has its id. */
  whenMade(): Promise<string> {
    // A new note in which nobody had written when it was left is made for what comes to it now.
    if (!this.stops && this.latestSession) return this.latestSession.make();
    return new Promise((resolve) => {
      const look = () => {
        const { noteID } = this.state;
        if (!noteID) return;
        stop();
        resolve(noteID);
      };
      const stop = this.store.follow(look);
      look();
    });
  }
  private answerEvent(type: NoteEditorExternalEventType): void {
    const { page } = this;
    if (!page?.isReady) return;
    if (type === 'focusEditorEditMode') page.send('setViewMode', false, true);
    else if (type === 'noFocusEditorEditMode') page.send('setViewMode', false, false);
    else if (type === 'blur') page.send('blur');
    else logger.warn(type, 'is not a valid event type for NoteEditorExternalEvent ');
  }

  /** The question itself waits until the note is left. */
  considerRating(triggerOf: (appRater: AppRater) => AppRaterTrigger | undefined): void {
    if (this.appRater) this.appRaterTrigger ??= triggerOf(this.appRater);
  }

  // The page

  get session(): EditorSession | undefined {
    return this.page && this.sessions.get(this.page);
  }
  /** Also of a page that is being taken away. */
  sessionOf(page: EditorPage): EditorSession | undefined {
    return this.sessions.get(page);
  }

  /** Called for each page that was loaded. One that loads anew by itself begins with the note as it is then. */
  connect(port: MessagePort): void {
    const isAnew = this.page !== undefined;
    if (isAnew) this.leavePage();
    const page = new EditorPage(port, (notification, from) => this.hear(notification, from));
    this.page = page;
    this.files.connect(page);
    page.send('setDarkMode', this.isDark);
    if (isAnew) void this.open();
  }

  private leavePage(): void {
    const { page } = this;
    this.stopNote?.();
    this.stopNote = undefined;
    this.files.disconnect();
    this.attempt++;
    if (this.opening?.session !== this.begun) this.giveBack(this.opening);
    this.opening = undefined;
    if (!page) return;
    const lastWords = page.close();
    // The note's queue knows of the end before anybody can open the note again.
    this.ending = this.sessions.get(page)?.end(lastWords);
    this.page = undefined;
    this.isTitleFocused = false;
    const { phase } = this.state;
    // In the next page, people go on with what they were at.
    this.set({
      phase: phase === 'reading' ? 'opening' : phase,
      isContentLoaded: false,
      isBodyFocused: false,
    });
  }

  private hear({ name, info }: PageNotification, from: EditorPage): void {
    const handle = notificationHandlers[name] as NotificationHandlers[typeof name];
    (handle as (editor: Editor, info: unknown, from: EditorPage) => void)(this, info, from);
  }

  setDark(isDark: boolean): void {
    if (isDark === this.isDark) return;
    this.isDark = isDark;
    this.page?.send('setDarkMode', isDark);
    void this.bars.loadPalettes();
  }

  /** False while another screen covers this one. */
  setInFront(isInFront: boolean): void {
    const isBack = isInFront && !this.isInFront;
    this.isInFront = isInFront;
    if (isInFront) latestInFront = this;
    this.compare();
    if (isBack) this.sendPreferences();
    // Who was writing goes on where the caret was left.
    if (isBack) setTimeout(() => this.resumeWriting(UNCOVERING_FRAMES));
  }

  /** The settings lie over the note in which they are to count. */
  private sendPreferences(): void {
    if (this.session) this.page?.send('setPreferences', editorPreferences());
  }

  /**
   * After the note was out of sight. Where the keyboard isn't to come by itself, only a tap into the text brings it, the
   * first time. A page that is still covered can't take the focus, and the screen that has gone may give it to something
   * else, so that this needs some tries.
   */
  resumeWriting(tries = 1): void {
    const isWanted = !this.options.hideKeyboardOnOpen || this.hasWritten;
    if (!isWanted) return;
    this.goOnWriting();
    if (tries > 1) requestAnimationFrame(() => this.resumeWriting(tries - 1));
  }
  goOnWriting(): void {
    const { phase, isFinding, isBodyFocused } = this.state;
    const isAway = phase === 'writing' && !isFinding && !isBodyFocused && !this.isTitleFocused;
    if (this.isInFront && isAway) this.page?.send('focus', 'restore');
  }

  // Opening

  private async open(): Promise<void> {
    const attempt = ++this.attempt;
    try {
      await this.ending;
      const { noteID } = this.state;
      const found = await (noteID
        ? openNote(this.manager, noteID, this.options.loadStartedMeasurement)
        : openNewNote(this.beginning));
      if (attempt !== this.attempt || !this.stops) {
        this.giveBack(found);
        return;
      }
      this.opening = found;
      if (!found) this.set({ phase: 'lacking' });
      else if (this.state.phase === 'lacking') this.set({ phase: this.isNew ? 'writing' : 'opening' });
      this.followNote();
      this.setUp();
    } catch (error) {
      logger.error(`Could not open the note [${this.state.noteID}]:`, error as Error);
      if (attempt !== this.attempt) return;
      if (isNotFoundError(error as Error)) this.lose();
      else {
        this.opening = null;
        this.set({ phase: 'lacking' });
      }
    }
  }
  /** For a service that doesn't answer. What it says later opens the note after all. */
  private stopWaiting(): void {
    this.set({ isChecking: false });
    if (this.opening !== undefined || !this.state.noteID) return;
    this.attempt++;
    this.opening = null;
    this.set({ phase: 'lacking' });
    this.followNote();
  }
  /** After another look for the text of a note that didn't open. */
  openAgain(): void {
    if (this.opening !== null) return;
    this.opening = undefined;
    void this.open();
  }

  private giveBack(unused: Opening | null | undefined): void {
    if (!unused?.note || (unused.unsaved?.text ?? unused.unsaved?.label) == null) return;
    this.manager
      .saveDraft(unused.session, unused.note.id, async () => {})
      .catch((error) => logger.warn(`[${unused.note?.id}] still has an unsaved text`, error));
  }

  private followNote(): void {
    const { noteID } = this.state;
    if (!noteID || this.stopNote) return;
    this.stopNote = observe(noteEditorDataQuery, { id: noteID })((note) => {
      if (!note) {
        // Deleted for good elsewhere, perhaps while it is read here; what stands on the page stays.
        if (this.state.note) this.lose();
        return;
      }
      this.set({ note });
      // The text has arrived on the device.
      if (note?.content.content != null) this.openAgain();
      this.sendHeader();
      this.sendFiles(note);
      this.compare();
    });
  }
  private knownFiles = new Set<string>();
  /** An attachment may come after the text that shows it. */
  private sendFiles(note: EditorNote): void {
    const files = Object.values(descriptorsOf(note)).filter(({ hash = '' }) => !this.knownFiles.has(hash));
    if (!this.session || !files.length) return;
    for (const { hash = '' } of files) this.knownFiles.add(hash);
    this.page?.send('updateExistingResourceInfo', files);
  }

  /** Once, as soon as both the page and the text are there. */
  setUp(): void {
    const { page, opening, manager, beginning } = this;
    const { hideKeyboardOnOpen, hasTemplateBar, fontScale, loadStartedMeasurement } = this.options;
    const { phase } = this.state;
    if (!page?.isReady || !opening || this.sessions.has(page)) return;
    const { note, text: content, unsaved } = opening;
    const isLost = note !== undefined && manager.getIsNoteInPermanentErrorState(note.id);
    const isWritable = note?.CommandPolicy.canEditContent !== false && !isLost && phase !== 'gone';
    const isWaiting = !this.isNew && !this.begun && isEmpty(content) && !hideKeyboardOnOpen;
    const viewMode = !isWritable || !(phase === 'writing' || isWaiting);
    const session: EditorSession = new EditorSession(
      {
        id: opening.session,
        ...(note ? { noteID: note.id, hash: note.content.hash } : { newNote: beginning }),
        text: content,
        label: opening.title,
        untitledNoteLabel: text('untitledNoteLabel'),
        isContactNote: note?.Attributes.contentClass === BUSINESS_CARD_CLASS,
        ...(opening.taskGroups && { taskGroups: opening.taskGroups }),
        ...(loadStartedMeasurement && { loadStartedMeasurement }),
      },
      page,
      manager,
      {
        onCreated: (id) => this.created(id),
        onFailure: (error) => this.fail(error, session),
      },
    );
    this.sessions.set(page, session);
    this.latestSession = session;
    this.begun = opening.session;
    this.titleInPage = opening.title;
    this.sentHeader = '';
    this.knownFiles = new Set(Object.keys(descriptorsOf(note)));
    this.set({ phase: viewMode ? 'reading' : 'writing' });
    const { isDark: darkmode, searchRequest } = this;
    const sourceOfChange = session.tasks?.sourceOfChange;
    page
      .askUntilGone(
        'setup',
        setupOf(opening, {
          viewMode,
          hideKeyboardOnOpen,
          hasTemplateBar,
          fontScale,
          darkmode,
          searchRequest,
          sourceOfChange,
        }),
      )
      .then(
        // An empty page would look as if the text were gone.
        (isShown) => isShown || this.set({ phase: 'lacking' }),
        // The page has gone, and another one is set up.
        () => {},
      );
    page.send('setActiveContent', isWritable);
    if (isLost) {
      const message = 'Note not found during load, setting editor to perpetual read-only state';
      logger.error(`${message}: [${note.id}]:`, note.label);
      this.lose();
    }
    if (unsaved) session.takeOver(unsaved);
    this.sendHeader();
    this.compare();
    // What it was opened with is there without a word of the user's.
    if (!note && (beginning.noteContent || beginning.label))
      session.make().catch((error) => this.fail(error, session));
  }

  private sendHeader(): void {
    const { note } = this.state;
    const header = note && JSON.stringify(headerOf(note));
    if (!this.session || !header || header === this.sentHeader) return;
    this.sentHeader = header;
    this.page?.send('setNoteHeader', JSON.parse(header) as NoteHeader);
  }

  // What becomes of the note

  private created(noteID: string): void {
    const { initialLocation } = this.options;
    const about = {
      id: noteID,
      title: this.titleInPage,
      initialLocation,
      whenWritten: () => this.whenWritten(),
    };
    attachLocationToNewNote(about, preferencesOf(GLOBAL_PREFERENCES)).catch((error) =>
      logger.error('Failed attaching location', error),
    );
    if (!this.stops) return;
    this.set({ noteID });
    this.followNote();
    this.page?.send('setNoteGuid', noteID);
    this.options.onCreated(noteID);
  }

  private fail(error: Error, session?: EditorSession): void {
    const noteID = session?.noteID;
    const told = noteID ?? session?.id ?? 'new';
    if (session?.isAtRisk) return tellOfFullDevice(told);
    if (answerLimitError(error, told)) return;
    if (!noteID)
      showAlert(
        translate(I18NTable.Errors, 'errorTitle_NoteCreationFailed'),
        // What was written is kept on the device, and made a note later.
        translate(I18NTable.Errors, 'notesAreSafe'),
      );
    else if (isNotFoundError(error)) {
      const message = 'Note not found during save, setting editor to perpetual read-only state';
      logger.error(`${message}: [${noteID}]:`, error);
      this.lose();
    }
  }

  private lose(): void {
    this.set({ phase: 'gone' });
  }

  private get isIdle(): boolean {
    const { phase, noteID } = this.state;
    const isWriting = phase !== 'reading' && this.isInFront && !this.session?.isQuiet;
    return (
      !isWriting &&
      !this.state.isUploading &&
      !this.state.isRecording &&
      !this.session?.hasUnsettledChanges &&
      noteID !== undefined &&
      !this.manager.getNoteQueueLength(noteID)
    );
  }

  /**
   * A newer version from elsewhere comes into the page while nobody writes here. Whoever writes by turns with others then
   * goes on from their words.
   */
  private compare(): void {
    const turn = ++this.comparison;
    clearTimeout(this.nextComparison);
    const { page, session, manager } = this;
    const { note } = this.state;
    if (!page || !session || !note) return;
    const isKnown = ({ content: { content, hash } }: EditorNote) => content === null || hash === session.hash;
    const isTitleKnown = (its: EditorNote) =>
      titleOf(its) === this.titleInPage || this.isTitleFocused || session.hasUnsettledTitle;
    const lookLater = () => {
      this.nextComparison = setTimeout(() => this.compare(), QUIET_MS);
    };
    if (!isKnown(note) && !this.isIdle) lookLater();
    if ((isKnown(note) || !this.isIdle) && isTitleKnown(note)) return;
    const update = async () => {
      // What was told may be older than the last save: only the present state is news.
      const now = await noteEditorDataQuery.execute({ id: note.id });
      if (turn !== this.comparison) return;
      if (!isTitleKnown(now)) {
        this.titleInPage = titleOf(now);
        page.send('setTitle', this.titleInPage);
      }
      // A text that the service refused stays on the page, for it is in the journal alone.
      if (isKnown(now) || (await manager.isRefused(note.id, session.hash))) return;
      if (turn !== this.comparison || !this.isIdle) return;
      const { content, hash } = now.content;
      const files = Object.values(descriptorsOf(now));
      if (!(await page.ask('setContent', content!, 'qdml', files, false, session.savedRevision)))
        return lookLater();
      session.replaced(content!, hash);
      await manager.setLastNoteHash(note.id, hash);
    };
    update().catch((error) => logger.error(`Could not update the page: [${note.id}]:`, error));
  }

  // What the user asks for

  /** Of a new note, what was typed before the page could take a key. */
  get canTakeEarlyText(): boolean {
    return this.state.isBodyFocused || (this.isNew && this.state.phase === 'reading');
  }

  get searchRequest(): string {
    return this.options.searchRequest ?? '';
  }

  private showTemplate(templatePayload: MicrotemplateButtonData): void {
    const apply = async (template: { qdml: string; title: string }) => {
      await applyTemplate(this, template);
      const { noteID, hash } = this.session ?? {};
      const { length } = template.qdml;
      logger.info(
        `Note editor microtemplate applied and saved: ${length} characters, ${hash} hash, [${noteID}]: ${template.title}`,
      );
    };
    this.navigation.navigate('MicrotemplatePreviewStack', {
      editorPayload: { templatePayload, applyTemplate: apply },
    });
  }
  openTemplateGallery(payload?: unknown): void {
    this.navigation.navigate('TemplateStack', {
      noteID: this.state.noteID,
      payload,
      didChooseTemplate: (template) => void applyTemplate(this, template).catch(tellFailedTemplate),
      didCancel: () => this.page?.send('setViewMode', false, true),
    });
  }

  private finishRecordingWithoutPage(): void {
    const { session, titleInPage } = this;
    const attach = async () => {
      // A note that isn't made yet is made for it.
      const noteID = this.state.noteID ?? (await session?.make());
      if (noteID) await manuallyAttachCurrentAudioRecordingToNote(this.manager, noteID, titleInPage);
    };
    attach().catch((error) => logger.error('There is no note for the recording', error));
  }

  /** Resolves when nobody writes here any more. */
  private whenWritten(): Promise<void> {
    return new Promise((resolve) => {
      const check = () => {
        if (this.stops && this.state.phase === 'writing') return;
        stop();
        resolve();
      };
      const stop = this.store.follow(check);
      check();
    });
  }

  /** The page can take in what a new note was asked for with. */
  takeFirstSteps(): void {
    this.options.newNoteSteps?.take(this);
  }
  /** Something else has the focus now. */
  leaveText(): void {
    this.set({ isBodyFocused: false });
    this.bars.leave();
  }
  startWriting(): void {
    this.page?.send('setViewMode', false, true);
  }
  /**
   * For who asks from outside for something that needs the caret, as a tour does: puts it into the text first, without the
   * keyboard.
   */
  withCaret(action: () => void): void {
    const isThere = () => this.state.isBodyFocused && this.bars.currentContext !== undefined;
    if (isThere()) return action();
    const stop = this.store.follow(() => {
      if (!isThere()) return;
      end();
      action();
    });
    const timer = setTimeout(() => end(), LONGEST_WAIT_FOR_CARET_MS);
    const end = () => {
      clearTimeout(timer);
      stop();
    };
    this.page?.send('setViewMode', false, false);
    this.page?.send('focus', 'notebody', false);
  }
  stopWriting(): void {
    // A page that hangs keeps nobody from leaving.
    if (this.session) this.page?.ask('setViewMode', true).catch(() => this.writingChanged(false));
    else this.writingChanged(false);
  }
  writingChanged(isWriting: boolean): void {
    if (this.state.phase === 'lacking') return;
    this.set({ phase: isWriting ? 'writing' : this.session ? 'reading' : 'opening' });
  }

  /** Before another note comes into this one's place, or the app ends: nothing is still on its way afterwards. */
  async finish(): Promise<void> {
    for (const putIn of this.openForms) putIn();
    await this.audio.waitForRecorderFinish();
    await this.save();
  }

  /** Ends the writing, and resolves when the data layer has every letter. */
  async save(): Promise<void> {
    // Without its files' places in the text, the note would have files that nobody sees.
    await this.files.waitForUploadToFinish();
    const { page, session } = this;
    if (!session) return this.keepBeginning();
    if (!page || page.isClosed) return;
    const earlyText = this.isNew && takeEarlyText();
    if (earlyText) page.send('insertFirst', earlyText);
    page.send('blur');
    try {
      // The last letters may still be held back; they come before the answer.
      await page.ask('cleanup');
      await session.save();
    } catch (error) {
      logger.error(`[${session.noteID}] was left without an answer`, error as Error);
    }
  }
}
