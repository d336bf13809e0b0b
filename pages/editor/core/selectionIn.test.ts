/** Where the next letter comes when others have changed the text: `^` is the caret, and `|` stands between lines and cells. */
import { EditorState, TextSelection } from 'prosemirror-state';
import { expect, test } from 'vitest';
import { NoteText } from './noteText';
import { withSelectionOf } from './selectionIn';
import { withStepsOf } from './stepsAfterNews';
import { undoSteps } from './undoSteps';
import { Writer } from './writer';

/**
 * Builds a note from its markup through the same loading that the editor core uses, so the cases
 * also depend on how lines, lists and tables are parsed. The `NoteText` is handed back along with
 * the state because the last test reads and updates it.
 */
function noteOf(blocks: string) {
  const text = new NoteText(new Writer(() => undefined));
  const { doc } = text.load(`<qd-note>${blocks}</qd-note>`, 1);
  return { text, state: EditorState.create({ doc, plugins: [undoSteps] }) };
}
/**
 * An empty string becomes a line with only `<br/>`, which stands for a blank line, item or cell in
 * the cases below.
 */
const lines = (...all: string[]) => all.map((line) => `<div>${line || '<br/>'}</div>`).join('');
const list = (...items: string[]) => `<ul>${items.map((item) => `<li>${lines(item)}</li>`).join('')}</ul>`;
/**
 * One inner array is a row and one string a cell with a single line: `['Ann', '']` is a row whose
 * second cell is blank.
 */
const table = (...rows: string[][]) =>
  `<table><tbody>${rows.map((row) => `<tr>${row.map((cell) => `<td>${lines(cell)}</td>`).join('')}</tr>`).join('')}</tbody></table>`;

/** The state of somebody who stands at the `^` when the news comes. */
function stateAfter(old: string, news: ReturnType<typeof noteOf>): EditorState {
  const { state } = noteOf(old);
  let at = 0;
  // The mark is first parsed as an ordinary letter, then looked up. Only text nodes have `text`;
  // their position plus the offset of the mark is the caret's place, so `Ro^pe` gives the place
  // two letters into the word.
  state.doc.descendants(({ text }, pos) => {
    if (text?.includes('^')) at = pos + text.indexOf('^');
  });
  // A fresh state is made from the text without the mark, so that taking it out is no step of the
  // state that meets the news. What stood before the mark hasn't moved, so `at` still fits and is
  // now the caret itself.
  const blank = EditorState.create({ doc: state.tr.delete(at, at + 1).doc, plugins: [undoSteps] });
  const before = blank.apply(blank.tr.setSelection(TextSelection.create(blank.doc, at)));
  // The news has to be applied first: the selection is then carried over with the state and
  // mapping that come out of it. `isWriting` is left at true, so the caret may get a line or row
  // of its own.
  return withSelectionOf(before, withStepsOf(before, news.state));
}

