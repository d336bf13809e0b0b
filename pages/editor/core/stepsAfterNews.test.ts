import { EditorState, TextSelection } from 'prosemirror-state';
import { expect, test } from 'vitest';
import { NoteText } from './noteText';
import { withSelectionOf } from './selectionIn';
import { withStepsOf } from './stepsAfterNews';
import { undoSteps } from './undoSteps';
import { Writer } from './writer';

test.each<[what: string, count: number, block: (words: string) => string]>([
  ['lines', 20_000, (words) => `<div>${words}</div>`],
  ['lists', 5000, (words) => `<ul><li>${words}</li></ul>`],
])(
  'whoever writes stays in their line when somebody else changes all %s of a long text',
  (_, count, block) => {
    const stateOf = (word: string) => {
      const blocks = Array.from({ length: count }, (_, i) => block(`Line ${i} of ${word}`));
      const { doc } = new NoteText(new Writer(() => undefined)).load(
        `<qd-note>${blocks.join('')}</qd-note>`,
        1,
      );
      return EditorState.create({ doc, plugins: [undoSteps] });
    };
    const [old, newer] = [stateOf('mine'), stateOf('yours')];
    const half = Math.floor(old.doc.content.size / 2);
    const before = old.apply(old.tr.setSelection(TextSelection.near(old.doc.resolve(half))));
    const now = withSelectionOf(before, withStepsOf(before, newer));
    expect(now.doc.eq(newer.doc)).toBe(true);
    const lineOf = ({ selection }: EditorState) => selection.$head.parent.textContent;
    expect(lineOf(now)).toBe(lineOf(before).replace('mine', 'yours'));
  },
);
