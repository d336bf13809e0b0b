/*
 * Pins its children near the bottom centre of the parent, raised by the safe area. While the
 * keyboard is visible it renders nothing, so the children unmount and lose their local state.
 */
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useKeyboardVisible, useSafeAreaInsets } from '../kit';
import { mainToolbarContentHeight } from './MainToolbar';

interface Props {
  bottomOffset?: number;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}
/** Holds a button half over the toolbar, and takes it away while the keyboard shows. */
export function ButtonKeyboardHider({ bottomOffset = 0, style, children }: Props) {
  // Stays above the early return, since hooks must run in the same order on every render.
  const { bottom } = useSafeAreaInsets();
  if (useKeyboardVisible()) return null;
  return (
    <View style={[styles.holder, { bottom: mainToolbarContentHeight - 20 + bottom + bottomOffset }, style]}>
      {children}
    </View>
  );
}
const styles = StyleSheet.create({
  holder: { position: 'absolute', alignSelf: 'center', zIndex: 9, pointerEvents: 'box-none' },
});
