/**
 * Writes with everything that the page can do, at random and without the browser's part in it, which makes it fast.
 * Other seeds run by VITE_FIRST=1000 VITE_SEEDS=500 npm test -- editor/commands, longer ones with VITE_ROUNDS=250.
 */
import { redoDepth, undoDepth } from 'prosemirror-history';
import type { Node as PMNode } from 'prosemirror-model';
import { AllSelection, type EditorState, NodeSelection, Selection, TextSelection } from 'prosemirror-state';
import { CellSelection, cellAround, isInTable } from 'prosemirror-tables';
import { expect, onTestFinished, test, vi } from 'vitest';
import { type Chance, chanceOf } from '../../core/chance';
import { applyBlockChanges, type BlockChanges } from '../../qdml';
import { createEditor, pageFunctions } from './allFeatures';
import { isEmptyDoc, textStart } from './core/blocks';
import { NoteText } from './core/noteText';
import { Writer } from './core/writer';
import type { Editor } from './editor';
import type { PageFunctions } from './protocol';
import { N, schema } from './schema';

/**
 * Values from the environment come as strings, the defaults as numbers, so every use further down
 * wraps them in Number(). Without any of them the tests run seeds 1 to 30, with one round each.
 */
const { VITE_FIRST = 1, VITE_SEEDS = 30, VITE_ROUNDS = 1 } = import.meta.env;
/** In each round, after which the note is opened again. */
const STEPS = 40;
/** Whoever copies all of a note again and again would wait for ever. */
const LONGEST = 5000;

/** Each sign is there once, so that none is missed. */
const sign = (i: number) => String.fromCharCode(0x4e00 + i);
/**
 * Each underscore becomes a sign of its own. reduce has no start value, so the text begins as the
 * piece before the first underscore and i begins at 1: the 22 underscores become sign(1) to
 * sign(22). That stays well below sign(101), the first that a Hand gives out, so a new word can't
 * be mistaken for one of these.
 */
const first = `<qd-note><h1>_ _</h1><div>_ <b>_</b> _</div><ul><li>_</li><li>_<ul><li>_</li></ul></li></ul>
<ul><li><qd-todo checked="true"/>_</li><li><qd-todo checked="false"/>_</li></ul>
<table><tbody><tr><td>_</td><td>_</td></tr><tr><td>_</td><td><div>_</div><div>_</div></td></tr></tbody></table>
<div><a href="https://a.example/">_ _</a></div><pre>_
_</pre><hr/><div><br/></div><blockquote><div>_</div></blockquote><ol><li>_</li><li>_</li></ol></qd-note>`
  .split('_')
  .reduce((text, part, i) => text + sign(i) + part);

/**
 * Plays the app and the person in front of one editor. It holds the text that was loaded last and
 * collects the block changes reported since then, so that a test can compare what the app would
 * have with what the editor itself gives. The random steps act through its methods, and they take
 * their chances from the same source as the test that picks them.
 */
class Hand {
  readonly editor: Editor;
  readonly functions: PageFunctions;
  readonly changes: BlockChanges[] = [];
  private words = 100;
  private copied: Parameters<PageFunctions['performPaste']>[0] = [];
  readonly chance: Chance;

  /** Words that were selected for what comes late. */
  bookmarked: string[] = [];
  /**
   * The text that the collected changes are applied to. It and `changes` belong together: whoever
   * loads another text has to replace the one and empty the other, as reopen does.
   */
  private qdml: string;

  /**
   * Each Hand has an element of its own in the page, so two of them can live in one test. The
   * clean-up is registered before the editor exists, which works because the closure reads
   * `this.editor` only once the test has finished.
   */
  constructor(qdml: string, chance = chanceOf(1)) {
    this.qdml = qdml;
    this.chance = chance;
    const root = document.createElement('main');
    document.body.append(root);
    onTestFinished(() => {
      this.editor.view.destroy();
      root.remove();
    });
    // Of all that the editor reports, only block changes are collected here. The array is a field
    // with an initial value, so it exists before this body runs and a report that comes during
    // creation finds its place.
    this.editor = createEditor(root, ((name: string, info: unknown) => {
      if (name === 'blocksChanged') this.changes.push(info as BlockChanges);
    }) as never);
    this.functions = pageFunctions(this.editor);
    this.functions.setup({ rte: { qdml, viewMode: false }, task: {} });
  }
  /**
   * Read anew at each use, for a state of ProseMirror doesn't change: each dispatch puts another
   * one in its place. A `doc` or `tr` taken from it earlier stays as it was, which the tests use
   * to compare with the text before a step. Such a `tr` can't be dispatched any more once the text
   * has changed.
   */
  get state() {
    return this.editor.view.state;
  }
  /** What the app has of the text without asking for it. */
  get kept(): string {
    // Starts from the loaded text and applies all changes since then at each call, so one change
    // that is wrong or missing shows in later comparisons, too. Changes that the editor still
    // holds back are not in it: most tests call flush() first.
    return applyBlockChanges(this.qdml, this.changes);
  }
  /**
   * Both are taken at the same moment, as oneStep lets a late step remove just these words. A
   * second call replaces the words and uses the same bookmark name again.
   */
  bookmark(): void {
    this.bookmarked = selectedWords(this.state);
    this.functions.bookmarkSelection('late');
  }
  /**
   * Counts before it answers, so the first word is sign(101). It is a property and not a method of
   * the class, since the test with two people puts a common counter in its place.
   */
  word = () => sign(++this.words);
  /** The note is closed and opened again. */
  reopen(): void {
    // Taken from the editor before setup loads the text again, and handed back with it, so that
    // the groups of tasks outlast the reopening.
    const taskGroups = this.editor.taskGroups;
    const isLong = this.state.doc.content.size > LONGEST;
    // A note longer than LONGEST is not loaded again; the first one takes its place, so that many
    // rounds stay fast. The counter of words goes on in either case, so no sign is given out a
    // second time.
    this.qdml = isLong ? first : this.editor.qdml();
    // Emptied before setup, not after it, so that a change reported while the text loads counts
    // for the new text. It is the same array as before, only without its entries.
    this.changes.length = 0;
    this.functions.setup({ rte: { qdml: this.qdml, viewMode: false, taskGroups }, task: {} });
  }

  /**
   * Without a range this sets a caret near a random place, or selects a node where no caret fits.
   * With one it makes a selection of cells, of a node or of text, whichever the two random places
   * allow.
   */
  select(isRange: boolean): void {
    const { doc, tr } = this.state;
    // One is added so that the place behind the last block can come up as well: a document of size
    // 20 has the places 0 to 20.
    const at = () => this.chance.below(doc.content.size + 1);
    const $from = doc.resolve(at());
    // A random place may lie between blocks, where no caret can stand. Selection.near looks for
    // the next valid one, first in the direction that is given and then in the other.
    let selection: Selection = Selection.near($from, this.chance.of([-1, 1] as const));
    if (isRange) {
      const $to = doc.resolve(at());
      // Each is the place right before a cell, or nothing outside of tables. That place lies in a
      // row, so start(-1) is where the content of the table begins: two equal values mean one
      // table, and a selection of cells must not reach from one table into another.
      const cells = [cellAround($from), cellAround($to)];
      // As a mouse does it; a finger selects words.
      if (cells[0] && cells[1] && cells[0].start(-1) === cells[1].start(-1) && this.chance.below(2))
        selection = new CellSelection(cells[0], cells[1]);
      else if ($from.nodeAfter && NodeSelection.isSelectable($from.nodeAfter) && this.chance.below(3) === 0)
        selection = NodeSelection.create(doc, $from.pos);
      else selection = TextSelection.between($from, $to);
    }
    this.editor.view.dispatch(tr.setSelection(selection));
  }
  /** `word` is a single letter. */
  standBehind(word: string): void {
    // Finds text nodes that are exactly this word, so a letter amid others is not found. One is
    // added to the place because the word is one letter long. If nothing fits, the selection stays
    // as it was, and of several the last one counts.
    this.state.doc.descendants(({ text }, pos) => {
      const { tr, doc } = this.state;
      if (text === word) this.editor.view.dispatch(tr.setSelection(TextSelection.create(doc, pos + 1)));
    });
  }
  type(text: string): void {
    const { view } = this.editor;
    // Goes by whole characters, so an emoji made of two code units is typed as one. The selection
    // is read again for each letter, since the letter before has moved it or an input rule has
    // changed the line. An empty text does nothing.
    for (const letter of text) {
      const { from, to } = this.state.selection;
      const write = () => this.state.tr.insertText(letter);
      // The plugins are asked first, as the browser's input would do it: this is where input rules
      // turn signs like "* " into a list. Only if none of them takes the letter is it inserted as
      // plain text, over whatever is selected.
      if (!view.someProp('handleTextInput', (answer) => answer(view, from, to, letter, write)))
        view.dispatch(write());
    }
  }
  /** What no command answers, the browser does: it deletes a letter. */
  press(key: string, modifiers: KeyboardEventInit = {}): void {
    const { view } = this.editor;
    const event = new KeyboardEvent('keydown', { key, ...modifiers });
    // The first plugin that answers ends it, as in the browser. Everything below stands in for
    // what the browser would do with a key that nobody took.
    if (view.someProp('handleKeyDown', (answer) => answer(view, event))) return;
    const { $from, empty } = this.state.selection;
    const by = key === 'Backspace' ? -1 : key === 'Delete' ? 1 : 0;
    const end = $from.parentOffset + by;
    if (by && empty && $from.parent.isTextblock && end >= 0 && end <= $from.parent.content.size)
      view.dispatch(
        this.state.tr.delete(Math.min($from.pos, $from.pos + by), Math.max($from.pos, $from.pos + by)),
      );
  }
  /** What was copied last, and whether it was nothing but cells, which take the place of others. */
  copiedWords: string[] = [];
  areCells = false;
  /**
   * The words and the kind of the selection are read before the command runs, for after a cut they
   * are gone.
   */
  take(way: 'performCopy' | 'performCut'): void {
    this.copiedWords = selectedWords(this.state);
    const isOfCells = this.state.selection instanceof CellSelection;
    const { plain = '', html = '' } = this.functions[way](true, true, false);
    // Also true for a text selection whose HTML is a single table and nothing around it, since
    // that is pasted as cells, too. The flag s lets the dot run over line ends.
    this.areCells = isOfCells || /^<meta[^>]*><table.*<\/table>$/s.test(html);
    // Plain text has to come first: paste(true) hands over just the first entry.
    this.copied = [
      { type: 'text/plain', value: plain },
      { type: 'text/html', value: html },
    ];
  }
  paste(isPlain: boolean): void {
    // As long as nothing was copied there is nothing to paste. copiedWords is empty then, too, so
    // the check in oneStep that all copied words arrive still holds.
    if (this.copied.length) this.functions.performPaste(isPlain ? this.copied.slice(0, 1) : this.copied);
  }
}

/** `takes`: the words that may go. */
type Step = [name: string, act: (hand: Hand) => void, takes?: 'selected' | 'bookmarked'];
/**
 * The name carries the arguments, as in setHeading("h2"). It is more than a label: `buttons` and
 * `changesTables` pick steps by it, and so do some filters further down, so another format here
 * would change what is checked.
 */
const call = <F extends keyof PageFunctions>(fn: F, ...args: Parameters<PageFunctions[F]>): Step => [
  `${fn}(${args.map((arg) => JSON.stringify(arg)).join()})`,
  ({ functions }) => void (functions[fn] as (...all: unknown[]) => unknown)(...args),
];
/**
 * The modifiers are not in the name. Tab with and without Shift are both called "Tab", which is
 * enough for `changesTables`.
 */
