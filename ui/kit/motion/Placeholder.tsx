import { type ComponentType, type ReactNode, useEffect, useRef } from 'react';
import { Animated, type StyleProp, View, type ViewStyle } from 'react-native';
import { useNativeDriver } from '../animation';
import { useFontScale } from '../environment';
import { loadingLineStyle } from '../theme';
import { useTheme } from '../theme/ThemeProvider';

interface ShimmerProps {
  duration?: number;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}
/** Its content comes and goes while something loads. */
export function Fade({ duration = 700, style, children }: ShimmerProps) {
  const opacity = useRef(new Animated.Value(1)).current;
  useEffect(() => {
    // One round goes from 1 to 0.45 and back to 1, which takes twice `duration`, 1400 ms by
    // default. It ends where it began, so the loop restarts without a jump.
    const fade = Animated.loop(
      Animated.sequence([
        Animated.timing(opacity, { toValue: 0.45, duration, useNativeDriver }),
        Animated.timing(opacity, { toValue: 1, duration, useNativeDriver }),
      ]),
    );
    fade.start();
    return () => fade.stop();
  }, [duration, opacity]);
  return <Animated.View style={[style, { opacity }]}>{children}</Animated.View>;
}

interface PlaceholderProps {
  /**
   * Has to apply the `style` it gets, as that makes the row. Without one a plain `View` does so
   * and nothing moves.
   */
  Animation?: ComponentType<ShimmerProps>;
  Left?: ComponentType;
  Right?: ComponentType;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}
/** Stands where something will be, in about its shape. */
export function Placeholder({ Animation = View, Left, Right, style, children }: PlaceholderProps) {
  return (
    <View aria-hidden style={style}>
      <Animation style={{ flexDirection: 'row' }}>
        {Left && <Left />}
        <View style={{ flex: 1 }}>{children}</View>
        {Right && <Right />}
      </Animation>
    </View>
  );
}

interface LineProps {
  /** In percent of the placeholder. */
  width?: number;
  /** Grows with the font size, like the text that will stand here. */
  height?: number;
  color?: string;
  style?: StyleProp<ViewStyle>;
}
export function PlaceholderLine({ width = 100, height = loadingLineStyle.height, color, style }: LineProps) {
  const { shimmerColorSecondary } = useTheme().loadingState;
  // Text set smaller than normal doesn't shrink the line: a scale of 0.8 counts as 1, while 1.5
  // turns the margin of 5 into 7.5.
  const scale = Math.max(1, useFontScale());
  return (
    <View
      style={[
        loadingLineStyle,
        { width: `${width}%`, height: height * scale, marginVertical: 5 * scale },
        { backgroundColor: color ?? shimmerColorSecondary },
        style,
      ]}
    />
  );
}
