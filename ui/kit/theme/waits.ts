/*
 * Builds two short films as Lottie data. Layers are worked out from a layer's index or a short
 * list of places, so the same half gives the same film, and only the colours differ between light
 * and dark. Times count in frames, and the motion of both films ends within their length `op`.
 */
import {
  asked,
  fill,
  film,
  group,
  type Half,
  type LottieDocument,
  layer,
  type Motion,
  type Point,
  rect,
  still,
  stroke,
  transform,
} from './lottie';

/** Films that fill a wait, drawn in the theme's green. */
const inks = {
  light: { paper: '#FFFFFF', line: '#0A6039', soft: '#BFDFCE', spark: '#0E7C4A' },
  dark: { paper: '#2F3B36', line: '#8FCFB0', soft: '#4C6B5C', spark: '#34B27B' },
};
/** A star with four points. */
const spark = (size: number, colour: string) =>
  group(
    {
      ty: 'sr',
      sy: 1,
      d: 1,
      pt: still(4),
      p: still([0, 0]),
      r: still(0),
      ir: still(size * 0.3),
      is: still(0),
      or: still(size),
      os: still(0),
    },
    fill(colour),
  );

/** Specks rise from the lower edge and fade. */
async function loadingDust(half: Half): Promise<LottieDocument> {
  const [op, h] = [135, 420];
  const ink = inks[half];
  const specks = Array.from({ length: 28 }, (_, at) => {
    // Starts fall between 0 and 59 and a speck lives for 70 frames, so the last one has faded at
    // 129, before the end at 135. Speck 3, for example, starts at 51 with x 87 and fades out at
    // 66, 71 in frame 121.
    const start = (at * 17) % 60;
    const x = (at * 311) % 846;
    const size = 6 + ((at * 7) % 12);
    const motion = {
      position: [
        [start, [x, h + 20]],
        [start + 70, [x + ((at * 53) % 120) - 60, 40 + ((at * 97) % 260)]],
      ],
      opacity: [
        [start, [0]],
        [start + 20, [80]],
        [start + 70, [0]],
      ],
    } satisfies Motion;
    const shapes = [rect(0, 0, size, size, size / 2, fill(at % 3 ? ink.soft : ink.spark))];
    return layer(at + 1, op, 4, 'speck', transform([0, 0], motion), { shapes });
  });
  return film('loading dust', op, h, [], specks);
}

/** A sheet of paper hovers while sparks come and go around it. */
async function cookingMagic(half: Half): Promise<LottieDocument> {
  const [op, h] = [90, 640];
  const ink = inks[half];
  const places: Point[] = [
    [190, 170],
    [655, 130],
    [700, 400],
    [150, 430],
    [560, 560],
  ];
  const sparks = places.map((place, at) => {
    // The fifth spark starts at 56 and has shrunk to nothing at 88, just before the film ends at
    // 90.
    const start = at * 14;
    const motion = {
      position: [[0, place]],
      scale: [
        [start, [0, 0]],
        [start + 14, [100, 100]],
        [start + 32, [0, 0]],
      ],
    } satisfies Motion;
    const shapes = [spark(at % 2 ? 26 : 40, ink.spark)];
    return layer(at + 1, op, 4, 'spark', transform([0, 0], motion), { shapes });
  });
  // Frame 90 repeats the place of frame 0, so the sheet doesn't jump when the film starts over.
  const hover = {
    position: [
      [0, [423, 330]],
      [45, [423, 300]],
      [90, [423, 330]],
    ],
  } satisfies Motion;
  // Lottie paints earlier shapes over later ones: the lines have to stand before the paper, or it
  // would hide them.
  const sheet = [
    ...[-90, -30, 30, 90].map((y, row) =>
      rect(row % 2 ? -30 : 0, y, row % 2 ? 120 : 180, 16, 8, fill(ink.soft)),
    ),
    rect(0, 0, 280, 360, 24, fill(ink.paper), stroke(ink.line, 10)),
  ];
  return film(
    'cooking magic',
    op,
    h,
    [],
    [...sparks, layer(sparks.length + 1, op, 4, 'sheet', transform([0, 0], hover), { shapes: sheet })],
  );
}

export const waits = (half: Half) => ({
  loadingDust: asked(loadingDust, half),
  cookingMagic: asked(cookingMagic, half),
});
