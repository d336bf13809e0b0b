import { type ReactNode, useEffect, useState } from 'react';
import { StyleSheet, View, type ViewStyle } from 'react-native';
import { useLatest } from '../../../base/timing';
import { Colors, corners as shapes } from '../../theme';
import { DragHandle } from './DragHandle';
import { useZoom } from './useZoom';
import { transformOf } from './ZoomableView';
import { type Box, type Size, seenIn, startOf } from './zoom';

interface CropFrameProps {
  /** The size of the picture, in the unit in which the crop is returned, such as pixels. */
  size: Size;
  /**
   * Width divided by height. If set, the frame doesn't change, and the picture moves below it. Otherwise its corners can be
   * dragged.
   */
  aspectRatio?: number | undefined;
  /** What is cropped is shown in a circle. */
  isRound?: boolean | undefined;
  /** The first crop. By default, as much as possible. */
  crop?: Box | undefined;
  accessibilityLabel: string;
  onChange(crop: Box): void;
  /** The picture. It must be as large as `size`, or as its place. */
  children: ReactNode;
  /** The colour that covers everything outside the frame. */
  shade?: string | undefined;
  cornerColor?: string | undefined;
}

/** The distance around the frame, so that fingers reach its corners. */
const MARGIN = 24;

/** A frame with guidelines over a picture. */
export function CropFrame(props: CropFrameProps) {
  return props.aspectRatio ? (
    <FixedFrame {...props} aspectRatio={props.aspectRatio} />
  ) : (
    <FreeFrame {...props} />
  );
}

const within = ({ width, height }: Size): Box => ({
  x: MARGIN,
  y: MARGIN,
  width: Math.max(1, width - 2 * MARGIN),
  height: Math.max(1, height - 2 * MARGIN),
});
const inMiddle = (room: Box, size: Size): Box => {
  const { x, y, scale } = startOf('fit', size, room);
  return { x, y, width: size.width * scale, height: size.height * scale };
};

function FixedFrame({
  size,
  aspectRatio,
  crop,
  accessibilityLabel,
  onChange,
  children,
  shade,
  isRound,
}: CropFrameProps & { aspectRatio: number }) {
  const { zoom, frame, view, show } = useZoom({
    content: size,
    start: 'cover',
    frame: (room) => inMiddle(within(room), { width: aspectRatio, height: 1 }),
  });
  const tell = useLatest(onChange);
  const seen = zoom && frame && seenIn(frame, zoom);
  const { x = 0, y = 0, width = 0, height = 0 } = seen ?? {};
  useEffect(() => {
    if (width) tell.current({ x, y, width, height });
  }, [x, y, width, height, tell]);
  const isLaidOut = !!frame;
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is where the frame begins
  useEffect(() => {
    if (!frame || !crop) return;
    const scale = frame.width / crop.width;
    show({ x: frame.x - crop.x * scale, y: frame.y - crop.y * scale, scale });
  }, [isLaidOut]);
  return (
    <View {...view} role="group" accessibilityLabel={accessibilityLabel} style={[styles.fill, view.style]}>
      {zoom && frame && (
        <>
          <View style={[styles.content, size, { transform: transformOf(zoom) }]}>{children}</View>
          <Guidelines frame={frame} shade={shade} isRound={isRound} />
        </>
      )}
    </View>
  );
}

/**
 * The side of the frame that is being dragged: -1 for the left or upper one, 1 for the right or lower one, and 0 for none.
 */
type Side = -1 | 0 | 1;
/** Moves one end of the frame, or both if neither is being dragged, within the picture. */
function slide(from: number, length: number, by: number, side: Side, room: number, least: number) {
  const clamp = (value: number, low: number, high: number) => Math.max(low, Math.min(high, value));
  if (side === 0) return [clamp(from + by, 0, room - length), length] as const;
  if (side === 1) return [from, clamp(length + by, least, room - from)] as const;
  const start = clamp(from + by, 0, from + length - least);
  return [start, from + length - start] as const;
}
function moveFrame(
  crop: Box,
  by: { x: number; y: number },
  [across, down]: readonly [Side, Side],
  size: Size,
  least: number,
): Box {
  const [x, width] = slide(crop.x, crop.width, by.x, across, size.width, Math.min(least, crop.width));
  const [y, height] = slide(crop.y, crop.height, by.y, down, size.height, Math.min(least, crop.height));
  return { x, y, width, height };
}

const corners = [
  [-1, -1],
  [1, -1],
  [-1, 1],
  [1, 1],
] as const;
const CORNER = 48;
const SMALLEST = 48;
const KEY_STEP = 10;

