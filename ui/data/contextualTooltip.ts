import { useCallback } from 'react';
import { UserPreferenceKeys, usePreference, useUserPreferences } from './preferences';
import { PromotionID } from './promotionIDs';
import { updatePromotionStatus, useHasPromotionCount } from './promotions';

/** Whether a hint that is shown once is due, and what records that it was shown, for all devices of the account. */
export function useContextualTooltip(preferenceKey: string, promotion: PromotionID): [boolean, () => void] {
  const preferences = useUserPreferences();
  const isWelcomeSeenHere = usePreference(UserPreferenceKeys.ModalSeriesShown, Boolean);
  const isWelcomeSeen = useHasPromotionCount(PromotionID.OBEExistingUsers, false) || isWelcomeSeenHere;
  const isShownHere = usePreference(preferenceKey, Boolean);
  const isShown = useHasPromotionCount(promotion, true);
  const areAllShown = useHasPromotionCount(PromotionID.OBEExistingUsersAndAllTooltips, true);
  const markShown = useCallback(() => {
    preferences.setValue(true, preferenceKey);
    void updatePromotionStatus(promotion);
  }, [preferences, preferenceKey, promotion]);
  return [isWelcomeSeen && !isShownHere && !isShown && !areAllShown, markShown];
}
