/*
 * Pins down the pixel rectangles of event tiles in a column 100 wide, for timed events between
 * 10:00 and 13:00 and for whole days. Each row of the table goes through the filter, the grouping
 * of overlaps and the heights together. The second test looks only at ids, their order and their
 * left edges.
 */
import { expect, test } from 'vitest';
import type { CalendarEvent } from '../store/events';
import { at, testEvent } from '../store/testEvent';
import { getAllDayEventsPositioningMap, getEventsPositioningMap } from './places';

const WIDTH = 100;
/** By id: left, right, top, bottom. */
type Expected = Record<string, [number, number, number, number]>;

test.each<[string, CalendarEvent[], Expected]>([
  ['alone', [testEvent('a', '10:00', '11:00')], { a: [0, 100, 0, 88] }],
  [
    'two overlap',
    [testEvent('b', '10:30', '11:30'), testEvent('a', '10:00', '11:00')],
    { a: [0, 50, 0, 88], b: [50, 100, 44, 132] },
  ],
  [
    'a chain, whose ends don’t meet',
    [testEvent('a', '10:00', '11:00'), testEvent('b', '10:30', '11:30'), testEvent('c', '11:15', '12:00')],
    { a: [0, 50, 0, 88], b: [25, 75, 44, 132], c: [50, 100, 110, 176] },
  ],
  [
    'touching isn’t overlapping',
    [testEvent('a', '10:00', '10:24'), testEvent('b', '10:24', '10:49')],
    { a: [0, 100, 0, 24], b: [0, 100, 35, 79] },
  ],
  [
    'nothing tells them apart, and neither hides the other',
    [testEvent('b', '10:00', '11:00'), testEvent('a', '10:00', '11:00')],
    { a: [0, 50, 0, 88], b: [50, 100, 0, 88] },
  ],
  [
    'over both edges, and outside',
    [testEvent('a', '9:00', '11:00'), testEvent('b', '12:00', '15:00'), testEvent('c', '9:00', '10:00')],
    { a: [0, 100, 0, 88], b: [0, 100, 176, 264] },
  ],
])('%s', (_, events, expected) => {
  // The window is three hours of 88 each, so 264 is the lowest possible bottom. An event from
  // 12:00 to 15:00 starts at 176 and would end at 440, but is cut to 264. Comparing by id leaves
  // the order of the places unchecked.
  const places = getEventsPositioningMap(events, at('10:00'), at('13:00'), WIDTH);
  expect(
    Object.fromEntries(places.map(({ event, start, end }) => [event.id, [start.x, end.x, start.y, end.y]])),
  ).toEqual(expected);
});

test('whole days stand side by side, those of other days not at all', () => {
  // These events differ only in their last day. Three remain, so each is moved by half the width
  // divided by two: 0, 25, 50.
  const day = (id: string, endDay = 23) =>
    testEvent(id, '0:00', '23:59', { isAllDay: true, endTimestamp: at('23:59', endDay) });
  const places = getAllDayEventsPositioningMap(
    [day('a'), day('b', 24), day('c', 25), day('gone', 22)],
    WIDTH,
    at('0:00'),
  );
  expect(places.map(({ event, start }) => [event.id, start.x])).toEqual([
    ['a', 0],
    ['b', 25],
    ['c', 50],
  ]);
});
