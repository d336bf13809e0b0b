/** What the demo's people look like, on a ground of 64 by 64 points. */
import type { Service } from '../service';
import { Canvas, type Point } from './canvas';

interface Looks {
  ground: string;
  clothes: string;
  skin: string;
  hair: string;
  /** Outlines of hair and beard: a point, then cubic curves of two control points and an end. */
  outlines?: readonly string[];
  /** Round locks. */
  locks?: readonly Point[];
  mouth?: string;
}
/** By first name. */
const people: Readonly<Record<string, Looks>> = {
  Robin: {
    ground: '#f3d9a4',
    clothes: '#2f5d62',
    skin: '#ebc3a0',
    hair: '#6b4226',
    outlines: [
      '19,27 18,14 25,10 32,10 39,10 46,14 45,27 43,21 41,19 37,18 32,19 26,19 23,19 21,21 20,23 19,27',
    ],
  },
  Sam: {
    ground: '#a9d4db',
    clothes: '#e0a43a',
    skin: '#8a5a3b',
    hair: '#1d1512',
    locks: [
      [20, 22],
      [23, 15],
      [30, 11],
      [37, 12],
      [43, 17],
      [45, 24],
    ],
  },
  Hanne: {
    ground: '#bfd9e6',
    clothes: '#3a4f7c',
    skin: '#f3cfb3',
    hair: '#8c8378',
    outlines: ['19,27 18,15 25,11 32,11 39,11 46,15 45,27 43,22 39,18 32,18 25,18 21,22 19,27'],
    locks: [[32, 8]],
  },
  Priya: {
    ground: '#f6dc9a',
    clothes: '#8a3b6b',
    skin: '#b57b4e',
    hair: '#1f1714',
    outlines: [
      '18,36 16,18 22,9 32,9 42,9 48,18 46,36 45,39 41,39 40,36 41,28 40,22 37,19 33,21 28,22 24,21 23,25 23,30 24,36 23,39 19,39 18,36',
    ],
  },
  Tomasz: {
    ground: '#c8ddbe',
    clothes: '#4b6b46',
    skin: '#efc6a4',
    hair: '#a2622b',
    outlines: [
      '19,26 18,14 25,10 32,10 39,10 46,14 45,26 43,21 42,19 39,18 34,19 29,19 25,18 22,20 21,22 19,26',
      '20,31 20,42 26,46 32,46 38,46 44,42 44,31 42,35 40,36 37,36 34,35 30,35 27,36 24,36 22,35 20,31',
    ],
    mouth: '#ffffff',
  },
};

/**
 * Faces are described on 64 by 64 points and drawn at 192 by 192. Everything passed to the canvas
 * has to be multiplied by this, line widths too.
 */
const SCALE = 3;
const CURVE_STEPS = 8;
const scaled = ([x, y]: Point): Point => [x * SCALE, y * SCALE];

/**
 * Turns an outline into points for the canvas. Neighbouring curves share a point, so the text
 * needs one point plus three for each curve; a smile of four points is one curve and gives 1 + 8 =
 * 9 points.
 */
function curve(text: string): Point[] {
  const points = text.split(' ').map((pair) => scaled(pair.split(',').map(Number) as unknown as Point));
  const drawn: Point[] = [points[0]!];
  for (let i = 0; i + 3 < points.length; i += 3) {
    const ends = points.slice(i, i + 4);
    for (let step = 1; step <= CURVE_STEPS; step++) {
      const t = step / CURVE_STEPS;
      // The four weights add up to 1. At t = 1 just the last is left, so each curve ends exactly
      // on its end point, where the next begins.
      const weights = [(1 - t) ** 3, 3 * t * (1 - t) ** 2, 3 * t * t * (1 - t), t ** 3];
      const at = (axis: 0 | 1) => ends.reduce((sum, point, k) => sum + point[axis] * weights[k]!, 0);
      drawn.push([at(0), at(1)]);
    }
  }
  return drawn;
}

/** Undefined for people whom the demo doesn't know. */
function portraitOf(name: string): Uint8Array | undefined {
  // Only the first word of the name counts, so people with the same first name get the same face.
  const looks = people[name.split(' ')[0]!];
  if (!looks) return undefined;
  const { ground, clothes, skin, hair, outlines = [], locks = [], mouth = '#7a3b2a' } = looks;
  const canvas = new Canvas(64 * SCALE, 64 * SCALE, ground);
  const oval = (x: number, y: number, rx: number, ry: number, color: string) =>
    canvas.ellipse(x * SCALE, y * SCALE, rx * SCALE, ry * SCALE, color);
  // Later shapes cover earlier ones: the neck goes over the clothes, and the face over the neck.
  oval(32, 66, 25, 18, clothes);
  oval(32, 46, 6, 7, skin);
  canvas.ellipse(32 * SCALE, 44 * SCALE, 6 * SCALE, 4 * SCALE, '#000000', { alpha: 0.1 });
  // Locks come before the face, which hides their inner halves; outlines come after it, so that
  // fringe and beard lie on the skin.
  for (const [x, y] of locks) oval(x, y, 6, 6, hair);
  oval(32, 29, 12.5, 15, skin);
  for (const outline of outlines) canvas.polygon(curve(outline), hair);
  // A second outline is taken to be a beard, and the mouth then sits 2 points lower.
  const smile = outlines.length > 1 ? '27,38 30,41 34,41 37,38' : '27,36 30,39 34,39 37,36';
  canvas.line(curve(smile), 1.8 * SCALE, mouth);
  for (const x of [27, 37]) oval(x, 28.5, 1.6, 1.6, '#2b2320');
  return canvas.png();
}

/** Also for accounts that an older version has made. */
export function givePortrait({ accounts, files, now }: Service, email: string): void {
  const user = accounts.find(email);
  // Unknown accounts and those that already have a portrait are left alone, so repeated calls
  // change nothing once one is set.
  const picture = user && !user.portrait && portraitOf(user.name);
  // The picture is written first, as the account stores the hash that this returns.
  if (picture) accounts.update(user.id, { portrait: { hash: files.write(picture), updated: now() } });
}
