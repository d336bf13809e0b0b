import { liftListItem } from 'prosemirror-schema-list';
import { type Command, TextSelection } from 'prosemirror-state';
import { addRowAfter, cellAround, goToNextCell, isInTable } from 'prosemirror-tables';
import { after, setParagraphs } from '../../core/blocks';
import { N } from '../../schema';
import { tabInCode, toggleCode } from '../code/commands';
import { indent, listDepth, outdent } from '../lists/commands';
import { onWholeTable } from '../tables/commands';

/** The caret goes behind the cell's words. Were they selected, the next letter would replace them, also those of somebody else. */
const toCell =
  (direction: 1 | -1): Command =>
  (state, dispatch) =>
    goToNextCell(direction)(state, (tr) => {
      const { $to } = tr.selection;
      dispatch?.(tr.setSelection(TextSelection.between($to, $to)));
    });

/**
 * Behind the last cell, a new row is added. Tab never moves the focus out of the text, where the next letters would press
 * buttons.
 */
const nextCell: Command = (state, dispatch) =>
  toCell(1)(state, dispatch) ||
  onWholeTable(addRowAfter)(state, (grown) => {
    const tr = after(state, grown, toCell(1));
    if (tr) dispatch?.(tr);
  });

export const tab =
  (backwards: boolean): Command =>
  (state, dispatch) => {
    if (tabInCode(backwards)(state, dispatch)) return true;
    const { $from } = state.selection;
    // Tab indents a list within the cell, but not one around the table.
    if (isInTable(state) && listDepth($from) <= (cellAround($from)?.depth ?? $from.depth))
      return (backwards ? toCell(-1) : nextCell)(state, dispatch) || true;
    return (backwards ? outdent : indent)(state, dispatch) || true;
  };

/**
 * Backspace at the start of a line removes its check box, heading, indent or list, one at a time, or turns code into text.
 */
export const undoLooksBackward: Command = (state, dispatch) => {
  const { $from, empty } = state.selection;
  if (!empty || $from.parentOffset) return false;
  if ($from.parent.type === N.code) return toggleCode(state, dispatch);
  if ($from.parent.type !== N.paragraph) return false;
  if ($from.nodeAfter?.type === N.todo) {
    dispatch?.(state.tr.delete($from.pos, $from.pos + 1).scrollIntoView());
    return true;
  }
  const { tag, indent: by } = $from.parent.attrs;
  if (/^h\d$/.test(tag)) return setParagraphs(() => ({ tag: 'div', style: '' }))(state, dispatch);
  if (by) return outdent(state, dispatch);
  const startsItem = $from.depth > 1 && $from.node(-1).type === N.item && $from.index(-1) === 0;
  return startsItem && liftListItem(N.item)(state, dispatch);
};
