import { useTraitCollection } from '../../kit';

/** One row of tools above the keyboard, in points. */
export const singleObjectBarHeight = 50;
/** The row of tabs above it makes it two. */
export const doubleObjectBarHeight = 2 * singleObjectBarHeight;

/** Whether the window is a phone's. In a larger one, the bar has more buttons, and the first one shows its name. */
export function useIsBarShort(): boolean {
  const { isHorizontalSizeCompact, isVerticalSizeCompact } = useTraitCollection();
  return isHorizontalSizeCompact || isVerticalSizeCompact;
}
export const useInsertButtonWidth = (): number => (useIsBarShort() ? 48 : 120);
