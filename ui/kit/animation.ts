import { I18nManager, LayoutAnimation } from 'react-native';

/** Browsers have no animation thread of their own for it; asking for one only logs a warning. */
export const useNativeDriver = false;

/**
 * Fingers and `translateX` count from left to right, while screens are laid out from the start to the end of a line. By this
 * factor one becomes the other.
 */
export const towardsEnd = (): 1 | -1 => (I18nManager.isRTL ? -1 : 1);

/** How the rows under one that opens or closes make room. */
export const ExpandableRowLayoutAnimation = LayoutAnimation.create(250, 'easeInEaseOut', 'opacity');

/** Call it right before the change: views then move to their new places, and new ones fade in. */
export const animateNextLayout = (duration = 300): void =>
  LayoutAnimation.configureNext(LayoutAnimation.create(duration, 'easeInEaseOut', 'opacity'));
