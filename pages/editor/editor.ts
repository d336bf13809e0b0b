import { closeHistory, isHistoryTransaction, redoDepth, undoDepth } from 'prosemirror-history';
import type { Node as PMNode } from 'prosemirror-model';
import {
  type Command,
  EditorState,
  NodeSelection,
  type Plugin,
  type Selection,
  type Transaction,
} from 'prosemirror-state';
import { cellAround } from 'prosemirror-tables';
import type { Mapping } from 'prosemirror-transform';
import { EditorView, type NodeViewConstructor } from 'prosemirror-view';
import { DEFAULT_NOTE_CONTENT, extractResourceHashes, getAttribute, serializeQdml } from '../../qdml';
import { Arrivals } from './arrivals';
import { after, edgeBeyond, isEmptyDoc, textStart, writingStart } from './core/blocks';
import { Bookmarks } from './core/bookmarks';
import { safeStyle } from './core/colors';
import { el, insidesOf, isRightToLeft } from './core/dom';
import { icon } from './core/icons';
import { keepInSight, keepWhenTurned } from './core/keepInSight';
import { MovingSelection } from './core/MovingSelection';
import { NoteText } from './core/noteText';
import type { ReadTasks } from './core/reader';
import { type Notify, Reports } from './core/reports';
import { type Selected, selectedIn } from './core/selected';
import { withSelectionOf } from './core/selectionIn';
import { withStepsOf } from './core/stepsAfterNews';
import { StepEnds } from './core/undoSteps';
import { Writer } from './core/writer';
import { Focus } from './Focus';
import { referenceOf } from './features/attachments/media';
import { type MediaAttributes, Resources } from './features/attachments/Resources';
import { answerOtherDrops, clipboardEvents, leaveFilesToApp } from './features/clipboard/events';
import { reportFound } from './features/find/functions';
import { findAgain } from './features/find/matches';
import { reportHeadings } from './features/format/headings';
import { Head } from './features/head/Head';
import { DriveFiles } from './features/links/driveFiles';
import { setReading as setCardsReading } from './features/links/richLinkView';
import { Questions } from './features/questions/Questions';
import { TaskList } from './features/tasks/TaskList';
import { titleAfterUndo } from './features/templates/functions';
import { answerKey, answerTap } from './features/typing/taps';
import type {
  CeSetupConfig,
  CommonEditorResource,
  ContextRecord,
  NoteTaskGroup,
  PageTexts,
  Point,
  Snapshot,
  TypeBehind,
} from './protocol';

/** Marks a transaction that brings what belongs at a bookmark. */
const arrival = 'arrival';
interface Arrival {
  /** Of the bookmark. */
  id: string;
  /** The place behind what has come. The bookmark is there from then on. */
  selection: Selection;
}

/** What the features add to the editor. `allFeatures.ts` puts it together. */
export interface Features {
  /** `told` makes a key's command keep the chosen looks of the next letters. With a name, it tells what was done. */
  pluginsOf: (
    isOn: (rule: keyof TypeBehind) => boolean,
    told: (name: string | null, command: Command) => Command,
  ) => Plugin[];
  nodeViewsOf: (editor: Editor) => Record<string, NodeViewConstructor>;
  contextOf: (selected: Selected) => ContextRecord;
}

/** The note on the page: its document, its text, and what may be done with it. */
export class Editor {
  readonly view: EditorView;
  readonly head: Head;
  readonly focus: Focus;
  readonly resources: Resources;
  readonly notify: Notify;
  private readonly features: Features;
  config: CeSetupConfig = {};
  readonly tasks = new TaskList();
  readonly readTasks: ReadTasks = (id, element) => this.tasks.read(id, serializeQdml([element]));
  viewMode = true;
  private active = true;
  private editable = true;
  /** The note exists but its text isn't there yet: whatever was typed now would replace it. */
  private textMissing = true;
  private readonly writer: Writer;
  readonly clipboardWriter: Writer;
  private readonly text: NoteText;
  private readonly reports: Reports;
  private readonly plugins: Plugin[];
  /** Empty when the title is the person's own. */
  titleOfTemplate = '';
  readonly bookmarks = new Bookmarks();
  readonly arrivals = new Arrivals(this);
  readonly questions = new Questions();
  readonly drive = new DriveFiles(this.questions, (correlationId, resourceIds, makeConnection) =>
    this.notify('useGoogleDriveData', { correlationId, resourceIds, makeConnection }),
  );
  readonly names = el('div', { hidden: true });
  private readonly body: HTMLElement;
  private revision = 0;
  private shownAsEditing: boolean | undefined;

