/*
 * Ties a stored preference to the tooltip at the search suggestions: the preference says whether
 * it is due, and dismissing it marks it as shown.
 */
import { recordClientEvent, UserPreferenceKeys, useContextualTooltip } from '../../../data';
import { PromotionID } from '../../../data/promotionIDs';
import { I18NTable, translate } from '../../../i18n';
import { TooltipLocation, useSimpleTooltip } from '../../../kit';

/** Once tells people who know the older app that searches can be narrowed down. */
export function useSearchSuggestionsTooltip(): void {
  const [isDue, markShown] = useContextualTooltip(
    UserPreferenceKeys.SearchFilterContextualTooltipShown,
    PromotionID.SearchFilterContextualTooltipShown,
  );
  useSimpleTooltip(TooltipLocation.SearchSuggestions, isDue, {
    body: translate(I18NTable.ExistingUserOnboardingExperience, 'searchFilterContextualTooltip'),
    delay: 300,
    // Showing only records an event. The preference isn't marked until onDismiss.
    onShow: () =>
      recordClientEvent({ category: 'help', action: 'view', label: 'search>existing-user-filter-tooltip' }),
    onDismiss: markShown,
  });
}
