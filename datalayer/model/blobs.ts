/** What nodes say of their texts and bytes, which are stored apart from them. */
import type { NodeRecord } from '../contracts/graph';

interface Blob {
  hash?: string;
  size?: number;
  url?: string | null;
}
const blobAt = (node: NodeRecord | null | undefined, field: string) =>
  (node?.NodeFields[field] ?? {}) as Blob;
/** The text of a note. Empty if there is no note. */
export const contentOf = (note: NodeRecord | null | undefined): Blob => blobAt(note, 'content');
/** The bytes of an attachment. Empty if there is none. */
export const dataOf = (attachment: NodeRecord | null | undefined): Blob => blobAt(attachment, 'data');
