import type { Contact } from '../../../qdml';
import type {
  CommonEditorContentFormat,
  CommonEditorFocusArea,
  CommonEditorFocusField,
  CommonEditorFontFamily,
  CommonEditorGoogleServicesConnectivityEnum,
  CommonEditorHeading,
  CommonEditorHighlight,
  CommonEditorStyleJustify,
  CommonEditorTableVerticalAlignment,
} from './enumerations';
import type { CommonEditorResource, GallerySelection, ResourceItem, ResourceViewAs } from './resources';
import type { CeSetupConfig, CeUser, EditorPreferences, InputMeta, NoteHeader } from './setup';
import type { NoteReminder, NoteTask, NoteTaskGroup } from './tasks';

/**
 * Text, attachments and tasks of one revision. Taking one makes its text the base of the following `BlockChanges`.
 * `qdml` is "" while an existing note was set up without its text: don't save that.
 */
export interface Snapshot {
  revision: number;
  qdml: string;
  /** In the order of the text, each hash once. Placeholders of files that are still loading aren't included. */
  resources: CommonEditorResource[];
  taskGroups: NoteTaskGroup[];
}

export interface FindResults {
  total: number;
  readwrite: number;
  readonly: number;
  index: number;
}

export interface FindOptions {
  matchCase?: boolean;
  forceFind?: boolean;
}

export interface ClipboardContent {
  plain?: string;
  html?: string;
  resources?: CommonEditorResource[];
}

export interface PasteItem {
  type: 'text/plain' | 'text/html';
  value: string;
}

/** What a template brings into a note. */
export interface TemplatePayload {
  /** Only used if the note has no title yet. */
  title: string;
  qdml: string;
  /** The tasks of the groups that the text names. */
  taskGroups?: readonly NoteTaskGroup[];
  /** Files that are still loading. Wherever the text shows their hashes, they get placeholders with their references. */
  resources?: readonly CommonEditorResource[];
}

export interface GoogleDriveData {
  correlationId: string;
  connectivity: CommonEditorGoogleServicesConnectivityEnum;
  metadata: unknown[];
}

/** Window coordinates of a tap that is to place the caret. */
export interface Point {
  x: number;
  y: number;
}

export type QueryName =
  | 'highlight'
  | 'heading'
  | 'fontfamily'
  | 'insertorderedlist'
  | 'justifycenter'
  | 'tablealign'
  | 'forecolorpalette'
  | 'tablecellcolorpalette'
  | 'content'
  | 'resources'
  | 'resourceviewas'
  | 'copy'
  | 'cut';

/** Where a tap came from, for analytics: "note>toolbar", "note>object-bar". */
type From = string | undefined;

/** A part of a typeface, with the letters that it is for. */
export interface LetterFace {
  family: string;
  weight: string;
  style: string;
  unicodeRange: string;
  data: ArrayBuffer;
}

/** The functions of the page: `fn` of a command is a name, `args` its arguments. */
export interface PageFunctions {
  /**
   * Shows a note. If the page has shown another one, call `cleanup` first, or unsent changes are lost. Returns false if the
   * text can't be shown. The page then accepts no input, and its snapshots are empty.
   */
  setup(config: CeSetupConfig): boolean;
  getVersion(): string;
  /**
   * Sends all changes that were held back, ends open questions and releases the images. The text can still be read
   * afterwards.
   */
  cleanup(): void;
  /** False: no caret and no input for now; scrolling and links work. */
  setActiveContent(active: boolean): void;
  /** False: read-only for good; `setViewMode(false)` then changes nothing. */
  setEditableContent(editable: boolean): void;
  /** Answered by "viewMode", then "focusChanged". With `focus` the caret goes to `point`, else to where it was. */
  setViewMode(viewMode: boolean, focus?: boolean, point?: Point): void;
  /**
   * Passes on a tap that the app got because the page wasn't ready yet. If the user hadn't seen the note by then, the tap
   * places the caret, whatever is there.
   */
  tap(point: Point, isSeen: boolean): void;
  isInViewMode(): boolean;
  /** If `keyboard` is false, the caret appears without the keyboard. */
  focus(area: CommonEditorFocusArea, keyboard?: boolean): void;
  blur(): void;
  /** Free space at the end of the page, above which the caret is kept. */
  setKeyboardOffset(height: number): void;
  /** Scrolls so that the caret stands above this line of the window, without adding space. */
  keepCaretAbove(line: number): void;
  setDarkMode(on: boolean): void;
  /** How much larger than usual the user wants texts, as in `env.fontScale`. */
  setFontScale(scale: number): void;
  addLetters(faces: readonly LetterFace[]): void;
  setInputMeta(meta: InputMeta): void;
  /** Call it after the user has changed the settings for automatic replacements, or for how editing begins. */
  setPreferences(preferences: EditorPreferences): void;
  /** Opens the browser's print dialog; the frame needs "allow-modals". "printed" tells that it is closed. */
  print(): void;
  /** JSON text of {left, top, width, height}. */
  dimensions(): string;
  focusState(): { focus: boolean; type: CommonEditorFocusField | null };

