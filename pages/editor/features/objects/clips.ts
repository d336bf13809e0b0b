/*
 * Unwraps or removes the innermost clip around the start of the selection. Both commands climb
 * from the innermost parent towards the document and return false if they find no clip, so that
 * other commands can have their turn.
 */
import type { Node as PMNode } from 'prosemirror-model';
import { type Command, TextSelection } from 'prosemirror-state';
import { M, N } from '../../schema';

export const simplifyClip: Command = (state, dispatch) => {
  const { $from } = state.selection;
  for (let depth = $from.depth; depth > 0; depth--) {
    const node = $from.node(depth);
    if (!isClip(node)) continue;
    const { tr } = state;
    const start = $from.before(depth);
    const end = $from.after(depth);
    for (const type of [M.family, M.size, M.color, M.highlight, M.span]) tr.removeMark(start, end, type);
    // Only attributes change here, not sizes, so positions stay valid during the walk. The clip
    // itself is skipped, because it is about to go.
    tr.doc.nodesBetween(start, end, (child, pos) => {
      if (pos > start && !child.isLeaf && child.type !== N.locked && child.attrs.style)
        tr.setNodeMarkup(pos, null, { ...child.attrs, style: '' });
    });
    // These positions from the old state still fit, since removing marks and styles moves nothing.
    const { anchor, head } = state.selection;
    tr.replaceWith(start, end, tr.doc.nodeAt(start)!.content);
    // The clip's start tag is gone, so everything within it has moved by one.
    tr.setSelection(TextSelection.between(tr.doc.resolve(anchor - 1), tr.doc.resolve(head - 1)));
    dispatch?.(tr);
    return true;
  }
  return false;
};

export const removeClip: Command = ({ selection: { $from }, tr }, dispatch) => {
  for (let depth = $from.depth; depth > 0; depth--) {
    if (!isClip($from.node(depth))) continue;
    dispatch?.(tr.delete($from.before(depth), $from.after(depth)).scrollIntoView());
    return true;
  }
  return false;
};

export const isClip = (node: PMNode): boolean =>
  node.type === N.section && node.attrs.style.includes('--qd-clipped-content');
