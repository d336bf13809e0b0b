/*
 * Draws a summary of marked PDF pages onto canvases of A4 size and returns each one as a JPEG with
 * its size in points. One pass goes through the listed pages: a small picture with its marks goes
 * on the left, the numbered names and quotes on the right. The current canvas is shared state:
 * beginning a new page first turns the previous canvas into a JPEG, so the results stay in reading
 * order, and a last call stores the page still open. Whoever begins a page has to go on with the
 * new pen.
 */
import { linesOf } from '../../../core/lines';
import type { PDFEdit } from '../../pdf/engine';
import type { OpenPDF, PDFSummary, Sheet } from '../../types';
import { drawGround, drawMarks, type Pen } from '../drawing/paint';

/** In points of the page, with as many pixels for each. */
const FINENESS = 3;
const SIZE = { width: 595, height: 842 };
const MARGIN = 48;
const PICTURE_WIDTH = 200;
/**
 * Text starts at 48 + 200 + 36 = 284, which leaves 595 - 284 - 48 = 263 points for its width.
 */
const TEXT_START = MARGIN + PICTURE_WIDTH + 36;
const TEXT_WIDTH = SIZE.width - TEXT_START - MARGIN;
const GREY = 'rgb(110, 110, 110)';
const colors = [
  'rgb(204, 41, 41)',
  'rgb(176, 127, 0)',
  'rgb(0, 105, 170)',
  'rgb(20, 122, 62)',
  'rgb(170, 40, 120)',
];
const fontOf = (size: number, weight = 400) => `${weight} ${size}px "Source Sans Pro", sans-serif`;

function drawNumber(pen: Pen, x: number, y: number, number: number): void {
  // Numbers count from 1 and the five colours repeat, so mark 6 gets (6 - 1) % 5 = 0, the first
  // colour again.
  pen.fillStyle = colors[(number - 1) % colors.length]!;
  pen.beginPath();
  pen.arc(x, y, 8, 0, 2 * Math.PI);
  pen.fill();
  pen.fillStyle = 'white';
  pen.font = fontOf(10, 600);
  pen.textAlign = 'center';
  pen.fillText(String(number), x, y + 0.5);
  // The pen is shared with the titles and quotes, which are placed by their left edge.
  pen.textAlign = 'start';
}

const NUMBER_GAP = 18;
/** Places texts beside their marks, as close as possible within `most`, but never over each other. */
export function heightsApart(wanted: readonly number[], most: number): number[] {
  // With many marks the gap shrinks until all of them fit between 0 and `most`. For 21 marks in
  // 200 points it is 200 / 20 = 10 instead of 18. The 1 avoids dividing by zero for a single mark.
  const gap = Math.min(NUMBER_GAP, most / Math.max(1, wanted.length - 1));
  const heights = [...wanted];
  // Sorts indexes rather than heights, so each result stays at the place of its mark in `wanted`.
  const downwards = [...wanted.keys()].sort((a, b) => wanted[a]! - wanted[b]!);
  let next = 0;
  for (const i of downwards) {
    // The first pass only pushes down, and may go past `most`: 195 and 198 become 195 and 213.
    heights[i] = Math.max(heights[i]!, next);
    next = heights[i] + gap;
  }
  // The second pass goes from the lowest mark upwards and brings back what went too far. With
  // `most` at 200, 195 and 213 become 182 and 200.
  next = most;
  for (const i of downwards.toReversed()) {
    heights[i] = Math.min(heights[i]!, next);
    next = heights[i] - gap;
  }
  return heights;
}

