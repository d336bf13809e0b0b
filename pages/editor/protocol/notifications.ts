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
  /** The last one: the frame is being taken away, and nothing was held back. */
  gone: undefined;
  /** The first screens of a long text can be read. The rest follows by itself, and all commands wait for it. */
  beginningShown: undefined;
  setupDone: undefined;
  /** Whether the body is empty. Sent after every `setup`, once the text is in place. */
  contentLoaded: boolean;
  /** The first change after a snapshot at once, then at most every 250 ms. */
  contentChanged: { revision: number; isEmpty: boolean };
  /** Leaves within 50 ms of the change: what reached the host is safe, whatever happens to the page. */
  blocksChanged: BlockChanges;
  /** Like "blocksChanged", of the tasks in the text: all of them as they are now. */
  tasksChanged: { revision: number; taskGroups: NoteTaskGroup[] };
  /** Like "blocksChanged". */
  titleChanged: string;
  /** The ids of what has come into the note, together with the reports that tell how. Its place may have been deleted. */
  additionsTaken: readonly string[];
  /** A newer text or tasks had to wait for the end of a word, or for a file: they are welcome now. */
  wordEnded: undefined;
  titleFocused: boolean;
  /** Whether the title has been scrolled away; sent when that changes. */
  titlePassed: boolean;
  focusChanged: boolean;
  viewMode: boolean;
  contextChanged: ContextRecord;
  undoStack: { canUndo: boolean; canRedo: boolean };
  customHeadingStyles: Record<'p' | 'h1' | 'h2' | 'h3', { default: boolean }>;
  find: FindResults;
  /** A text has letters for which the page lacks this typeface; answered by `addLetters`. */
  lettersMissing: Pick<LetterFace, 'family' | 'weight' | 'style'>;
  /** An image without its file came into view; answered by `updateExistingResourceInfo` with the `blob`. */
  resourceNeeded: { hash?: string; reference?: string; url?: string };
  /** A sound came into view, or onto the device; answered by `updateExistingResourceInfo` with its `seconds`. */
  lengthNeeded: { hash: string; url: string };
  /** The person wants a file that wasn't taken in. */
  uploadAgain: { reference: string };
  copyRequested: undefined;
  /** The texts are on the clipboard; what is at the bookmark stays until the files can be pasted elsewhere, too. */
  cutRequested: ClipboardContent & { bookmark: string };
  /**
   * What was pasted holds files, or names attachments that the note doesn't have. It belongs at the bookmark. Absent when a
   * menu asks.
   */
  pasteRequested: { plain: string; html: string; files: File[]; bookmark: string } | undefined;
  /** The texts are on the clipboard; the files of `resources` are beyond the page. */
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
  /** This page never asks for an alert, a toast, a form, a choice of options or the calendar; the app answers all that do. */
  showConfirmAlert: {
    titleText: string;
    bodyText: string;
    confirmText: string;
    cancelText: string;
    confirmType?: 'normal' | 'destructive';
    correlationId: string;
  };
  showActionNotification: { messageText: string; actionText?: string; correlationId: string };
  /** Without a contact, a new one is wanted. `photo` is the address of the picture on its card. */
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
  /** The key that leads to the tools was pressed. */
  barsWanted: undefined;
  /** The key for links was pressed. */
  linkWanted: undefined;
  /** Escape was pressed in the text: closes what lies over the note, or else ends the writing. */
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
