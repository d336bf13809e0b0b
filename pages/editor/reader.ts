/*
 * Reads a parsed QDML tree into ProseMirror nodes and records which part of the text blocks came
 * from. `blocks` splits children into runs of inline nodes, which become bare paragraphs, and
 * block elements, which go through `block` and `readBlock` to the readers of lists, tables, code
 * and plain lines; these call `blocks` again for nested content. A line ends up in `inline`, where
 * `addInline` and `addElement` collect nodes while `marks` turns tags and styles into marks. Looks
 * without a field of their own travel along as written text made by `keep`. White-space flags and
 * depth counters are shared by the whole recursion, so they are set back after an element has been
 * read.
 */
import { Fragment, Mark, type Node as PMNode } from 'prosemirror-model';
import {
  decodeEntities,
  escapeAttribute,
  isBlockName,
  parseAttributes,
  parseStyle,
  type QdmlElement,
  type QdmlNode,
  serializeQdml,
  writeStyle,
} from '../../qdml';
import { isSafeAddress, normalColor } from './colors';
import { fontFamilies, M, N, schema } from './schema';

/** As other programs draw them; the page itself has its own for each theme. */
export const highlightColors: Record<string, string> = {
  yellow: '#ffe98a',
  red: '#f8c6c8',
  green: '#b5ebcb',
  blue: '#b5e1f7',
  purple: '#dccbf7',
  orange: '#fbd6ae',
};

/** The place of a block in the text it was read from, and of what stands between its tags. */
export interface Source {
  start: number;
  end: number;
  /**
   * Both are absent for a bare paragraph, which has no tags, and for an element without children.
   */
  contentStart?: number;
  contentEnd?: number;
}

/**
 * Pairs instead of a record keep the order of writing and allow a name twice; a lookup by `find`
 * takes the first.
 */
type Declarations = [name: string, value: string][];

interface Attributes {
  style: Declarations;
  other: [name: string, value: string][];
}

/**
 * Put before the own style of a `pre` that is read as ordinary blocks. Its `pre-wrap` also makes
 * `within` keep line breaks and spaces while the content is read.
 */
const codeStyle: Declarations = [
  ['white-space', 'pre-wrap'],
  ['font-family', 'monospace'],
];

/**
 * One object shared by elements without attributes, so its arrays must not be changed; callers
 * filter them into new ones before adding anything.
 */
const none: Attributes = { style: [], other: [] };

function attributesOf(element: QdmlElement): Attributes {
  if (!element.attributes) return none;
  const all = parseAttributes(element.attributes);
  const style = all.find(([name]) => name === 'style');
  return { style: style ? parseStyle(style[1]) : [], other: all.filter((a) => a !== style) };
}

/**
 * Every attribute starts with a space, so the result can stand directly behind a tag name, and an
 * empty list gives an empty string.
 */
const written = (other: [string, string][]): string =>
  other.map(([name, value]) => ` ${name}="${escapeAttribute(value)}"`).join('');

const inlineNames = new Set(
  (
    'a abbr acronym b bdo big br cite code del dfn em font i img ins kbd label mark q s samp small span strike ' +
    'strong sub sup tt u var qd-todo qd-media input'
  ).split(' '),
);
/** Their content is no text that people write, or means nothing without the element. */
const untouchable = new Set(
  (
    'qd-crypt img input select button textarea object embed iframe video audio canvas svg math script style applet ' +
    'noscript template map meter progress'
  ).split(' '),
);
/** Blocks that the markup module takes for inline text, since they are lines within others. */
const lineNames = new Set(['summary', 'legend', 'body', 'html']);
/** These make sense only within a table, so a stray one is written as a plain block. */
const plainNames = new Set('pre center body html td th tr tbody thead tfoot caption colgroup col'.split(' '));

/** Deeper blocks are shown side by side, and deeper marks not at all: nobody sees more, and the browser would fail. */
const maxDepth = 40;
/** What the cells of a table may cover together, as a multiple of their number. */
const maxSpan = 20;
/**
 * Marks don't change, so one instance serves for all elements. `strong` and `b` give the same
 * mark, and which of them was written isn't kept.
 */
const simpleMarks: Record<string, Mark> = {
  b: M.bold.create(),
  strong: M.bold.create(),
  i: M.italic.create(),
  em: M.italic.create(),
  u: M.underline.create(),
  ins: M.underline.create(),
  s: M.strike.create(),
  strike: M.strike.create(),
  del: M.strike.create(),
  sup: M.sup.create(),
  sub: M.sub.create(),
};

/** Pixels of a length, undefined for one that depends on its surroundings. */
function pixels(value: string): number | undefined {
  // "12pt" gives 12 × 4 / 3 = 16. "1.5em", "auto", negative lengths and a "0" without a unit don't
  // match and give undefined, so callers leave such declarations in the style.
  const [, number, unit] = /^([\d.]+)(px|pt)$/i.exec(value) ?? [];
  return number ? Math.round(Number(number) * (unit?.toLowerCase() === 'pt' ? 4 / 3 : 1)) : undefined;
}

