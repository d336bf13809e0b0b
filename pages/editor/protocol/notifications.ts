import type { BlockChanges, Contact } from '../../../qdml';
import type { ClipboardContent, FindResults, LetterFace } from './commands';
import type { ContextRecord } from './context';
import type { CommonEditorResource, GalleryItem } from './resources';
import type { EditorBreadcrumb, EditorTag } from './setup';
import type { NoteTask, NoteTaskGroup } from './tasks';

/** What the page reports, by name, with the type of `info`. */
export interface PageNotifications {
  ready: undefined;
  preloadedWebView: undefined;
  /** The last notification: the frame is being removed, and everything else has been sent. */
  gone: undefined;
  /** The first screens of a long text can be read. The rest is still loading, and all commands wait for it. */
  beginningShown: undefined;
  setupDone: undefined;
  /** Whether the body is empty. Sent after every `setup`, once the text is in place. */
  contentLoaded: boolean;
  /** The first change after a snapshot at once, then at most every 250 ms. */
  contentChanged: { revision: number; isEmpty: boolean };
  /** Whether a word of the text is being composed, as in Japanese. Sent when it begins and ends. */
  composing: boolean;
  /** Sent within 50 ms of the change. What the host has received is safe, whatever happens to the page. */
  blocksChanged: BlockChanges;
  /** Like "blocksChanged", for the tasks. Contains all of them. */
  tasksChanged: { revision: number; taskGroups: NoteTaskGroup[] };
  /** Sent as soon as "blocksChanged". */
  titleChanged: string;
  /**
   * The ids of additions that are now in the note, sent together with the reports of their text. They may have been deleted
   * again already.
   */
  additionsTaken: readonly string[];
  /**
   * The app can now send the newer text or tasks that the page has refused, because of an unfinished word or a file that was
   * loading.
   */
  wordEnded: undefined;
  titleFocused: boolean;
  /** Whether the title has been scrolled away; sent when that changes. */
  titlePassed: boolean;
  focusChanged: boolean;
  /** The text can only take the focus once the frame has it. */
  focusRefused: undefined;
  viewMode: boolean;
  contextChanged: ContextRecord;
  undoStack: { canUndo: boolean; canRedo: boolean };
  customHeadingStyles: Record<'p' | 'h1' | 'h2' | 'h3', { default: boolean }>;
  find: FindResults;
  /** The text has letters that this typeface of the page lacks. Answered by `addLetters`. */
  lettersMissing: Pick<LetterFace, 'family' | 'weight' | 'style'>;
  /** An image without its file came into view; answered by `updateExistingResourceInfo` with the `blob`. */
  resourceNeeded: { hash?: string; reference?: string; url?: string };
  /** A sound came into view, or onto the device; answered by `updateExistingResourceInfo` with its `seconds`. */
  lengthNeeded: { hash: string; url: string };
  /** The user wants to try again with a file that couldn't be stored. */
  uploadAgain: { reference: string };
  copyRequested: undefined;
  /** The texts are on the clipboard. The selection at the bookmark stays until the files can be pasted elsewhere, too. */
  cutRequested: ClipboardContent & { bookmark: string };
  /**
   * The pasted content contains files, or attachments that this note doesn't have. It is to be inserted at the bookmark.
   * Undefined if the user has chosen "Paste" in a menu.
   */
  pasteRequested: { plain: string; html: string; files: File[]; bookmark: string } | undefined;
  /** The texts are on the clipboard. The app adds the files of `resources`, which the page can't read. */
  setClipboardContent: { plain: string; html: string; resources?: CommonEditorResource[] };
  openLink: {
    kind: 'resource' | 'link' | 'template' | 'templatemanager' | 'foreigncontent';
    url: string;
    info: { reference?: string; anchorHref?: string };
  };
  imagegallery: { items: GalleryItem[]; startIndex: number };
  breadcrumbPressed: EditorBreadcrumb;
  tagPressed: EditorTag;
  tagOverflowPressed: undefined;
  reminderPressed: undefined;
  /** The page never asks for alerts, toasts, forms, choices or the calendar, but the app can answer such questions. */
  showConfirmAlert: {
    titleText: string;
    bodyText: string;
    confirmText: string;
    cancelText: string;
    confirmType?: 'normal' | 'destructive';
    correlationId: string;
  };
  showActionNotification: { messageText: string; actionText?: string; correlationId: string };
  /** Without a contact, the user wants a new one. `photo` is the address of the picture on its card. */
  showContactDialog: { correlationId: string; contact?: Contact; photo?: string };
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
  openDueDatePicker: { correlationId: string; task: NoteTask };
  openReminderPicker: { correlationId: string; task: NoteTask };
  /** The shortcut for moving the focus to the toolbars was pressed. */
  barsWanted: undefined;
  /** The shortcut for links was pressed. */
  linkWanted: undefined;
  /** The shortcut for printing was pressed. The browser would print the whole window. */
  printWanted: undefined;
  /** Escape was pressed in the text. The app closes whatever covers the note, or else ends editing. */
  wayOutWanted: undefined;
  printed: undefined;
  fullsize: boolean;
  hideCaret: boolean;
  forceKeyboardVisibility: boolean;
  editorMode: string;
  actionDenied: { command: string };
  analytics: { category: string; action: string; label?: string };
}

export type PageNotificationName = keyof PageNotifications;
