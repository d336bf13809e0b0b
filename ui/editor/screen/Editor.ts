import { useSyncExternalStore } from 'react';
import { isNotFoundError } from '../../../core/errors';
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
import { observe } from '../../data/client';
import { movedNoteQuery, noteRestoreMutation } from '../../data/documents';
import { beginMeasurement, type Measurement, MetricName } from '../../data/measurements';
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
import { isFocusInBars } from '../bars/keysInBars';
import { FormattingBarItemKind } from '../bars/kinds';
import {
  type EditorNote,
  LONGEST_WAIT_FOR_TEXT_MS,
  LONGEST_WAIT_IN_DOWNLOAD_MS,
  type NewNote,
  noteEditorDataQuery,
  noteHeadQuery,
} from '../documents';
import { EditorPage, type ToldNotification } from '../page/EditorPage';
import { checkForUpdates } from '../session/checkForUpdates';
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
  /** A new note can be edited from the start. Everything that is typed before its page is loaded is inserted later. */
  | 'writing'
  /** The note was deleted. Its text is still shown, but can't be changed. */
  | 'gone';

/** What the editor's components draw. */
interface EditorState {
  /** Absent as long as a new note isn't made. */
  noteID: string | undefined;
  /** The note as the data layer has it now. */
  note: EditorNote | undefined;
  /** Title and place of the note, which are known before the rest. */
  head: { label: string; isUntitled: boolean; parent: { label: string } | null } | undefined;
  phase: EditorPhase;
  /** The page shows the first screens of the text. The rest of a long one comes a little later. */
  isBeginningShown: boolean;
  /** The page has the whole text. */
  isContentLoaded: boolean;
  /** The title has been scrolled away. */
  isTitlePassed: boolean;
  /** The service is being asked for a newer text, or for a missing one. */
  isChecking: boolean;
  /** The service hasn't answered for so long that the user is told. */
  isSlow: boolean;
  /** The service has answered the request for the note. */
  isChecked: boolean;
  isBodyFocused: boolean;
  /** There is no text yet, so templates are offered. */
  isNoteEmpty: boolean;
  undo: { canUndo: boolean; canRedo: boolean };
  canEdit: boolean;
  /** The panel for finding is open. */
  isFinding: boolean;
  findResults: FindResults;
  /** Files are being stored. Until then, the note can't be left. */
  isUploading: boolean;
  /** A recording is in progress. Editing doesn't end before it. */
  isRecording: boolean;
  /** Touches are blocked, since they would disturb something. */
  isBlocked: boolean;
  /** What is being printed. */
  printout: Printout | undefined;
  /** A single element of the note fills the page. */
  isFullSize: boolean;
  /** The user has searched for something that the note doesn't contain. */
  hasFoundNothing: boolean;
  unsaved: UnsavedNews | undefined;
}

/** The editor to which requests of screens over the note belong. */
let latestInFront: Editor | undefined;

const LONGEST_WAIT_FOR_CARET_MS = 1000;

interface EditorOptions {
  /** Undefined for a new note, which is created with the first change. */
  noteID?: string | undefined;
  newNote?: NewNote | undefined;
  /** The account is still being downloaded, so everything takes longer. */
  isDownloading?: boolean;
  /** Opens an empty note without the keyboard, because the user hasn't asked for it. */
  hideKeyboardOnOpen: boolean;
  /** The templates are above the tools, so the page needn't offer them. */
  hasTemplateBar: boolean;
  /** Started when the user opened the note. */
  loadStartedMeasurement?: Measurement | undefined;
  fontScale: number;
  isDark: boolean;
  /** The words of the search that led to the note. */
  searchRequest?: string | undefined;
  /** The id by which a tour finds the formatting bar. */
  formattingBarOwner?: string | undefined;
  navigation: Navigation;
  /** The place where a new note was begun, if it is known. */
  initialLocation?: NotePosition | undefined;
  /** What a new note should begin with, besides its text. */
  newNoteSteps?: NewNoteSteps | undefined;
  showEvent: ShowEvent;
  onCreated(noteID: string): void;
}

/**
 * An open note: its page, its session, and everything that is known about both. It exists outside of React. Components draw
 * parts of its state, and the reports of the page go through the table in `notifications.ts`.
 */