  constructor(root: HTMLElement, notify: Notify, features: Features) {
    this.notify = notify;
    this.features = features;
    this.resources = new Resources(
      ({ hash, reference, url }) => notify('resourceNeeded', { hash, reference, url }),
      (reference) => notify('uploadAgain', { reference }),
      (sound) => notify('lengthNeeded', sound),
    );
    const findMedia = (node: PMNode) => {
      const { hash, mime } = this.resources.find(node.attrs as MediaAttributes);
      const found = node.attrs.hash || hash;
      return found ? { hash: found, type: node.attrs.type || mime || 'application/octet-stream' } : undefined;
    };
    this.writer = new Writer(findMedia);
    this.clipboardWriter = new Writer(findMedia, true);
    this.text = new NoteText(this.writer, this.readTasks);
    this.reports = new Reports(notify, {
      change: () => ({ revision: this.revision, isEmpty: this.isEmpty }),
      takeBlocks: () => this.text.takeChanges(),
      sendTasks: () => this.sendTasks(),
      undo: () => this.undoState,
      context: () => this.context(),
    });
    this.head = new Head(
      notify,
      (newLine) => this.focus.giveAtStart(newLine),
      () => this.reports.sendUndo(),
    );
    this.focus = new Focus(this);
    this.body = el('div', { id: 'qd-note' });
    const templates = el(
      'button',
      { className: 'label templates', type: 'button' },
      icon('template'),
      el('span'),
    );
    templates.onclick = () => notify('activateapp', { app: 'templatemanager', payload: {} });
    this.body.append(templates);
    root.append(this.head.dom, this.body, this.names);
    // While the note is only read, the focus is usually on nothing in it.
    document.addEventListener('keydown', (event) => answerKey(this, event));

    const isOn = (rule: keyof TypeBehind) => this.config.rte?.typebehind?.[rule] !== false;
    this.plugins = features.pluginsOf(isOn, (name, command) => (before, ...args) => {
      const isDone = command(before, ...args);
      this.keepChosenMarks(before);
      // Keys count as the toolbar.
      if (isDone && name) this.tell(name, 'note>toolbar');
      return isDone;
    });
    this.view = new EditorView(this.body, {
      state: this.stateOf(DEFAULT_NOTE_CONTENT),
      editable: () => this.editing,
      scrollMargin: this.focus.caretMargin,
      scrollThreshold: this.focus.caretMargin,
      dispatchTransaction: (tr) => this.dispatch(tr),
      nodeViews: features.nodeViewsOf(this),
      attributes: () => ({
        'aria-multiline': 'true',
        'aria-readonly': String(!this.editing),
        role: 'textbox',
        autocapitalize: 'sentences',
      }),
      handleKeyDown: (view, event) => {
        const isFirst = !edgeBeyond(view.state.selection.$head, -1);
        const isUp = event.key === 'ArrowUp' && !event.shiftKey && isFirst && view.endOfTextblock('up');
        if (!isUp || this.head.title.readOnly) return false;
        this.focus.give('title');
        return true;
      },
      handleDOMEvents: {
        focus: () => this.focus.bodyChanged(true),
        blur: () => this.focus.bodyChanged(false),
        ...clipboardEvents(this),
        mousedown: (_, event) => {
          // A tap on a check box neither moves the caret nor raises the keyboard.
          const onBox = (event.target as Element).closest?.('.box[tabindex]');
          if (onBox) event.preventDefault();
          return !!onBox;
        },
      },
    });
    keepWhenTurned(this.view, this.focus.caretMargin);
    this.head.title.addEventListener('paste', (event) => leaveFilesToApp(this, event));
    answerOtherDrops(this);
    root.addEventListener('click', (event) => answerTap(this, event));
    for (const event of ['compositionstart', 'compositionend'])
      document.addEventListener(event, () => notify('composing', this.view.composing));
    for (const event of ['visibilitychange', 'freeze']) document.addEventListener(event, () => this.flush());
    window.addEventListener('pagehide', () => this.flush());
    this.applyMode();
  }

  /** Without its text, a note counts as filled: nothing may offer to fill it. */
  get isEmpty(): boolean {
    return !this.textMissing && isEmptyDoc(this.view.state.doc);
  }

  get texts(): PageTexts {
    return this.config.global?.texts ?? {};
  }