// Checked, since both become part of a style on the page.
const isAlignment = (value: string) => /^(left|right|center|justify)$/.test(value);
/**
 * The default lets callers pass an attribute that may be absent.
 */
const isVerticalAlignment = (value = '') => /^(top|middle|bottom)$/.test(value);

const fontSizes = [10, 13, 16, 18, 24, 32, 48];

/** Pixels of the `size` of a "font" element: 1 to 7, or steps from the normal size 3 as in "+1". */
function fontElementSize(value = ''): number | undefined {
  // "+1" is 3 + 1 = 4, which gives 18 pixels; "-5" is -2, raised to 1, which gives 10; "9" is
  // lowered to 7, which gives 48. Without digits there is no size.
  const [, sign, digits] = /^\s*([+-]?)(\d+)/.exec(value) ?? [];
  if (!digits) return undefined;
  const size = sign ? 3 + Number(sign + digits) : Number(digits);
  return fontSizes[Math.min(Math.max(size, 1), 7) - 1];
}

/**
 * The whole list of families has to match, apart from upper and lower case. Otherwise the result
 * is undefined and `marks` leaves the declaration in the style.
 */
function familyOf(value: string): string | undefined {
  const families = value.toLowerCase();
  return Object.keys(fontFamilies).find((name) => fontFamilies[name]!.toLowerCase() === families);
}

/**
 * Turns markup into the editor's nodes. What it doesn't understand becomes a locked node that holds its source. With
 * `foreign`, for text that comes from elsewhere, such content and all looks but the plain ones are dropped instead.
 */
export class Reader {
  private readonly foreign: boolean;
  /** Whether white space at this point would show at the start of a line or after other white space. */
  private afterSpace = true;
  /** Whether the elements around want line breaks, or all white space, to show as written. */
  private keepsBreaks = false;
  /**
   * True only together with `keepsBreaks`; with `pre-line`, breaks are kept but runs of spaces
   * still shrink to one.
   */
  private keepsSpaces = false;
  /**
   * Counts the calls of `block` around the current one, while `inlineDepth` counts inline
   * elements. Both are compared with `maxDepth`.
   */
  private depth = 0;
  private inlineDepth = 0;
  /**
   * Remembers the answers of `isBlock` that needed a walk through the descendants, since the same
   * element is asked about several times on the way down.
   */
  private readonly blockElements = new WeakMap<QdmlElement, boolean>();
  /** Where the blocks stand in the text, so that one can change while all others stay as they were written. */
  readonly sources = new WeakMap<PMNode, Source>();

  constructor(foreign = false) {
    this.foreign = foreign;
  }

  /** Blocks for the content of an element, never none. */
  blocks(nodes: readonly QdmlNode[], marks: readonly Mark[] = Mark.none): PMNode[] {
    // Inline neighbours gather in `run` until a block comes: "a<b>b</b><div>c</div>" gives a bare
    // paragraph "ab" and then a paragraph for the "div".
    const result: PMNode[] = [];
    let run: QdmlNode[] = [];
    if (this.depth > maxDepth) nodes = this.flat(nodes);
    const flush = () => {
      // White space between two blocks makes no paragraph, but the run is emptied in any case, or
      // it would end up in the next one.
      if (run.some(isVisible)) result.push(this.bareParagraph(run, marks));
      run = [];
    };
    for (const node of nodes)
      if (this.isBlock(node)) {
        flush();
        result.push(...this.block(node, marks));
      } else run.push(node);
    flush();
    // Callers take the first block without asking, so empty content gives an empty paragraph. It
    // has no entry in `sources`, since nothing in the text stands for it.
    return result.length ? result : [N.paragraph.create({ tag: '' })];
  }

  /**
   * The empty tag tells that no element surrounds the line. `run` must hold at least one node,
   * because `placeOf` reads its first.
   */
  bareParagraph(run: readonly QdmlNode[], marks: readonly Mark[] = Mark.none): PMNode {
    const paragraph = N.paragraph.create({ tag: '' }, this.inline(run, marks));
    this.sources.set(paragraph, this.placeOf(run));
    return paragraph;
  }

  /** From the first to the last of these nodes, without the white space around that doesn't show. */
  private placeOf(nodes: readonly QdmlNode[]): Source {
    const first = nodes[0]!;
    const last = nodes[nodes.length - 1]!;
    let { start } = first;
    let { end } = last;
    // A single text "  ab " from 10 to 15 gives the place 12 to 14. Where breaks are kept, the
    // white space shows and so belongs to the place.
    if (!this.keepsBreaks && first.kind === 'text') start += /^[ \t\r\n]*/.exec(first.raw)![0].length;
    // In a text of nothing but white space, `start` has already reached `end`; cutting the same
    // characters again would put the end before the start.
    if (!this.keepsBreaks && last.kind === 'text' && end > start)
      end -= last.raw.length - last.raw.replace(/[ \t\r\n]+$/, '').length;
    return { start, end: Math.max(start, end) };
  }

