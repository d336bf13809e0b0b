import type { DrawnPoint } from '../../../host/types';

const distance = (a: DrawnPoint, b: DrawnPoint) => Math.hypot(a[0] - b[0], a[1] - b[1]);
function toLine([x, y]: DrawnPoint, a: DrawnPoint, b: DrawnPoint): number {
  const length = distance(a, b);
  if (!length) return distance([x, y], a);
  return Math.abs((b[0] - a[0]) * (y - a[1]) - (b[1] - a[1]) * (x - a[0])) / length;
}

/** Ramer-Douglas-Peucker: reduces a line to the fewest points from which no other one is further away than `most`. */
function corners(points: readonly DrawnPoint[], most: number): DrawnPoint[] {
  const [first, last] = [points[0]!, points.at(-1)!];
  let [far, at] = [0, 0];
  for (const [i, point] of points.entries()) {
    const away = toLine(point, first, last);
    if (away > far) [far, at] = [away, i];
  }
  if (far <= most) return [first, last];
  return [...corners(points.slice(0, at + 1), most).slice(0, -1), ...corners(points.slice(at), most)];
}

/** Repeats each corner, so that curves go sharply through it. */
const sharp = (points: readonly DrawnPoint[]): DrawnPoint[] =>
  points.flatMap(([x, y]): DrawnPoint[] => [
    [x, y],
    [x, y],
  ]);

/** Replaces a line that was drawn by hand by an exact line, ellipse, triangle or quadrangle. Null if it is none of these. */
export function snapped(points: readonly DrawnPoint[]): DrawnPoint[] | null {
  const way = points.map(([x, y]): DrawnPoint => [x, y]);
  const length = way.reduce((sum, point, i) => sum + distance(point, way[i - 1] ?? point), 0);
  if (length < 40) return null;
  const [first, last] = [way[0]!, way.at(-1)!];
  if (distance(first, last) > 0.92 * length)
    return Math.max(...way.map((point) => toLine(point, first, last))) < 0.05 * length ? [first, last] : null;
  if (distance(first, last) > 0.15 * length) return null;

  const [xs, ys] = [way.map(([x]) => x), way.map(([, y]) => y)];
  const [left, right] = [Math.min(...xs), Math.max(...xs)];
  const [top, bottom] = [Math.min(...ys), Math.max(...ys)];
  const [x, y] = [(left + right) / 2, (top + bottom) / 2];
  let [across, down] = [(right - left) / 2, (bottom - top) / 2];
  if (Math.min(across, down) < 0.1 * Math.max(across, down)) return null;
  const rounds = way.map((point) => Math.hypot((point[0] - x) / across, (point[1] - y) / down));
  const isRound = rounds.every((round) => Math.abs(round - 1) < 0.2);
  if (isRound) {
    // Nearly a circle is meant to be one.
    if (Math.abs(across - down) < 0.15 * Math.max(across, down)) across = down = (across + down) / 2;
    return Array.from({ length: 49 }, (_, i): DrawnPoint => {
      const angle = (i * Math.PI) / 24;
      return [x + across * Math.cos(angle), y + down * Math.sin(angle)];
    });
  }
  // Divide the line at the point that is furthest from the start, so that both halves have different ends.
  const turn = way.reduce(
    (best, point, i) => (distance(point, first) > distance(way[best]!, first) ? i : best),
    0,
  );
  const most = 0.06 * length;
  const found = [...corners(way.slice(0, turn + 1), most), ...corners(way.slice(turn), most).slice(1, -1)];
  // The pen may have begun in the middle of a side.
  const angles = found.filter(
    (point, i) => toLine(point, found.at(i - 1)!, found[(i + 1) % found.length]!) > most,
  );
  if (angles.length === 4) {
    const isUpright = angles.every(
      ([px, py]) =>
        Math.min(px - left, right - px) < 0.15 * across * 2 &&
        Math.min(py - top, bottom - py) < 0.15 * down * 2,
    );
    if (isUpright)
      return sharp([
        [left, top],
        [right, top],
        [right, bottom],
        [left, bottom],
        [left, top],
      ]);
  }
  return angles.length === 3 || angles.length === 4 ? sharp([...angles, angles[0]!]) : null;
}
