import { type ReactNode, useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { space, useSafeAreaInsets, useTraitCollection } from '../../kit';
import { useReportWidgetLoaded } from '../HomeContext';
import { MAX_HOME_CARDS } from '../widgets';
import { PlaceholderCard } from './PlaceholderCard';

const CARD_GAP = 10;

interface Props<T> {
  /** Null as long as it isn't known. */
  items: readonly T[] | null;
  isNotebooks?: boolean;
  renderCard(item: T, index: number): ReactNode;
  /** Shown after the other cards. */
  lastCard?: ((isCreateMode: boolean) => ReactNode) | undefined;
}

/** A row of cards. Those outside of the window are only drawn after the first scroll. */
export function CardStrip<T extends { id: string }>({ items, isNotebooks, renderCard, lastCard }: Props<T>) {
  const { left, right } = useSafeAreaInsets();
  const atFirst = useTraitCollection().isHorizontalSizeCompact ? 5 : 10;
  const [isWhole, setIsWhole] = useState(false);
  const cards = items?.filter(({ id }) => id).slice(0, MAX_HOME_CARDS);
  // Without cards, none of them can report it.
  useReportWidgetLoaded(cards?.length === 0);
  const limit = isWhole ? MAX_HOME_CARDS : atFirst;
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      scrollEventThrottle={16}
      onScroll={() => setIsWhole(true)}
      contentContainerStyle={[styles.cards, { paddingStart: space.lg + left, paddingEnd: space.lg + right }]}
    >
      {cards
        ? cards.slice(0, limit).map(renderCard)
        : Array.from({ length: limit }, (_, i) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: they are all the same
            <PlaceholderCard key={i} isNotebook={isNotebooks} />
          ))}
      {cards && cards.length <= limit && lastCard?.(cards.length < 2)}
    </ScrollView>
  );
}

const styles = StyleSheet.create({ cards: { gap: CARD_GAP, paddingTop: space.md, paddingBottom: space.xl } });
