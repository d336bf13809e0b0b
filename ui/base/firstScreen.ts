import { isFirstRunAhead } from './firstRunAhead';
import { createStore } from './store';

/**
 * Becomes true soon after there is something to read. Everything that isn't urgent waits for this, so that it doesn't delay
 * the start.
 */
export const isFirstScreenShown = createStore(false);

/** Enough to draw the first screen on a slow phone, and to answer a first touch. */
const MOMENT_MS = 200;
let isTold = false;
/** Call it when there is something to read. */
export function tellFirstScreen(): void {
  if (isTold) return;
  isTold = true;
  // If a first run is coming, wait until it covers the app. Nobody can read anything before that, and other work would delay
  // it.
  const stopWaiting = isFirstRunAhead.follow(show);
  function show(): void {
    if (isFirstRunAhead.get()) return;
    stopWaiting();
    setTimeout(() => isFirstScreenShown.set(true), MOMENT_MS);
  }
  show();
}
