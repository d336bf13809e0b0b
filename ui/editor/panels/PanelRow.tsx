/*
 * Draws one pressable row with a tinted icon and a single line of title, either as a radio button
 * or as a plain button. Which of the two it is depends on whether isCurrent was passed at all:
 * false still means a radio button, though an unchecked one.
 */
import { Pressable, StyleSheet } from 'react-native';
import {
  corners,
  GrowingIcons,
  HalcyonText,
  type PictureLike,
  space,
  TintedPicture,
  useTheme,
} from '../../kit';

interface Props {
  icon: PictureLike;
  title: string;
  /** It has the value that the text has now. Absent where rows act instead of choosing. */
  isCurrent?: boolean;
  isDestructive?: boolean;
  onPress(): void;
}

/** A row of the panels for lists and tables. */
export function PanelRow({ icon, title, isCurrent, isDestructive = false, onPress }: Props) {
  const { formattingBar, actionMenu, textColor } = useTheme();
  // Destructive wins over current for the colour of icon and title, though a current row keeps its
  // active background. When neither holds this stays undefined, and icon and title fall back to
  // different colours.
  const special = isDestructive
    ? actionMenu.destructiveTextColor
    : isCurrent
      ? formattingBar.activeIconColor
      : undefined;
  return (
    <Pressable
      role={isCurrent === undefined ? 'button' : 'radio'}
      aria-checked={isCurrent}
      onPress={onPress}
      style={[styles.row, isCurrent && { backgroundColor: formattingBar.activeBackgroundColor }]}
    >
      <GrowingIcons>
        <TintedPicture picture={icon} tint={special ?? formattingBar.iconColor} />
      </GrowingIcons>
      <HalcyonText look="body" numberOfLines={1} style={{ color: special ?? textColor }}>
        {title}
      </HalcyonText>
    </Pressable>
  );
}

/**
 * The negative margin and the padding cancel out: the background reaches past the content by
 * space.sm on both sides while the icon stays in line with it.
 */
const styles = StyleSheet.create({
  row: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.lg,
    marginBottom: space.xs,
    marginHorizontal: -space.sm,
    paddingHorizontal: space.sm,
    borderRadius: corners.button,
  },
});
