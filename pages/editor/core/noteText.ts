import type { Node as PMNode } from 'prosemirror-model';
import {
  type BlockChanges,
  parseQdml,
  type QdmlNode,
  SNARFER_NOTE_HEAD,
  SNARFER_NOTE_TAIL,
} from '../../../qdml';
import { isCaptioned } from '../features/tables/write';
import { N, schema } from '../schema';
import { isSpare } from './blocks';
import { isVisible, type Source } from './markup';
import { Reader, type ReadTasks } from './reader';
import { isBare, mayBeBare, type Writer } from './writer';

/**
 * A stretch of the note's text: a block, or the tags around others. Blocks that hold others, such as lists and tables,
 * are taken apart once something in them changes.
 */
interface Segment {
  id: number;
  /** Null for tags, and for what stands before and behind all blocks. */
  node: PMNode | null;
  /** Its place in the base text; -1 once it differs from it. */
  from: number;
  to: number;
  /** The new text. */
  text?: string;
  /** Start tag, children, end tag. */
  parts?: Segment[];
  /** The tags as they were read, and the block whose looks they show: for a change that is taken back. */
  original?: { node: PMNode; open: Segment; close: Segment };
  /** True when there is more than white space and comments between the parts, so that none can come or go alone. */
  isRigid?: boolean;
  /** White space and comments in front of the block, which stay when it changes. */
  lead?: string;
  /** True for a text that was read and not written here. */
  isSource?: boolean;
  sent: boolean;
}

/** Blocks that left the note and that undo may bring back as they were. */
const maxGone = 300;

/**
 * The note's markup beside the editor's document. An unchanged block keeps the text that it was read from,
 * whatever stands in it; only changed blocks are written anew, so a text is whole within milliseconds.
 */
export class NoteText {
  private readonly writer: Writer;
  private readonly readTasks: ReadTasks | undefined;
  private base = '';
  private baseRevision = 0;
  private revision = 0;
  private root = segment(null, 0, 0);
  private sources = new WeakMap<PMNode, Source>();
  private changed = false;
  private gone: Segment[] = [];
  private lastOrder = '';
  private sentIds = new Set<number>();
  private nextId = 1;
  private rootIsBroken = false;

  constructor(writer: Writer, readTasks?: ReadTasks) {
    this.writer = writer;
    this.readTasks = readTasks;
  }

  load(source: string, revision: number): { doc: PMNode; rootAttributes: string } {
    const { children, hasRoot, rootAttributes, ...place } = parseQdml(source);
    let { contentStart } = place;
    if (!hasRoot && !/<qd-note/i.test(source))
      contentStart += /^\s*/.exec(source.slice(contentStart))![0].length;
    const reader = new Reader(false, this.readTasks);
    const { sources } = reader;
    const blocks: Segment[] = [];
    let end = contentStart;
    const add = (node: PMNode, to = sources.get(node)!.end) => {
      blocks.push(segment(node, end, to));
      end = to;
    };
    let run: QdmlNode[] = [];
    const flush = () => {
      if (run.some(isVisible)) add(reader.bareParagraph(run));
      run = [];
    };
    for (const child of children) {
      const isBreak = child.kind === 'element' && child.name === 'br';
      if (reader.isBlock(child)) {
        flush();
        const nodes = reader.block(child);
        if (nodes.length === 1) {
          // A block within inline elements can only be written together with their tags.
          if (sources.get(nodes[0]!)?.end !== child.end) sources.delete(nodes[0]!);
          add(nodes[0]!, child.end);
        } else {
          const section = N.section.create(null, nodes);
          const { start } = child;
          sources.set(section, { start, end: child.end, contentStart: start, contentEnd: child.end });
          add(section);
        }
      } else {
        run.push(child);
        // Otherwise a long text without elements, or with one paragraph in each line, would become a single huge paragraph.
        if (isBreak) flush();
      }
    }
    flush();
    if (!blocks.length) add(N.paragraph.create({ tag: 'div' }), contentStart);
    if (blocks[blocks.length - 1]!.node!.type !== N.paragraph) add(N.paragraph.create({ spare: true }), end);
    const doc = schema.node(
      'doc',
      null,
      blocks.map((block) => block.node!),
    );
    this.base = source;
    this.baseRevision = this.revision = revision;
    this.rootIsBroken = !hasRoot;
    this.sources = sources;
    this.gone = [];
    const parts = [segment(null, 0, contentStart), ...blocks, segment(null, end, source.length)];
    this.root = { ...segment(doc, -1, -1), parts };
    this.startBase();
    return { doc, rootAttributes };
  }

