/** Two films that celebrate: confetti flies apart, and scraps of notes drift up. */
import { film, layer, type Motion, transform } from '../../kit/theme/lottie';
import type { Ink } from '../drawings/parts';
import { inColours, type ScrapName, scraps } from '../firstRun/films';
import { dot, drawn, filled, placed, type Shape, spark } from '../tours/clips/shapes';

/**
 * Frames per second. Times in the motions below are in frames, so seconds are multiplied by this.
 */
const RATE = 30;

/**
 * One shape with its own motion; each becomes a layer of its own.
 */
interface Piece {
  shape: Shape;
  motion: Motion;
}
/** The first piece lies over the others. It rests at its end. */
const pieces = (name: string, w: number, h: number, seconds: number, all: readonly Piece[]) => {
  // The burst lasts 0.9 * 30 = 27 frames and the drift 3 * 30 = 90. The marker "key" is set on the
  // last frame, 26 or 89, where the pieces have come to rest.
  const frames = seconds * RATE;
  return {
    ...film(
      name,
      frames,
      h,
      [],
      all.map(({ shape, motion }, at) =>
        layer(at + 1, frames, 4, 'piece', transform([0, 0], motion), { shapes: [shape] }),
      ),
    ),
    fr: RATE,
    w,
    markers: [{ tm: frames - 1, cm: 'key', dr: 0 }],
  };
};

/**
 * Counted before the filter at the end, which takes out those that would fly steeply down. Pieces
 * 3 to 10 go, where the sine reaches 0.65, and 18 remain.
 */
const CONFETTI = 26;
const burst = (p: Ink) =>
  pieces(
    'confetti',
    351,
    170,
    0.9,
    Array.from({ length: CONFETTI }, (_, at): Piece => {
      // Spreads the pieces evenly round a circle, about 13.8 degrees apart. As y grows downwards,
      // a positive sine means down.
      const angle = (at / CONFETTI) * 2 * Math.PI;
      // Shape and distance both repeat after three pieces, so all sparks fly farthest and all dots
      // stay nearest. Colours repeat after four, which mixes them among the shapes.
      const far = [1, 0.78, 0.9][at % 3]!;
      const [x, y] = [Math.cos(angle), Math.sin(angle)];
      const colour = [p.mid, p.main, p.warm, p.blue][at % 4]!;
      // Each piece starts 0.3 frames after the one before. The last, at 25, starts at 7.5 and
      // lands 18 frames later at 25.5, still inside the 27.
      const begin = at * 0.02 * RATE * 0.5;
      return {
        shape: [
          () => spark(0, 0, 6, colour),
          () => dot(0, 0, 3.2, colour),
          () => drawn(`M0 0l${x * 9} ${y * 9}`, colour, 3.5),
        ][at % 3]!(),
        motion: {
          position: [
            [begin, [175, 84]],
            [begin + 0.6 * RATE, [175 + x * 160 * far, 84 + y * 74 * far]],
          ],
          opacity: [
            [begin, [0]],
            [begin + 3, [100]],
          ],
        },
      };
    }).filter((_, at) => Math.sin((at / CONFETTI) * 2 * Math.PI) < 0.65),
  );

/** Around the words in the middle. */
const strewn: readonly (readonly [x: number, y: number, kind: ScrapName, degrees: number])[] = [
  [0, 89, 'page', -8],
  [204, 19, 'dot', 5],
  [7, 143, 'done', 14],
  [312, 190, 'plus', 10],
  [19, 10, 'page', 14],
  [215, 185, 'tag', -18],
  [62, 192, 'spark', 8],
  [325, 145, 'page', -11],
  [97, 34, 'dot', -6],
  [257, 28, 'done', 2],
  [134, 128, 'plus', 15],
  [372, 177, 'page', -6],
  [158, 185, 'tag', -6],
  [375, 123, 'spark', -17],
  [49, 26, 'page', -1],
  [260, 189, 'dot', 17],
  [192, 144, 'done', 16],
  [292, 29, 'plus', 5],
  [124, 1, 'page', 15],
  [282, 128, 'tag', 5],
  [160, 8, 'spark', 16],
  [373, 80, 'page', 19],
];
/**
 * The pale ellipse comes last and so lies under the scraps. It is centred at 195, 236 with a
 * height radius of 80, so only its top, from y = 156 down, shows in the 200 high picture.
 */
const drift = (p: Ink) =>
  pieces('drifting scraps', 390, 200, 3, [
    ...strewn.map(([x, y, kind, degrees], at): Piece => {
      // Lower scraps seem nearer, which makes them larger and more opaque. The first one, at y =
      // 89, gets 0.25 + 0.267 = 0.517, hence a size of about 89 % and a final opacity of about 69
      // %.
      const near = 0.25 + (y / 200) * 0.6;
      const size = (0.5 + near * 0.75) * 100;
      // Each scrap rises 12 units in 60 frames and starts one frame after the one before. The last
      // of the 22 begins at frame 21 and rests at 81, before the film ends at 90.
      return {
        shape: placed({ degrees }, scraps[kind](p)),
        motion: {
          position: [
            [at, [x, y + 12]],
            [at + 2 * RATE, [x, y]],
          ],
          scale: [[0, [size, size]]],
          opacity: [
            [at, [0]],
            [at + RATE, [35 + near * 65]],
          ],
        },
      };
    }),
    {
      shape: filled('M-105 236a300 80 0 1 0 600 0a300 80 0 1 0 -600 0z', p.pale),
      motion: { position: [[0, [0, 0]]] },
    },
  ]);

/**
 * The widgets pick the version to play by the name of the current theme.
 */
export const films = { burst: inColours(burst), drift: inColours(drift) };
