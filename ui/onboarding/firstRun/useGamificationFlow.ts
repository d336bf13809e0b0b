import type { UseFlow } from '../flows/flow';
import { useIsFirstRunDue, useIsGamificationOBEEligible } from './eligibility';
import { endFirstRun, firstRunSeries } from './firstRunFlow';

const screen = 'GamificationOnboarding';
const series = firstRunSeries(screen);

/** Also starts if another account has had its first run on this device. */
export const useGamificationFlow: UseFlow = () => {
  const isDue = useIsFirstRunDue();
  const isEligible = useIsGamificationOBEEligible();
  return {
    shouldActivate: isDue && isEligible,
    series,
    onComplete: (tour) => endFirstRun(screen, tour),
  };
};