const press = (key: string, modifiers?: KeyboardEventInit): Step => [
  key,
  (hand) => hand.press(key, modifiers),
];
/**
 * Marks a step that may take words away. oneStep then doesn't look for lost words at all, so this
 * belongs only on steps that delete or that write over a selection.
 */
const taking = ([name, act]: Step): Step => [name, act, 'selected'];

/**
 * These steps may run over any selection, and no word may go by them, for none of them has the
 * third entry that would allow it. A command that deletes belongs in `deleting` instead.
 */
const onAnything: Step[] = [
  call('toggleBoldface'),
  call('setHighlight', 'yellow' as never),
  call('increaseFontSize'),
  call('removeFormat'),
  call('simplifyFormat'),
  call('justifyCenter'),
  call('indent'),
  call('outdent'),
  call('insertOrderedList'),
  call('insertUnorderedList'),
  call('insertTodoList'),
  call('insertTodo'),
  call('toggleCodeBlock'),
  call('setHeading', 'h2'),
  call('setHeading', 'p'),
  call('insertTableColumn', true),
  call('insertTableRow', false),
  call('mergeCells'),
  call('splitCells'),
  call('setTableFitNoteColumnWidth'),
  call('createLink', 'https://b.example/'),
  call('unlink'),
  press('Tab'),
  press('Tab', { shiftKey: true }),
  call('convertLink', false),
  call('snapshot'),
  call('setTableCellColor', '#ff0000'),
  ['bookmark', (hand) => hand.bookmark()],
  [
    'select all',
    ({ editor: { view } }) => view.dispatch(view.state.tr.setSelection(new AllSelection(view.state.doc))),
  ],
  call('insertFirst', 'b'),
  ['copy', (hand) => hand.take('performCopy')],
  ['undo and redo', ({ functions }) => [functions.performUndo(), functions.performRedo()]],
];
/**
 * Names with a bracket right behind the first word were made by call(), so "Tab", "select all" or
 * "undo and redo" stay out. oneStep undoes and redoes the steps named here one by one.
 */
const buttons = new Set(onAnything.flatMap(([name]) => (/^(?!insertFirst)\w+\(/.test(name) ? [name] : [])));
/**
 * A text that begins with "<" is pasted as HTML and the others as plain text. The underscores are
 * filled at each run, so the same example brings new words every time.
 */
const outside = [
  'a\r\n_\r\n\r\n_',
  '_\t_\n',
  '<p>_</p><ul><li>_<ul><li>_</li></ul></li></ul>',
  '<ul><li>_</li><li>_</li></ul>',
  '<h2>_</h2><pre>_\n_</pre>',
  '<b>_</b> <a href="https://d.example">_</a>',
  '<p class="MsoListParagraph" style="mso-list:l0 level1 lfo1"><span style="mso-list:Ignore">1.</span>_</p><p style="mso-list:l0 level2 lfo1"><span style="mso-list:Ignore">a.</span>_</p>',
];
/**
 * A function and not a string as the replacement, for it is called once per underscore: "_\n_"
 * gets two different words.
 */
const fill = (text: string, hand: Hand): string => text.replace(/_/g, () => hand.word());
/**
 * Gives back a step that isn't filled yet. The words are made when it runs, by the Hand that runs
 * it, so nothing is used up while the lists are built. With a bookmark the paste goes to that
 * place instead of the caret.
 */
const pasteFrom = (text: string, bookmark?: string) => (hand: Hand) =>
  hand.functions.performPaste(
    [{ type: text.startsWith('<') ? 'text/html' : 'text/plain', value: fill(text, hand) }],
    [],
    bookmark,
  );

const elements = (
  'div p p span b i a ul ol li li table tbody tr td th h1 h6 pre code blockquote br hr dl dt dd details summary ' +
  'figure figcaption section article center font label button select option form fieldset legend nav aside sup s mark img'
).split(' ');
/** What other programs write may lie in each other in any way. */
const page = (hand: Hand, { of, below }: Chance, depth = 0): string =>
  Array.from({ length: 1 + below(3) }, () => {
    // Beyond depth 4 there are only words, so at most five elements lie in each other and the
    // recursion ends. Above that, one piece in four is a word, and the blank or line end behind it
    // tests how white space is read.
    if (depth > 4 || !below(4)) return hand.word() + of(['', ' ', '\n']);
    const name = of(elements);
    return `<${name}>${page(hand, { of, below } as Chance, depth + 1)}</${name}>`;
  }).join('');
const pastePage: Step = [
  'paste a page',
  (hand) => {
    const value = page(hand, hand.chance);
    // What has to arrive is read from the parsed page and not from the string. The parser moves
    // elements that may not lie in each other, and what it drops itself can't be asked of the
    // editor.
    const { body } = new DOMParser().parseFromString(value, 'text/html');
    // Their words mean nothing on another page.
    for (const button of body.querySelectorAll('button')) button.remove();
    hand.functions.performPaste([{ type: 'text/html', value }]);
    const now = wordsOf(hand.state.doc);
    // match gives null when no word is left, for example when all of them stood in buttons. Only
    // missing words are reported: their order and their looks are not checked here.
    const lost = (body.textContent.match(/[一-龥]/g) ?? []).filter((word) => !now.includes(word));
    expect(lost, value).toEqual([]);
  },
];

const picture = { hash: 'c0ffee', mime: 'image/png' };
/** In place of a selection they take its words along. */
const atCaret: Step[] = [
  call('insertTable', 2, 2),
  call('insertHorizontalRule'),
  call('insertTask'),
  ...outside.map((text): Step => [`paste ${text}`, pasteFrom(text)]),
  pastePage,
  pastePage,
  pastePage,
  ['insertHtml', (hand) => hand.functions.insertHtml(fill('<p>_</p><ul><li>_</li></ul>', hand))],
  [
    'template',
    (hand) =>
      hand.functions.activatePayload({
        title: '',
        qdml: fill('<qd-note><h1>_</h1><div><br/></div></qd-note>', hand),
      }),
  ],
  ['picture', ({ functions }) => functions.execCommand('resources', [{ ...picture, action: 'insert' }])],
  press('Enter'),
  press('Enter'),
  press('Enter', { shiftKey: true }),
  ['paste', (hand) => hand.paste(false)],
  ['paste as text', (hand) => hand.paste(true)],
  ['write', (hand) => hand.type(`${hand.word()} `)],
  ['write', (hand) => hand.type(`${hand.word()} `)],
  ['write', (hand) => hand.type(`${hand.word()} `)],
  ...['* ', '1. ', '[] ', '# ', '``` ', '---', 'https://c.example/ '].map(
    (signs): Step => [signs, (hand) => hand.type(signs)],
  ),
  ...['- ', '[x] ', '```'].map(
    (signs): Step => [`${signs}taken back`, (hand) => [hand.type(signs), hand.press('Backspace')]],
  ),
];
/**
 * stepOf wraps what it takes from here with `taking`, so these steps may remove words. The letters
 * of "replace" are Latin, while wordsOf counts only Chinese signs, so that step doesn't disturb
 * the count.
 */
const deleting: Step[] = [
  press('Backspace'),
  press('Delete'),
  ['cut', (hand) => hand.take('performCut')],
  [
    'replace',
    ({ functions }) => {
      functions.findText('b');
      functions.replace('c', true);
      functions.endFind();
    },
  ],
  // Cells go into cells.
  ['paste cells', pasteFrom('<table><tr><td>_</td><td colspan="2">_</td></tr><tr><td>_</td></tr></table>')],
  call('deleteTableColumns'),
  call('deleteTableRows'),
];

/**
 * Steps that act at the bookmark named "late", which Hand.bookmark sets, wherever the selection is
 * by then. Those marked "bookmarked" may remove the words that were selected when it was set, and
 * no others. The other two may remove nothing.
 */
const late: Step[] = [
  ...outside.map((text): Step => [`paste late ${text}`, pasteFrom(text, 'late'), 'bookmarked']),
  ['cut late', ({ functions }) => functions.deleteCopied('late'), 'bookmarked'],
  [
    'picture late',
    ({ functions }) =>
      functions.execCommand('resources', [{ ...picture, action: 'insert', bookmark: 'late' }]),
  ],
  [
    'paste late, with a picture',
    (hand) =>
      hand.functions.performPaste([{ type: 'text/plain', value: fill('_\n_', hand) }], [picture], 'late'),
    'bookmarked',
  ],
  ['back to the bookmark', ({ functions }) => functions.restoreSelectionBookmark('late')],
];

/**
 * Of ten cases two move the caret, two select, three use a command that keeps all words, two
 * insert something, and one deletes or does something late. Moves are that frequent because the
 * steps in between need new places to act on.
 */
function stepOf(chance: Chance, isEmpty: boolean): Step {
  const kind = chance.below(10);
  if (kind < 2) return ['move', (hand) => hand.select(false)];
  if (kind < 4) return ['select', (hand) => hand.select(true)];
  if (kind < 7) return chance.of(onAnything)!;
  // With a caret nothing is selected, so inserting must not cost a word and the full check stays
  // on. Over a selection the same step writes in its place, and then words may go.
  if (kind < 9) return isEmpty ? chance.of(atCaret)! : taking(chance.of(atCaret)!);
  // Three of four times a deletion, otherwise something late. The late steps are not wrapped,
  // since they say themselves what they may take.
  return chance.below(4) ? taking(chance.of(deleting)!) : chance.of(late)!;
}

/**
 * Each sign is a word of its own. The range begins at U+4E00, which is sign(0), and ends at
 * U+9FA5, which is sign(20901); a sign beyond that would not be seen by any check. match gives
 * null for a text without words, hence the empty list.
 */
const wordsOf = (doc: PMNode): string[] => doc.textContent.match(/[一-龥]/g) ?? [];

/**
 * A plain picture of the document, to compare it with the one that is read from its saved form. A
 * line is written with the kind of its parent, its own kind and its text. A line that changes from
 * an item to a paragraph is noticed, while marks and other looks are not.
 */
const linesOf = (doc: PMNode): string => {
  if (isEmptyDoc(doc)) return '';
  const lines: string[] = [];
  doc.descendants((node, _, parent) => {
    // The words of tasks are saved beside the text.
    if (!node.isTextblock || node.type.name === 'task') return;
    // A blank line at the top level doesn't count if it is marked as spare or is all there is. A
    // blank line between others does count and must come back from the saved text.
    if (!node.content.size && parent === doc && (node.attrs.spare || doc.childCount === 1)) return;
    // A line break counts as a line end, and any other thing within a line as a star, so that a
    // lost picture or the like shows as a difference. Below, fixed blanks are made equal to normal
    // ones and a tab to four of them, so neither change counts as a loss.
    const text = node.textBetween(0, node.content.size, '', ({ type }) =>
      type.name === 'hard_break' ? '\n' : '*',
    );
    lines.push(
      `${parent?.type.name} ${node.type.name} ${text.replaceAll('\xa0', ' ').replaceAll('\t', '    ')}`,
    );
  });
  return lines.join('\n');
};

/**
 * A selection of cells has one range per cell. Going through the ranges leaves out cells that lie
 * between the first and the last one in the text but are not selected.
 */
const selectedWords = ({ doc, selection }: EditorState): string[] =>
  selection.ranges.flatMap(({ $from, $to }) => wordsOf(doc.cut($from.pos, $to.pos)));

/** How many cells the rows of each table have. */
function shapesOf(doc: PMNode): string[] {
  // Each table gives one string: two rows of two cells are "2,2", and if the cells of the first
  // row are merged it is "1,2". The search stops at lines of text, as no table can lie within
  // them.
  const shapes: string[] = [];
  doc.descendants((node) => {
    if (node.type === N.table) shapes.push(node.children.map(({ childCount }) => childCount).join());
    return !node.isTextblock;
  });
  return shapes;
}
/**
 * Steps whose name fits may give tables other rows or cells, or bring new ones. After all others
 * oneStep demands that the tables which are left have kept their shape.
 */
const changesTables = /table|cells|paste|Tab|template|insertHtml|undo|\]x/i;

