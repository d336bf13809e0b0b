import { uuid } from '../../core/ids';
import { isTooLarge } from '../../core/imageSize';
import { isImage } from '../../qdml';
import type { Files, ImageChange, ImageEditor, ImagePicker, PickedImage } from '../types';
import { keepPicked, openFile } from './localFiles';
import { chooseFiles } from './pickDocuments';

/** For pictures that are written again. The difference can't be seen, and files stay small. */
const QUALITY = 0.9;

export const upright = (file: Blob): Promise<ImageBitmap> =>
  createImageBitmap(file, { imageOrientation: 'from-image' });

/**
 * Some browsers draw nothing on a canvas of more than 4096 x 4096 pixels, and don't say so, or end the page. Rounding may
 * add a few pixels to this.
 */
export const MOST_PIXELS = 4000 * 4000;

/** A canvas of this size, or the largest that this browser draws on and notes show. */
function canvasFor(width: number, height: number): OffscreenCanvas {
  const canvas = new OffscreenCanvas(Math.max(1, Math.round(width)), Math.max(1, Math.round(height)));
  if (isTooLarge(canvas)) return canvasFor(width * 0.9, height * 0.9);
  const scale = Math.sqrt(MOST_PIXELS / (canvas.width * canvas.height));
  if (scale >= 1) return canvas;
  const pen = canvas.getContext('2d')!;
  pen.fillRect(0, 0, 1, 1);
  const isDrawn = pen.getImageData(0, 0, 1, 1).data[3] === 255;
  pen.clearRect(0, 0, 1, 1);
  return isDrawn ? canvas : canvasFor(width * scale, height * scale);
}

/** Draws the changed picture. */
function draw(picture: ImageBitmap, change: ImageChange): OffscreenCanvas {
  const { crop, rotation = 0, maxWidth = Infinity, maxHeight = Infinity, isBlackAndWhite } = change;
  const from = crop ?? { x: 0, y: 0, width: picture.width, height: picture.height };
  const isTurned = rotation % 180 !== 0;
  const [width, height] = isTurned ? [from.height, from.width] : [from.width, from.height];
  const scale = Math.min(1, maxWidth / width, maxHeight / height);
  const canvas = canvasFor(width * scale, height * scale);
  const pen = canvas.getContext('2d')!;
  pen.translate(canvas.width / 2, canvas.height / 2);
  pen.rotate((rotation * Math.PI) / 180);
  const [w, h] = isTurned ? [canvas.height, canvas.width] : [canvas.width, canvas.height];
  pen.drawImage(picture, from.x, from.y, from.width, from.height, -w / 2, -h / 2, w, h);
  if (isBlackAndWhite) blackAndWhite(pen, canvas);
  return canvas;
}

/** Paper becomes white and writing black, as on a copy. */
function blackAndWhite(pen: OffscreenCanvasRenderingContext2D, { width, height }: OffscreenCanvas): void {
  const image = pen.getImageData(0, 0, width, height);
  const { data } = image;
  for (let at = 0; at < data.length; at += 4) {
    const grey = 0.3 * data[at]! + 0.59 * data[at + 1]! + 0.11 * data[at + 2]!;
    // The array limits values to 0 and 255 by itself.
    data[at] = data[at + 1] = data[at + 2] = (grey - 128) * CONTRAST + 128;
  }
  pen.putImageData(image, 0, 0);
}
const CONTRAST = 1.6;

/**
 * Frees the canvas's memory at once, about fifty megabytes for a photo. Otherwise it would still be taken when the next
 * photo comes.
 */
async function encode(canvas: OffscreenCanvas, options: ImageEncodeOptions): Promise<Blob> {
  const file = await canvas.convertToBlob(options);
  canvas.width = canvas.height = 0;
  return file;
}

/** Writes a picture into a new file, and returns the path. */
export async function keepPicture(files: Files, picture: Blob): Promise<string> {
  const path = `${files.cacheDir}/pictures/${uuid()}`;
  await files.write(path, new Uint8Array(await picture.arrayBuffer()));
  return path;
}

export const imageEditor = (files: Files): ImageEditor => ({
  async change(path, change) {
    const picture = await upright(await openFile(files, path));
    const canvas = draw(picture, change);
    picture.close();
    const { mime: type = 'image/jpeg', quality = QUALITY } = change;
    const { width, height } = canvas;
    return { path: await keepPicture(files, await encode(canvas, { type, quality })), width, height };
  },
  async writeDrawing(address, { width, height }) {
    const drawing = new Image(width, height);
    drawing.src = address;
    await drawing.decode();
    const canvas = new OffscreenCanvas(width, height);
    canvas.getContext('2d')!.drawImage(drawing, 0, 0, width, height);
    return keepPicture(files, await encode(canvas, { type: 'image/jpeg', quality: QUALITY }));
  },
});

async function takePicture(files: Files, file: File): Promise<PickedImage> {
  const { name: filename, type: mime } = file;
  const picture = isImage(mime) ? await upright(file).catch(() => null) : null;
  // Videos, and pictures that this browser can't read, are kept as they are. They may be too large to copy.
  if (!picture) return { path: keepPicked(file), mime, filename, width: 0, height: 0 };
  // Cameras store how to turn the picture in the file, and not every program follows that.
  const canvas = mime === 'image/jpeg' ? draw(picture, {}) : null;
  const { width, height } = canvas ?? picture;
  picture.close();
  const written = canvas && (await encode(canvas, { type: mime, quality: QUALITY }));
  return { path: await keepPicture(files, written ?? file), mime, filename, width, height };
}

export const imagePicker = (files: Files): ImagePicker => ({
  async openPicker({ maxFiles = 1, mediaType, onChosen }) {
    const accept = mediaType === 'photo' ? 'image/*' : 'image/*,video/*';
    const chosen = await chooseFiles({ accept, multiple: maxFiles > 1 });
    if (chosen.length === 0) return null;
    onChosen?.();
    const pictures: PickedImage[] = [];
    // One after another, since a hundred decoded photos would fill the memory.
    for (const file of chosen.slice(0, maxFiles)) pictures.push(await takePicture(files, file));
    return pictures;
  },
  // Web pages only see what the user chooses for them.
  newestPhoto: async () => null,
});
