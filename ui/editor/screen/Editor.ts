import { useSyncExternalStore } from 'react';
import { createLogger, logAndDiscardError } from '../../../core/logger';
import type { FindResults } from '../../../pages/editor/protocol';
import {
  type NoteEditorExternalEventType,
  onNoteEditorEvent,
  onPanelRequest,
} from '../../app/shell/noteEditorEvent';
import type { Navigation } from '../../base/navigation';
import { createStore } from '../../base/store';
import type { ShowEvent } from '../../calendar/event/useShowEvent';
import { type Measurement, MetricName } from '../../data/measurements';
import { GLOBAL_PREFERENCES, preferencesOf } from '../../data/preferences';
import { giveTyping, host } from '../../kit';
import type { AppRater, AppRaterTrigger } from '../../onboarding/appRater/AppRaterContext';
import {
  type MicrotemplateButtonData,
  MicrotemplateEventTypes,
  onMicrotemplateEvent,
} from '../../onboarding/microtemplates/events';
import { EditorAudio } from '../attachments/audio/EditorAudio';
import { EditorFiles } from '../attachments/EditorFiles';
import { findWaiting } from '../attachments/NoteEditorResourceManager';
import { EditorBars } from '../bars/EditorBars';
import { onItem } from '../bars/events';
import { FormattingBarItemKind } from '../bars/kinds';
import {
  type EditorNote,
  LONGEST_WAIT_FOR_TEXT_MS,
  LONGEST_WAIT_IN_DOWNLOAD_MS,
  type NewNote,
  noteHeadQuery,
} from '../documents';
import { EditorPage, type ToldNotification } from '../page/EditorPage';
import { checkForUpdates } from '../session/checkForUpdates';
import { isNotFoundError } from '../session/failureKinds';
import {
  answerLimitError,
  followUnsaved,
  forgetUnsaved,
  tellOfFullDevice,
  tellOfUnmade,
  type UnsavedNews,
} from '../session/failures';
import { measured } from '../session/measured';
import type { NoteEditorManager } from '../session/NoteEditorManager';
import { type EditorSession, newSessionID } from '../session/session';
import { applyTemplate, tellFailedTemplate } from '../templates/noteTemplates';
import { editorPaste } from './clipboard/clipboard';
import { EditorLeaving } from './EditorLeaving';
import { EditorOpening } from './EditorOpening';
import { EditorUpdates } from './EditorUpdates';
import { claimEarly, type Early, insertEarlyText } from './earlyText';
import { editorPreferences } from './editorPreferences';
import { EditorFind, noResults } from './find/EditorFind';
import { handleCustomItemEvent } from './itemEvents';
import { attachLocationToNewNote, type NotePosition } from './newNote/location';
import type { NewNoteSteps } from './newNote/NewNoteSteps';
import { isHeldBack, notificationHandlers } from './notifications';
import type { Printout } from './printing';

const logger = createLogger('editor');

/** What can be done with the open note. */
type EditorPhase =
  /** The page doesn't have the text yet. */
  | 'opening'
  /** The text isn't on the device, or can't be shown. */
  | 'lacking'
  | 'reading'
  /** A new note is written from the start: what is typed before its page is there comes into it. */
  | 'writing'
  /** The note doesn't exist any more. What is shown of it can't be changed. */
  | 'gone';

/** What the editor's components draw. */
interface EditorState {
  /** Absent as long as a new note isn't made. */
  noteID: string | undefined;
  /** As the data layer has it now. */
  note: EditorNote | undefined;
  /** What was known of the note first. */
  head: { label: string; isUntitled: boolean; parent: { label: string } | null } | undefined;
  phase: EditorPhase;
  /** The page shows the first screens of the text. The rest of a long one comes a little later. */
  isBeginningShown: boolean;
  /** The page has the text. */
  isContentLoaded: boolean;
  /** The title has been scrolled away. */
  isTitlePassed: boolean;
  /** The service is being asked for a newer text, or for the one that is missing. */
  isChecking: boolean;
  /** The service is still being asked, though for so long that the user is told. */
  isSlow: boolean;
  /** The service has been asked for the note, and has answered. */
  isChecked: boolean;
  isBodyFocused: boolean;
  /** There is no text yet, so templates are offered. */
  isNoteEmpty: boolean;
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
  unsaved: UnsavedNews | undefined;
}

