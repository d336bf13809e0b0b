/*
 * Checks the button's place for counts of buttons and positions from 0. Position 5 of 5 is past
 * the end, 6 buttons have no layout, and an inactive button has no place.
 */
import { expect, test } from 'vitest';
import { TasksButtonPosition as Position, taskButtonPosition } from './taskButton';

test.each([
  [1, 3, 'CENTER'],
  [2, 1, 'RIGHT'],
  [3, 1, 'CENTER'],
  [4, 1, 'TOPLEFT'],
  [4, 2, 'TOPRIGHT'],
  [5, 2, 'CENTER'],
  [5, 5, 'NONE'],
  [6, 0, 'NONE'],
] as const)('of %i buttons the one at %i stands %s', (activeButtonsLength, position, expected) => {
  const place = { isActive: true, position, activeButtonsLength };
  expect(taskButtonPosition(place)).toBe(Position[expected]);
  expect(taskButtonPosition({ ...place, isActive: false })).toBe(Position.NONE);
});
