import { liftListItem } from 'prosemirror-schema-list';
import type { Command } from 'prosemirror-state';
import { goToNextCell, isInTable } from 'prosemirror-tables';
import { setParagraphs } from '../../core/blocks';
import { N } from '../../core/schema';
import { indent, listDepth, outdent } from '../lists/commands';

export const tab =
  (backwards: boolean): Command =>
  (state, dispatch) => {
    const { $from } = state.selection;
    if ($from.parent.type === N.code) {
      if (!backwards) dispatch?.(state.tr.insertText('\t'));
      return true;
    }
    if (isInTable(state) && !listDepth($from)) return goToNextCell(backwards ? -1 : 1)(state, dispatch);
    return (backwards ? outdent : indent)(state, dispatch) || true;
  };

/** Backspace at the start of a line gives back, one by one, heading, indent and list. */
export const undoLooksBackward: Command = (state, dispatch) => {
  const { $from, empty } = state.selection;
  if (!empty || $from.parentOffset || $from.parent.type !== N.paragraph) return false;
  const { tag, indent: by } = $from.parent.attrs;
  if (/^h\d$/.test(tag)) return setParagraphs(() => ({ tag: 'div', style: '' }))(state, dispatch);
  if (by) return outdent(state, dispatch);
  const startsItem = $from.depth > 1 && $from.node(-1).type === N.item && $from.index(-1) === 0;
  return startsItem && liftListItem(N.item)(state, dispatch);
};
