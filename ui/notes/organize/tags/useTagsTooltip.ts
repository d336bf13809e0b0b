import { useContext, useEffect } from 'react';
import { UserPreferenceKeys, useContextualTooltip } from '../../../data';
import { PromotionID } from '../../../data/promotionIDs';
import { I18NTable, translate } from '../../../i18n';
import { SimpleTooltipBody, TooltipContext, TooltipLocation, useLatest } from '../../../kit';

/** Whether people are still to be told how tags are organized, and what records that they were. */
export const useTagsTooltip = () =>
  useContextualTooltip(UserPreferenceKeys.TagsContextualTooltipShown, PromotionID.TagsContextualTooltipShown);

/** Shows the hint at the tag row that asks for it. */
export function useTagCellTooltips(isEnabled: boolean, onDismiss?: () => void): void {
  const { showTooltip, hideTooltip } = useContext(TooltipContext);
  const latest = useLatest(onDismiss);
  useEffect(() => {
    if (!isEnabled) return;
    const dismiss = () => {
      hideTooltip(TooltipLocation.TagRow);
      latest.current?.();
    };
    const body = translate(I18NTable.ExistingUserOnboardingExperience, 'tagsContextualTooltip');
    showTooltip(TooltipLocation.TagRow, SimpleTooltipBody, {
      onPressOutside: dismiss,
      componentProps: { body, onPress: dismiss },
    });
  }, [isEnabled, showTooltip, hideTooltip, latest]);
}
