/** The page's word to the data layer's worker that the store's files are its own. */
export const OPEN_STORE = 'open the store';
