import type { ResolvedPos } from 'prosemirror-model';
import { Selection, TextSelection } from 'prosemirror-state';
import { CellSelection, nextCell } from 'prosemirror-tables';
import type { EditorView } from 'prosemirror-view';
import { edgeBeyond } from '../../core/blocks';
import { isRightToLeft } from '../../core/dom';
import { N } from '../../schema';

const arrows = { ArrowUp: 'up', ArrowDown: 'down', ArrowLeft: 'left', ArrowRight: 'right' } as const;

/** The place beside the outermost table that contains the first position, but not the other. */
function besideTable($pos: ResolvedPos, $other: ResolvedPos, side: -1 | 1): ResolvedPos | null {
  for (let depth = $pos.sharedDepth($other.pos) + 1; depth <= $pos.depth; depth++)
    if ($pos.node(depth).type === N.table)
      return $pos.doc.resolve(side < 0 ? $pos.before(depth) : $pos.after(depth));
  return null;
}

/**
 * When a selection is extended by Shift and an arrow key, browsers stop at a table. Here it goes on: a selection that began
 * outside includes the whole table, and one that began inside leaves it.
 */
export function selectPastTable(view: EditorView, event: KeyboardEvent): boolean {
  const arrow = arrows[event.key as keyof typeof arrows];
  if (!arrow || !event.shiftKey || event.ctrlKey || event.altKey || event.metaKey) return false;
  const { doc, selection, tr } = view.state;
  const { $head } = selection;
  let { $anchor } = selection;
  const isVertical = arrow === 'up' || arrow === 'down';
  const isBack = arrow === 'up' || (!isVertical && (arrow === 'left') !== isRightToLeft(view, $head.pos));
  const side = isBack ? -1 : 1;
  let $edge: ResolvedPos | null;
  let isPast = true;
  if (selection instanceof CellSelection) {
    const { $anchorCell, $headCell } = selection;
    if (nextCell($headCell, isVertical ? 'vert' : 'horiz', side)) return false;
    if (!isVertical) return true;
    // Include all of the first cell.
    const cellEdge = $anchorCell.pos + (isBack ? $anchorCell.nodeAfter!.nodeSize : 0);
    $anchor = Selection.near(doc.resolve(cellEdge), isBack ? -1 : 1).$head;
    $edge = doc.resolve(isBack ? $anchorCell.before(-1) : $anchorCell.after(-1));
  } else {
    if (!(selection instanceof TextSelection) || !view.endOfTextblock(arrow)) return false;
    $edge = besideTable($head, $anchor, side);
    if (!$edge) {
      $edge = edgeBeyond($head, side);
      // Leave the table that contains the whole selection.
      isPast = isVertical && !!$edge && besideTable($head, $edge, side) !== null;
    }
  }
  let head: Selection | null = null;
  while ($edge) {
    const next = Selection.findFrom($edge, side, true);
    // There may be no text beyond the table.
    head = next ?? Selection.findFrom($edge, -side, true);
    $edge = next && besideTable(next.$head, $anchor, side);
    isPast ||= $edge !== null;
  }
  if (!head || !isPast) return false;
  view.dispatch(tr.setSelection(TextSelection.create(doc, $anchor.pos, head.head)).scrollIntoView());
  return true;
}
