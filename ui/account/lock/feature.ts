/*
 * Declares the two passcode routes with their parameter types and registers them at the settings
 * level.
 */
import { defineFeature } from '../../app/shell/defineFeature';
import type { ChangePasscodeType } from './PasscodeContext';

declare module '../../base/navigation' {
  interface Routes {
    PasscodeSettings: Record<never, never>;
    PasscodeEntry: { purpose: ChangePasscodeType };
  }
}

export default defineFeature({
  routes: {
    PasscodeSettings: {
      level: 'settings',
      // The dynamic import puts off loading the screen until `getScreen` is called.
      getScreen: () => import('./PasscodeSettings').then((file) => file.PasscodeSettings),
    },
    PasscodeEntry: {
      level: 'settings',
      sample: { purpose: 1 },
      getScreen: () => import('./PasscodeEntryScreen').then((file) => file.PasscodeEntryScreen),
    },
  },
});
