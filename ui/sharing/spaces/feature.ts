import type { NoteEditorParams } from '../../app/shell/AppNavigation';
import { defineFeature } from '../../app/shell/defineFeature';

interface SpaceParams {
  /** Of the space. */
  id: string;
}
declare module '../../base/navigation' {
  interface Routes {
    Space: SpaceParams & NoteEditorParams;
    /** The space and, on wide windows beside it, a note. */
    SpaceDetail: SpaceParams & NoteEditorParams;
    SpaceList: { isSearchBarFocus?: boolean };
    SpaceDirectory: { isSearchBarFocus?: boolean };
    SpaceEditingStack: {
      /** The space that is changed; without it a new one is made. */
      id?: string;
      /** Its name. */
      label?: string;
      /** Who doesn't manage it can't change who gets in. */
      isManager?: boolean;
      onSpaceCreated?: (id: string, name: string) => void;
      disableOpenSpaceOnCreation?: boolean;
    };
  }
}

export default defineFeature({
  routes: {
    Space: {
      level: 'main',
      path: 'space',
      sample: { id: 'unknown' },
      pair: {
        SpaceDetail: {
          path: 'note/:id',
          master: () => import('./space/SpaceScreen').then((file) => file.SpaceScreen),
          detail: () => import('../../editor/screen/NoteEditorRoute').then((file) => file.NoteEditorRoute),
        },
      },
    },
    SpaceList: {
      level: 'main',
      path: 'spaces',
      getScreen: () => import('./list/SpaceList').then((file) => file.SpaceList),
    },
    SpaceDirectory: {
      level: 'main',
      path: 'spaceDirectory',
      getScreen: () => import('./directory/SpaceDirectory').then((file) => file.SpaceDirectory),
    },
    SpaceEditingStack: {
      level: 'card',
      getScreen: () => import('./edit/SpaceCreation').then((file) => file.SpaceCreation),
    },
  },
});
