import { createStore } from './store';

/**
 * True while somebody may be new: until their first run is there to see, or it is known that none comes. The app behind it
 * is drawn out of sight meanwhile.
 */
export const isFirstRunAhead = createStore(false);
/** Without an animation a modal says that it is there just before it is drawn. */
const DRAWN_AFTER_MS = 100;
/** For whatever a first run may begin with, once it covers the app. */
export function tellFirstRun(): void {
  if (isFirstRunAhead.get()) setTimeout(() => isFirstRunAhead.set(false), DRAWN_AFTER_MS);
}
