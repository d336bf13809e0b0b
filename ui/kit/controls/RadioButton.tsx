/*
 * Radio buttons in three forms: a full row with content, a bare circle, and a list that manages
 * the choice among rows. The first two only show `selected` and report presses, so their owner
 * holds the state. The list holds it itself, starting from a default that the owner can change
 * later to override the user. They share the same drawn circle, which grows with the icon scale.
 */
import { type ReactNode, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { arrowKeys } from '../arrowKeys';
import { GrowingIcons, useIconScale } from '../environment';
import { Colors, corners, space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';

interface ButtonProps {
  selected: boolean;
  /**
   * Also called when the button is selected already.
   */
  onSelect?: () => void;
}

/**
 * At a scale of 1, the ring is 14 wide with a border of 1, and the dot of 6 sits in the middle
 * with 3 free on each side. Both sizes are scaled together, which keeps these proportions.
 */
function Circle({ selected, color }: { selected: boolean; color: string }) {
  const scale = useIconScale();
  const round = (size: number) => ({ width: size * scale, height: size * scale });
  return (
    <View style={[styles.ring, round(14), { borderColor: color }]}>
      {selected && <View style={[styles.dot, round(6), { backgroundColor: color }]} />}
    </View>
  );
}

interface LabeledProps extends ButtonProps {
  children?: ReactNode;
  showDividerTop?: boolean;
  showDividerBottom?: boolean;
}
/**
 * The whole row takes the press, not just the circle. A divider that isn't shown gets a width of
 * 0.
 */
export function RadioButton({
  selected,
  children,
  showDividerTop = false,
  showDividerBottom = false,
  onSelect,
}: LabeledProps) {
  const { radioButton, highlightColor, primaryColor } = useTheme();
  return (
    <Pressable
      role="radio"
      aria-checked={selected}
      onPress={onSelect}
      style={({ pressed }) => [
        styles.row,
        {
          borderColor: radioButton.dividerColor,
          borderTopWidth: showDividerTop ? 1 : 0,
          borderBottomWidth: showDividerBottom ? 1 : 0,
        },
        pressed && { backgroundColor: highlightColor },
      ]}
    >
      <GrowingIcons>
        <Circle selected={selected} color={primaryColor} />
        {children}
      </GrowingIcons>
    </Pressable>
  );
}

/** Only the circle, for rows with a different layout. */
export const RadioButtonStandalone = ({
  selected,
  onSelect,
  color = Colors.QuilldexGreen,
  accessibilityLabel,
}: ButtonProps & { color?: string; accessibilityLabel?: string }) => (
  <Pressable
    role="radio"
    aria-checked={selected}
    accessibilityLabel={accessibilityLabel}
    onPress={onSelect}
    style={styles.alone}
  >
    <Circle selected={selected} color={color} />
  </Pressable>
);

interface ListProps<Key> {
  /**
   * Keys must be unique: they serve as React keys, and two rows with the same key would both
   * appear selected.
   */
  buttons: readonly { key: Key; content: ReactNode }[];
  buttonShowDividerTop?: boolean;
  buttonShowDividerBottom?: boolean;
  /**
   * Reports presses, not a choice that came from a new default.
   */
  onChange?: (key: Key) => void;
  /** When this changes, it replaces the user's choice. */
  defaultSelection?: Key;
}
export function RadioButtonList<Key extends string | number>({
  buttons,
  buttonShowDividerTop,
  buttonShowDividerBottom,
  onChange,
  defaultSelection,
}: ListProps<Key>) {
  // `from` is the default under which the choice was made. With default "a" and a press on "b",
  // the state is "b" from "a", and further renders with "a" keep "b". When the default becomes
  // "c", the two differ and "c" is selected.
  const [state, setState] = useState({ selected: defaultSelection, from: defaultSelection });
  // Set while rendering, so React starts over before the outdated choice is shown. Afterwards
  // `from` equals the default, which ends the repetition.
  if (state.from !== defaultSelection) setState({ selected: defaultSelection, from: defaultSelection });
  return (
    <View {...arrowKeys} role="radiogroup">
      {buttons.map(({ key, content }) => (
        <RadioButton
          key={key}
          selected={key === state.selected}
          showDividerTop={buttonShowDividerTop}
          showDividerBottom={buttonShowDividerBottom}
          onSelect={() => {
            // Keeps the current default in `from`; otherwise the check above would discard this
            // choice at once.
            setState({ selected: key, from: defaultSelection });
            onChange?.(key);
          }}
        >
          {content}
        </RadioButton>
      ))}
    </View>
  );
}

/**
 * `alone` gives the small circle a touch area of 44 by 44, while in a row the padding does that.
 */
const styles = StyleSheet.create({
  ring: {
    borderWidth: 1,
    borderRadius: corners.round,
    alignItems: 'center',
    justifyContent: 'center',
  },
  dot: { borderRadius: corners.round },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    paddingHorizontal: 40,
    paddingVertical: 25,
  },
  alone: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
});
