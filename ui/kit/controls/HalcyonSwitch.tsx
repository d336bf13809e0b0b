import { type Ref, useEffect, useRef } from 'react';
import { Animated, Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { towardsEnd, useNativeDriver } from '../animation';
import { useFontScale } from '../environment';
import { corners } from '../theme';
import { useTheme } from '../theme/ThemeProvider';

interface HalcyonSwitchProps {
  value: boolean;
  onValueChange?: (value: boolean) => void;
  disabled?: boolean;
  /** Drawn at four fifths of its size. What a finger reaches stays as large. */
  isSmall?: boolean;
  style?: StyleProp<ViewStyle>;
  accessibilityLabel?: string;
  ref?: Ref<View>;
}

/** So that it is never higher than the line beside it, and leaves that most of the row. */
const MOST_GROWTH = 1.5;

/** Shows `value` and nothing else: a press reports the other state, and the owner gives it back. */
export function HalcyonSwitch({
  value,
  onValueChange,
  disabled,
  isSmall = false,
  style,
  accessibilityLabel,
  ref,
}: HalcyonSwitchProps) {
  const { onColor, offColor, thumbColor } = useTheme().switch;
  const scale = Math.min(MOST_GROWTH, Math.max(1, useFontScale())) * (isSmall ? 0.8 : 1);
  const track = [styles.track, { width: 46 * scale, height: 28 * scale }];
  const position = useRef(new Animated.Value(value ? 1 : 0)).current;
  useEffect(() => {
    const slide = Animated.timing(position, { toValue: value ? 1 : 0, duration: 150, useNativeDriver });
    slide.start();
    return () => slide.stop();
  }, [value, position]);
  return (
    <Pressable
      ref={ref}
      role="switch"
      aria-checked={value}
      aria-disabled={disabled}
      accessibilityLabel={accessibilityLabel}
      disabled={disabled}
      // One that only shows a state is no stop on the way by key.
      tabIndex={disabled || !onValueChange ? -1 : 0}
      onPress={() => onValueChange?.(!value)}
      style={[styles.touchArea, disabled && styles.disabled, style]}
    >
      <View style={[track, { backgroundColor: offColor }]}>
        <Animated.View
          style={[StyleSheet.absoluteFill, track, { backgroundColor: onColor, opacity: position }]}
        />
        <Animated.View
          style={[
            styles.thumb,
            { start: 3 * scale, width: 22 * scale, height: 22 * scale, backgroundColor: thumbColor },
            {
              transform: [
                {
                  translateX: position.interpolate({
                    inputRange: [0, 1],
                    outputRange: [0, 18 * scale * towardsEnd()],
                  }),
                },
              ],
            },
          ]}
        />
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  touchArea: { height: 44, minWidth: 44, justifyContent: 'center', alignItems: 'flex-end', flexShrink: 0 },
  track: { borderRadius: corners.round, justifyContent: 'center' },
  thumb: {
    position: 'absolute',
    borderRadius: corners.round,
    boxShadow: '0 1px 3px rgba(0, 0, 0, 0.3)',
  },
  disabled: { opacity: 0.45 },
});
