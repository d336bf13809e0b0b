/*
 * Puts a small two-coloured picture through the image editor, the image picker and the camera
 * view, then decodes what was stored and compares its size and corner colours. The tests share one
 * file store. Where a test needs a file choice, a canvas limit, a huge photo or a camera, it
 * replaces the browser's function and puts it back at the end.
 */
import { createRoot } from 'react-dom/client';
import { expect, onTestFinished, test, vi } from 'vitest';
import { isTooLarge } from '../../core/imageSize';
import { privateFiles } from '../browser/files';
import { turnedPhoto } from '../fake/photo';
import type { CameraHandle } from '../types';
import { imageEditor, imagePicker } from './images';
import { cameraView } from './pageCamera/CameraView';

const files = privateFiles();
/** Left red, right blue. */
function drawing(): HTMLCanvasElement {
  // Unequal sides show a quarter turn in the size, and the two colours tell its direction, which
  // the size can't.
  const canvas = Object.assign(document.createElement('canvas'), { width: 80, height: 40 });
  const pen = canvas.getContext('2d')!;
  for (const [colour, x] of [
    ['red', 0],
    ['blue', 40],
  ] as const) {
    pen.fillStyle = colour;
    pen.fillRect(x, 0, 40, 40);
  }
  return canvas;
}
const encode = (canvas: HTMLCanvasElement, type: string) =>
  new Promise<Blob>((done) => canvas.toBlob((blob) => done(blob!), type));
/** The size, and the colours near the first and the last corner as the file has them, whatever a note in it says. */
async function look(path: string): Promise<string> {
  const picture = await createImageBitmap(await files.getFile(path));
  const { width, height } = picture;
  const pen = new OffscreenCanvas(width, height).getContext('2d')!;
  pen.drawImage(picture, 0, 0);
  const colour = (x: number, y: number) => {
    const [red = 0, , blue = 0] = pen.getImageData(x, y, 1, 1).data;
    // White is asked for first, since red alone would match it too. The limit of 200 leaves room
    // for what JPEG changes.
    return red > 200 && blue > 200 ? 'white' : red > 200 ? 'red' : blue > 200 ? 'blue' : 'dark';
  };
  return `${width}x${height} ${colour(4, 4)} ${colour(width - 5, height - 5)}`;
}

// The crop from x = 50 lies in the blue half, and the turn makes its 30 x 20 into 20 x 30. In
// black and white, red is 0.3 * 255 = 76.5 and ends near 46, while blue is 28 and falls below 0,
// so both are dark.
test.each([
  [{ rotation: 90 }, '40x80 red blue'],
  [{ rotation: 270 }, '40x80 blue red'],
  [{ rotation: 180, maxWidth: 40 }, '40x20 blue red'],
  [{ crop: { x: 50, y: 0, width: 30, height: 20 }, rotation: 90 }, '20x30 blue blue'],
  [{ isBlackAndWhite: true }, '80x40 dark dark'],
] as const)('a picture is changed: %o', async (change, expected) => {
  await files.write(
    'cache/drawing',
    new Uint8Array(await (await encode(drawing(), 'image/png')).arrayBuffer()),
  );
  const changed = await imageEditor(files).change('cache/drawing', { ...change, mime: 'image/png' });
  expect(await look(changed.path)).toBe(expected);
  expect(expected.startsWith(`${changed.width}x${changed.height} `)).toBe(true);
});

function willChoose(...chosenFiles: File[]): void {
  const chosen = new DataTransfer();
  for (const file of chosenFiles) chosen.items.add(file);
  const opened = vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (
    this: HTMLInputElement,
  ) {
    // Files that a script sets cause no event, so one is sent by hand. It comes during the click,
    // so the listener has to be there before.
    this.files = chosen.files;
    this.dispatchEvent(new Event('change'));
  });
  onTestFinished(() => opened.mockRestore());
}

test('chosen photos stand upright in the file itself, and no more come than were asked for', async () => {
  willChoose(
    // The camera was held upright.
    await turnedPhoto(await encode(drawing(), 'image/jpeg'), 6),
    new File(['film'], 'b.mp4', { type: 'video/mp4' }),
    new File([''], 'c.mp4', { type: 'video/mp4' }),
  );
  const picked = await imagePicker(files).openPicker({ mediaType: 'any', maxFiles: 2 });
  // The third file is beyond `maxFiles`. Videos aren't decoded, so their size stays 0.
  expect(picked).toMatchObject([
    { filename: 'a.jpg', mime: 'image/jpeg', width: 40, height: 80 },
    { filename: 'b.mp4', mime: 'video/mp4', width: 0, height: 0 },
  ]);
  const bytes = await files.readText(picked![0]!.path);
  // The pixels themselves are turned now. If the note had stayed, a program that follows it would
  // turn them a second time.
  expect(bytes).not.toContain('Exif');
  expect(await look(picked![0]!.path)).toBe('40x80 red blue');
});

