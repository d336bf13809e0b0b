/*
 * Carries out what is tapped in the object bars for foreign content, files, PDFs, images, links
 * and contacts. The handlers read the object from the current context, then send a command to the
 * page, run a file action or open an action sheet with further rows. Menus with a delete row first
 * bookmark the selection; the id is stored in the payload that the rows share, and the delete row
 * reads it when pressed. Without a page the handlers do nothing.
 */
import { createLogger } from '../../../../core/logger';
import type { CommonEditorResource, ResourceViewAsOptions } from '../../../../pages/editor/protocol';
import { escapeAttribute, escapeText } from '../../../../qdml';
import { NoteEventEntryPoint } from '../../../data';
import { textsOf } from '../../../i18n';
import {
  type ActionSheetOption,
  type ActionSheetSection,
  CopyIcon,
  DownloadIcon,
  ExternalLinkIcon,
  host,
  ShareIcon,
  TrashIcon,
} from '../../../kit';
import {
  annotateResource,
  canAnnotate,
  performAfterDownload,
  saveAttachment,
  shareAttachment,
} from '../../attachments/fileActions';
import { presentResource } from '../../attachments/present';
import type { Editor } from '../../screen/Editor';
import { editOrInsertLink, newBookmark, openAddress, sanitizeHref } from '../../screen/links/links';
import { AnnotateIcon, SimplifyIcon } from '../icons';
import type {
  ContactObjectBarItemKind,
  ForeignContentObjectBarItemKind,
  GenericAttachmentObjectBarItemKind,
  ImageObjectBarItemKind,
  LinkObjectBarItemKind,
  PDFObjectBarItemKind,
  RichlinkObjectBarItemKind,
} from '../kinds';
import { linkObjectBarOverflowItems } from './LinkObjectBar';
import { ObjectBarImageInfoView } from './ObjectBarImageInfoView';
import { viewAsOption } from './ViewAsPicker';

const logger = createLogger('editor');
const text = textsOf('NoteEditor');
const objectBar = NoteEventEntryPoint.ObjectBar;

/**
 * Pass the same object along and don't copy it: bookmarkSelectionAndShowBarOverflow writes
 * bookmarkId to it after the rows that will read it are built.
 */
interface Payload<K> {
  kind: K;
  /** The id of a bookmark at the selection when the menu was opened. */
  bookmarkId?: string;
}

/**
 * Gives an empty object when nothing is current, so callers can take fields from it without a
 * check.
 */
const contextOf = (editor: Editor) => editor.bars.currentContext?.context ?? {};

export function showSections(editor: Editor, sections: readonly ActionSheetSection[]): void {
  editor.navigation.navigate('ActionSheet', { sections });
}
const overflow = (data: ActionSheetOption[]): ActionSheetSection[] => [
  { key: 'overflow', title: null, data },
];

/** The selection may change while the menu is open. */
async function bookmarkSelectionAndShowBarOverflow(
  editor: Editor,
  payload: Payload<string>,
  sections: readonly ActionSheetSection[],
): Promise<void> {
  payload.bookmarkId = newBookmark();
  // The sheet opens only after the page has answered, so no row can be pressed before the bookmark
  // request is settled.
  await editor.page?.ask('bookmarkSelection', payload.bookmarkId);
  showSections(editor, sections);
}

/** Deletes what was selected when the menu opened, and nothing else. */
async function deleteBookmarked(
  editor: Editor,
  { bookmarkId }: Payload<string>,
  wholeClip = false,
): Promise<void> {
  const { page, state } = editor;
  const place = `[${state.noteID}]: ${state.note?.label}`;
  if (!page) return;
  page.send('setViewMode', false);
  // Without a bookmark nothing is deleted, since the present selection may no longer be the object
  // the menu was opened for.
  if (!bookmarkId) {
    logger.error(`Could not delete PDF (no selection bookmark): ${place}`);
    return;
  }
  try {
    // wholeClip is true only for foreign content; the file rows leave it at false. A failure is
    // logged and not passed on, so callers need no catch.
    await page.askAt(bookmarkId, 'delete', wholeClip, objectBar);
  } catch (error) {
    logger.error(`Could not restore selection bookmark for note: ${place} ->`, error as Error);
  }
}

