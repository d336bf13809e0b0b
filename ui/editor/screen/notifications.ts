import { createLogger } from '../../../core/logger';
import type { PageNotificationName, PageNotifications } from '../../../pages/editor/protocol';
import { host } from '../../kit';
import type { EditorPage } from '../page/EditorPage';
import type { Editor } from './Editor';

const logger = createLogger('editor');

/** What the editor does when its page reports something. `from` may be a page that is being taken away. */
export type NotificationHandlers = {
  [N in PageNotificationName]: (editor: Editor, info: PageNotifications[N], from: EditorPage) => void;
};
export type HandlersOf<N extends PageNotificationName> = Pick<NotificationHandlers, N>;

const lifecycle: HandlersOf<'ready' | 'preloadedWebView' | 'setupDone' | 'contentLoaded' | 'gone'> = {
  ready: begin,
  preloadedWebView: begin,
  setupDone() {},
  contentLoaded: (editor) => editor.set({ isContentLoaded: true, isLackingText: false }),
  // The page's end is awaited where it is taken away.
  gone() {},
};
function begin(editor: Editor, _: undefined, from: EditorPage): void {
  from.isReady = true;
  editor.setUp();
}

const writing: HandlersOf<
  | 'blocksChanged'
  | 'contentChanged'
  | 'titleChanged'
  | 'titleFocused'
  | 'focusChanged'
  | 'viewMode'
  | 'contextChanged'
  | 'undoStack'
> = {
  blocksChanged: (editor, changes, from) => editor.sessionOf(from)?.blocksChanged(changes),
  contentChanged: (editor, { revision }, from) => editor.sessionOf(from)?.contentChanged(revision),
  titleChanged(editor, title, from) {
    editor.titleInPage = title;
    editor.sessionOf(from)?.titleChanged(title);
  },
  titleFocused(editor, isFocused) {
    editor.isTitleFocused = isFocused;
  },
  focusChanged(editor, isBodyFocused, from) {
    editor.set({ isBodyFocused });
    if (!isBodyFocused) void editor.sessionOf(from)?.save();
  },
  viewMode(editor, isViewMode, from) {
    editor.set({ isViewMode });
    if (isViewMode) void editor.sessionOf(from)?.save();
  },
  contextChanged: (editor, { context }) => editor.set({ paragraph: context.paragraph }),
  undoStack: (editor, undo) => editor.set({ undo }),
};

const attachments: HandlersOf<'resourceNeeded'> = {
  resourceNeeded(_, { url, hash = '' }, from) {
    if (url) void fillResource(from, hash, url);
  },
};
async function fillResource(page: EditorPage, hash: string, url: string): Promise<void> {
  try {
    const blob = await host().resourceCache.getBlob(url);
    page.send('updateExistingResourceInfo', [{ hash, blob, state: 'loaded' }]);
  } catch (error) {
    logger.warn(`Could not load the attachment ${hash}`, error as Error);
    page.send('updateExistingResourceInfo', [{ hash, state: 'error' }]);
  }
}

const links: HandlersOf<'openLink'> = {
  openLink(_, { kind, url }) {
    if (kind !== 'link') return;
    host()
      .openURL(url)
      .catch((error) => logger.warn('Could not open a link', error));
  },
};

const finding: HandlersOf<'find'> = {
  find: (editor, results) => editor.found(results),
};

const ignore = () => {};
/** What nobody can answer yet: the screens, bars and dialogs that it is meant for aren't there. */
const unanswered = {
  customHeadingStyles: ignore,
  copyRequested: ignore,
  cutRequested: ignore,
  pasteRequested: ignore,
  setClipboardContent: ignore,
  imagegallery: ignore,
  breadcrumbPressed: ignore,
  tagPressed: ignore,
  tagOverflowPressed: ignore,
  reminderPressed: ignore,
  showConfirmAlert: ignore,
  showActionNotification: ignore,
  showContactDialog: ignore,
  showFormDialog: ignore,
  showOptionsPopup: ignore,
  useGoogleDriveData: ignore,
  showCalendarEventParticipants: ignore,
  showCalendarFullView: ignore,
  showSourceUrlActions: ignore,
  activateapp: ignore,
  openDueDatePicker: ignore,
  openReminderPicker: ignore,
  fullsize: ignore,
  hideCaret: ignore,
  forceKeyboardVisibility: ignore,
  editorMode: ignore,
  actionDenied: ignore,
  analytics: ignore,
} satisfies Partial<NotificationHandlers>;

/** Each group stands with what it is about; a notification that nobody hears doesn't compile. */
export const notificationHandlers: NotificationHandlers = {
  ...lifecycle,
  ...writing,
  ...attachments,
  ...links,
  ...finding,
  ...unanswered,
};
