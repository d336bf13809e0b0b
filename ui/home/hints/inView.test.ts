/*
 * Tests isInView at the last pixel of each margin: 574 - 374 leaves exactly 200 above, while 595 +
 * 250 is one more than 844.
 */
import { expect, test } from 'vitest';
import { isInView } from './inView';

const margins = { above: 200, below: 250 };
test.each([
  [574, 0, true],
  [595, 0, false],
  [595, 1, true],
  [574, 374, true],
  [574, 375, false],
])('a widget that ends at %i, scrolled by %i', (bottomEdge, scrolled, isSeen) => {
  expect(isInView(bottomEdge, scrolled, 844, margins)).toBe(isSeen);
});
