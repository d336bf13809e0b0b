/** The two films of the first run: notes rise out of a book, and a quill writes. */

import { film, type LottieDocument, layer, type Motion, transform } from '../../kit/theme/lottie';
import { quillFeather, quillShaft } from '../../kit/theme/quill';
import { dark, type Ink, light } from '../drawings/parts';
import { box, dot, drawn, filled, placed, type Shape, spark, stack, words } from '../tours/clips/shapes';

const RATE = 30;
/** Canvas pixels to a point. */
const SCALE = 846 / 390;

const sheet = (p: Ink, x: number, y: number, w: number, h: number, radius: number, edge = 2.5): Shape =>
  box([x, y, w, h], p.paper, { radius, edge: [p.line, edge] });
const plus = (p: Ink, x: number, y: number, s = 5): Shape =>
  drawn(`M${x - s} ${y}h${2 * s}M${x} ${y - s}v${2 * s}`, p.mid, 3);
/** Its nib is where it is put. */
const quill = (p: Ink, size: number): Shape => {
  // The shared path has its nib at (138, 408); shifting it back by that point, scaled, puts the
  // nib on the origin. `quill(p, 74)` gives a scale of 0.25 and a shift of (-34.5, -102). The
  // outline is divided by the scale, here to 24, so that it ends up 6 wide at every size.
  const scale = size / 296;
  return placed(
    { x: -138 * scale, y: -408 * scale, scale },
    filled(quillFeather, p.main, [p.paper, 6 / scale]),
    filled(quillFeather, p.main),
    drawn(quillShaft, p.paper, 13),
  );
};

/**
 * Each is drawn around its own origin, so that it turns about its middle and a layer's position
 * says where that middle lies.
 */
export const scraps = {
  page: (p: Ink) => stack(sheet(p, -15, -19, 30, 38, 4, 2), words(-8, -10, [16, 11, 16, 8], p.mid, 7, 2.6)),
  dot: (p: Ink) => dot(0, 0, 5, p.mid),
  done: (p: Ink) =>
    stack(
      box([-9, -9, 18, 18], p.main, { radius: 4.5 }),
      drawn('M-4.6 0.4l3.4 3.4l6.2 -6.8', '#FFFFFF', 2.3),
    ),
  plus: (p: Ink) => plus(p, 0, 0, 6),
  tag: (p: Ink) => box([-20, -8, 40, 16], p.mid, { radius: 8 }),
  spark: (p: Ink) => spark(0, 0, 9, p.warm),
};
export type ScrapName = keyof typeof scraps;
/** Where each comes to rest, the lowest first. */
const rising: readonly (readonly [x: number, y: number, kind: keyof typeof scraps, degrees?: number])[] = [
  [196, 384, 'page', -6],
  [132, 352, 'page', -18],
  [262, 346, 'page', 15],
  [198, 320, 'done', 8],
  [92, 300, 'tag', -14],
  [312, 292, 'done', -10],
  [158, 272, 'page', -7],
  [238, 262, 'spark'],
  [60, 240, 'plus'],
  [288, 226, 'page', 18],
  [114, 212, 'done', -12],
  [202, 200, 'tag', 9],
  [340, 196, 'plus'],
  [52, 160, 'page', -15],
  [150, 158, 'spark'],
  [248, 154, 'page', 8],
  [104, 118, 'dot'],
  [318, 122, 'tag', -8],
  [196, 108, 'plus'],
  [38, 84, 'plus', 12],
  [144, 70, 'page', -10],
  [262, 74, 'done', 12],
  [344, 58, 'page', 14],
  [88, 36, 'spark'],
  [206, 30, 'dot'],
  [300, 22, 'plus'],
];
const BOOK = 'M140 40C116 20 80 18 44 26v84c36 -8 72 -6 96 14c24 -20 60 -22 96 -14V26c-36 -8 -72 -6 -96 14z';

type Film = (p: Ink) => LottieDocument;

