import { crossing, type Line, type Pixels, type Point, type Quad } from './geometry';

const SAMPLES = 32;
/** Points at either side of an edge that are compared. */
const WIDE = 3;
const LEAST_STEP = 6;

/** How much lighter the inner side is than the outer one, in the colour that changes most. */
function stepAt({ data, width, height }: Pixels, x: number, y: number, inward: Point): number {
  let best = 0;
  for (let c = 0; c < 3; c++) {
    let step = 0;
    for (let i = 1; i <= WIDE; i++)
      for (const side of [i, -i]) {
        const [px, py] = [Math.round(x + side * inward.x), Math.round(y + side * inward.y)];
        if (px < 0 || py < 0 || px >= width || py >= height) return 0;
        step += Math.sign(side) * data[(py * width + px) * 4 + c]!;
      }
    best = Math.max(best, step / WIDE);
  }
  return best;
}

/** The line that most points lie on; the others belong to something else. */
function lineThrough(points: readonly Point[], tolerance: number): Line | null {
  let best: Point[] = [];
  const through = ({ x, y }: Point, end: Point): Line => {
    const length = Math.hypot(end.x - x, end.y - y) || 1;
    const normal = { x: (y - end.y) / length, y: (end.x - x) / length };
    return { ...normal, at: normal.x * x + normal.y * y };
  };
  for (const [i, from] of points.entries())
    for (const to of points.slice(i + 5)) {
      const line = through(from, to);
      const on = points.filter(({ x, y }) => Math.abs(line.x * x + line.y * y - line.at) < tolerance);
      if (on.length > best.length) best = on;
    }
  if (best.length < SAMPLES / 3) return null;
  const mean = { x: 0, y: 0 };
  for (const { x, y } of best) {
    mean.x += x / best.length;
    mean.y += y / best.length;
  }
  let [xx, xy, yy] = [0, 0, 0];
  for (const point of best) {
    const [x, y] = [point.x - mean.x, point.y - mean.y];
    xx += x * x;
    xy += x * y;
    yy += y * y;
  }
  const angle = Math.atan2(2 * xy, xx - yy) / 2;
  return through(mean, { x: mean.x + Math.cos(angle), y: mean.y + Math.sin(angle) });
}

/** Moves each side to the strongest step in brightness near it: the page was found in a much smaller picture. */
export function refinePage(picture: Pixels, quad: Quad, reach: number): Quad {
  const sides = quad.map((from, i): Line => {
    const to = quad[(i + 1) % 4]!;
    const length = Math.hypot(to.x - from.x, to.y - from.y);
    const inward = { x: (from.y - to.y) / length, y: (to.x - from.x) / length };
    const points: Point[] = [];
    for (let sample = 0; sample < SAMPLES; sample++) {
      const share = (sample + 1) / (SAMPLES + 1);
      const [x, y] = [from.x + share * (to.x - from.x), from.y + share * (to.y - from.y)];
      let best = LEAST_STEP;
      let place: Point | undefined;
      for (let off = -reach; off <= reach; off++) {
        const [px, py] = [x + off * inward.x, y + off * inward.y];
        const step = stepAt(picture, px, py, inward);
        if (step > best) [best, place] = [step, { x: px, y: py }];
      }
      if (place) points.push(place);
    }
    return lineThrough(points, 1.5) ?? { ...inward, at: inward.x * from.x + inward.y * from.y };
  });
  const corners = quad.map((corner, i) => crossing(sides[(i + 3) % 4]!, sides[i]!) ?? corner);
  return corners.map((corner, i) => {
    const before = quad[i]!;
    // Two sides that lean towards each other would meet far away.
    return Math.hypot(corner.x - before.x, corner.y - before.y) > 3 * reach ? before : corner;
  }) as unknown as Quad;
}
