import type { EditorView } from 'prosemirror-view';
import { uuid } from '../../../../core/ids';
import { insidesOf } from '../../core/dom';
import type { Editor } from '../../editor';
import type { CommonEditorResource, PasteItem } from '../../protocol';
import { N } from '../../schema';
import { copyOf, holdsPictures, namesForeignMedia, paste } from './clipboard';

/** What the browser's own copying, cutting, pasting and dragging do to the text. */
export const clipboardEvents = (editor: Editor) => ({
  copy: (_: EditorView, event: ClipboardEvent) => answerCopy(editor, event, false),
  cut: (_: EditorView, event: ClipboardEvent) => answerCopy(editor, event, true),
  paste: (_: EditorView, event: ClipboardEvent) => answerPaste(editor, event),
  /**
   * Selects a picture that is dragged. If the note changes meanwhile, the view no longer knows what to move, and would delete
   * whatever is selected.
   */
  dragstart: (view: EditorView) => {
    // The browser must have begun to drag, and the view must have noted what.
    setTimeout(() => {
      const dragged = insidesOf(view).dragging?.node;
      if (dragged && editor.editing) view.dispatch(view.state.tr.setSelection(dragged));
    });
  },
  /** Also where the note is only read; the browser would refuse it there. */
  dragover: (view: EditorView, event: DragEvent) => {
    if (!view.dragging && editor.isEditable) event.preventDefault();
  },
  /** Text that is dragged within the note moves. Anything else is pasted. */
  drop: (view: EditorView, event: DragEvent) => !view.dragging && takeDrop(editor, event),
});

/** Also begins writing, as a press there does. */
function takeDrop(editor: Editor, event: DragEvent): boolean {
  event.preventDefault();
  if (editor.isEditable) editor.setViewMode(false, true, { x: event.clientX, y: event.clientY });
  return answerPaste(editor, event) || true;
}

/** If a file is dropped beside the text, the browser would open it in place of the note. So it is added to the note, too. */
export function answerOtherDrops(editor: Editor): void {
  window.addEventListener('dragover', (event) => {
    if (event.dataTransfer?.types.includes('Files')) event.preventDefault();
  });
  window.addEventListener('drop', (event) => {
    if (!event.defaultPrevented && event.dataTransfer?.types.includes('Files')) takeDrop(editor, event);
  });
}

const dataOf = (event: ClipboardEvent | DragEvent): DataTransfer | null =>
  'dataTransfer' in event ? event.dataTransfer : event.clipboardData;

const exchange = (text: string, from: string, to: string): string =>
  from ? text.replaceAll(`${from}/`, `${to}/`) : text;

function answerCopy(editor: Editor, event: ClipboardEvent, cut: boolean): boolean {
  const { state } = editor.view;
  if (state.selection.empty || !event.clipboardData) return false;
  event.preventDefault();
  const { plain, html } = copyOf(state, editor.clipboardWriter);
  // Files aren't on the browser's clipboard. The app has its own for them.
  const resources = selectedMedia(editor);
  // The app refuses a recording that still runs. What was copied before stays.
  if (!resources.some((resource) => resource.state === 'capturing')) {
    event.clipboardData.clearData();
    const { inside = '', outside = '' } = editor.config.serviceAddress ?? {};
    event.clipboardData.setData('text/html', exchange(html, inside, outside));
    event.clipboardData.setData('text/plain', exchange(plain, inside, outside));
  }
  const isCut = cut && editor.editing;
  if (resources.length && isCut) {
    // Copying the files takes a while, and the user may be writing on.
    const bookmark = uuid();
    editor.bookmark(bookmark);
    editor.notify('cutRequested', { plain, html, resources, bookmark });
  } else if (resources.length) editor.notify('setClipboardContent', { plain, html, resources });
  else if (isCut) editor.view.dispatch(state.tr.deleteSelection().scrollIntoView().setMeta('uiEvent', 'cut'));
  return true;
}

function answerPaste(editor: Editor, event: ClipboardEvent | DragEvent): boolean {
  const data = dataOf(event);
  if (!data || !editor.editing) return false;
  if (leaveFilesToApp(editor, event)) return true;
  event.preventDefault();
  const { inside = '', outside = '' } = editor.config.serviceAddress ?? {};
  const read = (type: PasteItem['type']): PasteItem => ({
    type,
    value: exchange(data.getData(type), outside, inside),
  });
  const { state, dispatch } = editor.view;
  paste([read('text/plain'), read('text/html')], editor.resources.has)(state, dispatch);
  return true;
}

/** Hands a paste with files to the app, which alone can store them. Returns false if there are none. */
export function leaveFilesToApp(editor: Editor, event: ClipboardEvent | DragEvent): boolean {
  const data = dataOf(event);
  if (!data || !editor.editing) return false;
  const html = data.getData('text/html');
  const plain = data.getData('text/plain');
  const files = [...data.files];
  // Other programs add a picture of the text that was copied.
  const isFile = !plain.trim() && (files.length > 0 || !html);
  if (!isFile && !holdsPictures(html) && !namesForeignMedia(html, editor.resources.has)) return false;
  event.preventDefault();
  // Reading them takes a while, and the user may be writing on.
  const bookmark = uuid();
  editor.bookmark(bookmark);
  editor.notify('pasteRequested', { plain, html, files, bookmark });
  return true;
}

/** The selected attachments, including those within cards whose files are in the note. */
export function selectedMedia(editor: Editor): CommonEditorResource[] {
  const found: CommonEditorResource[] = [];
  const { doc, selection } = editor.view.state;
  for (const { $from, $to } of selection.ranges)
    doc.nodesBetween($from.pos, $to.pos, (node) => {
      if (node.type === N.media) found.push(editor.resourceOf(node));
      else if (node.attrs.source)
        found.push(...editor.attachments(node.attrs.source).filter(({ url }) => url));
    });
  return found;
}
