import { createLogger } from '../../../core/logger';
import type { PageNotificationName, PageNotifications } from '../../../pages/editor/protocol';
import { host } from '../../kit';
import { presentFile } from '../attachments/fileActions';
import type { EditorPage } from '../page/EditorPage';
import { dialogs } from './dialogs';
import type { Editor } from './Editor';
import { ceBreadcrumbPressed } from './header/breadcrumbPressed';
import { openAddress } from './links/links';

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
  contentLoaded(editor, isNoteEmpty) {
    editor.set({ isContentLoaded: true, isLackingText: false, isNoteEmpty, isTitleTyped: false });
    void editor.bars.loadPalettes();
    editor.beginWithFiles();
  },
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
  | 'customHeadingStyles'
> = {
  blocksChanged: (editor, changes, from) => editor.sessionOf(from)?.blocksChanged(changes),
  contentChanged(editor, { revision, isEmpty }, from) {
    editor.sessionOf(from)?.contentChanged(revision);
    if (isEmpty === editor.state.isNoteEmpty) return;
    editor.set({ isNoteEmpty: isEmpty });
    editor.bars.emptinessChanged(isEmpty);
  },
  titleChanged(editor, title, from) {
    editor.titleInPage = title;
    editor.set({ isTitleTyped: true });
    editor.sessionOf(from)?.titleChanged(title);
  },
  titleFocused(editor, isFocused) {
    editor.isTitleFocused = isFocused;
    if (isFocused) editor.bars.leave();
  },
  focusChanged(editor, isBodyFocused, from) {
    editor.set({ isBodyFocused });
    if (isBodyFocused) {
      editor.bars.contextChanged();
      return;
    }
    editor.bars.leave();
    void editor.sessionOf(from)?.save();
  },
  viewMode(editor, isViewMode, from) {
    editor.set({ isViewMode });
    if (!isViewMode) return;
    editor.bars.leave();
    void editor.sessionOf(from)?.save();
  },
  contextChanged: (editor, record) => editor.bars.contextChanged(record),
  customHeadingStyles(editor, styles) {
    editor.bars.currentHeadingStyles = styles;
  },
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
  openLink(editor, { kind, url, info: { anchorHref } }) {
    if (kind !== 'resource') openAddress(editor, url);
    else if (anchorHref) openAddress(editor, anchorHref);
    else presentResource(editor, url);
  },
};

/** Pictures open in the gallery, which the page asks for itself. */
function presentResource(editor: Editor, url: string): void {
  const { state } = editor;
  const attachment = state.note?.attachments.find(({ data }) => data.url === url);
  if (!attachment) return logger.warn(`Could not retrieve attachment for [${state.noteID}]`);
  const { mime, filename } = attachment;
  void presentFile(editor, { url, mime, filename });
}

const header: HandlersOf<'breadcrumbPressed'> = {
  breadcrumbPressed: (editor, crumb) => void ceBreadcrumbPressed(editor, crumb),
};

const finding: HandlersOf<'find'> = {
  find: (editor, results) => editor.found(results),
};

const ignore = () => {};
/** What nobody can answer yet: the screens, bars and dialogs that it is meant for aren't there. */
const unanswered = {
  copyRequested: ignore,
  cutRequested: ignore,
  pasteRequested: ignore,
  setClipboardContent: ignore,
  tagPressed: ignore,
  tagOverflowPressed: ignore,
  reminderPressed: ignore,
  showFormDialog: ignore,
  useGoogleDriveData: ignore,
  showCalendarEventParticipants: ignore,
  showCalendarFullView: ignore,
  activateapp: ignore,
  openDueDatePicker: ignore,
  openReminderPicker: ignore,
  fullsize: ignore,
  hideCaret: ignore,
  forceKeyboardVisibility: ignore,
  editorMode: ignore,
  actionDenied: ignore,
} satisfies Partial<NotificationHandlers>;

/** Each group stands with what it is about; a notification that nobody hears doesn't compile. */
export const notificationHandlers: NotificationHandlers = {
  ...lifecycle,
  ...writing,
  ...attachments,
  ...links,
  ...header,
  ...finding,
  ...dialogs,
  ...unanswered,
};
