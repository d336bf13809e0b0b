/*
 * Lays out the frame around a screen's contents: a column of limited width, the same column inside
 * the safe area, a status bar in the theme's style and a listener for touches. The safe-area view
 * wraps the plain readable one, and both hand the background colour of their style on to the view
 * inside.
 */
import type { ReactNode } from 'react';
import { SafeAreaView, StatusBar, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useTraitCollection } from './environment';
import { isTesting } from './testing';
import { useTheme } from './theme/ThemeProvider';

interface FrameProps {
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/** Limits the width of its contents, so that lines stay easy to read. */
export function ReadableContentGuideView({ style, children }: FrameProps) {
  const { isHorizontalSizeCompact } = useTraitCollection();
  // Flattening an absent style can yield undefined, hence the empty object. The colour is then
  // undefined as well, and the inner view sets none.
  const { backgroundColor } = StyleSheet.flatten(style) ?? {};
  return (
    <View style={style}>
      <View style={[{ flex: 1, backgroundColor }, isHorizontalSizeCompact ? styles.full : styles.readable]}>
        {children}
      </View>
    </View>
  );
}

export function SafeAreaReadableContentGuideView({ style, children }: FrameProps) {
  if (isTesting()) return <View style={style}>{children}</View>;
  const { backgroundColor } = StyleSheet.flatten(style) ?? {};
  return (
    <SafeAreaView style={style}>
      <ReadableContentGuideView style={{ flex: 1, backgroundColor }}>{children}</ReadableContentGuideView>
    </SafeAreaView>
  );
}

export function ThemedStatusBar({ hidden }: { hidden?: boolean }) {
  const { statusBarStyle } = useTheme();
  return <StatusBar translucent backgroundColor="transparent" barStyle={statusBarStyle} hidden={hidden} />;
}

/** Reports each touch within it, without taking the touch away from its target. */
export const RootViewFirstResponderCaptureListener = ({
  onFirstResponderCapture,
  style,
  children,
}: FrameProps & { onFirstResponderCapture: () => void }) => (
  <View
    style={style ?? { flex: 1 }}
    onStartShouldSetResponderCapture={() => {
      onFirstResponderCapture();
      // The capture phase asks the outer view first. Returning true would make this view the
      // responder, and the controls inside would get no press.
      return false;
    }}
  >
    {children}
  </View>
);

/**
 * The limit shows on wide windows: at 1400 the column is 1024 wide with 188 on either side.
 */
const styles = StyleSheet.create({
  full: { width: '100%' },
  readable: { width: '100%', maxWidth: 1024, alignSelf: 'center', flexDirection: 'row' },
});
