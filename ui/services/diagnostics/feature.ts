/*
 * Registers the activity log as a settings-level route without parameters; its module is imported
 * when the screen is asked for.
 */
import { defineFeature } from '../../app/shell/defineFeature';

declare module '../../base/navigation' {
  interface Routes {
    ActivityLog: Record<never, never>;
  }
}

export default defineFeature({
  routes: {
    ActivityLog: {
      level: 'settings',
      getScreen: () => import('./ActivityLog').then((file) => file.ActivityLog),
    },
  },
});
