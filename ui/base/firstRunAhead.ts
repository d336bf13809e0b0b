import { createStore } from './store';

/**
 * True while the user may be new, until their first run is visible or it is known that there is none. Meanwhile the app
 * behind it is drawn invisibly.
 */
export const isFirstRunAhead = createStore(false);
/** A modal without an animation reports that it is open just before it is drawn. */
const DRAWN_AFTER_MS = 100;
/** Call it when the first run covers the app. */
export function tellFirstRun(): void {
  if (isFirstRunAhead.get()) setTimeout(() => isFirstRunAhead.set(false), DRAWN_AFTER_MS);
}
