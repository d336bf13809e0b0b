/** The two taps of a double tap are at most this long and this far apart. */
const LONGEST_MS = 300;
const FARTHEST_PX = 24;
/** The same under something that slides in: it is there only when the first tap is a while ago. */
const LONGEST_SLIDING_MS = 500;
/** Nobody can see something and tap on it in less time than this. */
const SHORTEST_REACTION_MS = 100;

let last = { at: Number.NEGATIVE_INFINITY, x: 0, y: 0, target: null as EventTarget | null };
/** Whether the current tap is the second of a double tap. */
let isSecond = false;
/**
 * Whether the current tap repeats the last one, however long ago that was: it hits the same element, or one that contains
 * it.
 */
let isAgain = false;
export const isTapAgain = (): boolean => isAgain;
let hasChanged = false;
let changedAt = Number.NEGATIVE_INFINITY;
/** Call it when something has appeared or vanished under the finger. */
export const tellOfChange = (): void => {
  hasChanged = true;
  changedAt = performance.now();
};
/** Whether the current tap is one that `press` has redirected. */
let isHandedOn = false;

/**
 * The second tap of a double tap is meant for the same as the first, and never for something that has just appeared, such as
 * the shade beside a menu or the next question. This ignores it there, so nothing else has to care about double taps.
 * Elements that are made for second taps have `takesSecondTap`. On a slow device, people tap again until they see an answer,
 * which may appear just before their finger comes down.
 */
globalThis.window?.addEventListener(
  'click',
  (event) => {
    if (isHandedOn) return;
    // Use the tap's own time, since a busy device may handle two separate taps at once.
    const { detail, timeStamp: at, clientX: x, clientY: y, target } = event;
    const { pointerType } = event as Partial<PointerEvent>;
    // A key presses the element with the focus, wherever that is. For a mouse, the browser counts the clicks.
    const isByKey = detail === 0;
    const isNear = Math.hypot(x - last.x, y - last.y) < FARTHEST_PX;
    const isThere = isByKey ? target === last.target : pointerType === 'mouse' ? detail > 1 : isNear;
    isAgain = isNear && target instanceof Node && target.contains(last.target as Node | null);
    const isUnseen = hasChanged && !isByKey && at - changedAt < SHORTEST_REACTION_MS;
    const isSliding = hasChanged && target instanceof Element && target.closest('[data-slides-in]');
    isSecond = isThere && (at - last.at < (isSliding ? LONGEST_SLIDING_MS : LONGEST_MS) || isUnseen);
    const isAstray = isSecond && hasChanged && !isByKey;
    last = { at, x, y, target };
    // A third tap isn't meant for it, either.
    hasChanged = isAstray;
    if (isSecond)
      setTimeout(() => {
        isSecond = false;
      });
    const isMeant = target instanceof Element && target.closest('[data-takes-second-tap]');
    if (!isAstray || isMeant) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  },
  true,
);

/** What had the focus when the last key went down. */
let keyTarget: EventTarget | null = null;
/** A key that is held down presses again and again, but never what has only got the focus meanwhile. */
globalThis.window?.addEventListener(
  'keydown',
  (event) => {
    if (!event.repeat) keyTarget = event.target;
    if (event.key !== 'Enter' || event.target === keyTarget) return;
    event.preventDefault();
    // What isn't a button of the browser's own answers keys by itself.
    event.stopPropagation();
  },
  true,
);

export const takesSecondTap = { dataSet: { takesSecondTap: true } } as object;
/** For what comes from beside the screen to where the first tap was. */
export const slidesIn = { dataSet: { slidesIn: true } } as object;

/** For actions that nobody wants twice: a double tap only calls them once. */
export const onFirstTap =
  <A extends unknown[]>(act?: (...args: A) => void) =>
  (...args: A): void => {
    if (!isSecond) act?.(...args);
  };

/** Presses an element for the user if the browser has sent the tap to another one. */
export function press(target: Element, event: MouseEvent | Touch): void {
  if (target instanceof HTMLElement && target.matches('input, textarea')) target.focus();
  const at = { clientX: event.clientX, clientY: event.clientY, detail: 1, view: window };
  isHandedOn = event instanceof MouseEvent;
  target.dispatchEvent(new MouseEvent('click', { ...at, bubbles: true, cancelable: true }));
  isHandedOn = false;
}
