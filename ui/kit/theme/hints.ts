/*
 * Builds short Lottie animations from embedded pictures, in one version for each `Half`. Each
 * builder loads its pictures first, then lists them as assets next to the layers, which refer to
 * them by `id`; times are frames up to `op`, and positions are points on a canvas 846 wide.
 * Earlier layers lie on top, so the frame comes first and what is darkened or dimmed comes last.
 */
import {
  asked,
  film,
  type Half,
  type Key,
  type LottieDocument,
  layer,
  type Motion,
  rect,
  still,
  transform,
} from './lottie';

interface Embedded {
  id: string;
  w: number;
  h: number;
  /** Base64, as the format wants it. */
  load: () => Promise<string>;
}
/**
 * `e: 1` tells a Lottie player that `p` holds the picture itself and not the name of a file.
 */
const embed = async ({ id, w, h, load }: Embedded) => ({ id, w, h, u: '', e: 1, p: await load() });
/**
 * The anchor is the middle of the picture, so positions and scales in `motion` refer to its
 * centre.
 */
const image = (ind: number, op: number, { id, w, h }: Embedded, motion: Motion) =>
  layer(ind, op, 2, id, transform([w / 2, h / 2], motion), { refId: id });

/** A thin grey frame along the edge of the canvas. */
const border = (ind: number, op: number, w: number, h: number) =>
  layer(ind, op, 4, 'frame', transform([0, 0], { position: [[0, [w / 2, h / 2]]] }), {
    shapes: [
      rect(0, 0, 844, 1456, 0, {
        ty: 'st',
        c: still([0.8, 0.8, 0.8, 1]),
        o: still(100),
        w: still(5),
        lc: 1,
        lj: 1,
        ml: 4,
      }),
    ],
  });

/** Darkens what lies behind the layers before it. */
const shade = (ind: number, op: number, w: number, h: number, opacity: readonly Key[]) =>
  layer(ind, op, 1, 'shade', transform([w / 2, h / 2], { position: [[0, [w / 2, h / 2]]], opacity }), {
    sw: w,
    sh: h,
    sc: '#000000',
  });

/**
 * Vite gives a loader for each path, so a picture is fetched only when its loader is called.
 */
const files = import.meta.glob<string>('./hints/*', { query: '?inline', import: 'default' });
const sizes = {
  navigation: [933, 2001],
  results: [1125, 2001],
  note: [657, 780],
  field: [531, 120],
  found: [1125, 210],
} as const;

/**
 * A height above 2000 picks the JPEG: 'navigation' is read from navigation-light.jpg, 'note' with
 * its 780 from note-light.png. The name must match a file in the folder, or `load` is undefined.
 */
const embedded = (id: keyof typeof sizes, half: Half): Embedded => {
  const [w, h] = sizes[id];
  return { id, w, h, load: files[`./hints/${id}-${half}.${h > 2000 ? 'jpg' : 'png'}`]! };
};

/** The drawer slides in from the left, and out again. */
async function leftNavigation(half: Half): Promise<LottieDocument> {
  const h = half === 'light' ? 1458 : 1460;
  const drawer = embedded('navigation', half);
  // Scaled to the canvas height, the drawer is about 680 wide: centred at 340 it touches the left
  // edge, at -345 it lies just outside.
  const [open, closed] = [
    [340, h / 2],
    [-345, h / 2],
  ];
  const size = [(h / 2001) * 100, (h / 2001) * 100];
  return film(
    'left navigation',
    125,
    h,
    [await embed(drawer)],
    [
      border(1, 125, 846, h),
      image(2, 125, drawer, {
        position: [
          [10, closed],
          [35, open],
          [95, open],
          [120, closed],
        ],
        scale: [[0, size]],
      }),
      shade(3, 125, 846, h, [
        [10, [0]],
        [35, [30]],
        [95, [30]],
        [120, [0]],
      ]),
    ],
  );
}

/** A note rises into the frame. */
async function createNotes(half: Half): Promise<LottieDocument> {
  const [op, h] = half === 'light' ? [90, 1458] : [81, 1460];
  const note = embedded('note', half);
  // A composition of its own, which the last layer shows by the id 'note moves'; the two must
  // agree. The note rises 24 too far by frame 28 and settles in the middle at 36.
  const moves = {
    id: 'note moves',
    layers: [
      image(1, op, note, {
        position: [
          [4, [423, h + 400]],
          [28, [423, h / 2 - 24]],
          [36, [423, h / 2]],
        ],
        opacity: [
          [4, [0]],
          [16, [100]],
          [op - 8, [100]],
          [op - 1, [0]],
        ],
      }),
    ],
  };
  // Anchor and position are the same point, so the composition covers the canvas exactly.
  const holder = transform([423, h / 2], { position: [[0, [423, h / 2]]] });
  return film(
    'create notes',
    op,
    h,
    [await embed(note), moves],
    [border(1, op, 846, h), layer(2, op, 0, 'note', holder, { refId: 'note moves', w: 846, h })],
  );
}

/** The search field comes to the top, and what it finds lights up below it. */
async function search(half: Half): Promise<LottieDocument> {
  const [op, h] = [half === 'light' ? 120 : 136, 1458];
  const field = embedded('field', half);
  const found = embedded('found', half);
  const results = embedded('results', half);
  // Pictures 1125 wide shrink to 75.2 percent and fill the width of 846.
  const size = [(846 / 1125) * 100, (846 / 1125) * 100];
  const middle = [423, h / 2];
  // The field reaches the top at frame 30; from 36 to 50 the finds appear while the results behind
  // them fade to 25 percent.
  return film(
    'search',
    op,
    h,
    [await embed(field), await embed(found), await embed(results)],
    [
      border(1, op, 846, h),
      image(2, op, field, {
        position: [
          [6, [423, h / 2]],
          [30, [423, 100]],
        ],
        opacity: [
          [0, [0]],
          [6, [100]],
        ],
        scale: [
          [6, [60, 60]],
          [30, [120, 120]],
        ],
      }),
      image(3, op, found, {
        position: [
          [36, [423, 340]],
          [50, [423, 270]],
        ],
        opacity: [
          [36, [0]],
          [50, [100]],
        ],
        scale: [[0, size]],
      }),
      image(4, op, results, {
        position: [[0, middle]],
        opacity: [
          [0, [100]],
          [36, [100]],
          [50, [25]],
        ],
        scale: [[0, size]],
      }),
    ],
  );
}

/** Each shows a new user a way through the app, in pictures that are fetched when the film is shown. */
export const hints = (half: Half) => ({
  leftNavigation: asked(leftNavigation, half),
  createNotes: asked(createNotes, half),
  search: asked(search, half),
  /** The same on the welcome pages. */
  createNotesWelcome: asked(createNotes, half),
});