export class Editor {
  readonly isNew: boolean;
  page: EditorPage | undefined;
  titleInPage = '';
  isTitleFocused = false;
  /** Whether the caret has been in the text. */
  hasWritten = false;
  /** The screen's, as it is now. */
  navigation: Navigation;
  /** Set by the screen, like `navigation`. */
  appRater: AppRater | undefined;
  /** Goes back to the list. Undefined if the list is beside the note. */
  goBack: (() => void) | undefined;
  /** The first reason to ask how the user likes the app. */
  private appRaterTrigger: AppRaterTrigger | undefined;
  readonly manager: NoteEditorManager;
  readonly bars: EditorBars;
  readonly audio = new EditorAudio(this);
  readonly files = new EditorFiles(this);
  readonly find = new EditorFind(this);
  readonly opening = new EditorOpening(this);
  readonly updates = new EditorUpdates(this);
  readonly leaving = new EditorLeaving(this);
  /** The user has invited people to the note, or taken a link to it. */
  isGivenAway = false;
  /** The user has left the note, and no screen over it can add anything any more. */
  hasGoneBack = false;
  /**
   * A function for each open form over the note, such as a contact's. It writes the present contents of the form into the
   * note.
   */
  readonly openForms = new Set<() => void>();
  readonly options: EditorOptions;
  readonly beginning: NewNote;
  /** The id of the first session. Everything that a new note gets before its page is loaded belongs to that. */
  readonly firstSession = newSessionID();
  private readonly store;
  /** The session of each page. A page that is being removed may still send something that belongs to its own. */
  private readonly sessions = new WeakMap<EditorPage, EditorSession>();
  /** Stays after its page was removed. Anything that is given to it then is added to the end of the note. */
  latestSession: EditorSession | undefined;
  /** Resolves once the last page has ended. The note isn't opened again before that. */
  ending: Promise<void> | undefined;
  /** Ends once the page can be set up. */
  readonly untilReady: Measurement;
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
    this.untilReady = beginMeasurement(MetricName.NoteEditorCEReady, options.loadStartedMeasurement);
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
      const isWrittenInTrash = !next.canEdit && next.phase === 'writing' && next.note?.inTrash;
      if (isWrittenInTrash && this.session.hasUnsettledChanges) void this.bringBack(next.note!.id);
      else {
        this.applyCanEdit();
        if (!next.canEdit && before.note) this.showWhenMoved(before.note);
      }
    }
    if (next.phase !== before.phase) this.updates.compare();
  }
  /** The user was writing when the note was closed to them. */
  private isInterrupted = false;
  private applyCanEdit(): void {
    const { canEdit, phase } = this.state;
    if (!canEdit) {
      this.isInterrupted = phase === 'writing';
      // Stop editing at once. The screen explains why.
      this.page?.send('setViewMode', true);
    }
    this.page?.send('setActiveContent', canEdit);
    if (canEdit && this.isInterrupted) this.writeAgain();
  }
  /**
   * Another device has moved the note to the trash. Saving the last words would bring it back anyway, so do that first, and
   * let the user go on writing.
   */
  private async bringBack(noteID: string): Promise<void> {
    try {
      await noteRestoreMutation.execute({ note: noteID, isForWords: true });
    } catch (error) {
      logger.warn(`[${noteID}] stays in the trash`, error as Error);
      const moved = await movedNoteQuery.execute({ id: noteID }).catch(() => null);
      if (!moved || !this.isShown) return this.applyCanEdit();
      // It has left the business. What is typed on in this page reaches the new note, which opens once that has ended: in
      // another page, the caret would be lost.
      this.opening.followMoved(moved);
      await this.whenWritten();
      await this.showMoved(moved);
    }
  }
  /** Another device may have moved the note to another account. The new one may arrive after the old one is gone. */
  private showWhenMoved({ id, created }: EditorNote): void {
    const look = async (moved: string) => {
      // Words whose note was gone are in a newer one of their own, which has other readers.
      if ((await noteEditorDataQuery.execute({ id: moved })).created === created) await this.showMoved(moved);
    };
    const follow = observe(movedNoteQuery, { id });
    this.stops?.push(
      follow((moved) => moved && void logAndDiscardError(look(moved), 'A moved note isn’t shown')),
    );
  }
  private async showMoved(noteID: string): Promise<void> {
    await this.leaving.save();
    if (this.isShown) this.navigation.setParams({ noteID });
  }
  /** Called when the page reports that editing has begun or ended, or by the app while there is no page. */
  writingChanged(isWriting: boolean): void {
    if (this.state.phase === 'lacking') return;
    this.set({ phase: isWriting ? 'writing' : this.session ? 'reading' : 'opening' });
  }
  /** Whether there is no text to show, and none is being loaded. */
  get isUnavailable(): boolean {
    return this.state.phase === 'lacking' && !this.state.isChecking;
  }
  /** Reads a part of the state. The component is only drawn again when that changes. */
  use<T>(slice: (state: EditorState) => T): T {
    // biome-ignore lint/correctness/useHookAtTopLevel: it is a hook by another name
    return useSyncExternalStore(this.store.follow, () => slice(this.state));
  }

  /** Returns what was typed and pasted for a new note before there was a page. */
  takeTyped: (() => Early) | undefined;

  /** Call it after the first drawing. Returns a function that ends it. */
  start(): () => void {
    const { noteID, loadStartedMeasurement } = this.options;
    if (this.isNew) this.takeTyped = claimEarly(this, this.firstSession);
    const { events, appState } = host();
    // The keyboard's movement takes the panels that are beside it out of place.
    const dismissPopovers = () => void (this.bars.shouldShowPopupModals && this.bars.dismissAllPanels());
    this.stops = [
      events.on('imeOpen', dismissPopovers),
      events.on('imeClosed', dismissPopovers),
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
      // Save now, since the app may never come to the front again.
      appState.onChange((state) => state !== 'active' && void this.session?.save()),
    ];
    this.options.newNoteSteps?.showWaiting();
    const firstTry = this.opening.open();
    if (noteID) {
      noteHeadQuery.execute({ id: noteID }).then(
        (head) => this.set({ head }),
        // The note itself shows what is wrong.
        () => {},
      );
      const check = checkForUpdates(noteID);
      void measured(MetricName.NoteEditorVelloraCheckUpdatesLoad, loadStartedMeasurement, check)
        .then(
          () => this.set({ isChecked: true }),
          (error) => logger.warn('Check for updates failed - note might be stale', error),
        )
        // The text may have come with the answer. Look for it again before telling the user that it is missing.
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
      // If the user hasn't closed the message, they may not have seen it. So it may be shown again.
      if (this.state.unsaved) this.forgetUnsaved(false);
      if (this.appRaterTrigger) this.appRater?.showAppRater(this.appRaterTrigger);
      this.appRaterTrigger = undefined;
      this.stops = undefined;
      this.leaving.end();
      // Letters that are typed from now on belong to something else, whatever the state of this note is.
      this.takeTyped?.();
    };
  }
  /** True from the first drawing to the last. */
  get isShown(): boolean {
    return this.stops !== undefined;
  }

  /** Resolves with the id of a new note once it was created. */
  whenMade(): Promise<string> {
    // If a new note was left empty, create it now, since something is about to be added.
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

  /** Remembers a reason to ask for a rating. The question itself waits until the note is left. */
  considerRating(triggerOf: (appRater: AppRater) => AppRaterTrigger | undefined): void {
    if (this.appRater) this.appRaterTrigger ??= triggerOf(this.appRater);
  }

  // The page

  get session(): EditorSession | undefined {
    return this.page && this.sessions.get(this.page);
  }
  /** Also works for a page that is being removed. */
  sessionOf(page: EditorPage): EditorSession | undefined {
    return this.sessions.get(page);
  }

  /** Called for each page that was loaded. If a page reloads by itself, it gets the note as it is then. */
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

  /** Connects the page with its session, which saves the note from now on. */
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
    // The next opening of the note must wait for this, so tell its queue now.
    this.ending = this.sessions.get(page)?.end(lastWords);
    this.page = undefined;
    this.isTitleFocused = false;
    const { phase } = this.state;
    // The next page continues in the same mode.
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

  /** Call it with false while another screen covers this one. */
  setInFront(isInFront: boolean): void {
    const isBack = isInFront && !this.isInFront;
    this.isInFront = isInFront;
    if (isInFront) latestInFront = this;
    this.updates.compare();
    if (isBack) this.sendPreferences();
  }

  /** The user may change the settings over an open note, where they must apply at once. */
  private sendPreferences(): void {
    if (this.session) this.page?.send('setPreferences', editorPreferences());
  }

  /**
   * Restores the caret after the note was covered. If the keyboard shouldn't appear by itself, it only appears with the next
   * tap into the text.
   */
  resumeWriting(): void {
    if (!this.options.hideKeyboardOnOpen || this.hasWritten) this.goOnWriting();
  }
  /** Goes on after the page was only read for a while. */
  writeAgain(): void {
    // Before it answers, the page reports earlier steps, the last of which may have ended the writing.
    const begun = this.page?.askUntilGone('setViewMode', false).then(() => this.goOnWriting());
    if (begun) void logAndDiscardError(begun, 'The caret doesn’t come back');
  }
  goOnWriting(): void {
    const { phase, isFinding, isBodyFocused } = this.state;
    const { isInFront, page } = this;
    if (!isInFront || !page || phase !== 'writing' || isFinding || this.find.isOpening) return;
    // If another screen covers the text, Firefox doesn't report that it has lost the focus.
    const isElsewhere = document.activeElement?.tagName !== 'IFRAME' && !isFocusInBars();
    if (isElsewhere || (!isBodyFocused && !this.isTitleFocused)) page.send('focus', 'restore');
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

  /** Everything is saved. */
  saved(): void {
    // Do this even if the user has closed the message.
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

  /** Resolves once the user has stopped editing. */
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

  /** Call it when the page can take what a new note should begin with. */
  takeFirstSteps(): void {
    this.options.newNoteSteps?.take(this);
  }
  /** Call it when something else has the focus. */
  leaveText(): void {
    this.set({ isBodyFocused: false });
    this.bars.leave();
  }
  startWriting(): void {
    this.page?.send('setViewMode', false, true);
    this.takeEarlyKeys();
  }
  /**
   * Runs an action that needs the caret, but isn't started from the text, for example by a tour. First moves the caret into
   * the text, without showing the keyboard.
   */
  withCaret(action: () => void): void {
    const isThere = () => this.state.isBodyFocused && this.bars.currentContext !== undefined;
    if (isThere()) return action();
    // Otherwise a note that has just been closed to the user would look as if it could be written in.
    if (!this.state.canEdit) return;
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
    // Don't wait for the answer, so that the user can leave even if the page doesn't respond.
    if (this.session) this.page?.ask('setViewMode', true).catch(() => this.writingChanged(false));
    else this.writingChanged(false);
  }
}