/**
 * Number() matters here: with "1000" from the environment, a plus sign would append the index and
 * make "10000" of the first seed.
 */
const seeds = Array.from({ length: Number(VITE_SEEDS) }, (_, i) => Number(VITE_FIRST) + i);
test.each(seeds)(
  'whatever is done, no other word goes, the text is kept and saved as it is, and undo brings back the first one: seed %i',
  (seed) => {
    // One source for the choice of the steps and for what they do, so a seed gives the same run
    // each time. An additional draw anywhere changes all that comes after it, and a seed that
    // failed before may then show something else.
    const chance = chanceOf(seed);
    const hand = new Hand(first, chance);
    for (let round = 0; round < Number(VITE_ROUNDS); round++) {
      // The document itself can be kept, since it doesn't change. The loop below undoes as long as
      // there is anything to undo, so this comparison also demands that loading a note leaves
      // nothing from before it in the history.
      const before = hand.state.doc;
      let done = `${hand.editor.qdml()} `;
      // Each step gets the record of all steps before it, which begins with the text of the note.
      // That way a failure tells the whole way that led to it.
      for (let i = 0; i < STEPS; i++) done += oneStep(hand, done);
      const last = hand.state.doc;
      while (undoDepth(hand.state)) hand.functions.performUndo();
      expect(hand.state.doc.eq(before), done).toBe(true);
      while (redoDepth(hand.state)) hand.functions.performRedo();
      expect(hand.state.doc.eq(last), done).toBe(true);
      hand.reopen();
    }
  },
  60_000 * Number(VITE_ROUNDS),
);

/**
 * Does one random step and checks all that has to hold after it: the document is valid, no word is
 * missing, copied words have come, tables keep their shape, and the saved text and the reported
 * changes agree with the document. It returns the name and place of the step for the record.
 */
function oneStep(hand: Hand, before: string): string {
  const { chance } = hand;
  const [name, act, takes] = stepOf(chance, hand.state.selection.empty);
  // Taken before the step, for everything below compares with this. The message for a failure is
  // built here as well, as it describes the selection the step found.
  const { selection, doc: old } = hand.state;
  // Copied cells that are pasted into a table write over cells there, and only as many arrive as
  // fit. So neither the old words nor the copied ones can be demanded in that case. Pasting as
  // text doesn't count as this.
  const isOverCells = name === 'paste' && hand.areCells && isInTable(hand.state);
  const done = `${name} @${selection.from}-${selection.to} `;
  const told =
    before +
    done +
    `\n@@ ${Object.getPrototypeOf(selection).constructor.name} ${selection.$from.parentOffset}-${selection.$to.parentOffset} ${old} MARK`;
  act(hand);
  const { doc } = hand.state;
  // Throws if the content breaks the rules of the schema. It comes first, for the other checks
  // would have little to say about a document that isn't valid.
  doc.check();
  const now = wordsOf(doc);
  // A step that takes what is selected is not checked for lost words at all, not even for those
  // outside of the selection. For a late step all missing words are listed, and below only those
  // that were bookmarked are forgiven.
  const lost = takes === 'selected' || isOverCells ? [] : wordsOf(old).filter((word) => !now.includes(word));
  const mayGo = takes === 'bookmarked' ? hand.bookmarked : [];
  expect(
    lost.filter((word) => !mayGo.includes(word)),
    told,
  ).toEqual([]);
  // Of copied cells, as many come as are selected.
  if (/^paste( as text)?$/.test(name) && !isOverCells)
    expect(
      hand.copiedWords.filter((word) => !now.includes(word)),
      told,
    ).toEqual([]);
  if (!changesTables.test(name)) {
    // Tables may vanish here, but none may change its shape or come anew.
    const shapes = shapesOf(old);
    for (const shape of shapesOf(doc)) {
      const at = shapes.indexOf(shape);
      expect(at, `${told}: ${shape}`).not.toBe(-1);
      // Drops this shape and all before it, which keeps the order. If "2,2" and "3" were there,
      // "3" alone is fine, as the first table has gone. "3" and then "2,2" fails, as nothing is
      // left to find for the second.
      shapes.splice(0, at + 1);
    }
  }
  const saved = hand.editor.qdml();
  // A new reader without any state of this editor, so that the comparison shows what somebody
  // would see who opens the saved note elsewhere. It gets only the function that reads tasks.
  const again = new NoteText(new Writer(() => undefined), hand.editor.readTasks).load(saved, 1).doc;
  expect(linesOf(again), `${told}\n${saved}`).toBe(linesOf(doc));
  // Makes the editor report what it still holds back. Only then can the changes collected by the
  // Hand add up to the whole text.
  hand.editor.flush();
  expect(hand.kept, told).toBe(saved);
  // A button's own step, and nothing that was written before it.
  if (buttons.has(name) && !doc.eq(old) && chance.below(3) === 0) {
    // Only where the step has changed something, and in a third of these cases. One Undo has to
    // lead back exactly to the document before the step, so the command must be neither split into
    // several steps of the history nor joined with earlier writing.
    hand.functions.performUndo();
    expect(hand.state.doc.eq(old), told).toBe(true);
    hand.functions.performRedo();
    expect(hand.state.doc.eq(doc), told).toBe(true);
  }
  return done;
}

/** The words of tasks are told apart from the text. */
const writing = [...onAnything, ...atCaret].filter(([name]) => !/undo|bookmark|insertFirst|Task/.test(name));
// Every third seed is enough here: 1, 4, 7 and so on up to 28 with the defaults.
test.each(seeds.filter((_, i) => i % 3 === 0))(
  'of two people who write in one note, neither takes back the other’s words: seed %i',
  (seed) => {
    const chance = chanceOf(seed);
    const people = [new Hand(first, chance), new Hand(first, chance)];
    // Both people draw from this counter. With one for each, both would begin at sign(101), and a
    // lost word of one could hide behind the same sign of the other.
    let words = 100;
    /** What each has written, and the other has never touched. */
    let done = '';
    for (let turn = 0; turn < 6; turn++) {
      // They take turns, and six steps make a turn. Only `one` acts, and `other` gets the whole
      // text afterwards, as if it came from another device.
      const [one, other] = turn % 2 ? [people[1]!, people[0]!] : [people[0]!, people[1]!];
      const before = wordsOf(one.state.doc);
      one.word = () => sign(++words);
      for (let i = 0; i < 6; i++) {
        one.select(false);
        const [name, act] = chance.of(writing)!;
        done += `${name} `;
        act(one);
      }
      const text = one.editor.qdml();
      // Words that came in this turn and are still there at its end. What was written and deleted
      // again within the turn is not in the list, so nobody expects it back.
      const written = wordsOf(one.state.doc).filter((word) => !before.includes(word));
      done += `\n${text}\n`;
      other.functions.setContent(text, 'qdml');
      expect(other.editor.qdml(), done).toBe(text);
      const now = other.state.doc;
      // Undoes everything this person has ever done, not just the last turn. What the other one
      // has just written must survive it, and the document must still be valid. The loop with Redo
      // then has to bring back the same text.
      while (undoDepth(other.state)) other.functions.performUndo();
      other.state.doc.check();
      const left = wordsOf(other.state.doc);
      expect(
        written.filter((word) => !left.includes(word)),
        `${done}\n${other.editor.qdml()}`,
      ).toEqual([]);
      while (redoDepth(other.state)) other.functions.performRedo();
      expect(other.state.doc.textContent, done).toBe(now.textContent);
    }
  },
  60_000,
);

test('a line that takes the place of one that moves is kept beside it', () => {
  const hand = new Hand('<qd-note><div>a</div><div>b</div></qd-note>');
  const lines = (...texts: string[]) => texts.map((text) => N.paragraph.create(null, schema.text(text)));
  const [one, two, three] = lines('one', 'two', 'three');
  // "two" is the same node in both texts. It moves from the second place to the first, while
  // "three" comes to its old place. The reported changes must tell both, or the app would lose one
  // of the lines or keep them in the wrong order.
  for (const now of [
    [one!, two!],
    [two!, three!],
  ]) {
    const { tr, doc } = hand.state;
    hand.editor.view.dispatch(tr.replaceWith(0, doc.content.size, now));
    hand.editor.flush();
    expect(hand.kept).toBe(hand.editor.qdml());
  }
});

test('a list that is of its first kind again is kept', () => {
  const hand = new Hand('<qd-note><div>a</div></qd-note>');
  const { insertOrderedList, insertUnorderedList } = hand.functions;
  // The changes are not emptied between the three, so the last comparison applies all of them, one
  // upon the other. The third makes the list equal to what it was after the first, and must be
  // reported nevertheless.
  for (const change of [insertUnorderedList, insertOrderedList, insertUnorderedList]) {
    change();
    hand.editor.flush();
    expect(hand.kept).toBe(hand.editor.qdml());
  }
});

test.each<Step>([
  press('Delete'),
  press('Backspace'),
  ['cut', (hand) => hand.take('performCut')],
  ['write', (hand) => hand.type('new')],
])('words that are written and at once selected and gone come back whole: %s', (_, act) => {
  const hand = new Hand('<qd-note><div>a</div></qd-note>');
  hand.type('long sentence ');
  const { doc, tr } = hand.state;
  hand.editor.view.dispatch(tr.setSelection(new AllSelection(doc)));
  act(hand);
  expect(hand.state.doc.textContent).not.toContain('long');
  // A single Undo has to bring back the selected words and nothing more. The typing came just
  // before, and if the history joined it with the deletion, "long sentence" would be taken back
  // along with it.
  hand.functions.performUndo();
  expect(hand.state.doc.eq(doc)).toBe(true);
});

test.each([
  ['<pre><b>if</b> (<a href="https://a.example">a</a>)\n  b;</pre>', 'if (a)\n  b;'],
  ['<pre>\n<ol>\n<li>a</li>\n<li><code>  b</code></li>\n</ol></pre>', 'a\n  b'],
  ['<pre><code>a\n\nb\n</code></pre>', 'a\n\nb'],
])('code comes with all its words, however another program marks them: %s', (value, text) => {
  const hand = new Hand('<qd-note><div><br/></div></qd-note>');
  hand.functions.performPaste([{ type: 'text/html', value }]);
  // Checked at the first line: the blank one that was there has to become the code, rather than
  // stay above it. The text has to keep its line ends and the blanks at the start of a line.
  expect(hand.state.doc.firstChild).toMatchObject({ type: N.code, textContent: text });
});

