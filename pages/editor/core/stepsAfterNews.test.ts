/*
 * Checks what one writer keeps when a newer text from somebody else replaces theirs: the place of
 * the caret, and the steps they can undo. Each test builds editor states from short markup and
 * passes the writer's state and the newer one to `withStepsOf`. The result is then undone, or
 * handed to `withSelectionOf` before the writer types on. The tests share no state.
 */
import { undoNoScroll } from 'prosemirror-history';
import { EditorState, Selection, TextSelection } from 'prosemirror-state';
import { expect, test } from 'vitest';
import { joinTexts, marksOf } from '../../../qdml';
import { NoteText } from './noteText';
import { withSelectionOf } from './selectionIn';
import { withStepsOf } from './stepsAfterNews';
import { undoSteps } from './undoSteps';
import { Writer } from './writer';

const stateOf = (blocks: readonly string[]) => {
  const text = new NoteText(new Writer(() => undefined));
  const { doc } = text.load(`<qd-note>${blocks.join('')}</qd-note>`, 1);
  return EditorState.create({ doc, plugins: [undoSteps] });
};

// Both counts are above `MOST_CHANGES`, so the blocks are replaced together and the caret's own
// line is among them.
test.each<[what: string, count: number, block: (words: string) => string]>([
  ['lines', 20_000, (words) => `<div>${words}</div>`],
  ['lists', 5000, (words) => `<ul><li>${words}</li></ul>`],
])(
  'whoever writes stays in their line when somebody else changes all %s of a long text',
  (_, count, block) => {
    const textOf = (word: string) =>
      stateOf(Array.from({ length: count }, (_, i) => block(`Line ${i} of ${word}`)));
    const [old, newer] = [textOf('mine'), textOf('yours')];
    const half = Math.floor(old.doc.content.size / 2);
    // Half of the size may fall between two blocks, so `near` looks for the closest place within
    // text.
    const before = old.apply(old.tr.setSelection(TextSelection.near(old.doc.resolve(half))));
    const now = withSelectionOf(before, withStepsOf(before, newer));
    expect(now.doc.eq(newer.doc)).toBe(true);
    const lineOf = ({ selection }: EditorState) => selection.$head.parent.textContent;
    expect(lineOf(now)).toBe(lineOf(before).replace('mine', 'yours'));
  },
);

// 30 is more than `WINDOW`, so looking ahead finds no equal block. `nextEqual` then compares from
// the end and skips 30 blocks in both texts, or 0 old and 30 new ones.
test.each<[what: string, change: (lines: readonly string[]) => string[]]>([
  ['changed', (lines) => lines.map((line, i) => (i < 30 ? `<div>${i}</div>` : line))],
  ['added', (lines) => [...Array.from({ length: 30 }, (_, i) => `<div>${i}</div>`), ...lines]],
])(
  'one’s own words can still be undone after somebody else has %s many lines of a long text',
  (_, change) => {
    const lines = Array.from({ length: 1200 }, (_, i) => `<div>Line ${i}</div>`);
    const old = stateOf([...lines, '<div>Tea</div>']);
    // One before the end of the content is still inside the last line, behind “Tea”.
    const before = old.apply(old.tr.insertText('!', old.doc.content.size - 1));
    const { state } = withStepsOf(before, stateOf([...change(lines), '<div>Tea!</div>']));
    // If there is nothing to undo, the callback never runs and “Tea!” stays, which fails below.
    let undone = state;
    undoNoScroll(state, (tr) => {
      undone = state.apply(tr);
    });
    expect(undone.doc.eq(stateOf([...change(lines), '<div>Tea</div>']).doc)).toBe(true);
  },
);

test('undoing one’s words in a cell leaves the row as wide as it was, though somebody else has filled the next one', () => {
  const row = (...cells: string[]) =>
    stateOf([`<table><tbody><tr>${cells.map((cell) => `<td>${cell}</td>`).join('')}</tr></tbody></table>`]);
  const old = row(' ', ' ', ' ');
  const before = old.apply(old.tr.insertText('tea', Selection.atStart(old.doc).head));
  let { state } = withStepsOf(before, row('tea', 'milk', ' '));
  undoNoScroll(state, (tr) => {
    state = state.apply(tr);
  });
  // Three entries also prove the width: a lost cell would shorten the list.
  expect(state.doc.firstChild!.firstChild!.children.map(({ textContent }) => textContent)).toEqual([
    '',
    'milk',
    '',
  ]);
});

test.each([
  [' Can we take ', 'the dog?', ' The train ', 'leaves at nine.'],
  [' Can we take ', 'the dog?', ' ', 'The train leaves at nine.'],
])(
  'whoever pauses behind “%s” goes on with “%s” there, though somebody else writes “%s” at the same line’s end',
  (words, more, otherWords, otherMore) => {
    const empty = stateOf(['<div>Trip</div>']);
    const old = empty.apply(empty.tr.setSelection(Selection.atEnd(empty.doc)));
    const linesOf = ({ doc }: EditorState) => new Writer(() => undefined).blocks(doc);
    const [text, one, other] = [
      old,
      ...[words, otherWords].map((typed) => old.apply(old.tr.insertText(typed))),
    ].map((state) => ({ state, qdml: `<qd-note>${linesOf(state)}</qd-note>` }));
    const joined = joinTexts(marksOf(text!.qdml, one!.qdml), one!.qdml, other!.qdml)!;
    // Each writer in turn gets the joined text, and must find the caret behind their own words.
    for (const [{ state }, typed, rest] of [
      [one!, words, more],
      [other!, otherWords, otherMore],
    ] as const) {
      // Cuts off `<qd-note>` (9 characters) and `</qd-note>` (10), since `stateOf` adds them
      // again.
      const now = withSelectionOf(state, withStepsOf(state, stateOf([joined.slice(9, -10)])));
      const { doc } = now.apply(now.tr.insertText(rest));
      expect(doc.textContent.replaceAll('\xa0', ' ')).toContain(typed + rest);
    }
  },
);