/** Lists what was drawn beside small pictures of its pages, with the same numbers in both. */
export async function summaryPages(
  pdf: OpenPDF,
  sheets: ReadonlyMap<number, Sheet>,
  summary: PDFSummary,
): Promise<PDFEdit['added']> {
  const added: PDFEdit['added'][number][] = [];
  let canvas: OffscreenCanvas | undefined;
  // Does nothing on the first call, when there is no canvas yet.
  const finish = async () => {
    const file = await canvas?.convertToBlob({ type: 'image/jpeg', quality: 0.9 });
    if (file) added.push({ size: SIZE, jpeg: new Uint8Array(await file.arrayBuffer()) });
  };
  const begin = async (): Promise<Pen> => {
    await finish();
    canvas = new OffscreenCanvas(SIZE.width * FINENESS, SIZE.height * FINENESS);
    const pen = canvas.getContext('2d')!;
    pen.scale(FINENESS, FINENESS);
    // A new canvas is transparent, and JPEG has no transparency, so without this the ground would
    // turn black.
    pen.fillStyle = 'white';
    pen.fillRect(0, 0, SIZE.width, SIZE.height);
    pen.textBaseline = 'middle';
    return pen;
  };

  let pen = await begin();
  pen.fillStyle = 'black';
  pen.font = fontOf(24, 600);
  pen.fillText(summary.title, MARGIN, 60);
  pen.fillStyle = GREY;
  pen.font = fontOf(13);
  pen.fillText(summary.subtitle, MARGIN, 84);
  let top = 112;

  for (const { page, title, marks } of summary.pages) {
    const sheet = sheets.get(page)!;
    const scale = PICTURE_WIDTH / sheet.width;
    // A sheet of 100 by 1000 would be 2000 high at this width. It is held to 842 - 96 = 746, and
    // `across` shrinks with it to 74.6, so the proportions stay.
    const height = Math.min(sheet.height * scale, SIZE.height - 2 * MARGIN);
    const across = (height / sheet.height) * sheet.width;
    if (top + height > SIZE.height - MARGIN) {
      pen = await begin();
      top = MARGIN;
    }
    // The scale is relative to the PDF page's own width, and includes FINENESS because the canvas
    // has three pixels for each point.
    const picture = await pdf.draw(page, { scale: (across / pdf.pages[page]!.width) * FINENESS });
    pen.save();
    pen.translate(MARGIN, top);
    pen.scale(height / sheet.height, height / sheet.height);
    pen.beginPath();
    pen.rect(0, 0, sheet.width, sheet.height);
    // Marks that reach beyond the sheet would otherwise run into the text beside it.
    pen.clip();
    const shown = { ...sheet, picture, isPaper: true };
    drawGround(pen, shown);
    drawMarks(pen, shown);
    pen.restore();
    picture.close();
    pen.strokeStyle = 'rgb(200, 200, 200)';
    pen.lineWidth = 0.75;
    pen.strokeRect(MARGIN, top, across, height);
    const besides = marks.map(({ at }) => (at[1] / sheet.height) * height);
    for (const [i, down] of heightsApart(besides, height).entries())
      drawNumber(pen, MARGIN + across, top + down, i + 1);

    let line = top + 10;
    pen.fillStyle = 'black';
    pen.font = fontOf(14, 600);
    pen.fillText(title, TEXT_START, line);
    line += 24;
    for (const [i, { name, quote }] of marks.entries()) {
      // Set before `linesOf` runs, since `measureText` uses the pen's current font.
      pen.font = fontOf(12);
      const isTooWide = (line: string) => pen.measureText(line).width > TEXT_WIDTH - 24;
      const quoted = quote ? linesOf(`“${quote}”`, isTooWide).slice(0, 4) : [];
      if (line + 16 * quoted.length > SIZE.height - MARGIN) {
        pen = await begin();
        line = MARGIN;
        // The picture stays on the page before, so `top + height` becomes just MARGIN and the text
        // alone decides where the next entry starts.
        top = MARGIN - height;
      }
      drawNumber(pen, TEXT_START + 8, line, i + 1);
      pen.fillStyle = 'black';
      pen.font = fontOf(13);
      pen.fillText(name, TEXT_START + 24, line);
      pen.fillStyle = GREY;
      pen.font = fontOf(12);
      for (const words of quoted) {
        line += 16;
        pen.fillText(words, TEXT_START + 24, line);
      }
      line += 24;
    }
    // The next entry starts below whichever reaches further down, the picture or its text.
    top = Math.max(top + height, line) + 24;
  }
  await finish();
  return added;
}
