import { LayoutAnimation } from 'react-native';

/** Browsers have no animation thread of their own for it; asking for one only logs a warning. */
export const useNativeDriver = false;

/** How the rows under one that opens or closes make room. */
export const ExpandableRowLayoutAnimation = LayoutAnimation.create(250, 'easeInEaseOut', 'opacity');

/** Call it right before the change: views then move to their new places, and new ones fade in. */
export const animateNextLayout = (duration = 300): void =>
  LayoutAnimation.configureNext(LayoutAnimation.create(duration, 'easeInEaseOut', 'opacity'));
