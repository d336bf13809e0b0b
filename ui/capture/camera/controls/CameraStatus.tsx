/*
 * Three layers that lie over the camera's picture and tell what it is doing: a status text, a
 * short darkening when a picture is taken, and the outline of the page that was found. The first
 * two follow the camera's state and the third follows the corners. All of them let touches through
 * to what is below.
 */
import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, Animated, StyleSheet, View } from 'react-native';
import Svg, { Polygon } from 'react-native-svg';
import type { PageCameraState, PageCorners } from '../../../../host/types';
import { textsOf } from '../../../i18n';
import {
  barFontScale,
  corners,
  fonts,
  HalcyonText,
  SearchIcon,
  space,
  useNativeDriver,
  useTheme,
} from '../../../kit';

const text = textsOf('Camera');

const FLASH_MS = 50;
const REST_MS = 1000;

interface StateProps {
  pageCameraState: PageCameraState;
}
export function CameraScanStatusView({ pageCameraState }: StateProps) {
  const { textColor, statusColor } = useTheme().camera;
  if (pageCameraState === 'idle') return null;
  // Each state other than idle and targetSearch counts as capturing and gets the spinner.
  const isLooking = pageCameraState === 'targetSearch';
  return (
    <View role="status" style={[StyleSheet.absoluteFill, styles.centre]}>
      <View style={isLooking ? [styles.pill, { backgroundColor: statusColor }] : styles.column}>
        {isLooking ? <SearchIcon color={textColor} /> : <ActivityIndicator size="large" color={textColor} />}
        <HalcyonText
          look="detail"
          maxFontSizeMultiplier={barFontScale}
          style={[fonts.main.semiBold, { color: textColor }]}
        >
          {text(isLooking ? 'cameraLooking' : 'cameraCapturing')}
        </HalcyonText>
      </View>
    </View>
  );
}

/** The view goes dark for a moment, as behind a shutter: once for each picture. */
export function CameraTakingPictureAnimationView({ pageCameraState }: StateProps) {
  const { backgroundColor } = useTheme().camera;
  const opacity = useRef(new Animated.Value(0)).current;
  const [isAnimating, setAnimating] = useState(false);
  const rest = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => {
    // While isAnimating is set, no new flash can begin. That lasts about 1100 ms: 50 to go dark,
    // 50 to clear and 1000 of rest.
    if (isAnimating || pageCameraState !== 'takingPicture') return;
    // This makes the effect run again at once. It therefore has no cleanup of its own, which would
    // stop the animation that has just begun.
    setAnimating(true);
    const go = (toValue: number) =>
      Animated.timing(opacity, { toValue, duration: FLASH_MS, useNativeDriver });
    // The rest begins only when the view is clear again, and its timer is kept so that it can be
    // cancelled.
    Animated.sequence([go(1), go(0)]).start(() => {
      rest.current = setTimeout(() => setAnimating(false), REST_MS);
    });
  }, [isAnimating, opacity, pageCameraState]);
  // Clears the timer when the view goes away, or it would set state on a component that is gone.
  useEffect(() => () => clearTimeout(rest.current), []);
  return <Animated.View style={[StyleSheet.absoluteFill, styles.through, { backgroundColor, opacity }]} />;
}

/** Shows which page would be taken. */
export function CameraScanAnimationView({ outline }: { outline: PageCorners | null }) {
  const { textColor } = useTheme().camera;
  if (!outline) return null;
  // The corners are joined in the order 0 to 3 and the shape closes itself. There is no viewBox,
  // so the coordinates must already be in the points of this view and not in pixels of the
  // picture.
  const { x0, y0, x1, y1, x2, y2, x3, y3 } = outline;
  return (
    <Svg width="100%" height="100%" style={[StyleSheet.absoluteFill, styles.through]}>
      <Polygon
        points={`${x0},${y0} ${x1},${y1} ${x2},${y2} ${x3},${y3}`}
        fill="none"
        stroke={textColor}
        strokeWidth={2}
        strokeLinejoin="round"
      />
    </Svg>
  );
}

/**
 * Layers that fill the whole view would otherwise catch the touches meant for the controls and the
 * picture.
 */
const styles = StyleSheet.create({
  centre: { alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    padding: space.sm,
    paddingEnd: space.md,
    borderRadius: corners.thumbnail,
  },
  column: { alignItems: 'center', gap: space.md },
  through: { pointerEvents: 'none' },
});