const loadingDust: Film = (p) => {
  const frames = 3 * RATE;
  // Lottie draws the first shape on top, while the lists here name the lowest first, hence the
  // reversal. It happens in place, so hand over a new array for each part.
  const part = (ind: number, shapes: Shape[], motion: Motion) =>
    layer(ind, frames, 4, 'part', transform([0, 0], motion), { shapes: shapes.reverse() });
  const whole: Motion = { position: [[0, [0, 0]]], scale: [[0, [SCALE * 100, SCALE * 100]]] };
  const book = stack(
    filled(BOOK, p.paper, [p.line, 2.6]),
    filled(BOOK, p.paper),
    drawn(BOOK, p.line, 2.6),
    drawn('M140 40v84', p.line, 2.6),
    words(64, 50, [50, 56, 38], p.mid, 15, 4.5),
    words(160, 52, [52, 34, 56], p.mid, 15, 4.5),
  );
  const flying = rising.map(([x, y, kind, degrees = 0], at) => {
    // The lower a note rests, the nearer it seems: bigger and less transparent. At y 384 `near` is
    // 0.96, for a size of 1.22 and an opacity of about 97; at y 22 it is 0.14, for 0.61 and 40.
    const near = 1 - (400 - y) / 440;
    const size = (0.5 + near * 0.75) * SCALE * 100;
    // The end of the list, which rests highest, leaves first, and the others follow 1.8 frames
    // apart. With 26 entries the lowest note leaves at frame 45 and rests at 87, just before the
    // key frame at 89. With 28 it would rest at 90.6, after the film's end.
    const start = (rising.length - 1 - at) * 1.8;
    const rest = start + 1.4 * RATE;
    return part(at + 2, [placed({ degrees }, scraps[kind](p))], {
      position: [
        [start, [195 * SCALE, 430 * SCALE]],
        [rest, [x * SCALE, y * SCALE]],
      ],
      scale: [
        [start, [size / 10, size / 10]],
        [rest, [size, size]],
      ],
      opacity: [
        [start, [0]],
        [start + 4, [30 + near * 70]],
      ],
    });
  });
  const ground = filled('M-165 640a360 190 0 1 0 720 0a360 190 0 1 0 -720 0z', p.pale);
  // The first layer is on top too. So the book covers the notes as they leave its fold, and the
  // ground lies behind everything.
  return {
    ...film(
      'rising notes',
      frames,
      1215,
      [],
      [
        part(1, [placed({ x: 20, y: 382, scale: 1.25 }, book)], whole),
        ...flying,
        part(rising.length + 2, [ground], whole),
      ],
    ),
    fr: RATE,
    markers: [{ tm: frames - 1, cm: 'key', dr: 0 }],
  };
};

const cookingMagic: Film = (p) => {
  const frames = 2.4 * RATE;
  // Shapes are laid out 260 units wide and enlarged threefold to the 780 of `w`. A layer's scale
  // doesn't enlarge its position, which is why `at` multiplies positions itself.
  const scale = 3;
  const size: Motion['scale'] = [[0, [scale * 100, scale * 100]]];
  const part = (ind: number, shapes: Shape[], motion: Omit<Motion, 'scale'> & Partial<Motion>) =>
    layer(ind, frames, 4, 'part', transform([0, 0], { scale: size, ...motion }), {
      shapes: shapes.reverse(),
    });
  const still = { position: [[0, [0, 0]]] } satisfies Motion;
  const at = (x: number, y: number) => [x * scale, y * scale];
  // Frames 6, 45 and 57 of 72. The quill is back where it began at frame 72, so that the film can
  // start over without a jump.
  const [begun, written, lifted] = [0.2 * RATE, 1.5 * RATE, 1.9 * RATE];
  const sparks = (
    [
      [60, 66, 11, p.warm],
      [206, 128, 8, p.warm],
      [196, 34, 6, p.mid],
    ] as const
  ).map(([x, y, s, colour], turn) => {
    // The sparks take turns: they peak at frames 12, 36 and 60, with 12 frames on either side,
    // which fills the 72 exactly. Their indices are 2 to 4, so a fourth one would clash with the
    // line's 5.
    const top = (turn + 0.5) * 0.8 * RATE;
    return part(turn + 2, [spark(0, 0, s, colour)], {
      position: [[0, at(x, y)]],
      scale: [
        [top - 0.4 * RATE, [scale * 30, scale * 30]],
        [top, [scale * 100, scale * 100]],
        [top + 0.4 * RATE, [scale * 30, scale * 30]],
      ],
    });
  });
  // It starts at x 0, so that scaling it up makes it grow to the right. Its 64 units are the
  // quill's way from 94 to 158 in the same frames, which keeps the line under the nib.
  const line = box([0, -2, 64, 4], p.main, { radius: 2 });
  return {
    ...film(
      'a note is written',
      frames,
      630,
      [],
      [
        part(1, [quill(p, 74)], {
          position: [
            [begun, at(94, 117)],
            [written, at(158, 117)],
            [lifted, at(140, 104)],
            [frames, at(94, 117)],
          ],
        }),
        ...sparks,
        part(5, [line], {
          position: [[0, at(94, 115)]],
          scale: [
            [begun, [0, scale * 100]],
            [written, [scale * 100, scale * 100]],
          ],
          opacity: [
            [lifted, [100]],
            [frames - 2, [0]],
          ],
        }),
        part(
          6,
          [
            filled('M14 116a116 80 0 1 0 232 0a116 80 0 1 0 -232 0z', p.pale),
            dot(30, 47, 4, p.mid),
            dot(225, 36, 6, p.mid),
            plus(p, 37, 166),
            placed({ degrees: -6, around: [120, 110] }, box([74, 34, 96, 128], p.mid, { radius: 8 })),
            sheet(p, 78, 32, 96, 128, 8),
            words(94, 56, [48], p.line, 12, 5),
            words(94, 76, [64, 52, 64], p.mid, 13, 4),
          ],
          still,
        ),
      ],
    ),
    fr: RATE,
    w: 780,
    markers: [{ tm: written, cm: 'key', dr: 0 }],
  };
};

/** By the name of the theme. Each is put together when it is first needed. */
export const inColours = (make: Film) => ({
  Light: async () => make(light),
  Dark: async () => make(dark),
});
export const films = { loadingDust: inColours(loadingDust), cookingMagic: inColours(cookingMagic) };
