import { areaOf, crossing, fromTopLeft, type Line, type Pixels, type Point, type Quad } from './geometry';

/** The longer side of the picture in which a page is looked for. */
export const SEARCH_SIZE = 256;

const ANGLES = 180;
const ANGLE_STEP = (2 * Math.PI) / ANGLES;
/** Weaker steps in brightness are noise. */
const FAINT = 10;
interface Search {
  /** Stronger steps aren't counted any higher. */
  strong: number;
  mostLines: number;
  /** Of each side. */
  leastSupport: number;
}
/**
 * The second search is for paper that is hardly lighter than the desk. The first one would take lines of writing for its
 * sides.
 */
const searches: readonly Search[] = [
  { strong: 60, mostLines: 28, leastSupport: 0.6 },
  { strong: 20, mostLines: 44, leastSupport: 0.5 },
];

/**
 * How far inside of a side the paper is measured, and at which distances outside everything must be darker. Letters would
 * have gaps there.
 */
const INSIDE = 4;
const OUTSIDE = [4, 6, 8];
const LEAST_STEP = 4;
const FULL_STEP = 16;

const LEAST_AREA = 0.06;
const LEAST_SCORE = 0.5;
/** How well the picture's border counts as a side. The page may end anywhere beyond it. */
const BORDER_SUPPORT = 0.55;
/**
 * If a page goes on beyond the picture, its other sides must be very clear. Otherwise a line of writing could be taken for
 * one.
 */
const LEAST_SUPPORT_CUT = 0.85;
/** The smallest and largest angle between neighbouring sides. */
const LEAST_TURN = (50 * Math.PI) / 180;
const MOST_TURN = (130 * Math.PI) / 180;

/** Where the brightness changes, how much, and in which direction it grows: in the colour that changes most. */
interface Edges {
  strength: Float32Array;
  dx: Float32Array;
  dy: Float32Array;
}

/** The colours of all points, slightly blurred. */
function softened({ data, width, height }: Pixels): Float32Array {
  const rows = new Float32Array(width * height * 3);
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++) {
      const at = y * width + x;
      const before = x > 0 ? at - 1 : at;
      const after = x < width - 1 ? at + 1 : at;
      for (let c = 0; c < 3; c++)
        rows[at * 3 + c] = (data[before * 4 + c]! + 2 * data[at * 4 + c]! + data[after * 4 + c]!) / 4;
    }
  const out = new Float32Array(rows.length);
  const row = width * 3;
  for (let i = 0; i < rows.length; i++)
    out[i] = ((rows[i - row] ?? rows[i]!) + 2 * rows[i]! + (rows[i + row] ?? rows[i]!)) / 4;
  return out;
}

function edgesOf(colours: Float32Array, width: number, height: number): Edges {
  const strength = new Float32Array(width * height);
  const dx = new Float32Array(width * height);
  const dy = new Float32Array(width * height);
  const row = width * 3;
  for (let y = 1; y < height - 1; y++)
    for (let x = 1; x < width - 1; x++) {
      const at = y * width + x;
      for (let i = at * 3; i < at * 3 + 3; i++) {
        const gx = colours[i + 3]! - colours[i - 3]!;
        const gy = colours[i + row]! - colours[i - row]!;
        const step = Math.sqrt(gx * gx + gy * gy);
        if (step <= strength[at]!) continue;
        strength[at] = step;
        dx[at] = gx / step;
        dy[at] = gy / step;
      }
    }
  return { strength, dx, dy };
}