const cells = '<table><tr><td>a</td><td>b</td></tr></table>';
// In the last column a bar stands between two blocks, and "!" is what is typed after pasting, so
// it shows where the caret has gone. "ax|y!" means that the first pasted line joined the line with
// "a", and the second became an item with the caret at its end.
test.each([
  ['<div>a</div><div>b</div>', '<ul><li>x</li></ul>', 'a|x!|b'],
  ['<div>a</div><div>b</div>', '<pre>x\ny</pre>', 'a|x\ny!|b'],
  ['<div><br/></div><div>b</div>', '<pre>x</pre>', 'x!|b'],
  ['<ul><li>a</li><li>b</li></ul>', '<blockquote>x</blockquote>', 'a|x!|b'],
  [cells, '<pre>x</pre>', 'a|x!|b'],
  ['<div>a</div><hr/>', '<ol><li>x</li></ol>', 'a|x!'],
  ['<div>a</div>', '<blockquote><p>x</p><p>y</p></blockquote>', 'a|x|y!'],
  ['<div>a</div>', '<pre>x\ny</pre>', 'a|x\ny!'],
  ['<div>a</div>', '<p>x</p><ul><li>y</li></ul>', 'ax|y!'],
  // One cell of a spreadsheet.
  ['<div>a</div><div>b</div>', '<table border=0><col width=64><tr><td>2.50</td></tr></table>', 'a2.50!|b'],
  [cells, cells.replace('>a', '>x'), 'x|b!'],
])('who writes on after pasting into %s does so behind it: %s', (body, value, expected) => {
  const hand = new Hand(`<qd-note>${body}</qd-note>`);
  const { doc, tr } = hand.state;
  // The caret goes to the end of the first line that can hold text, in a table the end of its
  // first cell. Thus "a" is what the pasted text comes behind.
  const line = textStart(doc).$from;
  hand.editor.view.dispatch(tr.setSelection(TextSelection.create(doc, line.end())));
  hand.functions.performPaste([{ type: 'text/html', value }]);
  hand.editor.view.dispatch(hand.state.tr.insertText('!'));
  const now = hand.state.doc;
  // A blank line at the end of the note would leave a bar with nothing behind it. It is cut off,
  // for whether there is such a line is not the question here.
  expect(now.textBetween(0, now.content.size, '|').replace(/\|$/, '')).toBe(expected);
});

test.each([
  ['<div>a</div>', 'x', '<img src="blob:x">'],
  ['<pre>a</pre>', '', '<p>x</p>'],
])('into %s come the words of a program that copies “%s” as text and %s as HTML', (body, plain, html) => {
  const hand = new Hand(`<qd-note>${body}</qd-note>`);
  // Place 2 is behind the "a": 0 is before the line, 1 is before its first letter. In the first
  // case the HTML has no words but only a picture, so the plain text has to be used. In the second
  // there is no plain text, so the words must come from the HTML.
  hand.editor.view.dispatch(hand.state.tr.setSelection(TextSelection.create(hand.state.doc, 2)));
  hand.functions.performPaste([
    { type: 'text/plain', value: plain },
    { type: 'text/html', value: html },
  ]);
  expect(hand.state.doc.textContent).toBe('ax');
});

test.each<Step>([
  call('insertTable', 2, 2),
  call('insertHorizontalRule'),
  call('insertTask'),
  call('execCommand', 'resources', [{ action: 'insert', hash: 'c0ffee', mime: 'image/png' }]),
])('%s comes below a selected word', (_, act) => {
  const hand = new Hand('<qd-note><div>one two</div><div>three</div></qd-note>');
  const { doc, tr } = hand.state;
  // The places 1 to 4 are the word "one". It must not be written over, so what is inserted has to
  // become the second block, with "three" right behind it.
  hand.editor.view.dispatch(tr.setSelection(TextSelection.create(doc, 1, 4)));
  act(hand);
  expect(hand.state.doc.child(0).textContent).toBe('one two');
  expect(hand.state.doc.child(2).textContent).toBe('three');
});

test.each([
  ['<pre>\nif (a) {\n  b;\n}</pre>', '\nif (a) {\n  b;\n}', '<pre>\n'],
  [
    '<ol start="4"><li>a</li><li>b<ol><li>c<ul><li>d</li></ul></li></ol></li></ol>',
    '4. a\n5. b\n    1. c\n        d',
    '<ol start="4">',
  ],
  [
    '<ul><li><qd-todo checked="true"/>a</li><li><qd-todo/>b</li></ul><div><qd-todo/>c</div>',
    '[x] a\n[ ] b\n[ ] c',
    '<input type="checkbox" checked="">a',
  ],
])('copied for other programs, lines stay as they are seen: %s', (body, plain, html) => {
  const hand = new Hand(`<qd-note>${body}</qd-note>`);
  const { doc, tr } = hand.state;
  const [first, last] = [textStart(doc), Selection.atEnd(doc)];
  // If the note ends with a blank line, the selection ends in the last line before it. Otherwise
  // the copy would end with a line end that the expected text doesn't have.
  const end = doc.lastChild!.content.size ? last : Selection.findFrom(doc.resolve(last.from - 1), -1, true)!;
  hand.editor.view.dispatch(tr.setSelection(TextSelection.create(doc, first.from, end.to)));
  const copy = hand.functions.performCopy(true, true, false);
  expect(copy.plain).toBe(plain);
  expect(copy.html).toContain(html);
});

test.each([
  ['1', '<ol><li>one</li></ol><div>x</div><ol><li>two</li></ol>'],
  ['2: another kind', '<ol><li>one</li></ol><div>x</div><ul><li>two</li></ul>'],
  ['2: a number of its own', '<ol><li>one</li></ol><div>x</div><ol start="7"><li>two</li></ol>'],
])('lists that come to touch are %s', (count, body) => {
  const hand = new Hand(`<qd-note>${body}</qd-note>`);
  const { doc, tr } = hand.state;
  const { nodeSize } = doc.firstChild!;
  // The line with "x" takes up three places: its start, the letter and its end. When it goes, the
  // lists lie side by side, and this change alone decides whether they become one.
  hand.editor.view.dispatch(tr.delete(nodeSize, nodeSize + 3));
  // One is taken off for the blank line that follows a list at the end of the note. parseInt reads
  // just the number at the front of "2: another kind"; the rest is there for the title.
  expect(hand.state.doc.childCount - 1).toBe(Number.parseInt(count, 10));
  hand.functions.performUndo();
  expect(hand.state.doc.eq(doc)).toBe(true);
});

test('a link from a dialog comes to its place though a newer text has come, and the writing goes on behind it', () => {
  const hand = new Hand('<qd-note><div>one two</div></qd-note>');
  const { doc, tr } = hand.state;
  hand.editor.view.dispatch(tr.setSelection(TextSelection.create(doc, 5)));
  hand.functions.bookmarkSelection('link');
  // The dialog has the focus.
  const news = (text: string) =>
    hand.functions.setContent(`<qd-note><div>new</div>${text}</qd-note>`, 'qdml');
  // The text changes before the link is made and once more after it. The first time the bookmark
  // has to move along with "two", the second time the caret has to stay behind "link" although the
  // line was loaded anew.
  news('<div>one two</div>');
  expect(hand.functions.restoreSelectionBookmark('link')).toBe(true);
  hand.functions.createLink('https://a.example', 'link');
  news('<div>one <a href="https://a.example">link</a>two</div><div>news</div>');
  hand.type('!');
  expect(hand.state.doc.textContent).toBe('newone link!twonews');
});

test('who writes on after pasting sees where, however long the text is that comes', () => {
  const hand = new Hand('<qd-note><div><br/></div></qd-note>');
  const { view } = hand.editor;
  view.focus();
  // The bookmark is set before "new" is written, so the 200 lines arrive at a place from before
  // that writing. The caret must end up within the window, which takes real layout to measure.
  hand.functions.bookmarkSelection('paste');
  view.dispatch(hand.state.tr.insertText('new'));
  hand.functions.performPaste([{ type: 'text/plain', value: 'a\n'.repeat(200) }], [], 'paste');
  expect(view.coordsAtPos(hand.state.selection.head).bottom).toBeLessThanOrEqual(innerHeight);
});

test('what is pasted over a cell takes its place, though the rows of the table differ in length', () => {
  const table = (first: string) => `<table><tr><td>${first}</td></tr><tr><td>b</td><td>c</td></tr></table>`;
  const hand = new Hand(`<qd-note>${table('a')}</qd-note>`);
  const { doc, tr } = hand.state;
  // Place 2 is inside the first row, right before its cell: the table and the row take one place
  // each. The rows have one cell and two cells, so the table isn't a rectangle when the list is
  // pasted over that cell.
  hand.editor.view.dispatch(tr.setSelection(new CellSelection(doc.resolve(2))));
  hand.functions.performPaste([{ type: 'text/html', value: '<ul><li>x</li></ul>' }]);
  expect(hand.state.doc.textContent).toBe('xbc');
  hand.functions.performUndo();
  expect(hand.state.doc.eq(doc)).toBe(true);
});

test('cells that differ are aligned together, and Undo takes that back at once, though it was chosen twice', () => {
  const hand = new Hand(
    '<qd-note><table><tr><td>a</td><td style="vertical-align:bottom">b</td></tr></table></qd-note>',
  );
  const { doc, tr } = hand.state;
  // The second cell begins where the first one ends, hence its place plus its size.
  const cells = [2, 2 + doc.nodeAt(2)!.nodeSize].map((at) => doc.resolve(at));
  hand.editor.view.dispatch(tr.setSelection(new CellSelection(cells[0]!, cells[1])));
  // The second call finds the cells as they should be. It must not leave a step of its own in the
  // history, or the single Undo below would take back nothing that can be seen.
  for (let i = 0; i < 2; i++) hand.functions.setTableVerticalAlignment('top');
  expect(hand.state.doc.nodeAt(cells[1]!.pos)!.attrs.valign).toBe('top');
  hand.functions.performUndo();
  expect(hand.state.doc.eq(doc)).toBe(true);
});

test.each([
  ['deleteTableRows', '<tr><td>a</td><td>b</td></tr><tr><td>c</td><td>d</td></tr>', 'd', 'ab!after'],
  ['deleteTableRows', '<tr><td>a</td><td>b</td></tr><tr><td>c</td><td>d</td></tr>', 'b', 'cd!after'],
  ['deleteTableColumns', '<tr><td>a</td><td>b</td></tr><tr><td>c</td><td>d</td></tr>', 'd', 'ac!after'],
  ['deleteTableRows', '<tr><td>a</td><td>b</td></tr>', 'b', 'after!'],
  ['deleteTableColumns', '<tr><td>a</td></tr><tr><td>b</td></tr>', 'a', 'after!'],
] as const)(
  '%s of %s at %s: the caret stays in the table as long as there is one',
  (name, rows, at, text) => {
    const hand = new Hand(`<qd-note><table>${rows}</table><div>after</div></qd-note>`);
    const { doc, tr } = hand.state;
    let caret = 0;
    doc.descendants((node, pos) => {
      if (node.text === at) caret = pos;
    });
    hand.editor.view.dispatch(tr.setSelection(TextSelection.create(doc, caret)));
    hand.functions[name]();
    const { $from } = hand.state.selection;
    // The sign goes to the end of the line in which the command left the caret, so the text tells
    // which cell that was. "ab!after" means the last cell of the row that is left. When the only
    // row or column goes, so does the table, and the sign comes behind "after".
    hand.editor.view.dispatch(hand.state.tr.insertText('!', $from.end()));
    expect(hand.state.doc.textContent).toBe(text);
  },
);

test('what all headings of a kind were given counts for the next change of their looks', () => {
  const hand = new Hand('<qd-note><h1>one</h1><h1 style="color:blue">two</h1></qd-note>');
  const { functions, editor } = hand;
  // Both words have three letters, so one length does for both. The place of the second heading is
  // counted from the size of the first and is read again each time.
  const select = (line: number) => {
    const from = line ? hand.state.doc.firstChild!.nodeSize + 1 : 1;
    editor.view.dispatch(hand.state.tr.setSelection(TextSelection.create(hand.state.doc, from, from + 3)));
  };
  const looks = () => editor.context().context.paragraph!.value;
  select(0);
  for (let i = 0; i < 3; i++) functions.increaseFontSize();
  functions.setForeColor('#ff0000');
  functions.setFontFamily('serif');
  functions.toggleItalics();
  const { fontsize } = looks();
  // Gives the looks of the first heading to the whole kind. The second had a blue of its own, and
  // is expected in red afterwards, so what a heading had before must give way.
  functions.updateHeading('h1');
  select(1);
  expect(looks()).toMatchObject({ fontsize, fontfamily: 'serif', forecolor: 'rgb(255, 0, 0)' });
  // Starts from the second heading, which has its looks from the kind. The size must grow from
  // there, and the font and the colour set before must not be lost when the kind is changed again.
  functions.increaseFontSize();
  functions.updateHeading('h1');
  select(0);
  expect(looks().fontsize).toBeGreaterThan(fontsize!);
  expect(looks()).toMatchObject({ fontfamily: 'serif', forecolor: 'rgb(255, 0, 0)' });
  expect(hand.state.doc.lastChild!.attrs.style).toContain('italic');
  // The plain looks can be had again.
  functions.setFontFamily('sans-serif');
  functions.setForeColor(null);
  expect(looks()).toMatchObject({ fontfamily: 'sans-serif' });
  expect(looks().forecolor).toBeUndefined();
  functions.updateHeading('h1');
  expect(hand.state.doc.lastChild!.attrs.style).not.toMatch(/color|family/);
});

