import { Fragment, type Node as PMNode } from 'prosemirror-model';
import type { CommonEditorResource, ResourceViewAs } from '../../protocol';
import { N } from '../../schema';

/** The name by which the app knows an attachment in the page: the reference of its placeholder, or else its hash. */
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

/** The references of files that are still loading, by hash. The note's text can't name a hash before its file is there. */
export type Places = ReadonlyMap<unknown, string | undefined>;
const isComing = ({ state, reference }: CommonEditorResource) => state === 'loading' && !!reference;
export const placesOf = (files: readonly CommonEditorResource[]): Places =>
  new Map(files.filter(isComing).map(({ hash, reference }) => [hash, reference]));
export const withoutHash = (file: CommonEditorResource): CommonEditorResource =>
  isComing(file) ? { ...file, hash: undefined } : file;
export function withPlaces(node: PMNode, places: Places): PMNode {
  const reference = node.type === N.media && places.get(node.attrs.hash);
  if (reference) return N.media.create({ ...node.attrs, hash: '', reference }, null, node.marks);
  const children = node.content.content.map((child) => withPlaces(child, places));
  return node.isLeaf ? node : node.copy(Fragment.from(children));
}
