/** What the page finder does with a picture. Runs in its worker. */
import type { PageCameraMode } from '../../types';
import { blackOnWhite } from './blackOnWhite';
import { findPage, SEARCH_SIZE } from './findPage';
import { areaOf, mapQuad, type Pixels, type Quad, scaled } from './geometry';
import { kindOfPage } from './kindOfPage';
import { refinePage } from './refinePage';
import { flatSize, straighten, withoutEdges } from './straighten';

/** Enough to read the small print of a large sheet. */
const LONGEST_PAGE = 2600;
/** The sides are placed exactly in a picture that is this many times larger than the one in which they were found. */
const REFINED = 4;
const QUALITY = 0.9;

type Canvas = OffscreenCanvas;
function drawn(picture: ImageBitmap | Canvas, longest: number): Canvas {
  const scale = Math.min(1, longest / Math.max(picture.width, picture.height));
  const canvas = new OffscreenCanvas(
    Math.max(1, Math.round(picture.width * scale)),
    Math.max(1, Math.round(picture.height * scale)),
  );
  const pen = canvas.getContext('2d', { willReadFrequently: true })!;
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return canvas;
}
const pixelsOf = (canvas: Canvas): Pixels =>
  canvas.getContext('2d', { willReadFrequently: true })!.getImageData(0, 0, canvas.width, canvas.height);

/** Where the page lies, as shares of the picture's width and height. */
export function look(picture: ImageBitmap): Quad | null {
  const small = pixelsOf(drawn(picture, SEARCH_SIZE));
  const page = findPage(small);
  return page && scaled(page, 1 / small.width, 1 / small.height);
}

interface PagePicture {
  file: Blob;
  width: number;
  height: number;
}
export interface FoundPage extends PagePicture {
  /** In points of the picture; null when the picture is shown whole. */
  corners: Quad | null;
  kind: string;
}

function cutOut(picture: ImageBitmap): { page: Pixels; corners: Quad } | null {
  const medium = drawn(picture, SEARCH_SIZE * REFINED);
  const small = pixelsOf(drawn(medium, SEARCH_SIZE));
  const found = findPage(small);
  if (!found) return null;
  const scale = medium.width / small.width;
  const placed = refinePage(pixelsOf(medium), scaled(found, scale, medium.height / small.height), 3 * scale);
  const corners = withoutEdges(scaled(placed, picture.width / medium.width, picture.height / medium.height));
  const size = flatSize(corners, picture);
  const shrink = Math.min(1, LONGEST_PAGE / Math.max(size.width, size.height));
  const width = Math.max(1, Math.round(size.width * shrink));
  const height = Math.max(1, Math.round(size.height * shrink));
  const { part, left, top } = around(picture, corners);
  const inPart = mapQuad(corners, ({ x, y }) => ({ x: x - left, y: y - top }));
  return { page: straighten(part, inPart, { width, height }), corners };
}
/** Crops the picture to the page. The rest would only take time. */
function around(picture: ImageBitmap, corners: Quad) {
  const end = (values: number[], most: number) => Math.min(most, Math.ceil(Math.max(...values)) + 1);
  const start = (values: number[]) => Math.max(0, Math.floor(Math.min(...values)) - 1);
  const [xs, ys] = [corners.map(({ x }) => x), corners.map(({ y }) => y)];
  const [left, top] = [start(xs), start(ys)];
  const canvas = new OffscreenCanvas(end(xs, picture.width) - left, end(ys, picture.height) - top);
  const pen = canvas.getContext('2d', { willReadFrequently: true })!;
  pen.drawImage(picture, -left, -top);
  return { part: pixelsOf(canvas), left, top };
}

async function written({ data, width, height }: Pixels): Promise<PagePicture> {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')!.putImageData(new ImageData(data, width, height), 0, 0);
  return { file: await canvas.convertToBlob({ type: 'image/jpeg', quality: QUALITY }), width, height };
}

/** The page in a picture that was just taken; null when there is none. */
export async function read(picture: ImageBitmap, mode: PageCameraMode): Promise<FoundPage | null> {
  const found = mode === 'photo' ? null : cutOut(picture);
  if (!found) return null;
  const { page, corners } = found;
  const kind = kindOfPage(page, areaOf(corners) / (picture.width * picture.height), mode);
  return { ...(await written(page)), corners, kind };
}

/** Without a file, the picture doesn't have to be changed. */
export type ConvertedPicture = Omit<PagePicture, 'file'> & { file?: Blob };
/** Converts a picture for the mode. If there is no page in it, the whole picture is used. */
export async function convert(picture: ImageBitmap, mode: PageCameraMode): Promise<ConvertedPicture> {
  const found = mode === 'photo' ? null : cutOut(picture);
  if (!found && mode !== 'document') return { width: picture.width, height: picture.height };
  const page = found?.page ?? pixelsOf(drawn(picture, LONGEST_PAGE));
  if (mode === 'document') blackOnWhite(page);
  return written(page);
}
