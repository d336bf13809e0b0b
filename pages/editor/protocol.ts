/**
 * What the editor page and its host say to each other.
 *
 * The host fills a sandboxed frame with the page's text and, once the frame has loaded, posts it one message that
 * carries a `MessagePort`. From then on both sides use the port alone: the host sends `PageCommand`s, the page
 * `PageAnswer`s and `PageNotification`s. A later message with another port hands a warm page to a new host; the page
 * then forgets the first port and reports "preloadedWebView" in place of "ready".
 *
 * A command with a `counter` is answered once, with the same `counter`; one without gets no answer. The port keeps the
 * order, so a command sees everything that was sent before it.
 */
import type { BlockChanges } from '../../qdml';

export type { BlockChanges };

type Values<T> = T[keyof T];

export const CommonEditorContentFormat = { QDML: 'qdml', Plain: 'plain' } as const;
export type CommonEditorContentFormat = Values<typeof CommonEditorContentFormat>;

/** `Restore` puts the caret back to where it was before the page lost the focus. */
export const CommonEditorFocusArea = { Title: 'title', Body: 'notebody', Restore: 'restore' } as const;
export type CommonEditorFocusArea = Values<typeof CommonEditorFocusArea>;

export const CommonEditorFocusField = { Title: 'title', Body: 'notebody' } as const;
export type CommonEditorFocusField = Values<typeof CommonEditorFocusField>;

export const CommonEditorFontFamily = {
  SansSerif: 'sans-serif',
  Serif: 'serif',
  SlabSerif: 'slab-serif',
  Monospace: 'monospace',
  Script: 'script',
  Handwritten: 'handwritten',
  Mixed: 'mixed',
} as const;
export type CommonEditorFontFamily = Values<typeof CommonEditorFontFamily>;

export const CommonEditorHeading = {
  P: 'p',
  H1: 'h1',
  H2: 'h2',
  H3: 'h3',
  H4: 'h4',
  H5: 'h5',
  H6: 'h6',
  Mixed: '',
} as const;
export type CommonEditorHeading = Values<typeof CommonEditorHeading>;

export const CommonEditorHighlight = {
  Yellow: 'yellow',
  Red: 'red',
  Green: 'green',
  Blue: 'blue',
  Purple: 'purple',
  Orange: 'orange',
  Mixed: 'mixed',
} as const;
export type CommonEditorHighlight = Values<typeof CommonEditorHighlight>;

export const CommonEditorListStyle = {
  None: 'none',
  OrderedList: 'ol',
  UnorderedList: 'ul',
  TODOList: 'todolist',
  Mixed: 'mixed',
} as const;
export type CommonEditorListStyle = Values<typeof CommonEditorListStyle>;

/** Where inserted attachments go. Never sent as a number: see `ResourceItem.pos`. */
export const CommonEditorPosition = { Current: 0, Top: 1, Bottom: 2 } as const;
export type CommonEditorPosition = Values<typeof CommonEditorPosition>;

export const CommonEditorStyleJustify = {
  None: 'none',
  Center: 'center',
  Full: 'justify',
  Left: 'left',
  Right: 'right',
} as const;
export type CommonEditorStyleJustify = Values<typeof CommonEditorStyleJustify>;

export const CommonEditorResourceState = {
  Unloaded: 'unloaded',
  Loaded: 'loaded',
  Loading: 'loading',
  Error: 'error',
  Capturing: 'capturing',
} as const;
export type CommonEditorResourceState = Values<typeof CommonEditorResourceState>;

export const CommonEditorTableAlignment = { Center: 'center', Left: 'left', Right: 'right' } as const;
export type CommonEditorTableAlignment = Values<typeof CommonEditorTableAlignment>;

export const CommonEditorTableVerticalAlignment = { Bottom: 'bottom', Middle: 'middle', Top: 'top' } as const;
export type CommonEditorTableVerticalAlignment = Values<typeof CommonEditorTableVerticalAlignment>;

export const CommonEditorGoogleScopesEnum = {
  Drive: 'DRIVE',
  Calendar: 'CALENDAR',
  Contacts: 'CONTACTS',
} as const;
export type CommonEditorGoogleScopesEnum = Values<typeof CommonEditorGoogleScopesEnum>;

