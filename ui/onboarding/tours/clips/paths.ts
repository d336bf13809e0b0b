/** Outlines as SVG writes them, for films in the Lottie format. */
type Point = readonly [x: number, y: number];
interface Outline {
  /** Corners, and the handles before and after each, seen from it. */
  v: Point[];
  i: Point[];
  o: Point[];
  c: boolean;
}

/**
 * How many numbers one use of a command takes. Longer lists are cut into groups of that size, and
 * the 0 of Z keeps the loop from running.
 */
const ARGUMENTS: Record<string, number> = { M: 2, L: 2, H: 1, V: 1, C: 6, S: 4, Q: 4, A: 7, Z: 0 };

/** An arc as curves of at most a quarter of a circle each: pairs of handles and an end. */
function arc(
  from: Point,
  to: Point,
  radius: Point,
  turn: number,
  isLarge: boolean,
  isSweep: boolean,
): number[][] {
  const angle = (turn * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const [dx, dy] = [(from[0] - to[0]) / 2, (from[1] - to[1]) / 2];
  // Half the chord, turned into the ellipse's own axes. Seen from the chord's middle, the start
  // lies at [x, y] and the end at [-x, -y].
  const [x, y] = [cos * dx + sin * dy, cos * dy - sin * dx];
  // Radii that don't reach are enlarged until they do.
  const reach = Math.max(1, Math.hypot(x / radius[0], y / radius[1]));
  const [rx, ry] = [radius[0] * reach, radius[1] * reach];
  const square = (rx * ry) ** 2 / ((rx * y) ** 2 + (ry * x) ** 2) - 1;
  // Once radii are enlarged to just reach, rounding can leave `square` slightly below zero, and
  // the root would be NaN without the floor. Two centres fit the same ends; the flags pick one by
  // the sign.
  const far = Math.sqrt(Math.max(0, square)) * (isLarge === isSweep ? -1 : 1);
  const [cx, cy] = [(far * rx * y) / ry, (-far * ry * x) / rx];
  const place = (px: number, py: number): Point => [
    cos * px - sin * py + (from[0] + to[0]) / 2,
    sin * px + cos * py + (from[1] + to[1]) / 2,
  ];
  const start = Math.atan2((y - cy) / ry, (x - cx) / rx);
  let sweep = Math.atan2((-y - cy) / ry, (-x - cx) / rx) - start;
  // The difference of two angles may run the wrong way round, so a full turn is added or taken to
  // get the direction asked for.
  if (isSweep && sweep < 0) sweep += 2 * Math.PI;
  if (!isSweep && sweep > 0) sweep -= 2 * Math.PI;
  // Half a circle gives 2 curves. The small deduction keeps a quarter that rounding made a trifle
  // too large from being split in two.
  const count = Math.ceil(Math.abs(sweep) / (Math.PI / 2) - 1e-6);
  const step = sweep / count;
  // About 0.552 of the radius for a quarter circle. The sign follows the sweep, so the handles
  // point along the direction of travel.
  const handle = (4 / 3) * Math.tan(step / 4);
  return Array.from({ length: count }, (_, at) => {
    const [a, b] = [start + at * step, start + (at + 1) * step];
    const on = (t: number, h: number) =>
      place(cx + rx * (Math.cos(t) - h * Math.sin(t)), cy + ry * (Math.sin(t) + h * Math.cos(t)));
    return [...on(a, handle), ...on(b, -handle), ...on(b, 0)];
  });
}

/** Reads the `d` of an SVG path, whose numbers stand apart. */
export function outlines(d: string): Outline[] {
  const found: Outline[] = [];
  let at: Point = [0, 0];
  let last: Point | undefined;
  // Takes absolute points and stores the handles relative to their corners. The corner before gets
  // its outgoing handle only now, in place of zeros. It adds to the newest outline, so a path has
  // to open with M.
  const curve = (x1: number, y1: number, x2: number, y2: number, x: number, y: number) => {
    const line = found.at(-1)!;
    const from = line.v.at(-1)!;
    line.o[line.o.length - 1] = [x1 - from[0], y1 - from[1]];
    line.v.push([x, y]);
    line.i.push([x2 - x, y2 - y]);
    line.o.push([0, 0]);
    last = [x2, y2];
    at = [x, y];
  };
  const begin = (start: Point) => {
    found.push({ v: [start], i: [[0, 0]], o: [[0, 0]], c: false });
    at = start;
  };
  for (const [, letter = '', rest = ''] of d.matchAll(/([a-z])([^a-z]*)/gi)) {
    const kind = letter.toUpperCase();
    const isRelative = letter !== kind;
    const numbers = (rest.match(/[-+]?(?:\d*\.\d+|\d+)/g) ?? []).map(Number);
    const count = ARGUMENTS[kind]!;
    if (kind === 'Z') {
      const line = found.at(-1)!;
      line.c = true;
      at = line.v[0]!;
    }
    for (let i = 0; count > 0 && i < numbers.length; i += count) {
      const n = numbers.slice(i, i + count);
      // Read anew for each group, so a repeated relative command counts from the end of the group
      // before it.
      const [ox, oy] = isRelative ? at : [0, 0];
      if (found.at(-1)?.c && kind !== 'M') begin(at);
      const before = last;
      last = undefined;
      if (kind === 'M' && i === 0) begin([n[0]! + ox, n[1]! + oy]);
      else if (kind === 'M' || kind === 'L') curve(...at, n[0]! + ox, n[1]! + oy, n[0]! + ox, n[1]! + oy);
      else if (kind === 'H') curve(...at, n[0]! + ox, at[1], n[0]! + ox, at[1]);
      else if (kind === 'V') curve(...at, at[0], n[0]! + oy, at[0], n[0]! + oy);
      else if (kind === 'A') {
        const to: Point = [n[5]! + ox, n[6]! + oy];
        for (const [a, b, c, e, x, y] of arc(at, to, [n[0]!, n[1]!], n[2]!, n[3] === 1, n[4] === 1))
          curve(a!, b!, c!, e!, x!, y!);
      } else {
        const points = n.map((value, index) => value + (index % 2 ? oy : ox));
        if (kind === 'C') curve(...(points as [number, number, number, number, number, number]));
        else if (kind === 'S') {
          // The handle before is mirrored at the current point: at [10, 0] after a handle at [8,
          // 3], the new one is [12, -3].
          const [x1, y1] = before ? [2 * at[0] - before[0], 2 * at[1] - before[1]] : at;
          curve(x1, y1, ...(points as [number, number, number, number]));
        } else {
          const [qx, qy, x, y] = points as [number, number, number, number];
          // A cubic has the same course as a quadratic when its handles lie two thirds of the way
          // from each end to the single control point.
          const near = (a: number, b: number) => a + (2 / 3) * (b - a);
          curve(near(at[0], qx), near(at[1], qy), near(x, qx), near(y, qy), x, y);
        }
      }
    }
  }
  return found;
}