  private startBase() {
    this.changed = false;
    this.lastOrder = '';
    this.sentIds.clear();
  }

  /** Follows the document to its next state. */
  update(doc: PMNode, revision: number): void {
    this.revision = revision;
    if (doc === this.root.node) return;
    if (this.rootIsBroken) this.mendRoot();
    this.root = { ...this.root, node: doc, parts: this.follow(this.root, doc)! };
    this.changed = true;
  }

  /** The parts of a block after a change within it. Null when its text can only be written as a whole. */
  private follow(old: Segment, parent: PMNode): Segment[] | null {
    const parts = old.parts!;
    const last = parts.length - 1;
    let start = 0;
    while (start < parent.childCount && start + 1 < last && parts[start + 1]!.node === parent.child(start))
      start++;
    let end = parent.childCount;
    let oldEnd = last;
    while (end > start && oldEnd > start + 1 && parts[oldEnd - 1]!.node === parent.child(end - 1)) {
      end--;
      oldEnd--;
    }
    const before = parts.slice(start + 1, oldEnd);
    if (!before.length && start === end) return parts;
    const same = new Map(before.map((part) => [part.node, part]));
    const inPlace = before.length === end - start;
    const staying = new Set(parent.content.content.slice(start, end));
    const now: Segment[] = [];
    const kept = new Set<Segment>();
    for (let i = start; i < end; i++) {
      const node = parent.child(i);
      const previous = inPlace ? before[i - start]! : undefined;
      const known = same.get(node);
      if (known) {
        same.delete(node);
        kept.add(known);
      }
      const found =
        known ??
        this.restored(node, parent) ??
        // A block that was moved or copied can't take over the ids of its old pieces.
        (previous && !staying.has(previous.node!) && this.followBlock(previous, node, old.isRigid));
      if (found) {
        now.push(found);
        if (previous && found.parts && previous.node!.type === node.type) kept.add(previous);
      } else if (old.isRigid && !(node.isTextblock && previous?.node?.isTextblock)) return null;
      else {
        // A block that was edited in place keeps its id. When a line was split, the white space in front of it stays with
        // its last part.
        const inFrontOf = before[before.length - (end - i)];
        const isReplaced = previous && previous.from < 0 && !previous.parts && !staying.has(previous.node!);
        const id = isReplaced ? previous.id : 0;
        now.push(this.written(parent, i, id, inFrontOf && this.leadOf(inFrontOf)));
      }
    }
    for (const part of before) if (!kept.has(part)) this.keepGone(part);
    const next = [...parts.slice(0, start + 1), ...now, ...parts.slice(oldEnd)];
    // Text without an element needs one if it would now run together with its neighbour.
    for (const i of [0, ...Array.from({ length: end - start + 1 }, (_, k) => start + k)]) {
      const part = next[i + 1];
      // The only line of an empty note may have no markup. Beside other lines, a blank line needs some.
      if (
        parent.type === N.doc &&
        parent.childCount > 1 &&
        part?.node &&
        !isSpare(part.node) &&
        this.isUnwritten(part)
      ) {
        this.keepGone(part);
        next[i + 1] = this.written(parent, i, 0);
        continue;
      }
      if (
        i < parent.childCount &&
        part?.node &&
        this.standsBare(part) &&
        !this.mayStandBare(parent, next, i)
      ) {
        if (old.isRigid) return null;
        next[i + 1] = this.written(parent, i, 0, this.leadOf(part));
      }
    }
    return next;
  }

