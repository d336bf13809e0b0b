/*
 * Checks the map in three layers: the arithmetic of the projection, the outline of the land, and
 * the mounted component under real input. The first two need no component: they build a zoom with
 * `zoomTo` and ask what lies in the middle of the view. The last mounts `WorldMap` in a small
 * owner of its pin and follows the places that it reports, in the order tap, drag, key.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { drag, show } from '../../../kit/testScreen';
import { loadLand, pathOf } from './land';
import { gridFor, type Point, pointAt, seenAt, zoomTo } from './projection';
import { WorldMap } from './WorldMap';

/**
 * The literal 195 and 394 in the tests are half of these sides, so they must change together.
 */
const room = { width: 390, height: 788 };
const porto = { latitude: 41.15, longitude: -8.61 };

test.each([
  [porto, 1 / 6, '8.65 8.60 8.55', '41.05 41.10 41.15 41.20 41.25'],
  [{ latitude: 0, longitude: 0 }, 160, '-60 -30 0 30 60', '-60 -30 0 30 60'],
])('around %o, %d degrees wide, lines lie on round degrees', (point, span, across, up) => {
  const zoom = zoomTo(point, span, room);
  expect(seenAt(point, zoom)).toEqual({ x: expect.closeTo(195), y: expect.closeTo(394) });
  expect(pointAt({ x: 195, y: 394 }, zoom)).toMatchObject({
    latitude: expect.closeTo(point.latitude),
    longitude: expect.closeTo(point.longitude),
  });
  const { decimals, meridians, parallels } = gridFor(zoom, room);
  const texts = (lines: { degrees: number }[]) =>
    lines.map(({ degrees }) => degrees.toFixed(decimals)).join(' ');
  // Takes the sign off Porto's western longitudes, which are expected without it. The texts of the
  // other row hold no "-8" and keep theirs.
  expect(texts(meridians).replaceAll('-8', '8')).toBe(across);
  expect(texts(parallels)).toBe(up);
});

test.each([
  // A river's mouth, with the town on its northern shore.
  ['Porto', porto, true],
  ['the far end of Siberia', { latitude: 67, longitude: -175 }, true],
  ['Antarctica', { latitude: -80, longitude: 100 }, true],
  ['the sea north of Siberia', { latitude: 75, longitude: -179 }, false],
  ['the sea before it', { latitude: 41.15, longitude: -8.8 }, false],
  ['the middle of Asia', { latitude: 50, longitude: 90 }, true],
  ['a lake that is a sea', { latitude: 42, longitude: 51 }, false],
])('%s is where it belongs, however near', async (_, point, isLand) => {
  // The wide view and the close one load different values of `near`, and both must give the same
  // answer for a place.
  for (const [span, near] of [
    [100, false],
    [1 / 6, true],
  ] as const) {
    const path = new Path2D(pathOf(await loadLand(near), zoomTo(point, span, room), room));
    const context = document.createElement('canvas').getContext('2d')!;
    // By the even-odd rule a point inside two nested outlines is outside, so a lake drawn within a
    // continent counts as water whichever way its outline runs. Nothing has to be painted for this
    // test.
    expect(context.isPointInPath(path, 195, 394, 'evenodd')).toBe(isLand);
  }
});

function PortoMap({ onPut }: { onPut(at: Point): void }) {
  const [pin, setPin] = useState<Point>();
  const put = (at: Point) => {
    onPut(at);
    setPin(at);
  };
  // A tap counts only while there is no pin, whereas the end of a drag moves it each time. So
  // after the first tap, a further entry in `places` comes from `onDragEnd`.
  return <WorldMap region={porto} pin={pin} onPress={(at) => pin || put(at)} onDragEnd={put} />;
}
test('a tap sets the pin; fingers and keys move it and not the map', async () => {
  const places: Point[] = [];
  await show(<PortoMap onPut={(at) => places.push(at)} />);
  await page.getByRole('group', { name: 'Map' }).click({ position: { x: 195, y: 400 } });
  await expect
    .poll(() => places)
    .toEqual([{ latitude: expect.closeTo(41.15), longitude: expect.closeTo(-8.61) }]);
  // The name has four decimals, a much closer check of the tap than the two digits of `closeTo`
  // above.
  const pin = page.getByRole('img', { name: /Note location: 41\.1500° N 8\.6100° W/ });
  // At 2340 points per degree, 117 points to the right are 0.05 degrees: -8.61 becomes -8.56.
  await drag(pin.element(), [
    [0, 0],
    [60, 0],
    [117, 0],
  ]);
  await expect.poll(() => places[1]?.longitude).toBeCloseTo(-8.56, 2);
  // Looked up anew without the numbers, since the drag has changed the longitude in the name.
  (page.getByRole('img', { name: /Note location/ }).element() as HTMLElement).focus();
  await userEvent.keyboard('{ArrowLeft}');
  await expect.poll(() => places[2]?.longitude).toBeLessThan(places[1]!.longitude);
  expect(places[2]!.latitude).toBeCloseTo(41.15, 3);
});
