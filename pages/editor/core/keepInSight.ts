import type { Mapping } from 'prosemirror-transform';
import type { EditorView } from 'prosemirror-view';

/**
 * Call it before the text is replaced, and the returned function after that. It scrolls so that what the user was writing or
 * reading stays at its place on the screen, if it can be found in the new text.
 */
export function keepInSight(view: EditorView): (mapping: Mapping | undefined) => void {
  const top = scrollY;
  const { head } = view.state.selection;
  const topOf = (pos: number) => view.coordsAtPos(pos).top;
  const isCaretSeen = view.editable && topOf(head) >= 0 && topOf(head) < innerHeight;
  const { left, width } = view.dom.getBoundingClientRect();
  const place = isCaretSeen ? head : view.posAtCoords({ left: left + width / 4, top: 8 })?.pos;
  const before = place === undefined ? 0 : topOf(place);
  return (mapping) => {
    scrollTo(0, top);
    // At the top of the note, stay there and show what was added.
    if (!top || place === undefined || !mapping) return;
    scrollBy(0, topOf(isCaretSeen ? view.state.selection.head : mapping.map(place, -1)) - before);
  };
}
