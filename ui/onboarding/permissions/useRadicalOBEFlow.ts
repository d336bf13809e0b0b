/*
 * Decides whether the plain first run should start, which series it uses, and what is stored at
 * its end. The run must be due, the person eligible, and onboarding not yet seen on this device.
 */
import {
  GlobalPreferenceKeys,
  PromotionID,
  updatePromotionStatus,
  useGlobalPreferences,
  useHasSeenOnboardingOnDevice,
  useUserPreferences,
} from '../../data';
import { host } from '../../kit';
import { useIsFirstRunDue, useIsRadicalOBEEligible } from '../firstRun/eligibility';
import type { UseFlow } from '../flows/flow';
import { phoneSeries, tabletSeries } from './radicalSeries';

/** The plain first run: straight to the first note. */
export const useRadicalOBEFlow: UseFlow = () => {
  const global = useGlobalPreferences();
  const preferences = useUserPreferences();
  const isDue = useIsFirstRunDue();
  const isEligible = useIsRadicalOBEEligible();
  const hasDeviceSeen = useHasSeenOnboardingOnDevice();
  // The tablet series also needs the user preferences, hence the wrapper; the phone series takes
  // the tour alone.
  return {
    shouldActivate: isDue && isEligible && !hasDeviceSeen,
    series: host().device.isTablet ? (tour) => tabletSeries(tour, preferences) : phoneSeries,
    onComplete() {
      void updatePromotionStatus(PromotionID.OnboardingExperienceForNewUsers);
      global.setValue(true, GlobalPreferenceKeys.OnboardingSeenOnDevice);
    },
  };
};
