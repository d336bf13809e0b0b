import type { Transaction } from 'prosemirror-state';

/** Up to the first letter of the next one. */
const sentenceEnd = /(?:[.!?…][\p{Pe}\p{Pf}"']*\s+|[。！？])\S/gu;
/** As much of a line as tells whether a sentence has ended. */
const ENOUGH = 8;

/** Whether a change writes the first letter behind a sentence: Undo then takes back no more than the new one. */
export function beginsSentence({ mapping, docs, doc }: Transaction): boolean {
  const after = docs[1] ?? doc;
  let [start, end] = [0, 0];
  mapping.maps[0]!.forEach((from, _, _start, to) => {
    [start, end] = [start || from, to];
  });
  const { parent, parentOffset } = docs[0]!.resolve(start);
  // Long insertions are pasted, which is a step anyway.
  if (!parent.isTextblock || end > start + ENOUGH) return false;
  const text = (of: typeof parent, from: number, to: number) => of.textBetween(from, to, '\n', '\ufffc');
  const before = text(parent, Math.max(0, parentOffset - ENOUGH), parentOffset);
  const both = before + text(after, start, Math.min(end, after.content.size));
  return [...both.matchAll(sentenceEnd)].some(({ index, 0: found }) => index + found.length > before.length);
}