  /** The innermost blocks, one after another. */
  private flat(nodes: readonly QdmlNode[]): QdmlNode[] {
    // An explicit stack instead of recursion, so deep nesting can't exhaust the call stack.
    // Children are pushed last to first, so that they are popped in the order of the text. An
    // element with a block among its children is replaced by them.
    const result: QdmlNode[] = [];
    const waiting = [...nodes].reverse();
    for (let node = waiting.pop(); node; node = waiting.pop())
      if (node.kind === 'element' && node.children.some((child) => this.isBlock(child)))
        for (let i = node.children.length - 1; i >= 0; i--) waiting.push(node.children[i]!);
      else result.push(node);
    return result;
  }

  /**
   * An inline element counts as a block if there is a block anywhere within it, as in
   * "<b><div>x</div></b>"; read as inline, it would lose the line that the inner block forms.
   */
  isBlock(node: QdmlNode): node is QdmlElement {
    if (node.kind !== 'element') return false;
    if (isBlockName(node.name) || lineNames.has(node.name)) return true;
    const known = this.blockElements.get(node);
    if (known !== undefined) return known;
    let found = false;
    const waiting: QdmlNode[] = [...node.children];
    // The order of the walk doesn't matter, since only the existence of a block counts; it stops
    // at the first one found.
    for (let child = waiting.pop(); child && !found; child = waiting.pop())
      if (child.kind === 'element') {
        found = isBlockName(child.name) || lineNames.has(child.name);
        if (!found) for (const inner of child.children) waiting.push(inner);
      }
    this.blockElements.set(node, found);
    return found;
  }

  /** Mostly one node; several for inline markup around blocks. */
  block(element: QdmlElement, marks: readonly Mark[] = Mark.none): PMNode[] {
    const own = attributesOf(element);
    // Richer text than code goes on looking like it.
    const attributes = element.name === 'pre' ? { ...own, style: [...codeStyle, ...own.style] } : own;
    // Must be raised before reading, as `blocks` compares it to decide when to flatten, and
    // lowered afterwards, or later siblings would count as deeper.
    this.depth++;
    const nodes = this.within(attributes, () => this.readBlock(element, attributes, marks));
    this.depth--;
    // Several nodes from one element, such as the paragraphs within a "b", can't share its place;
    // they have their own from the inner calls.
    if (nodes.length === 1) this.setSource(nodes[0]!, element);
    return nodes;
  }

  private setSource(node: PMNode, { start, end, children }: QdmlElement): void {
    // The innermost place wins. For "<b><div>x</div></b>" the paragraph already has the place of
    // the "div" when the call for the "b" gets here.
    if (this.sources.has(node)) return;
    const contentStart = children[0]?.start;
    this.sources.set(node, { start, end, contentStart, contentEnd: children[children.length - 1]?.end });
  }

  /**
   * The order of the cases matters: markers in the style are tested before the name, because any
   * element may carry them, and a marked element must not be taken apart as a list or paragraph.
   */
  private readBlock(element: QdmlElement, attributes: Attributes, marks: readonly Mark[]): PMNode[] {
    const { name, children } = element;
    const marker = (property: string) => attributes.style.find(([key]) => key === property)?.[1];
    if (!this.foreign) {
      if (marker('--qd-task-group')) return [locked(element, 'task')];
      if (marker('x-quilldex') === 'contact') return [locked(element, 'contact')];
    }
    // Hidden content would become visible if it were read as ordinary blocks.
    if (marker('display') === 'none') return this.foreign ? [] : [locked(element, 'hidden')];
    // Null for a `pre` or marked block with richer content, which then goes on to the cases for
    // ordinary blocks below.
    const code = this.code(element, marker('--qd-codeblock') !== undefined);
    if (code) return [code];

    if (name === 'ul' || name === 'ol') return [this.list(element, attributes, marks)];
    // An `li` that arrives here stands outside a list, so it gets one around it. Those within a
    // list are read by `list` itself.
    if (name === 'li') return [N.list.create(null, this.item(element, marks))];
    if (name === 'hr') return [N.rule.create(this.keep(attributes))];
    // A null from `table` falls through to the last line, since the cases between leave tables
    // out.
    if (name === 'table') {
      const table = this.table(element, attributes, marks);
      if (table) return [table];
    }
    // The element leaves no node of its own; its marks are handed down to the blocks within.
    // "<b><p>a</p><p>b</p></b>" gives two bold paragraphs.
    if (inlineNames.has(name)) return this.blocks(children, this.marks(element, marks));
    if (!untouchable.has(name) && name !== 'table') {
      const { align, indent, ...rest } = this.blockLooks(attributes);
      // A section keeps the complete attributes, including alignment and margins; only a paragraph
      // has the separate fields `align` and `indent`.
      if (children.some((child) => this.isBlock(child))) {
        const content = this.blocks(children, marks);
        if (this.foreign && name !== 'blockquote') return content;
        // A "p" would end where the first of its blocks begins.
        const tag = name === 'p' || plainNames.has(name) ? 'div' : name;
        return [N.section.create({ tag, ...this.keep(attributes) }, content)];
      }
      // A quote with nothing but inline content is still a section, with a bare paragraph inside,
      // so quotes have the same shape either way.
      if (name === 'blockquote')
        return [N.section.create({ tag: name, ...this.keep(attributes) }, this.blocks(children, marks))];
      const inline = this.inline(children, marks);
      // "<p></p>" is dropped, while "<p><br></p>" stays as an empty line: `inline` removes its
      // break, but the element has a child.
      if (this.foreign && !inline.length && !children.length) return [];
      const keepsTag = this.foreign ? /^h[1-6]$/.test(name) : !plainNames.has(name);
      const tag = keepsTag ? name : 'div';
      return [
        N.paragraph.create({ tag, align: name === 'center' ? 'center' : align, indent, ...rest }, inline),
      ];
    }
    return this.foreign ? this.blocks(children, marks) : [locked(element, 'other')];
  }