  get editing(): boolean {
    return !this.viewMode && this.canEdit;
  }

  get canEdit(): boolean {
    return this.active && this.editable && !this.textMissing;
  }

  /** Whether the content may change at all, also while a dialog covers the page. */
  get isEditable(): boolean {
    return this.editable && !this.textMissing;
  }

  /**
   * Takes in where the caret is now. The browser tells it with a delay, and a command that the app sends in between
   * would work on the old place.
   */
  readSelection(): void {
    insidesOf(this.view).domObserver.flush();
  }

  // Content

  /** The last one that isn't just a text that was loaded. */
  writtenRevision = 0;
  private stateOf(qdml: string): EditorState {
    const { doc, rootAttributes } = this.text.load(qdml, ++this.revision);
    this.body.style.cssText = safeStyle(getAttribute(rootAttributes, 'style') ?? '');
    const selection = this.config.note?.newNote ? writingStart(doc) : textStart(doc);
    return EditorState.create({ doc, selection, plugins: this.plugins });
  }

  /**
   * A new text, with an empty history unless it is a newer one of the same note. Reports nothing but the state of its bars:
   * what is still held back belongs to the old text, and the app would take it for a change of the new one. False when the
   * text can't be shown. One that isn't whole can only be looked at.
   */
  load(qdml: string | undefined, isNewer = false, isWhole = true): boolean {
    const before = isNewer && !this.textMissing ? this.view.state : undefined;
    const showAgain = before && keepInSight(this.view);
    this.reports.forget();
    // Stays so if the text can't be read: the old one must never be saved into the new note.
    this.textMissing = true;
    let isShown = true;
    let mapping: Mapping | undefined;
    try {
      const state = this.stateOf(qdml ?? DEFAULT_NOTE_CONTENT);
      // The view asks here whether it can be written in.
      this.textMissing = qdml === undefined || !isWhole;
      const newer = before && withStepsOf(before, state);
      const isWriting = !this.viewMode && document.hasFocus() && this.view.hasFocus();
      const now = newer ? withSelectionOf(before, newer, isWriting) : state;
      mapping = newer?.mapping;
      // A dialog or a file may still want to come back to its place.
      if (mapping) this.bookmarks.map(mapping);
      else this.bookmarks.clear();
      const found = isNewer && this.view.state;
      this.view.updateState(found ? now.apply(findAgain(found, now)) : now);
    } catch (error) {
      console.error('The text cannot be shown', error);
      isShown = false;
      this.textMissing = true;
      this.bookmarks.clear();
      this.view.updateState(this.stateOf(DEFAULT_NOTE_CONTENT));
    }
    this.tasks.start(this.view.state.doc);
    this.applyMode();
    this.reportState();
    reportHeadings(this);
    if (isNewer) reportFound(this);
    showAgain?.(mapping);
    return isShown;
  }

  private readonly stepEnds = new StepEnds();
  private dispatch(tr: Transaction): void {
    const before = this.view.state;
    if (tr.docChanged && !isHistoryTransaction(tr)) {
      // Undo gives the selected words back, and would else take along what was written just before.
      const isInstead = !before.selection.empty && !this.view.composing;
      if (this.stepEnds.isBefore(tr, this.view.composing) || isInstead) closeHistory(tr);
    }
    const { state, transactions } = before.applyTransaction(tr);
    this.view.updateState(state);
    if (transactions.some(({ docChanged }) => docChanged)) {
      this.text.update(state.doc, ++this.revision);
      this.writtenRevision = this.revision;
      this.focus.hasChangedUnseen ||= !document.hasFocus();
      for (const one of transactions) {
        this.bookmarks.map(one.mapping);
        const come: Arrival | undefined = one.docChanged ? one.getMeta(arrival) : undefined;
        if (come) this.bookmarks.moveTo(come.id, come.selection, state);
      }
      this.reports.textChanged();
      this.arrivals.look();
    }
    if (state.doc.attrs.headings !== before.doc.attrs.headings) reportHeadings(this);
    this.reportState();
    if (isHistoryTransaction(tr)) titleAfterUndo(this);
  }

