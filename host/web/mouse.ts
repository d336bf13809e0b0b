/** Adds what people with a mouse expect, and what screens made for fingers lack. */

/** After a longer pause, the next turn of the wheel may move something else. */
const WHEEL_PAUSE_MS = 300;
const LINE = 16;

const turned = ({ deltaY, deltaMode }: WheelEvent) =>
  deltaMode === WheelEvent.DOM_DELTA_LINE ? deltaY * LINE : deltaY;
/** Zooming, and scrolling sideways. */
const isOtherMove = ({ ctrlKey, shiftKey, deltaX, deltaY }: WheelEvent) =>
  ctrlKey || shiftKey || Math.abs(deltaX) >= Math.abs(deltaY);

function* upwards(from: Element | undefined | null): Generator<Element> {
  for (let at = from; at; at = at.parentElement) yield at;
}
const scrolls = (element: Element) =>
  element.scrollHeight > element.clientHeight + 1 && /auto|scroll/.test(getComputedStyle(element).overflowY);

/**
 * Scrolls a bar sideways by the wheel. When it has reached its end, only the next turn of the wheel moves something else.
 * Within a page that scrolls, the wheel belongs to the page, and rows move with Shift.
 */
export function moveByWheel(row: HTMLElement): () => void {
  let lastMove = Number.NEGATIVE_INFINITY;
  const move = (event: WheelEvent) => {
    if (isOtherMove(event) || !event.cancelable || [...upwards(row.parentElement)].some(scrolls)) return;
    const before = row.scrollLeft;
    row.scrollLeft += turned(event) * (document.dir === 'rtl' ? -1 : 1);
    const hasMoved = row.scrollLeft !== before;
    if (!hasMoved && event.timeStamp - lastMove > WHEEL_PAUSE_MS) return;
    lastMove = event.timeStamp;
    event.preventDefault();
  };
  row.addEventListener('wheel', move, { passive: false });
  return () => row.removeEventListener('wheel', move);
}

/** Whether the element is behind another screen or a card. */
const isBehind = (element: Element) => element.closest('[aria-hidden=true]') !== null;

/** Finds the column to scroll when the mouse is beside it, as it often is in a wide window. */
function findColumn({ target, clientY }: WheelEvent): Element | undefined {
  const surroundings = [...upwards(target as Element)];
  if (surroundings.some(scrolls)) return;
  for (const place of surroundings) {
    const { left, width } = place.getBoundingClientRect();
    for (const inTheMiddle of document.elementsFromPoint(left + width / 2, clientY))
      for (const column of upwards(inTheMiddle))
        if (place.contains(column) && scrolls(column) && !isBehind(column)) return column;
    // Nothing below a dialog may scroll.
    if (place.ariaModal === 'true') return;
  }
}

/** Rows of a list of choices. Those with a label of their own are only pictures, such as colours. */
const choices = ':is([role=menuitem], [role=radio], [role=checkbox]):not([aria-label])';
/**
 * Controls are shaded below the mouse, which works with any colour and in both themes. Scroll bars are thin, because they
 * are beside a column in the middle of a wide window.
 */
const looks = `@media (hover: hover) {
  :where(*) { scrollbar-width: thin; scrollbar-color: rgb(128 128 128 / 0.5) transparent; }
  :is(button, [role=button], [role=link], [role=tab], ${choices}):not(:disabled, [aria-disabled=true]):hover {
    background-image: linear-gradient(rgb(128 128 128 / 0.12) 0 0);
  }
  :where(button[title]) { border-radius: 6px; }
}`;

export function listenToMouse(): void {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(looks);
  document.adoptedStyleSheets.push(sheet);
  addEventListener(
    'wheel',
    (event) => {
      if (event.defaultPrevented || isOtherMove(event)) return;
      findColumn(event)?.scrollBy({ top: turned(event) });
    },
    { passive: true },
  );
  // An open note is a page of its own. If the button is let go over it, this page only sees that when the mouse is back.
  let isHeld = false;
  for (const kind of ['mousedown', 'mousemove', 'mouseup'] as const)
    addEventListener(
      kind,
      (event) => {
        const wasHeld = isHeld;
        isHeld = event.buttons > 0;
        if (kind === 'mousemove' && wasHeld && !isHeld)
          event.target?.dispatchEvent(new MouseEvent('mouseup', event));
      },
      { capture: true },
    );
  // Otherwise the browser would open a file that is dropped beside a note, in place of the app.
  for (const kind of ['dragover', 'drop'] as const)
    addEventListener(kind, (event) => {
      if (event.defaultPrevented || !event.dataTransfer?.types.includes('Files')) return;
      event.preventDefault();
      event.dataTransfer.dropEffect = 'none';
    });
  // Notes are saved already, and nobody wants to save the page as a file.
  addEventListener('keydown', (event) => {
    if ((event.ctrlKey || event.metaKey) && event.key === 's') event.preventDefault();
  });
  // Shows the name of a button that has only a picture.
  addEventListener('pointerover', ({ pointerType, target }) => {
    if (pointerType !== 'mouse') return;
    const button = (target as Element).closest<HTMLElement>(
      '[aria-label]:is([role=button], button, [role=tab], [role=radio])',
    );
    if (button && !button.textContent) button.title = button.ariaLabel ?? '';
  });
}