export function handleForeignContentObjectBarEvent(
  editor: Editor,
  payload: Payload<ForeignContentObjectBarItemKind>,
): void {
  const { page } = editor;
  if (!page) return;
  const { url, title } = contextOf(editor).foreigncontent ?? {};
  // Shared by the bar button and the menu row. The url is the one in the context when the event
  // came in, even if the selection moves later.
  const visit = () => {
    if (!url) return;
    page.send('setViewMode', false);
    openAddress(editor, url);
  };
  if (payload.kind === 'simplify') page.send('simplifyForeignContent', objectBar);
  else if (payload.kind === 'visitsource') visit();
  else
    void bookmarkSelectionAndShowBarOverflow(
      editor,
      payload,
      overflow([
        {
          key: 'simplify',
          title: text('objectBarSimplifyContent'),
          image: SimplifyIcon,
          onDismissAfterPress: () => {
            page.send('setViewMode', false);
            page.send('simplifyForeignContent', objectBar);
          },
        },
        {
          key: 'visitsource',
          title: text('objectBarVisitSource'),
          image: ExternalLinkIcon,
          isDisabled: !url,
          onDismissAfterPress: visit,
        },
        {
          key: 'copyurl',
          title: text('objectBarCopyURL'),
          image: CopyIcon,
          isDisabled: !url,
          // The row is disabled without a url, which is what the assertions rest on. An empty
          // title falls back to the url as the shown text.
          onDismissAfterPress: () =>
            void copyLink(url!, url!, title || url!).catch((error) =>
              logger.error('Failed to copy foreign content url', error),
            ),
        },
        {
          key: 'remove',
          title: text('objectBarRemove'),
          image: TrashIcon,
          isDestructive: true,
          onDismissAfterPress: () => void deleteBookmarked(editor, payload, true),
        },
      ]),
    );
}

/** Copies a link for programs that accept one, and plain text for all others. */
export async function copyLink(url: string, plain: string, shown = plain): Promise<void> {
  // If sanitizeHref gives nothing, html is falsy and the spread below adds no html key, so only
  // plain text is copied.
  const href = sanitizeHref(url);
  // The address and the shown text are escaped by different functions, as one stands in an
  // attribute and the other between tags.
  const html = href && `<a href="${escapeAttribute(href)}">${escapeText(shown)}</a>`;
  await host().editorHelper.copyToPasteboard({ plain, ...(html && { html }) });
}

const save = (editor: Editor, resource: CommonEditorResource): Promise<void> =>
  performAfterDownload(editor, resource, (manager) => saveAttachment(resource, manager));

/**
 * Builds the rows common to files, PDFs and images; only the titles differ. The delete row must
 * stay last, because showImageOptions inserts a row just before the end.
 */
const fileOptions = (
  editor: Editor,
  payload: Payload<string>,
  resource: CommonEditorResource,
  titles: { save: string; open: string; remove: string },
): ActionSheetOption[] => [
  {
    key: 'download',
    title: titles.save,
    image: DownloadIcon,
    onDismissAfterPress: () => void save(editor, resource),
  },
  {
    key: 'open',
    title: titles.open,
    image: ExternalLinkIcon,
    onDismissAfterPress: () =>
      void performAfterDownload(editor, resource, () => presentResource(editor, resource)),
  },
  ...(host().shareSheet.isAvailable
    ? [
        {
          key: 'share',
          title: text('objectBarShareExportMore'),
          image: ShareIcon,
          onDismissAfterPress: () =>
            void performAfterDownload(editor, resource, (manager) => shareAttachment(resource, manager)),
        },
      ]
    : []),
  {
    key: 'delete',
    title: titles.remove,
    image: TrashIcon,
    isDestructive: true,
    onDismissAfterPress: () => void deleteBookmarked(editor, payload),
  },
];

/**
 * Deleting from the bar acts on the current selection at once, with no menu in between and so no
 * bookmark, and works without a resource. Download and overflow need one.
 */
export function handleGenericAttachmentObjectBarEvent(
  editor: Editor,
  payload: Payload<GenericAttachmentObjectBarItemKind>,
): void {
  const { resource } = contextOf(editor);
  if (!editor.page) return;
  if (payload.kind === 'trash') editor.page.send('delete', false, objectBar);
  else if (!resource) return;
  else if (payload.kind === 'download') void save(editor, resource);
  else
    void bookmarkSelectionAndShowBarOverflow(
      editor,
      payload,
      overflow(
        fileOptions(editor, payload, resource, {
          save: text('objectBarDownloadAttachment'),
          open: text('objectBarOpen'),
          remove: text('objectBarDeleteAttachment'),
        }),
      ),
    );
}

async function annotate(editor: Editor, resource: CommonEditorResource): Promise<void> {
  // With no url, manager or id this ends quietly: annotateResource is called only with an id.
  const id = resource.url && (await editor.files.manager?.resourceIdForURL(resource.url));
  if (id) await annotateResource(editor, resource, id);
}

/**
 * Kinds other than download and annotate open the menu. Its annotate row depends on the resource's
 * own type, whereas the bar asks about application/pdf.
 */
