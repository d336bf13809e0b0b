/** The message by which the page tells the data layer's worker that it may open the store. */
export const OPEN_STORE = 'open the store';

/** On this channel, a page asks for the store that another one has open, and that one's worker answers. */
export const STORE_CHANNEL = 'quilldex-pages';
export const USE_HERE = 'use here';
export const AWAKE = 'awake';
