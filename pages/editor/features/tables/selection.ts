import { type ResolvedPos, Slice } from 'prosemirror-model';
import { Selection, TextSelection, type Transaction } from 'prosemirror-state';
import { CellSelection } from 'prosemirror-tables';
import type { Mappable } from 'prosemirror-transform';

/** Depth of the outermost cell around a position that lies deeper than `depth`, 0 for none. */
function cellBelow($pos: ResolvedPos, depth: number): number {
  for (let inner = depth + 1; inner <= $pos.depth; inner++)
    if ($pos.node(inner).type.spec.tableRole?.includes('cell')) return inner;
  return 0;
}

/**
 * The cells between two letters. The selection that the browser shows stays as it is: a finger may still be moving its
 * handles.
 */
export class CellsOfText extends CellSelection {
  constructor($anchor: ResolvedPos, $head: ResolvedPos, depth: number) {
    const cellOf = ($pos: ResolvedPos) => $pos.doc.resolve($pos.before(cellBelow($pos, depth)));
    super(cellOf($anchor), cellOf($head));
    Object.assign(this, { $anchor, $head });
  }
  override get $from(): ResolvedPos {
    return this.$anchor.min(this.$head);
  }
  override get $to(): ResolvedPos {
    return this.$anchor.max(this.$head);
  }
  override map(doc: ResolvedPos['doc'], mapping: Mappable): Selection {
    const [$anchor, $head] = [this.anchor, this.head].map((pos) => doc.resolve(mapping.map(pos)));
    const isInText = $anchor!.parent.inlineContent && $head!.parent.inlineContent;
    return (isInText && selectionBetween($anchor!, $head!)) || super.map(doc, mapping);
  }
  override replace(tr: Transaction, content = Slice.empty): void {
    const { length } = tr.steps;
    super.replace(tr);
    putAt(tr, tr.mapping.slice(length).map(this.$from.start(), -1), content);
  }
  override eq(other: Selection): boolean {
    return super.eq(other) && other.anchor === this.anchor && other.head === this.head;
  }
}

/** Words in a table and words beside it. What takes their place leaves the table's cells where they are. */
class TextOverTable extends TextSelection {
  override replace(tr: Transaction, content = Slice.empty): void {
    const { from } = this;
    for (const [start, end] of partsOf(this).reverse()) tr.delete(start, end);
    putAt(tr, from, content);
  }
  override replaceWith(tr: Transaction, node: Parameters<Selection['replaceWith']>[1]): void {
    this.replace(tr);
    tr.selection.replaceWith(tr, node);
  }
}

function putAt(tr: Transaction, pos: number, content: Slice): void {
  const caret = Selection.near(tr.doc.resolve(pos));
  tr.setSelection(caret);
  if (content.size) caret.replace(tr, content);
}

/** The selected words of each cell, and what is selected between or beside the tables. */
function partsOf({ $from, $to }: Selection): [from: number, to: number][] {
  const shared = $from.sharedDepth($to.pos);
  const inCells = ($pos: ResolvedPos): [number, number][] => {
    const table = cellBelow($pos, shared) - 2;
    const parts: [number, number][] = [];
    if (table < 0) return parts;
    $pos.node(table).forEach((row, rowStart) => {
      row.forEach((cell, start) => {
        const first = $pos.start(table) + rowStart + 1 + start + 1;
        const from = Math.max(first, $from.pos);
        const to = Math.min(first + cell.content.size, $to.pos);
        if (from < to && cell.content.size > 2) parts.push([from, to]);
      });
    });
    return parts;
  };
  const [first, last] = [$from, $to].map(($pos) => cellBelow($pos, shared) - 2);
  const from = first! < 0 ? $from.pos : $from.after(first!);
  const to = last! < 0 ? $to.pos : $to.before(last!);
  return [...inCells($from), ...(from < to ? [[from, to] as [number, number]] : []), ...inCells($to)];
}

/**
 * A selection that crosses the edge of a cell, null for any other: text across cells would be joined when it is deleted,
 * and the cells behind it would come to stand under other headings.
 */
export function selectionBetween($anchor: ResolvedPos, $head: ResolvedPos): Selection | null {
  const depth = $anchor.sharedDepth($head.pos);
  const ends = [cellBelow($anchor, depth), cellBelow($head, depth)];
  const isInOneTable = /^table(_row)?$/.test($anchor.node(depth).type.name);
  if (isInOneTable) return new CellsOfText($anchor, $head, depth);
  return ends.some(Boolean) ? new TextOverTable($anchor, $head) : null;
}

/** Null when it is the right one already. */
export function withWholeCells(selection: Selection): Selection | null {
  const { empty, $anchor, $head } = selection;
  return Object.getPrototypeOf(selection) === TextSelection.prototype && !empty
    ? selectionBetween($anchor, $head)
    : null;
}

export const reachesOverCells = (selection: Selection): boolean =>
  selection instanceof CellSelection || selection instanceof TextOverTable;
