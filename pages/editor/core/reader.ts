import { Mark, type Node as PMNode } from 'prosemirror-model';
import { limitAccents } from '../../../core/words';
import {
  decodeEntities,
  isBlockName,
  type QdmlElement,
  type QdmlNode,
  serializeQdml,
  writeStyle,
} from '../../../qdml';
import { readMarks } from '../features/format/read';
import { locked } from '../features/objects/read';
import { blockReaders, inlineReaders } from '../markupFeatures';
import { N, schema } from '../schema';
import {
  type Attributes,
  attributesOf,
  type Declarations,
  isAlignment,
  isVisible,
  pixels,
  type Source,
  written,
} from './markup';

const codeStyle: Declarations = [
  ['white-space', 'pre-wrap'],
  ['font-family', 'monospace'],
];

const inlineNames = new Set(
  (
    'a abbr acronym b bdo big br cite code del dfn em font i img ins kbd label mark q s samp small span strike ' +
    'strong sub sup tt u var qd-todo qd-media input'
  ).split(' '),
);

/** Elements whose contents aren't text that people write, or mean nothing without the element. */
const untouchable = new Set(
  (
    'qd-crypt img input select button textarea object embed iframe video audio canvas svg math script style applet ' +
    'noscript template map meter progress'
  ).split(' '),
);

/** Blocks that the markup module counts as inline elements, since they are lines within others. */
const lineNames = new Set(['summary', 'legend', 'body', 'html']);

/** These make sense only within a table, so a stray one is written as a plain block. */
const plainNames = new Set('pre center body html td th tr tbody thead tfoot caption colgroup col'.split(' '));

/** Deeper blocks are flattened, and deeper marks are dropped. Nobody could tell them apart, and the browser would fail. */
const maxDepth = 40;

/** The tasks of a group, which the markup names by its id; null for a notice in their place. */
export type ReadTasks = (id: string, element: QdmlElement, copied?: string) => PMNode | null;

/** Reads one kind of block; null leaves the element to the others. */
export type BlockReader = (
  reader: Reader,
  element: QdmlElement,
  attributes: Attributes,
  marks: readonly Mark[],
) => PMNode[] | null;

/** Reads one kind of object within a line; null leaves the element to the others. */
export type InlineReader = (
  reader: Reader,
  element: QdmlElement,
  attributes: Attributes,
  marks: readonly Mark[],
) => PMNode | null;

/**
 * Turns markup into the editor's nodes. What it doesn't understand becomes a locked node that holds its source. With
 * `foreign`, for text from other programs, such content is dropped, and so is all but plain formatting.
 */
export class Reader {
  readonly foreign: boolean;
  readonly readTasks: ReadTasks;
  /** Whether white space at this point would show at the start of a line or after other white space. */
  private afterSpace = true;
  /** Whether the elements around want line breaks, or all white space, to show as written. */
  private keepsBreaks = false;
  private keepsSpaces = false;
  private depth = 0;
  private inlineDepth = 0;
  private readonly blockElements = new WeakMap<QdmlElement, boolean>();
  /** Where the blocks stand in the text, so that one can change while all others stay as they were written. */
  readonly sources = new WeakMap<PMNode, Source>();

  constructor(foreign = false, readTasks: ReadTasks = () => null) {
    this.foreign = foreign;
    this.readTasks = readTasks;
  }

  /** Blocks for the content of an element, never none. */
  blocks(nodes: readonly QdmlNode[], marks: readonly Mark[] = Mark.none): PMNode[] {
    const result: PMNode[] = [];
    let run: QdmlNode[] = [];
    if (this.depth > maxDepth) nodes = this.flat(nodes);
    const flush = () => {
      if (run.some(isVisible)) result.push(this.bareParagraph(run, marks));
      run = [];
    };
    for (const node of nodes)
      if (this.isBlock(node)) {
        flush();
        for (const block of this.block(node, marks)) result.push(block);
      } else run.push(node);
    flush();
    return result.length ? result : [N.paragraph.create({ tag: '' })];
  }

  bareParagraph(run: readonly QdmlNode[], marks: readonly Mark[] = Mark.none): PMNode {
    const paragraph = N.paragraph.create({ tag: '' }, this.inline(run, marks));
    this.sources.set(paragraph, this.placeOf(run));
    return paragraph;
  }

  /** From the first to the last of these nodes, without the invisible white space at both ends. */
  placeOf(nodes: readonly QdmlNode[]): Source {
    const first = nodes[0]!;
    const last = nodes[nodes.length - 1]!;
    let { start } = first;
    let { end } = last;
    if (!this.keepsBreaks && first.kind === 'text') start += /^[ \t\r\n]*/.exec(first.raw)![0].length;
    if (!this.keepsBreaks && last.kind === 'text' && end > start)
      end -= last.raw.length - last.raw.replace(/(?<![ \t\r\n])[ \t\r\n]+$/, '').length;
    return { start, end: Math.max(start, end) };
  }

