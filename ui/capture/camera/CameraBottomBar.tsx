/*
 * Lays out the controls at the edge of a camera screen and supplies two of the buttons that can go
 * there. The bar wraps its children in cells of equal flex, so their order decides what stands at
 * the start, in the middle and at the end. The buttons hold no state: the caller passes in what is
 * disabled and what a press does, and the colours come from the camera part of the theme.
 */
import { Children, type ReactNode } from 'react';
import { Pressable, StyleSheet, TouchableOpacity, type TouchableOpacityProps, View } from 'react-native';
import { I18NTable, translate } from '../../i18n';
import {
  barFontScale,
  corners,
  fonts,
  HalcyonText,
  heldOpacity,
  space,
  useIsDeviceLandscape,
  useSafeAreaInsets,
  useTheme,
} from '../../kit';

/**
 * Three cells of one size, so that the middle one stays in the middle. Where the screen is wider than high, they stand at
 * its end.
 */
export function CameraBottomBar({ children }: { children: ReactNode }) {
  const { bottom, right } = useSafeAreaInsets();
  const isLandscape = useIsDeviceLandscape();
  // Children.map also calls back for a null or false child, so a button left out by a condition
  // keeps an empty cell and the others don't move. A fragment counts as one child and gets one
  // cell for all it holds.
  return (
    <View
      style={
        isLandscape
          ? [styles.side, { paddingEnd: right }]
          : [styles.bar, { paddingBottom: bottom + space.lg }]
      }
    >
      {Children.map(children, (child) => (
        <View style={styles.cell}>{child}</View>
      ))}
    </View>
  );
}

/**
 * The caller's props are spread before style, so a style passed in has no effect, while role and
 * activeOpacity can be replaced. The disabled prop goes to the touchable and also picks the colour
 * of the title.
 */
export function CameraTextButton({ title, ...touchable }: TouchableOpacityProps & { title: string }) {
  const { actionColor, disabledColor } = useTheme().camera;
  return (
    <TouchableOpacity role="button" activeOpacity={heldOpacity} {...touchable} style={styles.button}>
      <HalcyonText
        look="name"
        numberOfLines={1}
        maxFontSizeMultiplier={barFontScale}
        style={[fonts.main.semiBold, { color: touchable.disabled ? disabledColor : actionColor }]}
      >
        {title}
      </HalcyonText>
    </TouchableOpacity>
  );
}

export function CameraCaptureButton({ disabled, onPress }: { disabled: boolean; onPress(): void }) {
  const { ringColor } = useTheme().camera;
  return (
    <Pressable
      role="button"
      accessibilityLabel={translate(I18NTable.Camera, 'cameraCaptureButton')}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.capture,
        { borderColor: ringColor, opacity: disabled ? 0.4 : 1 },
        pressed && { backgroundColor: ringColor },
      ]}
    />
  );
}

/**
 * With column-reverse the first child stands at the bottom in landscape, and the last one at the
 * top.
 */
const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', paddingTop: space.lg, minHeight: 92 },
  side: { flexDirection: 'column-reverse', width: 104, paddingVertical: space.lg },
  cell: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  capture: { width: 60, height: 60, borderRadius: corners.round, borderWidth: 4 },
  button: { minHeight: 44, minWidth: 44, paddingHorizontal: space.md, justifyContent: 'center' },
});
