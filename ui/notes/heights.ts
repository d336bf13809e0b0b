/** Rows have fixed heights, so that a list of any length knows the place of each without drawing it. */
const byFlag = (set: number, clear: number) => (isImageOrTextEnabled: boolean) =>
  isImageOrTextEnabled ? set : clear;
export const noteRowSmallHeight = byFlag(87, 78);
export const noteRowMedHeight = byFlag(160, 91);
export const noteRowCardHeight = byFlag(240, 189);
export const scaledHeight = (height: number, fontScale: number): number => height * Math.max(1, fontScale);