  /**
   * With `foreign` both strings are empty, so what a node has no field for gets lost here, whereas
   * `align` and `indent` survive.
   */
  private keep({ style, other }: Attributes): { style: string; rest: string } {
    return this.foreign ? { style: '', rest: '' } : { style: writeStyle(style), rest: written(other) };
  }

  private blockLooks({ style, other }: Attributes) {
    if (!style.length && !other.length) return { align: '', indent: 0, style: '', rest: '' };
    const byAttribute = other.find(([name, value]) => name === 'align' && isAlignment(value));
    // The attribute comes first and a valid `text-align` in the style replaces it, as in a
    // browser. What is recognized leaves `rest`, or it would be written twice.
    let align = byAttribute?.[1] ?? '';
    let indent = 0;
    const rest = style.filter(([name, value]) => {
      // One step of indent is 40 pixels: "margin-left: 40px" with "padding-left: 80px" makes 3.
      // "60px" is no multiple and stays in the style, as does "auto", for which the 1 stands in to
      // fail the test.
      if (name === 'text-align' && isAlignment(value)) align = value;
      else if (/^(margin|padding)-left$/.test(name) && (pixels(value) ?? 1) % 40 === 0)
        indent += pixels(value)! / 40;
      else return true;
      return false;
    });
    const attributes = other.filter((attribute) => attribute !== byAttribute);
    return { align, indent, ...this.keep({ style: rest, other: attributes }) };
  }

  /** Lines of nothing but text; anything richer isn't taken for code, or its markup would be lost. */
  private code(element: QdmlElement, marked: boolean): PMNode | null {
    if (element.name !== 'pre' && !marked) return null;
    const lines: string[] = [];
    let plain = true;
    // `lines` always has a last entry to append to, because an empty one is pushed before the
    // first call. `depth` is 1 within a "div" that forms a line and 0 outside.
    const read = (nodes: readonly QdmlNode[], depth: number) => {
      for (const node of nodes) {
        if (node.kind === 'text') {
          // Outside a `pre`, the browser shows runs of white space as one space, so they are
          // shortened before decoding; spaces written as entities are kept.
          const raw = element.name === 'pre' ? node.raw : node.raw.replace(/[ \t\r\n]+/g, ' ');
          const text = decodeEntities(raw).replaceAll('\xa0', ' ');
          if (raw.trim() || depth || element.name === 'pre') lines[lines.length - 1] += text;
        } else if (node.kind !== 'element') plain = false;
        else if (node.name === 'br') lines.push('');
        else if (node.name === 'div' && marked && depth === 0) {
          // A "div" starts a new line unless it is the first. After "<div></div>" there is still
          // just one empty line, as at the beginning, so the next branch looks whether an earlier
          // element exists: "<div></div><div>a</div>" gives an empty line and then "a".
          if (lines.length > 1 || lines[0]) lines.push('');
          else if (lines.length === 1 && node !== nodes.find((n) => n.kind === 'element')) lines.push('');
          const before = lines.length;
          read(node.children, 1);
          // The break that keeps an empty line open.
          if (lines.length > before) lines.pop();
        } else if (/^(code|span)$/.test(node.name) && (this.foreign || !node.attributes))
          read(node.children, depth);
        else plain = false;
      }
    };
    lines.push('');
    read(element.children, 0);
    if (!plain && !this.foreign) return null;
    const text = lines.join('\n').replace(/\r\n?/g, '\n');
    // The attributes are read again, since those passed to `readBlock` have `codeStyle` added in
    // the case of a `pre`.
    const attributes = { form: element.name === 'pre' ? 'pre' : 'qd', ...this.keep(attributesOf(element)) };
    // ProseMirror throws on an empty text node, so an empty block is created without content.
    return N.code.create(attributes, text ? schema.text(text) : undefined);
  }

