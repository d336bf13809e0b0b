/*
 * Registers the settings-level screen for offline notebooks, whose code is imported only when
 * `getScreen` is called, and supplies the provider as a layer.
 */
import { defineFeature } from '../../app/shell/defineFeature';
import { OfflineNotebooksProvider } from './OfflineNotebooksProvider';

declare module '../../base/navigation' {
  interface Routes {
    OfflineNotebooksScreen: Record<never, never>;
  }
}

export default defineFeature({
  routes: {
    OfflineNotebooksScreen: {
      level: 'settings',
      getScreen: () => import('./OfflineNotebooksScreen').then((file) => file.OfflineNotebooksScreen),
    },
  },
  layers: { OfflineNotebooksProvider },
});