test('what is bold, underlined and struck through can be the normal text, until that is reset', () => {
  const hand = new Hand('<qd-note><div>one</div><div>two</div></qd-note>');
  const { functions, editor } = hand;
  const select = (from: number) =>
    editor.view.dispatch(hand.state.tr.setSelection(TextSelection.create(hand.state.doc, from, from + 3)));
  select(1);
  functions.toggleBoldface();
  functions.toggleUnderline();
  functions.toggleStrikethrough();
  functions.updateHeading('p');
  // Once more, from a line that has them only by being normal text.
  select(6);
  functions.updateHeading('p');
  // Read from the browser, because the second line shows these looks without having them in the
  // saved text. 700 is the weight of bold.
  const { fontWeight, textDecorationLine } = getComputedStyle(editor.view.dom.children[1]!);
  expect([fontWeight, textDecorationLine]).toEqual(['700', 'underline line-through']);
  functions.resetHeading('p');
  expect(editor.qdml()).toContain('<div>two</div>');
});

test('the looks of a kind of heading hold for one that is typed, and end with their undo', () => {
  const hand = new Hand('<qd-note><h1>one</h1><div><br/></div></qd-note>');
  const { functions, editor } = hand;
  editor.view.dispatch(hand.state.tr.setSelection(TextSelection.create(hand.state.doc, 1, 4)));
  functions.setForeColor('#ff0000');
  functions.updateHeading('h1');
  const write = (text: string) => {
    editor.view.dispatch(hand.state.tr.setSelection(Selection.atEnd(hand.state.doc)));
    hand.type(text);
    return hand.state.doc.lastChild!.attrs;
  };
  expect(write('# ')).toMatchObject({ tag: 'h1', style: expect.stringContaining('color') });
  // The first Undo is for the heading that was typed, the second for the looks of its kind. A
  // heading typed after that has to come without a style.
  functions.performUndo();
  functions.performUndo();
  expect(write('# ')).toMatchObject({ tag: 'h1', style: '' });
});

const row = (...cells: string[]) => `<tr>${cells.map((cell) => `<td>${cell}</td>`).join('')}</tr>`;
// The function in each row is the change of somebody else, made to the saved text after " own" has
// been written behind the "b". In one of them the other writes before and behind these words in
// the same line, and Undo must cut out only the middle: "new b own too" becomes "new b too".
test.each([
  ['<div>a</div><div>b</div><div>c</div>', (text: string) => text.replace('<div>c', '<div>new</div><div>c')],
  ['<div>a</div><div>b</div><div>c</div>', (text: string) => text.replace('<div>a', '<hr/><div>new a')],
  ['<div>a</div><div>b</div><div>c</div>', (text: string) => text.replace('b', 'new b').replace('c', 'c!')],
  ['<ul><li>a</li><li>b</li></ul>', (text: string) => text.replace('<li>a', '<li>new</li><li>a')],
  [`<table>${row('a', 'b')}</table>`, (text: string) => text.replace('<td>a', '<td>new a')],
  ['<div>b</div>', (text: string) => text.replace('b own', 'new b own too')],
  ['<ul><li><qd-todo checked="false"/>b</li></ul>', (text: string) => text.replace('false', 'true')],
])(
  'Undo takes back the own words in %s after news from another device, and Redo brings them again',
  (body, change) => {
    const hand = new Hand(`<qd-note>${body}</qd-note>`);
    const { tr, doc } = hand.state;
    let at = 0;
    doc.descendants((node, pos) => {
      if (node.text === 'b') at = pos + 1;
    });
    hand.editor.view.dispatch(tr.insertText(' own', at));
    const now = change(hand.editor.qdml());
    expect(hand.functions.setContent(now, 'qdml')).toBe(true);
    expect(hand.editor.qdml()).toBe(now);
    hand.functions.performUndo();
    // Everything of the other person has to stay, so the expected text is the new one without "
    // own", and not the text from before. Redo has to find the place again in the changed text.
    expect(hand.editor.qdml()).toBe(now.replace(' own', ''));
    hand.functions.performRedo();
    expect(hand.editor.qdml()).toBe(now);
  },
);

/** So much time passes at least between two keys, so that Undo takes back fewer at once. */
function beSlow(pause: number): void {
  // Each look at the clock moves it on by `pause`. The history joins changes next to each other
  // that come shortly after one another, and goes by the time of the transactions, so a large
  // pause makes steps of their own out of quick typing. The real clock comes back when the test
  // has finished.
  let time = Date.now();
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => (time += pause));
  onTestFinished(() => void clock.mockRestore());
}

test.each(seeds.filter((_, i) => i % 5 === 0))(
  'two people add lines to one list and take out their own, and each can undo and redo all of it: seed %i',
  (seed) => {
    beSlow(900);
    const chance = chanceOf(seed);
    const item = chance.of(['<li>_</li>', '<li><qd-todo checked="false"/><div>_</div></li>'])!;
    // replace with a string takes only the first underscore, and there is one in each item. The
    // list begins with sign(0) and sign(1), and the loop goes on with sign(2), so each line has a
    // sign of its own by which it can be found.
    const list = `<qd-note><ul>${item.replace('_', sign(0))}${item.replace('_', sign(1))}</ul></qd-note>`;
    const people = [0, 1].map(() => ({ hand: new Hand(list), own: [] as string[] }));
    const lineCount = ({ state }: Hand) => {
      let count = 0;
      state.doc.descendants(({ isTextblock }) => void (count += Number(isTextblock)));
      return count;
    };
    for (let i = 2; i < 30; i++) {
      const [{ hand, own }, other] = chance.below(2) ? [people[0]!, people[1]!] : [people[1]!, people[0]!];
      // In two of three turns nothing goes. In the third a line of one's own is chosen, and while
      // there is none yet, a line is added instead.
      const goes = chance.below(3) ? undefined : chance.of(own);
      // A new line can come behind any line, also one of the other person, while only one's own
      // are taken out. So the undoing has to cope with neighbours that belong to somebody else or
      // have gone.
      const line = goes ?? chance.of(wordsOf(hand.state.doc))!;
      hand.standBehind(line);
      if (goes) {
        own.splice(own.indexOf(goes), 1);
        // How many presses it takes depends on the item, since letter, box and line go one after
        // the other. The number of lines is noted once at the start, and the pressing ends as soon
        // as it has changed.
        for (const before = lineCount(hand); lineCount(hand) === before; ) hand.press('Backspace');
      } else {
        own.push(sign(i));
        hand.press('Enter');
        hand.type(sign(i));
      }
      other.hand.functions.setContent(hand.editor.qdml(), 'qdml');
    }
    for (const { hand, own } of people) {
      const all = wordsOf(hand.state.doc).sort();
      while (undoDepth(hand.state)) hand.functions.performUndo();
      // After undoing everything, just one's own lines are missing, and all of the other person's
      // are there. Lines that somebody wrote and took out again are in neither list. Both sides
      // are sorted, so the order of the lines is not checked.
      expect(wordsOf(hand.state.doc).sort()).toEqual(all.filter((word) => !own.includes(word)));
      while (redoDepth(hand.state)) hand.functions.performRedo();
      expect(wordsOf(hand.state.doc).sort()).toEqual(all);
    }
  },
);

test('Undo takes back what was written below a list though somebody else has written there, too', () => {
  const hand = new Hand('<qd-note><ul><li>a</li></ul></qd-note>');
  hand.editor.view.dispatch(hand.state.tr.setSelection(Selection.atEnd(hand.state.doc)));
  hand.type('own');
  // The other person's line comes between the list and the one being written, right where the own
  // text began. Undo has to take out only what is behind it.
  const now = hand.editor.qdml().replace('<div>own', '<div>new</div><div>own');
  hand.functions.setContent(now, 'qdml');
  hand.functions.performUndo();
  expect(hand.state.doc.textContent).toBe('anew');
});

test('Undo takes back a new item though somebody else has taken out one and written below the list', () => {
  const hand = writeAt('<ul><li>a</li><li>b^</li></ul>');
  hand.press('Enter');
  hand.type('own');
  const now = hand.editor.qdml().replace('<li>a</li>', '').replace('</ul>', '</ul><div>new</div>');
  hand.functions.setContent(now, 'qdml');
  expect(hand.state.doc.textContent).toBe('bownnew');
  hand.functions.performUndo();
  expect(hand.state.doc.textContent).toBe('bnew');
});

test('each step is still undone by itself when a line comes where one was taken out, though another stays blank', () => {
  beSlow(3000);
  // With the slow clock each key is a step of its own. "123" comes three blocks away from the item
  // that is taken out later, and the line from elsewhere lands right beside the gap.
  const hand = new Hand('<qd-note><div>a</div><ul><li>b</li><li>c</li><li>d</li></ul></qd-note>');
  hand.standBehind('a');
  for (const key of ['Enter', 'Enter']) hand.press(key);
  for (const letter of '123') hand.type(letter);
  hand.standBehind('c');
  for (const key of ['Backspace', 'Backspace', 'Backspace']) hand.press(key);
  hand.functions.setContent(hand.editor.qdml().replace('<li>d', '<li>new</li><li>d'), 'qdml');
  // Steps that only make or take out a blank line don't change the text, and the set keeps each
  // text once. What is left must come in this order: first "c" is back, then 3, 2 and 1 go one by
  // one.
  const texts = new Set<string>();
  while (undoDepth(hand.state)) {
    hand.functions.performUndo();
    texts.add(hand.state.doc.textContent);
  }
  expect([...texts]).toEqual(['a123bnewd', 'a123bnewcd', 'a12bnewcd', 'a1bnewcd', 'abnewcd']);
});

test('Undo leaves a line that somebody else has put between the halves of one’s own', () => {
  // Enter splits "ab", so its Undo would normally join the halves. With a line of somebody else
  // between them that would cost this line, so the text is expected to stay exactly as it is.
  const hand = writeAt('<div>a^b</div>');
  hand.press('Enter');
  const now = '<qd-note><div>a</div><div>new</div><div>b</div></qd-note>';
  hand.functions.setContent(now, 'qdml');
  hand.functions.performUndo();
  expect(hand.editor.qdml()).toBe(now);
});

test('Undo takes out no line that was made an item before somebody else has written below it', () => {
  const hand = writeAt('<ul><li>a</li></ul><div>b^</div>');
  hand.functions.insertUnorderedList();
  const now = hand.editor.qdml().replace('</ul>', '</ul><div>new</div>');
  hand.functions.setContent(now, 'qdml');
  hand.functions.performUndo();
  expect(hand.state.doc.textContent).toBe('abnew');
});

