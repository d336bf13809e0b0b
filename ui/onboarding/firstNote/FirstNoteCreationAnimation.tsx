/*
 * Covers its parent with a splash that stands for two seconds, fades for one and a half, and then
 * reports its end through onFinish. Three paths lead to that report: the last timed moment,
 * reduced motion, and unmounting. They share one flag that lets only the first of them through.
 */
import { useEffect, useRef } from 'react';
import { Animated, StyleSheet } from 'react-native';
import { isMotionReduced } from '../../../host/web/motion';
import { textsOf } from '../../i18n';
import { balanced, HalcyonText, space, useLatest, useNativeDriver, useTheme } from '../../kit';
import { Drawing } from '../drawings/Drawing';
import { useMoments } from '../firstRun/useMoments';

const SHOWN_MS = 2000;
const FADE_MS = 1500;

interface Props {
  onFinish(result: { finished: boolean }): void;
}
/** Greets people before they choose. Nothing below it can be touched until it has gone. */
export function FirstNoteCreationAnimation({ onFinish }: Props) {
  const { backgroundColor, textColor } = useTheme().personalizedOnboarding;
  const opacity = useRef(new Animated.Value(1)).current;
  const isFinished = useRef(false);
  // For example, the second moment calls finish(true) at 2000 + 1500 = 3500 ms, and when the
  // parent then removes the splash, the finish(false) of the cleanup stops at the guard. If the
  // splash is removed after 1000 ms, the cleanup comes first and reports finished: false.
  const finish = (finished: boolean) => {
    if (isFinished.current) return;
    isFinished.current = true;
    onFinish({ finished });
  };
  const latest = useLatest(finish);
  useMoments([
    {
      at: SHOWN_MS,
      run: () => Animated.timing(opacity, { toValue: 0, duration: FADE_MS, useNativeDriver }).start(),
    },
    { at: SHOWN_MS + FADE_MS, run: () => finish(true) },
  ]);
  useEffect(() => {
    // Without the motion there is nothing to wait for.
    if (isMotionReduced()) latest.current(true);
    return () => latest.current(false);
  }, [latest]);
  return (
    <Animated.View style={[StyleSheet.absoluteFill, styles.splash, { backgroundColor, opacity }]}>
      <Drawing name="splash" width={280} />
      <HalcyonText look="title" style={[balanced, { color: textColor }]}>
        {textsOf('FirstNoteCreation')('animationSplashTitle')}
      </HalcyonText>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  splash: {
    zIndex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.xl,
    paddingHorizontal: space.lg,
  },
});
