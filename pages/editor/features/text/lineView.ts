import { DOMSerializer, type Node as PMNode } from 'prosemirror-model';
import type { NodeViewConstructor } from 'prosemirror-view';
import { directionOf } from '../../../../core/direction';

/** For the direction of a line, browsers look through all of it again with each part that comes into it. */
const MOST_PARTS = 500;

/** Draws a line as usual, but gives a long one its direction. It keeps that, for its parts may also go again one by one. */
export const lineView: NodeViewConstructor = (line) => {
  const { dom, contentDOM } = DOMSerializer.renderSpec(document, line.type.spec.toDOM!(line));
  const element = dom as HTMLElement;
  const isAutomatic = element.dir === 'auto';
  const update = (next: PMNode) => {
    if (!next.sameMarkup(line)) return false;
    if (isAutomatic && (next.childCount > MOST_PARTS || element.dir !== 'auto'))
      element.dir = directionOf(next.textContent) ?? 'ltr';
    return true;
  };
  update(line);
  return { dom, contentDOM, update };
};
