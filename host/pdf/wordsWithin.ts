import type { WrappedPdfiumModule } from '@embedpdf/pdfium';
import type { Memory } from './memory';

/** In the page's own coordinates, where y grows upwards. */
export interface PageArea {
  left: number;
  right: number;
  bottom: number;
  top: number;
}

/** These scripts have no blanks, so a whole sentence would be one word. */
const standsAlone =
  /[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{sc=Thai}\p{sc=Lao}\p{sc=Khmer}\p{sc=Myanmar}]/u;
/** The library's code for a hyphen at the end of a line. */
const BROKEN_WORD = 2;

/** The whole words whose middle is in the area. A mark that only touches the next line doesn't include its words. */
export function wordsWithin(
  pdfium: WrappedPdfiumModule,
  memory: Memory,
  page: number,
  { left, right, bottom, top }: PageArea,
): string {
  const text = pdfium.FPDFText_LoadPage(page);
  if (!text) return '';
  let found = '';
  let hasGap = false;
  let word = '';
  let corners: [left: number, top: number, right: number, bottom: number][] = [];
  const end = () => {
    if (!word) return;
    const edges = (at: 0 | 1 | 2 | 3) => corners.map((corner) => corner[at]);
    const x = (Math.min(...edges(0)) + Math.max(...edges(2))) / 2;
    const y = (Math.min(...edges(3)) + Math.max(...edges(1))) / 2;
    const isWithin = x >= left && x <= right && y >= bottom && y <= top;
    if (isWithin) found += (hasGap && found ? ' ' : '') + word;
    hasGap = !isWithin;
    word = '';
    corners = [];
  };
  const count = pdfium.FPDFText_CountChars(text);
  for (let i = 0; i < count; i++) {
    const code = pdfium.FPDFText_GetUnicode(text, i);
    const letter = code === BROKEN_WORD ? '-' : String.fromCodePoint(code);
    const isBlank = code === 0 || /\s/.test(letter);
    const isAlone = standsAlone.test(letter);
    if (isBlank || isAlone) end();
    if (isBlank) {
      hasGap = true;
      continue;
    }
    word += letter;
    corners.push(
      memory.floats(4, (at) => pdfium.FPDFText_GetLooseCharBox(text, i, at)) as (typeof corners)[0],
    );
    if (isAlone) end();
  }
  end();
  pdfium.FPDFText_ClosePage(text);
  return found;
}
