import { useIsGamificationOBEEligible } from '../onboarding/firstRun/eligibility';
import { getWidgetLabel } from './kinds';

/** Returns a function for the name of each kind of widget, which may depend on the user. */
export function useWidgetLabels(): (kind: string) => string {
  const hasGoals = useIsGamificationOBEEligible();
  return (kind) => getWidgetLabel(kind, hasGoals);
}
