import type { CommonEditorResource } from '../../../pages/editor/protocol';
import { defineFeature } from '../../app/shell/defineFeature';

/** An attachment that is opened to be drawn on. */
export interface AnnotatedAttachment {
  noteId: string;
  /** Its file, in Base64. */
  doc: string;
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

const PIXEL =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==';

export default defineFeature({
  routes: {
    AnnotateStack: {
      level: 'over',
      sample: {
        noteId: '',
        doc: PIXEL,
        resourceId: '',
        resource: {},
        updateResource: async () => {},
        setViewMode() {},
      },
      getScreen: () => import('./AnnotateScreen').then((file) => file.AnnotateScreen),
    },
  },
});