  /** All innermost blocks, one after another. */
  private flat(nodes: readonly QdmlNode[]): QdmlNode[] {
    const result: QdmlNode[] = [];
    const waiting = [...nodes].reverse();
    for (let node = waiting.pop(); node; node = waiting.pop())
      if (node.kind === 'element' && node.children.some((child) => this.isBlock(child)))
        for (let i = node.children.length - 1; i >= 0; i--) waiting.push(node.children[i]!);
      else result.push(node);
    return result;
  }

  isBlock(node: QdmlNode): node is QdmlElement {
    if (node.kind !== 'element') return false;
    if (isBlockName(node.name) || lineNames.has(node.name)) return true;
    const known = this.blockElements.get(node);
    if (known !== undefined) return known;
    let found = false;
    const waiting: QdmlNode[] = [...node.children];
    for (let child = waiting.pop(); child && !found; child = waiting.pop())
      if (child.kind === 'element') {
        found = isBlockName(child.name) || lineNames.has(child.name);
        if (!found) for (const inner of child.children) waiting.push(inner);
      }
    this.blockElements.set(node, found);
    return found;
  }

  /** Usually returns one node. Inline markup around blocks gives several. */
  block(element: QdmlElement, marks: readonly Mark[] = Mark.none): PMNode[] {
    const own = attributesOf(element);
    // "pre" elements with more than plain text keep looking like code.
    const attributes = element.name === 'pre' ? { ...own, style: [...codeStyle, ...own.style] } : own;
    this.depth++;
    const nodes = this.within(attributes, () => this.readBlock(element, attributes, marks));
    this.depth--;
    if (nodes.length === 1) this.setSource(nodes[0]!, element);
    return nodes;
  }

  setSource(node: PMNode, { start, end, children }: QdmlElement): void {
    if (this.sources.has(node)) return;
    const contentStart = children[0]?.start;
    this.sources.set(node, { start, end, contentStart, contentEnd: children[children.length - 1]?.end });
  }

  private readBlock(element: QdmlElement, attributes: Attributes, marks: readonly Mark[]): PMNode[] {
    for (const read of blockReaders) {
      const found = read(this, element, attributes, marks);
      if (found) return found;
    }
    const { name, children } = element;
    if (name === 'hr') return [N.rule.create(this.keep(attributes))];
    if (inlineNames.has(name)) return this.blocks(children, readMarks(this, element, marks));
    if (!untouchable.has(name) && name !== 'table') {
      const { align, indent, ...rest } = this.blockLooks(attributes);
      if (children.some((child) => this.isBlock(child))) {
        const content = this.blocks(children, marks);
        if (this.foreign && name !== 'blockquote') return content;
        // A "p" element can't contain blocks.
        const tag = name === 'p' || plainNames.has(name) ? 'div' : name;
        return [N.section.create({ tag, ...this.keep(attributes) }, content)];
      }
      if (name === 'blockquote')
        return [N.section.create({ tag: name, ...this.keep(attributes) }, this.blocks(children, marks))];
      const inline = this.inline(children, marks);
      if (this.foreign && !inline.length && !children.length) return [];
      const keepsTag = this.foreign ? /^h[1-6]$/.test(name) : !plainNames.has(name);
      const tag = keepsTag ? name : 'div';
      return [
        N.paragraph.create({ tag, align: name === 'center' ? 'center' : align, indent, ...rest }, inline),
      ];
    }
    return this.foreign ? this.blocks(children, marks) : [locked(element, 'other')];
  }

  keep({ style, other }: Attributes): { style: string; rest: string } {
    return this.foreign ? { style: '', rest: '' } : { style: writeStyle(style), rest: written(other) };
  }

  private blockLooks({ style, other }: Attributes) {
    if (!style.length && !other.length) return { align: '', indent: 0, style: '', rest: '' };
    const byAttribute = other.find(([name, value]) => name === 'align' && isAlignment(value));
    let align = byAttribute?.[1] ?? '';
    let indent = 0;
    const rest = style.filter(([name, value]) => {
      if (name === 'text-align' && isAlignment(value)) align = value;
      else if (/^(margin|padding)-left$/.test(name) && (pixels(value) ?? 1) % 40 === 0)
        indent += pixels(value)! / 40;
      else return true;
      return false;
    });
    const attributes = other.filter((attribute) => attribute !== byAttribute);
    return { align, indent, ...this.keep({ style: rest, other: attributes }) };
  }

