import type { Node as PMNode, ResolvedPos } from 'prosemirror-model';
import { type EditorState, Selection, TextSelection } from 'prosemirror-state';
import type { Mapping } from 'prosemirror-transform';
import { MovingSelection } from './MovingSelection';
import { differenceOf } from './undoSteps';

/** Where a place in the old line is in the new one: behind a change, it moves along with what follows it. */
function offsetIn(old: PMNode, now: PMNode, offset: number): number {
  const found = differenceOf(old, now);
  return !found || offset <= found.start ? offset : Math.max(found.start, offset + found.b - found.a);
}

/** How much of the old line is in the new one, and one more where it is the same. */
function sharedSize(old: PMNode, now: PMNode): number {
  const { size } = old.content;
  const found = differenceOf(old, now);
  return found ? Math.min(size, now.content.size, found.start + size - found.a) : size + 1;
}

/**
 * Of the lines that have changed, the one that has most of this one, and more than half. Of equal ones it is the nearest to
 * its old place among them, which is all that a blank line is known by.
 */
function lineNow($head: ResolvedPos, doc: PMNode, mapping: Mapping): number | undefined {
  const line = $head.parent;
  const at = $head.before();
  let most = line.content.size / 2;
  let nearest = line.content.size ? 0 : Number.POSITIVE_INFINITY;
  let found: number | undefined;
  for (const [i, map] of mapping.maps.entries()) {
    const later = mapping.slice(i + 1);
    map.forEach((from, to, first, last) => {
      // The last change was made first, so what is above this one is where it was.
      const isOwn = from <= at && at < to;
      if (!isOwn && !line.content.size) return;
      let above = isOwn ? 0 : Number.POSITIVE_INFINITY;
      if (isOwn)
        $head.doc.nodesBetween(from, at, ({ isTextblock }) => {
          if (isTextblock) above++;
          return !isTextblock;
        });
      const start = later.map(first, 1);
      doc.nodesBetween(start, Math.max(start, later.map(last, -1)), (node, pos) => {
        if (!node.isTextblock) return true;
        const shared = sharedSize(line, node);
        const away = Math.abs(above--);
        if (shared > most || (shared === most && away < nearest))
          [most, nearest, found] = [shared, away, pos];
        return false;
      });
    });
  }
  return found;
}

/** Where the caret is once its line has changed, or stands elsewhere. */
function caretIn({ $head }: Selection, doc: PMNode, mapping: Mapping): Selection {
  const line = $head.parent;
  if (!line.isTextblock) return Selection.near(doc.resolve(mapping.map($head.pos)));
  const { pos, deletedAfter } = mapping.mapResult($head.before());
  const at = deletedAfter ? lineNow($head, doc, mapping) : pos;
  const now = at === undefined ? null : doc.nodeAt(at);
  if (!now?.isTextblock) return Selection.near(doc.resolve(pos));
  return TextSelection.create(doc, at! + 1 + offsetIn(line, now, $head.parentOffset));
}

/**
 * Where people go on when somebody else's newer text comes: in their own line. What was selected stays so unless it has
 * changed, for the next letter takes its place.
 */
export function withSelectionOf(
  { selection }: EditorState,
  { state, mapping }: { state: EditorState; mapping: Mapping | undefined },
): EditorState {
  const { doc, tr } = state;
  if (!mapping) {
    const head = Math.min(selection.head, doc.content.size);
    return state.apply(tr.setSelection(Selection.near(doc.resolve(head))));
  }
  const moving = new MovingSelection(selection);
  moving.map(mapping);
  const selected = !selection.empty && moving.isWhole ? moving.in(doc) : undefined;
  return state.apply(tr.setSelection(selected ?? caretIn(selection, doc, mapping)));
}