  setTitle(title: string): void;
  title(): string;
  setNoteGuid(guid: string): void;
  setUserInfo(user: CeUser): void;
  setNoteHeader(header: NoteHeader): void;
  /**
   * Replaces the text and clears the undo history. The scroll position stays, and no "contentChanged" is sent. With `saved`,
   * the revision that was saved last, it returns false and changes nothing if the text has changed since.
   */
  setContent(
    content: string,
    format: CommonEditorContentFormat,
    resources?: CommonEditorResource[],
    focus?: boolean,
    saved?: number,
  ): boolean;

  snapshot(): Snapshot;
  resources(): CommonEditorResource[];
  taskGroups(): NoteTaskGroup[];
  countInfo(): { words: number; charsWithSpaces: number };
  queryCreateTemplateAvailability(): {
    featureEnabled: boolean;
    hasNoteGuid: boolean;
    hasValidContent: boolean;
  };
  /** Returns text in a form that depends on the query. "content", "copy", "cut" and the lists return JSON. */
  queryCommandValue(name: QueryName, argument?: Record<string, unknown>): string;
  /** "true" or "false". */
  queryCommandEnabled(name: string): string;

  toggleBoldface(from?: From): void;
  toggleItalics(from?: From): void;
  toggleUnderline(from?: From): void;
  toggleStrikethrough(from?: From): void;
  toggleSuperscript(from?: From): void;
  toggleSubscript(from?: From): void;
  increaseFontSize(from?: From): void;
  decreaseFontSize(from?: From): void;
  removeFormat(from?: From): void;
  simplifyFormat(from?: From): void;
  /** Null removes the highlight. */
  setHighlight(highlight: CommonEditorHighlight | null, from?: From): void;
  setForeColor(color: string | null, from?: From): void;
  setFontFamily(family: CommonEditorFontFamily, from?: From): void;
  justifyLeft(from?: From): void;
  justifyCenter(from?: From): void;
  justifyRight(from?: From): void;
  indent(from?: From): void;
  outdent(from?: From): void;
  insertOrderedList(from?: From): void;
  insertUnorderedList(from?: From): void;
  insertTodoList(from?: From): void;
  insertTodo(from?: From): void;
  insertTask(from?: From): void;
  insertHorizontalRule(from?: From): void;
  toggleCodeBlock(from?: From): void;
  setHeading(heading: CommonEditorHeading, from?: From): void;
  /** Gives all paragraphs of this kind, now and later, the look of the selected text. */
  updateHeading(heading: CommonEditorHeading, from?: From): void;
  resetHeading(heading: CommonEditorHeading, from?: From): void;

  insertTable(
    rows: number,
    columns: number,
    justify?: CommonEditorStyleJustify,
    unused?: unknown,
    from?: From,
  ): void;
  insertTableColumn(left: boolean, from?: From): void;
  insertTableRow(above: boolean, from?: From): void;
  deleteTableColumns(from?: From): void;
  deleteTableRows(from?: From): void;
  deleteTable(from?: From): void;
  mergeCells(from?: From): void;
  splitCells(from?: From): void;
  setTableFitNoteColumnWidth(from?: From): void;
  setTableVerticalAlignment(alignment: CommonEditorTableVerticalAlignment, from?: From): void;
  setTableCellColor(color: string | null, from?: From): void;

