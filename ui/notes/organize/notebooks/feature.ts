import { defineFeature } from '../../../app/shell/defineFeature';

declare module '../../../base/navigation' {
  interface Routes {
    MoveNoteStack: {
      noteID: string;
      /** For the bar, set by the screen itself. */
      disableDone?: boolean;
      onPressDone?: () => void;
    };
    NotebookEditingStack: {
      /** The notebook that gets another name; without it a new one is made. */
      notebookId?: string;
      /** The space in which the new notebook is made. */
      containerID?: string;
      onNotebookCreated?: (notebookID: string, name: string) => void;
      disableOpenNotebookOnCreation?: boolean;
      /** For the bar, set by the screen itself. */
      isValidLabel?: boolean;
      onPressNavigationButton?: () => void;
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
    NotebookEditingStack: {
      level: 'card',
      getScreen: () => import('./NotebookCreation').then((file) => file.NotebookCreation),
    },
  },
});
