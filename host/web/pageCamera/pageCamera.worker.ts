/*
 * Turns each call into one answer with the same id: blobs are decoded to upright bitmaps first,
 * and a failure is sent back as text, so that the caller isn't left waiting.
 */
import type { FinderAnswer, FinderCall } from './finder';
import { convert, look, read } from './reading';

const works = { look, read, convert };

self.onmessage = async ({ data: { id, name, picture, mode } }: MessageEvent<FinderCall>) => {
  let answer: FinderAnswer;
  try {
    const bitmap =
      picture instanceof Blob
        ? await createImageBitmap(picture, { imageOrientation: 'from-image' })
        : picture;
    answer = { id, result: await works[name](bitmap, mode) };
    bitmap.close();
  } catch (error) {
    answer = { id, error: String(error) };
  }
  self.postMessage(answer);
};
