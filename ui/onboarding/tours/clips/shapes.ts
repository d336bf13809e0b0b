/** What the clips are drawn with: a phone's screen of 390 x 672 points, always light, with bars in place of words. */
import { fill, group, still, stroke } from '../../../kit/theme/lottie';
import { outlines } from './paths';

/**
 * So wide a type takes nearly any object, so the compiler won't notice a wrong or misspelt Lottie
 * field.
 */
export type Shape = object;

export const ink = {
  pale: '#E9F4EE',
  mid: '#BFDFCE',
  line: '#0A6039',
  main: '#0E7C4A',
  warm: '#EC8A24',
  blue: '#0081C2',
  link: '#026FAC',
  grey: '#E5E5E5',
  dark: '#4D4D4D',
  field: '#F2F2F2',
  red: '#C62F35',
  gold: '#D99A1C',
  white: '#FFFFFF',
  black: '#000000',
} as const;

/** In the order in which they lie over each other, the lowest first. */
export const stack = (...shapes: Shape[]): Shape => group(...shapes.reverse());

interface Placement {
  x?: number;
  y?: number;
  scale?: number;
  degrees?: number;
  /** Turns and grows around this point. */
  around?: readonly [number, number];
}
/**
 * Lottie puts the first shape on top, hence the reversal, and the group's transform goes last.
 * `around` is both the anchor and part of the position, so the two cancel out: turned around [195,
 * 290] with x and y at 0, that point stays where it is.
 */
export const placed = (
  { x = 0, y = 0, scale = 1, degrees = 0, around = [0, 0] }: Placement,
  ...shapes: Shape[]
): Shape => ({
  ty: 'gr',
  it: [
    ...shapes.reverse(),
    {
      ty: 'tr',
      p: still([x + around[0], y + around[1]]),
      a: still(around),
      s: still([scale * 100, scale * 100]),
      r: still(degrees),
      o: still(100),
    },
  ],
});

/**
 * A path with several outlines gives several shapes, which share the stroke or fill that follows
 * them in the group.
 */
const paths = (d: string): Shape[] => outlines(d).map((outline) => ({ ty: 'sh', d: 1, ks: still(outline) }));
export const drawn = (d: string, colour: string, width: number): Shape =>
  group(...paths(d), stroke(colour, width));
/**
 * The edge goes before the fill, so that it lies above it and keeps its full width.
 */
export const filled = (d: string, colour: string, edge?: readonly [colour: string, width: number]): Shape =>
  group(...paths(d), ...(edge ? [stroke(...edge)] : []), fill(colour));

/**
 * Callers give the upper left corner, but Lottie places a rectangle by its middle, so half the
 * size is added.
 */
export const box = (
  [x, y, w, h]: readonly [number, number, number, number],
  colour: string,
  { radius = 0, opacity = 100, edge }: { radius?: number; opacity?: number; edge?: [string, number] } = {},
): Shape =>
  group(
    { ty: 'rc', d: 1, s: still([w, h]), p: still([x + w / 2, y + h / 2]), r: still(radius) },
    ...(edge ? [stroke(...edge)] : []),
    fill(colour, opacity),
  );
/**
 * Lottie wants the full width and height, hence twice the radius.
 */
const circle = (x: number, y: number, r: number) => ({
  ty: 'el',
  d: 1,
  s: still([2 * r, 2 * r]),
  p: still([x, y]),
});
export const dot = (x: number, y: number, r: number, colour: string, opacity = 100): Shape =>
  group(circle(x, y, r), fill(colour, opacity));
export const ring = (x: number, y: number, r: number, colour: string, width: number): Shape =>
  group(circle(x, y, r), stroke(colour, width));

/** Lines of writing, as wide as told. */
export const words = (
  x: number,
  y: number,
  widths: readonly number[],
  colour: string,
  gap = 26,
  thick = 9,
): Shape => drawn(widths.map((w, row) => `M${x} ${y + row * gap}h${w}`).join(''), colour, thick);

/** A four-pointed spark. */
export function spark(x: number, y: number, s: number, colour: string): Shape {
  // Together they make up s. Each side bends towards a point near the middle, which draws the
  // points out thin: for s = 12 it lies 2.16 across and 2.16 up or down from it.
  const [near, far] = [s * 0.18, s * 0.82];
  return filled(
    `M${x} ${y - s}q${near} ${far} ${s} ${s}q${-far} ${near} ${-s} ${s}q${-near} ${-far} ${-s} ${-s}q${far} ${-near} ${s} ${-s}z`,
    colour,
  );
}
/**
 * The offsets are fixed, so a part that lets these grow needs the same x and y as its `middle`.
 */
export const confetti = (x: number, y: number): Shape[] => [
  spark(x - 70, y - 24, 12, ink.warm),
  spark(x + 64, y - 38, 12, ink.blue),
  spark(x - 40, y + 46, 12, ink.mid),
  spark(x + 84, y + 28, 12, ink.warm),
  spark(x + 6, y - 62, 12, ink.main),
];

/**
 * Scaling a group scales its strokes too, so the width is divided by the same factor first. At
 * size 48, a width of 2 is drawn as 1 and enlarged back to 2.
 */
export const symbol = (
  icon: string,
  x: number,
  y: number,
  size: number,
  colour: string = ink.dark,
  width = 1.75,
): Shape => placed({ x, y, scale: size / 24 }, drawn(icon, colour, (width * 24) / size));

/** The quill of the app's sign on its green ground. */
export function logo(x: number, y: number, s: number): Shape {
  // 296 units of the quill's path take up 58 percent of the square. The offsets below put the
  // path's point [138, 408] at 29 percent across and 77 percent down, whatever the size.
  const size = (s * 0.58) / 296;
  return stack(
    box([x, y, s, s], ink.main, { radius: s * 0.22 }),
    placed(
      { x: x + s * 0.29 - 138 * size, y: y + s * 0.77 - 408 * size, scale: size },
      filled(
        'M356 112c-98 12-176 74-204 166-10 34-14 70-14 106l-10 28h34l8-30c78 4 136-18 168-62l-44-4 60-28c14-32 20-70 20-112l-42 12 38-36c-2-14-6-28-14-40z',
        ink.white,
      ),
      drawn('M172 372c22-84 72-150 146-202', ink.main, 13),
    ),
  );
}
/**
 * The four slopes add up to the whole width, and their rises and falls cancel out, so the hills
 * meet the right edge at the height where they left the other. The rounding of 12 is the same as
 * that of the box behind.
 */
export function photo(x: number, y: number, w: number, h: number): Shape {
  return stack(
    box([x, y, w, h], ink.mid, { radius: 12 }),
    dot(x + w * 0.74, y + h * 0.3, h * 0.13, ink.warm),
    filled(
      `M${x} ${y + h * 0.78}l${w * 0.3} ${-h * 0.34}l${w * 0.22} ${h * 0.2}l${w * 0.16} ${-h * 0.12}l${w * 0.32} ${h * 0.26}v${h * 0.16}a12 12 0 0 1 -12 12h${24 - w}a12 12 0 0 1 -12 -12z`,
      ink.main,
    ),
  );
}
/**
 * Each bar is centred on y, and `gap` runs from the middle of one to the next, so it has to exceed
 * their thickness of 5 to keep them apart.
 */
export const wave = (x: number, y: number, heights: readonly number[], colour: string, gap: number): Shape =>
  drawn(heights.map((h, at) => `M${x + at * gap} ${y - h / 2}v${h}`).join(''), colour, 5);
