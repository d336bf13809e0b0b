/*
 * Registers the `Shortcuts` route with its type, and imports the screen only when it is asked for.
 */
import { defineFeature } from '../../app/shell/defineFeature';

declare module '../../base/navigation' {
  interface Routes {
    Shortcuts: Record<never, never>;
  }
}

export default defineFeature({
  routes: {
    Shortcuts: {
      level: 'main',
      path: 'shortcuts',
      getScreen: () => import('./shortcuts/ShortcutList').then((file) => file.ShortcutList),
    },
  },
});
