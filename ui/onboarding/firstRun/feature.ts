/*
 * Registers the first run with the app shell: two providers as layers, and two screens as routes
 * on the `over` level.
 */
import { defineFeature } from '../../app/shell/defineFeature';
import { OnboardingProvider } from './OnboardingProvider';
import { PersonalizationOnboardingProvider } from './PersonalizationOnboardingProvider';

declare module '../../base/navigation' {
  interface Routes {
    PersonalizedOnboarding: object;
    GamificationOnboarding: object;
  }
}

export default defineFeature({
  layers: { OnboardingProvider, PersonalizationOnboardingProvider },
  routes: {
    PersonalizedOnboarding: {
      level: 'over',
      // The import sits inside the function, so that the screen's code isn't loaded before it is
      // asked for.
      getScreen: () => import('./PersonalizedOnboarding').then((file) => file.PersonalizedOnboarding),
    },
    GamificationOnboarding: {
      level: 'over',
      getScreen: () => import('./GamificationOnboarding').then((file) => file.GamificationOnboarding),
    },
  },
});
