/*
 * Checks the steps from a camera picture to a finished page: finding the page, refining its
 * corners, straightening it, making it black on white, naming its kind and telling when it lies
 * still. Drawn scenes come from a seed, together with the true corners of their page, so results
 * can be measured against them. Other tests paint simple pictures or pass in corners directly,
 * with results that can be worked out by hand.
 */
import { expect, test } from 'vitest';
import { blackOnWhite } from './blackOnWhite';
import { findPage } from './findPage';
import { distance, type Pixels, type Quad, scaled } from './geometry';
import { kindOfPage } from './kindOfPage';
import { refinePage } from './refinePage';
import { type Desk, drawScene } from './scenes';
import { stillness } from './stillness';
import { flatSize, perspectiveTo, project, straighten } from './straighten';

/**
 * Corners are compared by index, so both quads must list them in the same order.
 */
const farthest = (one: Quad, other: Quad) => Math.max(...one.map((corner, i) => distance(corner, other[i]!)));
const seeds = Array.from({ length: 20 }, (_, i) => i + 1);

test.each<[Desk, found: number, wrong: number]>([
  ['plain', 20, 0],
  ['wood', 20, 0],
  ['cluttered', 20, 0],
  // Where paper and desk are nearly the same, no page is better than a wrong one.
  ['pale', 12, 0],
])('a page lies on a %s desk, in any light', (desk, leastFound, mostWrong) => {
  // A quad with any corner 6 or more points off is wrong, while no quad counts as neither. On the
  // pale desk up to 8 of the 20 scenes may therefore go without a page.
  let found = 0;
  let wrong = 0;
  for (const seed of seeds) {
    const { picture, page } = drawScene(seed, desk, 192, 256);
    const quad = findPage(picture);
    if (!quad) continue;
    if (farthest(quad, page) < 6) found++;
    else wrong++;
  }
  expect(found).toBeGreaterThanOrEqual(leastFound);
  expect(wrong).toBeLessThanOrEqual(mostWrong);
});

test('a page that goes on below the picture is found by its other sides', () => {
  for (const seed of seeds) {
    const { picture, page } = drawScene(seed, 'wood', 192, 256);
    // Cuts above both lower corners. If these lie at y = 220 and the first corner at 40, the
    // picture ends at 187 + 6 = 193.
    const height = Math.round(0.85 * Math.min(page[2].y, page[3].y) + 0.15 * page[0].y);
    const quad = findPage({ width: 192, height, data: picture.data.slice(0, 192 * height * 4) });
    // The seed is compared too, so that a failure shows which scene it was.
    expect([seed, quad && Math.max(distance(quad[0], page[0]), distance(quad[1], page[1])) < 6]).toEqual([
      seed,
      true,
    ]);
  }
});

test('a desk without a page has none', () => {
  for (const desk of ['plain', 'wood', 'pale'] as const)
    for (const seed of seeds) {
      const { picture } = drawScene(seed, desk, 192, 256, false);
      expect([desk, seed, findPage(picture)]).toEqual([desk, seed, null]);
    }
});

test('the sides lie within two points of a large picture, also when the first guess was rough', () => {
  for (const seed of seeds) {
    const { picture, page } = drawScene(seed, 'wood', 768, 1024);
    // Each corner is moved by 5 or 7 points across and 6 up or down, so the guess is up to about
    // 9.2 points off.
    const rough = page.map(({ x, y }, i) => ({ x: x + (i % 2 ? 7 : -5), y: y + (i > 1 ? 6 : -6) }));
    expect(farthest(refinePage(picture, rough as unknown as Quad, 12), page)).toBeLessThan(2);
  }
});

/** Paper with a half in shadow, and a dark line of writing across both. */
function shadedPaper(): Pixels {
  const [width, height] = [400, 200];
  const data = new Uint8ClampedArray(width * height * 4);
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++)
      data.fill(
        (x < 200 ? 240 : 110) * (y > 97 && y < 103 ? 0.35 : 1),
        (y * width + x) * 4,
        (y * width + x) * 4 + 4,
      );
  return { data, width, height };
}
test('writing is black and paper white, in the light and in the shadow', () => {
  const page = shadedPaper();
  blackOnWhite(page);
  const at = (x: number, y: number) => page.data[(y * page.width + x) * 4];
  // Writing in the light is 84 where the mean around it is about 194. That share of 0.43 is below
  // `BLACK` and ends at 0. Blank paper has a share of 1 and ends at 255. In the shadow, 38 against
  // about 89 gives the same share.
  expect([at(100, 30), at(300, 30), at(100, 100), at(300, 100)]).toEqual([255, 255, 0, 0]);
});

test('a solid stamp stays solid, and the paper beside it white', () => {
  const page = shadedPaper();
  const isStamp = (x: number, y: number) => Math.hypot(x - 100, y - 50) < 25;
  const red = [200, 40, 40];
  for (let y = 0; y < page.height; y++)
    for (let x = 0; x < page.width; x++) if (isStamp(x, y)) page.data.set(red, (y * page.width + x) * 4);
  blackOnWhite(page);
  const at = (x: number, y: number) => page.data[(y * page.width + x) * 4]!;
  // This red has the grey value 88. Measured against the mean within the stamp it would turn
  // white. Measured against 0.65 of the surrounding 240, which is 156, its share is 0.56, so it
  // turns black.
  expect(Math.max(at(100, 50), at(90, 50), at(100, 65), at(120, 50))).toBeLessThan(40);
  expect([at(70, 50), at(130, 50), at(300, 50)]).toEqual([255, 255, 255]);
});

