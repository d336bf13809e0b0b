/*
 * Draws a round, pressable icon and shows that it is held in one of two ways. A pressed colour
 * replaces the background; without one, the opacity falls to 0.85.
 */
import { Pressable, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { corners, type IconComponent, shadows } from '../kit';

interface Props {
  icon: IconComponent;
  iconColor: string;
  color: string;
  /** Without one the button dims while it is held. */
  pressedColor?: string;
  /**
   * Counts only without a pressedColor; false then turns the dimming off too.
   */
  hasOpacity?: boolean;
  /**
   * Both width and height, 48 if absent. The icon isn't given this number.
   */
  size?: number;
  role?: 'button' | 'menuitem';
  isExpanded?: boolean;
  onPress: () => void;
  accessibilityLabel: string;
  /**
   * Comes last in the style list, so it can override the size, background and dimming.
   */
  style?: StyleProp<ViewStyle>;
  testID?: string;
}
/** A round button that floats over the screen. */
export function ButtonItem({
  icon: Icon,
  iconColor,
  color,
  pressedColor,
  hasOpacity = true,
  size = 48,
  role = 'button',
  isExpanded,
  onPress,
  accessibilityLabel,
  style,
  testID,
}: Props) {
  return (
    <Pressable
      role={role}
      accessibilityLabel={accessibilityLabel}
      aria-expanded={isExpanded}
      onPress={onPress}
      style={({ pressed }) => [
        styles.button,
        { width: size, height: size, backgroundColor: (pressed && pressedColor) || color },
        pressed && !pressedColor && hasOpacity && { opacity: 0.85 },
        style,
      ]}
      testID={testID}
    >
      <Icon color={iconColor} />
    </Pressable>
  );
}
const styles = StyleSheet.create({
  button: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: corners.round,
    ...shadows.low,
  },
});
