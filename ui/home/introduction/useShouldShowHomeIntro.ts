/*
 * Decides whether the introduction to Home is due, from the feature flag, the age of the account,
 * the promotion's count, the tour gate and the focus. Values that aren't known yet count as a no,
 * so the introduction can't flash up while data loads. The answer is worked out anew at each
 * drawing.
 */
import { useContext } from 'react';
import { useIsFocused } from '../../app/navigation/controller';
import { OnboardingGateContext } from '../../app/shell/later';
import {
  featuresEnabled,
  PromotionID,
  usePromotionCount,
  userCreatedTimeQuery,
  useSubscription,
} from '../../data';

/** Accounts made later have never known the app without Home. */
const HOME_GA_DATE = new Date(2021, 11, 31).getTime();

/** Nothing while it isn't known. */
function useUserCreatedAfterHomeGA(): boolean | undefined {
  const { data: created } = useSubscription(userCreatedTimeQuery);
  // Comparing undefined as a number would give false and pass for an old account, so the unknown
  // state is kept apart. An account made at noon on 31 December 2021 is already a newcomer.
  return created === undefined ? undefined : Number(created) > HOME_GA_DATE;
}

export function useShouldShowHomeIntro(): boolean {
  const isNewcomer = useUserCreatedAfterHomeGA();
  const count = usePromotionCount(PromotionID.HomeIntroduction);
  const { isExistingUserTourOn } = useContext(OnboardingGateContext);
  const isFocused = useIsFocused();
  return (
    featuresEnabled.home &&
    isNewcomer === false &&
    count !== undefined &&
    count <= 0 &&
    isExistingUserTourOn === false &&
    isFocused
  );
}
