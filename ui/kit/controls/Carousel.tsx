import { Children, type ReactNode, useEffect, useRef, useState } from 'react';
import { ScrollView, View } from 'react-native';

interface CarouselProps {
  selectedIndex: number;
  onPageChanged?: (index: number) => void;
  children: ReactNode;
}

/** A view with pages of its own size. The owner stores which page is shown. */
export function Carousel({ selectedIndex, onPageChanged, children }: CarouselProps) {
  const scroller = useRef<ScrollView>(null);
  const [size, setSize] = useState({ width: 0, height: 0 });
  const shown = useRef(selectedIndex);
  /** While it scrolls to the page that the owner has chosen, the pages in between aren't reported. */
  const isSentOff = useRef(false);
  const settled = useRef<ReturnType<typeof setTimeout>>(undefined);

  useEffect(() => {
    if (!size.width) return;
    const animated = shown.current !== selectedIndex;
    isSentOff.current = animated;
    scroller.current?.scrollTo({ x: selectedIndex * size.width, animated });
    shown.current = selectedIndex;
  }, [selectedIndex, size.width]);
  useEffect(() => () => clearTimeout(settled.current), []);

  return (
    <ScrollView
      ref={scroller}
      horizontal
      pagingEnabled
      showsHorizontalScrollIndicator={false}
      scrollEventThrottle={16}
      style={{ flex: 1 }}
      onLayout={({ nativeEvent: { layout } }) => setSize({ width: layout.width, height: layout.height })}
      onTouchStart={() => {
        isSentOff.current = false;
      }}
      onScroll={({ nativeEvent: { contentOffset, layoutMeasurement } }) => {
        // The carousel has a new width, but its pages don't yet.
        if (Math.round(layoutMeasurement.width) !== Math.round(size.width)) return;
        const page = Math.round(contentOffset.x / (size.width || 1));
        clearTimeout(settled.current);
        settled.current = setTimeout(() => {
          if (page === shown.current) isSentOff.current = false;
          if (page === shown.current || isSentOff.current) return;
          shown.current = page;
          onPageChanged?.(page);
        }, 80);
      }}
    >
      {size.width > 0 && Children.map(children, (page) => <View style={size}>{page}</View>)}
    </ScrollView>
  );
}
