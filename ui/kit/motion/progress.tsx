/*
 * Shows work in progress, either as a bar that fills or as a circle that pulses. `ProgressBar`
 * measures its track, turns the percentage into a width and animates the fill towards it;
 * completion is reported when that animation arrives, not when the number does. `PulseCircle`
 * leaves its movement to CSS keyframes and keeps no state.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import { Animated, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { isMotionReduced } from '../../../host/web/motion';
import { useLatest } from '../../base/timing';
import { I18NTable, translate } from '../../i18n';
import { useTheme } from '../theme/ThemeProvider';

interface ProgressBarProps {
  /** 0 to 100; absent or negative means that nothing is under way. */
  progress?: number | null;
  /**
   * Colours the filled part. Without it the fill takes the theme's `backgroundColor`, while the
   * theme's `progressColor` paints the track beneath.
   */
  progressColor?: string;
  width?: number | `${number}%`;
  style?: StyleProp<ViewStyle>;
  barStyle?: StyleProp<ViewStyle>;
  /** What is under way; "Loading" unless given. */
  accessibilityLabel?: string;
  hideOnComplete?: boolean;
  onDownloadAnimationComplete?: () => void;
}

export function ProgressBar({
  progress,
  progressColor,
  width,
  style,
  barStyle,
  accessibilityLabel = translate(I18NTable.Alert, 'Loading'),
  hideOnComplete,
  onDownloadAnimationComplete,
}: ProgressBarProps) {
  const colors = useTheme().progressBar;
  const isUnderWay = progress != null && progress >= 0;
  // Mounted at 100, the bar counts as completed at once, so with `hideOnComplete` it isn't drawn
  // at all. When the value reaches 100 later, this stays false until the fill has arrived, and the
  // user sees the bar become full before it goes.
  const [isCompleted, setIsCompleted] = useState(progress == null || progress === 100);
  const [trackWidth, setTrackWidth] = useState(0);
  const fill = useRef(new Animated.Value(0)).current;
  const complete = useLatest(onDownloadAnimationComplete);

  useEffect(() => {
    if (!isUnderWay) setIsCompleted(true);
    else if (progress < 100) setIsCompleted(false);
  }, [isUnderWay, progress]);

  // In pixels: 40 percent of a track 200 wide is 80. Until the first layout the track counts as 0
  // wide, and so does the fill.
  const target = ((isUnderWay ? progress : 0) / 100) * trackWidth;
  useEffect(() => {
    // Width is a layout property, which the native driver can't animate.
    const grow = Animated.timing(fill, { toValue: target, useNativeDriver: false });
    grow.start(({ finished }) => {
      // A run that was stopped by a newer one doesn't count. Before the layout both widths are 0
      // and therefore equal, so without the check for a track width the bar would complete at
      // once.
      if (!finished || !trackWidth || target !== trackWidth) return;
      // The handler is read through a ref at this moment, so a caller may pass a new function at
      // each render without restarting the animation.
      setIsCompleted(true);
      complete.current?.();
    });
    return () => grow.stop();
  }, [target, trackWidth, fill, complete]);

  if (!isUnderWay || (isCompleted && hideOnComplete)) return null;
  return (
    <View
      style={style}
      role="progressbar"
      accessibilityLabel={accessibilityLabel}
      aria-valuenow={Math.round(progress)}
      aria-valuemin={0}
      aria-valuemax={100}
    >
      <View
        onLayout={({ nativeEvent }) => setTrackWidth(nativeEvent.layout.width)}
        style={[styles.bar, { width, backgroundColor: colors.progressColor }, barStyle]}
      >
        <Animated.View
          style={[
            styles.bar,
            { backgroundColor: progressColor ?? colors.backgroundColor },
            barStyle,
            { width: fill },
          ]}
        />
      </View>
    </View>
  );
}

interface PulseCircleProps {
  backgroundColor: string;
  delay?: number;
  diameter: number;
  duration: number;
  initialDiameter: number;
  pulseStyle?: StyleProp<ViewStyle>;
  style?: StyleProp<ViewStyle>;
}
/** Swells from the initial to the full diameter while it fades, again and again. */
export function PulseCircle({
  backgroundColor,
  delay = 0,
  diameter,
  duration,
  initialDiameter,
  pulseStyle,
  style,
}: PulseCircleProps) {
  const pulse = useMemo(() => {
    if (isMotionReduced()) return null;
    // A round is the swelling plus the pause. With a delay of 500 and a duration of 1500 it lasts
    // 2000 ms, and the end state is reached at 75% and held, unseen, to the end. `animationDelay`
    // applies just once, before the first round.
    const round = delay + duration;
    const end = { opacity: 0, transform: [{ scale: 1 }] };
    return StyleSheet.create({
      pulse: {
        // Each round ends with the pause before the next one.
        animationKeyframes: { [`${(100 * duration) / round}%, to`]: end },
        animationDelay: `${delay}ms`,
        animationDuration: `${round}ms`,
        animationIterationCount: 'infinite',
        // The square of the time.
        animationTimingFunction: 'cubic-bezier(0.333, 0, 0.667, 0.333)',
      } as ViewStyle,
    }).pulse;
  }, [delay, duration]);
  // The keyframes name no start, so each round begins from the circle's own style: for 40 growing
  // to 100 that is a scale of 0.4. With reduced motion the circle simply stays at that size.
  const box = { width: diameter, height: diameter };
  return (
    <View style={[styles.strip, style]}>
      <View style={[box, pulseStyle]}>
        <View
          style={[
            box,
            { borderRadius: diameter / 2, backgroundColor },
            { transform: [{ scale: initialDiameter / diameter }] },
            pulse,
          ]}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { height: 3, borderRadius: 10 },
  strip: { position: 'absolute', start: 0, end: 0, alignItems: 'center', pointerEvents: 'none' },
});
