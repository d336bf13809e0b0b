/** A swipe that begins this close to the edge opens the app's side navigation. */
const EDGE_PX = 55;
const LEAST_DISTANCE_PX = 15;

/** The app can't see touches within the page. This tells it when each one begins and ends, and of swipes from the edge. */
export function tellTouches(): void {
  let begun: Touch | undefined;
  let isSwipe = false;
  const tell = (touch: string, { clientX: x, clientY: y }: Touch) =>
    window.parent.postMessage({ touch, x, y }, '*');
  window.addEventListener(
    'touchstart',
    ({ type, touches: [finger, second] }) => {
      if (!finger || second) return;
      begun = finger;
      isSwipe = false;
      tell(type, finger);
    },
    { passive: true, capture: true },
  );
  window.addEventListener(
    'touchmove',
    (event) => {
      const [finger] = event.touches;
      if (!finger || !begun || begun.clientX >= EDGE_PX) return;
      const dx = finger.clientX - begun.clientX;
      const dy = Math.abs(finger.clientY - begun.clientY);
      isSwipe ||= dx > LEAST_DISTANCE_PX && dx > 2 * dy;
      if (!isSwipe) return;
      // Don't scroll or select text during the swipe.
      if (event.cancelable) event.preventDefault();
      tell(event.type, finger);
    },
    { passive: false, capture: true },
  );
  for (const type of ['touchend', 'touchcancel'] as const)
    window.addEventListener(
      type,
      (event) => {
        const {
          changedTouches: [finger],
          touches,
        } = event;
        if (!finger || !begun || touches.length) return;
        // The app's bars have just appeared under the finger. The tap would hit nothing here, and take the caret out of the
        // text.
        if (finger.clientY >= innerHeight && event.cancelable) event.preventDefault();
        tell(type, finger);
      },
      { passive: false, capture: true },
    );
}
