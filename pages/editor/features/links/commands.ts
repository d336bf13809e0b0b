/*
 * Finds, makes and removes links in the text. `linkAt` finds the full extent of a link, which may
 * consist of several nodes with different formatting. The commands use it to treat a link as a
 * whole, even if only the caret is in it.
 */
import type { ResolvedPos } from 'prosemirror-model';
import { type Command, TextSelection } from 'prosemirror-state';
import { insertBlocks } from '../../core/blocks';
import { M, N, schema } from '../../schema';

/** The whole link around a position. In its text, a picture counts as a line break, since neither can be typed. */
export function linkAt($pos: ResolvedPos): { from: number; to: number; href: string; text: string } | null {
  const { parent } = $pos;
  if (!parent.isTextblock) return null;
  const after = parent.childAfter($pos.parentOffset);
  const before = parent.childBefore($pos.parentOffset);
  // Between two links, the one after the position counts.
  const at = after.node && M.link.isInSet(after.node.marks) ? after : before;
  const link = at.node && M.link.isInSet(at.node.marks);
  if (!link) return null;
  let first = at.index;
  let last = at.index;
  let from = $pos.start() + at.offset;
  let to = from + at.node!.nodeSize;
  // Neighbours belong to the link if they have an equal mark, so a link to another address ends
  // it. If "li" at 5 to 7 is followed by a bold "nk", the range grows to 9.
  while (first > 0 && link.isInSet(parent.child(first - 1).marks)) from -= parent.child(--first).nodeSize;
  while (last + 1 < parent.childCount && link.isInSet(parent.child(last + 1).marks))
    to += parent.child(++last).nodeSize;
  return {
    from,
    to,
    href: link.attrs.href,
    text: parent.textBetween(from - $pos.start(), to - $pos.start(), '\n', '\n'),
  };
}

/** Makes a link of the selected text, or replaces it by the title, which gets the same formatting. */
export const createLink =
  (href: string, title?: string | null): Command =>
  (state, dispatch) => {
    const { $from, $to, empty } = state.selection;
    const around = linkAt($from);
    const inLink = around && around.to >= $to.pos;
    let { from, to } = inLink ? around : { from: $from.pos, to: $to.pos };
    // A caret outside a link has no text to mark, so the address itself is inserted. An empty
    // `text` keeps what is there.
    const text = title || (empty && !inLink ? href : '');
    const { tr } = state;
    if (text && text !== state.doc.textBetween(from, to, '\n')) {
      const marks = M.link.removeFromSet(
        empty && !inLink ? (state.storedMarks ?? $from.marks()) : $from.marks(),
      );
      tr.replaceWith(from, to, schema.text(text, marks));
      // Mapped to the left, the start stays before the new text.
      from = tr.mapping.map(from, -1);
      to = from + text.length;
    }
    tr.addMark(from, to, M.link.create({ href }));
    // Without removing the stored mark, text typed next could become part of the link.
    tr.setSelection(TextSelection.near(tr.doc.resolve(to), -1)).removeStoredMark(M.link);
    dispatch?.(tr.scrollIntoView());
    return true;
  };

/** Inserts a link card in a line of its own. */
export const insertCard = (href: string): Command =>
  insertBlocks([N.paragraph.create(null, N.richlink.create({ href }))]);

export const unlink: Command = (state, dispatch) => {
  const { $from, from, to } = state.selection;
  const link = linkAt($from);
  // Removes links from the selection and from the rest of the link in which it starts.
  dispatch?.(state.tr.removeMark(Math.min(from, link?.from ?? from), Math.max(to, link?.to ?? to), M.link));
  return true;
};
