/*
 * Registers the gallery as a route with typed parameters; its code is imported only when the
 * screen is asked for.
 */
import { defineFeature } from '../../app/shell/defineFeature';
import type { TemplateGalleryParams } from './TemplateGallery';

declare module '../../base/navigation' {
  interface Routes {
    TemplateStack: TemplateGalleryParams;
  }
}

export default defineFeature({
  routes: {
    TemplateStack: {
      level: 'card',
      sample: { didChooseTemplate() {} },
      getScreen: () => import('./TemplateGallery').then((file) => file.TemplateGallery),
    },
  },
});