  /** A block that still holds others, some of which changed, or whose own looks did. */
  private followBlock(old: Segment, node: PMNode, keepsTags = false): Segment | null {
    const { writer } = this;
    if (old.node!.type !== node.type || node.isTextblock || node.isLeaf) return null;
    // Only a title can be added to or removed from a table without writing it anew.
    if (isCaptioned(old.node!) !== isCaptioned(node)) return null;
    if (node.type === N.task_group && old.node!.sameMarkup(node)) {
      // The note's text doesn't contain the tasks of a group.
      const source = this.sources.get(old.node!);
      if (source) this.sources.set(node, source);
      return { ...old, node };
    }
    const opened = this.opened(old);
    const parts = opened && this.follow(opened, node);
    if (!parts) return null;
    let { original } = opened;
    const result: Segment = { ...opened, node, from: -1, to: -1, parts };
    if (old.node!.sameMarkup(node)) return result;
    if (keepsTags || !writer.isWrapper(node)) return null;
    // An empty first line without an element would vanish behind a new check box.
    if (this.standsBare(parts[1]!) && !mayBeBare(node, 0)) return null;
    original ??= { node: old.node!, open: parts[0]!, close: parts[parts.length - 1]! };
    const [open, close] = original.node.sameMarkup(node)
      ? // They may have been reported as gone meanwhile.
        [this.anew(original.open), this.anew(original.close)]
      : writer.tags(node).map((text, i) => this.changedTag((i ? '' : (opened.lead ?? '')) + text));
    return { ...result, original, parts: [open!, ...parts.slice(1, -1), close!] };
  }

  /** Takes a block apart into its tags and its children, if their places are known. */
  private opened(block: Segment): Segment | null {
    if (block.parts) return block;
    const { node, from, to } = block;
    const source = this.sources.get(node!);
    if (from < 0 || source?.contentStart === undefined) return null;
    const shift = to - source.end;
    // The start tag includes everything before the first child, such as the start of a group of rows.
    let at = (this.sources.get(node!.firstChild!)?.start ?? 0) + shift;
    if (at < source.contentStart + shift) return null;
    const parts = [segment(null, from, at)];
    let isRigid = node!.type === N.section && node!.attrs.tag === 'table';
    for (const child of node!.content.content) {
      const place = this.sources.get(child);
      if (!place || place.start + shift < at) return null;
      const lead = this.base.slice(at, place.start + shift);
      isRigid ||= /<[^!]/.test(lead);
      const end = place.end + shift;
      parts.push({ ...segment(child, at, end), lead });
      at = end;
    }
    if (at > source.contentEnd! + shift) return null;
    parts.push(segment(null, at, to));
    return { ...block, lead: this.leadOf(block), isRigid, parts };
  }

  private leadOf(block: Segment): string {
    if (block.lead !== undefined) return block.lead;
    const source = block.from >= 0 && this.sources.get(block.node!);
    return source ? this.base.slice(block.from, source.start + block.to - source.end) : '';
  }

  private changedTag(text: string): Segment {
    return { ...segment(null, -1, -1), id: this.nextId++, text };
  }

  /** Writes a block anew, with a segment for each inner block. */
  private written(parent: PMNode, index: number, id: number, lead = ''): Segment {
    const { writer } = this;
    const node = parent.child(index);
    const block = { ...segment(node, -1, -1), id: id || this.nextId++, lead };
    if (!writer.isWrapper(node)) {
      // At the top level each line gets an element of its own.
      const isTop = parent.type === N.doc;
      const isUnseen = isSpare(node) || this.isOnlyPlaceholders(node);
      const text = isTop ? (isUnseen ? '' : writer.block(node)) : writer.child(parent, index);
      return { ...block, text: lead + text };
    }
    const [open, close] = writer.tags(node);
    const children = node.content.content.map((_, i) => this.written(node, i, 0));
    return { ...block, parts: [this.changedTag(lead + open), ...children, this.changedTag(close)] };
  }

