import { useContext, useEffect } from 'react';
import { recordClientEvent, UserPreferenceKeys, useContextualTooltip } from '../../../data';
import { PromotionID } from '../../../data/promotionIDs';
import { I18NTable, translate } from '../../../i18n';
import { SimpleTooltipBody, TooltipContext, TooltipLocation } from '../../../kit';

/** Once tells people who know the older app that searches can be narrowed down. */
export function useSearchSuggestionsTooltip(): void {
  const { showTooltip, hideTooltip } = useContext(TooltipContext);
  const [isDue, markShown] = useContextualTooltip(
    UserPreferenceKeys.SearchFilterContextualTooltipShown,
    PromotionID.SearchFilterContextualTooltipShown,
  );
  useEffect(() => {
    if (!isDue) return;
    const timer = setTimeout(() => {
      const label = 'search>existing-user-filter-tooltip';
      recordClientEvent({ category: 'help', action: 'view', label });
      const dismiss = () => {
        hideTooltip(TooltipLocation.SearchSuggestions);
        markShown();
      };
      const body = translate(I18NTable.ExistingUserOnboardingExperience, 'searchFilterContextualTooltip');
      showTooltip(TooltipLocation.SearchSuggestions, SimpleTooltipBody, {
        onPressOutside: dismiss,
        componentProps: { body, onPress: dismiss },
      });
    }, 300);
    return () => clearTimeout(timer);
  }, [isDue, markShown, showTooltip, hideTooltip]);
}