  private list(element: QdmlElement, attributes: Attributes, marks: readonly Mark[]): PMNode {
    const items: PMNode[] = [];
    for (const child of element.children) {
      if (child.kind !== 'element') {
        // Visible text directly in the list gets an item of its own; the white space between items
        // is skipped.
        if (isVisible(child)) items.push(N.item.create(null, this.bareParagraph([child], marks)));
      } else if (child.name === 'li') items.push(this.item(child, marks));
      else {
        // A list directly within a list belongs to the item before it.
        const before = this.isBlock(child) ? items.pop() : undefined;
        if (before) {
          // `copy` makes a new node, and `sources` goes by the node itself, so the place has to be
          // entered again below, extended to the end of the added block.
          const both = before.copy(
            before.content.append(Fragment.from(this.block(child as QdmlElement, marks))),
          );
          const source = this.sources.get(before);
          if (source) this.sources.set(both, { ...source, end: child.end, contentEnd: child.end });
          items.push(both);
        } else items.push(this.item({ ...child, name: 'li', attributes: '', children: [child] }, marks));
      }
    }
    // An empty list still gets one empty item, so that there is a line to write in.
    if (!items.length) items.push(N.item.create(null, N.paragraph.create({ tag: '' })));
    return N.list.create({ kind: element.name, ...this.keep(attributes) }, items);
  }

  /** A check box at the start of the first line, however deep, is the item's own. */
  private item(element: QdmlElement, marks: readonly Mark[]): PMNode {
    const { children } = element;
    const blocks = this.blocks(children, marks);
    const first = blocks[0]!;
    const todo = first.type === N.paragraph ? first.firstChild : null;
    // Null means no box, and false an empty one, so the test below must compare with null.
    const checked = todo?.type === N.todo ? todo.attrs.checked : null;
    let box = '';
    let contentStart = children[0]?.start;
    if (checked !== null) {
      box = todo!.attrs.rest;
      // The box takes up one position in the paragraph, so cutting from 1 removes just the box.
      const rest = first.copy(first.content.cut(1));
      // A bare paragraph that held only the box goes away if other blocks follow, or an empty line
      // would show above them. The last block has to stay, and so does a paragraph with a tag of
      // its own.
      if (rest.content.size || rest.attrs.tag || blocks.length === 1) blocks[0] = rest;
      else blocks.shift();
      // Only a box that stands directly in the item is apart from the text behind it.
      const at = children.findIndex(isVisible);
      const element = children[at]!;
      // For "<li><input type="checkbox"> a</li>" read from position 0, the box ends at 27, where
      // the content starts. `rest` gets the place 28 to 29, without the space. A box deeper inside
      // leaves `contentStart` undefined.
      contentStart = isCheckBox(element) ? element.end : undefined;
      const source = this.sources.get(first);
      const behind = children[at + 1];
      if (isCheckBox(element) && source && behind && source.end > element.end)
        this.sources.set(rest, { start: this.placeOf([behind]).start, end: source.end });
    }
    const item = N.item.create({ checked, box, ...this.keep(attributesOf(element)) }, blocks);
    const { start, end } = element;
    // Set directly, because `setSource` would let the content begin with the check box. As the
    // item then has an entry, a later `setSource` leaves it as it is.
    this.sources.set(item, { start, end, contentStart, contentEnd: children[children.length - 1]?.end });
    return item;
  }

  private table(element: QdmlElement, attributes: Attributes, marks: readonly Mark[]): PMNode | null {
    const rows: PMNode[] = [];
    let columns = '';
    let known = true;
    let caption: QdmlElement | undefined;
    // Groups are flattened: their rows go into one list, and every row remembers its group's name
    // in `group`. Rows directly in the table count as "tbody".
    const read = (nodes: readonly QdmlNode[], group = 'tbody') => {
      for (const node of nodes) {
        // Stray text in a table makes it unknown, so that the table gets locked rather than losing
        // the text.
        if (node.kind !== 'element') known &&= !isVisible(node);
        else if (/^(tbody|thead|tfoot)$/.test(node.name)) read(node.children, node.name);
        else if (node.name === 'caption' && !caption && !rows.length) caption = node;
        else if (node.name === 'colgroup' || node.name === 'col') columns += serializeQdml([node]);
        else if (node.name === 'tr') {
          const cells = node.children.flatMap((cell) =>
            cell.kind === 'element' && (cell.name === 'td' || cell.name === 'th')
              ? [this.cell(cell, marks, isHuge)]
              : [],
          );
          if (!cells.length) continue;
          const row = N.table_row.create({ group, ...this.keep(attributesOf(node)) }, cells);
          this.setSource(row, node);
          rows.push(row);
        } else known = false;
      }
    };
    // Must be set before `read` is called, since the cells use it. It looks at the whole table,
    // because one cell can't tell whether the sum is too large.
    const isHuge = coversTooMuch(element);
    read(element.children);
    if (!rows.length || (!known && !this.foreign)) return null;
    const table = N.table.create({ columns: this.foreign ? '' : columns, ...this.keep(attributes) }, rows);
    if (!caption) return table;
    const blocks = this.blocks(caption.children, marks);
    if (this.foreign || blocks.length > 1 || blocks[0]!.type !== N.paragraph)
      return N.section.create(null, [...blocks, table]);
    // A caption of one paragraph becomes a title beside the table, within a section that stands
    // for the whole element; `block` gives this section the element's place.
    const title = N.paragraph.create(
      { tag: 'caption', ...this.keep(attributesOf(caption)) },
      blocks[0]!.content,
    );
    this.setSource(title, caption);
    const { end } = element.children[element.children.length - 1]!;
    // The table's part of the text begins behind the caption, so that title and table have
    // separate places and one can change without the other. There is a last child, since rows were
    // found.
    this.sources.set(table, { start: caption.end, end, contentStart: caption.end, contentEnd: end });
    return N.section.create({ tag: 'table' }, [title, table]);
  }

