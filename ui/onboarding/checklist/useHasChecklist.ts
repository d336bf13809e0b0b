import { useIsGamificationOBEEligible, useIsPersonalizationOBEEligible } from '../firstRun/eligibility';

/** The checklist is for users whose first run asked what they use the app for. */
export function useHasChecklist(): boolean {
  const isPersonal = useIsPersonalizationOBEEligible() === true;
  return useIsGamificationOBEEligible() || isPersonal;
}
