import type { Node as PMNode } from 'prosemirror-model';
import { N } from '../../core/schema';
import type { ResourceViewAs } from '../../protocol';

/** By this the app names an attachment in the page: its placeholder's reference, else its hash. */
export const referenceOf = (node: PMNode): string => node.attrs.reference || node.attrs.hash;

export function eachMedia(doc: PMNode, visit: (node: PMNode, pos: number) => void): void {
  doc.descendants((node, pos) => {
    if (node.type === N.media) visit(node, pos);
  });
}

const AS_FILE = '--qd-view-as:attachment;';
/** Whether the note wants a card in place of the picture. */
export const isShownAsFile = (style: string): boolean => style.includes(AS_FILE);
export const withViewAs = (style: string, viewAs: ResourceViewAs): string =>
  style.replace(AS_FILE, '') + (viewAs === 'attachment' ? AS_FILE : '');
