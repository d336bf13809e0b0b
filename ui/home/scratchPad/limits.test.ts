/*
 * Checks at which changes of length a limit counts as entered, and where a text that is too long
 * is cut.
 */
import { expect, test } from 'vitest';
import { limitEntered, splitAtLimit } from './limits';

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

test.each([300, 299])(
  'what is beyond the limit is apart from the rest, and no letter in two (%i)',
  (letters) => {
    // The emoji takes two UTF-16 units. After 299 letters its first half would be the 300th unit,
    // so the cut moves forward to 299 and the emoji stays whole.
    const text = `${'x'.repeat(letters)}😀 and more`;
    expect(splitAtLimit(text)).toEqual(['x'.repeat(letters), '😀 and more']);
    expect(splitAtLimit('x'.repeat(letters))).toEqual(['x'.repeat(letters), '']);
  },
);
