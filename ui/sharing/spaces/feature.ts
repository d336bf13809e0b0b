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
  }
}

export default defineFeature({
  routes: {
    Space: {
      level: 'main',
      path: 'space',
      params: { isBackButtonVisible: true },
      sample: { id: 'unknown' },
      pair: {
        SpaceDetail: {
          path: 'note/:id',
          master: () => import('./space/SpaceScreen').then((file) => file.SpaceScreen),
          detail: () => import('../../editor/screen/NoteEditorRoute').then((file) => file.NoteEditorRoute),
        },
      },
    },
  },
});
