/*
 * Registers a card with two screens, the note's details and its location, and adds their
 * parameters to the app's route types.
 */
import { defineFeature } from '../../app/shell/defineFeature';
import type { LocationParams } from './LocationScreen';

export interface CountInfo {
  words: number;
  charsWithSpaces: number;
}
/**
 * Interfaces of the same name merge, so these entries join the routes declared elsewhere.
 */
declare module '../../base/navigation' {
  interface Routes {
    /** Passed by the editor, which has counted the words already. */
    NoteInfoStack: { noteID?: string; countInfo?: CountInfo };
    NoteInfoScreen: { noteID?: string; countInfo?: CountInfo };
    NoteInfoLocationScreen: LocationParams;
  }
}

export default defineFeature({
  routes: {
    NoteInfoStack: {
      level: 'card',
      screens: {
        // The import sits inside a function, so the screen's code is loaded only once this is
        // called.
        NoteInfoScreen: () => import('./NoteInfoScreen').then((file) => file.NoteInfoScreen),
        NoteInfoLocationScreen: () => import('./LocationScreen').then((file) => file.LocationScreen),
      },
    },
  },
});
