/*
 * Computes node decorations from the current document and selection whenever ProseMirror asks,
 * without any state of its own.
 */
import { NodeSelection, Plugin } from 'prosemirror-state';
import { Decoration, DecorationSet } from 'prosemirror-view';

/** Marks pictures, cards and lines within the selection, since browsers only mark words. */
export const objectsInSelection = new Plugin({
  props: {
    decorations({ doc, selection }) {
      if (selection.empty || selection instanceof NodeSelection) return null;
      const objects: Decoration[] = [];
      for (const { $from, $to } of selection.ranges)
        doc.nodesBetween($from.pos, $to.pos, (node, pos) => {
          // Text nodes are atoms too, so they are excluded here, as are types that opt out of
          // being selected.
          if (node.isAtom && !node.isText && node.type.spec.selectable !== false)
            objects.push(Decoration.node(pos, pos + node.nodeSize, { class: 'in-selection' }));
        });
      return DecorationSet.create(doc, objects);
    },
  },
});
