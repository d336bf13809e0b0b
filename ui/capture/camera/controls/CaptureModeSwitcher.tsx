/*
 * Lets the person choose between two capture modes by a press or by dragging the strip sideways.
 * Both ways end in switchTo, which records the event and tells the caller; the mode itself lives
 * with the caller and comes back as a property. The widths measured at layout decide where the row
 * stands and how far a drag must go.
 */
import { useMemo, useRef, useState } from 'react';
import { Animated, PanResponder, Pressable, StyleSheet, View, type ViewStyle } from 'react-native';
import { CameraCaptureMode } from '../../../app/shell/NewNoteNavigation';
import { textsOf } from '../../../i18n';
import {
  barFontScale,
  fonts,
  HalcyonText,
  space,
  towardsEnd,
  useIsDeviceLandscape,
  useLatest,
  useNativeDriver,
  useTheme,
} from '../../../kit';
import { recordCameraEvent } from '../events';

const text = textsOf('Camera');

const { Auto, Photo } = CameraCaptureMode;
/**
 * This is also the order on the strip. The drag and the middles below count on Auto coming first.
 */
const offered = [Auto, Photo] as const;
const events = { [Auto]: 'switch-mode-auto', [Photo]: 'switch-mode-photo' } as const;
const MOVE_MS = 150;
const LABEL_SIDE = 12.5;
const LABEL_BOTTOM = 15;

interface Props {
  captureMode: CameraCaptureMode;
  setCaptureMode(mode: CameraCaptureMode): void;
}
/** A strip with the chosen mode in the middle. Other modes than these two can only be set by the caller of the camera. */
export function CaptureModeSwitcher({ captureMode, setCaptureMode }: Props) {
  const { actionColor, quietColor } = useTheme().camera;
  const [strip, setStrip] = useState(0);
  // The widths stay 0 until the labels have been laid out.
  const [{ [Auto]: auto, [Photo]: photo }, setWidths] = useState({ [Auto]: 0, [Photo]: 0 });
  const isLandscape = useIsDeviceLandscape();
  const dragged = useRef(new Animated.Value(0)).current;

  const switchTo = (mode: (typeof offered)[number]) => {
    recordCameraEvent(events[mode], 'camera');
    setCaptureMode(mode);
  };
  // Kept through useLatest because the pan responder is built once, and would otherwise go on
  // using the mode and widths of the first drawing.
  const endDrag = useLatest((offset: number) => {
    Animated.timing(dragged, { toValue: 0, duration: MOVE_MS, useNativeDriver }).start();
    // With a width of 0 the slightest drag would count as more than half a label.
    if (!auto || !photo) return;
    // The drag must pass half of the label being left. With auto at 60, an offset of 31 switches
    // to Photo and one of 30 doesn't. In a mode that isn't offered, neither case applies and the
    // row just slides back.
    if (offset < -photo / 2 && captureMode === Photo) switchTo(Auto);
    else if (offset > auto / 2 && captureMode === Auto) switchTo(Photo);
  });
  const { panHandlers } = useMemo(
    () =>
      PanResponder.create({
        // Small or mostly vertical movements aren't claimed, so a press still reaches the label
        // under the finger.
        onMoveShouldSetPanResponder: (_, { dx, dy }) => Math.abs(dx) > 4 && Math.abs(dx) > Math.abs(dy),
        onPanResponderMove: (_, { dx }) => dragged.setValue(dx),
        // The offset is positive when the row was pulled so that the later label comes nearer, and
        // towardsEnd() adjusts the sign to the reading direction.
        onPanResponderRelease: (_, { dx }) => endDrag.current(-dx * towardsEnd()),
        // A drag that something else takes over passes 0, so the row returns and the mode stays.
        onPanResponderTerminate: () => endDrag.current(0),
      }),
    [dragged, endDrag],
  );
  // If there isn't enough room, or another mode is set, centre both words together.
  const middles: Partial<Record<CameraCaptureMode, number>> = isLandscape
    ? {}
    : { [Auto]: auto / 2, [Photo]: auto + photo / 2 };
  // With a strip of 360, auto 60 and photo 70, the row starts at 150 for Auto and at 85 for Photo,
  // which puts the middle of that word at 180. Centred together they start at 115.
  const beforeMiddle = middles[captureMode] ?? (auto + photo) / 2;
  return (
    <View
      {...panHandlers}
      role="tablist"
      onLayout={({ nativeEvent }) => setStrip(nativeEvent.layout.width)}
      style={styles.strip as ViewStyle}
    >
      <Animated.View
        style={[
          styles.row,
          { marginStart: Math.floor(strip / 2 - beforeMiddle), transform: [{ translateX: dragged }] },
        ]}
      >
        {offered.map((mode) => (
          <Pressable
            key={mode}
            role="tab"
            aria-selected={mode === captureMode}
            onPress={() => switchTo(mode)}
            onLayout={({ nativeEvent }) => {
              // A layout that reports no width is ignored, so an earlier measurement isn't lost.
              const width = Math.floor(nativeEvent.layout.width);
              if (width) setWidths((before) => ({ ...before, [mode]: width }));
            }}
            style={styles.label}
          >
            <HalcyonText
              look="detail"
              numberOfLines={1}
              maxFontSizeMultiplier={barFontScale}
              style={[fonts.main.semiBold, { color: mode === captureMode ? actionColor : quietColor }]}
            >
              {text(mode).toUpperCase()}
            </HalcyonText>
          </Pressable>
        ))}
      </Animated.View>
    </View>
  );
}

/**
 * On the web, pan-y leaves vertical scrolling to the browser and sideways movement to the pan
 * responder.
 */
const styles = StyleSheet.create({
  strip: { alignSelf: 'stretch', overflow: 'hidden', touchAction: 'pan-y' } as ViewStyle,
  row: { flexDirection: 'row', alignSelf: 'flex-start' },
  label: { paddingHorizontal: LABEL_SIDE, paddingTop: space.md, paddingBottom: LABEL_BOTTOM },
});
