/*
 * Decides what the editor does about each notification from its page. Handlers are grouped by
 * topic and spread into one table, and each gets the editor, the notification's data and the page
 * that sent it. Reports about the text go to the session found by sessionOf(from), or are dropped
 * if there is none, and answers are sent back to `from`. isHeldBack() tells which names have to
 * wait during an upload.
 */
import { createLogger, logAndDiscardError } from '../../../core/logger';
import type { PageNotifications } from '../../../pages/editor/protocol';
import { closeNewest } from '../../base/back';
import { endMeasurement } from '../../data/measurements';
import { host } from '../../kit';
import { attachmentNotifications } from '../attachments/notifications';
import { openAttachment } from '../attachments/present';
import { isFocusInBars } from '../bars/keysInBars';
import type { EditorPage, ToldNotification } from '../page/EditorPage';
import { taskPickers } from '../tasks/pickers';
import { dialogs } from './dialogs';
import type { Editor } from './Editor';
import { insertEarly } from './earlyText';
import type { FormElement } from './forms/form';
import { headerNotifications } from './header/headerPressed';
import { chooseLinkOrAttachment, editOrInsertLink, openAddress } from './links/links';
import { printNote } from './printing';

const logger = createLogger('editor');

/** The editor's reactions to reports of its page. `from` may be a page that is being removed. */
type NotificationHandlers = {
  /**
   * Ties each name to its own type of data, so a handler can't read the fields of another
   * notification.
   */
  [N in ToldNotification['name']]: (editor: Editor, info: PageNotifications[N], from: EditorPage) => void;
};
/**
 * A topic declares exactly the names it handles, so a forgotten one is reported at its group.
 */
export type HandlersOf<N extends ToldNotification['name']> = Pick<NotificationHandlers, N>;

const lifecycle: HandlersOf<
  'ready' | 'preloadedWebView' | 'beginningShown' | 'setupDone' | 'focusRefused' | 'contentLoaded' | 'printed'
> = {
  ready: begin,
  preloadedWebView: begin,
  // contentLoaded sets this flag too, so it becomes true even if this notification doesn't come
  // first.
  beginningShown: (editor) => editor.set({ isBeginningShown: true }),
  // Both are answered by the frame.
  setupDone() {},
  focusRefused() {},
  // The flags are set first, so that the calls after them find the content loaded. Loading the
  // palettes and marking words in pictures aren't awaited and don't hold up writing.
  contentLoaded(editor, isNoteEmpty, from) {
    editor.set({ isBeginningShown: true, isContentLoaded: true, isNoteEmpty });
    void editor.bars.loadPalettes();
    editor.takeFirstSteps();
    insertEarly(editor);
    editor.resumeWriting();
    // A new note that isn't made yet has no id, so no pictures are searched for it.
    const { noteID } = editor.state;
    if (noteID && editor.searchRequest)
      void logAndDiscardError(editor.files.showWords(noteID, from), 'Words in pictures aren’t marked');
  },
  // Printing uses a page of its own.
  printed() {},
};
/**
 * Serves both `ready` and `preloadedWebView`. The page that reported is marked as ready before
 * setUp() runs.
 */
function begin(editor: Editor, _: undefined, from: EditorPage): void {
  endMeasurement(editor.untilReady);
  from.isReady = true;
  editor.opening.setUp();
}

const writing: HandlersOf<
  | 'blocksChanged'
  | 'tasksChanged'
  | 'contentChanged'
  | 'composing'
  | 'titleChanged'
  | 'additionsTaken'
  | 'wordEnded'
  | 'titleFocused'
  | 'titlePassed'
  | 'focusChanged'
  | 'viewMode'
  | 'contextChanged'
  | 'undoStack'
  | 'barsWanted'
  | 'linkWanted'
  | 'printWanted'
  | 'wayOutWanted'
  | 'customHeadingStyles'
