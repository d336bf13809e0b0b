import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { HalcyonText, HeaderImageButton, type IconComponent, looks, space, useTheme } from '../../kit';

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
  const body = (end: ReactNode) => (
    <View
      style={[
        styles.body,
        hasDivider && { borderBottomWidth: 1, borderBottomColor: list.dividerColor },
        isIconAlone && styles.besideButton,
      ]}
    >
      <HalcyonText style={[styles.title, { color: isDimmed ? disabledColor : list.titleColor }]}>
        {title}
      </HalcyonText>
      {end}
    </View>
  );
  if (isIconAlone)
    return (
      <View style={styles.row}>
        {body(<HeaderImageButton image={Icon} accessibilityLabel={iconLabel} onPress={onPress} />)}
      </View>
    );
  return (
    <Pressable
      role="button"
      onPress={onPress}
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
  /** The button has room of its own around its icon. */
  besideButton: { paddingEnd: space.xs },
  title: { ...looks.name, flex: 1 },
});
