/** Draws the demo's pictures: shapes with soft edges on a grid of colours, written as PNG. */
import { crc32, deflateSync } from 'node:zlib';

export type Point = readonly [x: number, y: number];
type Rgb = readonly [r: number, g: number, b: number];
/**
 * Either one colour as "#" and six hex digits, or a function that gives the colour of each pixel.
 */
export type Paint = string | ((x: number, y: number) => Rgb);

/**
 * Gradients ask for the same few colours at each pixel, so each is parsed once. The arrays are
 * shared between callers.
 */
const parsed = new Map<string, Rgb>();
export function rgb(color: string): Rgb {
  let value = parsed.get(color);
  if (!value) {
    // "#ff8000" becomes 255, 128, 0.
    const number = Number.parseInt(color.slice(1), 16);
    parsed.set(color, (value = [number >> 16, (number >> 8) & 255, number & 255]));
  }
  return value;
}
/** Blends colours, from the first at 0 to the last at 1. */
export function blend(colors: readonly string[], at: number): Rgb {
  // The cap below 1 keeps the next colour inside the list: with three colours, 1 gives place
  // 1.9998, between the second and the third. At least two colours are needed.
  const place = Math.min(Math.max(at, 0), 0.9999) * (colors.length - 1);
  const [a, b] = [rgb(colors[Math.floor(place)]!), rgb(colors[Math.floor(place) + 1]!)];
  const part = place % 1;
  return [a[0] + (b[0] - a[0]) * part, a[1] + (b[1] - a[1]) * part, a[2] + (b[2] - a[2]) * part];
}

/** Pen strokes on a grid of 4 by 6, two digits for a point. */
const GLYPHS: Record<string, string> = {
  A: '0602204246 0444',
  B: '06003041423303 3344453606',
  C: '4130100105163645',
  D: '00204244260600',
  E: '40000646 0333',
  F: '400006 0333',
  G: '41301001051636454323',
  H: '0006 4046 0343',
  I: '2026',
  J: '4045361605',
  K: '0006 400346',
  L: '000646',
  M: '0600234046',
  N: '06004640',
  O: '100105163645413010',
  P: '06003041423303',
  Q: '100105163645413010 2446',
  R: '06003041423303 2346',
  S: '413010010213334445361605',
  T: '0040 2026',
  U: '000516364540',
  V: '002640',
  W: '0016233640',
  X: '0046 4006',
  Y: '002340 2326',
  Z: '00400646',
  0: '100105163645413010',
  1: '112026',
  2: '011030414205 0646',
  3: '01103041423313 334445361605',
  4: '300444 3236',
  5: '400002324345361605',
  6: '3010010516364544331304',
  7: '004016',
  8: '13020110304142331304051636454433',
  9: '4233130201103041453616',
  '.': '2526',
  '-': '1333',
  '/': '4006',
  ',': '2517',
  '+': '2125 0343',
  '?': '011030414223 24 2526',
  '!': '2024 2526',
};

/**
 * Shapes are blended into what is already there, so the order of calls decides what lies on top.
 * Each shape hands `fill` a box and a function for the distance to its edge; `text` is built from
 * lines.
 */
export class Canvas {
  readonly width: number;
  readonly height: number;
  /**
   * Red, green and blue for each pixel, row by row. They stay fractions until `png`, so that
   * rounding doesn't add up over many soft layers.
   */
  private readonly pixels: Float32Array;

  constructor(width: number, height: number, ground: Paint) {
    this.width = width;
    this.height = height;
    this.pixels = new Float32Array(width * height * 3);
    // A distance of -1 everywhere means full cover, so the ground replaces the initial zeros.
    this.fill([0, 0, width, height], () => -1, ground);
  }

