import type { Node as PMNode } from 'prosemirror-model';
import {
  type BlockChanges,
  parseQdml,
  type QdmlNode,
  SNARFER_NOTE_HEAD,
  SNARFER_NOTE_TAIL,
} from '../../qdml';
import { isSpare } from './commands';
import { isVisible, Reader } from './reader';
import { N, schema } from './schema';
import type { Writer } from './writer';

/** One top-level block, or what stands before or behind them all (`node` null). */
interface Segment {
  id: number;
  node: PMNode | null;
  /** Its place in the base text; -1 once it differs from it. */
  from: number;
  to: number;
  /** The new text, written when somebody asks for it. */
  text?: string;
  /** Comments in front of the block, which stay when it changes. */
  lead: string;
  /** Text without an element of its own, whose start or end could run into such a neighbour. */
  openStart: boolean;
  openEnd: boolean;
  sent: boolean;
}

/**
 * The note's markup beside the editor's document. A block that nobody touched keeps the text that it was read from,
 * whatever stands in it; only changed blocks are written anew, so a text is whole within milliseconds.
 */
export class NoteText {
  private readonly writer: Writer;
  private base = '';
  private baseRevision = 0;
  private revision = 0;
  private segments: Segment[] = [];
  private changed = false;
  /** Blocks of the base text that left the note, by size: undo brings them back. */
  private gone = new Map<number, Segment[]>();
  private lastOrder = '';
  private sentIds = new Set<number>();
  private nextId = 1;
  private rootIsBroken = false;

  constructor(writer: Writer) {
    this.writer = writer;
  }

  load(source: string, revision: number): { doc: PMNode; rootAttributes: string } {
    const { children, contentStart, hasRoot, rootAttributes } = parseQdml(source);
    const reader = new Reader();
    const blocks: Segment[] = [];
    let end = contentStart;
    const add = (node: PMNode, to: number, bare: boolean, openEnd: boolean) => {
      const lead = /^\s*(?:<!--[\s\S]*?-->\s*)+/.exec(source.slice(end, Math.min(to, end + 2000)))?.[0] ?? '';
      blocks.push(this.segment(node, end, to, { lead, openStart: bare, openEnd }));
      end = to;
    };
    let run: QdmlNode[] = [];
    const flush = (openEnd: boolean) => {
      if (run.some(isVisible)) add(reader.bareParagraph(run), run[run.length - 1]!.end, true, openEnd);
      run = [];
    };
    for (const child of children) {
      // One paragraph a line, or a long text without elements would be a single huge one.
      const isBreak = child.kind === 'element' && child.name === 'br';
      if (reader.isBlock(child)) {
        flush(true);
        const nodes = reader.block(child);
        add(nodes.length === 1 ? nodes[0]! : N.section.create(null, nodes), child.end, false, false);
      } else {
        run.push(child);
        if (isBreak) flush(false);
      }
    }
    flush(true);
    if (!blocks.length) add(N.paragraph.create({ tag: 'div' }), contentStart, false, false);
    if (blocks[blocks.length - 1]!.node!.type !== N.paragraph)
      blocks.push(this.segment(N.paragraph.create({ spare: true }), end, end));
    this.base = source;
    this.baseRevision = this.revision = revision;
    this.rootIsBroken = !hasRoot;
    this.segments = [this.segment(null, 0, contentStart), ...blocks, this.segment(null, end, source.length)];
    this.startBase();
    return {
      doc: schema.node(
        'doc',
        null,
        blocks.map((block) => block.node!),
      ),
      rootAttributes,
    };
  }

  private segment(node: PMNode | null, from: number, to: number, more: Partial<Segment> = {}): Segment {
    return { id: 0, node, from, to, lead: '', openStart: false, openEnd: false, sent: false, ...more };
  }

  private startBase() {
    this.changed = false;
    this.gone.clear();
    this.lastOrder = '';
    this.sentIds.clear();
  }

