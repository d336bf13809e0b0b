/*
 * Draws a small pill around its children and takes it away again if they turn out too tall for it.
 * The text is laid out once, its height goes into state, and the next render compares that with
 * the height of one line at the current text scale. The counter is a thin wrapper that shortens
 * its number and leaves the rest to the pill.
 */
import { type ReactNode, useState } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { isAndroid } from '../../base/host';
import { HalcyonText, useTextScale } from '../text';
import { Colors, looks } from '../theme';
import { useTheme } from '../theme/ThemeProvider';

interface BadgeProps {
  style?: StyleProp<ViewStyle>;
  contentStyle?: StyleProp<TextStyle>;
  /** How much larger its text may get. */
  maxFontSizeMultiplier?: number;
  children: ReactNode;
}

/** A pill that hides if there isn't enough room, which shows by its text needing a second line. */
export function Badge({ style, contentStyle, maxFontSizeMultiplier, children }: BadgeProps) {
  const colors = useTheme().badge;
  const scale = useTextScale({ maxFontSizeMultiplier });
  // Keeps the first height reported, as the updater ignores later ones. Until then it's undefined
  // and the pill is drawn, because without a layout there would be nothing to measure.
  const [measured, setMeasured] = useState<number>();
  const { height, lineHeight, fontSize } = StyleSheet.flatten(contentStyle) ?? {};
  const expected = height ?? lineHeight ?? fontSize;
  // With a line height of 16 and a scale of 1, one line gives 16 / 2 = 8 and stays, while two give
  // 32 / 2 = 16 and hide the pill. If `contentStyle` has no numeric height, line height or font
  // size, it isn't hidden.
  if (measured && typeof expected === 'number' && measured / 2 >= expected * scale) return null;
  return (
    <View
      style={[
        styles.pill,
        { borderRadius: 10 * scale, minWidth: 20 * scale, minHeight: 20 * scale },
        { backgroundColor: colors.backgroundColor },
        style,
      ]}
    >
      <HalcyonText
        maxFontSizeMultiplier={maxFontSizeMultiplier}
        style={[styles.text, { color: isAndroid() ? Colors.Gray30 : colors.textColor }, contentStyle]}
        onLayout={({ nativeEvent }) => setMeasured((first) => first ?? nativeEvent.layout.height)}
      >
        {children}
      </HalcyonText>
    </View>
  );
}

interface BadgeCountProps extends Omit<BadgeProps, 'children'> {
  /**
   * 99 is shown as it is, 100 and above as "99+".
   */
  count: number;
}
export const BadgeCount = ({ count, ...rest }: BadgeCountProps) => (
  <Badge {...rest}>{count < 100 ? count : '99+'}</Badge>
);

const styles = StyleSheet.create({
  pill: {
    paddingHorizontal: 6,
    alignItems: 'center',
    justifyContent: 'center',
  },
  text: { ...looks.detail, fontVariant: ['tabular-nums'] },
});
