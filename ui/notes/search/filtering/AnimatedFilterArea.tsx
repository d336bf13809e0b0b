/*
 * Shows pills above its children and slides the children when the first filter comes or the last
 * one goes. During the slide only a transform moves them; the pills take up real space once it has
 * ended.
 */
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { Animated, Easing, View } from 'react-native';
import { FilterArea, useNativeDriver } from '../../../kit';
import { pillsOf } from '../filters';
import type { SearchFilter } from '../grammar';

const HEIGHT = 44;

interface Props {
  filters?: readonly SearchFilter[];
  onPressDeleteFilter(filter: SearchFilter): void;
  children: ReactNode;
}
/** Pills over a list, which makes room for the first one and takes it back after the last. */
export function AnimatedFilterArea({ filters = [], onPressDeleteFilter, children }: Props) {
  const isEmpty = filters.length === 0;
  // Starts out equal to isEmpty, so filters present from the beginning appear without a slide.
  const wasEmpty = useRef(isEmpty);
  const offset = useRef(new Animated.Value(0)).current;
  const [isMakingRoom, setIsMakingRoom] = useState(false);
  // A layout effect runs before painting, so the pills don't flash up before the slide.
  useLayoutEffect(() => {
    if (wasEmpty.current === isEmpty) return;
    wasEmpty.current = isEmpty;
    setIsMakingRoom(!isEmpty);
    offset.setValue(isEmpty ? HEIGHT : 0);
    const slide = Animated.timing(offset, {
      toValue: isEmpty ? 0 : HEIGHT,
      duration: 200,
      easing: Easing.inOut(Easing.ease),
      useNativeDriver,
    });
    slide.start(() => {
      // The pills take their 44 in the layout just as the offset returns to 0, so the children
      // stay where they are.
      setIsMakingRoom(false);
      offset.setValue(0);
    });
    return () => slide.stop();
  }, [isEmpty, offset]);
  return (
    <View style={{ flex: 1, overflow: 'hidden' }}>
      {!isEmpty && !isMakingRoom && (
        <View style={{ minHeight: HEIGHT }}>
          <FilterArea
            filters={pillsOf(filters)}
            onPressDeleteFilter={({ query }) => {
              const pressed = filters.find((filter) => filter.query === query);
              if (pressed) onPressDeleteFilter(pressed);
            }}
          />
        </View>
      )}
      <Animated.View style={{ flex: 1, transform: [{ translateY: offset }] }}>{children}</Animated.View>
    </View>
  );
}
