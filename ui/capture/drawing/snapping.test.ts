/*
 * Feeds shapes with a repeatable wobble to `snapped` and tells the results apart by their number
 * of points, or null where nothing fits. The exact coordinates aren't compared.
 */
import { expect, test } from 'vitest';
import type { DrawnPoint } from '../../../host/types';
import { snapped } from './snapping';

/** A shaky hand, but the same every time. */
const shaky = (points: DrawnPoint[]): DrawnPoint[] =>
  points.map(([x, y], i) => [x + 3 * Math.sin(i * 1.7), y + 3 * Math.cos(i * 2.3)]);
/**
 * Gives 20 points for each side and stops a step before the last corner, since `step / 20` ends at
 * 0.95.
 */
const along = (corners: DrawnPoint[]): DrawnPoint[] =>
  corners.slice(1).flatMap(([x, y], i) => {
    // `slice(1)` shifts the index by one, so `corners[i]` is where the side to [x, y] begins.
    const [fromX, fromY] = corners[i]!;
    return Array.from(
      { length: 20 },
      (_, step): DrawnPoint => [fromX + ((x - fromX) * step) / 20, fromY + ((y - fromY) * step) / 20],
    );
  });
const circle = Array.from(
  { length: 60 },
  (_, i): DrawnPoint => [200 + 80 * Math.cos((i * Math.PI) / 30), 200 + 80 * Math.sin((i * Math.PI) / 30)],
);

// A line keeps its 2 ends, and an ellipse has 48 steps and a closing point. Corners are doubled
// and the first is repeated: (4 + 1) * 2 = 10, or (3 + 1) * 2 = 8.
test.each<[string, DrawnPoint[], number | null]>([
  [
    'a line',
    along([
      [10, 10],
      [200, 90],
    ]),
    2,
  ],
  ['a circle', circle, 49],
  [
    'a rectangle',
    along([
      [10, 10],
      [200, 10],
      [200, 120],
      [10, 120],
      [12, 12],
    ]),
    10,
  ],
  [
    'a rectangle from the middle of a side',
    along([
      [100, 10],
      [200, 10],
      [200, 120],
      [10, 120],
      [10, 10],
      [96, 10],
    ]),
    10,
  ],
  [
    'a triangle',
    along([
      [100, 10],
      [200, 180],
      [10, 180],
      [100, 12],
    ]),
    8,
  ],
  ['a wave', Array.from({ length: 60 }, (_, i): DrawnPoint => [i * 4, 50 + 30 * Math.sin(i / 5)]), null],
  ['a dot', [[10, 10]], null],
])('%s', (_, points, count) => expect(snapped(shaky(points))?.length ?? null).toBe(count));
