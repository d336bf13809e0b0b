/** Drawn photos of pages on desks, for tests: light, paper and place differ with the seed. */
import { type Pixels, type Quad, scaled } from './geometry';
import { perspectiveTo } from './straighten';

export type Desk = 'plain' | 'wood' | 'cluttered' | 'pale';
type Colour = readonly [number, number, number];

/**
 * A seed repeats its whole series, since each call only moves `state` on and mixes it. A draw
 * added in the middle therefore changes all that come after it.
 */
function randomOf(seed: number) {
  let state = seed * 2654435761 + 1;
  return (from = 0, to = 1) => {
    state = (Math.imul(state ^ (state >>> 15), 2246822519) + 0x9e3779b9) | 0;
    const mixed = Math.imul(state ^ (state >>> 13), 3266489917);
    return from + (((mixed ^ (mixed >>> 16)) >>> 0) / 2 ** 32) * (to - from);
  };
}
/**
 * Depends on x and y alone, from -0.5 to just below 0.5: places that share their arguments share
 * the value.
 */
const noiseAt = (x: number, y: number) => {
  const mixed = Math.imul(Math.imul(x, 374761393) ^ Math.imul(y, 668265263), 1274126177);
  return ((mixed ^ (mixed >>> 16)) >>> 0) / 2 ** 32 - 0.5;
};

const desks: Record<Desk, readonly Colour[]> = {
  plain: [
    [70, 74, 82],
    [120, 90, 70],
    [40, 60, 50],
    [150, 150, 155],
  ],
  wood: [
    [186, 140, 96],
    [120, 78, 50],
    [205, 170, 125],
    [150, 105, 70],
  ],
  cluttered: [
    [110, 100, 95],
    [90, 70, 60],
  ],
  pale: [[224, 221, 214]],
};

export interface Scene {
  picture: Pixels;
  /**
   * Known exactly from the drawing. Also given when `hasPage` is false and no paper is drawn.
   */
  page: Quad;
}
export function drawScene(seed: number, desk: Desk, width: number, height: number, hasPage = true): Scene {
  const random = randomOf(seed);
  const colour = desks[desk][seed % desks[desk].length]!;
  const paper: Colour = [random(232, 252), random(230, 250), random(220, 250)];
  // A sheet in space: turned, leaning away, and a little off the middle.
  const turn = random(-0.35, 0.35);
  const [leanX, leanY] = [random(-0.25, 0.25), random(-0.35, 0.35)];
  const size = random(0.26, 0.36);
  const ratio = [Math.SQRT2, 1.294, 0.77, Math.SQRT2][seed % 4]!;
  const [midX, midY] = [random(0.46, 0.54), random(0.46, 0.54)];
  // Takes x and y from -1 to 1 and answers in widths of the picture. With size 0.3, no turn and
  // only `leanX` = 0.25, the right side has depth 1.075 and lands 0.279 from the middle, the left
  // one 0.925 and 0.324.
  const corner = (x: number, y: number) => {
    const [px, py] = [x * size, y * size * ratio];
    const [rx, ry] = [px * Math.cos(turn) - py * Math.sin(turn), px * Math.sin(turn) + py * Math.cos(turn)];
    const depth = 1 + rx * leanX + ry * leanY;
    return { x: midX + rx / depth, y: (midY * height) / width + ry / depth };
  };
  const page = scaled([corner(-1, -1), corner(1, -1), corner(1, 1), corner(-1, 1)], width);
  const { a, b, c, d, e, f, g, h } = perspectiveTo(page);
  const back = (x: number, y: number) => {
    // Solves the perspective for the place on the paper.
    const [m, n, o, p] = [a - x * g, b - x * h, d - y * g, e - y * h];
    // Multiplying out x = (a * u + b * v + c) / (g * u + h * v + 1), and y likewise, leaves two
    // linear equations in u and v; this is their determinant.
    const whole = m * p - n * o;
    return [((x - c) * p - n * (y - f)) / whole, (m * (y - f) - o * (x - c)) / whole] as const;
  };
  const [lightX, lightY, dim] = [random(-0.4, 0.4), random(-0.4, 0.4), random(0.55, 1)];
  const [shadowAt, shadowDepth] = [random(0.2, 0.8), random(0, 0.25)];
  const grain = random(8, 26);
  // Drawn after paper, place and light, so a seed puts the same sheet on each kind of desk.
  const things = Array.from({ length: desk === 'cluttered' ? 7 : 0 }, () => ({
    x: random(),
    y: random(0, height / width),
    r: random(0.05, 0.16),
    isRound: random() < 0.4,
    colour: [random(20, 240), random(20, 240), random(20, 240)] as const,
  }));
  const lines = Array.from({ length: 40 }, () => random(0.3, 0.85));

  const data = new Uint8ClampedArray(width * height * 4);
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++) {
      const [u, v] = back(x + 0.5, y + 0.5);
      const [sx, sy] = [x / width, y / width];
      let shown: Colour = colour;
      let texture = 0;
      if (hasPage && u > 0 && v > 0 && u < 1 && v < 1) {
        shown = paper;
        const line = Math.floor(v * 40);
        // Rows 4 to 33 are written on, except 8, 17 and 26, which leave gaps between paragraphs.
        const isWritten = line > 3 && line < 34 && line % 9 !== 8 && u > 0.12 && u < 0.12 + lines[line]!;
        // The noise is above -0.1 for about 60 % of the 120 columns, which breaks a row into
        // words.
        const isInk = isWritten && (v * 40) % 1 < 0.5 && noiseAt(Math.floor(u * 120), line) > -0.1;
        if (isInk) shown = [50, 50, 60];
      } else {
        if (desk === 'wood') {
          texture = Math.sin(sy * 40 + 3 * Math.sin(sx * 7)) * grain * 0.5 + noiseAt(x >> 3, y) * grain;
          if ((sx * 5) % 1 < 0.012) texture = -50;
        }
        for (const thing of things) {
          const [dx, dy] = [Math.abs(sx - thing.x), Math.abs(sy - thing.y)];
          if (thing.isRound ? Math.hypot(dx, dy) < thing.r : Math.max(dx, dy * 1.6) < thing.r)
            shown = thing.colour;
        }
        // The paper's own shadow.
        const near = Math.max(-u, u - 1, -v, v - 1);
        // Darkens by 25 at the paper's edge, by 12.5 at 0.015 of the page's size and not at all
        // from 0.03 on.
        if (hasPage && near < 0.03) texture -= 25 * (1 - near / 0.03);
      }
      const light = dim * (1 + lightX * (sx - 0.5) + lightY * (sy - 0.5));
      // Rises from 0 to 1 within a twelfth of the width, along a slanted border that crosses paper
      // and desk alike.
      const edge = Math.min(1, Math.max(0, (sx + sy * 0.3 - shadowAt) * 12));
      const shade = light * (1 - shadowDepth * edge);
      const at = (y * width + x) * 4;
      // The clamped array cuts sums to 0 to 255, so bright paper can't wrap around to black.
      for (let k = 0; k < 3; k++)
        data[at + k] = (shown[k]! + texture) * shade + noiseAt(x * 3 + k, y + seed * 977) * 14;
      data[at + 3] = 255;
    }
  return { picture: { data, width, height }, page };
}
