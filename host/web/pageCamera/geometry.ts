import type { PageCorners } from '../../types';

export interface Point {
  x: number;
  y: number;
}
/** Corners clockwise from the top left. */
export type Quad = readonly [Point, Point, Point, Point];

/** Four bytes for each point: red, green, blue and one that isn't used. */
export interface Pixels {
  readonly data: Uint8ClampedArray<ArrayBuffer>;
  readonly width: number;
  readonly height: number;
}

export const mapQuad = (quad: Quad, change: (point: Point) => Point): Quad =>
  quad.map(change) as unknown as Quad;
export const scaled = (quad: Quad, x: number, y = x): Quad =>
  mapQuad(quad, (point) => ({ x: point.x * x, y: point.y * y }));

export const cornersOf = ([a, b, c, d]: Quad): PageCorners => ({
  x0: a.x,
  y0: a.y,
  x1: b.x,
  y1: b.y,
  x2: c.x,
  y2: c.y,
  x3: d.x,
  y3: d.y,
});

export const distance = (a: Point, b: Point): number => Math.hypot(a.x - b.x, a.y - b.y);

export const areaOf = (quad: Quad): number =>
  Math.abs(
    quad.reduce((sum, { x, y }, i) => {
      const next = quad[(i + 1) % 4]!;
      return sum + x * next.y - next.x * y;
    }, 0) / 2,
  );

/** A line with the points p for which `x * p.x + y * p.y === at`; (x, y) has the length 1. */
export interface Line {
  x: number;
  y: number;
  at: number;
}
export function crossing(a: Line, b: Line): Point | null {
  const turn = a.x * b.y - a.y * b.x;
  if (Math.abs(turn) < 1e-6) return null;
  return { x: (a.at * b.y - b.at * a.y) / turn, y: (a.x * b.at - b.x * a.at) / turn };
}

/** Begins with the corner that the camera sees at the top left. */
export function fromTopLeft(quad: Quad): Quad {
  const first = quad.reduce((best, { x, y }, i) => (x + y < quad[best]!.x + quad[best]!.y ? i : best), 0);
  return [...quad.slice(first), ...quad.slice(0, first)] as unknown as Quad;
}
