/** Short films in the Lottie format, as far as ours use it. */
type Point = readonly [x: number, y: number];
/**
 * The value is a list even for a single number: opacity is [100], scale is [100, 100], in percent.
 */
export type Key = readonly [frame: number, value: readonly number[]];
/**
 * Times are in frames: `fr` is frames per second, `ip` the first frame and `op` the end. At 29.97
 * an `op` of 90 lasts about three seconds.
 */
export interface LottieDocument {
  v: string;
  fr: number;
  ip: number;
  op: number;
  w: number;
  h: number;
  nm: string;
  ddd: 0;
  assets: object[];
  layers: object[];
  /** The first names the frame that tells the most by itself. */
  markers?: readonly { tm: number; cm: string; dr: number }[];
}
export interface HintAnimation {
  lottie: Promise<LottieDocument>;
}

export const still = (k: unknown) => ({ a: 0, k });
const ease = { i: { x: 0.67, y: 1 }, o: { x: 0.33, y: 0 } };
/**
 * Give at least one key, and keep them in order of frame. A lone key becomes a constant and its
 * frame is dropped: [[30, [100]]] means 100 from the start.
 */
export const moving = (keys: readonly Key[]) =>
  keys.length === 1 ? still(keys[0]![1]) : { a: 1, k: keys.map(([t, s]) => ({ t, s, ...ease })) };

export interface Motion {
  /** Where the middle of the layer is. */
  position: readonly Key[];
  opacity?: readonly Key[];
  scale?: readonly Key[];
}
/**
 * `middle` is the anchor in the layer's own coordinates, and `position` puts that point on the
 * canvas, so scaling happens around it.
 */
export const transform = (
  middle: Point,
  { position, opacity = [[0, [100]]], scale = [[0, [100, 100]]] }: Motion,
) => ({
  o: moving(opacity),
  r: still(0),
  p: moving(position),
  a: still(middle),
  s: moving(scale),
});
/**
 * `rest` is spread last, so it adds what the type of layer needs and can also replace a default
 * such as `ip`.
 */
export const layer = (ind: number, op: number, ty: number, nm: string, ks: object, rest: object) => ({
  ddd: 0,
  ind,
  ty,
  nm,
  sr: 1,
  ks,
  ao: 0,
  ip: 0,
  op,
  st: 0,
  bm: 0,
  ...rest,
});

/**
 * Lottie wants parts from 0 to 1: '#0A6039' gives about 0.04, 0.38 and 0.22. The text must have
 * the form #RRGGBB; a short #RGB would give wrong parts.
 */
const rgb = (colour: string) => [1, 3, 5].map((at) => Number.parseInt(colour.slice(at, at + 2), 16) / 255);
export const fill = (colour: string, opacity = 100) => ({
  ty: 'fl',
  c: still(rgb(colour)),
  o: still(opacity),
  r: 1,
});
export const stroke = (colour: string, w: number) => ({
  ty: 'st',
  c: still(rgb(colour)),
  o: still(100),
  w: still(w),
  lc: 2,
  lj: 2,
});
/**
 * The group's own transform stands last in its list, after the shapes and their paint. This one
 * changes nothing.
 */
export const group = (...parts: object[]) => ({
  ty: 'gr',
  it: [
    ...parts,
    { ty: 'tr', p: still([0, 0]), a: still([0, 0]), s: still([100, 100]), r: still(0), o: still(100) },
  ],
});
export const rect = (x: number, y: number, w: number, h: number, radius: number, ...paint: object[]) =>
  group({ ty: 'rc', d: 1, s: still([w, h]), p: still([x, y]), r: still(radius) }, ...paint);

export const film = (
  nm: string,
  op: number,
  h: number,
  assets: object[],
  layers: object[],
): LottieDocument => ({
  v: '5.6.5',
  fr: 29.97,
  ip: 0,
  op,
  w: 846,
  h,
  nm,
  ddd: 0,
  assets,
  layers,
});

export type Half = 'light' | 'dark';

/** Films are large, so each is built when it is first shown. */
export const asked = (make: (half: Half) => Promise<LottieDocument>, half: Half) => (): HintAnimation => ({
  lottie: make(half),
});
