/*
 * Ties a tooltip on the profile banner to two conditions: it is still due, and the drawer is open.
 */
import { useNavigator } from '../../app/navigation/controller';
import { recordClientEvent, UserPreferenceKeys, useContextualTooltip } from '../../data';
import { PromotionID } from '../../data/promotionIDs';
import { I18NTable, translate } from '../../i18n';
import { TooltipLocation, useSimpleTooltip } from '../../kit';

/** Once tells people who know the older app where they change accounts. */
export function useProfileBannerTooltip(): void {
  const isDrawerOpen = useNavigator().drawer.use();
  const [isDue, markShown] = useContextualTooltip(
    UserPreferenceKeys.MultipleAccountsContextualTooltipShown,
    PromotionID.MultipleAccountsContextualTooltipShown,
  );
  useSimpleTooltip(TooltipLocation.ProfileBanner, isDue && isDrawerOpen, {
    body: translate(I18NTable.ExistingUserOnboardingExperience, 'multipleAccountsContextualTooltip'),
    delay: 300,
    // Showing only records an event. It is the dismissal that calls markShown, so a tooltip that
    // appeared but wasn't dismissed isn't marked from here.
    onShow: () =>
      recordClientEvent({
        category: 'help',
        action: 'view',
        label: 'main-nav>existing-user-account-tooltip',
      }),
    onDismiss: markShown,
  });
}