const three = ['<div>one</div>', '<div>two</div>', '<div>six</div>'];
test.each([
  ['writes above and below', '<div>one a</div><div>two</div><div>six b</div>', 'one a|tw!o|six b'],
  ['writes before and behind that place', `${three[0]}<div>a two b</div>${three[2]}`, 'one|a tw!o b|six'],
  ['takes that line elsewhere', `${three[1]}${three[0]}${three[2]}`, 'tw!o|one|six'],
  ['adds to the line, and others below', '<div>one</div><div>two a</div><div>b</div>', 'one|tw!o a|b'],
  ['joins the line to the one above', '<div>one two</div><div>six</div>', 'one tw!o|six'],
  ['makes a list of all', '<ul><li>one</li><li>two</li><li>six</li></ul>', 'one|tw!o|six'],
])('who is writing in a line goes on there though somebody else %s', (_, news, expected) => {
  const hand = new Hand(`<qd-note>${three.join('')}</qd-note>`);
  // Each of the three lines takes five places, so the text of the second begins at 6, and 8 lies
  // between "tw" and "o". In every row the sign has to turn up at just that spot, wherever the
  // word has gone.
  hand.editor.view.dispatch(hand.state.tr.setSelection(TextSelection.create(hand.state.doc, 8)));
  hand.functions.setContent(`<qd-note>${news}</qd-note>`, 'qdml');
  hand.type('!');
  const { doc } = hand.state;
  expect(doc.textBetween(0, doc.content.size, '|').replace(/\|$/, '')).toBe(expected);
});

// The news replaces the line as a whole, so the place has to be found by comparing texts. The two
// emojis share the first of their two code units, and a comparison by units would leave the caret
// in the middle of one. If the word has gone, the caret goes behind what came in its stead. Two
// lines are read without a sign between them.
test.each([
  ['one&#160;^', 'a one&#160; two', 'a one\xa0! two'],
  ['one&#160;^', 'one two&#160;', 'one ! two '],
  ['Who&#160;^', 'Who has the keys? Who&#160;', 'Who has the keys? Who !'],
  ['We ^ The dog', 'We&#160; The dog needs water.</div><div>', 'We\xa0! The dog needs water.'],
  ['one&#160;^', 'one&#160; two&#160;', 'one\xa0! two '],
  ['the b^ for', 'the boat for', 'the boat! for'],
  ['We bring wa^ter', 'We bring bread', 'We bring bread!'],
  ['👍^x', '👩', '👩!'],
  ['नम^', 'नमस्ते', 'नमस्ते!'],
  ['I say th^', 'I say that man th', 'I say that man th!'],
  ['Can it^', 'Can it wait', 'Can it! wait'],
  ['the big ^blue car', 'the blue car', 'the !blue car'],
  ['We paint on Monday. Yes^', 'We paint on Monday.</div><div>Yes', 'We paint on Monday.Yes!'],
  [
    'We go at nine. Ben comes.^',
    'We go at nine.</div><div>&#160;Ben comes.',
    'We go at nine.\xa0Ben comes.!',
  ],
  [
    'We go at nine. Ben comes.^',
    'We go at nine, or ten.</div><div>Ben comes.',
    'We go at nine, or ten.Ben comes.!',
  ],
  ['One^. We paint. On Monday', 'One.</div><div>We paint.</div><div>On Monday', 'One!.We paint.On Monday'],
  ['One. We^ paint. On Monday', 'One.</div><div>We paint.</div><div>On Monday', 'One.We! paint.On Monday'],
])(
  'who writes in “%s” goes on behind their own words and blanks though somebody else has made it “%s”',
  (before, news, now) => {
    const hand = writeAt(`<div>${before}</div>`);
    hand.editor.view.focus();
    hand.functions.setContent(`<qd-note><div>${news}</div></qd-note>`, 'qdml');
    hand.type('!');
    expect(hand.state.doc.textContent).toBe(now);
  },
);

test.each([
  ['of two that say the same', ['milk', 'milk'], 9, 'milk|mi!lk'],
  ['that is blank', ['one', '', 'six'], 6, 'one|!|six'],
  ['with nearly the words of another one', ['1000 g flour', '100 g flour'], 18, '1000 g flour|100! g flour'],
])('a line %s keeps the caret though somebody else makes a list of all', (_, lines, at, expected) => {
  const hand = new Hand(`<qd-note>${lines.map((line) => `<div>${line}</div>`).join('')}</qd-note>`);
  // In the first case 9 lies in the second "milk": that line begins at 6, its text at 7. All lines
  // change their kind at once, so the words alone don't tell which one it was, and the order has
  // to decide.
  hand.editor.view.dispatch(hand.state.tr.setSelection(TextSelection.create(hand.state.doc, at)));
  const items = lines.map((line) => `<li>${line}</li>`).join('');
  hand.functions.setContent(`<qd-note><ul>${items}</ul></qd-note>`, 'qdml');
  hand.type('!');
  const { doc } = hand.state;
  expect(doc.textBetween(0, doc.content.size, '|').replace(/\|$/, '')).toBe(expected);
});

test.each([
  [
    'stay so while somebody else writes elsewhere',
    '<div>one a</div><div>two</div><div>six b</div>',
    'one ax!six b',
  ],
  [
    'stay there once somebody else has changed them',
    '<div>one</div><div>to</div><div>six</div>',
    'onetox!six',
  ],
])('words that are selected %s', (_, news, expected) => {
  const hand = new Hand(`<qd-note>${three.join('')}</qd-note>`);
  // The places 6 to 9 are the word "two". If the others leave it alone it stays selected, and the
  // typed "x!" takes its place. If it was changed, nothing may be written over, and the typing
  // goes on behind the new word.
  hand.editor.view.dispatch(hand.state.tr.setSelection(TextSelection.create(hand.state.doc, 6, 9)));
  hand.functions.setContent(`<qd-note>${news}</qd-note>`, 'qdml');
  hand.type('x!');
  expect(hand.state.doc.textContent).toBe(expected);
});

// Pasted plain text takes on the bold of its surroundings. A link is different: it must not keep
// its old target under other words. Only when the pasted text is an address itself does it become
// a link, and the "!" typed behind it stays outside.
test.each([
  ['<div><b>ab</b></div>', 2, 2, 'x\ny', '<div><b>ax</b></div><div><b>y!b</b></div>'],
  ['<div><b>ab</b></div>', 1, 3, 'x', '<div><b>x!</b></div>'],
  ['<div><a href="https://a.example">ab</a></div>', 1, 3, 'x', '<div>x!</div>'],
  [
    '<div>see <a href="https://a.example">https://a.example</a>.</div>',
    5,
    22,
    'https://b.example',
    '<div>see <a href="https://b.example">https://b.example</a>!.</div>',
  ],
])(
  'in %s, letters %i to %i give their place and their looks to pasted text',
  (body, from, to, value, now) => {
    const hand = new Hand(`<qd-note>${body}</qd-note>`);
    hand.editor.view.dispatch(hand.state.tr.setSelection(TextSelection.create(hand.state.doc, from, to)));
    hand.functions.performPaste([{ type: 'text/plain', value }]);
    hand.type('!');
    expect(hand.editor.qdml()).toBe(`<qd-note>${now}</qd-note>`);
  },
);

/** The sign ^ is where the caret stands. */
function writeAt(body: string): Hand {
  // Loads the text with the sign in it, then takes the sign out and puts the caret there. It may
  // stand there just once, for the transaction is used up with the first one that is found.
  // Without one the caret stays where loading has left it.
  const hand = new Hand(`<qd-note>${body}</qd-note>`);
  const { doc, tr } = hand.state;
  doc.descendants((node, pos) => {
    // For nodes without text or without the sign, -1 is added, which gives a place before the
    // node, and the next line leaves them out.
    const at = pos + (node.text?.indexOf('^') ?? -1);
    if (at < pos) return;
    tr.delete(at, at + 1);
    hand.editor.view.dispatch(tr.setSelection(TextSelection.create(tr.doc, at)));
  });
  return hand;
}

test.each([
  ['insertTodoList', '9', '<ul><li><qd-todo checked="false"/><div><b>b</b></div></li></ul>'],
  ['justifyCenter', 'e', '<div style="text-align:center;"><b>b</b></div>'],
  ['indent', ']', '<div style="margin-left:40px;"><b>b</b></div>'],
  ['indent', 'Tab', '<div style="margin-left:40px;"><b>b</b></div>'],
] as const)(
  'what was bold for the next letters stays so after %s, and after its key %s',
  (command, key, body) => {
    // The same case once by the command and once by its key. The keys "9" and "e" are pressed with
    // Ctrl and Shift, "]" with Ctrl alone, and Tab without either.
    const steps: ((hand: Hand) => void)[] = [
      ({ functions }) => functions[command](),
      (hand) => hand.press(key, { ctrlKey: key !== 'Tab', shiftKey: !/]|Tab/.test(key) }),
    ];
    for (const step of steps) {
      const hand = new Hand('<qd-note><div><br/></div></qd-note>');
      // With nothing selected, bold is only noted for the next letter. A transaction that changes
      // the document drops such a note, so each command has to carry it over.
      hand.functions.toggleBoldface();
      step(hand);
      hand.type('b');
      expect(hand.editor.qdml()).toBe(`<qd-note>${body}</qd-note>`);
    }
  },
);

const ticked = '<li><qd-todo checked="true"/>a</li>';
// In an item the signs at the start are taken as a repetition of what is already there, and only
// "b" is left of them. In the second line of an item no new item begins, so there they stay as
// they were typed.
test.each([
  ['a bulleted list', '<ul><li>a</li><li>^</li></ul>', '- b', 'b'],
  ['a numbered list', '<ol><li>a</li><li>^</li></ol>', '1. b', 'b'],
  ['a checklist', `<ul>${ticked}<li><qd-todo checked="false"/>^</li></ul>`, '- [ ] b', 'b'],
  ['the second line of an item', '<ul><li><div>a</div><div>^</div></li></ul>', '- b', '- b'],
])('who goes on in %s with the signs of one stays in it', (_, body, text, shown) => {
  const hand = writeAt(body);
  hand.type(text);
  expect(hand.editor.qdml()).toBe(`<qd-note>${body.replace('^', shown)}</qd-note>`);
});

test.each(['- ', '[x] ', '# ', '```', '---', '[][]x2', '[][] x2'])(
  'who takes back what was made of “%s” writes on behind these signs',
  (signs) => {
    for (const below of ['', '<div>b</div>']) {
      const hand = writeAt(`<div>a</div><div>^</div>${below}`);
      hand.type(signs);
      // Makes sure that the signs were turned into something at all. Otherwise the Backspace would
      // just delete a letter, and the test would look at something else.
      expect(hand.state.doc.textContent).not.toContain(signs);
      hand.press('Backspace');
      hand.type('y');
      expect(hand.editor.qdml()).toBe(`<qd-note><div>a</div><div>${signs}y</div>${below}</qd-note>`);
    }
  },
);

// The line that stays keeps its kind, be it heading, code or a ticked item. Two rows differ: an
// indented line first loses its indent while the blank line above stays, and in a table Delete
// doesn't reach from one cell into the next.
test.each([
  ['Backspace', '<div><br/></div><h1>^a</h1>', '<h1>a</h1>'],
  ['Backspace', `<ul><li><br/></li><li>^a</li></ul>`, '<ul><li>a</li></ul>'],
  ['Backspace', '<div><br/></div><div style="margin-left:40px;">^a</div>', '<div><br/></div><div>a</div>'],
  ['Delete', '<div>^</div><h1>a</h1>', '<h1>a</h1>'],
  ['Delete', '<div>^</div><pre>a\nb</pre>', '<pre>a\nb</pre>'],
  ['Delete', `<ul><li><qd-todo checked="false"/>^</li>${ticked}</ul>`, `<ul>${ticked}</ul>`],
  ['Delete', '<ul><li>^<ul><li>a</li></ul></li></ul>', '<ul><li>a</li></ul>'],
  [
    'Delete',
    '<table><tr><td>^</td><td>a</td></tr></table>',
    '<table><tr><td><br/></td><td>a</td></tr></table>',
  ],
])('%s in %s takes a blank line away and leaves the other one as it is', (key, body, now) => {
  const hand = writeAt(body);
  hand.press(key);
  expect(hand.editor.qdml()).toBe(`<qd-note>${now}</qd-note>`);
});

