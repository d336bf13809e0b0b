/*
 * Feeds lists of tap times to `tapCounter` and checks which tap, counted from one, completes the
 * series.
 */
import { expect, test } from 'vitest';
import { tapCounter } from './MultiTapDetector';

const taps = (count: number, pause: number, from = 0) =>
  Array.from({ length: count }, (_, i) => from + i * pause);

test.each([
  ['eight quick taps', taps(8, 100), 8],
  ['seven', taps(7, 100), null],
  ['eight that take too long together', taps(8, 220), null],
  ['a pause before the eighth', [...taps(7, 100), 1000], null],
  ['eight after a pause, the first of which only ends it', [0, ...taps(8, 100, 5000)], null],
  ['nine after a pause', [0, ...taps(9, 100, 5000)], 10],
])('%s', (_, times, completedBy) => {
  // Eight taps 220 ms apart keep each pause below 300, but the last comes at 1540, above 1500.
  const completes = tapCounter({ timeout: 300, numTaps: 7, totalTime: 1500 });
  const found = times.map(completes).indexOf(true);
  expect(found < 0 ? null : found + 1).toBe(completedBy);
});
