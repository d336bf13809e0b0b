import { useIsGamificationOBEEligible } from '../onboarding/firstRun/eligibility';
import { getWidgetLabel } from './kinds';

/** Returns how each kind of widget is called for this user. */
export function useWidgetLabels(): (kind: string) => string {
  const hasGoals = useIsGamificationOBEEligible();
  return (kind) => getWidgetLabel(kind, hasGoals);
}
