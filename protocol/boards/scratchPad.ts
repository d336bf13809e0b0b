import { md5 } from '../../core/md5';

interface Save {
  /** The text that is there, with its digest. */
  content: string;
  hash: string;
  next: string;
  /** Of the text that the writer had before them, when that is known. */
  previousHash: string | null | undefined;
}
/** Whether the save replaces a text that its writer hasn't seen. */
export const isScratchPadConflict = ({ content, hash, next, previousHash }: Save): boolean =>
  previousHash != null && content !== '' && previousHash !== hash && next !== content;

export const scratchPadBlob = (content: string) => ({
  size: content.length,
  hash: md5(content),
  content,
  path: '',
  localChangeTimestamp: 0,
});
