/** As long and as far apart as the two taps of a double tap may be. */
const LONGEST_MS = 300;
const FARTHEST_PX = 24;

let last = { at: Number.NEGATIVE_INFINITY, x: 0, y: 0 };
let hasChanged = false;
/** Something has come to lie under the finger, or has gone from there. */
export const tellOfChange = (): void => {
  hasChanged = true;
};

/**
 * The second tap of a double tap is meant for what the first one was: never for what that has opened or uncovered, such as
 * the shade beside a menu, the next question or another way back. Nothing else has to wait out a double tap. What is made
 * for second taps has `takesSecondTap`.
 */
globalThis.window?.addEventListener(
  'click',
  (event) => {
    const { detail, timeStamp: at, clientX: x, clientY: y } = event;
    // A key has no place, and is pressed once.
    if (!detail) return;
    const isMeant = event.target instanceof Element && event.target.closest('[data-takes-second-tap]');
    const isSecond = at - last.at < LONGEST_MS && Math.hypot(x - last.x, y - last.y) < FARTHEST_PX;
    if (isSecond && hasChanged && !isMeant) {
      event.preventDefault();
      event.stopImmediatePropagation();
      return;
    }
    last = { at, x, y };
    hasChanged = false;
  },
  true,
);

export const takesSecondTap = { dataSet: { takesSecondTap: true } } as object;

/** Taps for the user, where the browser has brought the tap to something else. */
export function press(target: Element, { clientX, clientY }: MouseEvent | Touch): void {
  // The same tap comes here once more.
  hasChanged = false;
  if (target instanceof HTMLElement && target.matches('input, textarea')) target.focus();
  const at = { clientX, clientY, detail: 1, view: window };
  target.dispatchEvent(new MouseEvent('click', { ...at, bubbles: true, cancelable: true }));
}
