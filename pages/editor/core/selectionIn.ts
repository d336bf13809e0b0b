import type { Node as PMNode, ResolvedPos } from 'prosemirror-model';
import { type EditorState, Selection, TextSelection } from 'prosemirror-state';
import type { Mapping } from 'prosemirror-transform';
import { MovingSelection } from './MovingSelection';
import { differenceOf, differencesOf } from './stepsAfterNews';

const textOf = (line: PMNode, from: number, to = line.content.size): string =>
  line.textBetween(from, to, '', '\ufffc').replaceAll('\u00a0', ' ');
/** Where an offset in the old line is in a new one that is a part of it, or -1 if it isn't in there. */
function offsetInPart(old: PMNode, part: PMNode, offset: number): number {
  const { size } = part.content;
  const from = Math.max(0, offset - size);
  const start = textOf(old, from, Math.min(old.content.size, offset + size)).indexOf(textOf(part, 0));
  return start < 0 ? -1 : offset - from - start;
}
const WORD_START = /^[\p{L}\p{N}\p{M}]+/u;
const WORD_END = /[\p{L}\p{N}\p{M}]$/u;
/** Converts an offset in the old line to the new one. Behind a change, it moves along with the text that follows. */
function offsetIn(old: PMNode, now: PMNode, offset: number): number {
  const inPart = offsetInPart(old, now, offset);
  if (inPart >= 0) return inPart;
  const differences = differencesOf(old, now);
  const placeOf = (at: number): number => {
    const found = differences.findLast(({ start }) => start < at);
    let place = found ? Math.max(found.startNow, at + found.b - found.a) : at;
    // Whose word was replaced goes on behind the new one, and not between its letters.
    const rest = found && at < found.a ? textOf(now, place, found.b) : '';
    if (rest && rest !== textOf(old, at, found!.a)) place += /^\S*/.exec(rest)![0].length;
    // Whoever stands behind a word goes on behind it, though others have just finished it.
    const isAtEnd = WORD_END.test(textOf(old, 0, at)) && !WORD_START.test(textOf(old, at));
    const end = isAtEnd && WORD_END.test(textOf(now, 0, place)) && WORD_START.exec(textOf(now, place));
    return place + (end ? end[0].length : 0);
  };
  // When others have begun with the same word, the one at the end is still one’s own.
  const lastWord = (line: PMNode) => textOf(line, 0).trim().split(/\s/).at(-1);
  if (offset === old.content.size && lastWord(old) === lastWord(now)) return now.content.size;
  // Whoever stands behind a blank goes on there, whatever others write behind it.
  const blank = /\s$/.test(textOf(old, 0, offset)) ? placeOf(offset - 1) : now.content.size;
  return /^\s/.test(textOf(now, blank)) ? blank + 1 : placeOf(offset);
}

/** How much of the old line is still in the new one. Equal lines get one more. */
function sharedSize(old: PMNode, now: PMNode): number {
  const differences = differencesOf(old, now);
  const gone = differences.reduce((sum, { start, a }) => sum + a - start, 0);
  return old.content.size - gone + (differences.length ? 0 : 1);
}

/** Whether what stood at the caret is still in the new line. An equal last letter or full stop says nothing, only a whole word does. */
function hasCaret({ parent, parentOffset }: ResolvedPos, now: PMNode): boolean {
  const found = differenceOf(parent, now);
  const word = /\S*\s*$/.exec(textOf(parent, 0, parentOffset))![0];
  return (
    !found ||
    parentOffset <= found.start ||
    (parentOffset - word.length >= found.a && found.a < parent.content.size)
  );
}

/**
 * Finds the changed line that contains more than half of the old one, and the most of it. Among equal ones, it is the
 * nearest to the old place. Blank lines can only be found by that. Of a line that was parted, it is the part with the caret.
 */
function lineNow($head: ResolvedPos, doc: PMNode, mapping: Mapping): number | undefined {
  const line = $head.parent;
  const at = $head.before();
  let most = line.content.size / 2;
  let nearest = line.content.size ? 0 : Number.POSITIVE_INFINITY;
  let found: number | undefined;
  let part: number | undefined;
  let longest = 0;
  for (const [i, map] of mapping.maps.entries()) {
    const later = mapping.slice(i + 1);
    map.forEach((from, to, first, last) => {
      // Changes are listed from the end of the note to its start, so everything above this one is still at its old place.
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
        if (node.content.size > longest && offsetInPart(line, node, $head.parentOffset) >= 0)
          [longest, part] = [node.content.size, pos];
        return false;
      });
    });
  }
  return found !== undefined && hasCaret($head, doc.nodeAt(found)!) ? found : (part ?? found);
}

/** The caret's new place after its line was changed or moved. */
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
 * Keeps the caret in its line when a newer text by somebody else arrives. Selected words only stay selected if they haven't
 * changed, since the next letter replaces them.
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