  /** Follows the document to its next state. */
  update(doc: PMNode, revision: number): void {
    this.revision = revision;
    const old = this.segments;
    const last = old.length - 1;
    let start = 0;
    while (start < doc.childCount && start + 1 < last && old[start + 1]!.node === doc.child(start)) start++;
    let end = doc.childCount;
    let oldEnd = last;
    while (end > start && oldEnd > start + 1 && old[oldEnd - 1]!.node === doc.child(end - 1)) {
      end--;
      oldEnd--;
    }
    const before = old.slice(start + 1, oldEnd);
    if (!before.length && start === end) return;
    if (this.rootIsBroken) this.mendRoot();
    const same = new Map(before.map((segment) => [segment.node, segment]));
    const now: Segment[] = [];
    for (let i = start; i < end; i++) {
      const node = doc.child(i);
      let segment = same.get(node);
      if (segment) same.delete(node);
      else segment = this.restored(node);
      now.push(segment ?? this.segment(node, -1, -1));
    }
    // A block that was edited in place keeps its id, and what a comment in front of it says.
    const inPlace = before.length === now.length;
    now.forEach((segment, i) => {
      const previous = inPlace ? before[i]! : undefined;
      if (segment.from >= 0 || segment.id) return;
      segment.id = previous && previous.from < 0 ? previous.id : this.nextId++;
      if (previous) segment.lead = previous.lead;
    });
    const kept = new Set(now);
    for (const segment of before) if (segment.from >= 0 && !kept.has(segment)) this.keepGone(segment);
    this.segments = [...old.slice(0, start + 1), ...now, ...old.slice(oldEnd)];
    for (let i = Math.max(start, 1); i <= start + now.length + 1 && i < this.segments.length; i++) {
      const segment = this.segments[i]!;
      if (segment.openStart && segment.node && this.segments[i - 1]!.openEnd) this.rewrite(i);
    }
    this.changed = true;
  }

  private rewrite(index: number) {
    const { node, lead } = this.segments[index]!;
    this.segments[index] = this.segment(node, -1, -1, { id: this.nextId++, lead });
  }

  private mendRoot() {
    const first = this.segments[0]!;
    const head = this.base.slice(first.from, first.to);
    const text = /<qd-note\b[^<]*>$/i.test(head) ? head.replace(/\s*\/>$/, '>') : SNARFER_NOTE_HEAD;
    this.segments[0] = this.segment(null, -1, -1, { id: this.nextId++, text });
    this.segments[this.segments.length - 1] = this.segment(null, -1, -1, {
      id: this.nextId++,
      text: SNARFER_NOTE_TAIL,
    });
    this.rootIsBroken = false;
  }

  private keepGone(segment: Segment) {
    // The attachment of a placeholder may have arrived before it comes back.
    let pending = false;
    segment.node!.descendants((node) => {
      pending ||= node.type === N.media && !node.attrs.hash;
    });
    if (pending) return;
    const size = segment.node!.nodeSize;
    const list = this.gone.get(size);
    if (!list) this.gone.set(size, [segment]);
    else if (list.length < 50) list.push(segment);
  }

  private restored(node: PMNode): Segment | undefined {
    const list = this.gone.get(node.nodeSize);
    const index = list?.findIndex((segment) => segment.node!.eq(node)) ?? -1;
    return index < 0 ? undefined : { ...list!.splice(index, 1)[0]!, node };
  }

  private textOf(segment: Segment): string {
    if (segment.from >= 0) return this.base.slice(segment.from, segment.to);
    segment.text ??= segment.lead + (isSpare(segment.node!) ? '' : this.writer.block(segment.node!));
    return segment.text;
  }

  /** What changed since the last call, null when nothing did. */
  takeChanges(): BlockChanges | null {
    if (!this.changed) return null;
    this.changed = false;
    const order: NonNullable<BlockChanges['order']> = [];
    const blocks: BlockChanges['blocks'] = [];
    const ids = new Set<number>();
    for (const segment of this.segments) {
      if (segment.from >= 0) {
        const before = order[order.length - 1];
        if (typeof before === 'object' && before[1] === segment.from) before[1] = segment.to;
        else if (segment.to > segment.from) order.push([segment.from, segment.to]);
        continue;
      }
      if (!segment.sent) {
        segment.sent = true;
        blocks.push({ id: segment.id, position: order.length, text: this.textOf(segment) });
      }
      ids.add(segment.id);
      order.push(segment.id);
    }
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
    for (const segment of this.segments) {
      if (segment.from === to && segment.from >= 0) to = segment.to;
      else {
        text += this.base.slice(from, to);
        from = to = 0;
        if (segment.from >= 0) [from, to] = [segment.from, segment.to];
        else text += this.textOf(segment);
      }
    }
    return text + this.base.slice(from, to);
  }

  /** Makes the present text the base of all later changes. Take the changes up to here first. */
  rebase(): string {
    const text = this.read();
    let end = 0;
    this.segments = this.segments.map((segment) => {
      const from = end;
      end += segment.from >= 0 ? segment.to - segment.from : this.textOf(segment).length;
      return { ...segment, id: 0, from, to: end, text: undefined, sent: false };
    });
    this.base = text;
    this.baseRevision = this.revision;
    this.startBase();
    return text;
  }
}
