import { expect, test } from 'vitest';
import { heightsApart } from './summary';

test.each([
  ['marks at one height', [50, 50, 52], 200, [50, 68, 86]],
  ['marks below and above the page', [-5, 210, 195], 200, [0, 200, 182]],
  ['marks that need no room', [90, 10], 200, [90, 10]],
  ['more than have room', [0, 0, 0], 20, [0, 10, 20]],
])('the numbers of %s don’t hide each other', (_, wanted, most, heights) => {
  expect(heightsApart(wanted, most)).toEqual(heights);
});