// Tab moves an item into the list that already lies under the item above, with the bullets of that
// list and not the numbers of its own. Enter in a blank inner item goes out to the outer
// checklist, and the new box is not ticked though the one above it is.
test.each([
  ['Tab', '<ol><li>a</li><li>b^</li></ol>', '<ol><li>a<ol><li>b!</li></ol></li></ol>'],
  [
    'Tab',
    '<ol><li>a<ul><li>b</li></ul></li><li>c^</li></ol>',
    '<ol><li>a<ul><li>b</li><li>c!</li></ul></li></ol>',
  ],
  [
    'Enter',
    `<ul>${ticked.replace('</li>', '<ul><li>b</li><li>^</li></ul></li>')}</ul>`,
    `<ul>${ticked.replace('</li>', '<ul><li>b</li></ul></li>')}<li><qd-todo checked="false"/><div>!</div></li></ul>`,
  ],
])('%s in %s goes on with the numbers or boxes that are there', (key, body, now) => {
  const hand = writeAt(body);
  hand.press(key);
  hand.type('!');
  expect(hand.editor.qdml()).toBe(`<qd-note>${now}</qd-note>`);
});

test('who presses Enter twice in the middle of a quote writes between its halves', () => {
  // The first Enter makes a blank line within the quote, the second takes that line out of it. As
  // there is a line below, the quote has to be split in two.
  const hand = writeAt('<blockquote><div>a^</div><div>b</div></blockquote>');
  hand.press('Enter');
  hand.press('Enter');
  hand.type('!');
  const [above, below] = ['a', 'b'].map((line) => `<blockquote><div>${line}</div></blockquote>`);
  expect(hand.editor.qdml()).toBe(`<qd-note>${above}<div>!</div>${below}</qd-note>`);
});

test('Backspace in front of a line’s box takes the box away, and not the line end', () => {
  const hand = new Hand('<qd-note><div>a</div><div><qd-todo checked="false"/>b</div></qd-note>');
  hand.editor.view.dispatch(hand.state.tr.setSelection(TextSelection.create(hand.state.doc, 4)));
  hand.press('Backspace');
  expect(hand.editor.qdml()).toBe('<qd-note><div>a</div><div>b</div></qd-note>');
});

// The blanks within a number belong to the link but not to its target. The closing bracket belongs
// to the address, since it was opened there, and a number that follows as part of the text, as in
// " 2 times", must stay outside.
test.each([
  ['+33 6 12 34 56 78', ' now', 'tel:+33612345678'],
  ['+1 800 555 1212', ' 2 times', 'tel:+18005551212'],
  ['https://a.example/w_(x)', ' and', 'https://a.example/w_(x)'],
])('the address %s is a link with all of its signs', (address, after, href) => {
  const hand = writeAt('<div>^</div>');
  hand.type(`${address}${after}`);
  expect(hand.editor.qdml()).toBe(`<qd-note><div><a href="${href}">${address}</a>${after}</div></qd-note>`);
});

test.each([
  ['+33 6 12 34 56 ', '7', '+33 6 12 34 56 7'],
  ['a', ' :) ', 'a 😃 '],
])('behind “%s”, a keyboard that composes “%s” has it once', async (before, composed, text) => {
  const hand = writeAt('<div>^</div>');
  hand.type(before);
  const { view } = hand.editor;
  // Put in directly and not by hand.type, because composed text gets into the document without
  // handleTextInput being asked. The input rules see it only after compositionend, and must not
  // insert it a second time then.
  view.dispatch(hand.state.tr.insertText(composed));
  view.dom.dispatchEvent(new CompositionEvent('compositionend'));
  // The library looks at the text a moment later.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(hand.state.doc.textContent).toBe(text);
});

test('a note that was code for a moment is as it was', () => {
  const { editor, functions } = writeAt('<div>a^</div>');
  functions.toggleCodeBlock();
  functions.toggleCodeBlock();
  expect(editor.qdml()).toBe('<qd-note><div>a</div></qd-note>');
});

test('Backspace at the start of code makes it text again', () => {
  const hand = writeAt('<pre>^a\nb</pre><div>c</div>');
  hand.press('Backspace');
  expect(hand.editor.qdml()).toBe('<qd-note><div>a</div><div>b</div><div>c</div></qd-note>');
});

test('who writes on after pasting lines into a title does so behind them', () => {
  const { title } = new Hand('<qd-note></qd-note>').editor.head;
  title.value = 'ab';
  title.setSelectionRange(1, 1);
  // The line ends in the pasted text become a single blank. To change the value of a field by
  // script moves its caret to the end, so the page has to put it back: otherwise the "!" would
  // come behind the "b".
  for (const text of ['x\n\ny', '!']) {
    title.setRangeText(text, title.selectionStart, title.selectionEnd, 'end');
    title.dispatchEvent(new InputEvent('input'));
  }
  expect(title.value).toBe('ax y!b');
});

test.each([
  call('toggleCodeBlock'),
  call('insertTodoList'),
  call('setHeading', 'h2'),
  call('insertTable', 1, 1),
  call('setHighlight', 'yellow'),
  call('setForeColor', '#ff0000'),
  call('increaseFontSize'),
])('after %s and words from somebody else, Undo takes back the button alone', (_, act) => {
  const hand = new Hand('<qd-note><div>a</div><div>b</div></qd-note>');
  hand.editor.view.dispatch(hand.state.tr.setSelection(TextSelection.create(hand.state.doc, 1, 2)));
  act(hand);
  // The change of somebody else comes between the button and Undo, and touches the other line
  // only. It is made to the text as it is after the button, so the look of the first line stays in
  // it until Undo takes it back.
  hand.functions.setContent(hand.editor.qdml().replace('>b<', '>bc<'), 'qdml');
  hand.functions.performUndo();
  expect(hand.editor.qdml()).toBe('<qd-note><div>a</div><div>bc</div></qd-note>');
});

// "ab" is bookmarked at 1 to 3, and "c" stands at 5 to 6. The deletion comes only once the app has
// its copy, and by then the words may have changed: what was written over them or between them was
// not copied and must not go.
test.each([
  ['writes elsewhere', 6, 6, 'new', '<div>cnew</div>'],
  ['selects others', 5, 6, '', '<div>c</div>'],
  ['writes over them', 1, 3, 'xy', '<div>xy</div><div>c</div>'],
  ['writes within them', 2, 2, 'x', '<div>axb</div><div>c</div>'],
])('only the words that were cut go when somebody %s until they are copied', (_, from, to, text, body) => {
  const hand = new Hand('<qd-note><div>ab</div><div>c</div></qd-note>');
  const select = (start: number, end: number) =>
    hand.editor.view.dispatch(hand.state.tr.setSelection(TextSelection.create(hand.state.doc, start, end)));
  select(1, 3);
  hand.bookmark();
  select(from, to);
  hand.type(text);
  hand.functions.deleteCopied('late');
  // A blank line may be left where "ab" was, or not. Both are fine here, so it is taken out before
  // comparing.
  expect(hand.editor.qdml().replace('<div><br/></div>', '')).toBe(`<qd-note>${body}</qd-note>`);
});

test('what comes late keeps its place when a cut had nothing to delete there', () => {
  const hand = new Hand('<qd-note><div>a</div><div>b</div></qd-note>');
  // Nothing is selected at this point, so the bookmark is a mere place at the start. The deletion
  // for it must neither take the "b" that is selected by now nor use up the bookmark, for the
  // paste after it still needs that place.
  hand.bookmark();
  hand.editor.view.dispatch(hand.state.tr.setSelection(TextSelection.create(hand.state.doc, 4, 5)));
  hand.functions.deleteCopied('late');
  hand.functions.performPaste([{ type: 'text/plain', value: 'x' }], [], 'late');
  expect(hand.editor.qdml()).toBe('<qd-note><div>xa</div><div>b</div></qd-note>');
});

test('who writes over selected words leaves what has come late behind them', () => {
  const hand = new Hand('<qd-note><div>a</div></qd-note>');
  const select = (from: number, to = from) =>
    hand.editor.view.dispatch(hand.state.tr.setSelection(TextSelection.create(hand.state.doc, from, to)));
  select(2);
  hand.bookmark();
  // The selection ends exactly where the bookmark lies. What is inserted there must not become
  // part of it, or the "b" would write over the "x" as well.
  select(1, 2);
  hand.functions.performPaste([{ type: 'text/plain', value: 'x' }], [], 'late');
  hand.type('b');
  expect(hand.editor.qdml()).toBe('<qd-note><div>bx</div></qd-note>');
});

test.each([
  ['the words', 4, 7, '<div>one new!</div>'],
  ['more than the words', 0, 7, '<div>new!</div>'],
])(
  'what comes late in place of %s that are selected isn’t selected: the next letter keeps it',
  (_, from, to, body) => {
    const hand = new Hand('<qd-note><div>one two</div></qd-note>');
    const select = (start: number, end: number) =>
      hand.editor.view.dispatch(
        hand.state.tr.setSelection(TextSelection.create(hand.state.doc, start + 1, end + 1)),
      );
    select(from, to);
    hand.bookmark();
    hand.functions.setContent('<qd-note><div>one two</div><div>news</div></qd-note>', 'qdml');
    // The same words are selected again, or the end of them, when the paste takes their place. A
    // selection that simply stretched over the new text would lose it with the next letter, so the
    // caret has to go behind it.
    select(4, 7);
    hand.functions.performPaste([{ type: 'text/plain', value: 'new' }], [], 'late');
    hand.type('!');
    expect(hand.editor.qdml()).toBe(`<qd-note>${body}<div>news</div></qd-note>`);
  },
);

test('a picture that comes into a note that is selected as a whole stays when somebody writes', () => {
  const hand = new Hand('<qd-note><div>a</div><div>b</div></qd-note>');
  hand.bookmark();
  hand.editor.view.dispatch(hand.state.tr.setSelection(new AllSelection(hand.state.doc)));
  hand.functions.execCommand('resources', [{ ...picture, action: 'insert', bookmark: 'late' }]);
  hand.type('x');
  expect(hand.editor.qdml()).toContain('c0ffee');
});

test('who has chosen bold while a picture was coming goes on behind it', () => {
  const hand = new Hand('<qd-note><div>a</div></qd-note>');
  hand.editor.view.dispatch(hand.state.tr.setSelection(TextSelection.create(hand.state.doc, 2)));
  hand.bookmark();
  // Only the next letter would be bold, and nothing in the text says so yet. This has to survive
  // both the insertion of the picture and the move of the caret behind it.
  hand.functions.toggleBoldface();
  hand.functions.execCommand('resources', [{ ...picture, action: 'insert', bookmark: 'late' }]);
  hand.type('x');
  expect(hand.state.doc.firstChild!.textContent).toBe('a');
  expect(hand.state.doc.lastChild!.textContent).toBe('x');
  expect(hand.editor.qdml()).toContain('<b>x</b>');
});

