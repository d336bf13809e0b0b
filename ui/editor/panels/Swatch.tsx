/*
 * Draws the choices of a colour palette: round swatches, and a wide row for having no colour. Both
 * are controlled radio buttons that keep no state, so the panel around them decides which one is
 * marked and has to supply the group.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { textsOf } from '../../i18n';
import {
  barFontScale,
  corners,
  HalcyonText,
  type PictureLike,
  space,
  TintedPicture,
  useTheme,
} from '../../kit';
import { nameOfColor } from './colorNames';

const text = textsOf('NoteEditor');

interface Props {
  /**
   * Without a label this has to be written as "rgb(1, 2, 3)", because the name is worked out from
   * its decimal numbers. "#ff0000" would yield just the number 0 and be called black.
   */
  color: string;
  /** What it is called; worked out from the colour when absent. */
  label?: string;
  /**
   * Draws a thin edge around the colour itself, apart from the ring that marks the choice.
   */
  isOutlined?: boolean;
  isMarked: boolean;
  onPress(): void;
}

/** A colour to choose; a ring shows which one the text has. */
export function Swatch({ color, label, isOutlined = false, isMarked, onPress }: Props) {
  const { formattingBar, list } = useTheme();
  // The ring is there even when it isn't marked, only transparent, so choosing a swatch doesn't
  // change its size or shift its neighbours.
  return (
    <Pressable
      role="radio"
      aria-checked={isMarked}
      accessibilityLabel={label ?? nameOfColor(color, text)}
      onPress={onPress}
      style={[styles.touch, { borderColor: isMarked ? formattingBar.activeIconColor : 'transparent' }]}
    >
      <View
        style={[
          styles.swatch,
          { backgroundColor: color },
          isOutlined && { borderWidth: 1, borderColor: list.subtitleColor },
        ]}
      />
    </Pressable>
  );
}

/** The row above the swatches that takes the colour off. */
export function NoColorRow({
  icon,
  title,
  isMarked,
  onPress,
}: {
  icon: PictureLike;
  title: string;
  isMarked: boolean;
  onPress(): void;
}) {
  const { formattingBar } = useTheme();
  return (
    <Pressable
      role="radio"
      aria-checked={isMarked}
      onPress={onPress}
      style={[
        styles.none,
        isMarked
          ? { borderWidth: 2, borderColor: formattingBar.activeIconColor }
          : { borderWidth: 1, borderColor: formattingBar.borderColor },
      ]}
    >
      <TintedPicture picture={icon} tint={formattingBar.iconColor} />
      <HalcyonText look="body" maxFontSizeMultiplier={barFontScale}>
        {title}
      </HalcyonText>
    </Pressable>
  );
}

/** Between a colour and the ring around the chosen one. */
const ringGap = 6;

/**
 * The touch area of 44 loses 2 for the border and 6 for the gap on each side, which leaves a
 * swatch of 44 - 16 = 28. A wider gap therefore shrinks the colour and not the touch area.
 */
const styles = StyleSheet.create({
  touch: {
    width: 44,
    height: 44,
    padding: ringGap,
    borderWidth: 2,
    borderRadius: corners.round,
  },
  swatch: { flex: 1, borderRadius: corners.round },
  none: {
    height: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.lg,
    paddingHorizontal: space.md,
    borderRadius: corners.card,
  },
});