export const CommonEditorGoogleServicesConnectivityEnum = {
  Connected: 'connected',
  Disconnected: 'disconnected',
  Offline: 'offline',
  Indeterminable: 'indeterminable',
} as const;
export type CommonEditorGoogleServicesConnectivityEnum = Values<
  typeof CommonEditorGoogleServicesConnectivityEnum
>;

/** Words recognized in an image, as the recognition data writes them. */
export interface ResourceRecognition {
  lang?: string;
  type?: string;
  hash?: string;
  height?: string;
  width?: string;
  items: { x: string; y: string; width: string; height: string; text: string[] }[];
}

/** One attachment. The page finds it by `hash`, a placeholder without one by `reference`. */
export interface CommonEditorResource {
  url?: string;
  mime?: string;
  hash?: string;
  reference?: string;
  isInk?: boolean;
  filename?: string;
  width?: number;
  height?: number;
  filesize?: number;
  recognition?: ResourceRecognition;
  state?: CommonEditorResourceState;
  /** 0 to 1, while loading. */
  progress?: number;
  viewAs?: ResourceViewAs;
  /** The file itself, for images. Without it the page asks by "resourceNeeded" once the image comes into view. */
  blob?: Blob;
}

export type ResourceViewAs = 'attachment' | 'image';

export interface ResourceViewAsOptions {
  current: ResourceViewAs;
  options: ResourceViewAs[];
}

/** Descriptors by hash, those without one by reference. Made by the host. */
export type ResourceDictionary = Record<string, CommonEditorResource>;

/** An entry of the exec-command "resources". */
export interface ResourceItem extends CommonEditorResource {
  action: 'insert' | 'update';
  /** Absent: at the caret. */
  pos?: 'top' | 'bottom';
  undoable?: boolean;
  /** `url` of the placeholder that an update replaces; `reference` or `hash` find it too. */
  originalURL?: string;
}

export interface EditorBreadcrumb {
  type: 'workspace' | 'notebook' | 'trash';
  label: string;
  id?: string;
  workspaceId?: string;
}

export interface EditorTag {
  id: string;
  label: string;
}

export interface EditorReminder {
  doneTime?: number | null;
  time?: number | null;
  order?: number | null;
}

export interface NoteHeader {
  breadcrumbs?: EditorBreadcrumb[];
  tags?: EditorTag[];
  reminder?: EditorReminder;
}

export interface CeUser {
  displayName?: string;
  authToken?: string;
  serviceHost?: string;
  shardID?: string;
  userID?: string;
  accountType?: string;
}

export interface TypeBehind {
  code?: boolean;
  email?: boolean;
  emoticon?: boolean;
  heading?: boolean;
  horizontalrule?: boolean;
  list?: boolean;
  phone?: boolean;
  table?: boolean;
  todo?: boolean;
  url?: boolean;
}

/** The page's own words; English where the host gives none. */
export interface PageTexts {
  titlePlaceholder?: string;
  bodyPlaceholder?: string;
  templates?: string;
  attachment?: string;
  encrypted?: string;
  downloadFailed?: string;
  reminder?: string;
}

/** Everything the page needs to show a note. Each field may be absent; the page may be set up again at any time. */
export interface CeSetupConfig {
  global?: { locale?: string; texts?: PageTexts };
  rte?: {
    active?: boolean;
    autoFocusOnEmpty?: boolean;
    resources?: ResourceDictionary;
    taskGroups?: unknown[];
    qdml?: string;
    resourceConfig?: { openLinkNotifications?: boolean };
    smartScroll?: boolean;
    smartHeight?: boolean;
    smartMarginThreshold?: number;
    cryptReadOnly?: boolean;
    eagerContentChanged?: boolean;
    richlinkConversion?: boolean;
    trackContext?: boolean;
    typebehind?: TypeBehind;
    viewMode?: boolean;
    imageConfig?: { annotate?: boolean; ink?: boolean; preview?: boolean };
  };
  accentuate?: { values: string[] };
  noteLayout?: { marginLeft?: number; marginRight?: number; marginTop?: number; useFullWidth?: boolean };
  find?: {
    limit?: number;
    highlight?: string;
    excludeMatches?: boolean;
    noteSearchMatching?: boolean;
    selector?: string;
  };
  platform?: Record<string, string>;
  template?: { contentClass?: string };
  templates?: { enabled?: boolean; disablePlaceholderButton?: boolean; url?: string };
  user?: CeUser;
  note?: NoteHeader & {
    title?: string;
    source?: string;
    sourceURL?: string;
    sourceApplication?: string;
    contentClass?: string;
    guid?: string;
    notebookGuid?: string;
    shareKey?: string;
    newNote?: boolean;
  };
  env?: {
    client?: string;
    platform?: string;
    inputMeta?: InputMeta;
    /** In px, "16" when absent. */
    defaultNoteFontSize?: string;
    /** Size of the phone's text compared with its normal size; 1 when absent. */
    fontScale?: number;
  };
  analytics?: boolean;
  async?: boolean;
  debug?: boolean;
  stayInEditMode?: boolean;
  doubleClickToEnterEditMode?: boolean;
  darkmode?: boolean;
  enabledApps?: string[];
  defaultApp?: string;
  lockDefaultApp?: boolean;
  preferredEditor?: string;
  lockEditor?: boolean;
  resourceServer?: { origin: string; token: string };
  contactBlocksEnabled?: boolean;
  task?: { editing?: boolean; timezonePickerEnabled?: boolean; sourceOfChange?: string };
}

