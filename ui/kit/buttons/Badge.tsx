import { type ReactNode, useState } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { useFontScale } from '../environment';
import { isAndroid } from '../host';
import { HalcyonText } from '../text';
import { Colors } from '../theme';
import { useTheme } from '../theme/ThemeProvider';

interface BadgeProps {
  style?: StyleProp<ViewStyle>;
  contentStyle?: StyleProp<TextStyle>;
  children: ReactNode;
}

/** A pill that gives way: it hides when its text has wrapped onto a second line. */
export function Badge({ style, contentStyle, children }: BadgeProps) {
  const colors = useTheme().badge;
  const fontScale = useFontScale();
  const [measured, setMeasured] = useState<number>();
  const { height, lineHeight, fontSize } = StyleSheet.flatten(contentStyle) ?? {};
  const expected = height ?? lineHeight ?? fontSize;
  if (measured && typeof expected === 'number' && measured / 2 >= expected * fontScale) return null;
  return (
    <View style={[styles.pill, { backgroundColor: colors.backgroundColor }, style]}>
      <HalcyonText
        style={[styles.text, { color: isAndroid() ? Colors.Gray30 : colors.textColor }, contentStyle]}
        onLayout={({ nativeEvent }) => setMeasured((first) => first ?? nativeEvent.layout.height)}
      >
        {children}
      </HalcyonText>
    </View>
  );
}

interface BadgeCountProps extends Omit<BadgeProps, 'children'> {
  count: number;
}
export const BadgeCount = ({ count, ...rest }: BadgeCountProps) => (
  <Badge {...rest}>{count < 100 ? count : '99+'}</Badge>
);

const styles = StyleSheet.create({
  pill: {
    borderRadius: 10,
    minWidth: 20,
    minHeight: 20,
    paddingHorizontal: 6,
    alignItems: 'center',
    justifyContent: 'center',
  },
  text: { fontSize: 14, fontVariant: ['tabular-nums'] },
});
