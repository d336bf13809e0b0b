/*
 * Turns the marks on a PDF into the content of its summary: the pages with marks in order, and for
 * each mark its name, its middle and a quote. The box of a mark is scaled from the sheet to the
 * page, so that the PDF can be asked for the text below it.
 */
import type { OpenPDF, PDFSummary } from '../../../host/types';
import type { Sheets } from '../../editor/attachments/sheet';
import { textsOf } from '../../i18n';
import { boxOf } from '../drawing/marks';
import { Tool, toolOf } from '../drawing/tools';

const text = textsOf('Pintle');
/**
 * Functions, so that a text is looked up when a summary is made, not when the module loads.
 */
const names = {
  [Tool.Arrow]: () => text('arrowMark'),
  [Tool.Rectangle]: () => text('rectangleMark'),
  [Tool.RoundedRectangle]: () => text('rectangleMark'),
  [Tool.Ellipse]: () => text('ellipseMark'),
  [Tool.Line]: () => text('lineMark'),
  [Tool.Text]: () => text('textMark'),
  [Tool.Pen]: () => text('markerMark'),
  [Tool.Highlighter]: () => text('highlighterMark'),
  [Tool.Pixelate]: () => text('blur'),
};
/** These tools only point at something, or draw beside it. So the summary doesn't quote the page there. */
const quotesNothing: readonly Tool[] = [Tool.Arrow, Tool.Line, Tool.Pen];
/**
 * Tools that aren't in names, such as Tool.Reject, share one name.
 */
const nameOf = (tool: Tool) => (tool in names ? names[tool as keyof typeof names]() : text('stampMark'));

export async function summaryOf(
  pdf: OpenPDF,
  sheets: Sheets,
  filename: string,
): Promise<PDFSummary | undefined> {
  const pages: PDFSummary['pages'][number][] = [];
  // A Map keeps the order in which its entries were added, so the pages are sorted by number.
  const drawnOn = [...sheets].filter(([, { marks }]) => marks.length).sort(([a], [b]) => a - b);
  for (const [page, { width, marks }] of drawnOn) {
    // A sheet 100 wide on a page 200 wide gives 2: a box at 15 with width 40 is looked up at 30
    // with width 80.
    const scale = pdf.pages[page]!.width / width;
    // Don't quote the page if the user has hidden anything on it.
    const hasSecrets = marks.some((mark) => 'hidden' in mark);
    const listed = [];
    for (const mark of marks) {
      const box = boxOf(mark);
      const part = {
        x: box.x * scale,
        y: box.y * scale,
        width: box.width * scale,
        height: box.height * scale,
      };
      const tool = toolOf(mark);
      const below = hasSecrets || quotesNothing.includes(tool) ? '' : await pdf.textOf(page, part);
      // A mark with text quotes itself, even on a page with something hidden. Line breaks and runs
      // of spaces become one space.
      const quote = ('text' in mark ? mark.text : below).replace(/\s+/g, ' ').trim();
      // Stays in the coordinates of the sheet, unlike part.
      const at = [box.x + box.width / 2, box.y + box.height / 2] as const;
      listed.push({ at, name: nameOf(tool), quote });
    }
    pages.push({ page, title: text('summaryPage', { PAGE: page + 1 }), marks: listed });
  }
  if (!pages.length) return undefined;
  const count = pages.reduce((sum, { marks }) => sum + marks.length, 0);
  return {
    title: text('summaryTitle'),
    subtitle: text('summarySubtitle', { FILENAME: filename, COUNT: count }),
    pages,
  };
}
