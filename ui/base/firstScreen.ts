import { createStore } from './store';

/** Turns true when there is something to read. What may come later waits for it, so that it doesn't hold up the start. */
export const isFirstScreenShown = createStore(false);