  private cell(element: QdmlElement, marks: readonly Mark[], isHuge: boolean): PMNode {
    const { style, other } = attributesOf(element);
    const attribute = (name: string) => other.find(([key]) => key === name)?.[1];
    // In a table that claims too much, all cells fall back to 1 by 1.
    const span = (name: string) => (isHuge ? 1 : spanOf(attribute(name)));
    let background = attribute('bgcolor') ?? '';
    let valign = isVerticalAlignment(attribute('valign')) ? attribute('valign')! : '';
    const rest = style.filter(([name, value]) => {
      // A value with an image can't become a plain colour and stays in the style. Otherwise the
      // style wins over `bgcolor`, being read later.
      if (/^background(-color)?$/.test(name) && !value.includes('url')) background = value;
      else if (name === 'vertical-align' && isVerticalAlignment(value)) valign = value;
      else return true;
      return false;
    });
    // These four have fields of their own in the cell; left in `rest`, they would be there twice.
    const kept = this.keep({
      style: rest,
      other: other.filter(([name]) => !/^(colspan|rowspan|bgcolor|valign)$/.test(name)),
    });
    const cell = (element.name === 'th' ? N.table_header : N.table_cell).create(
      {
        colspan: span('colspan'),
        rowspan: span('rowspan'),
        background: this.foreign || !background ? '' : normalColor(background),
        valign,
        ...kept,
      },
      this.blocks(element.children, marks),
    );
    this.setSource(cell, element);
    return cell;
  }

  /** The content of one line: white space as a browser shows it, without the break that only keeps it open. */
  private inline(nodes: readonly QdmlNode[], marks: readonly Mark[]): PMNode[] {
    const out: PMNode[] = [];
    // The start of a line counts as standing after a space, so leading white space is dropped.
    this.afterSpace = true;
    this.addInline(nodes, marks, out);
    let last = out[out.length - 1];
    // Only one break goes: "a<br>" is the single line "a", but "a<br><br>" keeps one break and
    // with it an empty line.
    if (last?.type === N.hard_break) {
      out.pop();
      last = out[out.length - 1];
    }
    if (!this.keepsSpaces && last?.isText && last.text!.endsWith(' ')) {
      out.pop();
      // Nodes can't be changed, so a shorter text replaces the old one. A text of just one space
      // disappears, as empty text nodes aren't allowed.
      if (last.text!.length > 1) out.push(schema.text(last.text!.slice(0, -1), last.marks));
    }
    return out;
  }

  private addInline(nodes: readonly QdmlNode[], marks: readonly Mark[], out: PMNode[]): void {
    for (const node of nodes) {
      if (node.kind === 'text' || node.kind === 'cdata') {
        // Removes "<![CDATA[" with its 9 characters and "]]>" with its 3. Such content is literal,
        // so its entities aren't decoded.
        let text = node.kind === 'text' ? node.raw : node.raw.slice(9, -3);
        if (this.keepsBreaks) {
          this.addLines(node.kind === 'text' ? decodeEntities(text) : text, marks, out);
          continue;
        }
        // Done before decoding, so that white space written as an entity isn't shortened.
        // `afterSpace` carries over between nodes: "a " followed by "<b> b</b>" has one space.
        text = text.replace(/[ \t\r\n]+/g, ' ');
        if (this.afterSpace && text.startsWith(' ')) text = text.slice(1);
        if (!text) continue;
        this.afterSpace = text.endsWith(' ');
        out.push(schema.text(node.kind === 'text' ? decodeEntities(text) : text, marks));
      } else if (node.kind !== 'element') {
        if (!this.foreign && node.kind === 'comment') out.push(N.locked_inline.create({ source: node.raw }));
      } else this.addElement(node, marks, out);
    }
  }

  private addLines(text: string, marks: readonly Mark[], out: PMNode[]): void {
    text.split(/\r\n?|\n/).forEach((line, i) => {
      // A break stands before every line but the first: "a\nb" gives text, break, text.
      if (i) out.push(N.hard_break.create(null, null, marks));
      const shown = this.keepsSpaces ? line : line.replace(/[ \t]+/g, ' ');
      if (shown) out.push(schema.text(shown, marks));
      this.afterSpace = !shown;
    });
  }