test('a page that leans away gets its own proportions and straight lines back', () => {
  const [width, height] = [900, 1200];
  const focal = 0.62 * Math.hypot(width, height);
  // An A4 sheet whose top is farther away.
  const corner = (x: number, y: number) => {
    // The sheet leans by 30 degrees: depth changes by the sine, 0.5, and height by the cosine. Its
    // top edge is about 3.35 away and its bottom edge 2.65.
    const depth = 3 - y * 0.5;
    return {
      x: width / 2 + (x * focal) / depth,
      y: height / 2 + (y * Math.cos(Math.asin(0.5)) * focal) / depth,
    };
  };
  const quad: Quad = [
    corner(-0.5, -Math.SQRT1_2),
    corner(0.5, -Math.SQRT1_2),
    corner(0.5, Math.SQRT1_2),
    corner(-0.5, Math.SQRT1_2),
  ];
  const size = flatSize(quad, { width, height });
  expect(size.height / size.width).toBeCloseTo(Math.SQRT2, 2);

  const data = new Uint8ClampedArray(width * height * 4);
  // A quarter across and halfway down the flat page, which is column 100 and row 283 of the 400 ×
  // 566 result.
  const middle = project(perspectiveTo(quad), { x: 0.25, y: 0.5 });
  // Sixteen bytes are four white points in a row, from two left of this place to one right of it.
  data.fill(
    255,
    (Math.round(middle.y) * width + Math.round(middle.x)) * 4 - 8,
    (Math.round(middle.y) * width + Math.round(middle.x)) * 4 + 8,
  );
  const page = straighten({ data, width, height }, quad, { width: 400, height: 566 });
  let lightest = 0;
  for (let i = 0; i < page.data.length; i += 4) if (page.data[i]! > page.data[lightest]!) lightest = i;
  expect(Math.abs(((lightest / 4) % 400) - 100)).toBeLessThan(4);
  expect(Math.abs(Math.floor(lightest / 4 / 400) - 283)).toBeLessThan(4);
});

test.each([
  ['a sheet', 210, 297, [250, 250, 240], 0.5, 'Document'],
  ['a card', 850, 550, [250, 250, 240], 0.2, 'BusinessCard'],
  ['a screen of the same shape', 850, 550, [250, 250, 240], 0.5, 'Document'],
  ['a ticket', 550, 850, [250, 250, 240], 0.2, 'Document'],
  ['a yellow note', 760, 740, [250, 230, 110], 0.2, '3MPostIt'],
  ['a white square', 760, 740, [250, 245, 235], 0.2, 'Document'],
] as const)('%s is known by shape, colour and size', (_, width, height, colour, share, kind) => {
  // The colours have three parts, so the fourth byte of a point falls back to 255, which is
  // opaque.
  const data = new Uint8ClampedArray(width * height * 4).map((_, i) => colour[i % 4] ?? 255);
  expect(kindOfPage({ data, width, height }, share, 'auto')).toBe(kind);
});

test('a page is taken by itself once it lies still, and again only when it was another one', () => {
  const square: Quad = [
    { x: 0.2, y: 0.2 },
    { x: 0.8, y: 0.2 },
    { x: 0.8, y: 0.8 },
    { x: 0.2, y: 0.8 },
  ];
  const visit = {};
  let { isStill } = stillness(visit);
  const taken: number[] = [];
  const show = (from: number, to: number, page: (at: number) => Quad | null) => {
    for (let at = from; at < to; at += 100) if (isStill(page(at), at)) taken.push(at);
  };
  const moved = (by: number) => square.map(({ x, y }) => ({ x: x + by, y })) as unknown as Quad;
  // The page moves by 0.01 of the picture with each frame, which is too much to count as still.
  show(0, 2000, (at) => moved(at / 10_000));
  expect(taken).toEqual([]);
  // A frame in which nothing was found changes nothing.
  show(2000, 5000, (at) => (at === 2500 ? null : scaled(square, 1 + (at % 300) / 30_000)));
  // Still from 2000 on, it is taken 1000 ms later. The empty frame at 2500 doesn't restart that
  // time, and the page isn't taken again while it stays.
  expect(taken).toEqual([3000]);
  show(5000, 5600, () => null);
  show(5600, 7000, () => square);
  // After 600 ms without a page, the same square counts as another one and is taken 1000 ms after
  // it appears.
  expect(taken).toEqual([3000, 6600]);
  // Somebody looks at the pages meanwhile, and holds the camera elsewhere after that.
  ({ isStill } = stillness(visit));
  // The new tracker shares `visit` with the old one, so the page isn't taken again although it
  // lies still for 2700 ms in another place.
  show(9000, 12_000, (at) => (at < 9300 ? null : moved(0.3)));
  expect(taken).toHaveLength(2);
  show(12_000, 12_600, () => null);
  show(12_600, 14_000, () => square);
  expect(taken).toEqual([3000, 6600, 13_600]);
});