  /** Whether a line holds nothing but placeholders. If their files never arrive, the line would stay empty. */
  private isOnlyPlaceholders({ type, childCount, children }: PMNode): boolean {
    const isPlaceholder = (node: PMNode) => node.type === N.media && !this.writer.findMedia(node);
    return type === N.paragraph && childCount > 0 && children.every(isPlaceholder);
  }
  private isUnwritten(part: Segment): boolean {
    const { node } = part;
    return node?.type === N.paragraph && !node.content.size && this.textOf(part) === '';
  }
  private standsBare({ node, from, to, text, lead = '' }: Segment): boolean {
    if (!isBare(node!)) return false;
    return from < 0 ? !/^<div\b/.test(text!.slice(lead.length)) : to > from;
  }

  private mayStandBare(parent: PMNode, parts: readonly Segment[], index: number): boolean {
    const before = parts[index]!;
    if (parent.type !== N.doc) return mayBeBare(parent, index);
    // At the top level, a text without elements is read as one paragraph in each line.
    const isBreak = ({ type, marks }: PMNode) => type === N.hard_break && !marks.length;
    if (parent.child(index).children.some(isBreak)) return false;
    if (parts[index + 1]!.from < 0) return true;
    return !before.node || !this.standsBare(before) || /<br\s*\/?>\s*$/i.test(this.textOf(before));
  }

  private mendRoot() {
    const parts = [...this.root.parts!];
    const first = parts[0]!;
    const head = this.base.slice(first.from, first.to);
    parts[0] = this.changedTag(
      /<qd-note\b[^<]*>$/i.test(head) ? head.replace(/\s*\/>$/, '>') : SNARFER_NOTE_HEAD,
    );
    parts[parts.length - 1] = this.changedTag(SNARFER_NOTE_TAIL);
    this.root = { ...this.root, parts };
    this.rootIsBroken = false;
  }

  private keepGone(block: Segment) {
    if (block.from < 0 && !block.parts && !block.isSource) return;
    // The file may arrive before undo brings the placeholder back, so the old markup can't be used again.
    let isPending = false;
    block.node!.descendants((node) => {
      isPending ||= node.type === N.media && !node.attrs.hash;
    });
    if (isPending) return;
    this.gone.push({ ...block, lead: this.leadOf(block) });
    if (this.gone.length > maxGone) this.gone.shift();
  }

  private restored(node: PMNode, parent: PMNode): Segment | undefined {
    const find = (isUnwritten: boolean) =>
      this.gone.findLastIndex(
        (block) =>
          block.node!.nodeSize === node.nodeSize &&
          block.node!.eq(node) &&
          this.isUnwritten(block) === isUnwritten,
      );
    // Only two kinds of blank lines may have no markup: the only line of an empty note, and the one that is offered at the
    // end. Any other would be lost when the text is read again.
    const mayBeUnwritten = parent.type === N.doc && (parent.childCount === 1 || isSpare(node));
    const unwritten = mayBeUnwritten ? find(true) : -1;
    const index = unwritten < 0 ? find(false) : unwritten;
    if (index < 0) return undefined;
    const [block] = this.gone.splice(index, 1);
    this.copySources(block!.node!, node);
    return this.anew({ ...block!, node });
  }
  /** With a new id, since another block may have taken over the old one. */
  private anew(block: Segment): Segment {
    return {
      ...block,
      id: this.nextId++,
      sent: false,
      ...(block.parts && { parts: block.parts.map((part) => this.anew(part)) }),
    };
  }

