/*
 * Registers the catalogue as a route without parameters, and imports its screen when getScreen is
 * called.
 */
import { defineFeature } from '../shell/defineFeature';

declare module '../../base/navigation' {
  interface Routes {
    ComponentCatalogue: Record<never, never>;
  }
}

export default defineFeature({
  routes: {
    ComponentCatalogue: {
      level: 'over',
      getScreen: () => import('./ComponentCatalogue').then((file) => file.ComponentCatalogue),
    },
  },
});
