/*
 * Draws one option for sharing as a title with an icon at the end. Normally the whole row takes
 * the press and is highlighted while held; with isIconAlone the row is a plain view and just the
 * icon is a button. Both forms use the same body and send the press through onFirstTap.
 */
import type { ReactNode } from 'react';
import { Pressable, StyleSheet, TouchableOpacity, View } from 'react-native';
import { onFirstTap } from '../../base/taps';
import {
  HalcyonText,
  heldOpacity,
  type IconComponent,
  looks,
  space,
  useIconScale,
  useTheme,
} from '../../kit';

const ICON = 24;

interface Props {
  title: string;
  icon: IconComponent;
  iconLabel: string;
  /** Looks switched off; a press says why. */
  isDimmed?: boolean;
  hasDivider?: boolean;
  /** The name only stands beside the button. */
  isIconAlone?: boolean;
  onPress(): void;
}
/** One way to share, with its icon at the end. */
export function ShareRow({
  title,
  icon: Icon,
  iconLabel,
  isDimmed,
  hasDivider,
  isIconAlone,
  onPress,
}: Props) {
  const { list, iconTintColor, disabledColor } = useTheme();
  const size = ICON * useIconScale();
  // The button is at least 44 wide and high, and a negative margin gives back what it adds. At
  // scale 1 the size is 24, the reach 44 and the margin -10, so the layout still counts 24. At
  // scale 2 both are 48 and the margin is 0.
  const reach = Math.max(44, size);
  // A function, because the two forms differ in what stands at the end.
  const body = (end: ReactNode) => (
    <View style={[styles.body, hasDivider && { borderBottomWidth: 1, borderBottomColor: list.dividerColor }]}>
      <HalcyonText style={[styles.title, { color: isDimmed ? disabledColor : list.titleColor }]}>
        {title}
      </HalcyonText>
      {end}
    </View>
  );
  if (isIconAlone)
    return (
      <View style={styles.row}>
        {body(
          <TouchableOpacity
            role="button"
            activeOpacity={heldOpacity}
            accessibilityLabel={iconLabel}
            onPress={onFirstTap(onPress)}
            // Larger for a finger than it looks.
            style={[styles.button, { width: reach, height: reach, margin: (size - reach) / 2 }]}
          >
            <Icon size={ICON} />
          </TouchableOpacity>,
        )}
      </View>
    );
  return (
    <Pressable
      role="button"
      onPress={onFirstTap(onPress)}
      style={({ pressed }) => [styles.row, pressed && { backgroundColor: list.highlightColor }]}
    >
      {body(<Icon color={isDimmed ? disabledColor : iconTintColor} accessibilityLabel={iconLabel} />)}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: { paddingStart: space.lg },
  body: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    paddingVertical: space.sm,
    paddingEnd: space.lg,
  },
  button: { alignItems: 'center', justifyContent: 'center' },
  title: { ...looks.name, flex: 1 },
});
