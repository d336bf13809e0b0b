/*
 * Draws one action as a rounded button whose layout depends on the measured height of its label.
 * The two layout flags live in DefaultButtonContext, so a label that is too high in one pill
 * changes the other pills under that provider too.
 */
import { useContext } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import {
  barFontScale,
  corners,
  fonts,
  HalcyonText,
  type IconComponent,
  looks,
  space,
  useTheme,
} from '../../kit';
import { DefaultButtonContext } from './DefaultButtonContext';

const maxLabelHeight = 35;

interface Props {
  icon: IconComponent;
  backgroundColor?: string;
  onPress: () => void;
  label: string;
  accessibilityLabel: string;
}
export function ActionItemPill({ icon: Icon, backgroundColor, onPress, label, accessibilityLabel }: Props) {
  const colors = useTheme().creationButtons.defaultButton;
  const { showPillIcons, twoPillRows, setShowPillIcons, setTwoPillRows } = useContext(DefaultButtonContext);
  /** If a label needs a second line, it first gets the icon's room, and then a row of its own. */
  const makeRoom = (height: number) => {
    // With icons shown and pills side by side, a label 40 high first hides the icons. If it is
    // measured at 40 again, it sets two rows and brings the icons back; from then on this exit is
    // taken, so the changes come to an end.
    if (twoPillRows || height <= maxLabelHeight) return;
    if (!showPillIcons) setTwoPillRows(true);
    // Computed from the rendered value, not with an updater function: two pills that are too high
    // in the same pass then set the same value instead of undoing each other.
    setShowPillIcons(!showPillIcons);
  };
  const color = backgroundColor ? colors.bigButtonIconColor : colors.buttonTint;
  return (
    <Pressable
      role="menuitem"
      accessibilityLabel={accessibilityLabel}
      onPress={onPress}
      style={({ pressed }) => [
        styles.pill,
        { backgroundColor: backgroundColor ?? colors.greyButtonColor },
        twoPillRows ? styles.alone : styles.beside,
        pressed && { opacity: 0.85 },
      ]}
    >
      {showPillIcons && <Icon color={color} />}
      <HalcyonText
        key={`${showPillIcons}`} // Each form is measured, even where it comes out as high as the other.
        maxFontSizeMultiplier={barFontScale}
        onLayout={({ nativeEvent }) => makeRoom(nativeEvent.layout.height)}
        style={[fonts.main.semiBold, styles.label, { color }]}
      >
        {label}
      </HalcyonText>
    </Pressable>
  );
}
const styles = StyleSheet.create({
  pill: {
    minHeight: 48,
    borderRadius: corners.round,
    paddingHorizontal: space.lg,
    paddingVertical: space.sm,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.sm,
  },
  beside: { flex: 1 },
  alone: { width: '100%' },
  label: { ...looks.name, flexShrink: 1, textAlign: 'center' },
});
