/*
 * Checks that the text kept beside the document loses nothing when blocks change. Each test loads
 * markup as revision 1, passes on documents built by hand as later revisions, and looks at the
 * text or the reported changes. Blocks meant to stay are reused as the same objects, since states
 * are compared by identity first.
 */
import { Fragment, type Node as PMNode } from 'prosemirror-model';
import { expect, test } from 'vitest';
import { applyBlockChanges } from '../../../qdml';
import { N, schema } from '../schema';
import { NoteText } from './noteText';
import { Writer } from './writer';

const open = () => new NoteText(new Writer(() => undefined));
const blank = N.paragraph.create({ tag: 'div' });
const line = N.paragraph.create({ tag: 'div' }, schema.text('a'));
const list = (...lines: PMNode[]) => N.list.create(null, N.item.create(null, lines));

// Each change gets the loaded blocks, including the spare line added behind a list, and returns
// the blocks after each step.
test.each<[what: string, before: string, change: (blocks: readonly PMNode[]) => PMNode[][]]>([
  [
    'a blank line in a list, though the note was empty at first',
    '',
    () => [[list(line)], [list(line, blank, line)]],
  ],
  [
    'the line that was offered below a list, and is in it now',
    '<ul><li>a</li></ul>',
    ([old, spare]) => [
      [old!],
      [old!.copy(Fragment.from(old!.firstChild!.copy(Fragment.from([line, spare!]))))],
    ],
  ],
  [
    'a line with a break that leaves its list',
    '<ol><li><br/>b<div>a</div></li></ol>',
    ([old, spare]) => {
      const item = old!.firstChild!;
      const [first, second] = item.children;
      const rest = old!.copy(Fragment.from(item.copy(Fragment.from(second))));
      // The line leaves the list first and comes back above it a step later. Without an element,
      // its break would split it into two paragraphs there.
      return [
        [rest, spare!],
        [first!, rest, spare!],
      ];
    },
  ],
])('the saved text keeps %s', (_, before, change) => {
  const text = open();
  const { doc } = text.load(`<qd-note>${before}</qd-note>`, 1);
  const states = change(doc.children).map((blocks) => schema.node('doc', null, blocks));
  for (const [i, now] of states.entries()) text.update(now, i + 2);
  const saved = open().load(text.read(), 1).doc.firstChild!;
  // The size reveals a lost blank line where the text can't: the first list has size 12 with it
  // and 10 without, and reads "aa" both times.
  const { textContent, nodeSize } = states.at(-1)!.firstChild!;
  expect(saved).toMatchObject({ textContent, nodeSize });
});

test('cells that were made at once are told apart when some of them change', () => {
  const source = '<qd-note><div>a</div></qd-note>';
  const text = open();
  text.load(source, 1);
  const cell = (...lines: PMNode[]) => N.table_cell.create(null, lines);
  const written = (word: string) => cell(N.paragraph.create(null, schema.text(word)));
  const empty = cell(blank);
  // The three cells start as one object, so identity alone can't tell which of them stayed.
  const changes = [
    [empty, empty, empty],
    [written('one'), empty, written('two')],
  ].flatMap((cells, i) => {
    text.update(schema.node('doc', null, N.table.create(null, N.table_row.create(null, cells))), i + 2);
    return text.takeChanges() ?? [];
  });
  expect(applyBlockChanges(source, changes)).toBe(text.read());
});

test('a letter is shown with some of its endless accents, and the text has all of them until its line changes', () => {
  const accents = '\u0301'.repeat(40);
  const line = (word: string) => `<div>${word}</div>`;
  // The limit of 30 runs on across elements: 40 accents and 40 bold ones leave 30 in all. Soft
  // hyphens count too, so 20 pairs become 15.
  const rest = `${line(`a${accents}<b>${accents}</b><i>z</i>`)}<pre>b${accents}</pre>${line(`c${'\u0301\u00ad'.repeat(20)}`)}${line(`👋${'🏽'.repeat(20)}<b>${'🏽'.repeat(20)}</b>`)}`;
  const text = open();
  const { doc } = text.load(`<qd-note>${rest}${line('c')}</qd-note>`, 1);
  const shown = '\u0301'.repeat(30);
  expect(doc.children.map(({ textContent }) => textContent)).toEqual([
    `a${shown}z`,
    `b${shown}`,
    `c${'\u0301\u00ad'.repeat(15)}`,
    `👋${'🏽'.repeat(30)}`,
    'c',
  ]);
  // Only the last line is replaced, so the others must keep all their accents in the text.
  text.update(doc.copy(doc.content.replaceChild(4, N.paragraph.create(null, schema.text('d')))), 2);
  expect(text.read()).toBe(`<qd-note>${rest}${line('d')}</qd-note>`);
});
