import { type Node as PMNode, type ResolvedPos, Slice } from 'prosemirror-model';
import { NodeSelection, Selection, TextSelection, type Transaction } from 'prosemirror-state';
import { CellSelection } from 'prosemirror-tables';
import type { Mappable } from 'prosemirror-transform';

const isCell = ({ type }: PMNode): boolean => type.spec.tableRole?.includes('cell') === true;

/** Depth of the outermost cell around a position that lies deeper than `depth`, 0 for none. */
function cellBelow($pos: ResolvedPos, depth: number): number {
  for (let inner = depth + 1; inner <= $pos.depth; inner++) if (isCell($pos.node(inner))) return inner;
  return 0;
}

/** Selected cells. If the rows differ in length, the library would select a whole row in place of each missing cell. */
class WholeCells extends CellSelection {
  constructor($anchorCell: ResolvedPos, $headCell: ResolvedPos) {
    super($anchorCell, $headCell);
    const ranges = this.ranges.filter(({ $from }) => isCell($from.parent));
    Object.assign(this, { ranges });
  }
  override replace(tr: Transaction, content = Slice.empty): void {
    const cells = this.ranges.toSorted((a, b) => b.$from.pos - a.$from.pos);
    for (const { $from, $to } of cells) if ($to.pos - $from.pos > 2) tr.delete($from.pos, $to.pos);
    putAt(tr, cells.at(-1)!.$from.pos, content);
  }
}

/**
 * Selected cells that began as a text selection. The browser goes on showing the selected text, since a finger may still be
 * moving its handles.
 */
export class CellsOfText extends WholeCells {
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
  override map(doc: PMNode, mapping: Mappable): Selection {
    const [$anchor, $head] = [this.anchor, this.head].map((pos) => doc.resolve(mapping.map(pos)));
    const isInText = $anchor!.parent.inlineContent && $head!.parent.inlineContent;
    return (isInText && selectionBetween($anchor!, $head!)) || super.map(doc, mapping);
  }
  override eq(other: Selection): boolean {
    return super.eq(other) && other.anchor === this.anchor && other.head === this.head;
  }
}

/** Selected text that is partly in a table. If it is deleted or replaced, the table keeps its cells. */
class TextOverTable extends TextSelection {
  override replace(tr: Transaction, content = Slice.empty): void {
    const { from } = this;
    for (const [start, end] of partsOf(this.$from, this.$to).reverse()) tr.delete(start, end);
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

type Part = [from: number, to: number];

/** The selected parts: one for each cell, and one for the text between or beside the tables. */
function partsOf($from: ResolvedPos, $to: ResolvedPos): Part[] {
  const { doc } = $from;
  const shared = $from.sharedDepth($to.pos);
  const inCells = ($pos: ResolvedPos, table: number): Part[] => {
    const parts: Part[] = [];
    if (table < 0) return parts;
    $pos.node(table).forEach((row, rowStart) => {
      row.forEach((cell, start) => {
        const first = $pos.start(table) + rowStart + 1 + start + 1;
        const from = Math.max(first, $from.pos);
        const to = Math.min(first + cell.content.size, $to.pos);
        // The cell may contain another table.
        if (from < to && cell.content.size > 2) parts.push(...partsOf(doc.resolve(from), doc.resolve(to)));
      });
    });
    return parts;
  };
  const first = cellBelow($from, shared) - 2;
  const last = cellBelow($to, shared) - 2;
  const from = first < 0 ? $from.pos : $from.after(first);
  const to = last < 0 ? $to.pos : $to.before(last);
  const between: Part[] = from < to ? [[from, to]] : [];
  return [...inCells($from, first), ...between, ...inCells($to, last)];
}

/**
 * The right kind of selection if it crosses the edge of a cell, or null. An ordinary text selection would join cells when it
 * is deleted, and move the cells behind them to other columns.
 */
export function selectionBetween($anchor: ResolvedPos, $head: ResolvedPos): Selection | null {
  const depth = $anchor.sharedDepth($head.pos);
  const ends = [cellBelow($anchor, depth), cellBelow($head, depth)];
  const isInOneTable = /^table(_row)?$/.test($anchor.node(depth).type.name);
  if (isInOneTable) return new CellsOfText($anchor, $head, depth);
  return ends.some(Boolean) ? new TextOverTable($anchor, $head) : null;
}

/** Returns null if the selection is fine already. */
export function withWholeCells(selection: Selection): Selection | null {
  // If cells span several rows, some rows may have no cells. The library fails if such a row is selected.
  if (
    selection instanceof NodeSelection &&
    selection.node.type.spec.tableRole === 'row' &&
    !selection.node.childCount
  )
    return Selection.near(selection.$to);
  const kind = Object.getPrototypeOf(selection);
  if (selection instanceof CellSelection && kind === CellSelection.prototype)
    return new WholeCells(selection.$anchorCell, selection.$headCell);
  const isText = kind === TextSelection.prototype && !selection.empty;
  return isText ? selectionBetween(selection.$anchor, selection.$head) : null;
}

export const reachesOverCells = (selection: Selection): boolean =>
  selection instanceof CellSelection || selection instanceof TextOverTable;
