import type { NodeViewConstructor } from 'prosemirror-view';
import { el } from '../../core/dom';
import { boxOf } from './nodes';

/** For screen readers, a check box within a line has the name of the line. */
export const todoView: NodeViewConstructor = ({ attrs }) => {
  const box = el('span');
  for (const [name, value] of Object.entries(boxOf(attrs.checked))) box.setAttribute(name, value);
  const dom = el('span', {}, box);
  // The box is only added to its line after this.
  queueMicrotask(() => {
    const line = dom.closest('.p, h1, h2, h3, h4, h5, h6');
    if (line) box.ariaLabelledByElements = [line];
  });
  return { dom, ignoreMutation: () => true };
};