/** A Hough transform: the lines along which most edges lie, as normals that point to their lighter side. */
function strongestLines(
  { strength, dx, dy }: Edges,
  width: number,
  height: number,
  { strong, mostLines }: Search,
): Line[] {
  /** Lines are told apart by their distance from the picture's middle, two points to a place. */
  const middle = Math.ceil(Math.hypot(width, height) / 4) + 1;
  const places = 2 * middle + 1;
  const votes = new Float32Array(ANGLES * places);
  const cos = Array.from({ length: ANGLES }, (_, i) => Math.cos(i * ANGLE_STEP));
  const sin = Array.from({ length: ANGLES }, (_, i) => Math.sin(i * ANGLE_STEP));
  for (let y = 2; y < height - 2; y++)
    for (let x = 2; x < width - 2; x++) {
      const at = y * width + x;
      const step = strength[at]!;
      if (step < FAINT) continue;
      // Only the middle of a soft edge says where it lies.
      const along = Math.abs(dx[at]!) > 0.4 ? Math.sign(dx[at]!) : 0;
      const across = Math.abs(dy[at]!) > 0.4 ? Math.sign(dy[at]!) * width : 0;
      if (strength[at + along + across]! > step || strength[at - along - across]! > step) continue;
      const angle = Math.round(Math.atan2(dy[at]!, dx[at]!) / ANGLE_STEP);
      for (let turn = -2; turn <= 2; turn++) {
        const i = (angle + turn + ANGLES) % ANGLES;
        const place = ((x - width / 2) * cos[i]! + (y - height / 2) * sin[i]!) / 2 + middle;
        const low = Math.floor(place);
        const vote = Math.min(step, strong);
        votes[i * places + low]! += vote * (1 - place + low);
        votes[i * places + low + 1]! += vote * (place - low);
      }
    }
  const lines: Line[] = [];
  while (lines.length < mostLines) {
    let best = 0;
    for (let i = 1; i < votes.length; i++) if (votes[i]! > votes[best]!) best = i;
    if (votes[best]! < 8 * FAINT) break;
    const angle = Math.floor(best / places);
    const place = best % places;
    const [x, y] = [cos[angle]!, sin[angle]!];
    lines.push({ x, y, at: (place - middle) * 2 + (x * width + y * height) / 2 });
    for (let turn = -3; turn <= 3; turn++)
      for (let aside = -2; aside <= 2; aside++) {
        const i = (angle + turn + ANGLES) % ANGLES;
        if (place + aside >= 0 && place + aside < places) votes[i * places + place + aside] = 0;
      }
  }
  return lines;
}

/** Of each stretch of a line: how much of it has an edge below it, and is lighter on its inner side. */
type Support = (from: Point, to: Point) => number;
function supportOf(
  line: Line,
  colours: Float32Array,
  { strength, dx, dy }: Edges,
  w: number,
  h: number,
): Support {
  const reach = Math.ceil(Math.hypot(w, h));
  const sums = new Float32Array(2 * reach + 2);
  const start = { x: line.x * line.at, y: line.y * line.at };
  const isInside = (x: number, y: number) => x >= 0 && y >= 0 && x < w && y < h;
  const colourAt = (x: number, y: number) => {
    const [px, py] = [Math.round(x), Math.round(y)];
    return isInside(px, py) ? (py * w + px) * 3 : -1;
  };
  const stepAt = (x: number, y: number) => {
    const inner = colourAt(x + INSIDE * line.x, y + INSIDE * line.y);
    if (inner < 0) return 0;
    const steps = [255, 255, 255];
    for (const far of OUTSIDE) {
      const outer = colourAt(x - far * line.x, y - far * line.y);
      if (outer < 0) continue;
      for (let c = 0; c < 3; c++) steps[c] = Math.min(steps[c]!, colours[inner + c]! - colours[outer + c]!);
    }
    return Math.max(...steps);
  };
  for (let i = 0; i <= 2 * reach; i++) {
    const x = start.x - line.y * (i - reach);
    const y = start.y + line.x * (i - reach);
    let support = 0;
    if (isInside(Math.round(x), Math.round(y))) {
      let hasEdge = false;
      for (let off = -2; off <= 2 && !hasEdge; off++) {
        const [px, py] = [Math.round(x + off * line.x), Math.round(y + off * line.y)];
        const at = py * w + px;
        hasEdge = isInside(px, py) && strength[at]! > FAINT / 2 && dx[at]! * line.x + dy[at]! * line.y > 0.85;
      }
      if (hasEdge) support = Math.min(1, Math.max(0, (stepAt(x, y) - LEAST_STEP) / (FULL_STEP - LEAST_STEP)));
    }
    sums[i + 1] = sums[i]! + support;
  }
  const place = ({ x, y }: Point) => Math.round((y - start.y) * line.x - (x - start.x) * line.y) + reach;
  return (from, to) => {
    const [a, b] = [place(from), place(to)].sort((one, other) => one - other) as [number, number];
    const [low, high] = [Math.max(0, a), Math.min(2 * reach, b)];
    return high - low < 4 ? 0 : (sums[high]! - sums[low]!) / (high - low);
  };
}

