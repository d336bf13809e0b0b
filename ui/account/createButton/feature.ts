/*
 * Registers the two settings screens of the creation button and adds their parameters to the
 * shared route types. The code of a screen is imported when getScreen is called.
 */
import { defineFeature } from '../../app/shell/defineFeature';
import type { CreationButton } from '../../create';

declare module '../../base/navigation' {
  interface Routes {
    /**
     * Takes no parameters, while the other route needs the style to store.
     */
    CreationButtonSettings: Record<never, never>;
    CreationButtonContentSettings: { initalButtonSelection: CreationButton };
  }
}

export default defineFeature({
  routes: {
    CreationButtonSettings: {
      level: 'settings',
      getScreen: () => import('./CreationButtonSettings').then((file) => file.CreationButtonSettings),
    },
    CreationButtonContentSettings: {
      level: 'settings',
      sample: { initalButtonSelection: 1 },
      getScreen: () =>
        import('./CreationButtonContentSettings').then((file) => file.CreationButtonContentSettings),
    },
  },
});
