/*
 * Draws a horizontal row that scrolls, with gradients painted over its ends. Layout, content size
 * and scroll events all feed one measurement, which keeps the two widths in a ref and turns them,
 * with the scroll offset, into the one piece of state that shows or hides the gradients at the
 * end.
 */
import { type ReactNode, useRef, useState } from 'react';
import { ScrollView, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { space, towardsEnd, useTheme } from '../../kit';

interface Props {
  backgroundColor: string;
  /** A tour is explaining the bar. */
  isLocked: boolean;
  onScroll?: () => void;
  contentStyle?: StyleProp<ViewStyle>;
  children: ReactNode;
}
/** Buttons side by side. If there isn't enough room, they scroll, and a soft edge shows that there are more. */
export function Strip({ backgroundColor, isLocked, onScroll, contentStyle, children }: Props) {
  const { borderColor } = useTheme().formattingBar;
  /** Whether there are more buttons beyond the edge, which may be just between two of them. */
  const [goesOn, setGoesOn] = useState(false);
  // The two widths arrive in separate events, so each is kept until the other comes. A ref holds
  // them without causing a redraw.
  const room = useRef({ whole: 0, seen: 0 });
  const measure = (now: Partial<typeof room.current>, offset = 0) => {
    Object.assign(room.current, now);
    const { whole, seen } = room.current;
    // With 500 of content, 300 of room and an offset of 150, 50 remain unseen, and that must
    // exceed `space.xl`. The sign is dropped because the offset can be negative where the row runs
    // from right to left.
    setGoesOn(whole - seen - Math.abs(offset) > space.xl);
  };
  return (
    <View style={[styles.strip, { backgroundColor }]}>
      <ScrollView
        onLayout={({ nativeEvent }) => measure({ seen: nativeEvent.layout.width })}
        onContentSizeChange={(whole) => measure({ whole })}
        horizontal
        scrollEnabled={!isLocked}
        keyboardShouldPersistTaps="always"
        showsHorizontalScrollIndicator={false}
        scrollEventThrottle={16}
        onScroll={({ nativeEvent }) => {
          measure({}, nativeEvent.contentOffset.x);
          onScroll?.();
        }}
        contentContainerStyle={contentStyle}
      >
        {children}
      </ScrollView>
      <View style={[styles.fade, { start: 0, width: 8 }, fade('end', backgroundColor)]} />
      {goesOn && (
        <>
          <View style={[styles.fade, { end: 0, width: 32 }, fade('start', backgroundColor)]} />
          <View style={[styles.fade, { end: 0, width: 12 }, fade('start', borderColor)]} />
        </>
      )}
    </View>
  );
}

const fade = (toward: 'start' | 'end', color: string) => {
  // The gradient is given in left and right. If `towardsEnd()` is 1, 'end' becomes right and
  // 'start' left; otherwise they swap.
  const side = (toward === 'end') === (towardsEnd() === 1) ? 'right' : 'left';
  return { backgroundImage: `linear-gradient(to ${side}, ${color}, transparent)` } as ViewStyle;
};

/**
 * The gradients lie over the buttons, so they must let presses through.
 */
const styles = StyleSheet.create({
  strip: { flex: 1, height: '100%' },
  fade: { position: 'absolute', top: 0, bottom: 0, pointerEvents: 'none' },
});
