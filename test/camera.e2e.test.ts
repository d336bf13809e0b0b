/*
 * Works the app's camera against Chromium's fake video device and follows the pictures into the
 * notes that the service holds. One test wraps getUserMedia to keep hold of the tracks it hands
 * out, which tells whether the camera was let go. The other kills the browser between two pictures
 * and expects the first beside the second.
 */
import { expect, test } from 'vitest';
import type { NoteRecord } from '../noteservice/library';
import { chromium } from '../tools/chromium';
import { signedIn } from './app';

// Pushed on import, before a test launches the browser. The second flag answers the permission
// prompt, which would otherwise wait for a person.
chromium.args.push('--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream');

declare const quilldexRoutes: { routes: { NoteEditor(params: unknown): void } };
declare const tracks: MediaStreamTrack[];

test('a note that begins with the camera has every picture, and the camera is off afterwards', async () => {
  const { app, device, userID } = await signedIn();
  const { page } = device;
  await page.evaluate(() => {
    const { mediaDevices } = navigator;
    // Bound, because getUserMedia throws when it is called without its mediaDevices.
    const open = mediaDevices.getUserMedia.bind(mediaDevices);
    const tracks: MediaStreamTrack[] = [];
    Object.assign(globalThis, { tracks });
    // Has to be in place before the editor opens, or its track would be missing from the list.
    mediaDevices.getUserMedia = async (wanted) => {
      const stream = await open(wanted);
      tracks.push(...stream.getTracks());
      return stream;
    };
    const initialAttachment = { attachmentType: 'NewCameraAttachment' };
    quilldexRoutes.routes.NoteEditor({ newNoteParams: { initialAttachment } });
  });
  const thumbnails = page.getByRole('button', { name: /gallery view/ });
  for (const count of [1, 2]) {
    await page.getByRole('button', { name: 'Capture image' }).click();
    await expect.poll(() => thumbnails.count()).toBe(count);
  }
  // One track for two pictures: a camera reopened for each would leave a second entry.
  expect(await page.evaluate(() => tracks.map(({ readyState }) => readyState))).toEqual(['live']);
  await page.getByText('Save', { exact: true }).click();
  const notes = () => [...app.service.library(userID).table<NoteRecord>('note').values()];
  // Until the note has arrived this is undefined, and without a match null; both fail the length
  // check, so the poll goes on.
  await expect.poll(() => notes()[0]?.content.match(/<qd-media [^>]*type="image\/jpeg"/g)).toHaveLength(2);
  expect(await page.evaluate(() => tracks.map(({ readyState }) => readyState))).toEqual(['ended']);
});

test('pictures that weren’t saved when the browser was killed are still in the camera, and come into a note', async () => {
  const { app, device, userID } = await signedIn();
  const press = (name: string) => device.page.getByRole('button', { name }).click();
  const thumbnails = () => device.page.getByRole('button', { name: /gallery view/ }).count();
  const open = async () => {
    await press('New note options');
    await device.page.getByText('Take a photo').click();
  };
  await open();
  await press('Capture image');
  await expect.poll(thumbnails).toBe(1);
  await device.kill();
  await device.open();
  await open();
  await expect.poll(thumbnails).toBe(1);
  await press('Capture image');
  await expect.poll(thumbnails).toBe(2);
  await device.page.getByText('Save', { exact: true }).click();
  const notes = () => [...app.service.library(userID).table<NoteRecord>('note').values()];
  await expect.poll(() => notes()[0]?.content.match(/<qd-media /g)).toHaveLength(2);
  // Whoever signs out now has nothing that only this device has.
  await expect.poll(() => device.ask('{ UnfinishedAdditions(maker: "camera") { id } }')).toEqual([]);
});
