/*
 * Checks the geometry of marks with numbers small enough to follow by hand: hit testing, thinning
 * out the points of a line, bounding boxes, and breaking and placing texts. One line and one word
 * serve as samples for the first and third of these.
 */
import { expect, test } from 'vitest';
import type { DrawnPoint, Mark } from '../../../host/types';
import { boxOfAll, extend, isTouched, moved, textOn } from './marks';

const line: Mark = {
  points: [
    [0, 0],
    [100, 0],
  ],
  color: 'red',
  width: 4,
};
const word: Mark = { text: 'Here', at: [0, 0], color: 'red', size: 20 };

// The last argument of `isTouched` is 10, so the line is found within 2 + 5 = 7 points: 6 touches
// it, 8 doesn't. The word has no stored width and counts as 4 * 20 / 2 = 40 wide, so 30 lies on it
// and 80 behind it.
test.each<[string, Mark, DrawnPoint, DrawnPoint, boolean]>([
  ['crossed between two far points', line, [50, -40], [50, 40], true],
  ['touched at its edge', line, [50, 6], [90, 6], true],
  ['passed by', line, [50, 8], [90, 8], false],
  ['passed beyond its end', line, [110, -40], [110, 40], false],
  ['tapped on a dot', { ...line, points: [[5, 5]] }, [5, 5], [5, 5], true],
  ['a word is touched on its letters', word, [30, 5], [30, 5], true],
  ['and not behind them', word, [80, 5], [80, 5], false],
])('%s', (_, mark, from, to, isHit) => expect(isTouched(mark, from, to, 10)).toBe(isHit));

// The second point is only 0.57 away from the first and is dropped. The last is compared with the
// stored, rounded [3.3, 0] and is dropped too.
test('a line keeps the way of the hand, and how hard the pen was pressed', () => {
  const way = extend(extend([], [[0, 0, 0.333]]), [
    [0.4, 0.4, 0.5],
    [3.26, 0, 0.7],
    [3.3, 0.1],
  ]);
  expect(way).toEqual([
    [0, 0, 0.33],
    [3.3, 0, 0.7],
  ]);
});

// The line's upper edge is at 10 - 2 = 8, and the word's lower one at 50 + 12 = 62, hence the
// height of 54.
test('what is drawn reaches as far as its edge, wherever it is moved to', () => {
  expect(boxOfAll([moved(line, 0, 10), moved(word, 0, 50)])).toEqual({ x: -2, y: 8, width: 104, height: 54 });
});

test.each<[string, string, DrawnPoint, string, DrawnPoint]>([
  ['where it has room', 'Here', [20, 50], 'Here', [20, 50]],
  ['at the edges', 'Here', [90, 199], 'Here', [52, 190]],
  ['in lines', 'Up here and there', [20, 50], 'Up here\nand\nthere', [20, 50]],
  ['with an empty line', 'Up\n\nthere', [20, 50], 'Up\n\nthere', [20, 50]],
  ['with a number that can be copied as it is', 'Up here 12', [20, 50], 'Up here\n12', [20, 50]],
  ['from the right in each line', 'שלום Up 12', [20, 50], 'שלום Up\n\u200F12', [20, 50]],
  ['with a long word', 'Go to Lighthouses', [20, 50], 'Go to\nLighthou\nses', [12, 50]],
])('a text can be read whole: %s', (_, text, place, lines, at) => {
  // At 10 for each character, the 100 - 2 * 8 = 84 points of room hold 8 characters. "Here" is 40
  // wide and so begins at 100 - 8 - 40 = 52 at most.
  const widthOf = (line: string) => line.length * 10;
  const written = textOn({ width: 100, height: 200 }, text, place, { color: 'red', width: 20 }, widthOf);
  expect(written).toMatchObject({ text: lines, at });
});
