import { feature } from 'topojson-client';
import type { GeometryCollection, Topology } from 'topojson-specification';
import fine from 'world-atlas/land-10m.json?url';
import coarse from 'world-atlas/land-50m.json?url';
import type { Size, Zoom } from '../../../kit';
import { toWorld, world } from './projection';

/** A shore: pairs of places in the world's measure, and the box that they fill. */
interface Ring {
  places: Float64Array;
  left: number;
  top: number;
  right: number;
  bottom: number;
}
export type Land = readonly Ring[];

function ringOf(points: readonly (readonly [longitude: number, latitude: number])[]): Ring {
  const places = new Float64Array(points.length * 2);
  const ring = { places, left: Infinity, top: Infinity, right: -Infinity, bottom: -Infinity };
  for (const [i, [longitude, latitude]] of points.entries()) {
    const { x, y } = toWorld({ latitude, longitude });
    places[2 * i] = x;
    places[2 * i + 1] = y;
    ring.left = Math.min(ring.left, x);
    ring.right = Math.max(ring.right, x);
    ring.top = Math.min(ring.top, y);
    ring.bottom = Math.max(ring.bottom, y);
  }
  return ring;
}

/** A shore that goes on beyond one edge of the map comes in again at the other. */
function ringsOf(points: readonly (readonly number[])[]): Ring[] {
  let turns = 0;
  let before = points[0]![0]!;
  const line = points.map(([longitude = 0, latitude = 0]): [number, number] => {
    if (Math.abs(longitude - before) > 180) turns += longitude < before ? 360 : -360;
    before = longitude;
    return [longitude + turns, latitude];
  });
  // A shore around the pole doesn't end where it began, so it is closed along the map's lower edge.
  if (turns) line.push([line.at(-1)![0], -90], [line[0]![0], -90]);
  const longitudes = line.map(([longitude]) => longitude);
  const [west, east] = [
    longitudes.reduce((a, b) => Math.min(a, b)),
    longitudes.reduce((a, b) => Math.max(a, b)),
  ];
  return [0, 360, -360]
    .filter((shift) => west + shift < 180 && east + shift > -180)
    .map((shift) => ringOf(line.map(([longitude, latitude]) => [longitude + shift, latitude])));
}

async function load(address: string): Promise<Land> {
  const response = await fetch(address);
  if (!response.ok) throw new Error(`The map can’t be fetched: ${response.status}`);
  const topology = (await response.json()) as Topology<{ land: GeometryCollection }>;
  return feature(topology, topology.objects.land).features.flatMap(({ geometry }) =>
    geometry.type === 'MultiPolygon' ? geometry.coordinates.flat().flatMap(ringsOf) : [],
  );
}
const loaded = new Map<string, Promise<Land>>();
/** Exact shores would be large, and aren't seen at this scale. */
export function loadLand(isNear: boolean): Promise<Land> {
  const address = isNear ? fine : coarse;
  let land = loaded.get(address);
  if (!land) {
    land = load(address);
    loaded.set(address, land);
    // The next map tries again.
    land.catch(() => loaded.delete(address));
  }
  return land;
}
/** From this scale on, the coarse shores are off by more than a finger's breadth. */
export const isNear = ({ scale }: Zoom): boolean => scale * world.width > 360 * 200;

const SMALLEST_PX = 0.7;
/** So far outside, no line of a shore can be seen. */
const MARGIN_PX = 10;

/** What is seen of the land, for an SVG path whose areas count by turns. */
export function pathOf(land: Land, { x, y, scale }: Zoom, { width, height }: Size): string {
  const [left, top, right, bottom] = [-MARGIN_PX, -MARGIN_PX, width + MARGIN_PX, height + MARGIN_PX];
  /** A bit for each edge that the place lies beyond. */
  const beyond = (px: number, py: number): number =>
    (px < left ? 1 : px > right ? 2 : 0) | (py < top ? 4 : py > bottom ? 8 : 0);
  let path = '';
  for (const ring of land) {
    const isSeen =
      x + ring.right * scale > left &&
      x + ring.left * scale < right &&
      y + ring.bottom * scale > top &&
      y + ring.top * scale < bottom;
    if (!isSeen || Math.max(ring.right - ring.left, ring.bottom - ring.top) * scale < SMALLEST_PX) continue;
    const { places } = ring;
    let command = 'M';
    let [lastX, lastY] = [Infinity, Infinity];
    let lastSide = 0;
    // Of several points in a row beyond the same edge, only the first and the last are needed.
    let skipped: [x: number, y: number] | null = null;
    for (let i = 0; i < places.length; i += 2) {
      const px = x + places[i]! * scale;
      const py = y + places[i + 1]! * scale;
      const side = beyond(px, py);
      if (side & lastSide) {
        lastSide &= side;
        skipped = [px, py];
        continue;
      }
      if (skipped) {
        path += `L${skipped[0].toFixed(1)} ${skipped[1].toFixed(1)}`;
        skipped = null;
      } else if (Math.abs(px - lastX) < SMALLEST_PX && Math.abs(py - lastY) < SMALLEST_PX) continue;
      path += `${command}${px.toFixed(1)} ${py.toFixed(1)}`;
      command = 'L';
      [lastX, lastY, lastSide] = [px, py, side];
    }
    if (skipped) path += `L${skipped[0].toFixed(1)} ${skipped[1].toFixed(1)}`;
    path += 'Z';
  }
  return path;
}
