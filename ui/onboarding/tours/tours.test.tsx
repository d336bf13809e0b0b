/*
 * Checks the clips of the tours in two ways: the data of each scene for completeness, size and
 * length, and the player by pressing its buttons and comparing the drawn SVG before and after.
 */
import { useCallback } from 'react';
import { expect, test } from 'vitest';
import { show } from '../../kit/testScreen';
import { ClipPlayer } from './ClipPlayer';
import { type ClipName, makeClip } from './clips';
import { scenes } from './clips/scenes';

test('every clip is drawn in full, and rests at its end', () => {
  for (const name of Object.keys(scenes) as ClipName[]) {
    const clip = makeClip(name);
    // What can't be worked out would be written as null, and the player draws nothing.
    expect(JSON.stringify(clip), name).not.toContain('null');
    // The overlay screen sizes its frame for exactly this shape.
    expect([clip.w, clip.h], name).toEqual([846, 1458]);
    // Frames divided by frames per second give seconds, so more than one second must remain after
    // the last moment.
    expect(scenes[name].moments.at(-1)! + 1, name).toBeLessThan(clip.op / clip.fr);
  }
});

function ShortClip({ seconds }: { seconds: number }) {
  // Only the end frame is replaced: 300 seconds become 9000 frames. The callback keeps its
  // identity between renders while the seconds stay the same.
  const load = useCallback(async () => ({ ...makeClip('todo'), op: 30 * seconds }), [seconds]);
  return <ClipPlayer load={load} />;
}
test('a clip stops at a touch, goes on from there, and can be seen again', async () => {
  // So long that the clip can't reach its end during the test. The different key further down
  // mounts a new player instead of updating this one.
  const screen = await show(<ShortClip key="long" seconds={300} />);
  const finger = () => screen.container.querySelector('svg')?.innerHTML;
  await expect.poll(finger).toBeTruthy();
  await screen.getByRole('button', { name: 'Pause' }).click();
  const play = screen.getByRole('button', { name: 'Play' });
  await expect.element(play).toBeVisible();
  const stopped = finger();
  // Time enough for a running clip to change its drawing, so an equal drawing shows that it really
  // stands still.
  await new Promise((done) => setTimeout(done, 200));
  expect(finger()).toBe(stopped);
  await play.click();
  await expect.poll(finger).not.toBe(stopped);
  // At its end it offers to begin again.
  await screen.redraw(<ShortClip key="short" seconds={2} />);
  await expect.element(play).toBeVisible();
  const last = finger();
  await play.click();
  await expect.poll(finger).not.toBe(last);
});
