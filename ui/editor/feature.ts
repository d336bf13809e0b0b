import type { NoteEditorParams } from '../app/shell/AppNavigation';
import { defineFeature } from '../app/shell/defineFeature';
import { NoteEditorManagerProvider } from './session/NoteEditorManagerProvider';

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
      sample: { newNoteParams: {} },
      getScreen: () => import('./screen/NoteEditorRoute').then((file) => file.NoteEditorRoute),
    },
  },
  layers: { NoteEditorManagerProvider },
});
