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
  /** Draws it at 80% of its size. The area for fingers stays the same. */
  isSmall?: boolean;
  style?: StyleProp<ViewStyle>;
  accessibilityLabel?: string;
  ref?: Ref<View>;
}

/** Limits its growth, so that it isn't higher than the text beside it, and leaves most of the row to that. */
const MOST_GROWTH = 1.5;

/** A switch that only shows `value`. A press reports the other state, and the owner must pass that back. */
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
      // If it only shows a state, the tab key skips it.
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
