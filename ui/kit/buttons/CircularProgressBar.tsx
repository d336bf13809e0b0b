/*
 * Draws a circular progress ring in SVG, with an optional second circle behind it and an optional
 * pulsing halo. Two animated values drive it: one follows `progress` and uncovers the ring's
 * stroke, the other swells and shrinks the halo in a loop. All circles share a centre and a square
 * canvas that is larger than the ring, so that the halo isn't cut off. The canvas as a whole is
 * rotated to set the starting point, while the back circle can also turn by itself through a CSS
 * animation, unless reduced motion is asked for.
 */
import { type ComponentProps, useEffect, useId, useRef } from 'react';
import { Animated, Easing, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import Svg, { Circle, Defs, RadialGradient, Stop } from 'react-native-svg';
import { isMotionReduced } from '../../../host/web/motion';
import { useTheme } from '../theme/ThemeProvider';

interface CircularProgressBarProps {
  /** 0 to 1. */
  progress: number;
  /**
   * Outer diameter of the ring, stroke included. The view itself is larger, which matters when
   * placing it.
   */
  size: number;
  strokeWidth: number;
  /**
   * Degrees, clockwise. An SVG circle starts at its right side, so 0 begins there and the default
   * of 270 begins at the top.
   */
  rotationFromRightSideStart?: number;
  circleColor?: string;
  strokeLinecap?: 'round' | 'butt' | 'square';
  showBackCircle?: boolean;
  backCircleColor?: string;
  /**
   * Without it, a single dash as long as the circumference makes a closed circle. A turning circle
   * needs gaps for the movement to be seen.
   */
  backCircleDashArray?: string;
  /** Duration of one full turn. */
  backCircleRotationSpeed?: number;
  backCircleStrokeWidth?: number;
  backCircleLinecap?: 'round' | 'butt' | 'square';
  showPulse?: boolean;
  /** How far the halo reaches beyond the ring. */
  pulseSize?: number;
  /**
   * Milliseconds for swelling and shrinking together; each takes half.
   */
  pulseTime?: number;
  /**
   * Milliseconds of rest before each beat. With the defaults, one round takes 1200 + 300 + 300 =
   * 1800 ms.
   */
  pulseWaitTime?: number;
  pulseColor?: string;
  style?: StyleProp<ViewStyle>;
}

/** Animated passes a property that only views accept. */
const PlainCircle = ({
  collapsable: _,
  ...props
}: ComponentProps<typeof Circle> & { collapsable?: boolean }) => <Circle {...props} />;
/**
 * Created once, outside the component. Created during a render, it would be a new component type
 * each time, and React would mount the circles afresh.
 */
const AnimatedCircle = Animated.createAnimatedComponent(PlainCircle);

/** The ring runs clockwise from the top; its owner places it with `style`. */
export function CircularProgressBar({
  progress,
  size,
  strokeWidth,
  rotationFromRightSideStart = 270,
  circleColor: givenColor,
  strokeLinecap = 'round',
  showBackCircle,
  backCircleColor,
  backCircleDashArray,
  backCircleRotationSpeed,
  backCircleStrokeWidth = strokeWidth,
  backCircleLinecap = strokeLinecap,
  showPulse = false,
  pulseSize = 0,
  pulseTime = 600,
  pulseWaitTime = 1200,
  pulseColor: givenPulseColor,
  style,
}: CircularProgressBarProps) {
  const { loadingState, primaryColor } = useTheme();
  const circleColor = givenColor ?? primaryColor;
  const pulseColor = givenPulseColor ?? circleColor;
  // Ids within SVG count for the whole web page, so two rings with a fixed id could end up with
  // each other's gradient.
  const gradient = useId();
  // Starts at 0, so a ring that is mounted with some progress fills up to it.
  const shown = useRef(new Animated.Value(0)).current;
  const pulse = useRef(new Animated.Value(0)).current;

  // A size of 40 with a pulse size of 5 gives 40 + 10 + 10 = 60. The halo's radius is below 30
  // then, so it fits.
  const canvas = size + 10 + 2 * pulseSize;
  // A stroke is centred on its path, with half its width on either side. Size 40 and stroke 4 give
  // 18, and the outer edge lies at 18 + 2 = 20, half the size.
  const radius = (size - strokeWidth) / 2;
  // Length of the dash and of the gap after it. Shifting that pattern by the full length hides the
  // ring and by 0 shows all of it; a progress of 0.25 shifts it by three quarters.
  const circumference = 2 * Math.PI * radius;
  // Where the halo has faded out. With radius 18, stroke 4 and pulse size 5 it's 24, and the
  // gradient is transparent up to 16, strongest at 18 and gone at 24. At rest the halo circle has
  // radius 14, within the transparent part, so it can't be seen.
  const haloRadius = radius + pulseSize + 1;

  useEffect(() => {
    const move = Animated.timing(shown, {
      toValue: progress,
      duration: 200,
      easing: Easing.inOut(Easing.ease),
      useNativeDriver: false,
    });
    // Begins at the value reached so far, so a change in the middle of a movement doesn't make the
    // ring jump. The native driver is off because it can't animate SVG stroke properties.
    move.start();
    return () => move.stop();
  }, [progress, shown]);

  useEffect(() => {
    if (!showPulse) return;
    const half = { duration: pulseTime / 2, easing: Easing.ease, useNativeDriver: false };
    const beat = Animated.loop(
      Animated.sequence([
        Animated.delay(pulseWaitTime),
        Animated.timing(pulse, { toValue: 1, ...half }),
        Animated.timing(pulse, { toValue: 0, ...half }),
      ]),
    );
    beat.start();
    // The loop has no end of its own, so it must be stopped when the pulse is turned off, its
    // times change or the ring is unmounted.
    return () => beat.stop();
  }, [showPulse, pulseTime, pulseWaitTime, pulse]);

  const ring = { cx: canvas / 2, cy: canvas / 2, r: radius, fill: 'none' };
  const box = { width: canvas, height: canvas };
  return (
    <View style={[styles.holder, style]} pointerEvents="none">
      <View style={[box, { transform: [{ rotate: `${rotationFromRightSideStart}deg` }] }]}>
        {showBackCircle && (
          <View
            style={[
              StyleSheet.absoluteFill,
              backCircleRotationSpeed && !isMotionReduced()
                ? [styles.turning, { animationDuration: `${backCircleRotationSpeed}ms` } as ViewStyle]
                : null,
            ]}
          >
            <Svg {...box}>
              <Circle
                {...ring}
                stroke={backCircleColor ?? loadingState.shimmerColorSecondary}
                strokeWidth={backCircleStrokeWidth}
                strokeLinecap={backCircleLinecap}
                strokeDasharray={backCircleDashArray ?? `${circumference} ${circumference}`}
              />
            </Svg>
          </View>
        )}
        <View style={StyleSheet.absoluteFill}>
          <Svg {...box}>
            {showPulse && (
              <>
                <Defs>
                  <RadialGradient
                    id={gradient}
                    gradientUnits="userSpaceOnUse"
                    cx={ring.cx}
                    cy={ring.cy}
                    r={haloRadius}
                  >
                    <Stop
                      offset={(radius - strokeWidth / 2) / haloRadius}
                      stopColor={pulseColor}
                      stopOpacity={0}
                    />
                    <Stop offset={radius / haloRadius} stopColor={pulseColor} stopOpacity={0.5} />
                    <Stop offset={1} stopColor={pulseColor} stopOpacity={0} />
                  </RadialGradient>
                </Defs>
                <AnimatedCircle
                  cx={ring.cx}
                  cy={ring.cy}
                  fill={`url(#${gradient})`}
                  r={pulse.interpolate({
                    inputRange: [0, 1],
                    outputRange: [radius - strokeWidth, haloRadius],
                  })}
                />
              </>
            )}
            <AnimatedCircle
              {...ring}
              stroke={circleColor}
              strokeWidth={strokeWidth}
              strokeLinecap={strokeLinecap}
              strokeDasharray={`${circumference} ${circumference}`}
              strokeDashoffset={shown.interpolate({
                inputRange: [0, 1],
                outputRange: [circumference, 0],
                extrapolate: 'clamp',
              })}
              // With round ends, there would be a dot even without any progress.
              strokeOpacity={shown.interpolate({
                inputRange: [0, 0.001],
                outputRange: [0, 1],
                extrapolate: 'clamp',
              })}
            />
          </Svg>
        </View>
      </View>
    </View>
  );
}

/**
 * The keyframes work on the web, and the casts are there because `ViewStyle` doesn't know such
 * properties. `turning` has no duration; the render adds it next to this style.
 */
const styles = StyleSheet.create({
  holder: { position: 'absolute', alignItems: 'center', justifyContent: 'center' },
  turning: {
    animationKeyframes: { to: { transform: [{ rotate: '360deg' }] } },
    animationIterationCount: 'infinite',
    animationTimingFunction: 'linear',
  } as ViewStyle,
});