const days = 'We leave on Monday, and come back on Friday';
// A case has its title, the old note with the caret, the news, and the text expected after a `^`
// is typed. In the first, the caret stands in the third cell and must still be there once the
// second holds `tea`.
test.each([
  [
    'stays in its cell when the one before it is filled',
    table(['Ann', '', '^']),
    table(['Ann', 'tea', '']),
    'Ann|tea|^',
  ],
  [
    'stays in its row when the one above is filled',
    table(['', ''], ['^', '']),
    table(['tea', ''], ['', '']),
    'tea||^|',
  ],
  [
    'stays in its column when another is added',
    table(['Who', 'What'], ['Ann', '^']),
    table(['Who', '', 'What'], ['Ann', '', '']),
    'Who||What|Ann||^',
  ],
  [
    'stays in its row when the rows are numbered anew',
    table(['1', 'Ann', ''], ['2', 'Ben', '^']),
    table(['1', 'Zoe', ''], ['2', 'Ann', ''], ['3', 'Ben', '']),
    '1|Zoe||2|Ann||3|Ben|^',
  ],
  [
    'goes with its row when others move that',
    table(['Ann', '^'], ['Ben', ''], ['Cora', '']),
    table(['Ben', ''], ['Cora', ''], ['Ann', '']),
    'Ben||Cora||Ann|^',
  ],
  [
    'stays behind its words when others sort the rows',
    table(['1', 'Jon', 'soup^'], ['2', 'Dan', '']),
    table(['1', 'Dan', ''], ['2', 'Jon', 'soup']),
    '1|Dan||2|Jon|soup^',
  ],
  [
    'stays in its row when others delete one, add one, and number them anew',
    table(['1', 'Dan', ''], ['2', 'Jon', '^'], ['3', 'Ben', 'milk']),
    table(['1', 'Jon', ''], ['2', 'Ben', 'milk'], ['3', 'Zoe', '']),
    '1|Jon|^|2|Ben|milk|3|Zoe|',
  ],
  [
    'gets a row of its own when others delete its row',
    table(['Lea', ''], ['Kim', '^'], ['Cora', '']),
    table(['Lea', ''], ['Cora', '']),
    'Lea|||^|Cora|',
  ],
  [
    'stays in its row when others delete its column',
    table(['Jon', '', '^'], ['Gus', '', '']),
    table(['Jon', ''], ['Gus', '']),
    'Jon|^|Gus|',
  ],
  [
    'gets a line of its own in its cell when that is filled',
    table(['Ann', '', '^']),
    table(['Ann', '', 'tea']),
    'Ann||^|tea',
  ],
  [
    'stays where its item was, though there is one like that',
    list('Pay Ann for tea', 'Milk', 'Pay Ben for tea^', 'Eggs'),
    list('Pay Ann for tea', 'Milk', 'Eggs'),
    'Pay Ann for tea|Milk|Eggs^',
  ],
  ['gets an item of its own', list('milk', '^'), list('milk', 'tea'), 'milk|^|tea'],
  [
    'gets a line of its own when others write two',
    list('cake', '', '^'),
    list('cake', 'salt', '', 'bread'),
    'cake|salt|^|bread',
  ],
  [
    'stays within its word',
    lines('Can we ta^ke it?'),
    lines('Can we take it, Ann?'),
    'Can we ta^ke it, Ann?',
  ],
  [
    'goes on behind a word that others have finished',
    lines('We leave on Mon^'),
    lines('We leave on Monday'),
    'We leave on Monday^',
  ],
  [
    'keeps a blank before a word that others begin in the same place',
    lines('Take&#160;^'),
    lines('Take tea'),
    'Take ^ tea',
  ],
  [
    'stays beside its word when others part that',
    lines('The boat leavesA^ on time'),
    lines('The boat leaves', 'A on time'),
    'The boat leaves|A^ on time',
  ],
  [
    'doesn’t go into others’ sentences when its line is gone',
    lines('Tent', 'Ro^pe'),
    lines(days),
    `${days}^`,
  ],
  ['stands in what is left of a long text', lines(...Array(30).fill(days), 'Ro^pe'), lines('Tent'), 'Tent^'],
])('the caret %s', (_, old, news, right) => {
  const now = stateAfter(old, noteOf(news));
  // The mark is typed like a letter, so the test sees where writing would go on, not just a
  // position.
  const { doc } = now.apply(now.tr.insertText('^'));
  // Blank lines count too, so two bars in a row enclose a blank cell. Just one bar is cut off at
  // the end, for the blank line below the last block: a table whose last cell is blank still ends
  // in a bar, as in `Jon|^|Gus|`.
  expect(doc.textBetween(0, doc.content.size, '|').replace(/\|$/, '')).toBe(right);
});

test('a line that the caret has got for itself is saved with its first letter', () => {
  const news = noteOf(list('milk', 'tea'));
  const saved = news.text.read();
  // The news has put `tea` where the blank item was, so the caret gets a new item behind `milk`.
  const now = stateAfter(list('milk', '^'), news);
  // The new item is only in the editor's state so far. The note's text hasn't been given that
  // document, and reads as before.
  expect(news.text.read()).toBe(saved);
  news.text.update(now.apply(now.tr.insertText('jam')).doc, 2);
  // The whole markup is compared, so the item must be saved between the other two and in the same
  // form as theirs.
  expect(news.text.read()).toBe(`<qd-note>${list('milk', 'jam', 'tea')}</qd-note>`);
});
