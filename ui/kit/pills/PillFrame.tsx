/*
 * Holds what the pills share: the outline, the part to press and the remove button. Both press
 * areas are made larger than they look, and negative margins give the surplus back to the layout,
 * so that rows stay tight. Icons inside are wrapped in GrowingIcons with barFontScale as their
 * limit, the same one that the pills' labels get in FilterPill.
 */
import type { ReactNode } from 'react';
import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { I18NTable, translate } from '../../i18n';
import { barFontScale, GrowingIcons, useBarScale } from '../environment';
import { CloseIcon, type PictureLike, TintedPicture } from '../icons';
import { corners, heldOpacity } from '../theme';

const reach = 44;
/** Keeps the shade that follows the mouse within the pill. */
const shaded = (width: string, height: number) =>
  ({
    backgroundSize: `${width} ${height}px`,
    backgroundPosition: 'center',
    backgroundRepeat: 'no-repeat',
  }) as object;

interface BodyProps {
  /**
   * Without it the body is a plain View, not a button.
   */
  onPress?: () => void;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}
/** The part of a pill that can be pressed. It is higher than it looks, for fingers. */
export function PillBody({ onPress, style, children }: BodyProps) {
  const content = <GrowingIcons most={barFontScale}>{children}</GrowingIcons>;
  if (!onPress) return <View style={[styles.body, style]}>{content}</View>;
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={({ pressed }) => [styles.body, styles.pressed, pressed && { opacity: heldOpacity }, style]}
    >
      {content}
    </Pressable>
  );
}

interface RemoveProps {
  /** What a screen reader says. */
  label: string;
  image?: PictureLike;
  size?: number;
  color?: string;
  onPress: () => void;
}
export function PillRemoveButton({ label, image = CloseIcon, size = 16, color, onPress }: RemoveProps) {
  // The room the button takes in its row, whatever its real size of 44: at scale 1 the margin is
  // (24 - 44) / 2 = -10 and 44 - 20 = 24 remain; at 1.5 it is -4, leaving 36.
  const room = 24 * useBarScale();
  return (
    <Pressable
      role="button"
      accessibilityLabel={`${translate(I18NTable.NotebookSettings, 'clear')} ${label}`}
      onPress={onPress}
      style={({ pressed }) => [
        styles.remove,
        { margin: (room - reach) / 2 },
        pressed && { opacity: heldOpacity },
      ]}
    >
      <GrowingIcons most={barFontScale}>
        <TintedPicture picture={image} tint={color} size={size} />
      </GrowingIcons>
    </Pressable>
  );
}

/**
 * Sets no height or padding; the styles that spread it add their own.
 */
export const pillStyle: ViewStyle = {
  flexDirection: 'row',
  alignItems: 'center',
  flexShrink: 1,
  borderRadius: corners.round,
};
/**
 * A pressable body is 44 high with margins of (28 - 44) / 2 = -8, so it counts as 28 in the row.
 */
const styles = StyleSheet.create({
  body: { flexDirection: 'row', alignItems: 'center', flexShrink: 1 },
  pressed: { minWidth: reach, height: reach, marginVertical: (28 - reach) / 2, ...shaded('100%', 28) },
  remove: {
    width: reach,
    height: reach,
    alignItems: 'center',
    justifyContent: 'center',
    ...shaded('24px', 24),
  },
});
