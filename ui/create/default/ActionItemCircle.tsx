/*
 * Draws one menu item as an icon in a ringed circle with a shrinkable label below. Colours come
 * from the theme unless the caller gives its own, and a press goes straight to the caller's
 * handler.
 */
import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { corners, type IconComponent, space, useTheme } from '../../kit';
import { ShrinkableText } from './ShrinkableText';

interface Props {
  icon: IconComponent;
  borderColor?: string;
  iconColor?: string;
  onPress: () => void;
  label: string;
  accessibilityLabel: string;
  style?: StyleProp<ViewStyle>;
}
/**
 * The pressed state arrives through the function child, so only the circle is highlighted, though
 * the whole item, label included, takes the press.
 */
export function ActionItemCircle({
  icon: Icon,
  borderColor,
  iconColor,
  onPress,
  label,
  accessibilityLabel,
  style,
}: Props) {
  const { creationButtons, list } = useTheme();
  const colors = creationButtons.defaultButton;
  return (
    <Pressable
      role="menuitem"
      accessibilityLabel={accessibilityLabel}
      onPress={onPress}
      style={[styles.item, style]}
    >
      {({ pressed }) => (
        <>
          <View
            style={[
              styles.circle,
              { borderColor: borderColor ?? colors.buttonBorderColor },
              pressed && { backgroundColor: list.highlightColor },
            ]}
          >
            <Icon color={iconColor ?? colors.buttonTint} />
          </View>
          <ShrinkableText style={[styles.label, { color: colors.labelColor }]}>{label}</ShrinkableText>
        </>
      )}
    </Pressable>
  );
}
/**
 * A circle of 48 in an item of 72 leaves 12 on each side, while the label may use the full 72. The
 * row width in BottomsUpButton counts with the same 72.
 */
const styles = StyleSheet.create({
  item: { width: 72, alignItems: 'center', gap: space.xs },
  circle: {
    width: 48,
    height: 48,
    borderRadius: corners.round,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
  label: { maxWidth: 72, textAlign: 'center' },
});
