import type { PDFEdit } from '../../pdf/engine';
import type { DrawnBox, Mark, OpenPDF, PDFChange, Sheet } from '../../types';
import { drawing } from '../drawing';
import { drawMarks, reachOf } from '../drawing/paint';
import { MOST_PIXELS } from '../images';
import { summaryPages } from './summary';

/** Pixels for each point of a page, so that drawings are sharp when printed. */
const FINENESS = 3;

/** Where the marks lie, within the sheet. */
function extentOf(marks: readonly Mark[], sheet: Sheet): DrawnBox | null {
  const boxes = marks.map(reachOf);
  const left = Math.max(0, Math.min(...boxes.map(({ x }) => x)));
  const top = Math.max(0, Math.min(...boxes.map(({ y }) => y)));
  const right = Math.min(sheet.width, Math.max(...boxes.map(({ x, width }) => x + width)));
  const bottom = Math.min(sheet.height, Math.max(...boxes.map(({ y, height }) => y + height)));
  return right > left && bottom > top ? { x: left, y: top, width: right - left, height: bottom - top } : null;
}

/** Draws the marks for a page that is `scale` times as large as its sheet. */
function layerOf(page: number, sheet: Sheet, marks: readonly Mark[], scale: number, isMultiplied: boolean) {
  const extent = marks.length ? extentOf(marks, sheet) : null;
  if (!extent) return [];
  const { x, y, width, height } = extent;
  // Large pages, such as posters, are drawn with fewer pixels.
  const fineness = scale * Math.min(FINENESS, Math.sqrt(MOST_PIXELS / (width * height)) / scale);
  const canvas = new OffscreenCanvas(Math.ceil(width * fineness), Math.ceil(height * fineness));
  const pen = canvas.getContext('2d')!;
  pen.scale(canvas.width / width, canvas.height / height);
  pen.translate(-x, -y);
  drawMarks(pen, sheet, marks);
  const pixels = pen.getImageData(0, 0, canvas.width, canvas.height);
  const box = { x: x * scale, y: y * scale, width: width * scale, height: height * scale };
  const { data } = pixels;
  return [{ page, box, pixels: { width: canvas.width, height: canvas.height, data }, isMultiplied }];
}
const isMarker = (mark: Mark): boolean => 'points' in mark && mark.isTranslucent === true;

export async function editOf(pdf: OpenPDF, { sheets, summary }: PDFChange): Promise<PDFEdit> {
  const [layers, replaced]: [PDFEdit['layers'][number][], PDFEdit['replaced'][number][]] = [[], []];
  const jpegOf = async (sheet: Sheet, scale: number) =>
    (await drawing.write(sheet, { scale, mime: 'image/jpeg' })).bytes;
  for (const [page, sheet] of sheets) {
    const scale = pdf.pages[page]!.width / sheet.width;
    // Outlines, forms and descriptions may repeat the text that is to be hidden, so the page becomes a picture in a new
    // file.
    if (sheet.marks.some((mark) => 'hidden' in mark)) {
      const picture = await pdf.draw(page, { scale: FINENESS });
      replaced.push({ page, jpeg: await jpegOf({ ...sheet, picture }, scale * FINENESS) });
      picture.close();
      continue;
    }
    // Highlighters are drawn so that letters below them stay black.
    const [markers, others] = [sheet.marks.filter(isMarker), sheet.marks.filter((mark) => !isMarker(mark))];
    layers.push(...layerOf(page, sheet, markers, scale, true), ...layerOf(page, sheet, others, scale, false));
  }
  return { layers, replaced, added: summary ? await summaryPages(pdf, sheets, summary) : [] };
}
