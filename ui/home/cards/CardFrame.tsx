/*
 * Draws the bordered frame that other cards fill with their content, and works out its size from
 * the font scale. Any component that calls useCardSize gets the same size as the frame.
 */
import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { corners, GrowingIcons, useFontScale, useTheme } from '../../kit';
import { useInk } from '../frame/drawings';
import { HOME_CARD_HEIGHT, HOME_CARD_WIDTH } from '../widgets';

export const CARD_PICTURE_HEIGHT = 95;
/** The card grows with the font size, but its picture doesn't. */
export function useCardSize() {
  // Scales below 1 count as 1, so a card never shrinks under its base size. At scale 2 the width
  // stops at 1.6 times HOME_CARD_WIDTH, while the part below the picture doubles in height.
  const scale = Math.max(1, useFontScale());
  return {
    width: HOME_CARD_WIDTH * Math.min(scale, 1.6),
    height: CARD_PICTURE_HEIGHT + (HOME_CARD_HEIGHT - CARD_PICTURE_HEIGHT) * scale,
  };
}

interface Props {
  /** Draws the card with a spine. */
  isNotebook?: boolean | undefined;
  /**
   * Without it, the frame is disabled and has no button role.
   */
  onPress?: () => void;
  children: ReactNode;
}
export function CardFrame({ isNotebook = false, onPress, children }: Props) {
  const { notelist, list } = useTheme();
  const { soft } = useInk();
  const size = useCardSize();
  return (
    <Pressable
      role={onPress && 'button'}
      disabled={!onPress}
      onPress={onPress}
      style={({ pressed }) => [
        styles.card,
        size,
        {
          borderColor: notelist.cardBorderColor,
          backgroundColor: pressed ? list.highlightColor : notelist.cardBackgroundColor,
        },
      ]}
    >
      {isNotebook && <View style={[styles.spine, { backgroundColor: soft }]} />}
      <View style={styles.content}>
        <GrowingIcons>{children}</GrowingIcons>
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  card: { flexDirection: 'row', borderWidth: 1, borderRadius: corners.card, overflow: 'hidden' },
  spine: { width: 14 },
  content: { flex: 1 },
});