/** Other screens mean the note that they lie over. */
let latestInFront: Editor | undefined;

const LONGEST_WAIT_FOR_CARET_MS = 1000;

interface EditorOptions {
  /** Absent for a new note, which is made with the first thing that is written into it. */
  noteID?: string | undefined;
  newNote?: NewNote | undefined;
  /** The rest of the account is still on its way to the device, so that all takes longer. */
  isDownloading?: boolean;
  /** An empty note waits to be written in, unless it was opened unasked. */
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
  /** Where a new note was begun, if that is known. */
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
  /** To the list below the note; absent where it is beside it. */
  goBack: (() => void) | undefined;
  /** What has happened first that is a reason to ask how the user likes the app. */
  private appRaterTrigger: AppRaterTrigger | undefined;
  readonly manager: NoteEditorManager;
  readonly bars: EditorBars;
  readonly audio = new EditorAudio(this);
  readonly files = new EditorFiles(this);
  readonly find = new EditorFind(this);
  readonly opening = new EditorOpening(this);
  readonly updates = new EditorUpdates(this);
  readonly leaving = new EditorLeaving(this);
  /** The user has gone back from the note, and nothing that lay over it can still bring something. */
  hasGoneBack = false;
  /** One for each form that lies over the note, such as a contact's: it writes what the form says so far into the note. */
  readonly openForms = new Set<() => void>();
  readonly options: EditorOptions;
  readonly beginning: NewNote;
  /** Of a new note that no page has had yet. */
  readonly firstSession = newSessionID();
  private readonly store;
  /** Each page has its own: what it says while it is taken away still belongs there. */
  private readonly sessions = new WeakMap<EditorPage, EditorSession>();
  /** Also when its page has gone: what is given to it then comes to the end of the note. */
  latestSession: EditorSession | undefined;
  /** The last page's end, which comes before the note is opened again. */
  ending: Promise<void> | undefined;
  isInFront = true;
  isDark: boolean;
  fontScale: number;
  private stops: (() => void)[] | undefined;

  constructor(manager: NoteEditorManager, options: EditorOptions) {
    this.manager = manager;
    this.options = options;
    this.navigation = options.navigation;
    this.bars = new EditorBars(this, options.formattingBarOwner);
    this.isNew = !options.noteID;
    this.isDark = options.isDark;
    this.fontScale = options.fontScale;
    this.beginning = options.newNote ?? {};
    this.store = createStore<EditorState>({
      noteID: options.noteID,
      note: undefined,
      head: undefined,
      phase: this.isNew ? 'writing' : 'opening',
      isBeginningShown: false,
      isContentLoaded: false,
      isTitlePassed: false,
      isChecking: options.noteID !== undefined,
      isSlow: false,
      isChecked: false,
      isBodyFocused: false,
      isNoteEmpty: false,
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
      unsaved: undefined,
    });
  }

