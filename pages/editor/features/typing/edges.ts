import { joinTextblockForward } from 'prosemirror-commands';
import type { Node as PMNode, ResolvedPos } from 'prosemirror-model';
import { type Command, Selection } from 'prosemirror-state';
import { after, isEmptyLine } from '../../core/blocks';
import { N } from '../../schema';
import { holdsObject } from '../code/commands';

/** The place between the caret's line and its neighbour, even if they are in different lists or quotes. */
function edgeBeside(
  { $from, empty }: Selection,
  side: -1 | 1,
): { $edge: ResolvedPos; beside: PMNode } | null {
  if (!empty || $from.parentOffset !== (side < 0 ? 0 : $from.parent.content.size)) return null;
  for (let depth = $from.depth; depth > 0 && !$from.node(depth).type.spec.isolating; depth--) {
    const $edge = $from.doc.resolve(side < 0 ? $from.before(depth) : $from.after(depth));
    let beside = side < 0 ? $edge.nodeBefore : $edge.nodeAfter;
    if (!beside) continue;
    while (!beside.isTextblock && !beside.isAtom && !entered.has(beside.type))
      beside = (side < 0 ? beside.lastChild : beside.firstChild)!;
    return { $edge, beside };
  }
  return null;
}

const entered = new Set([N.table, N.task_group]);

/**
 * Deletes beyond the edge of a line. A table, task, piece of code or card there must not be deleted by this key or the next
 * one. So the caret first moves into it, and a card is selected.
 */
export const deleteBeside =
  (side: -1 | 1): Command =>
  ({ selection, tr }, dispatch) => {
    const found = edgeBeside(selection, side);
    if (!found) return false;
    const { $edge, beside } = found;
    const line = selection.$from.parent;
    const next = Selection.near($edge, side);
    const isCard = beside.type === N.locked && beside.attrs.kind !== 'hidden';
    if (beside.type === N.rule) tr.deleteRange(next.from, next.to);
    else if (entered.has(beside.type) || isCard) tr.setSelection(next);
    // Code can't contain pictures, so joining the lines would delete them.
    else if (beside.type === N.code && holdsObject(line)) tr.setSelection(next);
    else if (line.type !== N.code || !beside.isTextblock || !holdsObject(beside)) return false;
    dispatch?.(tr.scrollIntoView());
    return true;
  };

const isEmptyItem = (node: PMNode): boolean =>
  node.type === N.item && node.childCount === 1 && isEmptyLine(node.firstChild!);

/** The blank line that the key deletes: the caret's own, or the one above it. */
function blankBeside({ $from, empty }: Selection, side: -1 | 1): { from: number; to: number } | null {
  if (!empty || !$from.depth || $from.parentOffset || $from.parent.type === N.task) return null;
  if (side > 0) {
    if (!isEmptyLine($from.parent)) return null;
    let { depth } = $from;
    while (depth > 1 && $from.node(depth - 1).childCount === 1 && !$from.node(depth - 1).type.spec.isolating)
      depth--;
    const [from, to] = [$from.before(depth), $from.after(depth)];
    const next = $from.doc.resolve(to).nodeAfter;
    // An item must begin with a line.
    const isNeeded =
      $from.node(depth - 1).type === N.item && !$from.index(depth - 1) && next?.type === N.list;
    return next && !next.isAtom && !isNeeded ? { from, to } : null;
  }
  // Backspace first removes the indent of the line.
  if (!$from.parent.content.size || $from.parent.attrs.indent) return null;
  const isFirstOfItem = $from.depth > 1 && $from.node(-1).type === N.item && !$from.index(-1);
  const to = $from.before(isFirstOfItem ? $from.depth - 1 : $from.depth);
  const above = $from.doc.resolve(to).nodeBefore;
  const isBlank = above && (isFirstOfItem ? isEmptyItem : isEmptyLine)(above);
  return isBlank ? { from: to - above.nodeSize, to } : null;
}

/**
 * Deletes a blank line as a whole. If the next line were joined to it, that would lose its formatting, its tick or its place
 * in a list.
 */
export const deleteBlank =
  (side: -1 | 1): Command =>
  ({ selection, tr }, dispatch) => {
    const blank = blankBeside(selection, side);
    if (!blank) return false;
    tr.delete(blank.from, blank.to);
    if (side > 0) tr.setSelection(Selection.near(tr.doc.resolve(blank.from)));
    dispatch?.(tr.scrollIntoView());
    return true;
  };

/** Joins the two halves of a quote when the blank line between them is deleted. */
export const joinQuotes =
  (side: -1 | 1): Command =>
  ({ doc, selection: { $from, empty }, tr }, dispatch) => {
    if (!empty || !$from.depth || !isEmptyLine($from.parent)) return false;
    const [start, end] = [$from.before(), $from.after()];
    const above = doc.resolve(start).nodeBefore;
    if (above?.attrs.tag !== 'blockquote' || !doc.resolve(end).nodeAfter?.sameMarkup(above)) return false;
    tr.delete(start - 1, end + 1);
    dispatch?.(tr.setSelection(Selection.near(tr.doc.resolve(start - 1), side)).scrollIntoView());
    return true;
  };

/** If a line is joined to the one above, its check box is deleted. */
export const joinBoxedLine: Command = (state, dispatch) => {
  const { $from, empty } = state.selection;
  if (!empty || $from.parent.type !== N.paragraph || $from.parentOffset < $from.parent.content.size)
    return false;
  const start = $from.after() + 1;
  const next = state.doc.resolve(start - 1).nodeAfter;
  if (next?.type !== N.paragraph || next.firstChild?.type !== N.todo) return false;
  const joined = after(state, state.tr.delete(start, start + 1), joinTextblockForward);
  if (joined) dispatch?.(joined.scrollIntoView());
  return joined !== null;
};
