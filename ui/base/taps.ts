/** As long and as far apart as the two taps of a double tap may be. */
const LONGEST_MS = 300;
const FARTHEST_PX = 24;
/** Nobody taps on what they have seen for less than that. */
const SHORTEST_REACTION_MS = 100;

let last = { at: Number.NEGATIVE_INFINITY, x: 0, y: 0, target: null as EventTarget | null };
/** The tap that is being answered is the second of two. */
let isSecond = false;
/** It repeats the last one, however long ago that was: it hits the same or, where that is off by now, what holds it. */
let isAgain = false;
export const isTapAgain = (): boolean => isAgain;
let hasChanged = false;
let changedAt = Number.NEGATIVE_INFINITY;
/** Something has come to lie under the finger, or has gone from there. */
export const tellOfChange = (): void => {
  hasChanged = true;
  changedAt = performance.now();
};
/** The same tap comes once more, for what was meant. */
let isHandedOn = false;

/**
 * The second tap of a double tap is meant for what the first one was: never for what that has opened or uncovered, such as
 * the shade beside a menu, the next question or another way back. Nothing else has to wait out a double tap. What is made
 * for second taps has `takesSecondTap`. On a slow device people tap again until they see an answer, and that may come just
 * before their finger does.
 */
globalThis.window?.addEventListener(
  'click',
  (event) => {
    if (isHandedOn) return;
    // A tap's own time counts: a busy device answers two that were far apart in one moment.
    const { detail, timeStamp: at, clientX: x, clientY: y, target } = event;
    const { pointerType } = event as Partial<PointerEvent>;
    // A key presses what has the focus, wherever that is. Of a mouse the browser counts the clicks.
    const isByKey = detail === 0;
    const isNear = Math.hypot(x - last.x, y - last.y) < FARTHEST_PX;
    const isThere = isByKey ? target === last.target : pointerType === 'mouse' ? detail > 1 : isNear;
    isAgain = isNear && target instanceof Node && target.contains(last.target as Node | null);
    const isUnseen = hasChanged && !isByKey && at - changedAt < SHORTEST_REACTION_MS;
    isSecond = isThere && (at - last.at < LONGEST_MS || isUnseen);
    const isAstray = isSecond && hasChanged && !isByKey;
    last = { at, x, y, target };
    // Nor is a third one.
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
export const takesSecondTap = { dataSet: { takesSecondTap: true } } as object;

/** For what nobody presses twice on purpose: a double tap is one press. */
export const onFirstTap =
  <A extends unknown[]>(act?: (...args: A) => void) =>
  (...args: A): void => {
    if (!isSecond) act?.(...args);
  };

/** Taps for the user, where the browser has brought the tap to something else. */
export function press(target: Element, event: MouseEvent | Touch): void {
  if (target instanceof HTMLElement && target.matches('input, textarea')) target.focus();
  const at = { clientX: event.clientX, clientY: event.clientY, detail: 1, view: window };
  isHandedOn = event instanceof MouseEvent;
  target.dispatchEvent(new MouseEvent('click', { ...at, bubbles: true, cancelable: true }));
  isHandedOn = false;
}
