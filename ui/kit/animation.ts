import { I18nManager, LayoutAnimation } from 'react-native';

/** Browsers have no separate thread for animations. Requesting one only logs a warning. */
export const useNativeDriver = false;

/**
 * The positions of fingers and `translateX` are counted from left to right, but screens are laid out in the direction of the
 * text. Multiplying by this factor converts one to the other.
 */
export const towardsEnd = (): 1 | -1 => (I18nManager.isRTL ? -1 : 1);

/** How the rows under one that opens or closes make room. */
export const ExpandableRowLayoutAnimation = LayoutAnimation.create(250, 'easeInEaseOut', 'opacity');

/** Call it right before a change. Views then move to their new places, and new ones fade in. */
export const animateNextLayout = (duration = 300): void =>
  LayoutAnimation.configureNext(LayoutAnimation.create(duration, 'easeInEaseOut', 'opacity'));
