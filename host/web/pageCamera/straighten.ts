import { distance, type Pixels, type Point, type Quad } from './geometry';

/** The usual focal length of a phone's camera, as a share of the picture's diagonal. */
const FOCAL_LENGTH = 0.62;

/**
 * A homography. It leads from the unit square to the corners: (x, y) goes to ((a x + b y + c) / w, (d x + e y + f) / w),
 * w = g x + h y + 1.
 */
interface Perspective {
  a: number;
  b: number;
  c: number;
  d: number;
  e: number;
  f: number;
  g: number;
  h: number;
}
export function perspectiveTo([p, q, r, s]: Quad): Perspective {
  const [x1, y1] = [q.x - r.x, q.y - r.y];
  const [x2, y2] = [s.x - r.x, s.y - r.y];
  const [x3, y3] = [p.x - q.x + r.x - s.x, p.y - q.y + r.y - s.y];
  const size = x1 * y2 - x2 * y1;
  const g = (x3 * y2 - x2 * y3) / size;
  const h = (x1 * y3 - x3 * y1) / size;
  return {
    a: q.x - p.x + g * q.x,
    b: s.x - p.x + h * s.x,
    c: p.x,
    d: q.y - p.y + g * q.y,
    e: s.y - p.y + h * s.y,
    f: p.y,
    g,
    h,
  };
}
export function project({ a, b, c, d, e, f, g, h }: Perspective, { x, y }: Point): Point {
  const w = g * x + h * y + 1;
  return { x: (a * x + b * y + c) / w, y: (d * x + e * y + f) / w };
}

/** The page without a line of the table along its sides, which are never found exactly. */
export function withoutEdges(quad: Quad): Quad {
  const page = perspectiveTo(quad);
  const [near, far] = [0.01, 0.99];
  return [
    project(page, { x: near, y: near }),
    project(page, { x: far, y: near }),
    project(page, { x: far, y: far }),
    project(page, { x: near, y: far }),
  ];
}

/** How wide and high the page would be if it lay flat below the camera, in points of the picture. */
export function flatSize(quad: Quad, picture: { width: number; height: number }) {
  const [topLeft, topRight, bottomRight, bottomLeft] = quad;
  const focal = FOCAL_LENGTH * Math.hypot(picture.width, picture.height);
  const [cx, cy] = [picture.width / 2, picture.height / 2];
  const { a, b, d, e, g, h } = perspectiveTo(quad);
  // Both sides as they are in space, seen from the camera.
  const across = Math.hypot((a - cx * g) / focal, (d - cy * g) / focal, g);
  const down = Math.hypot((b - cx * h) / focal, (e - cy * h) / focal, h);
  const width = Math.max(distance(topLeft, topRight), distance(bottomLeft, bottomRight));
  const height = Math.max(distance(topLeft, bottomLeft), distance(topRight, bottomRight));
  const ratio = across / down;
  return width / height > ratio ? { width, height: width / ratio } : { width: height * ratio, height };
}

/** The page alone, as if seen from above. */
export function straighten(
  { data, width, height }: Pixels,
  quad: Quad,
  size: { width: number; height: number },
): Pixels {
  const out = new Uint8ClampedArray(size.width * size.height * 4);
  const { a, b, c, d, e, f, g, h } = perspectiveTo(quad);
  const row = width * 4;
  const [mostX, mostY] = [width - 1.001, height - 1.001];
  // Millions of points go through this, so it makes no arrays, and counts shares of a point in 256ths.
  let at = 0;
  for (let j = 0; j < size.height; j++) {
    const v = (j + 0.5) / size.height;
    for (let i = 0; i < size.width; i++) {
      const u = (i + 0.5) / size.width;
      const w = 1 / (g * u + h * v + 1);
      const x = Math.min(mostX, Math.max(0, (a * u + b * v + c) * w - 0.5));
      const y = Math.min(mostY, Math.max(0, (d * u + e * v + f) * w - 0.5));
      const left = x | 0;
      const top = y | 0;
      const right = ((x - left) * 256) | 0;
      const bottom = ((y - top) * 256) | 0;
      const from = top * row + left * 4;
      const below = from + row;
      const leftTop = (256 - right) * (256 - bottom);
      const rightTop = right * (256 - bottom);
      const leftBottom = (256 - right) * bottom;
      const rightBottom = right * bottom;
      for (let k = 0; k < 3; k++)
        out[at + k] =
          (data[from + k]! * leftTop +
            data[from + k + 4]! * rightTop +
            data[below + k]! * leftBottom +
            data[below + k + 4]! * rightBottom) >>
          16;
      out[at + 3] = 255;
      at += 4;
    }
  }
  return { data: out, ...size };
}
