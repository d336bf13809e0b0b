import { DOMSerializer, type Node as PMNode } from 'prosemirror-model';
import type { NodeViewConstructor } from 'prosemirror-view';
import { directionOf, rightToLeft } from '../../../../core/direction';

/** For the direction of a line, browsers look through all of it again with each part that comes into it. */
const MOST_PARTS = 500;

/**
 * With letters that run from right to left, Chromium takes the square of the length, which is seconds for 50,000 letters, unless
 * each space has its place within the line. Shorter lines look better without: justified ones would end unevenly.
 */
const MOST_LETTERS = 2000;

/** Draws a line as usual, but a long one in ways that are faster. It keeps them, for its parts may also go again one by one. */
export const lineView: NodeViewConstructor = (line) => {
  const { dom, contentDOM } = DOMSerializer.renderSpec(document, line.type.spec.toDOM!(line));
  const element = dom as HTMLElement;
  const isAutomatic = element.dir === 'auto';
  const update = (next: PMNode) => {
    if (!next.sameMarkup(line)) return false;
    if (isAutomatic && (next.childCount > MOST_PARTS || element.dir !== 'auto'))
      element.dir = directionOf(next.textContent) ?? 'ltr';
    if (next.content.size > MOST_LETTERS && rightToLeft.test(next.textContent))
      element.style.whiteSpace = 'break-spaces';
    return true;
  };
  update(line);
  return { dom, contentDOM, update };
};
