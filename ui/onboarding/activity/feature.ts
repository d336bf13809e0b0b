/*
 * Registers two routes and their screens, each of which is loaded by a dynamic import when its
 * `getScreen` is called.
 */
import { defineFeature } from '../../app/shell/defineFeature';

/**
 * Merges both names into the shared route map; `Record<never, never>` declares no parameters for
 * them.
 */
declare module '../../base/navigation' {
  interface Routes {
    UserActivityStack: Record<never, never>;
    UserActivityFaqStack: Record<never, never>;
  }
}

export default defineFeature({
  routes: {
    UserActivityStack: {
      level: 'main',
      path: 'userActivity',
      getScreen: () => import('./UserActivity').then((file) => file.UserActivity),
    },
    UserActivityFaqStack: {
      level: 'card',
      transition: 'none',
      getScreen: () => import('./UserActivityFaq').then((file) => file.UserActivityFaq),
    },
  },
});
