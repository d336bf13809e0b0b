/*
 * Draws four corner marks over the camera's picture and slides them when the phone is turned. The
 * capture mode picks a frame of shares, the measured layout turns these into points, and one
 * animated value between 0 and 90 moves all four corners together. Modes without a frame show
 * nothing.
 */
import { useEffect, useRef, useState } from 'react';
import { Animated, StyleSheet, View } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { CameraCaptureMode } from '../../../app/shell/NewNoteNavigation';
import { isAndroid, useNativeDriver, useTheme } from '../../../kit';

/** Both name a line and a side of it, in the order in which the corners are drawn. */
const CameraFocusCornerPosition = { topLeft: 0, topRight: 1, bottomLeft: 2, bottomRight: 3 } as const;

const SIZE = 50;
const ARM = 45;
const BEND = 4;
const TURN_MS = 200;

/** Parts of the view: the position of the corners, and how far they move down when the phone is upright or turned. */
interface Frame {
  top: number;
  bottom: number;
  topShift: readonly [upright: number, turned: number];
  bottomShift: readonly [upright: number, turned: number];
}
const SIDE = 0.1;
/**
 * The entries are functions, so the platform is asked when a frame is drawn and not when the
 * module loads.
 */
const frames: Partial<Record<CameraCaptureMode, () => Frame>> = {
  [CameraCaptureMode.Document]: () => ({
    top: isAndroid() ? 0.2 : 0.15,
    bottom: 0.1,
    topShift: [-0.05, 0.1],
    bottomShift: [0.05, -0.1],
  }),
  [CameraCaptureMode.BusinessCard]: () => ({
    top: 0.3,
    bottom: 0.3,
    topShift: [0, -0.15],
    bottomShift: [0.1, 0.15],
  }),
};

interface Props {
  orientationValueStatic: number;
  captureMode: CameraCaptureMode;
}
/** Frames the place where a page is expected. */
export function CameraFocusArea({ orientationValueStatic, captureMode }: Props) {
  const { textColor } = useTheme().camera;
  const [{ width, height }, setSize] = useState({ width: 0, height: 0 });
  // Only upright or sideways matters, so opposite directions fall together: 270 and -90 both give
  // 90, and 180 gives 0. The second remainder is needed because % keeps the sign of a negative
  // angle.
  const folded = ((orientationValueStatic % 180) + 180) % 180;
  // Starts at the present angle, so the first drawing doesn't slide in.
  const turn = useRef(new Animated.Value(folded)).current;
  useEffect(() => {
    Animated.timing(turn, { toValue: folded, duration: TURN_MS, useNativeDriver }).start();
  }, [folded, turn]);

  const frame = frames[captureMode]?.();
  // Has to stay below the hooks, which must run in the same order whatever the mode is.
  if (!frame) return null;
  return (
    <View
      style={[StyleSheet.absoluteFill, { pointerEvents: 'none' }]}
      onLayout={({ nativeEvent }) => setSize(nativeEvent.layout)}
    >
      {Object.entries(CameraFocusCornerPosition).map(([name, position]) => {
        // This relies on the numbering above: 0 and 1 are the top line, and odd numbers are on the
        // right.
        const isTop = position < CameraFocusCornerPosition.bottomLeft;
        const isRight = position % 2 === 1;
        const shift = isTop ? frame.topShift : frame.bottomShift;
        // In a document frame 600 high, a top corner moves 30 up when upright and 60 down when
        // turned. The bottom corners move the opposite way, so the frame gets lower when the phone
        // is turned. Before the first layout the height is 0 and nothing moves.
        const translateY = turn.interpolate({
          inputRange: [0, 90],
          outputRange: shift.map((share) => share * height),
        });
        // The path is drawn once, as a top left corner, and mirrored for the other three. It
        // starts at 1 so that half of the stroke's width of 2 isn't cut off.
        return (
          <Animated.View
            key={name}
            style={[
              styles.corner,
              isTop ? { top: frame.top * height } : { bottom: frame.bottom * height },
              // The camera's view is the same whichever way the language is read.
              isRight ? { right: SIDE * width } : { left: SIDE * width },
              { transform: [{ translateY }, { scaleX: isRight ? -1 : 1 }, { scaleY: isTop ? 1 : -1 }] },
            ]}
          >
            <Svg width={SIZE} height={SIZE}>
              <Path
                d={`M 1 ${1 + ARM} V ${1 + BEND} A ${BEND} ${BEND} 0 0 1 ${1 + BEND} 1 H ${1 + ARM}`}
                fill="none"
                stroke={textColor}
                strokeWidth={2}
                strokeLinecap="round"
                strokeLinejoin="round"
              />
            </Svg>
          </Animated.View>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({ corner: { position: 'absolute', width: SIZE, height: SIZE } });