  /** Copies the known places in the base text to an equal new block. */
  private copySources(from: PMNode, to: PMNode) {
    const source = this.sources.get(from);
    if (from === to || !source) return;
    this.sources.set(to, source);
    if (!from.isTextblock)
      for (let i = 0; i < from.childCount; i++) this.copySources(from.child(i), to.child(i));
  }

  private textOf(block: Segment): string {
    if (block.from >= 0) return this.base.slice(block.from, block.to);
    return block.text ?? block.parts!.map((part) => this.textOf(part)).join('');
  }

  /** What changed since the last call, null when nothing did. */
  takeChanges(): BlockChanges | null {
    if (!this.changed) return null;
    this.changed = false;
    const order: NonNullable<BlockChanges['order']> = [];
    const blocks: BlockChanges['blocks'] = [];
    const ids = new Set<number>();
    eachPiece(this.root, (piece) => {
      if (piece.from >= 0) {
        const before = order[order.length - 1];
        if (typeof before === 'object' && before[1] === piece.from) before[1] = piece.to;
        else if (piece.to > piece.from) order.push([piece.from, piece.to]);
        return;
      }
      if (!piece.sent) {
        piece.sent = true;
        blocks.push({ id: piece.id, position: order.length, text: piece.text! });
      }
      ids.add(piece.id);
      order.push(piece.id);
    });
    const removed = [...this.sentIds].filter((id) => !ids.has(id));
    this.sentIds = ids;
    const key = JSON.stringify(order);
    const isNew = key !== this.lastOrder;
    this.lastOrder = key;
    if (!blocks.length && !isNew) return null;
    return {
      base: this.baseRevision,
      baseLength: this.base.length,
      revision: this.revision,
      blocks,
      removed,
      ...(isNew && { order }),
    };
  }

  /** The whole text, exactly the loaded one as long as nothing changed. */
  read(): string {
    let text = '';
    let from = 0;
    let to = 0;
    eachPiece(this.root, (piece) => {
      if (piece.from === to && piece.from >= 0) to = piece.to;
      else {
        text += this.base.slice(from, to);
        from = to = 0;
        if (piece.from >= 0) [from, to] = [piece.from, piece.to];
        else text += piece.text!;
      }
    });
    return text + this.base.slice(from, to);
  }

  /** Makes the present text the base of all later changes. Take the changes up to here first. */
  rebase(): string {
    const text = this.read();
    this.gone = this.gone.map((block) => this.detached(block));
    let end = 0;
    const place = (block: Segment): Segment => {
      const from = end;
      const parts = block.parts?.map(place);
      if (!parts) end += block.from >= 0 ? block.to - block.from : block.text!.length;
      const isWhole = block !== this.root;
      return {
        ...block,
        id: 0,
        from: isWhole ? from : -1,
        to: isWhole ? end : -1,
        text: undefined,
        original: undefined,
        parts,
        sent: false,
      };
    };
    this.root = place(this.root);
    this.base = text;
    this.baseRevision = this.revision;
    this.startBase();
    return text;
  }

  /** Stores the block's text itself, since the base text is about to be replaced. */
  private detached(block: Segment): Segment {
    if (block.from < 0 && block.parts)
      return { ...block, original: undefined, parts: block.parts.map((part) => this.detached(part)) };
    // Copy the text: a slice of a long text would keep all of it in memory.
    const text = JSON.parse(JSON.stringify(this.textOf(block))) as string;
    return {
      ...segment(block.node, -1, -1),
      id: this.nextId++,
      lead: this.leadOf(block),
      text,
      isSource: true,
    };
  }
}

const segment = (node: PMNode | null, from: number, to: number): Segment => ({
  id: 0,
  node,
  from,
  to,
  sent: false,
});

/** Visits what the text consists of: stretches of the base text and changed pieces. */
function eachPiece(block: Segment, visit: (piece: Segment) => void): void {
  if (block.from >= 0 || !block.parts) visit(block);
  else for (const part of block.parts) eachPiece(part, visit);
}