  get state(): EditorState {
    return this.store.get();
  }
  set(change: Partial<EditorState>): void {
    const before = this.state;
    const next = { ...before, ...change };
    if (before.phase === 'gone' && next.phase !== 'lacking') next.phase = 'gone';
    next.canEdit = next.note?.CommandPolicy.canEditContent !== false && next.phase !== 'gone';
    this.store.set(next);
    if (next.canEdit !== before.canEdit && this.session) {
      // The writing ends at once, and the screen says why.
      if (!next.canEdit) this.page?.send('setViewMode', true);
      this.page?.send('setActiveContent', next.canEdit);
    }
    if (next.phase !== before.phase) this.updates.compare();
  }
  /** As the page reports it, or in its place while there is none. */
  writingChanged(isWriting: boolean): void {
    if (this.state.phase === 'lacking') return;
    this.set({ phase: isWriting ? 'writing' : this.session ? 'reading' : 'opening' });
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

  /** Of a new note, what was typed and pasted before there was a text. */
  takeTyped: (() => Early) | undefined;

  /** From the first drawing on; gives back its end. */
  start(): () => void {
    const { noteID, loadStartedMeasurement } = this.options;
    if (this.isNew) this.takeTyped = claimEarly(this, this.firstSession);
    this.stops = [
      onItem(({ owner, payload }) => handleCustomItemEvent(this, owner, payload)),
      onPanelRequest(({ panel, ...request }) =>
        handleCustomItemEvent(this, request.owner, { ...request, kind: FormattingBarItemKind[panel] }),
      ),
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
            findWaiting(note.id).then(() => this.opening.sendFiles(note)),
            'A waiting file isn’t shown',
          );
      }),
      followUnsaved((noteID, unsaved) => {
        const isOwn = noteID === (this.state.noteID ?? this.session?.id);
        if (isOwn) this.set({ unsaved });
        return isOwn;
      }),
      onNoteEditorEvent(({ type }) => latestInFront === this && this.answerEvent(type)),
      // The app may never come to the front again.
      host().appState.onChange((state) => state !== 'active' && void this.session?.save()),
    ];
    this.options.newNoteSteps?.showWaiting();
    const firstTry = this.opening.open();
    if (noteID) {
      noteHeadQuery.execute({ id: noteID }).then(
        (head) => this.set({ head }),
        // The note itself tells what is wrong.
        () => {},
      );
      const check = checkForUpdates(noteID);
      void measured(MetricName.NoteEditorVelloraCheckUpdatesLoad, loadStartedMeasurement, check)
        .then(
          () => this.set({ isChecked: true }),
          (error) => logger.warn('Check for updates failed - note might be stale', error),
        )
        // The text may have come with the answer: that it isn't here is said only once it was looked for again.
        .then(() => firstTry)
        .then(() => this.opening.again())
        .finally(() => this.set({ isChecking: false, isSlow: false }));
    }
    const patience = setTimeout(
      () => this.opening.stopWaiting(),
      this.options.isDownloading ? LONGEST_WAIT_IN_DOWNLOAD_MS : LONGEST_WAIT_FOR_TEXT_MS,
    );
    return () => {
      clearTimeout(patience);
      for (const stop of this.stops ?? []) stop();
      // Who hasn't closed the message may not have seen it.
      if (this.state.unsaved) this.forgetUnsaved(false);
      if (this.appRaterTrigger) this.appRater?.showAppRater(this.appRaterTrigger);
      this.appRaterTrigger = undefined;
      this.stops = undefined;
      this.leaving.end();
      // The next letters are for something else, however far this note has come.
      this.takeTyped?.();
    };
  }
  /** Between the first drawing and the last. */
  get isShown(): boolean {
    return this.stops !== undefined;
  }

  /** Resolves when a new note has its id. */
  whenMade(): Promise<string> {
    // A new note that was left empty is made now, for what comes to it.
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
    if (isAnew) {
      this.leaveText();
      this.leavePage();
    }
    const page = new EditorPage(port, (notification, from) => this.hear(notification, from));
    this.page = page;
    this.files.connect(page);
    page.send('setDarkMode', this.isDark);
    if (isAnew) void this.opening.open();
  }

  /** The page has the note, which its session keeps from now on. */
  begin(page: EditorPage, session: EditorSession): void {
    this.sessions.set(page, session);
    this.latestSession = session;
  }

  leavePage(): void {
    const { page } = this;
    this.files.disconnect();
    this.opening.end();
    if (!page) return;
    const lastWords = page.close();
    // The note's queue must know of the end before the note can be opened again.
    this.ending = this.sessions.get(page)?.end(lastWords);
    this.page = undefined;
    this.isTitleFocused = false;
    const { phase } = this.state;
    // In the next page, people go on with what they were at.
    this.set({
      phase: phase === 'reading' ? 'opening' : phase,
      isBeginningShown: false,
      isContentLoaded: false,
      isTitlePassed: false,
      isBodyFocused: false,
    });
  }

  private hear({ name, info }: ToldNotification, from: EditorPage): void {
    if (isHeldBack(this, name)) return;
    type Handler = (editor: Editor, info: unknown, from: EditorPage) => void;
    (notificationHandlers[name] as Handler)(this, info, from);
  }

  setDark(isDark: boolean): void {
    if (isDark === this.isDark) return;
    this.isDark = isDark;
    this.page?.send('setDarkMode', isDark);
    void this.bars.loadPalettes();
  }

  setFontScale(fontScale: number): void {
    if (fontScale === this.fontScale) return;
    this.fontScale = fontScale;
    this.page?.send('setFontScale', fontScale);
  }

  /** False while another screen covers this one. */
  setInFront(isInFront: boolean): void {
    const isBack = isInFront && !this.isInFront;
    this.isInFront = isInFront;
    if (isInFront) latestInFront = this;
    this.updates.compare();
    if (isBack) this.sendPreferences();
  }

  /** The settings lie over the note in which they are to count. */
  private sendPreferences(): void {
    if (this.session) this.page?.send('setPreferences', editorPreferences());
  }

  /**
   * After the note was out of sight: the caret goes back to where it was. Where the keyboard isn't to come by itself, only a
   * tap into the text brings it, the first time.
   */
  resumeWriting(): void {
    if (!this.options.hideKeyboardOnOpen || this.hasWritten) this.goOnWriting();
  }
  goOnWriting(): void {
    const { phase, isFinding, isBodyFocused } = this.state;
    const { isInFront, page } = this;
    if (!isInFront || !page || phase !== 'writing' || isFinding || this.find.isOpening) return;
    if (!isBodyFocused && !this.isTitleFocused) page.send('focus', 'restore');
    this.takeEarlyKeys();
  }
  private takeEarlyKeys(): void {
    giveTyping({
      write: (letters) => insertEarlyText(this, letters),
      press: (shortcut) => this.page?.send('pressFirst', shortcut),
      paste: (files) => void editorPaste(this, { files }),
    });
  }

  // What becomes of the note

  created(noteID: string): void {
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
    this.opening.followNote();
    this.page?.send('setNoteGuid', noteID);
    this.options.onCreated(noteID);
  }

  fail(error: Error, session?: EditorSession): void {
    const noteID = session?.noteID;
    const told = noteID ?? session?.id ?? 'new';
    if (session?.isAtRisk) return tellOfFullDevice(told);
    if (answerLimitError(error, told)) return;
    if (!noteID) tellOfUnmade(told);
    else if (isNotFoundError(error)) {
      const message = 'Note not found during save, setting editor to perpetual read-only state';
      logger.error(`${message}: [${noteID}]:`, error);
      this.lose();
    }
  }

  /** All that was written is in the data layer. */
  saved(): void {
    // Also for who has closed the message.
    this.forgetUnsaved(true);
  }
  private forgetUnsaved(isSaved: boolean): void {
    for (const id of [this.session?.id, this.state.noteID]) if (id) forgetUnsaved(id, isSaved);
    if (!isSaved || this.state.unsaved?.endsWithSave) this.set({ unsaved: undefined });
  }

  lose(): void {
    this.set({ phase: 'gone' });
  }

  // What the user asks for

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

  /** Resolves when the writing has ended. */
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
    this.takeEarlyKeys();
  }
  /**
   * Runs an action that needs the caret but is asked for from outside, as by a tour: the caret goes into the text first,
   * without the keyboard.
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
    // The user can leave even if the page hangs.
    if (this.session) this.page?.ask('setViewMode', true).catch(() => this.writingChanged(false));
    else this.writingChanged(false);
  }
}
