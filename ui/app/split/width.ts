/**
 * Gives the master column 40% of its container, at most 346: 800 gives 320, 1000 gives 346.
 */
export const maxSplitViewMasterWidth = 346;
export const splitViewMasterPercentage = 0.4;
export const splitViewMasterWidthForContainerWidth = (width: number): number =>
  Math.min(width * splitViewMasterPercentage, maxSplitViewMasterWidth);
