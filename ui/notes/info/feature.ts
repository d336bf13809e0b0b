import { defineFeature } from '../../app/shell/defineFeature';

export interface CountInfo {
  words: number;
  charsWithSpaces: number;
}
declare module '../../base/navigation' {
  interface Routes {
    /** Whoever has the text open has counted it. */
    NoteInfoStack: { noteID?: string; countInfo?: CountInfo };
  }
}

export default defineFeature({
  routes: {
    NoteInfoStack: {
      level: 'card',
      getScreen: () => import('./NoteInfoScreen').then((file) => file.NoteInfoScreen),
    },
  },
});