export interface InputMeta {
  keyboardProvider: string | null;
}

/** The parts that a bar asks for: an absent part means that the selection isn't in such an object. */
export interface EditorContext {
  paragraph?: ParagraphContext;
  codeblock?: Record<string, never>;
  table?: { value: { tablecellcolor?: string; tableverticalalign?: CommonEditorTableVerticalAlignment } };
  resource?: CommonEditorResource & { type: 'image' | 'pdf' | 'attachment' };
  foreigncontent?: { url?: string; title?: string };
  link?: { text: string; href: string };
  richlink?: { href: string };
  contact?: Record<string, never>;
  task?: { value: { task: Record<string, unknown> } };
}

export interface ParagraphContext {
  state: {
    bold: boolean;
    italic: boolean;
    underline: boolean;
    strikethrough: boolean;
    superscript: boolean;
    subscript: boolean;
  };
  /** A value is absent when there is none, and "mixed" ("" for the heading) when the selection holds several. */
  value: {
    highlight?: CommonEditorHighlight;
    forecolor?: string;
    heading?: CommonEditorHeading;
    fontfamily?: CommonEditorFontFamily;
    /** In px. */
    fontsize?: number;
    insertunorderedlist?: CommonEditorListStyle;
    justifycenter?: CommonEditorStyleJustify;
  };
}

export type EnabledCommand =
  | 'bold'
  | 'italic'
  | 'underline'
  | 'strikethrough'
  | 'superscript'
  | 'subscript'
  | 'forecolor'
  | 'highlight'
  | 'createlink'
  | 'convertlink'
  | 'indent'
  | 'outdent'
  | 'insertorderedlist'
  | 'insertunorderedlist'
  | 'inserttodolist'
  | 'fontsizeincrease'
  | 'fontsizedecrease'
  | 'simplifyformat'
  | 'removeformat'
  | 'mergecells'
  | 'splitcells'
  | 'ink'
  | 'annotate';

export interface ContextRecord {
  context: EditorContext;
  enabled: Record<EnabledCommand, boolean>;
}

/**
 * Text, attachments and tasks of one revision. Taking one makes its text the base of the following `BlockChanges`.
 * `qdml` is "" while an existing note was set up without its text: don't save that.
 */
