/*
 * Pins down which position pluralForm picks for whole numbers, first with a language's full set of
 * forms, then with fewer.
 */
import { expect, test } from 'vitest';
import { pluralForm } from './plurals';

const numbers = [0, 1, 2, 4, 5, 11, 12, 21, 22, 100, 101, 111, 112, 122];

// Each digit belongs to the number at the same place in `numbers`: for 21, Polish takes 2 but
// Russian 0.
test.each([
  ['en', 2, '1 0 1 1 1 1 1 1 1 1 1 1 1 1'],
  ['hu', 2, '1 0 1 1 1 1 1 1 1 1 1 1 1 1'],
  ['pt-br', 2, '0 0 1 1 1 1 1 1 1 1 1 1 1 1'],
  ['pt', 2, '1 0 1 1 1 1 1 1 1 1 1 1 1 1'],
  ['cs', 3, '2 0 1 1 2 2 2 2 2 2 2 2 2 2'],
  ['pl', 3, '2 0 1 1 2 2 2 2 1 2 2 2 2 1'],
  ['ru', 3, '2 0 1 1 2 2 2 0 1 2 0 2 2 1'],
  ['ar', 6, '0 1 2 3 3 4 4 4 4 5 5 4 4 4'],
  ['ja', 1, '0 0 0 0 0 0 0 0 0 0 0 0 0 0'],
])('%s chooses among %i forms', (locale, given, positions) => {
  expect(numbers.map((n) => pluralForm(locale, n, given)).join(' ')).toBe(positions);
});

// With two forms given, Russian 21 moves from position 0 to 1, as in English.
test.each(['ar', 'ru', 'ja'])(
  '%s reads two forms that were left in English as singular and plural',
  (locale) => {
    expect([0, 1, 2, 21].map((n) => pluralForm(locale, n, 2))).toEqual([1, 0, 1, 1]);
  },
);

test('one form serves every number', () => {
  expect([0, 1, 2].map((n) => pluralForm('de', n, 1))).toEqual([0, 0, 0]);
});