  /** Changes the note if it may be changed. */
  run(command: Command, name: string, from?: string): boolean {
    if (!this.editing) {
      this.notify('actionDenied', { command: name });
      return false;
    }
    if (from) this.tell(name, from);
    // Undo takes back what a button has done, and nothing that was written before or after.
    this.endUndoStep();
    const before = this.view.state;
    const isDone = command(before, this.view.dispatch, this.view);
    this.keepChosenMarks(before);
    this.endUndoStep();
    return isDone;
  }
  /** What was chosen for the next letters still counts once their line has become an item, was indented or the like. */
  private keepChosenMarks({ storedMarks: chosen, selection }: EditorState): void {
    const { storedMarks, selection: now, tr } = this.view.state;
    const line = now.$from.parent;
    // The next cell of a table is another place.
    const cell = cellAround(selection.$from);
    if (cell && cell.pos !== cellAround(now.$from)?.pos) return;
    if (chosen && !storedMarks && line.content.eq(selection.$from.parent.content))
      this.view.dispatch(tr.setStoredMarks(line.type.allowedMarks(chosen)));
  }
  private tell(action: string, label: string): void {
    if (this.config.analytics) this.notify('analytics', { category: 'note-formatting', action, label });
  }
  private endUndoStep(): void {
    this.view.dispatch(closeHistory(this.view.state.tr));
  }

  /** Remembers where the caret is. */
  bookmark(id: string): void {
    const { selection, storedMarks } = this.view.state;
    this.bookmarks.set(
      id,
      selection,
      this.focus.lastArea === 'title' ? this.head.place : undefined,
      storedMarks,
    );
  }

  /** Selects what the bookmark remembers. False when its text is gone. */
  comeBackTo(id: string): boolean {
    const selection = this.bookmarks.find(id, this.view.state);
    if (selection) this.view.dispatch(this.view.state.tr.setSelection(selection));
    return selection !== undefined;
  }

  /**
   * For what took a while to come: neither the caret nor what was written since is touched. More of it belongs behind it, so
   * the bookmark is there afterwards; it stays where it is if the command does nothing.
   */
  runAt(id: string | undefined, command: Command): void {
    const { state } = this.view;
    const place = this.bookmarks.left(id, state);
    const put = (tr: Transaction, selection: Selection) => {
      if (id !== undefined) tr.setMeta(arrival, { id, selection } satisfies Arrival);
      this.view.dispatch(tr);
    };
    if (!place) {
      command(state, (tr) => {
        // What was chosen for the next letters counts behind it, too.
        if (state.storedMarks && !tr.storedMarks)
          tr.setStoredMarks(tr.selection.$from.parent.type.allowedMarks(state.storedMarks));
        put(tr, tr.selection);
      });
      return;
    }
    const marks = id === undefined ? null : this.bookmarks.marks(id);
    const tr = after(state, state.tr.setSelection(place).setStoredMarks(marks), command);
    if (!tr) return;
    const end = tr.selection;
    const selected = new MovingSelection(state.selection);
    selected.map(tr.mapping);
    // The next letter takes the place of what is selected, but never of what has just come.
    const kept = selected.isWhole ? (selected.in(tr.doc) ?? state.selection.map(tr.doc, tr.mapping)) : end;
    // What was chosen there for the next letter still counts.
    tr.setSelection(kept).setStoredMarks(selected.isWhole ? state.storedMarks : null);
    // Whoever writes sees where, however much comes above.
    if (this.view.hasFocus()) tr.scrollIntoView();
    // Undo takes it back alone. Whoever was going through their steps just then can still go on to the later ones.
    put(redoDepth(state) ? tr.setMeta('addToHistory', false) : closeHistory(tr), end);
  }

  /** Reports changed tasks. Call it before a new text comes: what was written in them counts all the same. */
  sendTasks(): void {
    const tasks = this.tasks.takeChanges(this.view.state);
    if (tasks) this.notify('tasksChanged', tasks);
  }

  get taskGroups(): NoteTaskGroup[] {
    return this.textMissing ? [] : this.tasks.all(this.view.state.doc);
  }
  updateTasks(groups: readonly NoteTaskGroup[], revision: number): boolean {
    this.sendTasks();
    if (!this.arrivals.canTakeTasks(groups)) return false;
    const kept = this.tasks.keepWritten(this.view.state, groups, revision);
    if (kept) {
      // The app hears of the new task, and compares again.
      this.view.dispatch(kept);
      return false;
    }
    // While somebody chooses a due date for the line, the app has the focus.
    const isWriting = this.view.hasFocus() || this.questions.areOpen;
    const tr = this.tasks.update(this.view.state, groups, revision, isWriting);
    if (!tr) return false;
    if (tr.docChanged) this.view.dispatch(tr);
    this.tasks.updated(this.view.state.doc);
    return true;
  }