  /** `distance` is negative inside the shape; the colour fades over `softness` points at its edge. */
  fill(
    [left, top, right, bottom]: readonly [number, number, number, number],
    distance: (x: number, y: number) => number,
    paint: Paint,
    { alpha = 1, softness = 1 } = {},
  ): this {
    const flat = typeof paint === 'string' ? rgb(paint) : null;
    // The fade reaches half of `softness` beyond the shape, which this margin takes in. Clamping
    // to the canvas lets shapes stick out of it.
    const margin = Math.ceil(softness);
    const [x0, x1] = [
      Math.max(0, Math.floor(left) - margin),
      Math.min(this.width, Math.ceil(right) + margin),
    ];
    const [y0, y1] = [
      Math.max(0, Math.floor(top) - margin),
      Math.min(this.height, Math.ceil(bottom) + margin),
    ];
    for (let y = y0; y < y1; y++)
      for (let x = x0; x < x1; x++) {
        // Measured at the middle of the pixel. On the edge the cover is 0.5; with a softness of 1
        // it is 0.25 a quarter point outside and 0 from half a point on. `softness` divides, so it
        // must be above 0.
        const cover = Math.min(1, Math.max(0, 0.5 - distance(x + 0.5, y + 0.5) / softness)) * alpha;
        if (cover <= 0) continue;
        const color = flat ?? (paint as (x: number, y: number) => Rgb)(x, y);
        const at = (y * this.width + x) * 3;
        for (let c = 0; c < 3; c++) this.pixels[at + c]! += (color[c]! - this.pixels[at + c]!) * cover;
      }
    return this;
  }

