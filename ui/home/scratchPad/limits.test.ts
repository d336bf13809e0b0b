import { expect, test } from 'vitest';
import { limitEntered } from './limits';

test.each([
  [0, 249, null],
  [249, 250, 'near'],
  [250, 299, null],
  [299, 300, 'reach'],
  [100, 300, 'reach'],
  [300, 299, 'near'],
  [301, 300, null],
  [300, 20, null],
] as const)('from %i letters to %i', (before, after, entered) => {
  expect(limitEntered('x'.repeat(before), 'x'.repeat(after))).toBe(entered);
});
