/*
 * Draws the map's picture for a given zoom and room, and the pin with its measures. Shores arrive
 * asynchronously and are turned into one SVG path, over which a grid of round degrees and its
 * labels are laid. The drawing takes no touches and is hidden from screen readers, so whoever
 * shows it has to handle both. The degree texts made here also serve to describe the pin's place.
 */
import { useEffect, useMemo, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import Svg, { Circle, Ellipse, Path } from 'react-native-svg';
import { createLogger } from '../../../../core/logger';
import { getSystemLocale, textsOf } from '../../../i18n';
import { HalcyonText, type Place, type Size, useTheme, type Zoom } from '../../../kit';
import { isNear, type Land, loadLand, pathOf } from './land';
import { type GridLine, gridFor, type Point } from './projection';

const logger = createLogger('ui');
const text = textsOf('NoteEditor');

const colours = {
  Light: { land: '#f4f1e8', sea: '#d3e6f0', shore: '#9dbfd1', grid: 'rgba(0, 0, 0, 0.07)' },
  Dark: { land: '#2e2d29', sea: '#1b3340', shore: '#41687c', grid: 'rgba(255, 255, 255, 0.08)' },
};

/** A label has this much room in both directions, or is left out. */
const LABEL_PX = 48;
type Side = 'degreesNorth' | 'degreesSouth' | 'degreesEast' | 'degreesWest';
/**
 * The sign becomes a side: 50 with four decimals gives 50.0000 with the positive side, -50 the
 * same digits with the negative one.
 */
function inDegrees(value: number, decimals: number, positive: Side, negative: Side): string {
  const size = Math.abs(value).toLocaleString(getSystemLocale(), {
    minimumFractionDigits: decimals,
    maximumFractionDigits: decimals,
  });
  // Rounded before the test, so that -0.00001 at four decimals reads as zero without a side, and
  // not as 0.0000 of the negative one.
  const isZero = Number(value.toFixed(decimals)) === 0;
  return isZero ? `${size}°` : text(value > 0 ? positive : negative, { DEGREES: size });
}
const latitudeText = (value: number, decimals: number) =>
  inDegrees(value, decimals, 'degreesNorth', 'degreesSouth');
const longitudeText = (value: number, decimals: number) =>
  inDegrees(value, decimals, 'degreesEast', 'degreesWest');
export const pointText = ({ latitude, longitude }: Point): string =>
  `${latitudeText(latitude, 4)} ${longitudeText(longitude, 4)}`;

/** The best shores that are here for this scale; the others come later. */
function useLand(near: boolean): Land | undefined {
  // Both sets are kept, so zooming across the limit back and forth shows the right one at once.
  const [lands, setLands] = useState<{ near?: Land; far?: Land }>({});
  useEffect(() => {
    // Merges into the state as it is by then, since both loads can be under way and neither may
    // wipe out the other.
    loadLand(near).then(
      (land) => setLands((known) => ({ ...known, [near ? 'near' : 'far']: land })),
      // Without them the lines and their degrees still tell where a place is.
      (error) => logger.warn('There are no shores for the map', error),
    );
  }, [near]);
  // Falls back to the other set while the wanted one loads, so the land doesn't vanish on a change
  // of scale. Undefined only if neither is here.
  return near ? (lands.near ?? lands.far) : (lands.far ?? lands.near);
}

/** Land and sea, with lines of round degrees. There is no source of maps, and this needs none. */
export function MapDrawing({ zoom, room }: { zoom: Zoom; room: Size }) {
  const { name, list } = useTheme();
  const { land, sea, shore, grid } = colours[name === 'Dark' ? 'Dark' : 'Light'];
  // The finer shores are used once the whole world would be more than 360 × 200 = 72,000 pixels
  // wide, which is 200 for a degree.
  const shores = useLand(isNear(zoom));
  const { x, y, scale } = zoom;
  const { width, height } = room;
  // Going through all shores is costly, so the path hangs on the plain numbers: new zoom or room
  // objects with equal values don't build it again.
  const path = useMemo(
    () => shores && pathOf(shores, { x, y, scale }, { width, height }),
    [shores, x, y, scale, width, height],
  );
  const { decimals, meridians, parallels } = gridFor(zoom, room);
  // All lines share one path. A meridian at 120 in a room 600 high becomes M120 0V600.
  const lines = [
    ...meridians.map(({ at }) => `M${at} 0V${height}`),
    ...parallels.map(({ at }) => `M0 ${at}H${width}`),
  ].join('');
  // Font scaling is off because the room kept for a label is a fixed number of pixels.
  const label = (of: string, style: object, { degrees }: GridLine) => (
    <HalcyonText
      key={`${of}${degrees}`}
      look="small"
      allowFontScaling={false}
      style={[styles.label, { color: list.subtitleColor }, style]}
    >
      {(of === 'x' ? longitudeText : latitudeText)(degrees, decimals)}
    </HalcyonText>
  );
  // An undefined path means that no shores are loaded, and the plain land colour is shown. An
  // empty path means that no land is in view, so the sea colour has to stay; a test for truth
  // would mix the two up.
  return (
    <View
      aria-hidden
      style={[StyleSheet.absoluteFill, styles.map, { backgroundColor: path === undefined ? land : sea }]}
    >
      <Svg width={width} height={height}>
        {path ? <Path d={path} fill={land} fillRule="evenodd" stroke={shore} strokeWidth={1.5} /> : null}
        <Path d={lines} stroke={grid} strokeWidth={1} />
      </Svg>
      {meridians
        .filter(({ at }) => at < width - LABEL_PX)
        .map((line) => label('x', { left: line.at + 4, top: 2 }, line))}
      {parallels
        .filter(({ at }) => at > LABEL_PX)
        .map((line) => label('y', { right: 8, top: line.at - 18 }, line))}
    </View>
  );
}

/** Its tip is at the place. */
export const pinSize = { width: 40, height: 56, tip: { x: 20, y: 50 } };
/**
 * The tip is drawn at 0 0, which this viewBox moves to 20 right and 50 down. These are the numbers
 * in pinSize.tip, so the two have to change together.
 */
export const Pin = () => (
  <Svg width={pinSize.width} height={pinSize.height} viewBox="-20 -50 40 56">
    <Ellipse cy={1} rx={9} ry={3.5} fill="#000" opacity={0.25} />
    <Path
      d="M0 0C-4-10-16-17-16-29A16 16 0 0 1 16-29C16-17 4-10 0 0Z"
      fill="#c62f35"
      stroke="#fff"
      strokeWidth={2}
    />
    <Circle cy={-29} r={5.5} fill="#fff" />
  </Svg>
);
/** Where to put the pin's upper left corner, so that its tip is at the place. */
export const pinAt = ({ x, y }: Place) => ({ left: x - pinSize.tip.x, top: y - pinSize.tip.y });

const styles = StyleSheet.create({
  map: { overflow: 'hidden', pointerEvents: 'none' },
  label: { position: 'absolute' },
});
