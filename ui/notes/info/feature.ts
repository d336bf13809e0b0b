import { defineFeature } from '../../app/shell/defineFeature';
import type { LocationParams } from './LocationScreen';

export interface CountInfo {
  words: number;
  charsWithSpaces: number;
}
declare module '../../base/navigation' {
  interface Routes {
    /** Whoever has the text open has counted it. */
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
        NoteInfoScreen: () => import('./NoteInfoScreen').then((file) => file.NoteInfoScreen),
        NoteInfoLocationScreen: () => import('./LocationScreen').then((file) => file.LocationScreen),
      },
    },
  },
});
