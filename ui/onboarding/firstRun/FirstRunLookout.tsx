/*
 * Gathers the answers of three flows into one: whether a first run is about to begin, published
 * through isFirstRunAhead. As long as the facts are incomplete it says yes. An expected first run
 * also gets its modules loaded ahead, while a settled no is stored through setHasNoneAhead.
 */
import { useContext, useEffect } from 'react';
import { isFirstRunAhead } from '../../base/firstRunAhead';
import { loadAhead } from '../../base/loading';
import { CadenzoContext, CadenzoPropState, useHasNoFirstRunAheadU } from '../../data';
import { SyncProgressContext } from '../../kit';
import { useRadicalOBEFlow } from '../permissions/useRadicalOBEFlow';
import {
  useHasAccountSeenAnyOBE,
  useIsWithinADayOfCreation,
  useUserCreatedAfterGeneralAvailability,
} from './eligibility';
import { useGamificationFlow } from './useGamificationFlow';
import { usePersonalizationOnboardingFlow } from './usePersonalizationOnboardingFlow';

const getFirstRun = () => Promise.all([import('../flows/FlowManager'), import('./OnboardingController')]);

/** Whether everything that decides about a first run is known, or no longer matters. */
function useIsKnown(): boolean {
  const isComplete = useContext(SyncProgressContext).syncPercent === 100;
  const isServiceHeard = useContext(CadenzoContext).cadenzoPropState === CadenzoPropState.ValidFetched;
  const isAgeKnown = useUserCreatedAfterGeneralAvailability() !== undefined;
  const isSeenKnown = !useHasAccountSeenAnyOBE().loading;
  // An account that is certainly older than a day settles the question alone, whatever the other
  // four facts are. The comparison with false matters, since an undefined age must not count as
  // old.
  return useIsWithinADayOfCreation() === false || (isComplete && isServiceHeard && isAgeKnown && isSeenKnown);
}

/** Draws nothing. While the account is being downloaded, it finds out whether a first run will begin by itself. */
export function FirstRunLookout(): null {
  const flows = [useGamificationFlow(), useRadicalOBEFlow(), usePersonalizationOnboardingFlow()];
  const isAhead = flows.some(({ shouldActivate }) => shouldActivate);
  const isKnown = useIsKnown();
  const setHasNoneAhead = useHasNoFirstRunAheadU(true);
  useEffect(() => {
    // A flow that wants to start wins even before all is known. With no such flow the value is
    // true while isKnown is false, and becomes false with it.
    isFirstRunAhead.set(isAhead || !isKnown);
    if (isAhead) loadAhead(getFirstRun);
    else if (isKnown) setHasNoneAhead(true);
  }, [isAhead, isKnown, setHasNoneAhead]);
  return null;
}
