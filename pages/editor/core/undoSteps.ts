import { history } from 'prosemirror-history';
import type { Transaction } from 'prosemirror-state';
import { ReplaceStep } from 'prosemirror-transform';

/** Letters that follow within this time are undone together: slow typists and busy phones take long between two of them. */
export const STEP_PAUSE_MS = 2000;
export const undoSteps = history({ newGroupDelay: STEP_PAUSE_MS });
/** For all changes but writing. Otherwise Undo would also take back words that were written a second before. */
const OTHER_PAUSE_MS = 500;

/** Up to the first letter of the next one. */
const sentenceEnd = /(?:[.!?…][\p{Pe}\p{Pf}"']*\s+|[。！？])\S/gu;
/** How many characters before the caret are needed to see the end of a sentence. */
const ENOUGH = 8;

/** Whether a change writes the first letter of a new sentence. Undo then stops there. */
function beginsSentence({ mapping, docs, doc }: Transaction): boolean {
  const after = docs[1] ?? doc;
  let [start, end] = [0, 0];
  mapping.maps[0]!.forEach((from, _, _start, to) => {
    [start, end] = [start || from, to];
  });
  const { parent, parentOffset } = docs[0]!.resolve(start);
  // Longer text was pasted, and is a step of its own anyway.
  if (!parent.isTextblock || end > start + ENOUGH) return false;
  const text = (of: typeof parent, from: number, to: number) => of.textBetween(from, to, '\n', '\ufffc');
  const before = text(parent, Math.max(0, parentOffset - ENOUGH), parentOffset);
  const both = before + text(after, start, Math.min(end, after.content.size));
  return [...both.matchAll(sentenceEnd)].some(({ index, 0: found }) => index + found.length > before.length);
}

/** Whether the change is typing: a few new letters, a deleted one or a new line. */
const writesLetters = ({ steps }: Transaction): boolean =>
  steps.every(
    (step) =>
      step instanceof ReplaceStep &&
      step.to - step.from <= 1 &&
      step.slice.size <= ENOUGH &&
      (step.slice.openStart > 0 || step.slice.content.firstChild?.isText !== false),
  );

/** Tells for each change whether Undo stops before it. */
export class StepEnds {
  private hasWritten = false;
  private changedAt = 0;

  isBefore(tr: Transaction, isComposing: boolean): boolean {
    let isOther = false;
    if (tr.getMeta('addToHistory') !== false) {
      const isWriting = writesLetters(tr);
      isOther = !(isWriting && this.hasWritten) && tr.time - this.changedAt > OTHER_PAUSE_MS;
      this.hasWritten = isWriting;
      this.changedAt = tr.time;
    }
    return (isOther && !isComposing) || beginsSentence(tr);
  }
}