function FreeFrame(props: CropFrameProps) {
  const {
    size,
    crop: first,
    accessibilityLabel,
    onChange,
    children,
    shade,
    cornerColor = Colors.White,
  } = props;
  const [room, setRoom] = useState<Size>();
  const [crop, setCrop] = useState<Box>(first ?? { x: 0, y: 0, ...size });
  const picture = room && inMiddle(within(room), size);
  const scale = picture ? picture.width / size.width : 1;
  const tell = useLatest(onChange);
  useEffect(() => tell.current(crop), [crop, tell]);
  const move = (from: Box, x: number, y: number, sides: readonly [Side, Side]) =>
    setCrop(moveFrame(from, { x: x / scale, y: y / scale }, sides, size, SMALLEST / scale));
  const frame = picture && {
    x: picture.x + crop.x * scale,
    y: picture.y + crop.y * scale,
    width: crop.width * scale,
    height: crop.height * scale,
  };
  // Only browsers have keys, so the types of views don't know of them.
  const keys = {
    onKeyDown(event: { key: string; shiftKey: boolean; preventDefault(): void }) {
      const ways: Record<string, [number, number]> = {
        ArrowLeft: [-KEY_STEP, 0],
        ArrowRight: [KEY_STEP, 0],
        ArrowUp: [0, -KEY_STEP],
        ArrowDown: [0, KEY_STEP],
      };
      const way = ways[event.key];
      if (!way) return;
      event.preventDefault();
      // With the shift key, only the lower right corner moves.
      move(crop, ...way, event.shiftKey ? [1, 1] : [0, 0]);
    },
  } as object;
  return (
    <View
      style={[styles.fill, styles.still]}
      onLayout={({ nativeEvent: { layout } }) => setRoom({ width: layout.width, height: layout.height })}
    >
      {picture && frame && (
        <>
          <View style={[styles.content, size, { transform: transformOf({ ...picture, scale }) }]}>
            {children}
          </View>
          <Guidelines frame={frame} shade={shade} cornerColor={cornerColor} />
          <DragHandle
            {...keys}
            tabIndex={0}
            role="group"
            accessibilityLabel={accessibilityLabel}
            value={crop}
            onMove={(from, x, y) => move(from, x, y, [0, 0])}
            style={boxStyle(frame)}
          />
          {corners.map((sides) => (
            <DragHandle
              key={sides.join()}
              value={crop}
              onMove={(from, x, y) => move(from, x, y, sides)}
              style={{
                left: frame.x + (sides[0] === 1 ? frame.width : 0) - CORNER / 2,
                top: frame.y + (sides[1] === 1 ? frame.height : 0) - CORNER / 2,
                width: CORNER,
                height: CORNER,
              }}
            />
          ))}
        </>
      )}
    </View>
  );
}

const boxStyle = ({ x, y, width, height }: Box): ViewStyle => ({ left: x, top: y, width, height });

const DARK = 'rgba(0, 0, 0, 0.55)';
interface GuidelinesProps {
  frame: Box;
  shade?: string | undefined;
  isRound?: boolean | undefined;
  /** Undefined if the corners can't be dragged. */
  cornerColor?: string;
}
/** Draws the frame with lines at its thirds, over everything outside it. */
function Guidelines({ frame, shade = DARK, isRound = false, cornerColor }: GuidelinesProps) {
  const circle = isRound && { borderRadius: shapes.round };
  // Portraits need no lines.
  const thirds = isRound ? [] : (['33.33%', '66.67%'] as const);
  return (
    <View style={styles.over}>
      <View style={[styles.place, boxStyle(frame), circle, { boxShadow: `0 0 0 4000px ${shade}` }]}>
        {thirds.map((at) => (
          <View key={at} style={[styles.place, styles.line, { left: at, top: 0, bottom: 0, width: 1 }]} />
        ))}
        {thirds.map((at) => (
          <View key={at} style={[styles.place, styles.line, { top: at, left: 0, right: 0, height: 1 }]} />
        ))}
        <View style={[styles.place, styles.edge, circle]} />
        {cornerColor &&
          corners.map(([across, down]) => (
            <View
              key={`${across}${down}`}
              style={[
                styles.place,
                styles.corner,
                { borderColor: cornerColor },
                across === 1 ? { right: -4, borderRightWidth: 5 } : { left: -4, borderLeftWidth: 5 },
                down === 1 ? { bottom: -4, borderBottomWidth: 5 } : { top: -4, borderTopWidth: 5 },
              ]}
            />
          ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  still: { overflow: 'hidden', touchAction: 'none' as never },
  // Left and right are the same for pictures and fingers in every language.
  content: { position: 'absolute', left: 0, top: 0, transformOrigin: 'top left' },
  place: { position: 'absolute' },
  over: {
    position: 'absolute',
    left: 0,
    top: 0,
    right: 0,
    bottom: 0,
    overflow: 'hidden',
    pointerEvents: 'none',
  },
  line: { backgroundColor: Colors.OceanBoatBlueLight },
  edge: { left: -2, right: -2, top: -2, bottom: -2, borderWidth: 2, borderColor: Colors.OceanBoatBlueLight },
  corner: { width: 26, height: 26, borderRadius: 3 },
});
