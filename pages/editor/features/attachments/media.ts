import type { Node as PMNode } from 'prosemirror-model';
import { N } from '../../core/schema';

/** By this the app names an attachment in the page: its placeholder's reference, else its hash. */
export const referenceOf = (node: PMNode): string => node.attrs.reference || node.attrs.hash;

export function eachMedia(doc: PMNode, visit: (node: PMNode, pos: number) => void): void {
  doc.descendants((node, pos) => {
    if (node.type === N.media) visit(node, pos);
  });
}
