/*
 * Turns a condition into a hint on screen: the effect waits out the delay, calls onShow, then
 * hands SimpleTooltipBody to the tooltip context.
 */
import { useContext, useEffect } from 'react';
import { currentFlow, Flows } from '../../base/onboardingFlow';
import { useLatest } from '../../base/timing';
import { TooltipContext } from './TooltipProvider';
import { SimpleTooltipBody } from './tooltipBodies';
import type { TooltipLocation } from './tooltipTypes';

interface Hint {
  body: string;
  /** In milliseconds. */
  delay?: number;
  onShow?: () => void;
  onDismiss?: () => void;
}
/** Shows a short hint once it is due and no tour runs; a touch on it or beside it ends it. */
export function useSimpleTooltip(location: TooltipLocation, isDue: boolean, hint: Hint): void {
  const { showTooltip, hideTooltip } = useContext(TooltipContext);
  // Read when the hint appears or ends, so new words or callbacks don't restart a running timer; a
  // changed delay does.
  const latest = useLatest(hint);
  const { delay } = hint;
  const isFree = currentFlow.use() === Flows.None;
  useEffect(() => {
    if (!isDue || !isFree) return;
    const show = () => {
      const { body, onShow } = latest.current;
      const dismiss = () => {
        hideTooltip(location);
        latest.current.onDismiss?.();
      };
      onShow?.();
      showTooltip(location, SimpleTooltipBody, {
        onPressOutside: dismiss,
        componentProps: { body, onPress: dismiss },
      });
    };
    // Undefined and 0 both show at once. With 500, a cleanup after 300 cancels the hint; one
    // already shown is left up.
    if (!delay) return show();
    const timer = setTimeout(show, delay);
    return () => clearTimeout(timer);
  }, [location, isDue, isFree, delay, latest, showTooltip, hideTooltip]);
}
