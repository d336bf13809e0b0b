/*
 * Joins the view that shows a sheet on screen with the export of a sheet to an image file. The
 * export paints the ground first and the marks over it.
 */
import type { Drawing } from '../../types';
import { MOST_PIXELS, upright } from '../images';
import { DrawingView } from './DrawingView';
import { drawGround, drawMarks, textWidth } from './paint';

const READABLE = /^image\/(?:png|jpeg|webp|gif|bmp|avif)$/;
const QUALITY = 0.92;

export const drawing: Drawing = {
  View: DrawingView,
  canOpen: (mime) => READABLE.test(mime),
  textWidth,
  openPicture: upright,
  async write(sheet, { scale: wanted, mime: type }) {
    const { width, height } = sheet;
    // A sheet with four times MOST_PIXELS is written at scale 0.5 at most, whatever was wanted.
    const scale = Math.min(wanted, Math.sqrt(MOST_PIXELS / (width * height)));
    const canvas = new OffscreenCanvas(Math.round(width * scale), Math.round(height * scale));
    const pen = canvas.getContext('2d')!;
    // Uses the rounded size: a width of 333 at scale 0.5 gives 167 columns, so the factor is 167 /
    // 333 and the ground reaches the edge.
    pen.scale(canvas.width / width, canvas.height / height);
    drawGround(pen, sheet);
    drawMarks(pen, sheet);
    const file = await canvas.convertToBlob({ type, quality: QUALITY });
    // Browsers write PNG when they can't encode the wanted type, so the type is read from the
    // result.
    return {
      bytes: new Uint8Array(await file.arrayBuffer()),
      mime: file.type,
      width: canvas.width,
      height: canvas.height,
    };
  },
};