  /** Sends everything that was held back: the page may be gone in a moment. */
  flush(): void {
    this.reports.flush();
    this.head.flush();
  }

  /** Empty, and never saved, as long as the note's own text isn't there. */
  qdml(): string {
    return this.textMissing ? '' : this.text.read();
  }

  snapshot(): Snapshot {
    this.reports.sendBlocks();
    if (this.textMissing)
      return { revision: this.revision, qdml: '', resources: [], taskGroups: this.taskGroups };
    const qdml = this.text.rebase();
    // The next change is news again, so it is reported at once.
    this.reports.forgetChange();
    return { revision: this.revision, qdml, resources: this.attachments(qdml), taskGroups: this.taskGroups };
  }

  /** Also those within locked blocks: an attachment that isn't listed would be dropped from the note. */
  attachments(qdml = this.qdml()): CommonEditorResource[] {
    return [...extractResourceHashes(qdml)].map((hash) => {
      const {
        blob: _,
        recognition: __,
        ...resource
      } = this.resources.find({ hash, type: '', style: '', rest: '' });
      return resource;
    });
  }

  // Reports

  private reportState(): void {
    const { state } = this.view;
    this.body.classList.toggle('empty', this.isEmpty && state.doc.childCount === 1);
    this.reports.stateChanged();
  }
  /** Of whatever has the caret: the title or the text. */
  private get undoState() {
    const { state } = this.view;
    return this.head.hasFocus
      ? this.head.stepState
      : { canUndo: undoDepth(state) > 0, canRedo: redoDepth(state) > 0 };
  }
  sendContext(): void {
    this.reports.sendContext();
  }
  context() {
    const { imageConfig, richlinkConversion = true } = this.config.rte ?? {};
    const selected = selectedIn(this.view.state, {
      isRightToLeft: (pos) => !this.view.isDestroyed && isRightToLeft(this.view, pos),
      edit: this.isEditable,
      annotate: imageConfig?.annotate !== false,
      ink: imageConfig?.ink !== false,
      richlinks: richlinkConversion,
      resourceOf: (node) => this.resourceOf(node),
    });
    return this.features.contextOf(selected);
  }

  resourceOf(node: PMNode): CommonEditorResource {
    const { blob: _, recognition: __, ...resource } = this.resources.find(node.attrs as MediaAttributes);
    return { ...resource, reference: referenceOf(node) };
  }

  // Mode

  setActive(active: boolean): void {
    this.active = active;
    this.applyMode();
  }

  setEditable(editable: boolean): void {
    this.editable = editable;
    if (!editable && !this.viewMode) this.setViewMode(true);
    this.applyMode();
  }

  setViewMode(viewMode: boolean, focus = false, point?: Point): void {
    if (!viewMode && !this.isEditable) {
      this.notify('actionDenied', { command: 'setViewMode' });
      return;
    }
    const isNew = viewMode !== this.viewMode;
    if (isNew) {
      this.viewMode = viewMode;
      this.notify('viewMode', viewMode);
      this.applyMode();
    }
    if (viewMode) {
      this.focus.blur();
      // What was selected for writing would stay marked.
      if (isNew) getSelection()?.removeAllRanges();
    } else if (focus) {
      if (isNew && !point && this.editing && this.focus.lastArea === 'notebody') this.focus.showCaret();
      this.focus.give('restore', true, point);
    }
  }

  private applyMode(): void {
    const { editing } = this;
    // A note that can only be read may have nothing else to which Tab could lead, and would stay as far as it is scrolled.
    const root = this.body.parentElement!;
    if (this.canEdit) root.removeAttribute('tabindex');
    else root.tabIndex = 0;
    // Asking the view again takes a while in a long note.
    if (editing === this.shownAsEditing) return;
    this.shownAsEditing = editing;
    if (!editing) {
      // Ends the word that is still open. A view that can't be written in wouldn't hear of it, and wait for ever.
      this.focus.blur();
      this.readSelection();
    }
    document.documentElement.dataset.mode = editing ? 'edit' : 'view';
    this.resources.setReading(!editing);
    setCardsReading(this.view.dom, !editing);
    this.head.title.readOnly = !editing;
    this.head.title.tabIndex = editing ? 0 : -1;
    // Asks `editable` again.
    this.view.setProps({});
  }

  selectNodeAt(pos: number): void {
    const { tr, doc } = this.view.state;
    this.view.dispatch(tr.setSelection(NodeSelection.create(doc, pos)).scrollIntoView());
  }
}
