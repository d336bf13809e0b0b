/** What people with a mouse expect of any page, and screens that are made for fingers don't give by themselves. */

/** After a longer pause, the next turn of the wheel may move something else. */
const WHEEL_PAUSE_MS = 300;
const LINE = 16;

const turned = ({ deltaY, deltaMode }: WheelEvent) =>
  deltaMode === WheelEvent.DOM_DELTA_LINE ? deltaY * LINE : deltaY;
/** Enlarging, and whatever the browser moves sideways. */
const isOtherMove = ({ ctrlKey, shiftKey, deltaX, deltaY }: WheelEvent) =>
  ctrlKey || shiftKey || Math.abs(deltaX) >= Math.abs(deltaY);

/** The wheel moves a bar or a row of cards as far as it goes, and only the next turn moves the page below it. */
export function moveByWheel(row: HTMLElement): () => void {
  let lastMove = Number.NEGATIVE_INFINITY;
  const move = (event: WheelEvent) => {
    if (isOtherMove(event) || !event.cancelable) return;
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

function* upwards(from: Element | undefined | null): Generator<Element> {
  for (let at = from; at; at = at.parentElement) yield at;
}
const scrolls = (element: Element) =>
  element.scrollHeight > element.clientHeight + 1 && /auto|scroll/.test(getComputedStyle(element).overflowY);
/** Lies behind another screen, which may be a card over it. */
const isBehind = (element: Element) => element.closest('[aria-hidden=true]') !== null;

/** In a wide window much lies beside the column that scrolls; the wheel moves the column from there, too. */
function findColumn({ target, clientY }: WheelEvent): Element | undefined {
  const surroundings = [...upwards(target as Element)];
  if (surroundings.some(scrolls)) return;
  for (const place of surroundings) {
    const { left, width } = place.getBoundingClientRect();
    for (const inTheMiddle of document.elementsFromPoint(left + width / 2, clientY))
      for (const column of upwards(inTheMiddle))
        if (place.contains(column) && scrolls(column) && !isBehind(column)) return column;
    // What lies under a dialog stays where it is.
    if (place.ariaModal === 'true') return;
  }
}

/** Rows to choose from. With a label of their own they are only pictures: colours, or circles that show their state. */
const choices = ':is([role=menuitem], [role=radio], [role=checkbox]):not([aria-label])';
/** Lies over whatever colour a control has, in both themes. */
const shade = `@media (hover: hover) {
  :is(button, [role=button], [role=link], [role=tab], ${choices}):not(:disabled, [aria-disabled=true]):hover {
    background-image: linear-gradient(rgb(128 128 128 / 0.12) 0 0);
  }
  :where(button[title]) { border-radius: 6px; }
}`;

export function listenToMouse(): void {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(shade);
  document.adoptedStyleSheets.push(sheet);
  addEventListener(
    'wheel',
    (event) => {
      if (!event.defaultPrevented && !isOtherMove(event)) findColumn(event)?.scrollBy({ top: turned(event) });
    },
    { passive: true },
  );
  // A file that is dropped beside a note would be opened in place of the app.
  for (const kind of ['dragover', 'drop'] as const)
    addEventListener(kind, (event) => {
      if (event.defaultPrevented || !event.dataTransfer?.types.includes('Files')) return;
      event.preventDefault();
      event.dataTransfer.dropEffect = 'none';
    });
  // All is saved already, and nobody wants the page as a file.
  addEventListener('keydown', (event) => {
    if ((event.ctrlKey || event.metaKey) && event.key === 's') event.preventDefault();
  });
  // A button that is only a picture tells its name.
  addEventListener('pointerover', ({ pointerType, target }) => {
    if (pointerType !== 'mouse') return;
    const button = (target as Element).closest<HTMLElement>(
      '[aria-label]:is([role=button], button, [role=tab], [role=radio])',
    );
    if (button && !button.textContent) button.title = button.ariaLabel ?? '';
  });
}
