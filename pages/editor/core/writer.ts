import type { Mark, Node as PMNode } from 'prosemirror-model';
import { elementOf } from '../features/format/write';
import { isCaptioned, writeCaption, writeCaptioned } from '../features/tables/write';
import { lineTags, writeText } from '../features/text/write';
import { blockWriters, objectWriters, tagWriters } from '../markupFeatures';
import { N } from '../schema';

/** Finds the hash and type of an attachment. Undefined for placeholders of files that are still loading. */
type FindMedia = (node: PMNode) => { hash: string; type: string } | undefined;

/** What stands before and behind the children of a block. */
export type TagWriter = (writer: Writer, node: PMNode) => [open: string, close: string];
export type NodeWriter = (writer: Writer, node: PMNode) => string;

/**
 * Writes the editor's nodes as QDML. With `isHtml` it gives text for other programs instead, which still reads back as
 * the same note.
 */
export class Writer {
  readonly findMedia: FindMedia;
  readonly isHtml: boolean;

  constructor(findMedia: FindMedia, isHtml = false) {
    this.findMedia = findMedia;
    this.isHtml = isHtml;
  }

  blocks(parent: PMNode): string {
    let out = '';
    for (let i = 0; i < parent.childCount; i++) out += this.child(parent, i);
    return out;
  }

  /** One of the blocks in another one. */
  child(parent: PMNode, index: number): string {
    const node = parent.child(index);
    if (index === 0 && isCaptioned(parent)) return writeCaption(this, node);
    return this.block(node, mayBeBare(parent, index));
  }

  /** Whether the text of a block is its tags around the texts of its children, so that each can be written alone. */
  isWrapper(node: PMNode): boolean {
    if (node.type === N.table) return new Set(node.content.content.map((row) => row.attrs.group)).size === 1;
    return !isCaptioned(node) && Object.hasOwn(tagWriters, node.type.name);
  }

  /** What stands before and behind the children of a block. */
  tags(node: PMNode): [open: string, close: string] {
    const write = tagWriters[node.type.name];
    if (!write) throw new Error(`No tags for ${node.type.name}`);
    return write(this, node);
  }

  /** `bare`: text may stand without an element, if it did so before. */
  block(node: PMNode, bare = false): string {
    if (node.type === N.paragraph) {
      const content = this.inline(node) || '<br/>';
      return bare && isBare(node) ? content : lineTags(node).join(content);
    }
    const write = blockWriters[node.type.name];
    if (write) return write(this, node);
    if (isCaptioned(node)) return writeCaptioned(this, node);
    return this.tags(node).join(this.blocks(node));
  }

  /** Neighbouring texts share the elements of their common marks. */
  inline(parent: PMNode): string {
    let out = '';
    let open: readonly Mark[] = [];
    const turnTo = (marks: readonly Mark[]) => {
      let same = 0;
      while (same < open.length && same < marks.length && open[same]!.eq(marks[same]!)) same++;
      for (let i = open.length; i > same; i--) out += `</${elementOf(open[i - 1]!)[0]}>`;
      for (const mark of marks.slice(same)) out += `<${elementOf(mark).join('')}>`;
      open = marks;
    };
    parent.forEach((node, _, index) => {
      const markup = node.isText ? writeText(parent, index) : this.object(parent, node, index);
      if (!markup) return;
      turnTo(node.marks);
      out += markup;
    });
    turnTo([]);
    return out;
  }

  private object(parent: PMNode, node: PMNode, index: number): string {
    // A line break at the end of a line only keeps the line open, so a visible one needs a second.
    if (node.type === N.hard_break) return index === parent.childCount - 1 ? '<br/><br/>' : '<br/>';
    return objectWriters[node.type.name]!(this, node);
  }
}

/**
 * Whether a line may be written without an element: two such lines side by side would run together, and an empty one behind
 * a check box would vanish.
 */
export function mayBeBare(parent: PMNode, index: number): boolean {
  const vanishes =
    index === 0 && parent.childCount > 1 && parent.attrs.checked != null && !parent.firstChild!.content.size;
  return !vanishes && (index === 0 || !isBare(parent.child(index - 1)));
}

/** A line with nothing but comments needs an element. */
export const isBare = (node: PMNode): boolean =>
  node.type === N.paragraph &&
  !node.attrs.tag &&
  !node.attrs.align &&
  !node.attrs.indent &&
  !node.attrs.style &&
  !node.firstChild?.attrs.source?.startsWith('<!--');
