/** Lays out in time what a clip shows. */
import { film, type Key, type LottieDocument, layer, still, transform } from '../../../kit/theme/lottie';
import { box, dot, ink, ring, type Shape, stack } from './shapes';

/** Canvas pixels to a point. */
const SCALE = 846 / 390;
const HEIGHT = 672;

/** How something comes. What rises or slides in goes the same way. */
type Entrance = 'fades' | 'rises' | 'slides' | 'isWritten' | 'grows';
export interface Part {
  /** The first of the clip's moments that shows it, and the last. */
  from?: number;
  to?: number;
  comes?: Entrance;
  shapes: readonly Shape[];
  /** The point around which it grows. */
  middle?: readonly [number, number];
}
/** Where a finger presses at the very second of a moment. */
interface Press {
  at: number;
  x: number;
  y: number;
}
export interface Scene {
  name: string;
  frameRate: number;
  frames: number;
  /** The seconds of its moments. */
  moments: readonly number[];
  /** The moment that tells the most by itself. */
  key: number;

  ground?: string;
  /** The lowest first. */
  parts: readonly Part[];
  presses?: readonly Press[];
}

/**
 * Everything that belongs to a moment appears this long before it: after the finger has left, and before it presses again.
 */
const AHEAD_S = 0.7;
const SECONDS = { fades: 0.15, rises: 0.3, slides: 0.3, isWritten: 0.2, grows: 0.3 };

export function makeFilm({
  name,
  frameRate,
  frames,
  moments,
  key,
  ground = ink.white,
  parts,
  presses = [],
}: Scene): LottieDocument {
  const frame = (seconds: number) => Math.round(seconds * frameRate);
  const begins = (moment: number) =>
    moment === 0
      ? 0
      : moment >= moments.length
        ? frames / frameRate + 1
        : Math.max(moments[moment]! - AHEAD_S, moments[moment - 1]! + AHEAD_S);
  const size: Key[] = [[0, [SCALE * 100, SCALE * 100]]];

  const partLayer = (
    { from = 0, to = from, comes = 'fades', shapes, middle = [0, 0] }: Part,
    ind: number,
  ) => {
    const [start, end] = [begins(from), begins(to + 1)];
    const length = SECONDS[comes];
    const isThere = from === 0;
    const away = comes === 'rises' ? [0, HEIGHT] : comes === 'slides' ? [-390, 0] : [0, 0];
    const moves = comes === 'rises' || comes === 'slides';
    const place = ([x, y]: readonly number[]) => [(middle[0] + x!) * SCALE, (middle[1] + y!) * SCALE];
    const travel = (near: readonly number[], far: readonly number[]): Key[] => [
      ...(isThere
        ? [[0, near] as Key]
        : ([
            [frame(start), far],
            [frame(start + length), near],
          ] as Key[])),
      ...([
        [frame(end), near],
        [frame(end + length), far],
      ] as Key[]),
    ];
    const shown = [100];
    const opacity: Key[] = moves
      ? [[0, shown]]
      : [
          ...(isThere
            ? [[0, shown] as Key]
            : ([
                [frame(start), [0]],
                [frame(start + SECONDS.fades), shown],
              ] as Key[])),
          ...([
            [frame(end), shown],
            [frame(end + SECONDS.fades), [0]],
          ] as Key[]),
        ];
    const written = {
      ty: 'tm',
      s: still(0),
      e: {
        a: 1,
        k: [
          { t: frame(start), s: [0], i: { x: [0.67], y: [1] }, o: { x: [0.33], y: [0] } },
          { t: frame(start + length * 5), s: [100] },
        ],
      },
      o: still(0),
      m: 2,
    };
    return {
      ...layer(
        ind,
        frames,
        4,
        'part',
        transform([middle[0], middle[1]], {
          position: moves ? travel(place([0, 0]), place(away)) : [[0, place([0, 0])]],
          opacity,
          scale:
            comes === 'grows'
              ? [
                  [frame(start), [0, 0]],
                  [frame(start + length), size[0]![1]],
                ]
              : size,
        }),
        { shapes: [...(comes === 'isWritten' && !isThere ? [written] : []), ...shapes].reverse() },
      ),
      ip: frame(start),
      op: Math.min(frames, frame(end + length)),
    };
  };

  const pressLayer = ({ at, x, y }: Press, ind: number) => {
    const second = moments[at]!;
    const [start, gone] = [Math.max(0, second - 0.5), second + 0.5];
    const there = [x * SCALE, y * SCALE];
    return {
      ...layer(
        ind,
        frames,
        4,
        'finger',
        transform([0, 0], {
          position: [
            [frame(start), [(x + 90) * SCALE, (y + 120) * SCALE]],
            [frame(second - 0.05), there],
          ],
          opacity: [
            [frame(start), [0]],
            [frame(start + 0.2), [100]],
            [frame(gone - 0.15), [100]],
            [frame(gone), [0]],
          ],
          scale: [
            [frame(second), [SCALE * 100, SCALE * 100]],
            [frame(second + 0.12), [SCALE * 85, SCALE * 85]],
            [frame(second + 0.3), [SCALE * 100, SCALE * 100]],
          ],
        }),
        {
          shapes: [
            stack(
              dot(0, 0, 27, ink.blue, 15),
              ring(0, 0, 17, ink.white, 6),
              dot(0, 0, 17, ink.blue, 20),
              ring(0, 0, 17, ink.blue, 2.5),
            ),
          ],
        },
      ),
      ip: frame(start),
      op: Math.min(frames, frame(gone)),
    };
  };
  const lowestFirst = [{ to: moments.length, shapes: [box([-1, -1, 392, 674], ground)] }, ...parts].map(
    (part, at) => partLayer(part, at + 1),
  );
  const fingers = presses.map((press, at) => pressLayer(press, lowestFirst.length + at + 1));
  const document = {
    ...film(name, frames, 1458, [], [...lowestFirst, ...fingers].reverse()),
    fr: frameRate,
    markers: [{ tm: frame(moments[key]! + 0.05), cm: 'key', dr: 0 }],
  };
  // The player stores what it has drawn in the objects themselves, so each may occur only once.
  return JSON.parse(JSON.stringify(document)) as LottieDocument;
}
