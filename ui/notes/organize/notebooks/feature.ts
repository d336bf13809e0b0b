import { defineFeature } from '../../../app/shell/defineFeature';

declare module '../../../base/navigation' {
  interface Routes {
    MoveNoteStack: {
      noteID: string;
      /** The note isn't open, and stays closed even if it gets a new id in another account. */
      staysClosed?: boolean;
    };
    NotebookList: { isSearchBarFocus?: boolean };
    NotebookEditingStack: {
      /** The notebook that gets another name; without it a new one is made. */
      notebookId?: string;
      /** The space in which the new notebook is made. */
      containerID?: string;
      onNotebookCreated?: (notebookID: string, name: string) => void;
      disableOpenNotebookOnCreation?: boolean;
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
    NotebookList: {
      level: 'main',
      path: 'notebooks',
      getScreen: () => import('./NotebookList').then((file) => file.NotebookList),
    },
    NotebookEditingStack: {
      level: 'card',
      getScreen: () => import('./NotebookCreation').then((file) => file.NotebookCreation),
    },
  },
});
