import { DOMSerializer, type Node as PMNode } from 'prosemirror-model';
import type { NodeView, NodeViewConstructor } from 'prosemirror-view';

const captions = ':scope > :is([data-kind="caption"], [data-kind="summary"], [data-kind="legend"])';

/** Draws the node as usual, but lets other code change its attributes, so that it can be given a name. */
function nameable(node: PMNode) {
  const { dom, contentDOM } = DOMSerializer.renderSpec(document, node.type.spec.toDOM!(node));
  return {
    dom: dom as HTMLElement,
    contentDOM: contentDOM!,
    ignoreMutation: ({ type }) => type === 'attributes',
  } satisfies NodeView;
}
export const tableView: NodeViewConstructor = nameable;

/** Screen readers name a table after its caption, and any other block after the line that heads it. */
export const captionView: NodeViewConstructor = (node) => {
  const section = nameable(node);
  const giveName = () => {
    const caption = section.dom.querySelector(captions);
    if (!caption) return;
    const table = section.dom.querySelector(':scope > .table > table');
    if (!table) section.dom.role = 'group';
    (table ?? section.dom).ariaLabelledByElements = [caption];
  };
  // The lines are only drawn after this. They may be redrawn whenever one of them changes.
  queueMicrotask(giveName);
  const update = (next: PMNode) => {
    if (!next.sameMarkup(node)) return false;
    queueMicrotask(giveName);
    return true;
  };
  return { ...section, update };
};
