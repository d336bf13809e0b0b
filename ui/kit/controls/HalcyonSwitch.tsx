import { type Ref, useEffect, useRef } from 'react';
import { Animated, Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { towardsEnd, useNativeDriver } from '../animation';
import { useTheme } from '../theme/ThemeProvider';

interface HalcyonSwitchProps {
  value: boolean;
  onValueChange?: (value: boolean) => void;
  disabled?: boolean;
  style?: StyleProp<ViewStyle>;
  accessibilityLabel?: string;
  ref?: Ref<View>;
}

/** Shows `value` and nothing else: a press reports the other state, and the owner gives it back. */
export function HalcyonSwitch({
  value,
  onValueChange,
  disabled,
  style,
  accessibilityLabel,
  ref,
}: HalcyonSwitchProps) {
  const { onColor, offColor, thumbColor } = useTheme().switch;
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
      <View style={[styles.track, { backgroundColor: offColor }]}>
        <Animated.View
          style={[StyleSheet.absoluteFill, styles.track, { backgroundColor: onColor, opacity: position }]}
        />
        <Animated.View
          style={[
            styles.thumb,
            { backgroundColor: thumbColor },
            {
              transform: [
                {
                  translateX: position.interpolate({
                    inputRange: [0, 1],
                    outputRange: [0, 18 * towardsEnd()],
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
  touchArea: { height: 44, justifyContent: 'center', flexShrink: 0 },
  track: { width: 46, height: 28, borderRadius: 14, justifyContent: 'center' },
  thumb: {
    position: 'absolute',
    start: 3,
    width: 22,
    height: 22,
    borderRadius: 11,
    boxShadow: '0 1px 3px rgba(0, 0, 0, 0.3)',
  },
  disabled: { opacity: 0.45 },
});
