import { expect, test } from 'vitest';
import { smallPicture } from './thumbnails';

async function photo(width: number, height: number): Promise<Uint8Array> {
  const canvas = new OffscreenCanvas(width, height);
  const pen = canvas.getContext('2d')!;
  pen.fillStyle = 'red';
  pen.fillRect(0, 0, width, height);
  return new Uint8Array(await (await canvas.convertToBlob({ type: 'image/jpeg' })).arrayBuffer());
}

test('the photo that a service sends as a thumbnail becomes small', async () => {
  const small = await smallPicture(await photo(4000, 3000));
  const { width, height } = await createImageBitmap(new Blob([small as Uint8Array<ArrayBuffer>]));
  expect([width, height]).toEqual([480, 360]);
});

test('what is small, or can’t be drawn, stays as it is', async () => {
  const files = [
    await photo(300, 200),
    new TextEncoder().encode('<svg xmlns="http://www.w3.org/2000/svg"/>'),
  ];
  for (const file of files) expect(await smallPicture(file)).toBe(file);
});