export function handlePDFObjectBarEvent(editor: Editor, payload: Payload<PDFObjectBarItemKind>): void {
  const { resource } = contextOf(editor);
  if (!editor.page || !resource) return;
  if (payload.kind === 'download') void save(editor, resource);
  else if (payload.kind === 'annotate') void annotate(editor, resource);
  else
    void bookmarkSelectionAndShowBarOverflow(
      editor,
      payload,
      overflow([
        ...(canAnnotate(resource.mime)
          ? [
              {
                key: 'annotate',
                title: text('objectBarAnnotatePDF'),
                image: AnnotateIcon,
                onDismissAfterPress: () => void annotate(editor, resource),
              },
            ]
          : []),
        ...fileOptions(editor, payload, resource, {
          save: text('objectBarDownloadPDF'),
          open: text('objectBarOpenPDF'),
          remove: text('objectBarDeletePDF'),
        }),
      ]),
    );
}

/**
 * Whatever isn't download, gallery or overflow goes to annotate, so drawings and other pictures
 * share that path.
 */
export function handleImageObjectBarEvent(editor: Editor, payload: Payload<ImageObjectBarItemKind>): void {
  const { resource } = contextOf(editor);
  if (!editor.page || !editor.state.noteID || !resource) return;
  if (payload.kind === 'download') void save(editor, resource);
  else if (payload.kind === 'gallery') editor.page.send('showImageGallery', objectBar);
  else if (payload.kind === 'overflow') void showImageOptions(editor, payload, resource);
  else void annotate(editor, resource);
}

async function showImageOptions(
  editor: Editor,
  payload: Payload<string>,
  resource: CommonEditorResource,
): Promise<void> {
  const { page, state } = editor;
  const { reference = '' } = resource;
  const files = fileOptions(editor, payload, resource, {
    save: text('objectBarDownloadAttachment'),
    open: text('noteEditorViewImage'),
    remove: text('objectBarDeleteImage'),
  });
  // Sharing is withheld only on an explicit false; with no note in the state the row stays in.
  const canShare = state.note?.CommandPolicy.canShare !== false;
  // The resource is bound in, so the sheet can render this row without passing it.
  const info = { key: 'info', RowComponent: ObjectBarImageInfoView.bind(null, { resource }) };
  const rows = [info, ...(canShare ? files : files.filter(({ key }) => key !== 'share'))];
  try {
    // The handler has checked for a page before calling. The answer is JSON text; if asking or
    // parsing fails, the error is logged and no menu opens.
    const answer = await page!.ask('queryCommandValue', 'resourceviewas', { reference });
    const { current, options } = JSON.parse(answer) as ResourceViewAsOptions;
    // A choice needs at least two options. Position -1 puts the row before the last one: info,
    // download, open, share, delete becomes info, download, open, share, viewas, delete.
    if (options.length > 1) rows.splice(-1, 0, viewAsOption(editor, reference, { current, options }));
    await bookmarkSelectionAndShowBarOverflow(editor, payload, overflow(rows));
  } catch (error) {
    const place = `[${state.noteID}]: ${state.note?.label}`;
    logger.error(`ImageObjectBarEvent handling error: ${place} ->`, error as Error);
  }
}

/**
 * Acts for both the bar and its overflow menu. A kind without a branch of its own opens the menu.
 */
export function handleLinkObjectBarEvent(editor: Editor, { kind }: Payload<LinkObjectBarItemKind>): void {
  const { page, bars } = editor;
  if (!page || !bars.currentContext) return;
  if (kind === 'converttopreview') page.send('convertLink', true, objectBar);
  else if (kind === 'open') openAddress(editor, contextOf(editor).link?.href);
  else if (kind === 'edit') editOrInsertLink(editor);
  else if (kind === 'trash') page.send('unlink', objectBar);
  else
    showSections(
      editor,
      linkObjectBarOverflowItems({
        context: bars.currentContext,
        // The rows come back to this handler with kinds that have their own branches, so choosing
        // one doesn't open the menu again.
        handleEvent: (payload) => handleLinkObjectBarEvent(editor, payload),
      }),
    );
}

/**
 * convertLink gets false here and true for the opposite step, from a link to a preview. Unlike in
 * the link handler, a kind without a branch does nothing.
 */
export function handleRichlinkObjectBarEvent(
  editor: Editor,
  { kind }: Payload<RichlinkObjectBarItemKind>,
): void {
  const { page } = editor;
  if (!page) return;
  if (kind === 'open') openAddress(editor, contextOf(editor).richlink?.href);
  else if (kind === 'convert') page.send('convertLink', false, objectBar);
  else if (kind === 'delete') page.send('delete', false, objectBar);
}

export function handleContactObjectBarEvent(
  editor: Editor,
  { kind }: Payload<ContactObjectBarItemKind>,
): void {
  const { page } = editor;
  if (!page) return;
  // Editing needs a contact in the context, while deleting doesn't.
  if (kind === 'edit' && contextOf(editor).contact) page.send('showContactDialog');
  else if (kind === 'trash') {
    // Sent ahead of the delete, so that view mode is switched off first.
    page.send('setViewMode', false);
    page.send('delete', false, objectBar);
  }
}
