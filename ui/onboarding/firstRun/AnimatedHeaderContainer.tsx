import { type ReactNode, useContext, useEffect, useRef, useState } from 'react';
import { Animated, StyleSheet, View } from 'react-native';
import { InFrontContext } from '../../base/back';
import { space, useLatest, useNativeDriver } from '../../kit';
import type { HeaderName } from './headers';

const FADE_MS = 600;
/** By then, the picture below has appeared. */
const SWAPPED_AFTER_MS = 300;
const SINKS_BY = 25;

interface Props {
  /** One for each step. */
  headers: readonly ReactNode[];
  step: number;
  headersOrder: readonly string[];
}
/** Nothing has the focus: its control has gone, or there never was one. */
const isFocusFree = () => (document.activeElement as HTMLElement | null)?.tabIndex !== 0;

/**
 * Shows one heading at a time: the old one fades and sinks, the next one rises. Each takes the focus, since the button that
 * led to it has gone. So screen readers say it, and the next key reaches what stands below it.
 */
export function AnimatedHeaderContainer({ headers, step, headersOrder }: Props) {
  const [shown, setShown] = useState(step);
  const [isBusy, setIsBusy] = useState(false);
  const latest = useLatest(step);
  const header = useRef<View>(null);
  const presence = useRef(new Animated.Value(0)).current;
  const fadeTo = (toValue: number) =>
    Animated.timing(presence, { toValue, duration: FADE_MS, useNativeDriver }).start();

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, as the screen opens
  useEffect(() => fadeTo(1), []);
  const isInFront = useContext(InFrontContext);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each heading anew
  useEffect(() => {
    if (isInFront && isFocusFree()) header.current?.focus();
  }, [shown, isInFront]);
  useEffect(() => {
    if (isBusy || step === shown) return;
    if (headersOrder[step] !== ('notifications' satisfies HeaderName)) return setIsBusy(true);
    const timer = setTimeout(setShown, SWAPPED_AFTER_MS, step);
    return () => clearTimeout(timer);
  }, [isBusy, step, shown, headersOrder]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the rest never changes
  useEffect(() => {
    if (!isBusy) return;
    fadeTo(0);
    const timers = [
      setTimeout(() => {
        setShown(latest.current);
        fadeTo(1);
      }, FADE_MS),
      setTimeout(setIsBusy, 2 * FADE_MS, false),
    ];
    return () => timers.forEach(clearTimeout);
  }, [isBusy]);

  const translateY = presence.interpolate({ inputRange: [0, 1], outputRange: [SINKS_BY, 0] });
  return (
    <Animated.View style={[styles.header, { opacity: presence, transform: [{ translateY }] }]}>
      {/* A new element for each heading: screen readers say only what has just got the focus. */}
      <View key={shown} ref={header} tabIndex={-1} style={styles.words}>
        {headers[shown]}
      </View>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  header: {
    minHeight: 156,
    paddingTop: space.xxxl,
    paddingBottom: space.xl,
    paddingHorizontal: space.xxl,
  },
  words: { alignItems: 'center', outlineWidth: 0 },
});
