import { host } from '../../kit';

/** One row of tools above the keyboard, in points. */
export const singleObjectBarHeight = 50;
/** The row of tabs above it makes it two. */
export const doubleObjectBarHeight = 2 * singleObjectBarHeight;

export const insertButtonWidth = (): number => (host().device.isTablet ? 120 : 48);
