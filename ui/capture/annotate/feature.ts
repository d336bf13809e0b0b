import type { CommonEditorResource } from '../../../pages/editor/protocol';
import { defineFeature } from '../../app/shell/defineFeature';

/** An attachment that is opened to be drawn on. */
export interface AnnotatedAttachment {
  noteId: string;
  /** Of its file on this device. */
  path: string;
  resourceId: string;
  resource: CommonEditorResource;
  /** Puts the new attachment in the place of the old one, wherever that is shown. */
  updateResource(oldID: string, newID: string, reference?: string, flagName?: 'isInk'): Promise<void>;
  /** Of the page that the note is written in. */
  setViewMode(isViewMode: boolean): void;
}
declare module '../../base/navigation' {
  interface Routes {
    AnnotateStack: AnnotatedAttachment;
  }
}

export default defineFeature({
  routes: {
    AnnotateStack: {
      level: 'over',
      sample: {
        noteId: '',
        path: 'cache/plan.png',
        resourceId: '',
        resource: {},
        updateResource: async () => {},
        setViewMode() {},
      },
      getScreen: () => import('./AnnotateScreen').then((file) => file.AnnotateScreen),
    },
  },
});
