import type { Place, Size, Zoom } from '../../../kit';

export interface Point {
  latitude: number;
  longitude: number;
}

/** The world in the Mercator projection, in a measure of its own: without what lies too near to the poles. */
const WIDTH = 1024;
const HIGHEST = 84;
const radians = (degrees: number): number => (degrees * Math.PI) / 180;
/** Grows towards the north, from 0 at the equator. */
const heightOf = (latitude: number): number => {
  const shown = Math.max(-HIGHEST, Math.min(HIGHEST, latitude));
  return (Math.asinh(Math.tan(radians(shown))) * WIDTH) / (2 * Math.PI);
};
const TOP = heightOf(HIGHEST);
export const world: Size = { width: WIDTH, height: 2 * TOP };

export const toWorld = ({ latitude, longitude }: Point): Place => ({
  x: ((longitude + 180) / 360) * WIDTH,
  y: TOP - heightOf(latitude),
});
export const toPoint = ({ x, y }: Place): Point => ({
  latitude: (Math.atan(Math.sinh(((TOP - y) * 2 * Math.PI) / WIDTH)) * 180) / Math.PI,
  longitude: (x / WIDTH) * 360 - 180,
});

export const seenAt = (point: Point, { x, y, scale }: Zoom): Place => {
  const place = toWorld(point);
  return { x: x + place.x * scale, y: y + place.y * scale };
};
export const pointAt = ({ x, y }: Place, zoom: Zoom): Point =>
  toPoint({ x: (x - zoom.x) / zoom.scale, y: (y - zoom.y) / zoom.scale });

/** With the point in the middle, and as many degrees around it in both directions. */
export function zoomTo(point: Point, span: number, room: Size): Zoom {
  const { latitude } = point;
  const height = heightOf(latitude + span / 2) - heightOf(latitude - span / 2);
  const scale = Math.min(room.width / ((span / 360) * WIDTH), room.height / height);
  const { x, y } = toWorld(point);
  return { x: room.width / 2 - x * scale, y: room.height / 2 - y * scale, scale };
}

const steps = [30, 10, 5, 2, 1, 0.5, 0.2, 0.1, 0.05, 0.02, 0.01, 0.005, 0.002, 0.001, 0.0005, 0.0002, 0.0001];
const CLOSEST_LINES_PX = 64;
export interface GridLine {
  degrees: number;
  /** In points from the view's left or upper edge. */
  at: number;
}
/** Lines of round degrees, as many as can be told apart. */
export function gridFor(zoom: Zoom, { width, height }: Size) {
  const pointsPerDegree = (WIDTH / 360) * zoom.scale;
  const step = steps.findLast((each) => each * pointsPerDegree >= CLOSEST_LINES_PX) ?? steps[0]!;
  const first = pointAt({ x: 0, y: height }, zoom);
  const last = pointAt({ x: width, y: 0 }, zoom);
  const linesIn = (from: number, to: number, at: (degrees: number) => number): GridLine[] => {
    const lines: GridLine[] = [];
    for (let n = Math.ceil(from / step); n * step <= to; n++)
      lines.push({ degrees: n * step, at: at(n * step) });
    return lines;
  };
  return {
    decimals: Math.max(0, Math.ceil(-Math.log10(step))),
    meridians: linesIn(
      first.longitude,
      last.longitude,
      (longitude) => seenAt({ latitude: 0, longitude }, zoom).x,
    ),
    parallels: linesIn(
      first.latitude,
      last.latitude,
      (latitude) => seenAt({ latitude, longitude: 0 }, zoom).y,
    ),
  };
}
