import { useEffect } from 'react';
import { isFirstRunAhead } from '../../base/firstRunAhead';
import { loadAhead } from '../../base/loading';
import { useRadicalOBEFlow } from '../permissions/useRadicalOBEFlow';
import { useGamificationFlow } from './useGamificationFlow';
import { usePersonalizationOnboardingFlow } from './usePersonalizationOnboardingFlow';

const getFirstRun = () => Promise.all([import('../flows/FlowManager'), import('./OnboardingController')]);

/** Draws nothing. It tells, while the account comes down, whether a first run will begin by itself. */
export function FirstRunLookout(): null {
  const flows = [useGamificationFlow(), useRadicalOBEFlow(), usePersonalizationOnboardingFlow()];
  const isAhead = flows.some(({ shouldActivate }) => shouldActivate);
  useEffect(() => {
    isFirstRunAhead.set(isAhead);
    if (isAhead) loadAhead(getFirstRun);
  }, [isAhead]);
  return null;
}
