import type { Mapping } from 'prosemirror-transform';
import type { EditorView } from 'prosemirror-view';

const topOf = (view: EditorView, pos: number) => view.coordsAtPos(pos).top;

/** What the user is writing, if that is on the screen, or else the first line there. */
function placeOf(view: EditorView) {
  if (view.isDestroyed) return undefined;
  const head = view.editable ? view.state.selection.head : -1;
  const caret = head < 0 ? -1 : topOf(view, head);
  if (caret >= 0 && caret < innerHeight) return { isCaret: true, head, pos: head, top: caret };
  const { left, width } = view.dom.getBoundingClientRect();
  const pos = view.posAtCoords({ left: left + width / 4, top: 8 })?.pos;
  return pos === undefined ? undefined : { isCaret: false, head, pos, top: topOf(view, pos) };
}

/**
 * Call it before the text is replaced, and the returned function after that. It scrolls so that what the user was writing or
 * reading stays at its place on the screen, if it can be found in the new text.
 */
export function keepInSight(view: EditorView): (mapping: Mapping | undefined) => void {
  const top = scrollY;
  const place = placeOf(view);
  return (mapping) => {
    scrollTo(0, top);
    if (!place || !mapping) return;
    // Whoever only reads at the top of the note stays there and sees what was added.
    if (!top && !place.isCaret) return;
    const pos = place.isCaret ? view.state.selection.head : mapping.map(place.pos, -1);
    scrollBy(0, topOf(view, pos) - place.top);
  };
}

/** How long what is seen may be out of date, since looking costs time. */
const LOOK_EVERY_MS = 100;

/** Keeps the same lines on the screen when the phone is turned, and when it is turned back. */
export function keepWhenTurned(view: EditorView, margin: { readonly bottom: number }): void {
  let place: ReturnType<typeof placeOf>;
  let width = innerWidth;
  /** How far the last turn has scrolled. Until the user scrolls or touches a line, the lines from before it count. */
  let turnedTo: number | undefined;
  let isDue = false;
  const look = () => {
    isDue = false;
    if (innerWidth !== width) return;
    const now = placeOf(view);
    const isTouched = now?.isCaret && !place?.isCaret && now.head !== place?.head;
    if (scrollY === turnedTo && !isTouched) return;
    place = now;
    turnedTo = undefined;
  };
  for (const event of ['scroll', 'selectionchange'])
    document.addEventListener(event, () => {
      if (!isDue) setTimeout(look, LOOK_EVERY_MS);
      isDue = true;
    });
  addEventListener('resize', () => {
    if (innerWidth === width) return;
    width = innerWidth;
    if (!place) return;
    const { selection, doc } = view.state;
    const { top, bottom } = view.coordsAtPos(
      place.isCaret ? selection.head : Math.min(place.pos, doc.content.size),
    );
    // While the phone turns, there may be no room at all for a moment.
    const lowest = Math.max(0, innerHeight - margin.bottom - (bottom - top));
    scrollTo(0, scrollY + top - Math.min(place.top, lowest));
    turnedTo = scrollY;
  });
}
