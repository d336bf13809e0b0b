/*
 * Registers the debug screens as routes at the settings level. Each getScreen imports its module
 * when called, so registering the feature does not load the screens themselves.
 */
import { defineFeature } from '../../app/shell/defineFeature';

/**
 * Merges the routes into the shared Routes interface, so that navigation knows their names in the
 * type system. None of them takes parameters. A route added below needs its entry here as well.
 */
declare module '../../base/navigation' {
  interface Routes {
    DebugSettings: Record<never, never>;
    CadenzoOverrides: Record<never, never>;
    CadenzoDebug: Record<never, never>;
    CadenzoLoadingExample: Record<never, never>;
    TestOptions: Record<never, never>;
    PromotionsOverride: Record<never, never>;
  }
}

/**
 * Three routes share this import. Repeated calls resolve to the same module, from which each route
 * picks its own screen.
 */
const experiments = () => import('./experiments');

/** For those who build the app; production builds offer no way to these screens. */
export default defineFeature({
  routes: {
    DebugSettings: {
      level: 'settings',
      getScreen: () => import('./DebugSettings').then((file) => file.DebugSettingsScreen),
    },
    CadenzoOverrides: {
      level: 'settings',
      getScreen: () => experiments().then((file) => file.CadenzoOverridesSettingsScreen),
    },
    CadenzoDebug: {
      level: 'settings',
      getScreen: () => experiments().then((file) => file.CadenzoDebugScreen),
    },
    CadenzoLoadingExample: {
      level: 'settings',
      getScreen: () => experiments().then((file) => file.CadenzoLoadingExample),
    },
    TestOptions: {
      level: 'settings',
      getScreen: () => import('./TestOptions').then((file) => file.TestOptions),
    },
    PromotionsOverride: {
      level: 'settings',
      getScreen: () => import('./PromotionsOverride').then((file) => file.PromotionsOverrideScreen),
    },
  },
});