> = {
  blocksChanged: (editor, changes, from) => editor.sessionOf(from)?.blocksChanged(changes),
  // The session hears of every revision, but the state and the bars change only when emptiness
  // flips. If three letters are typed into an empty note, isEmpty is false three times and only
  // the first report gets past the comparison.
  contentChanged(editor, { revision, isEmpty }, from) {
    editor.sessionOf(from)?.contentChanged(revision);
    if (isEmpty === editor.state.isNoteEmpty) return;
    editor.set({ isNoteEmpty: isEmpty });
    editor.bars.emptinessChanged(isEmpty);
  },
  composing: (editor, isComposing, from) => editor.sessionOf(from)?.composing(isComposing),
  // The title is remembered on the editor even if the page has no session.
  titleChanged(editor, title, from) {
    editor.titleInPage = title;
    editor.sessionOf(from)?.titleChanged(title);
  },
  additionsTaken: (editor, additions, from) => editor.sessionOf(from)?.additionsTaken(additions),
  tasksChanged: (editor, report, from) => editor.sessionOf(from)?.tasks?.changed(report),
  wordEnded(editor, _, from) {
    editor.updates.compare();
    editor.sessionOf(from)?.tasks?.compare();
  },
  // Losing the focus only clears the flag. Gaining it also ends the wait for focus and leaves the
  // bars, which the body's focus doesn't do.
  titleFocused(editor, isFocused) {
    editor.isTitleFocused = isFocused;
    if (!isFocused) return;
    editor.opening.endWaitForFocus();
    editor.bars.leave();
  },
  titlePassed: (editor, isTitlePassed) => editor.set({ isTitlePassed }),
  // hasWritten is set as soon as the body gets the focus, before any letter. When the focus is
  // lost, the session saves in either case below.
  focusChanged(editor, isBodyFocused, from) {
    if (isBodyFocused) {
      editor.set({ isBodyFocused });
      editor.hasWritten = true;
      editor.opening.endWaitForFocus();
      editor.bars.contextChanged();
      return;
    }
    // If the focus went into a field of the bars, the user is still working on the text, so it
    // isn't left.
    if (!isFocusInBars()) editor.leaveText();
    void editor.sessionOf(from)?.save();
  },
  // Entering view mode leaves the text and saves, as losing the focus does, but wherever the focus
  // is now.
  viewMode(editor, isViewMode, from) {
    editor.writingChanged(!isViewMode);
    if (!isViewMode) return;
    editor.leaveText();
    void editor.sessionOf(from)?.save();
  },
  contextChanged: (editor, record) => editor.bars.contextChanged(record),
  customHeadingStyles(editor, styles) {
    editor.bars.currentHeadingStyles = styles;
  },
  barsWanted: (editor) => editor.bars.takeFocus(),
  linkWanted: editOrInsertLink,
  printWanted: printNote,
  // One step back at a time: if closeNewest() closed something, writing goes on. Only otherwise
  // does it stop.
  wayOutWanted: (editor) => void (closeNewest() || editor.stopWriting()),
  undoStack: (editor, undo) => editor.set({ undo }),
};

const links: HandlersOf<'openLink'> = {
  // Anything but a resource opens as an address. A resource opens at once, unless it also carries
  // a link: then the user chooses between the two.
  openLink(editor, { kind, url, info: { anchorHref } }) {
    if (kind !== 'resource') return openAddress(editor, url);
    const present = () => void openAttachment(editor, url);
    if (!anchorHref) return present();
    // Stays undefined if the note isn't loaded or no attachment has this url.
    const mime = editor.state.note?.attachments.find(({ data }) => data.url === url)?.mime;
    chooseLinkOrAttachment(editor, { anchorHref, mime }, present);
  },
};

const finding: HandlersOf<'find'> = {
  find: (editor, results) => editor.find.found(results),
};

const wishes: HandlersOf<
  | 'activateapp'
  | 'fullsize'
  | 'hideCaret'
  | 'forceKeyboardVisibility'
  | 'editorMode'
  | 'actionDenied'
  | 'showFormDialog'
  | 'showCalendarEventParticipants'
  | 'showCalendarFullView'
> = {
  // Requests for other apps are ignored.
  activateapp(editor, { app, payload }) {
    if (app === 'templatemanager') editor.openTemplateGallery(payload);
  },
  fullsize: (editor, isFullSize) => editor.set({ isFullSize }),
  // The page hides the caret by its style. On a phone, the web view would have to do it.
  hideCaret() {},
  // When the keyboard is wanted while a panel is open, the panels are dismissed with the toolbar
  // enabled, and showKeyboard() isn't called here.
  forceKeyboardVisibility({ bars }, isWanted) {
    const { keyboardHelper } = host();
    if (!isWanted) keyboardHelper.hideKeyboard();
    else if (bars.state.panels.length) bars.dismissAllPanels({ enableToolbar: true });
    else keyboardHelper.showKeyboard();
  },
  editorMode: (_, mode) => logger.debug('The page is in the mode', mode),
  actionDenied: (_, { command }) => logger.debug('The page refused', command),
  showFormDialog: ({ navigation }, { correlationId, formElements, ...info }, from) =>
    navigation.navigate('FormStack', {
      info: { ...info, formElements: formElements as FormElement[] },
      // The correlationId lets the page match the result to its question. Cancelling answers as
      // well, with null, so the page isn't left waiting.
      didSubmitForm: (result) => from.send('resolveForm', correlationId, result),
      didCancelForm: () => from.send('resolveForm', correlationId, null),
    }),
  // Answers at once with what showEvent() returns, as the full view below does.
  showCalendarEventParticipants: ({ options }, { calendarEventExternalId }, from) =>
    from.send('resolveCalendarEventParticipants', options.showEvent(calendarEventExternalId)),
  showCalendarFullView: ({ options }, { calendarEventExternalId, view }, from) =>
    from.send('resolveCalendarFullView', options.showEvent(calendarEventExternalId, view)),
};

/** These open other screens, which must not happen while files are being stored. */
const waysAway = new Set<ToldNotification['name']>([
  'breadcrumbPressed',
  'tagPressed',
  'tagOverflowPressed',
  'reminderPressed',
  'openLink',
  'imagegallery',
]);
/**
 * During an upload `tagPressed` is held back, for example, but `contentChanged` isn't, so changes
 * to the text still reach the session.
 */
export const isHeldBack = ({ state }: Editor, name: ToldNotification['name']): boolean =>
  state.isUploading && waysAway.has(name);

/** The handlers are grouped by topic. If one is missing, this doesn't compile. */
export const notificationHandlers: NotificationHandlers = {
  ...lifecycle,
  ...writing,
  ...attachmentNotifications,
  ...links,
  ...headerNotifications,
  ...finding,
  ...dialogs,
  ...taskPickers,
  ...wishes,
};
