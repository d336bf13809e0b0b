/** The message by which the page tells the data layer's worker that it may open the store. */
export const OPEN_STORE = 'open the store';