interface Side extends Line {
  angle: number;
  isBorder: boolean;
  support: Support;
}

/** The page below the camera, in points of the picture; null when none is sure enough. */
export function findPage(picture: Pixels): Quad | null {
  const { width, height } = picture;
  const colours = softened(picture);
  const edges = edgesOf(colours, width, height);
  for (const search of searches) {
    const lines = strongestLines(edges, width, height, search);
    const page = pageWithin(lines, colours, edges, width, height, search);
    if (page) return page;
  }
  return null;
}

/** The best page whose sides are among the lines and the picture's borders. */
function pageWithin(
  lines: readonly Line[],
  colours: Float32Array,
  edges: Edges,
  width: number,
  height: number,
  { leastSupport }: Search,
): Quad | null {
  const borders: Line[] = [
    { x: 1, y: 0, at: 0 },
    { x: 0, y: 1, at: 0 },
    { x: -1, y: 0, at: 1 - width },
    { x: 0, y: -1, at: 1 - height },
  ];
  const sides: Side[] = [
    ...lines.map((line) => ({
      ...line,
      isBorder: false,
      support: supportOf(line, colours, edges, width, height),
    })),
    ...borders.map((line) => ({ ...line, isBorder: true, support: () => BORDER_SUPPORT })),
  ]
    .map((side) => ({ ...side, angle: Math.atan2(side.y, side.x) }))
    .sort((a, b) => a.angle - b.angle);

  const turns = (from: Side, to: Side) => {
    const turn = (to.angle - from.angle + 2 * Math.PI) % (2 * Math.PI);
    return turn >= LEAST_TURN && turn <= MOST_TURN;
  };
  const corner = (a: Side, b: Side) => {
    const point = crossing(a, b);
    const [x, y] = [width * 0.04, height * 0.04];
    return point && point.x > -x && point.y > -y && point.x < width + x && point.y < height + y
      ? point
      : null;
  };
  /** For each two sides the point where they meet, if they can be neighbours. */
  const corners = sides.map((a) => sides.map((b) => (turns(a, b) ? corner(a, b) : null)));
  let best: Quad | null = null;
  let bestScore = LEAST_SCORE;
  const consider = (chosen: readonly Side[], quad: Quad) => {
    if (chosen.filter(({ isBorder }) => isBorder).length > 1) return;
    const area = areaOf(quad) / (width * height);
    if (area < LEAST_AREA) return;
    const supports = chosen.map((side, i) => side.support(quad[i]!, quad[(i + 1) % 4]!));
    const weakest = Math.min(...supports);
    const isCut = chosen.some(({ isBorder }) => isBorder);
    const isSure = (one: number, i: number) => one >= LEAST_SUPPORT_CUT || chosen[i]!.isBorder;
    if (weakest < leastSupport || (isCut && !supports.every(isSure))) return;
    const mean = supports.reduce((sum, one) => sum + one, 0) / 4;
    // Prefers the larger one of two equally good pages, since the smaller one lies on it.
    const score = mean * 0.75 + weakest * 0.25 + 0.1 * (Math.sqrt(area) - 0.6);
    if (score > bestScore) [best, bestScore] = [quad, score];
  };
  // Starts with the first side of each page, so that none is tried twice.
  for (let a = 0; a < sides.length; a++)
    for (let b = a + 1; b < sides.length; b++) {
      const ab = corners[a]![b];
      if (!ab) continue;
      for (let c = b + 1; c < sides.length; c++) {
        const bc = corners[b]![c];
        if (!bc) continue;
        for (let d = c + 1; d < sides.length; d++) {
          const cd = corners[c]![d];
          const da = corners[d]![a];
          if (cd && da) consider([sides[a]!, sides[b]!, sides[c]!, sides[d]!], [da, ab, bc, cd]);
        }
      }
    }
  return best && fromTopLeft(best);
}
