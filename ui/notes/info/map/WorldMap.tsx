/*
 * Shows a world map that can be moved, enlarged and tapped, with an optional pin on top. Places
 * pass through three measures: degrees outside, the world's own measure, and pixels on the screen,
 * with the zoom linking the last two. The pin's position belongs to the parent; only the offset of
 * a running drag is kept here. Drags and arrow keys end in the same move, which reports the new
 * point and leaves it to the parent to pass it back as the pin.
 */
import { type KeyboardEvent, useMemo, useRef, useState } from 'react';
import { PanResponder, StyleSheet, View, type ViewStyle } from 'react-native';
import { textsOf } from '../../../i18n';
import {
  corners,
  HalcyonText,
  looks,
  type Place,
  shadows,
  space,
  useLatest,
  useTheme,
  useZoom,
} from '../../../kit';
import { MapDrawing, Pin, pinAt, pinSize, pointText } from './MapDrawing';
import { type Point, pointAt, seenAt, toPoint, world, zoomTo } from './projection';

const text = textsOf('NoteEditor');
/** In degrees: a town and what lies around it. */
export const SPAN = 1 / 6;
const KEY_STEP_PX = 10;
/**
 * Pixels on a screen grow downwards, so up is negative.
 */
const keys: Readonly<Record<string, readonly [x: number, y: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

interface Props {
  /** What is seen at first; the whole world without it. */
  region: Point | undefined;
  /**
   * Without it no pin is drawn, and the map can still be tapped.
   */
  pin: Point | undefined;
  /** Called when the map is tapped. */
  onPress(at: Point): void;
  /**
   * Also called for each press of an arrow key on the pin.
   */
  onDragEnd(to: Point): void;
}
/** The world, to be moved and enlarged, with one pin that can be dragged. */
export function WorldMap({ region, pin, onPress, onDragEnd }: Props) {
  const { actionMenu } = useTheme();
  // Without a region, begin is undefined too, and the start setting alone decides what is seen.
  const { zoom, frame, view } = useZoom({
    content: world,
    start: 'cover',
    begin: region && ((room) => zoomTo(region, SPAN, room)),
    largest: 2 ** 14,
    // The place arrives in the world's measure, not in pixels, hence toPoint here but pointAt in
    // move.
    onTap: (at) => onPress(toPoint(at)),
  });
  /** How far the pin has been moved and not yet let go. */
  const [offset, setOffset] = useState<Place>();
  const place = pin && zoom && seenAt(pin, zoom);
  // The offset is in pixels and simply added, so the pin follows the finger without any change to
  // its degrees.
  const shown = place && { x: place.x + (offset?.x ?? 0), y: place.y + (offset?.y ?? 0) };
  // Renewed for move, which is created once and would otherwise keep the zoom, place and callback
  // of the first render.
  const latest = useLatest({ zoom, place, onDragEnd });
  const move = useRef((by: Place) => {
    const { zoom, place, onDragEnd } = latest.current;
    // A pin seen at 100, 200 and moved by 30, -20 goes to the point that lies under 130, 180.
    if (zoom && place) onDragEnd(pointAt({ x: place.x + by.x, y: place.y + by.y }, zoom));
  }).current;
  // PanResponder keeps a gesture's state in the object it creates. As move never changes, the same
  // object lasts through the renders that each step of a drag causes.
  const responder = useMemo(
    () =>
      PanResponder.create({
        onStartShouldSetPanResponder: () => true,
        // Refuses to hand a running drag over, so the map beneath can't take it and move along.
        onPanResponderTerminationRequest: () => false,
        onPanResponderMove: (_, { dx, dy }) => setOffset({ x: dx, y: dy }),
        onPanResponderRelease: (_, { dx, dy }) => {
          // Cleared first, as the pin that the parent passes back already includes the way; a
          // leftover offset would count it twice.
          setOffset(undefined);
          // A touch that didn't move the pin reports nothing.
          if (dx || dy) move({ x: dx, y: dy });
        },
        // A drag that was broken off isn't reported, and the pin returns to its place.
        onPanResponderTerminate: () => setOffset(undefined),
      }),
    [move],
  );
  const onPinKey = (event: KeyboardEvent) => {
    const way = keys[event.key];
    if (!way) return;
    // Keeps the arrow keys from scrolling the page. Other keys have left above and keep their
    // effect.
    event.preventDefault();
    move({ x: way[0] * KEY_STEP_PX, y: way[1] * KEY_STEP_PX });
  };
  const onMapKey = ({ key, target, currentTarget }: KeyboardEvent) => {
    // Counts Enter only when the map itself has the focus, and not before there is a zoom and a
    // frame to compute with.
    if (key !== 'Enter' || target !== currentTarget || !zoom || !frame) return;
    // Keys have no position, so the middle is taken: 195, 300 in a frame of 390 by 600.
    onPress(pointAt({ x: frame.width / 2, y: frame.height / 2 }, zoom));
  };
  // The pin follows the map as a sibling, so it lies on top and its touches don't pass through the
  // map's handlers. Its words are hidden during a drag. They hang below the place if it is less
  // than 140 pixels from the top: at 100 they stand below, at 300 above the pin.
  return (
    <View style={styles.map}>
      <View
        {...view}
        {...{ onKeyDown: onMapKey }}
        role="group"
        accessibilityLabel={text('noteInfoMap')}
        style={[view.style, StyleSheet.absoluteFill]}
      >
        {zoom && frame ? <MapDrawing zoom={zoom} room={frame} /> : null}
      </View>
      {shown ? (
        <>
          {offset ? null : (
            <View
              style={[
                styles.words,
                {
                  backgroundColor: actionMenu.backgroundColor,
                  left: shown.x - WORDS_WIDTH / 2,
                  ...(shown.y < ROOM_FOR_WORDS
                    ? { top: shown.y + space.md }
                    : { bottom: frame!.height - shown.y + pinSize.height + space.sm }),
                },
              ]}
            >
              <HalcyonText style={[looks.body, styles.centred]}>{text('noteInfoLocationNote')}</HalcyonText>
              <HalcyonText style={[looks.body, styles.centred, { color: actionMenu.subtitleTextColor }]}>
                {text('noteInfoDragToMovePin')}
              </HalcyonText>
            </View>
          )}
          <View
            {...responder.panHandlers}
            {...{ onKeyDown: onPinKey }}
            tabIndex={0}
            role="img"
            accessibilityLabel={`${text('noteInfoLocationNote')}: ${pointText(pin)}`}
            style={[styles.pin, pinAt(shown)]}
          >
            <Pin />
          </View>
        </>
      ) : null}
    </View>
  );
}

/**
 * Used in the component above, which is fine because it is read at rendering, after the module has
 * run.
 */
const WORDS_WIDTH = 200;
/** Above the place, for the pin and its words; else they stand below it. */
const ROOM_FOR_WORDS = 140;
/**
 * On the pin, touchAction keeps a browser from taking a drag for scrolling. The words take no
 * touches, so the map under them can still be tapped.
 */
const styles = StyleSheet.create({
  map: { flex: 1, overflow: 'hidden' },
  pin: {
    position: 'absolute',
    width: pinSize.width,
    height: pinSize.height,
    touchAction: 'none',
  } as ViewStyle,
  words: {
    position: 'absolute',
    width: WORDS_WIDTH,
    padding: space.sm,
    borderRadius: corners.card,
    pointerEvents: 'none',
    ...shadows.low,
  },
  centred: { textAlign: 'center' },
});
