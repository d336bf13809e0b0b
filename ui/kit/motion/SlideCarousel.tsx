import { Children, type ReactElement, useEffect, useRef, useState } from 'react';
import { ScrollView, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useIsDeviceLandscape } from '../environment';
import { Colors, corners, space } from '../theme';

interface SlideCarouselProps {
  slides: readonly ReactElement[];
  style?: StyleProp<ViewStyle>;
  /** Number of pages, when the owner knows it. */
  numIntervals?: number;
  itemsPerInterval?: number;
  contentContainerStyle?: StyleProp<ViewStyle>;
}

/** Pages of slides with a dot for each; turning the device goes back to the first. */
export function SlideCarousel({
  slides,
  style,
  numIntervals,
  itemsPerInterval = 1,
  contentContainerStyle,
}: SlideCarouselProps) {
  const scroller = useRef<ScrollView>(null);
  const isLandscape = useIsDeviceLandscape();
  const [page, setPage] = useState(1);
  const count = Math.max(
    1,
    slides.length ? Math.ceil(slides.length / itemsPerInterval) : (numIntervals ?? 1),
  );

  const pages = Array.from({ length: count }, (_, at) => at + 1);

  // biome-ignore lint/correctness/useExhaustiveDependencies: whenever the device turns
  useEffect(() => {
    setPage(1);
    scroller.current?.scrollTo({ x: 0, animated: false });
  }, [isLandscape]);

  return (
    <View style={style}>
      <ScrollView
        ref={scroller}
        horizontal
        decelerationRate="fast"
        showsHorizontalScrollIndicator={false}
        scrollEventThrottle={200}
        onScroll={({ nativeEvent }) => {
          const pageWidth = nativeEvent.contentSize.width / count;
          setPage(Math.min(count, Math.floor((nativeEvent.contentOffset.x + 1) / pageWidth) + 1));
        }}
        contentContainerStyle={[{ width: `${100 * count}%` }, contentContainerStyle]}
        style={styles.scroller}
      >
        {Children.toArray(slides as ReactElement[])}
        {pages.map((page) => (
          <View key={page} style={[styles.page, { start: `${(100 * (page - 1)) / count}%` }]} />
        ))}
      </ScrollView>
      <View style={styles.dots} aria-hidden>
        {pages.map((dot) => (
          <View
            key={dot}
            style={[
              styles.dot,
              { backgroundColor: dot === page ? Colors.OceanBoatBlueLight : Colors.Gray80 },
            ]}
          />
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  /** A swipe stops at one of these marks. `pagingEnabled` isn't used, as it puts each slide into a box without a width. */
  page: { position: 'absolute', width: 1, height: 1, scrollSnapAlign: 'start' as never },
  scroller: { scrollSnapType: 'x mandatory' as never },
  dots: { flexDirection: 'row', justifyContent: 'center', marginTop: space.sm },
  dot: { width: 8, height: 8, borderRadius: corners.thumbnail, marginHorizontal: 2 },
});
