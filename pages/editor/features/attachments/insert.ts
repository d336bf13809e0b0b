import type { Node as PMNode } from 'prosemirror-model';
import { insertBlocks, isSpare } from '../../core/blocks';
import type { Editor } from '../../editor';
import type { ResourceItem } from '../../protocol';
import { N } from '../../schema';
import { eachMedia, referenceOf } from './media';

/** Inserts files at the caret or bookmark, unless `pos` says where. From the title, they go to the start of the text. */
export function insertResources(editor: Editor, items: readonly ResourceItem[]) {
  editor.resources.update(
    items.map(
      ({ action: _, pos: __, undoable: ___, originalURL: ____, bookmark: _____, ...resource }) => resource,
    ),
  );
  const bookmark = items[0]?.bookmark;
  const isTitle = bookmark ? editor.bookmarks.titlePlace(bookmark) : editor.focus.lastArea === 'title';
  const caret = isTitle ? 'top' : undefined;
  for (const place of ['top', 'bottom', undefined] as const) {
    const blocks = items
      .filter(({ pos = caret }) => pos === place)
      .map(({ hash = '', reference = '', mime = '' }) =>
        N.paragraph.create(null, N.media.create({ hash, reference, type: mime })),
      );
    const { state } = editor.view;
    if (!blocks.length) continue;
    if (place === 'top') editor.view.dispatch(state.tr.insert(0, blocks));
    else if (place === 'bottom') {
      const last = state.doc.lastChild!;
      editor.view.dispatch(
        state.tr.insert(state.doc.content.size - (isSpare(last) ? last.nodeSize : 0), blocks),
      );
    } else editor.runAt(bookmark, insertBlocks(blocks));
  }
}

/** Also stores the hash of a placeholder that was undone, which redo may bring back. */
export function updateResource(editor: Editor, item: ResourceItem): boolean {
  const { action: _, pos: __, bookmark: ___, undoable, originalURL, ...resource } = item;
  const found: { node: PMNode; pos: number }[] = [];
  eachMedia(editor.view.state.doc, (node, pos) => {
    const { url } = editor.resources.find(node.attrs as never);
    if (
      (item.reference && referenceOf(node) === item.reference) ||
      (item.hash && node.attrs.hash === item.hash) ||
      (originalURL && url === originalURL)
    )
      found.push({ node, pos });
  });
  const { doc, tr, selection, storedMarks } = editor.view.state;
  // If the note shows the same picture several times, only the selected one was drawn on.
  const drawnOn = found.find(({ pos }) => pos === selection.from) ?? found[0];
  for (const { node, pos } of undoable && drawnOn ? [drawnOn] : found) {
    if (!resource.reference && node.attrs.reference) resource.reference = node.attrs.reference;
    // Change the attributes of the same node, so that it stays selected.
    tr.setNodeAttribute(pos, 'hash', item.hash ?? '');
    tr.setNodeAttribute(pos, 'type', item.mime ?? node.attrs.type);
  }
  // A card may contain the file. The note only keeps files that its saved text shows, so it has to be saved again.
  if (!found.length && item.hash)
    doc.descendants(({ attrs: { source } }, pos) => {
      if (source?.includes(item.hash)) tr.setNodeAttribute(pos, 'source', source);
    });
  editor.resources.update([resource]);
  if (!tr.docChanged) return false;
  tr.setStoredMarks(storedMarks);
  editor.view.dispatch(undoable ? tr : tr.setMeta('addToHistory', false));
  return true;
}
