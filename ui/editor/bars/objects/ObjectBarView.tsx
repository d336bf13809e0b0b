/*
 * Lays out a row of icon buttons for the object bars. ObjectBarView turns each item into an
 * ObjectBarItemView, which can also be used alone, as LinkObjectBar does. A tap hands the item's
 * identifier and the touch position to its onPress, so one handler can serve a whole bar.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { type PictureLike, TintedPicture, useTheme } from '../../../kit';
import { touchOf } from '../FormattingBar';

export interface ObjectBarItem {
  /** The kind that a tap sends; unique within the bar. */
  identifier: string;
  onPress(identifier: string, touchX: number): void;
  image: PictureLike;
  /** What a screen reader says. */
  label: string;
  disabled?: boolean;
  /**
   * Used only while the item is enabled; undefined falls back to the theme's tint.
   */
  imageTintColor?: string;
}

/** The buttons of a bar, spread over its width. */
export function ObjectBarView({ barItems }: { barItems: readonly ObjectBarItem[] }) {
  const { formattingBar } = useTheme();
  return (
    <View style={[styles.bar, { backgroundColor: formattingBar.backgroundColor }]}>
      {barItems.map((item) => (
        <ObjectBarItemView key={item.identifier} {...item} />
      ))}
    </View>
  );
}

export function ObjectBarItemView({
  identifier,
  onPress,
  image,
  label,
  disabled = false,
  imageTintColor,
}: ObjectBarItem) {
  const { actionMenu, formattingBar } = useTheme();
  // Disabled wins over the item's own tint. Only null and undefined fall through to the theme, so
  // 'transparent' counts as a colour and is kept.
  const tint = disabled ? formattingBar.disabledIconColor : (imageTintColor ?? actionMenu.imageTintColor);
  return (
    <Pressable
      role="button"
      accessibilityLabel={label}
      disabled={disabled}
      onPress={(event) => onPress(identifier, touchOf(event))}
      style={styles.item}
    >
      <TintedPicture picture={image} tint={tint} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  bar: {
    flex: 1,
    height: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-around',
  },
  item: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center' },
});