export interface Snapshot {
  revision: number;
  qdml: string;
  /** In the order in which they stand in the text, each hash once; placeholders of running uploads aren't listed. */
  resources: CommonEditorResource[];
  taskGroups: unknown[];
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

export interface GallerySelection {
  hash?: string;
  reference?: string;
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

/** The functions of the page: `fn` of a command is a name, `args` its arguments. */
export interface PageFunctions {
  /**
   * Before another note comes into the same page: `cleanup`, or what it holds back is lost. False when the text can't be
   * shown: the page then takes no letter, and its snapshots are empty.
   */
  setup(config: CeSetupConfig): boolean;
  getVersion(): string;
  /** Sends what was held back, ends open questions and frees the images. Text can still be read afterwards. */
  cleanup(): void;
  /** False: no caret and no input for now; scrolling and links work. */
  setActiveContent(active: boolean): void;
  /** False: read-only for good; `setViewMode(false)` then changes nothing. */
  setEditableContent(editable: boolean): void;
  /** Answered by "viewMode", then "focusChanged". With `focus` the caret goes to `point`, else to where it was. */
  setViewMode(viewMode: boolean, focus?: boolean, point?: Point): void;
  isInViewMode(): boolean;
  /** `keyboard` false: a caret without raising the keyboard. */
  focus(area: CommonEditorFocusArea, keyboard?: boolean): void;
  blur(): void;
  /** Free space at the end of the page, above which the caret is kept. */
  setKeyboardOffset(height: number): void;
  /** Scrolls so that the caret stands above this line of the window, without adding space. */
  keepCaretAbove(line: number): void;
  setDarkMode(on: boolean): void;
  setInputMeta(meta: InputMeta): void;
  /** Opens the browser's print dialog; the frame needs "allow-modals". */
  print(): void;
  /** JSON text of {left, top, width, height}. */
  dimensions(): string;
  focusState(): { focus: boolean; type: CommonEditorFocusField | null };

  setTitle(title: string): void;
  title(): string;
  setNoteGuid(guid: string): void;
  setUserInfo(user: CeUser): void;
  setNoteHeader(header: NoteHeader): void;
  /** New text with an empty undo history; the scroll position stays and no "contentChanged" is sent. */
  setContent(
    content: string,
    format: CommonEditorContentFormat,
    resources?: CommonEditorResource[],
    focus?: boolean,
  ): void;

  snapshot(): Snapshot;
  resources(): CommonEditorResource[];
  taskGroups(): unknown[];
  countInfo(): { words: number; charsWithSpaces: number };
  queryCreateTemplateAvailability(): {
    featureEnabled: boolean;
    hasNoteGuid: boolean;
    hasValidContent: boolean;
  };
  /** A text in the form that belongs to the query; "content", "copy", "cut" and the lists answer JSON. */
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
  /** Null takes it off. */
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

  delete(flag?: boolean, from?: From): void;
  /** True: a link becomes a preview card. False: a card becomes a link. */
  convertLink(toCard: boolean, from?: From): void;
  createLink(href: string, title?: string | null, isGoogleDrive?: boolean, from?: From): void;
  unlink(from?: From): void;
  showImageGallery(from?: From): void;
  simplifyForeignContent(from?: From): void;
  showContactDialog(): void;
  /** Ahead of everything: what the user wrote before the page could take a key. */
  insertFirst(text: string): void;
  /** Cleaned before it comes into the note. */
  insertHtml(html: string): void;

  /** Moves with later edits; the last 20 are kept. */
  bookmarkSelection(id: string): void;
  /** False when the bookmark is unknown or its text is gone; the selection then stays as it is. */
  restoreSelectionBookmark(id: string): boolean;
  select(resource: GallerySelection): void;
  clearSelection(): void;
  performCopy(plain: boolean, html: boolean, resources: boolean): ClipboardContent;
  performCut(plain: boolean, html: boolean, resources: boolean): ClipboardContent;
  performPaste(items: PasteItem[], resources?: CommonEditorResource[]): void;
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
  /** Changes the drawing alone: no undo step, no "contentChanged". */
  updateExistingResourceInfo(resources: CommonEditorResource[]): void;
  deleteResourcesByReference(references: string[]): void;
  setResourceViewAs(reference: string, viewAs: ResourceViewAs): void;

  applyTemplate(id: string): void;
  /** Replaces the empty body in one undo step. */
  applyMicrotemplate(content: string, format: CommonEditorContentFormat): void;
  activatePayload(payload: unknown): void;
  updateAllTasks(taskGroups: unknown[]): void;
  taskSetDueDate(task: Record<string, unknown>): void;
  taskSetReminder(task: Record<string, unknown>): void;
  taskSetFlag(task: Record<string, unknown>): void;
  taskDelete(task: Record<string, unknown>): void;

