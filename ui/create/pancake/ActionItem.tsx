/*
 * Draws one menu row with an icon and a label, and reports its measured size after layout. The
 * owner can turn the reports of several rows into a common width and height and hand these back as
 * the minimum sizes, which lays the row out again.
 */
import { Pressable, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { barFontScale, corners, fonts, HalcyonText, type IconComponent, space, useTheme } from '../../kit';

interface Props {
  icon: IconComponent;
  label: string;
  accessibilityLabel: string;
  onPress: () => void;
  minWidth?: number;
  maxWidth: number;
  minHeight?: number;
  /**
   * Also called after a layout that the returned sizes caused, so the receiver must stop changing
   * its state once the sizes agree.
   */
  onUpdateSize: (width: number, height: number) => void;
  style?: StyleProp<ViewStyle>;
}
/** A row of the stack; a name that is too long for the widest row takes more lines. */
export function ActionItem({
  icon: Icon,
  label,
  accessibilityLabel,
  onPress,
  minWidth = 150,
  maxWidth,
  minHeight = 40,
  onUpdateSize,
  style,
}: Props) {
  const { backgroundColor, greenIconColor } = useTheme().creationButtons;
  const { textColor, list } = useTheme();
  // The minimum reaches the maximum once some row has needed all the width, such as 310 in a
  // window of 390. Only then may labels wrap and rows grow; before that the height is fixed and
  // the label stays on one line.
  const isWidest = minWidth === maxWidth;
  return (
    <Pressable
      role="menuitem"
      accessibilityLabel={accessibilityLabel}
      onPress={onPress}
      onLayout={({ nativeEvent: { layout } }) => onUpdateSize(layout.width, layout.height)}
      style={({ pressed }) => [
        styles.row,
        { minWidth, maxWidth, backgroundColor: pressed ? list.highlightColor : backgroundColor },
        isWidest ? { minHeight } : { height: minHeight },
        style,
      ]}
    >
      <Icon color={greenIconColor} />
      <HalcyonText
        look="name"
        numberOfLines={isWidest ? undefined : 1}
        maxFontSizeMultiplier={barFontScale}
        style={[fonts.main.semiBold, { flexShrink: 1, color: textColor }]}
      >
        {label}
      </HalcyonText>
    </Pressable>
  );
}
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    paddingHorizontal: space.lg,
    borderRadius: corners.round,
  },
});
