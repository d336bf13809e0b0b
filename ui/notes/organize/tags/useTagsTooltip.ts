import { UserPreferenceKeys, useContextualTooltip } from '../../../data';
import { PromotionID } from '../../../data/promotionIDs';
import { I18NTable, translate } from '../../../i18n';
import { TooltipLocation, useSimpleTooltip } from '../../../kit';

/** Whether people are still to be told how tags are organized, and what records that they were. */
export const useTagsTooltip = () =>
  useContextualTooltip(UserPreferenceKeys.TagsContextualTooltipShown, PromotionID.TagsContextualTooltipShown);

/** Shows the hint at the tag row that asks for it. */
export const useTagCellTooltips = (isEnabled: boolean, onDismiss?: () => void): void =>
  useSimpleTooltip(TooltipLocation.TagRow, isEnabled, {
    body: translate(I18NTable.ExistingUserOnboardingExperience, 'tagsContextualTooltip'),
    ...(onDismiss && { onDismiss }),
  });
