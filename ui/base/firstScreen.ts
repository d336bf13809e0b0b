import { isFirstRunAhead } from './firstRunAhead';
import { createStore } from './store';

/** Turns true soon after there is something to read. What may come later waits for it, so that it doesn't hold up the start. */
export const isFirstScreenShown = createStore(false);

/** Enough to draw the first screen on a slow phone, and to answer a first touch. */
const MOMENT_MS = 200;
let isTold = false;
/** Call it when there is something to read. */
export function tellFirstScreen(): void {
  if (isTold) return;
  isTold = true;
  // While a first run is ahead nobody sees what there is to read, and it would come all the later.
  const stopWaiting = isFirstRunAhead.follow(show);
  function show(): void {
    if (isFirstRunAhead.get()) return;
    stopWaiting();
    setTimeout(() => isFirstScreenShown.set(true), MOMENT_MS);
  }
  show();
}
