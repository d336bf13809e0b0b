/*
 * Turns touches and arrow keys into a value from 0 to 1 and draws a track with a knob at the value
 * it is given. It doesn't keep the value itself: `onSlide` and `onChoose` tell the parent, which
 * must pass a new `value` for the knob to move. Its own state is just the measured width, which
 * both directions of the conversion need.
 */
import { useState } from 'react';
import { type GestureResponderEvent, StyleSheet, View } from 'react-native';
import { corners, useTheme } from '../../../kit';

const KNOB = 16;
const KEY_STEP = 0.05;
/**
 * Other keys aren't found here, so the handler leaves them to the browser.
 */
const ways: Record<string, number> = { ArrowRight: 1, ArrowUp: 1, ArrowLeft: -1, ArrowDown: -1 };

interface Props {
  accessibilityLabel: string;
  /** From 0 to 1. */
  value: number;
  valueText: string;
  /** While a finger is on it. */
  onSlide(value: number): void;
  /** The finger has let go. */
  onChoose(value: number): void;
}

export function PositionSlider({ accessibilityLabel, value, valueText, onSlide, onChoose }: Props) {
  const { primaryColor, formattingBar } = useTheme();
  const [width, setWidth] = useState(0);
  const within = (at: number) => Math.min(1, Math.max(0, at));
  // The knob's centre can travel from 8 to width - 8. At a width of 216, a touch at 108 gives (108
  // - 8) / 200 = 0.5, and one at 4 gives -0.02, which becomes 0. Before the first layout the width
  // is 0, and the divisor is held at 1. The track and the knob take no pointer events, so
  // `locationX` is measured from the slider.
  const valueAt = ({ nativeEvent }: GestureResponderEvent) =>
    within((nativeEvent.locationX - KNOB / 2) / Math.max(1, width - KNOB));
  const slide = (event: GestureResponderEvent) => onSlide(valueAt(event));
  // Only browsers have keys, so the types of views don't know of them.
  const keys = {
    onKeyDown(event: { key: string; preventDefault(): void }) {
      const way = ways[event.key];
      if (!way) return;
      event.preventDefault();
      // A key press is a finished choice, so `onSlide` isn't called. From 0.98 a step up ends at
      // 1, not 1.03.
      onChoose(within(value + way * KEY_STEP));
    },
  } as object;
  // The reverse of `valueAt`: 0.5 at a width of 216 puts the knob's left edge at 100 and its
  // centre at 108, where the coloured track ends.
  const left = value * Math.max(0, width - KNOB);
  return (
    <View
      {...keys}
      role="slider"
      tabIndex={0}
      accessibilityLabel={accessibilityLabel}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={Math.round(value * 100)}
      aria-valuetext={valueText}
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
      onStartShouldSetResponder={() => true}
      onResponderTerminationRequest={() => false}
      onResponderGrant={slide}
      onResponderMove={slide}
      onResponderRelease={(event) => onChoose(valueAt(event))}
      onResponderTerminate={() => onChoose(value)}
      style={styles.slider}
    >
      <View style={[styles.track, { backgroundColor: formattingBar.borderColor }]} />
      <View style={[styles.track, { width: left + KNOB / 2, backgroundColor: primaryColor }]} />
      <View style={[styles.knob, { left, backgroundColor: primaryColor }]} />
    </View>
  );
}

const styles = StyleSheet.create({
  slider: { flex: 1, alignSelf: 'stretch', justifyContent: 'center', cursor: 'pointer' },
  track: {
    position: 'absolute',
    width: '100%',
    height: 4,
    borderRadius: corners.round,
    pointerEvents: 'none',
  },
  knob: {
    position: 'absolute',
    width: KNOB,
    height: KNOB,
    borderRadius: KNOB / 2,
    pointerEvents: 'none',
  },
});