  /** Deletes the selection, or with `wholeClip` the clip around the caret. */
  delete(wholeClip?: boolean, from?: From): void;
  /** True: a link becomes a preview card. False: a card becomes a link. */
  convertLink(toCard: boolean, from?: From): void;
  createLink(href: string, title?: string | null, isGoogleDrive?: boolean, from?: From): void;
  unlink(from?: From): void;
  /** Begins with the given picture, or else with the selected one. Returns false if the note shows that one as a file. */
  showImageGallery(from?: From, picture?: GallerySelection): boolean;
  simplifyForeignContent(from?: From): void;
  /** For the card that is selected, or for a new one. */
  showContactDialog(isNew?: boolean): void;
  /**
   * Inserts text that was typed before the page could accept keys. It goes where the caret was when the page got the focus,
   * in front of everything that was typed since.
   */
  insertFirst(text: string): void;
  /** Repeats a shortcut that was pressed before the page could accept keys. */
  pressFirst(shortcut: KeyboardEventInit): void;
  /** Removes anything harmful before inserting the markup. */
  insertHtml(html: string): void;

  /** The bookmark moves along with later changes. Only the last 20 are kept. */
  bookmarkSelection(id: string): void;
  /** False when the bookmark is unknown or its text is gone; the selection then stays as it is. */
  restoreSelectionBookmark(id: string): boolean;
  /** Returns false if the text doesn't contain it. */
  select(resource: GallerySelection): boolean;
  clearSelection(): void;
  performCopy(plain: boolean, html: boolean, resources: boolean): ClipboardContent;
  performCut(plain: boolean, html: boolean, resources: boolean): ClipboardContent;
  /** Deletes the text at the bookmark, unless it has changed since. */
  deleteCopied(bookmark: string): void;
  /**
   * Pastes at the caret, or at the bookmark if reading took a while. Files of `resources` that are still loading get
   * placeholders, as in a template.
   */
  performPaste(items: PasteItem[], resources?: CommonEditorResource[], bookmark?: string): void;
  performUndo(): void;
  performRedo(): void;
  performTab(backwards: boolean): void;

  findText(text: string, options?: FindOptions): void;
  findNext(): void;
  findPrev(): void;
  replace(replacement: string, all: boolean): void;
  endFind(): void;
  getFindResults(): FindResults;

  /** True when every item found its place. */
  execCommand(name: 'resources', items: ResourceItem[], from?: From): boolean;
  /** Only updates how attachments are shown. There is no undo step and no "contentChanged". */
  updateExistingResourceInfo(resources: CommonEditorResource[]): void;
  deleteResourcesByReference(references: string[]): void;
  setResourceViewAs(reference: string, viewAs: ResourceViewAs): void;

  /** Fills an empty note, or inserts the template below the caret, in one undo step. */
  activatePayload(payload: TemplatePayload): void;
  /**
   * Takes over changes by others. Returns false if the page can't do that now, because it has reported a later `revision` of
   * the tasks, or because the user is in the middle of a word.
   */
  updateAllTasks(taskGroups: readonly NoteTaskGroup[], revision: number): boolean;
  taskSetDueDate(task: NoteTask): void;
  taskSetReminder(task: NoteTask): void;
  taskRemoveReminder(task: NoteTask, reminder: NoteReminder): void;
  taskSetFlag(task: NoteTask): void;
  taskDelete(task: NoteTask): void;

  resolveAlert(correlationId: string, answer: 'confirmed' | 'cancelled'): void;
  resolveToast(correlationId: string, pressed: boolean): void;
  /**
   * Without a contact and photo, nothing changes. `photo` is an attachment of the note that the card shows. It may be sent
   * alone, once its file has been stored.
   */
  resolveContactDialog(correlationId: string, contact?: Contact, photo?: CommonEditorResource): void;
  /** Null when the form was cancelled. */
  resolveForm(correlationId: string, result: Record<string, { value: unknown }> | null): void;
  resolveOptionsPopup(correlationId: string, key: string | null): void;
  /** Null if the picker was cancelled. A date of null removes the due date. */
  resolveDueDatePicker(
    correlationId: string,
    due: Pick<NoteTask, 'dueDate' | 'dueDateUIOption' | 'timeZone'> | null,
  ): void;
  /** The reminders to add. */
  resolveReminderPicker(
    correlationId: string,
    reminders: readonly Omit<NoteReminder, 'noteLevelID'>[] | null,
  ): void;
  resolveCalendarEventParticipants(shown: boolean): void;
  resolveCalendarFullView(shown: boolean): void;
  resolveUseGoogleDriveData(data: GoogleDriveData): void;
}

export type PageFunctionName = keyof PageFunctions;
