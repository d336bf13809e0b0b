/*
 * Offers the personalized first run as a tour that can begin by itself, and marks the device when
 * it ends, so that it isn't offered there again.
 */
import { GlobalPreferenceKeys, useGlobalPreferences, useHasSeenOnboardingOnDevice } from '../../data';
import type { UseFlow } from '../flows/flow';
import { useIsFirstRunDue, useIsPersonalizationOBEEligible } from './eligibility';
import { endFirstRun, firstRunSeries } from './firstRunFlow';

const screen = 'PersonalizedOnboarding';
const series = firstRunSeries(screen);

export const usePersonalizationOnboardingFlow: UseFlow = () => {
  const preferences = useGlobalPreferences();
  const isDue = useIsFirstRunDue();
  const hasDeviceSeen = useHasSeenOnboardingOnDevice();
  // Anything but true, such as an undefined answer, counts as not eligible.
  const isEligible = useIsPersonalizationOBEEligible() === true;
  return {
    shouldActivate: isDue && !hasDeviceSeen && isEligible,
    series,
    onComplete(tour) {
      // Also set when the tour is closed early.
      preferences.setValue(true, GlobalPreferenceKeys.OnboardingSeenOnDevice);
      endFirstRun(screen, tour);
    },
  };
};
