import { createStore } from './store';

/** True from a new person's sign-in until their first run is there to see. The app behind it is drawn out of sight meanwhile. */
export const isFirstRunAhead = createStore(false);
/** Without an animation a modal says that it is there just before it is drawn. */
const DRAWN_AFTER_MS = 100;
/** For whatever a first run may begin with, once it covers the app. */
export function tellFirstRun(): void {
  if (isFirstRunAhead.get()) setTimeout(() => isFirstRunAhead.set(false), DRAWN_AFTER_MS);
}
