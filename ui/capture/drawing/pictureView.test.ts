/*
 * Checks that the marks and the picture below them move together through turns, flips and crops.
 * Each sequence starts from the same sheet, and cropping to the mark at its end shows which pixels
 * the mark lies over.
 */
import { expect, test } from 'vitest';
import type { Mark } from '../../../host/types';
import { boxOf } from './marks';
import { cropTo, type Drawn, flipAcross, flipDown, turnLeft, turnRight } from './pictureView';

/**
 * Four pixels for each point of the 100 by 50 sheet, in both directions.
 */
const picture = { width: 400, height: 200, close() {} };
/** Over the pixels from (40, 20) to (80, 40). */
const mark: Mark = { hidden: { x: 10, y: 5, width: 10, height: 5 } };
const first: Drawn = { width: 100, height: 50, marks: [mark] };
type Step = (drawn: Drawn) => Drawn;
const [right, left, across, down]: Step[] = [turnRight, turnLeft, flipAcross, flipDown].map(
  (how) => (drawn: Drawn) => how(drawn, picture),
) as [Step, Step, Step, Step];
/** Cuts off everything but the mark. */
const toMark: Step = (drawn) => cropTo(drawn, picture, boxOf(drawn.marks[0]!));

test.each<[string, Step[]]>([
  ['turned right', [right!]],
  ['turned left', [left!]],
  ['flipped across', [across!]],
  ['flipped down', [down!]],
  ['flipped, then turned', [across!, right!]],
  ['turned, then flipped', [left!, down!, right!, right!]],
])('a mark stays on what it marks: %s', (_, steps) => {
  const drawn = toMark(steps.reduce((so, step) => step(so), first));
  // The crop is in pixels of the unturned picture, so it is the same after any of the steps, even
  // where the sheet itself has become 5 by 10.
  expect(drawn.view?.crop).toEqual({ x: 40, y: 20, width: 40, height: 20 });
  expect(boxOf(drawn.marks[0]!)).toEqual({ x: 0, y: 0, width: drawn.width, height: drawn.height });
});

test('what was turned back is as it was', () => {
  const word: Mark = { text: 'Here', at: [10, 20], color: 'red', size: 10, width: 30 };
  const drawn = { ...first, marks: [word] };
  // Read from the inside out: each flip is undone by its repetition, and the right turn by the
  // left one. The first flip moves the word by 100 - 2 * 10 - 30 = 50, the second by -50.
  const there = left!(right!(down!(down!(across!(across!(drawn))))));
  // The word comes back with an added `turn` of 0, which `toMatchObject` lets pass.
  expect(there).toMatchObject({
    width: 100,
    height: 50,
    view: { turn: 0, isMirrored: false },
    marks: [word],
  });
});
