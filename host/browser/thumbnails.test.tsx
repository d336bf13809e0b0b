/*
 * Draws photos in canvases, passes them through smallPicture and reads the pixels of the result
 * back. Each corner has its own colour, so one string of size and four colours shows scaling,
 * turning, mirroring and cropping at once. The other tests cover files that have to come back
 * untouched: small ones, ones that can't be drawn, and ones whose size forbids decoding them at
 * all.
 */
import { expect, test, vi } from 'vitest';
import { imageSize } from '../../core/imageSize';
import { hugePicture, turnedPhoto } from '../fake/photo';
import { smallPicture } from './thumbnails';

/** A field of its own colour in each corner, first those above. */
async function photo(width: number, height: number): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height);
  const pen = canvas.getContext('2d')!;
  for (const [i, colour] of ['red', 'lime', 'blue', 'white'].entries()) {
    pen.fillStyle = colour;
    // The first two go above and the last two below, while odd ones go to the right: blue, with i
    // = 2, starts at x = 0 and y = height / 2.
    pen.fillRect((i % 2) * (width / 2), i < 2 ? 0 : height / 2, width / 2, height / 2);
  }
  return canvas.convertToBlob({ type: 'image/jpeg' });
}
const bytesOf = async (file: Blob) => new Uint8Array(await file.arrayBuffer());

/** The size, and the colours in the corners. */
async function look(file: Uint8Array): Promise<string> {
  const picture = await createImageBitmap(new Blob([file as Uint8Array<ArrayBuffer>]));
  const { width, height } = picture;
  const pen = new OffscreenCanvas(width, height).getContext('2d')!;
  pen.drawImage(picture, 0, 0);
  // Five pixels in from the edges, row by row: top left, top right, bottom left, bottom right.
  const corners = [5, height - 5].flatMap((y) =>
    [5, width - 5].map((x) => {
      const [red = 0, green = 0, blue = 0] = pen.getImageData(x, y, 1, 1).data;
      // White has to come first, since it would pass as red too. The limit of 200 leaves room for
      // what JPEG and WebP change in a colour. A pixel that matches nothing adds "false" to the
      // text, so the comparison fails.
      return red > 200 && blue > 200
        ? 'white'
        : red > 200
          ? 'red'
          : green > 200
            ? 'green'
            : blue > 200 && 'blue';
    }),
  );
  return `${width}x${height} ${corners.join(' ')}`;
}

// A lying photo is scaled by 560 / 2000 = 0.28 to 560x420 and keeps its full height. A standing
// one, 1500x2000, becomes 560x747 and is cut to 560 * 1.05 = 588.
test.each([
  [1, '560x420 red green blue white'],
  [2, '560x420 green red white blue'],
  [3, '560x420 white blue green red'],
  [4, '560x420 blue white red green'],
  // Lists only show the middle of a tall picture.
  [5, '560x588 red blue green white'],
  [6, '560x588 blue red white green'],
  [7, '560x588 white green blue red'],
  [8, '560x588 green white red blue'],
])(
  'a photo that a service sends as a thumbnail becomes small, and stands upright: way %i',
  async (way, seen) => {
    const file = await bytesOf(await turnedPhoto(await photo(2000, 1500), way));
    // Ways 5 to 8 lay the picture on its side, so imageSize has to swap width and height.
    expect(imageSize(file)).toEqual(way < 5 ? { width: 2000, height: 1500 } : { width: 1500, height: 2000 });
    expect(await look(await smallPicture(file))).toBe(seen);
  },
);

test('what is small, or can’t be drawn, stays as it is', async () => {
  const large = await bytesOf(await photo(2000, 1500));
  const files = [
    await bytesOf(await photo(300, 200)),
    new TextEncoder().encode('<svg xmlns="http://www.w3.org/2000/svg"/>'),
    // Its first bytes alone are those of a photo.
    large.fill(0, 200),
  ];
  // The very same array has to come back, not an equal copy.
  for (const file of files) expect(await smallPicture(file)).toBe(file);
});

test.each([
  ['its few bytes claim that', atob(hugePicture.split(',')[1]!)],
  // What is larger stands behind a comment.
  ['its first frame is', 'GIF89aX\x02X\x02\0\0\0!\xfe\x01A\0,\0\0\0\0\x20N\x20N\0\x02\0\0'],
  // Browsers pass over the beginning of these two, which seems to tell a smaller size.
  ['a PNG hides that', '\x89PNG\r\n\x1a\n\0\0\0\x08aaAa\0\0\x02X\0\0\x02X\0\0\0\0\0\0'],
  [
    'a JPEG hides that',
    `\xff\xd8\xff\xff\xfe\x01${'\0'.repeat(65_023)}\xff\xc0\0\x0b\x08\x02X\x02X\x01\x01\x11\0`,
  ],
])('a picture that may be larger than a phone’s memory isn’t decoded: %s', async (_, letters) => {
  const decode = vi.spyOn(globalThis, 'createImageBitmap').mockResolvedValue(null as never);
  const file = Uint8Array.from(letters, (letter) => letter.charCodeAt(0));
  expect(await smallPicture(file)).toBe(file);
  // This is the check that counts: with the mocked null, smallPicture would return the file even
  // if it had tried to decode it.
  expect(decode).not.toHaveBeenCalled();
  decode.mockRestore();
});
