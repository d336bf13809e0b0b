import type { NoteEditorParams } from '../app/shell/AppNavigation';
import { defineFeature } from '../app/shell/defineFeature';
import { NoteEditorManagerProvider } from './NoteEditorManagerProvider';

declare module '../base/navigation' {
  interface Routes {
    NoteEditor: NoteEditorParams;
  }
}

export default defineFeature({
  routes: {
    NoteEditor: {
      level: 'main',
      path: 'note/:id',
      isWarm: true,
      getScreen: () => import('./NoteEditorRoute').then((file) => file.NoteEditorRoute),
    },
  },
  layers: { NoteEditorManagerProvider },
});
