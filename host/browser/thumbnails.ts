import { imageSize, isTooLarge } from '../../core/imageSize';
import { newestFirst } from '../../core/promises';

/** The largest size in which lists show a picture, in pixels of the sharpest screens. */
const PLACE = { width: 560, height: 360 };
/** Lists show only the middle of a tall picture, at most this much of its width. */
const TALLEST = 1.05;
const QUALITY = 0.85;

/** One at a time, since a decoded photo takes fifty megabytes. */
const inTurn = newestFirst();

/**
 * The service may send a whole photo as the thumbnail of a note. Lists would then decode a dozen megapixels for each row,
 * which makes scrolling stop and start.
 */
export async function smallPicture(file: Uint8Array): Promise<Uint8Array> {
  const size = imageSize(file);
  // Lists don't show one that is too large.
  if (!size || isTooLarge(size)) return file;
  const scale = Math.max(PLACE.width / size.width, PLACE.height / size.height);
  return scale < 1 ? inTurn(() => shrink(file, Math.round(size.width * scale))) : file;
}

async function shrink(file: Uint8Array, resizeWidth: number): Promise<Uint8Array> {
  const picture = await createImageBitmap(new Blob([file as Uint8Array<ArrayBuffer>]), {
    imageOrientation: 'from-image',
    resizeWidth,
    resizeQuality: 'medium',
  }).catch(() => null);
  // It is damaged. Browsers may still show a part of it.
  if (!picture) return file;
  const { width, height } = picture;
  const canvas = new OffscreenCanvas(width, Math.min(height, Math.round(width * TALLEST)));
  // Drawing turns the picture the right way up, while a canvas made from the bitmap may not.
  canvas.getContext('2d')!.drawImage(picture, 0, (canvas.height - height) / 2);
  picture.close();
  const written = await canvas.convertToBlob({ type: 'image/webp', quality: QUALITY });
  return new Uint8Array(await written.arrayBuffer());
}
