import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { corners, useFontScale, useTheme } from '../../kit';
import { useInk } from '../frame/drawings';
import { HOME_CARD_HEIGHT, HOME_CARD_WIDTH } from '../widgets';

/** Larger texts get a higher card. */
export const useCardSize = () => ({
  width: HOME_CARD_WIDTH,
  height: HOME_CARD_HEIGHT * Math.max(1, useFontScale()),
});

interface Props {
  /** With a spine. */
  isNotebook?: boolean | undefined;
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
      <View style={styles.content}>{children}</View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  card: { flexDirection: 'row', borderWidth: 1, borderRadius: corners.card, overflow: 'hidden' },
  spine: { width: 14 },
  content: { flex: 1 },
});
