/** Of the shorter side: as many points as a card on Home needs on the sharpest screens. */
const SIZE = 360;
const QUALITY = 0.85;

/**
 * A service may send a whole photo as the thumbnail of its note. Lists would decode a dozen megapixels for each row, and
 * stand still while the browser clears them away.
 */
export async function smallPicture(file: Uint8Array): Promise<Uint8Array> {
  // What is no picture, or none for a worker, stays as it is.
  const picture = await createImageBitmap(new Blob([file as Uint8Array<ArrayBuffer>]), {
    imageOrientation: 'from-image',
  }).catch(() => null);
  if (!picture) return file;
  const { width, height } = picture;
  const scale = SIZE / Math.min(width, height);
  if (scale >= 1) {
    picture.close();
    return file;
  }
  const small = await createImageBitmap(picture, {
    resizeWidth: Math.round(width * scale),
    resizeHeight: Math.round(height * scale),
    resizeQuality: 'medium',
  });
  picture.close();
  const canvas = new OffscreenCanvas(small.width, small.height);
  canvas.getContext('bitmaprenderer')!.transferFromImageBitmap(small);
  const written = await canvas.convertToBlob({ type: 'image/webp', quality: QUALITY });
  return new Uint8Array(await written.arrayBuffer());
}
