/*
 * Carries out the app's requests on attachments: it finds media nodes by hash or reference in the
 * current document, then selects, updates, removes or restyles them. Insertions and updates are
 * passed on to `insert.ts`, while removal and restyling each collect their changes in one
 * transaction before dispatching it.
 */
import { NodeSelection } from 'prosemirror-state';
import type { Editor } from '../../editor';
import type { PageFunctions } from '../../protocol';
import { insertResources, updateResource } from './insert';
import { eachMedia, referenceOf, withViewAs } from './media';

export const attachmentsFunctions = (editor: Editor) =>
  ({
    resources: () => editor.attachments(),
    showImageGallery(_from, picture) {
      const { view, resources } = editor;
      const { selection } = view.state;
      const selected = selection instanceof NodeSelection && view.nodeDOM(selection.from);
      const { items, startIndex } = resources.gallery(({ media, dom }) =>
        picture ? resources.find(media).hash === picture.hash : dom === selected,
      );
      // A picture that was asked for must be found. Without one, a selection outside the gallery
      // gives -1, which opens it at 0.
      if (picture && startIndex < 0) return false;
      editor.notify('imagegallery', { items, startIndex: Math.max(startIndex, 0) });
      return true;
    },
    // `place` counts equal attachments from 0 in document order: with matches at 3 and 9, place 1
    // selects 9, and place 2 gives false.
    select({ hash, reference, place = 0 }) {
      const equal: number[] = [];
      eachMedia(editor.view.state.doc, (node, pos) => {
        if ((hash && node.attrs.hash === hash) || (reference && node.attrs.reference === reference))
          equal.push(pos);
      });
      const at = equal[place];
      if (at !== undefined) editor.selectNodeAt(at);
      return at !== undefined;
    },
    execCommand(_name, items) {
      if (!editor.isEditable) return false;
      const inserted = items.filter((item) => item.action === 'insert');
      // Dispatched before the updates, which can thus find a node that the same list inserted.
      if (inserted.length) insertResources(editor, inserted);
      // Update all of them, even if the place of one was deleted.
      return items
        .filter((item) => item.action === 'update')
        .map((item) => updateResource(editor, item))
        .every(Boolean);
    },
    updateExistingResourceInfo(list) {
      editor.resources.update(list);
      editor.sendContext();
    },
    deleteResourcesByReference(references) {
      const { tr } = editor.view.state;
      eachMedia(editor.view.state.doc, (node, pos) => {
        if (!references.includes(referenceOf(node))) return;
        // Positions come from the document before any deletion. With two lines holding one
        // placeholder each, the first line (0 to 3) goes, so the second placeholder moves from 4
        // to 1; its line, now the last block, is only emptied.
        const from = tr.mapping.map(pos);
        const $pos = tr.doc.resolve(from);
        // A placeholder's line is deleted together with it.
        const alone = $pos.parent.childCount === 1 && $pos.depth === 1 && tr.doc.childCount > 1;
        if (alone) tr.delete($pos.before(), $pos.after());
        else tr.delete(from, from + node.nodeSize);
      });
      // Undo would bring back a place for which no file will ever come.
      if (tr.docChanged) editor.view.dispatch(tr.setMeta('addToHistory', false));
    },
    setResourceViewAs(reference, viewAs) {
      const { tr, doc } = editor.view.state;
      // Changing attributes moves nothing, so these positions need no mapping.
      eachMedia(doc, (node, pos) => {
        if (referenceOf(node) === reference)
          tr.setNodeAttribute(pos, 'style', withViewAs(node.attrs.style, viewAs));
      });
      editor.view.dispatch(tr);
    },
  }) satisfies Partial<PageFunctions>;
