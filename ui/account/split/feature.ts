/*
 * Registers two screens as routes without parameters, both at the level 'over'. Their code is
 * imported only when `getScreen` is called.
 */
import { defineFeature } from '../../app/shell/defineFeature';

/**
 * Merges into the interface of that module, so the types know both names without an edit there.
 */
declare module '../../base/navigation' {
  interface Routes {
    JexMigrationCongrats: Record<never, never>;
    JexMigrationSwitchAccountsModal: Record<never, never>;
  }
}

export default defineFeature({
  routes: {
    JexMigrationCongrats: {
      level: 'over',
      getScreen: () => import('./JexMigrationCongrats').then((file) => file.JexMigrationCongrats),
    },
    JexMigrationSwitchAccountsModal: {
      level: 'over',
      getScreen: () =>
        import('./JexMigrationSwitchAccountsModal').then((file) => file.JexMigrationSwitchAccountsModal),
    },
  },
});