  /** Reads what stands in an element with the white space that its style asks for. */
  private within<T>({ style }: Attributes, read: () => T): T {
    const wanted = style.find(([name]) => name === 'white-space')?.[1];
    // Without a wish of its own, the element inherits the flags from around it.
    if (!wanted) return read();
    const { keepsBreaks, keepsSpaces } = this;
    // "pre", "pre-wrap", "pre-line" and "break-spaces" keep breaks; other values such as "normal"
    // switch this off within the element, even inside a `pre`. The old flags return afterwards.
    this.keepsBreaks = wanted.startsWith('pre') || wanted === 'break-spaces';
    this.keepsSpaces = this.keepsBreaks && wanted !== 'pre-line';
    const result = read();
    Object.assign(this, { keepsBreaks, keepsSpaces });
    return result;
  }

  private addElement(element: QdmlElement, marks: readonly Mark[], out: PMNode[]): void {
    const { name } = element;
    if (name === 'br') {
      this.afterSpace = true;
      out.push(N.hard_break.create(null, null, marks));
      return;
    }
    const attributes = attributesOf(element);
    const attribute = (key: string) => attributes.other.find(([n]) => n === key)?.[1];
    if (isCheckBox(element)) {
      // The space behind a box is dropped like one at the start of a line, which agrees with how
      // `item` computes the place of the text behind it.
      this.afterSpace = true;
      const rest = attributes.other.filter(([key]) => key !== 'checked' && key !== 'type');
      const { style } = attributes;
      // The node has no field for a style, so it goes back among the attributes.
      if (style.length) rest.push(['style', writeStyle(style)]);
      out.push(N.todo.create({ checked: isChecked(element), rest: this.foreign ? '' : written(rest) }));
      return;
    }
    const add = (node: PMNode) => {
      this.afterSpace = false;
      out.push(node);
    };
    if (name === 'qd-media') {
      const other = attributes.other.filter(([key]) => key !== 'hash' && key !== 'type');
      const { style, rest } = this.keep({ style: attributes.style, other });
      add(
        N.media.create(
          { hash: attribute('hash') ?? '', type: attribute('type') ?? '', style, rest },
          null,
          marks,
        ),
      );
    } else if (attributes.style.some(([key]) => key === '--qd-rich-link') && attribute('href')) {
      // Tags are removed before decoding, or an "&lt;" in the title could be mistaken for the
      // start of one.
      const title = decodeEntities(serializeQdml(element.children).replace(/<[^>]*>/g, ''));
      const other = attributes.other.filter(([key]) => key !== 'href');
      add(
        N.richlink.create({
          href: attribute('href'),
          title,
          ...this.keep({ style: attributes.style, other }),
        }),
      );
    } else if (
      this.foreign ||
      (!untouchable.has(name) && (inlineNames.has(name) || element.children.length))
    ) {
      // Beyond 40 nested elements no marks are added, and `leavesOf` hands over the innermost
      // nodes at once, which ends the recursion.
      const isDeep = ++this.inlineDepth > maxDepth;
      const inner = isDeep ? marks : this.marks(element, marks, attributes);
      const children = isDeep ? leavesOf(element) : element.children;
      this.within(attributes, () => this.addInline(children, inner, out));
      this.inlineDepth--;
    } else add(N.locked_inline.create({ source: serializeQdml([element]) }, null, marks));
  }

