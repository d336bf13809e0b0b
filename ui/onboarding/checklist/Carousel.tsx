/*
 * Lays the cards out in a row, scrolls to the current one and decides when a finished card is
 * celebrated. Progress arrives through the props, while the number of celebrations already given
 * comes from a promotion's count. Leaving the modal raises that count, so the same progress isn't
 * celebrated again.
 */
import { useEffect, useRef, useState } from 'react';
import { ScrollView, StyleSheet, View, type ViewStyle } from 'react-native';
import { useIsFocused } from '../../app/navigation/controller';
import { PromotionID, recordClientEvent, updatePromotionStatus, usePromotionCount } from '../../data';
import { space, useSafeAreaInsets } from '../../kit';
import { ArrowState, Card } from './Card';
import { CongratsModal } from './CongratsModal';
import type { CardKind } from './cards';

interface Props {
  cards: readonly CardKind[];
  /** For each card. */
  isDone: readonly boolean[];
  /** The first that isn't done. */
  currentCardIndex: number;
}
/** The cards in a row, which stands at the current one. From the second on, each that is done is celebrated. */
export function Carousel({ cards, isDone, currentCardIndex }: Props) {
  const scroller = useRef<ScrollView>(null);
  const { left, right } = useSafeAreaInsets();
  const isFocused = useIsFocused();
  useEffect(() => {
    // A hidden list can't be scrolled.
    if (!isFocused) return;
    // If the index or the focus changes within these 100 ms, the cleanup cancels the scroll to the
    // outdated place.
    const timer = setTimeout(
      () => scroller.current?.scrollTo({ x: CARD_STEP * currentCardIndex, animated: true }),
      100,
    );
    return () => clearTimeout(timer);
  }, [currentCardIndex, isFocused]);

  const congratsCount = usePromotionCount(PromotionID.HomeOnboardingCongratsModalShown);
  // The index that was current when the modal was last left. It hides the modal at once, without
  // waiting for the stored count to catch up.
  const [celebrated, setCelebrated] = useState(0);
  // The count should be one less than the index. At index 3 with count 0, 0 + 1 < 3 holds and the
  // modal is due; with count 2 it isn't. While the count is undefined, nothing is celebrated.
  const isDue =
    isFocused &&
    currentCardIndex >= 2 &&
    congratsCount !== undefined &&
    congratsCount + 1 < currentCardIndex &&
    celebrated < currentCardIndex;
  // From count 0 at index 3 the loop runs for 0 and 1, which brings the count to 2. The count
  // can't be undefined here, because the modal is rendered only when it is known.
  const leave = () => {
    setCelebrated(currentCardIndex);
    // If several cards were done at once, one celebration is enough for all of them, and for every place with these cards.
    for (let count = congratsCount!; count + 1 < currentCardIndex; count++)
      void updatePromotionStatus(PromotionID.HomeOnboardingCongratsModalShown);
  };
  // Equals the space before the first card, so card n snaps at n * 257, just where scrollTo goes.
  const snap = { scrollMarginInlineStart: space.lg + left + BESIDE_CARD } as ViewStyle;
  return (
    <>
      <ScrollView
        ref={scroller}
        horizontal
        showsHorizontalScrollIndicator={false}
        style={styles.row}
        contentContainerStyle={[
          styles.cards,
          { paddingStart: space.lg + left, paddingEnd: space.lg + right },
        ]}
      >
        {cards.map((card, at) => (
          <View key={card.name} style={[styles.place, snap]}>
            <Card
              card={card}
              state={
                at === currentCardIndex
                  ? ArrowState.Pulsing
                  : isDone[at]
                    ? ArrowState.Completed
                    : ArrowState.Inactive
              }
              onPress={() =>
                recordClientEvent({
                  category: 'help',
                  action: 'clicked',
                  label: `obe>home>${card.name}-help`,
                })
              }
            />
          </View>
        ))}
      </ScrollView>
      {isDue && (
        <CongratsModal
          finished={cards[currentCardIndex - 1]!}
          next={cards[currentCardIndex]!}
          onLeave={leave}
        />
      )}
    </>
  );
}

/**
 * The card's width of 252 plus a margin of 2.5 on either side.
 */
const CARD_STEP = 257;
const BESIDE_CARD = 2.5;
const ABOVE_CARDS = 10;
const BELOW_CARDS = 25;
const styles = StyleSheet.create({
  row: { scrollSnapType: 'x proximity' as never },
  cards: { paddingTop: ABOVE_CARDS, paddingBottom: BELOW_CARDS },
  place: { marginHorizontal: BESIDE_CARD, scrollSnapAlign: 'start' as never },
});