  rect(x: number, y: number, width: number, height: number, paint: Paint, radius = 0, look = {}): this {
    // Half the size of the inner rectangle that is left without the radius. Measuring from it and
    // then taking off the radius rounds the corners.
    const [halfX, halfY] = [width / 2 - radius, height / 2 - radius];
    return this.fill(
      [x, y, x + width, y + height],
      (px, py) => {
        const dx = Math.abs(px - x - width / 2) - halfX;
        const dy = Math.abs(py - y - height / 2) - halfY;
        // The first term counts outside the inner rectangle, the second inside. For 20 by 10 with
        // radius 4, the centre gives 0 - 1 - 4 = -5, and the outer corner 5.66 - 4 = 1.66, which
        // is outside.
        return Math.hypot(Math.max(dx, 0), Math.max(dy, 0)) + Math.min(Math.max(dx, dy), 0) - radius;
      },
      paint,
      look,
    );
  }
  ellipse(cx: number, cy: number, rx: number, ry: number, paint: Paint, look = {}): this {
    // Exact for circles, an approximation otherwise: with radii 20 and 10, a point 1 beyond the
    // long end counts as 0.5, so the edge is softer there.
    const scale = Math.min(rx, ry);
    return this.fill(
      [cx - rx, cy - ry, cx + rx, cy + ry],
      (x, y) => (Math.hypot((x - cx) / rx, (y - cy) / ry) - 1) * scale,
      paint,
      look,
    );
  }
  line(points: readonly Point[], width: number, paint: Paint, look = {}): this {
    for (let i = 1; i < points.length; i++) {
      const [[ax, ay], [bx, by]] = [points[i - 1]!, points[i]!];
      const [dx, dy] = [bx - ax, by - ay];
      // The squared length. For two equal points it would be 0, and the 1 avoids dividing by it,
      // so that a dot is drawn.
      const length = dx * dx + dy * dy || 1;
      const half = width / 2;
      this.fill(
        [Math.min(ax, bx) - half, Math.min(ay, by) - half, Math.max(ax, bx) + half, Math.max(ay, by) + half],
        (x, y) => {
          // Where the nearest point of the segment lies, from 0 to 1. From (0, 0) to (10, 0), the
          // point (13, 4) gives 1.3, cut to 1, and so a distance of 5 before `half` is taken off.
          // The cut makes the ends round.
          const t = Math.min(1, Math.max(0, ((x - ax) * dx + (y - ay) * dy) / length));
          return Math.hypot(x - ax - dx * t, y - ay - dy * t) - half;
        },
        paint,
        look,
      );
    }
    return this;
  }
  polygon(points: readonly Point[], paint: Paint): this {
    const xs = points.map(([x]) => x);
    const ys = points.map(([, y]) => y);
    return this.fill(
      [Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys)],
      (x, y) => {
        let nearest = Number.POSITIVE_INFINITY;
        let isInside = false;
        // `j` is the corner before `i` and starts at the last one, so the outline closes by
        // itself.
        for (let i = 0, j = points.length - 1; i < points.length; j = i++) {
          const [[ax, ay], [bx, by]] = [points[i]!, points[j]!];
          const [dx, dy] = [bx - ax, by - ay];
          const t = Math.min(1, Math.max(0, ((x - ax) * dx + (y - ay) * dy) / (dx * dx + dy * dy || 1)));
          nearest = Math.min(nearest, (x - ax - dx * t) ** 2 + (y - ay - dy * t) ** 2);
          // Counts the edges to the right of the point; an odd number means inside. A level edge
          // fails the first test, so `dy` isn't 0 in the division.
          if (ay > y !== by > y && x < (dx * (y - ay)) / dy + ax) isInside = !isInside;
        }
        return Math.sqrt(nearest) * (isInside ? -1 : 1);
      },
      paint,
    );
  }
  /** Capitals and digits, `size` points high, from the upper left corner. */
  text(x: number, y: number, size: number, text: string, paint: Paint, weight = size / 9): this {
    // Letters are 4 units wide and start 6 units apart: at size 18 that is 12 points and a gap of
    // 6.
    const unit = size / 6;
    [...text.toUpperCase()].forEach((letter, place) => {
      // A character without a glyph, such as a space, draws nothing but keeps its place.
      for (const stroke of (GLYPHS[letter] ?? '').split(' ').filter(Boolean)) {
        const points = [...stroke.matchAll(/../g)].map(
          ([pair]): Point => [x + (place * 6 + Number(pair[0])) * unit, y + Number(pair[1]) * unit],
        );
        // `line` draws nothing for a single point, so the point is doubled to make a dot.
        this.line(points.length > 1 ? points : [points[0]!, points[0]!], weight, paint);
      }
    });
    return this;
  }

  png(): Uint8Array {
    const row = this.width * 3;
    const raw = new Uint8Array((row + 1) * this.height);
    for (let y = 0; y < this.height; y++) {
      // Each value is written as its difference from the one above it.
      raw[y * (row + 1)] = 2;
      for (let x = 0; x < row; x++) {
        // Both values are rounded before subtracting, so that the sums come out exact when read.
        // The byte array wraps negative differences: 10 below 200 gives -190, stored as 66, and
        // 200 + 66 wraps back to 10.
        const above = y ? Math.round(this.pixels[(y - 1) * row + x]!) : 0;
        raw[y * (row + 1) + 1 + x] = Math.round(this.pixels[y * row + x]!) - above;
      }
    }
    const head = Buffer.alloc(13);
    head.writeUInt32BE(this.width, 0);
    head.writeUInt32BE(this.height, 4);
    // Eight bits for each channel, colour type 2 for RGB, then the standard compression and filter
    // methods and no interlacing.
    head.set([8, 2, 0, 0, 0], 8);
    return Buffer.concat([
      Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]),
      chunk('IHDR', head),
      chunk('IDAT', deflateSync(raw)),
      chunk('IEND', Buffer.alloc(0)),
    ]);
  }
}

/**
 * The length counts the data alone, while the checksum covers the name as well.
 */
function chunk(name: string, data: Uint8Array): Buffer {
  const body = Buffer.concat([Buffer.from(name), data]);
  const [size, sum] = [Buffer.alloc(4), Buffer.alloc(4)];
  size.writeUInt32BE(data.length);
  sum.writeUInt32BE(crc32(body));
  return Buffer.concat([size, body, sum]);
}
