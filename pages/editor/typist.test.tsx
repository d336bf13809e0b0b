/**
 * Types at random and keeps a model of what was typed. Other seeds run by
 * VITE_FIRST=1000 VITE_SEEDS=50 npm test -- typist
 */
import { expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { type Chance, chanceOf } from '../../core/chance';
import { applyBlockChanges } from '../../qdml';
import type { PasteItem } from './protocol';
import { TestPage } from './testPage';

/**
 * Without settings the seeds 9 to 12 run, two of them with lists. Values from the environment are
 * strings, which is why `seeds` converts them.
 */
const { VITE_FIRST = 9, VITE_SEEDS = 4 } = import.meta.env;
const STEPS = 60;
const toStart = '{Control>}{Home}{/Control}';
/**
 * Bounds the length of a selection in `stepOf` and is the margin of `isNearEnd`. The two must
 * agree.
 */
const MOST_SELECTED = 6;

/** The lines of a note, with what is selected from `anchor` to `head`. Each line end counts as one sign. */
class Model {
  text = '';
  private copied = '';
  private anchor = 0;
  private head = 0;

  /**
   * The head may stand before the anchor, after a selection to the left.
   */
  private get from(): number {
    return Math.min(this.anchor, this.head);
  }
  private get to(): number {
    return Math.max(this.anchor, this.head);
  }
  private get isCollapsed(): boolean {
    return this.anchor === this.head;
  }
  private place(at: number): void {
    this.anchor = this.head = at;
  }
  /**
   * Typing, removing, cutting and pasting all end here. With `abcd` and 1 to 3 selected, `x` gives
   * `axd` and the caret at 2.
   */
  insert(words: string): void {
    const { from } = this;
    this.text = this.text.slice(0, from) + words + this.text.slice(this.to);
    this.place(from + words.length);
  }
  /**
   * Without a selection it first selects one sign. At either end of the text `select` can't go
   * further, so nothing is removed.
   */
  remove(by: -1 | 1): void {
    if (this.isCollapsed) this.select(by);
    this.insert('');
  }
  copy(): void {
    this.copied = this.text.slice(this.from, this.to);
  }
  cut(): void {
    this.copy();
    this.insert('');
  }
  paste(): void {
    // The check keeps the selection when nothing was copied; inserting an empty string would
    // delete it.
    if (this.copied) this.insert(this.copied);
  }
  select(by: number): void {
    this.head = Math.min(this.text.length, Math.max(0, this.head + by));
  }
  move(by: -1 | 1): void {
    // An arrow key only collapses a selection, to the edge on its side: 2 to 5 becomes 2 with the
    // left arrow.
    if (!this.isCollapsed) return this.place(by < 0 ? this.from : this.to);
    this.select(by);
    this.place(this.head);
  }
  toStart(): void {
    this.place(0);
  }
  /** Below a list that ends the note there is one more line, which isn't saved. */
  get isNearEnd(): boolean {
    return this.head + MOST_SELECTED > this.text.length;
  }
}

/** Types into the page, and remembers what was copied there last. */
class Typist {
  private copied: PasteItem[] = [];
  readonly page: TestPage;
  constructor(page: TestPage) {
    this.page = page;
  }
  async take(way: 'performCopy' | 'performCut'): Promise<void> {
    const { plain = '', html = '' } = await this.page.call(way, true, true, false);
    this.copied = [
      { type: 'text/plain', value: plain },
      { type: 'text/html', value: html },
    ];
  }
  async paste(isPlain: boolean): Promise<void> {
    // Relies on `take` putting the plain text first.
    await this.page.call('performPaste', isPlain ? this.copied.slice(0, 1) : this.copied);
  }
  /** Leaves the caret in front of all text. */
  async undoAndRedo(): Promise<void> {
    await this.page.call('performUndo');
    await this.page.call('performUndo');
    await this.page.call('performRedo');
    await this.page.call('performRedo');
    // Undo and redo restore the text but may leave the caret elsewhere. The model's step goes to
    // the start as well.
    await userEvent.keyboard(toStart);
  }
  async words(): Promise<string> {
    return wordsOf((await this.page.call('snapshot')).qdml);
  }
}

/**
 * Without `act` the name itself is typed as keys. With it, the name only serves the record of what
 * was done.
 */
type Step = [name: string, change: (model: Model) => void, act?: (typist: Typist) => Promise<void>];
const key = (name: string, change: Step[1]): Step => [`{${name}}`, change];
const nothing = () => {};

/**
 * All values are drawn before a step is picked, even if it needs none of them. Another order of
 * draws or entries changes what a seed types.
 */
function stepOf({ of, below }: Chance, hasLists: boolean): Step {
  const word = Array.from({ length: 1 + below(4) }, () => of([...'ab é'])).join('');
  const selected = 1 + below(MOST_SELECTED);
  const way = of([-1, 1] as const)!;
  const arrow = way < 0 ? 'ArrowLeft' : 'ArrowRight';
  const isPlain = below(2) > 0;
  const write: Step = [word, (model) => model.insert(word)];
  const move = key(arrow, (model) => model.move(way));
  const select: Step = [
    `{Shift>}${`{${arrow}}`.repeat(selected)}{/Shift}`,
    (model) => model.select(way * selected),
  ];
  const paste: Step = [
    `(paste${isPlain ? ' as text' : ''})`,
    (model) => model.paste(),
    (typist) => typist.paste(isPlain),
  ];
  // Repeated entries weigh more: writing takes four of 18 places, or of 20 with lists.
  return of<Step>([
    write,
    write,
    write,
    write,
    move,
    move,
    select,
    select,
    paste,
    paste,
    key('Enter', (model) => model.insert('\n')),
    key('Enter', (model) => model.insert('\n')),
    key('Backspace', (model) => model.remove(-1)),
    key('Delete', (model) => model.remove(1)),
    ['(copy)', (model) => model.copy(), (typist) => typist.take('performCopy')],
    ['(cut)', (model) => model.cut(), (typist) => typist.take('performCut')],
    ['(undo and redo)', (model) => model.toStart(), (typist) => typist.undoAndRedo()],
    // Neither bold letters nor lists change a word.
    ['{Control>}b{/Control}', nothing],
    ...(hasLists ? ['8', '9'] : []).map(
      (list): Step => [`{Control>}{Shift>}${list}{/Shift}{/Control}`, nothing],
    ),
  ])!;
}

/**
 * Takes a `div` as a line, so an empty one with only `<br/>` counts as an empty string. The model
 * knows just one kind of blank, hence the replacement.
 */
const wordsOf = (qdml: string): string =>
  [...new DOMParser().parseFromString(qdml, 'text/html').querySelectorAll('div')]
    .map((line) => line.textContent!.replaceAll('\xa0', ' '))
    .join('\n');

const seeds = Array.from({ length: Number(VITE_SEEDS) }, (_, i) => Number(VITE_FIRST) + i);
test.each(seeds)(
  'whatever is typed is in the note, in the journal and in the note opened again: seed %i',
  async (seed) => {
    const page = await TestPage.edit('<div><br/></div>');
    onTestFinished(() => page.close());
    // Shortly after the page has got the focus, it restores the caret once more.
    await new Promise((resolve) => setTimeout(resolve, 100));
    const chance = chanceOf(seed);
    const hasLists = seed % 2 === 0;
    const typist = new Typist(page);
    const model = new Model();
    let typed = '';
    for (let i = 0; i < STEPS; i++) {
      const [name, change, act] = stepOf(chance, hasLists);
      // The arrow could enter the unsaved line, which the model doesn't have. The name of a
      // selection to the right contains `Right` too.
      if (hasLists && model.isNearEnd && name.includes('Right')) continue;
      // Shown when an expectation fails, so the steps up to there can be read.
      typed += name;
      change(model);
      if (act) await act(typist);
      else await userEvent.keyboard(name);
      const words = await typist.words();
      if (!hasLists) expect(words, typed).toBe(model.text);
      else if (words !== model.text) {
        // In some cases, a line leaves its list or pasted text stays separate, so line ends may differ.
        expect(words.replaceAll('\n', ''), typed).toBe(model.text.replaceAll('\n', ''));
        // Adopts the line ends of the page. Old positions no longer fit them, so both carets go to
        // the start.
        model.text = words;
        model.toStart();
        await userEvent.keyboard(toStart);
      }
    }
    const { qdml } = await page.call('snapshot');
    // The changes that the page reported, applied in order to the note as it was opened, must give
    // exactly its final markup.
    expect(applyBlockChanges('<qd-note><div><br/></div></qd-note>', page.infos('blocksChanged'))).toBe(qdml);
    page.close();
    const again = await TestPage.edit(/<qd-note>(.*)<\/qd-note>/s.exec(qdml)![1]!);
    onTestFinished(() => again.close());
    // Read and written anew as a whole.
    await userEvent.keyboard('{Control>}a{/Control}');
    // Puts a mark on all text, which changes the markup but none of the words.
    await again.call('toggleStrikethrough');
    expect(wordsOf((await again.call('snapshot')).qdml)).toBe(model.text);
  },
);