  private marks(
    element: QdmlElement,
    outer: readonly Mark[],
    attributes = attributesOf(element),
  ): readonly Mark[] {
    const { name } = element;
    let marks = outer;
    const add = (mark: Mark) => {
      // `addToSet` returns a set and leaves `outer` alone, which the siblings of this element
      // still use.
      marks = mark.addToSet(marks);
    };
    const simple = simpleMarks[name];
    if (simple) add(simple);
    let other = attributes.other;
    const attribute = (key: string) => other.find(([n]) => n === key)?.[1];
    let known = simple !== undefined || name === 'span' || name === 'font';
    if (name === 'a' && attribute('href') && (!this.foreign || isSafeAddress(attribute('href')!))) {
      const rest = this.foreign ? '' : written(other.filter(([key]) => key !== 'href'));
      add(M.link.create({ href: attribute('href'), rest }));
      // The link holds the remaining attributes itself, so none may be left for a span mark below.
      other = [];
      known = true;
    }
    if (name === 'font' && !this.foreign) {
      if (attribute('color')) add(M.color.create({ value: normalColor(attribute('color')!) }));
      const size = fontElementSize(attribute('size'));
      if (size) add(M.size.create({ value: size }));
      other = other.filter(([key]) => key !== 'color' && key !== 'size');
    }
    // Looked up beforehand, because the `background-color` that belongs to it may stand earlier in
    // the style.
    const highlight = attributes.style.find(([key]) => key === '--qd-highlight')?.[1];
    // True keeps a declaration for the span mark, false means it is done with. A weight of 600
    // makes bold, 500 stays in the style. With `foreign`, "<b style="font-weight:normal">" first
    // adds bold and then loses it again.
    const style = attributes.style.filter(([key, value]) => {
      if (key === 'font-weight' && (value === 'bold' || Number(value) >= 600)) add(simpleMarks.b!);
      else if (key === 'font-weight' && (value === 'normal' || value === '400') && this.foreign)
        marks = M.bold.removeFromSet(marks);
      else if (key === 'font-style' && value === 'italic') add(simpleMarks.i!);
      else if (/^text-decoration(-line)?$/.test(key) && /^(underline|line-through)$/.test(value))
        add(value === 'underline' ? simpleMarks.u! : simpleMarks.s!);
      else if (key === 'vertical-align' && (value === 'super' || value === 'sub'))
        add(value === 'super' ? simpleMarks.sup! : simpleMarks.sub!);
      else if (this.foreign) return false;
      else if (key === 'color') add(M.color.create({ value: normalColor(value) }));
      else if (key === '--qd-highlight' && highlightColors[value]) add(M.highlight.create({ value }));
      else if (key === 'background-color' && highlight && highlightColors[highlight]) return false;
      else if (key === 'font-size' && pixels(value)) add(M.size.create({ value: pixels(value) }));
      else if (key === 'font-family' && familyOf(value)) add(M.family.create({ value: familyOf(value) }));
      else return true;
      return false;
    });
    // `face` has a meaning only on a "font" element, so the tag must stay in that case.
    const hasFace = name === 'font' && other.some(([key]) => key === 'face');
    const tag = simple || name === 'a' || (name === 'font' && !hasFace) ? 'span' : name;
    // A span mark holds what no other mark does: "<b>" alone needs none, "<b class="x">" gets one
    // with the class, and "<code>" gets one for its tag.
    if (!this.foreign && ((!known && tag !== 'span') || style.length || other.length))
      add(M.span.create({ tag, style: writeStyle(style), rest: written(other) }));
    return marks;
  }
}

const locked = (element: QdmlElement, kind: string): PMNode =>
  N.locked.create({ source: serializeQdml([element]), kind });

/**
 * Elements count even when empty, since a break or picture shows something. Comments don't, and of
 * white space only the four characters that collapse are ignored, so a no-break space is visible.
 */
export const isVisible = (node: QdmlNode): boolean =>
  node.kind === 'element' || node.kind === 'cdata' || (node.kind === 'text' && /[^ \t\r\n]/.test(node.raw));

/** What an element holds at its innermost, in order. */
function leavesOf(element: QdmlElement): QdmlNode[] {
  // Works like `flat`, with a stack filled in reverse to keep the order. Untouchable elements stay
  // whole, since their inner parts mean nothing alone.
  const leaves: QdmlNode[] = [];
  const waiting = [...element.children].reverse();
  for (let node = waiting.pop(); node; node = waiting.pop())
    if (node.kind !== 'element' || !node.children.length || untouchable.has(node.name)) leaves.push(node);
    else for (let i = node.children.length - 1; i >= 0; i--) waiting.push(node.children[i]!);
  return leaves;
}

/**
 * Absent, "0", "abc" and "-3" give 1, and "5000" gives 1000.
 */
const spanOf = (value = '1'): number => Math.min(Math.max(Number.parseInt(value, 10) || 1, 1), 1000);

/** A few cells that claim thousands of rows and columns would keep the browser busy for minutes. */
function coversTooMuch(table: QdmlElement): boolean {
  let cells = 0;
  let covered = 0;
  const read = (nodes: readonly QdmlNode[]) => {
    for (const node of nodes) {
      if (node.kind !== 'element') continue;
      if (/^(tbody|thead|tfoot|tr)$/.test(node.name)) read(node.children);
      else if (node.name === 'td' || node.name === 'th') {
        const attributes = Object.fromEntries(parseAttributes(node.attributes));
        cells++;
        covered += spanOf(attributes.colspan) * spanOf(attributes.rowspan);
      }
    }
  };
  read(table.children);
  // One cell of 1000 columns and 2 rows covers 2000, more than 1000 and more than 20 × 1, so it is
  // too much. 60 cells that cover 1100 stay below 20 × 60 = 1200. Tables within cells aren't
  // counted here.
  return covered > 1000 && covered > maxSpan * cells;
}

const isCheckBox = (node: QdmlNode): boolean =>
  node.kind === 'element' &&
  (node.name === 'qd-todo' || (node.name === 'input' && /type\s*=\s*["']?checkbox/i.test(node.attributes)));

/**
 * The attribute's presence is enough, whatever its value, except for "false".
 */
const isChecked = (element: QdmlElement): boolean => {
  const checked = parseAttributes(element.attributes).find(([name]) => name === 'checked');
  return checked !== undefined && checked[1] !== 'false';
};