  /**
   * The content of one line, with white space as a browser shows it. A line break at the end is dropped, since it only keeps
   * the line open.
   */
  private inline(nodes: readonly QdmlNode[], marks: readonly Mark[]): PMNode[] {
    const all: PMNode[] = [];
    this.afterSpace = true;
    this.addInline(nodes, marks, all);
    const out = withFewAccents(all);
    let last = out[out.length - 1];
    if (last?.type === N.hard_break) {
      out.pop();
      last = out[out.length - 1];
    }
    if (!this.keepsSpaces && last?.isText && last.text!.endsWith(' ')) {
      out.pop();
      if (last.text!.length > 1) out.push(schema.text(last.text!.slice(0, -1), last.marks));
    } else if (last?.isText && /[^ \xa0]\xa0$/.test(last.text!)) {
      // The blank at the end is only non-breaking to be visible there. Once text follows, it is an ordinary one.
      out.pop();
      out.push(schema.text(`${last.text!.slice(0, -1)} `, last.marks));
    }
    return out;
  }

  private addInline(nodes: readonly QdmlNode[], marks: readonly Mark[], out: PMNode[]): void {
    let elements = 0;
    for (const node of nodes) {
      if (node.kind === 'text' || node.kind === 'cdata') {
        let text = node.kind === 'text' ? node.raw : node.raw.slice(9, -3);
        if (this.keepsBreaks) {
          this.addLines(node.kind === 'text' ? decodeEntities(text) : text, marks, out);
          continue;
        }
        text = text.replace(/[ \t\r\n]+/g, ' ');
        if (this.afterSpace && text.startsWith(' ')) text = text.slice(1);
        if (!text) continue;
        this.afterSpace = text.endsWith(' ');
        out.push(schema.text(node.kind === 'text' ? decodeEntities(text) : text, marks));
      } else if (node.kind !== 'element') {
        if (!this.foreign && node.kind === 'comment') out.push(N.locked_inline.create({ source: node.raw }));
      } else this.addElement(node, marks, out, ++elements % 2);
    }
  }

  private addLines(text: string, marks: readonly Mark[], out: PMNode[]): void {
    text.split(/\r\n?|\n/).forEach((line, i) => {
      if (i) out.push(N.hard_break.create(null, null, marks));
      const shown = this.keepsSpaces ? line : line.replace(/[ \t]+/g, ' ');
      if (shown) out.push(schema.text(shown, marks));
      this.afterSpace = !shown;
    });
  }

  /** Reads what stands in an element with the white space that its style asks for. */
  private within<T>({ style }: Attributes, read: () => T): T {
    const wanted = style.find(([name]) => name === 'white-space')?.[1];
    if (!wanted) return read();
    const { keepsBreaks, keepsSpaces } = this;
    this.keepsBreaks = wanted.startsWith('pre') || wanted === 'break-spaces';
    this.keepsSpaces = this.keepsBreaks && wanted !== 'pre-line';
    const result = read();
    Object.assign(this, { keepsBreaks, keepsSpaces });
    return result;
  }

  private addElement(element: QdmlElement, marks: readonly Mark[], out: PMNode[], turn: number): void {
    const { name } = element;
    if (name === 'br') {
      this.afterSpace = true;
      out.push(N.hard_break.create(null, null, marks));
      return;
    }
    const attributes = attributesOf(element);
    for (const read of inlineReaders) {
      const node = read(this, element, attributes, marks);
      if (!node) continue;
      this.afterSpace = node.type === N.todo;
      out.push(node);
      return;
    }
    if (this.foreign || (!untouchable.has(name) && (inlineNames.has(name) || element.children.length))) {
      const isDeep = ++this.inlineDepth > maxDepth;
      const inner = isDeep
        ? marks
        : readMarks(this, element, marks, attributes, inlineNames.has(name) ? 0 : turn);
      const children = isDeep ? leavesOf(element) : element.children;
      this.within(attributes, () => this.addInline(children, inner, out));
      this.inlineDepth--;
    } else {
      this.afterSpace = false;
      out.push(N.locked_inline.create({ source: serializeQdml([element]) }, null, marks));
    }
  }
}

/** Browsers draw the accents of a letter together, even if each one stands in an element of its own. */
function withFewAccents(line: readonly PMNode[]): PMNode[] {
  const shown: PMNode[] = [];
  let last = '';
  for (const node of line) {
    const all = node.isText ? limitAccents(last + node.text) : '';
    const text = all.slice(last.length);
    last = /[\p{M}\p{Cf}\p{Emoji_Modifier}]*$/u.exec(all)![0];
    if (!node.isText || text === node.text) shown.push(node);
    else if (text) shown.push(schema.text(text, node.marks));
  }
  return shown;
}

/** The innermost nodes of an element, in order. */
function leavesOf(element: QdmlElement): QdmlNode[] {
  const leaves: QdmlNode[] = [];
  const waiting = [...element.children].reverse();
  for (let node = waiting.pop(); node; node = waiting.pop())
    if (node.kind !== 'element' || !node.children.length || untouchable.has(node.name)) leaves.push(node);
    else for (let i = node.children.length - 1; i >= 0; i--) waiting.push(node.children[i]!);
  return leaves;
}
