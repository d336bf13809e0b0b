import { useIsGamificationOBEEligible, useIsPersonalizationOBEEligible } from '../firstRun/eligibility';

/** Who was asked at the beginning what the app is for is shown what to try next. */
export function useHasChecklist(): boolean {
  const isPersonal = useIsPersonalizationOBEEligible() === true;
  return useIsGamificationOBEEligible() || isPersonal;
}