test('a photo gets smaller only where the browser draws nothing on so large a canvas', async () => {
  const photo = Object.assign(document.createElement('canvas'), { width: 4200, height: 4000 });
  photo.getContext('2d')!.drawImage(drawing(), 0, 0, photo.width, photo.height);
  const file = new File([await encode(photo, 'image/jpeg')], 'a.jpg', { type: 'image/jpeg' });
  await files.write('cache/photo', new Uint8Array(await file.arrayBuffer()));
  expect(await imageEditor(files).change('cache/photo', {})).toMatchObject({ width: 4200, height: 4000 });

  // Taken before the spy is set, or the replacement would call itself without end.
  const { getContext } = OffscreenCanvas.prototype;
  const limited = vi.spyOn(OffscreenCanvas.prototype, 'getContext').mockImplementation(function (
    this: OffscreenCanvas,
  ) {
    const pen = getContext.call(this, '2d') as OffscreenCanvasRenderingContext2D;
    // Nothing is drawn outside an empty path.
    if (this.width * this.height > 4096 * 4096) pen.clip(new Path2D());
    return pen;
  });
  onTestFinished(() => limited.mockRestore());
  willChoose(file);
  const [picked] = (await imagePicker(files).openPicker({ mediaType: 'photo' }))!;
  // 4200 x 4000 is 16.8 million pixels, just over the limit of 16,777,216, so the trial pixel
  // stays empty. Both sides are then multiplied by the root of 16 / 16.8, about 0.976, which gives
  // 4099 x 3904. That is within the limit, so the second trial succeeds.
  expect(picked).toMatchObject({ width: 4099, height: 3904 });
  expect(await look(picked!.path)).toBe('4099x3904 red blue');
});

test('a photo of 200 megapixels keeps as many as notes show', async () => {
  const size = { width: { value: 16_320 }, height: { value: 12_240 } };
  // Own properties hide the bitmap's real size of 80 x 40, so no huge picture has to be decoded.
  const photo = Object.defineProperties(await createImageBitmap(drawing()), size);
  const decoded = vi.spyOn(globalThis, 'createImageBitmap').mockResolvedValue(photo);
  onTestFinished(() => decoded.mockRestore());
  willChoose(new File([''], 'a.jpg', { type: 'image/jpeg' }));
  const [picked] = (await imagePicker(files).openPicker({ mediaType: 'photo' }))!;
  expect(isTooLarge(picked!)).toBe(false);
  // Each step takes a tenth off both sides. Three steps leave a width of 11,897, and a fourth
  // would leave 10,708, smaller than needed.
  expect(picked!.width).toBeGreaterThan(11_000);
});

test('the camera gives what it sees, and is off when its view has gone', async () => {
  const stream = drawing().captureStream(10);
  const asked = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(stream);
  const place = document.body.appendChild(document.createElement('div'));
  const root = createRoot(place);
  onTestFinished(() => {
    asked.mockRestore();
    place.remove();
  });
  const Camera = cameraView(files);
  let camera: CameraHandle | null = null;
  const onCamera = (next: CameraHandle | null) => {
    camera = next;
  };
  const errors: Error[] = [];
  const nothing = () => {};
  root.render(
    <Camera
      visit={{}}
      facing="back"
      mode="photo"
      onCamera={onCamera}
      onState={nothing}
      onOutline={nothing}
      onStill={nothing}
      onError={(error) => errors.push(error)}
    />,
  );
  await expect.poll(() => camera, { timeout: 5000 }).not.toBeNull();
  const picture = await camera!.takePicture();
  expect(await look(picture.originalImageURI)).toBe('80x40 red blue');
  root.unmount();
  // A track that has ended no longer holds the camera, so unmounting must stop it and not just
  // drop the handle.
  await expect.poll(() => stream.getTracks()[0]!.readyState).toBe('ended');
  expect([camera, errors]).toEqual([null, []]);
});