  resolveAlert(correlationId: string, answer: 'confirmed' | 'cancelled'): void;
  resolveToast(correlationId: string, pressed: boolean): void;
  resolveContactDialog(correlationId: string, contact?: unknown, extra?: unknown): void;
  /** Null when the form was cancelled. */
  resolveForm(correlationId: string, result: Record<string, { value: unknown }> | null): void;
  resolveOptionsPopup(correlationId: string, key: string | null): void;
  resolveDueDatePicker(correlationId: string, value: unknown): void;
  resolveReminderPicker(correlationId: string, value: unknown): void;
  resolveCalendarEventParticipants(shown: boolean): void;
  resolveCalendarFullView(shown: boolean): void;
  resolveUseGoogleDriveData(data: GoogleDriveData): void;
}

export type PageFunctionName = keyof PageFunctions;

/** What the page reports, by name, with the type of `info`. */
export interface PageNotifications {
  ready: undefined;
  preloadedWebView: undefined;
  /** The last one: the frame is being taken away, and nothing was held back. */
  gone: undefined;
  setupDone: undefined;
  /** Whether the body is empty. Sent after every `setup`, once the text is in place. */
  contentLoaded: boolean;
  /** The first change after a snapshot at once, then at most every 250 ms. */
  contentChanged: { revision: number; isEmpty: boolean };
  /** Leaves within 50 ms of the change: what reached the host is safe, whatever happens to the page. */
  blocksChanged: BlockChanges;
  /** Like "blocksChanged". */
  titleChanged: string;
  titleFocused: boolean;
  focusChanged: boolean;
  viewMode: boolean;
  contextChanged: ContextRecord;
  undoStack: { canUndo: boolean; canRedo: boolean };
  customHeadingStyles: Record<'p' | 'h1' | 'h2' | 'h3', { default: boolean }>;
  find: FindResults;
  /** An image without its file came into view; answered by `updateExistingResourceInfo` with the `blob`. */
  resourceNeeded: { hash?: string; reference?: string; url?: string };
  copyRequested: undefined;
  cutRequested: undefined;
  pasteRequested: undefined;
  /** `resources`: the attachments in what was copied or cut, whose files the page can't put on the clipboard. */
  setClipboardContent: { plain: string; html: string; resources?: CommonEditorResource[] };
  openLink: {
    kind: 'resource' | 'link' | 'template' | 'templatemanager' | 'foreigncontent';
    url: string;
    info: { reference?: string; anchorHref?: string };
  };
  imagegallery: {
    items: { resource: CommonEditorResource; naturalWidth: number; naturalHeight: number }[];
    startIndex: number;
  };
  breadcrumbPressed: EditorBreadcrumb;
  tagPressed: EditorTag;
  tagOverflowPressed: undefined;
  reminderPressed: undefined;
  showConfirmAlert: {
    titleText: string;
    bodyText: string;
    confirmText: string;
    cancelText: string;
    confirmType?: 'normal' | 'destructive';
    correlationId: string;
  };
  showActionNotification: { messageText: string; actionText?: string; correlationId: string };
  showContactDialog: { correlationId: string; contact?: unknown };
  showFormDialog: { correlationId: string; titleText: string; submitText: string; formElements: unknown[] };
  showOptionsPopup: { correlationId: string; options: { key: string; title: string }[] };
  useGoogleDriveData: { correlationId: string; resourceIds: string[]; makeConnection: boolean };
  showCalendarEventParticipants: {
    provider: string;
    calendarUserId: string;
    calendarEventExternalId: string;
  };
  showCalendarFullView: {
    provider: string;
    calendarUserId: string;
    calendarEventExternalId: string;
    view: string;
  };
  showSourceUrlActions: { sourceUrl: string; sourceUrlHref?: string };
  activateapp: { app: 'templatemanager'; payload: unknown };
  openDueDatePicker: { correlationId: string; task: Record<string, unknown> };
  openReminderPicker: { correlationId: string; task: Record<string, unknown> };
  fullsize: boolean;
  hideCaret: boolean;
  forceKeyboardVisibility: boolean;
  editorMode: string;
  actionDenied: { command: string };
  analytics: { category: string; action: string; label?: string };
}

export type PageNotificationName = keyof PageNotifications;

export interface PageCommand<F extends PageFunctionName = PageFunctionName> {
  counter?: number;
  fn: F;
  args: Parameters<PageFunctions[F]>;
}

export interface PageAnswer {
  counter: number;
  result?: unknown;
  /** The command failed; the message of its error. */
  error?: string;
}

export type PageNotification = {
  [N in PageNotificationName]: { name: N; info: PageNotifications[N] };
}[PageNotificationName];

export type PageMessage = PageAnswer | PageNotification;
