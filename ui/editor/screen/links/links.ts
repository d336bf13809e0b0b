import { createLogger } from '../../../../core/logger';
import { completeAddress, isSafeAddress } from '../../../../core/urls';
import { isImage } from '../../../../qdml';
import { emitIncomingLink } from '../../../app/shell/incomingLink';
import { NoteEventEntryPoint } from '../../../data';
import { textsOf } from '../../../i18n';
import {
  type ActionSheetOption,
  AttachmentIcon,
  CloseIcon,
  ExternalLinkIcon,
  expectTyping,
  host,
  ImageIcon,
  showAlert,
} from '../../../kit';
import { isAppLink, isOwnScheme } from '../../../services/links/appLinks';
import type { EditorPage } from '../../page/EditorPage';
import type { Editor } from '../Editor';

const logger = createLogger('editor');
const text = textsOf('NoteEditor');
let bookmarks = 0;
/** Under a fresh id the page keeps the selection while something else has the focus. */
export const newBookmark = (): string => `bookmark-${++bookmarks}`;

export interface LinkEditorParams {
  title?: string;
  link?: string;
  isTitleEditable?: boolean;
  applyLink(title: string, link: string): void;
  cancelLink?(): void;
}

/** With what the screen notes down for its buttons. */
const isOneLine = (title: string) => !title.includes('\n');

/** Changes the link under the caret, or makes one of the selection. */
export function editOrInsertLink(editor: Editor): void {
  const { page, bars } = editor;
  if (!page) return;
  const bookmark = newBookmark();
  page.send('bookmarkSelection', bookmark);
  // The next letters are for the link.
  expectTyping();
  const { link } = bars.currentContext?.context ?? {};
  if (link)
    openLinkEditor(editor, bookmark, { title: link.text, link: link.href }, NoteEventEntryPoint.ObjectBar);
  else
    insertLink(editor, page, bookmark).catch((error) => {
      logger.error(`Could not create link: [${editor.state.noteID}]:`, error);
      editor.goOnWriting();
    });
}

async function insertLink(editor: Editor, page: EditorPage, bookmark: string): Promise<void> {
  const { plain = '', resources = [] } = await page.ask('performCopy', true, false, true);
  // A picture that becomes a link stays.
  const title = resources.length ? '\n' : plain;
  openLinkEditor(editor, bookmark, { title }, NoteEventEntryPoint.ToolBar);
}

function openLinkEditor(
  editor: Editor,
  bookmark: string,
  { title, link }: { title: string; link?: string },
  from: NoteEventEntryPoint,
): void {
  const isTitleEditable = isOneLine(title);
  const apply = async (newTitle: string, target: string) => {
    const { page } = editor;
    if (!page) return;
    const linkTitle = isTitleEditable ? newTitle : null;
    page.send('setViewMode', false);
    const isDone = page.askAt(bookmark, 'createLink', completeAddress(target), linkTitle, false, from);
    // Whoever writes on does so behind the link.
    page.send('setViewMode', false, true);
    await isDone;
  };
  editor.navigation.navigate('LinkEditorStack', {
    title,
    ...(link !== undefined && { link }),
    isTitleEditable,
    cancelLink: () => editor.page?.send('setViewMode', false, true),
    applyLink: (newTitle, target) => {
      apply(newTitle, target).catch((error) =>
        logger.error(`Could not restore selection bookmark: [${editor.state.noteID}]:`, error),
      );
    },
  });
}

/** The address as it can be opened. Empty for one that could do harm. */
export function sanitizeHref(href: string): string {
  const address = completeAddress(href);
  return isSafeAddress(address) ? address : '';
}

export function canOpen(href: string): boolean {
  const address = sanitizeHref(href);
  if (!URL.canParse(address)) return false;
  const { protocol, hostname } = new URL(address);
  // Chromium takes a gap in a host's name. In addresses for other programs, there may be one.
  return !(/^http/.test(protocol) && hostname.includes('%'));
}

/** Opens a note or a space of this service in the app, and everything else outside it. */
export async function handleNoteLink(editor: Editor, href: string): Promise<void> {
  const url = sanitizeHref(href);
  try {
    if (!canOpen(href)) throw new Error('This leads nowhere');
    // As every program would read it, so that no spelling gets past the question whose address it is.
    const address = new URL(host().fromOutside(url)).href;
    if (isAppLink(address)) emitIncomingLink(address);
    // A stranger's text may not start a recording or make a note.
    else if (isOwnScheme(address)) throw new Error('A link in a note begins nothing in the app');
    else await host().openURL(address);
  } catch (error) {
    logger.error(`Cannot open url: [${editor.state.noteID}]: ${url}`, error as Error);
    showAlert(text('invalidUrl'), text('invalidUrlMessage', { ADDRESS: href }), [
      { text: text('invalidUrlOK') },
    ]);
  }
}
export const openAddress = (editor: Editor, href: string | undefined): void => {
  if (href) void handleNoteLink(editor, href);
};

/** A file within a link can be looked at, or the link followed. */
export function chooseLinkOrAttachment(
  editor: Editor,
  { anchorHref, mime }: { anchorHref: string; mime?: string | undefined },
  view: () => void,
): void {
  const isPicture = isImage(mime);
  const data: ActionSheetOption[] = [
    {
      key: 'openlink',
      title: text('noteEditorOpenLink'),
      image: ExternalLinkIcon,
      onDismissAfterPress: () => openAddress(editor, anchorHref),
    },
    {
      key: 'viewattachment',
      title: text(isPicture ? 'noteEditorViewImage' : 'noteEditorViewAttachment'),
      image: isPicture ? ImageIcon : AttachmentIcon,
      onDismissAfterPress: view,
    },
    { key: 'cancel', title: text('noteEditorCancel'), image: CloseIcon, onPress: () => true },
  ];
  editor.navigation.navigate('ActionSheet', { sections: [{ key: 'anchor', title: null, data }] });
}