test('a link that is written anew ends with its line', () => {
  const link = '<div><a href="https://a.example">b</a></div>';
  const hand = new Hand(`<qd-note>${link}</qd-note>`);
  hand.editor.view.dispatch(hand.state.tr.setSelection(TextSelection.create(hand.state.doc, 1, 2)));
  // The letter that replaces the linked one stays in the link, so the first line is expected as it
  // was. After Enter the link must not go on into the new line.
  hand.type('b');
  hand.press('Enter');
  hand.type('c');
  expect(hand.editor.qdml()).toBe(`<qd-note>${link}<div>c</div></qd-note>`);
});

test('who comes back to words that somebody else has written anew doesn’t write over those', () => {
  const hand = new Hand('<qd-note><div>one two three</div></qd-note>');
  hand.editor.view.dispatch(hand.state.tr.setSelection(TextSelection.create(hand.state.doc, 5, 8)));
  hand.bookmark();
  hand.functions.setContent('<qd-note><div>NEWS</div></qd-note>', 'qdml');
  expect(hand.functions.restoreSelectionBookmark('late')).toBe(false);
  hand.type('x');
  // Where the "x" lands is left open. It is only demanded that none of the new letters went for
  // it.
  expect(hand.state.doc.textContent.replace('x', '')).toBe('NEWS');
});

test('who has selected a photo, or comes back to it from a dialog, keeps it when it has got its file', () => {
  const hand = new Hand('<qd-note><div>a</div></qd-note>');
  const { functions } = hand;
  const photo = { mime: 'image/png', reference: 'r' };
  functions.execCommand('resources', [{ ...photo, action: 'insert', state: 'loading' }]);
  expect(functions.select({ reference: 'r' })).toBe(true);
  hand.bookmark();
  // The photo was inserted without a hash and gets it now, which changes its node. The selection
  // and the bookmark both point to that node, and each has to find the changed one again.
  functions.execCommand('resources', [{ ...photo, action: 'update', hash: 'c0ffee' }]);
  const selected = { node: { attrs: { hash: 'c0ffee' } } };
  expect(hand.state.selection).toMatchObject(selected);
  functions.clearSelection();
  expect(functions.restoreSelectionBookmark('late')).toBe(true);
  expect(hand.state.selection).toMatchObject(selected);
});

test('what is written over links in several lines is a text of its own', () => {
  const link = '<div><a href="https://a.example">a</a></div>';
  const hand = new Hand(`<qd-note>${link}${link}</qd-note>`);
  // The selection runs from the first line into the second, over both links. The "x" must not take
  // the link of the first one along.
  hand.editor.view.dispatch(hand.state.tr.setSelection(TextSelection.create(hand.state.doc, 1, 5)));
  hand.type('x');
  expect(hand.editor.qdml()).toBe('<qd-note><div>x</div></qd-note>');
});

test('Redo is still there after a picture came late', () => {
  const hand = new Hand('<qd-note><div>a</div></qd-note>');
  const { functions } = hand;
  hand.bookmark();
  hand.type('own ');
  // Redo is available from here on. A change that enters the history would throw that away, so the
  // late picture must not count as a step of the person who is writing.
  functions.performUndo();
  functions.execCommand('resources', [
    { action: 'insert', hash: 'c0ffee', mime: 'image/png', bookmark: 'late' },
  ]);
  functions.performRedo();
  expect(hand.editor.qdml()).toMatch(/own a.*c0ffee/);
});

test('whoever has found something else still sees the words of the search that led to the note', () => {
  const hand = new Hand('<qd-note><div>plum, pears, pear</div></qd-note>');
  const { functions, editor } = hand;
  const marked = () => [...editor.view.dom.querySelectorAll('.found')].map(({ textContent }) => textContent);
  const rte = { qdml: editor.qdml() };
  // These words are marked as whole words, which is why "pears" is not among them in the end. A
  // search marks every place where its letters stand, and must give the earlier marks back when it
  // is over.
  functions.setup({ rte, accentuate: { values: ['plum', 'pear'] } });
  functions.findText('pear');
  expect(marked()).toEqual(['pear', 'pear']);
  functions.endFind();
  expect(marked()).toEqual(['plum', 'pear']);
});

test.each([
  ['far below', 99, true],
  ['on the first screen', 1, false],
])('a note that was found by a word %s shows it', (_, lines, isScrolled) => {
  const { functions, editor } = new Hand('<qd-note><div>x</div></qd-note>');
  const rte = { qdml: `<qd-note>${'<div>plum</div>'.repeat(lines)}<div>pear</div></qd-note>` };
  functions.setup({ rte, accentuate: { values: ['pear'] } });
  const { top, bottom } = editor.view.dom.querySelector('.found')!.getBoundingClientRect();
  // The marked word has to lie within the window. The page may scroll for this only if it has to:
  // below 99 lines it does, below a single one it stays at the top.
  expect([top > 0, bottom < innerHeight, scrollY > 0]).toEqual([true, true, isScrolled]);
});

test.each([
  ['who writes at the top of a note keeps the line where it is when others add one above', false, 0],
  ['who only reads there sees the line that was added', true, 1],
])('%s', (_, viewMode, lines) => {
  const { functions, editor } = new Hand('<qd-note/>');
  const plums = '<div>plum</div>'.repeat(99);
  functions.setup({ rte: { qdml: `<qd-note>${plums}</qd-note>`, viewMode } });
  // Finds the first line with that text, so for "plum" it is the line that was at the top before
  // the other one came.
  const topOf = (line: string) =>
    [...editor.view.dom.children].find(({ textContent }) => textContent === line)!.getBoundingClientRect()
      .top;
  const before = topOf('plum');
  functions.setContent(`<qd-note><div>pear</div>${plums}</qd-note>`, 'qdml');
  const height = topOf('plum') - topOf('pear');
  // The height of a line is measured as the distance between two neighbours. While writing the
  // first "plum" must not move, while reading it goes down by one line. Precision 0 allows for
  // less than half a pixel.
  expect(topOf('plum') - before).toBeCloseTo(lines * height, 0);
});

test('what is replaced behind Korean letters in their parts is what was found', () => {
  // Names of files on a Mac are written that way.
  const name = '한글'.normalize('NFD');
  const { functions, editor } = new Hand(`<qd-note><div>${name} old end</div></qd-note>`);
  for (const [found, replacement] of [
    ['old', 'new'],
    ['글', '국'],
  ] as const) {
    functions.findText(found);
    functions.replace(replacement, true);
  }
  expect(editor.qdml()).toBe(`<qd-note><div>${'한'.normalize('NFD')}국 new end</div></qd-note>`);
});

test('what is looked for can be replaced though another device writes meanwhile', () => {
  const { functions, editor } = new Hand('<qd-note><div>old name, old place</div></qd-note>');
  functions.findText('old');
  // Goes on to the second "old". The news then moves both by three places, and the replacement of
  // a single one must still hit the second and not begin again at the first.
  functions.findNext();
  functions.setContent('<qd-note><div>An old name, old place</div></qd-note>', 'qdml');
  functions.replace('new', false);
  expect(editor.qdml()).toBe('<qd-note><div>An old name, new place</div></qd-note>');
});

test.each([
  ['https://old.example/old', 'https://new.example/new'],
  ['mailto:me@old.example', 'mailto:me@new.example'],
])('a link that shows where it leads does so when that is replaced: %s', (before, now) => {
  const linked = (href: string) => `<a href="${href}">${href.replace('mailto:', '')}</a>`;
  // The text of this link is not its address. So the word in it is replaced, while its target
  // keeps the "old", as only the visible text was searched.
  const other = '<a href="https://old.example">an old page</a>';
  const { functions, editor } = new Hand(`<qd-note><div>${linked(before)}, ${other}</div></qd-note>`);
  functions.findText('old');
  functions.replace('new', true);
  expect(editor.qdml()).toBe(
    `<qd-note><div>${linked(now)}, ${other.replace('an old', 'an new')}</div></qd-note>`,
  );
});

// The "-" before "milk" is not selected, so the typed blank comes right behind it and would look
// like the signs of a list. In the second row the blank comes right behind an address. In both
// cases the blank has to replace the selection first: all three cells stay, and "now" is gone.
test.each([
  ['a table', `<table>${row('-milk', 'eggs', 'shop')}</table>`, 'milk', 'eggs', /(<td.*){3}/],
  ['a word behind an address', '<div>see https://a.example/x now</div>', ' now', ' now', /^(?!.*now)/],
])('a blank over what is selected in %s just takes its place', (_, body, first, last, expected) => {
  const hand = new Hand(`<qd-note>${body}</qd-note>`);
  const placeOf = (word: string) => {
    let place = 0;
    hand.state.doc.descendants(({ text = '' }, pos) => {
      if (text.includes(word)) place = pos + text.indexOf(word);
    });
    return place;
  };
  const selection = TextSelection.create(hand.state.doc, placeOf(first), placeOf(last) + last.length);
  hand.editor.view.dispatch(hand.state.tr.setSelection(selection));
  hand.type(' ');
  expect(hand.editor.qdml()).toMatch(expected);
});

const priced = `<tbody>${row('Apple')}</tbody></table>`;
test.each<[what: string, make: (functions: PageFunctions) => void, title: string]>([
  ['a heading', ({ setHeading }) => setHeading('h1'), '<h1>Prices</h1>'],
  ['code', ({ toggleCodeBlock }) => toggleCodeBlock(), '<pre>Prices</pre>'],
])('a table whose title was made %s can be written in when it is opened again', (_, make, title) => {
  const hand = new Hand(`<qd-note><table><caption>Prices</caption>${priced}</qd-note>`);
  make(hand.functions);
  // Notes were saved that way, too.
  for (const saved of [hand.editor.qdml(), `<qd-note><table>${title}${priced}</qd-note>`]) {
    const { editor, functions } = new Hand(saved);
    functions.findText('Apple');
    functions.replace('Pear', true);
    expect(editor.qdml()).toMatch(/Prices.*<table><tbody><tr><td>Pear<\/td>/);
  }
});

test('a line without an alignment begins where its letters do', () => {
  const { editor } = new Hand('<qd-note><div>شاي</div><div>tea</div></qd-note>');
  const alignmentAt = (place: number) => {
    const { state, dispatch } = editor.view;
    dispatch(state.tr.setSelection(TextSelection.create(state.doc, place)));
    return editor.context().context.paragraph?.value.justifycenter;
  };
  // The first line has three letters, so the second one's text begins at 6. Neither line has an
  // alignment of its own, and what is reported follows the direction of its letters.
  expect([alignmentAt(1), alignmentAt(6)]).toEqual(['right', 'left']);
});

test('a line that becomes very long has its direction from its first letter, and not from the browser', () => {
  const { editor, functions } = new Hand('<qd-note><div>7<br/>شاي</div></qd-note>');
  const line = editor.view.dom.querySelector<HTMLElement>('.p')!;
  expect(line.dir).toBe('auto');
  // The 7 has no direction, so the Arabic letter behind it has to decide. The element must be the
  // same one as before: this shows that a line which is kept and only grows gets its direction
  // anew, too.
  functions.setup({ rte: { qdml: `<qd-note><div>7<br/>شاي${'<br/>'.repeat(1000)}</div></qd-note>` } });
  expect(editor.view.dom.querySelector('.p')).toBe(line);
  expect(line.dir).toBe('rtl');
});

test('what is typed leaves the page with its key, for on a busy device timers come late', async () => {
  const hand = new Hand('<qd-note><div>a</div></qd-note>');
  for (const letter of ['b', 'c']) {
    await new Promise((resolve) => setTimeout(resolve, 60));
    hand.type(letter);
    // Before any timer.
    await Promise.resolve();
    // There is no flush() here, on purpose. Between the key and this line only a microtask has
    // run, so the changes must have been reported by then without waiting for a timer.
    expect(hand.kept).toBe(hand.editor.qdml());
  }
});
