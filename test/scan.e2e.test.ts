/*
 * Feeds the browser a drawn picture as its camera and follows the scan into the library of the
 * service. The film is written and the browser's arguments are extended while the module loads,
 * which has to happen before signedIn starts a browser. The first test measures the saved picture
 * at points that follow from the geometry in letterOnDesk, so the numbers of both belong together.
 * The second loads a picture from disk instead and checks the note that is made of it.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import type { NoteRecord, ResourceRecord } from '../noteservice/library';
import { chromium } from '../tools/chromium';
import { signedIn } from './app';

/** What the camera sees: a letter that lies askew on a dark desk, with a black square near its top left corner. */
function letterOnDesk(width: number, height: number): Buffer {
  const light = Buffer.alloc(width * height);
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++) {
      // Measured from the middle, so that the letter turns about the centre of the picture.
      const [across, down] = [x - width / 2, y - height / 2];
      // Turns by about 11.5 degrees. 0.98² + 0.2² is 1.0004, so lengths stay practically the same.
      const [u, v] = [0.98 * across + 0.2 * down, 0.98 * down - 0.2 * across];
      // Half the width and half the height. At 720 pixels that is 216 and about 305, so the sheet
      // is 432 by 611, in the proportion of A4, and fits into 720 x 960 even when turned.
      const isPaper = Math.abs(u) < 0.3 * width && Math.abs(v) < 0.3 * width * Math.SQRT2;
      const isSquare = u > -0.25 * width && u < -0.15 * width && v > -0.36 * width && v < -0.26 * width;
      // Adds 0 to 7, so that no surface is quite even. Paper reaches 232 at most, which still fits
      // into a byte.
      const grain = (x * 7 + y * 13) % 8;
      light[y * width + x] = isSquare ? 20 : isPaper ? 225 + grain : 70 + grain;
    }
  // Two colour planes with a quarter of the pixels each, hence half in all; 128 is neutral, so the
  // picture is grey. Width and height have to be even.
  const colours = Buffer.alloc((width * height) / 2, 128);
  return Buffer.concat([
    Buffer.from(`YUV4MPEG2 W${width} H${height} F10:1 Ip C420jpeg\nFRAME\n`),
    light,
    colours,
  ]);
}
const folder = mkdtempSync(join(tmpdir(), 'scan-'));
afterAll(() => rmSync(folder, { recursive: true }));
const film = join(folder, 'letter.y4m');
writeFileSync(film, letterOnDesk(720, 960));
// The second argument answers the question for the camera, which nobody here could click away.
chromium.args.push(
  '--use-fake-device-for-media-stream',
  '--use-fake-ui-for-media-stream',
  `--use-file-for-fake-video-capture=${film}`,
);

test('a letter that lies still comes into a note by itself, straight and without the desk', async () => {
  const { app, device, userID } = await signedIn();
  const { page } = device;
  const press = (name: string | RegExp) => page.getByRole('button', { name }).click();
  await press('New note options');
  await page.getByText('Scan a document').click();
  // Nobody presses a shutter: the first page has to appear by itself.
  await expect.poll(() => page.getByRole('button', { name: /gallery view/ }).count()).toBe(1);
  await press('Edit pages');
  await press(/^Saving as/);
  await page.getByText('Document (Black and white)').click();
  await page.getByText('Save', { exact: true }).click();

  const library = app.service.library(userID);
  const resources = () => [...library.table<ResourceRecord>('resource').values()];
  // Waits for exactly one resource that is active; its file is read only then.
  await expect.poll(() => resources().map(({ active }) => active)).toEqual([true]);
  // Goes into the page as text, since raw bytes don't pass through evaluate as they are.
  const picture = Buffer.from(app.service.files.read(resources()[0]!.hash)).toString('base64');
  const seen = await page.evaluate(async (data) => {
    const bytes = Uint8Array.from(atob(data), (letter) => letter.charCodeAt(0));
    const bitmap = await createImageBitmap(new Blob([bytes]));
    const pen = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d')!;
    pen.drawImage(bitmap, 0, 0);
    // Takes fractions of the size, which must stay below 1, as a point outside the picture reads
    // as 0. Red alone will do for a grey picture.
    const light = (x: number, y: number) =>
      pen.getImageData(Math.round(x * bitmap.width), Math.round(y * bitmap.height), 1, 1).data[0]!;
    const corners = [0.01, 0.99].flatMap((x) => [0.01, 0.99].map((y) => light(x, y)));
    return {
      ratio: bitmap.height / bitmap.width,
      darkestCorner: Math.min(...corners),
      square: light(0.17, 0.135),
    };
  }, picture);
  expect(seen.ratio).toBeCloseTo(Math.SQRT2, 1);
  // Desk left in a corner would be at about 70 to 77.
  expect(seen.darkestCorner).toBeGreaterThan(200);
  // The middle of the square is at u = -144 and v = -223, which is (216 - 144) / 432 = 0.17 across
  // the sheet and (305 - 223) / 611 = 0.135 down. A page turned the wrong way would have white
  // paper there.
  expect(seen.square).toBeLessThan(80);
  await device.back();
  // Only scans are called so: photos come from the same camera.
  await device.row('Scan').waitFor();
});

test('a business card among the photos becomes a contact note, with what the service has read', async () => {
  const { app, device, userID } = await signedIn();
  const { page } = device;
  const press = (name: string | RegExp) => page.getByRole('button', { name }).click();
  await press('New note options');
  await page.getByText('Take a photo').click();
  const chooser = page.waitForEvent('filechooser');
  await press('Load image from device');
  await (await chooser).setFiles('noteservice/features/cards/sam-whitlow.png');
  await press('Edit pages');
  await press(/^Saving as/);
  await page.getByText('Business Card').click();
  await expect.poll(() => page.getByLabel('Name', { exact: true }).inputValue()).toBe('Sam Whitlow');
  await page.getByText('Save', { exact: true }).last().click();
  await press('Done');
  const notes = () => [...app.service.library(userID).table<NoteRecord>('note').values()];
  await expect.poll(() => notes().map(({ title }) => title)).toEqual(['Business Card']);
  // The order counts: name, company, address, then the picture. The `s` flag lets the dots run
  // across line breaks.
  expect(notes()[0]!.content).toMatch(/Sam Whitlow.*Harbour Pool.*mailto:sam@quilldex.example.*<qd-media/s);
  await page.getByRole('button', { name: 'New note options' }).waitFor();
});
