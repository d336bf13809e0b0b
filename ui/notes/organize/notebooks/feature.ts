import { defineFeature } from '../../../app/shell/defineFeature';

declare module '../../../base/navigation' {
  interface Routes {
    MoveNoteStack: {
      noteID: string;
      /** For the bar, set by the screen itself. */
      disableDone?: boolean;
      onPressDone?: () => void;
    };
  }
}

export default defineFeature({
  routes: {
    MoveNoteStack: {
      level: 'card',
      sample: { noteID: 'unknown' },
      getScreen: () => import('./MoveNoteCreation').then((file) => file.MoveNoteCreation),
    },
  },
});
