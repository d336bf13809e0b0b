/*
 * Shows a feature bubble at a place of the tour and ties its button to the tour's steps. What the
 * bubble itself needs travels as its props, and the remaining options go to the tooltip unchanged.
 */
import type { Progress, TooltipLocation, TooltipOptions } from '../../kit';
import type { Tour } from '../flows/tour';
import { FeatureTooltip, type FeatureTooltipName } from './FeatureTooltip';

interface Options extends TooltipOptions {
  progress?: Progress;
  cta?: string;
  /**
   * Takes undefined outright, so callers can pass on a handler they may not have.
   */
  onSkip?: (() => void) | undefined;
}
/** Explains a control; the button of the bubble leads to the next step. */
export function pointAt(
  tour: Tour,
  location: TooltipLocation,
  name: FeatureTooltipName,
  { progress, cta, onSkip, ...options }: Options = {},
): void {
  // Hides this bubble before the tour moves on, so it is gone when the next step shows its own.
  const onNext = () => {
    tour.hideTooltip(location);
    tour.next();
  };
  tour.showTooltip(location, FeatureTooltip, {
    ...options,
    componentProps: { name, progress, cta, onSkip, onNext },
  });
}
