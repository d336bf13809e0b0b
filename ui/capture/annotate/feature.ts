/*
 * Registers the route for drawing on an attachment; its screen is imported only when getScreen is
 * called.
 */
import { defineFeature } from '../../app/shell/defineFeature';
import type { AnnotatedAttachment } from '../../editor/attachments/fileActions';

/**
 * Merged into the shared Routes, so the parameters of AnnotateStack are type-checked.
 */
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
