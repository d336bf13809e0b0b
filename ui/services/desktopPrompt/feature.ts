/*
 * Registers the desktop offer as a route at the level 'over', with its module imported when the
 * screen is asked for.
 */
import { defineFeature } from '../../app/shell/defineFeature';

declare module '../../base/navigation' {
  interface Routes {
    SecondClientUpsellModal: Record<never, never>;
  }
}

export default defineFeature({
  routes: {
    SecondClientUpsellModal: {
      level: 'over',
      getScreen: () => import('./SecondClientUpsellModal').then((file) => file.SecondClientUpsellModal),
    },
  },
});
