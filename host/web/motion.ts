/** The device's user wants things to be in their places, not to travel there. */
export const isMotionReduced = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches;
