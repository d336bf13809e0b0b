import type { WrappedPdfiumModule } from '@embedpdf/pdfium';
import type { Memory } from './memory';
import { hasMark, LAYER_MARK } from './objectMarks';

export type Matrix = readonly [a: number, b: number, c: number, d: number, e: number, f: number];
/** A letter that the library can't draw, since neither the file nor the library has its shape. */
export interface Letter {
  text: string;
  /** From a unit square, with the baseline at 0 and upwards as positive, to the page's own coordinates. */
  matrix: Matrix;
  color: string;
  isSerif: boolean;
  isBold: boolean;
}

/** The library can draw Latin letters and symbols. One of the symbols is also a Greek letter. */
const MICRO = 0x3bc;
const isKnownToLibrary = (code: number): boolean =>
  code < 0x370 || code === MICRO || (code >= 0x2000 && code < 0x2e80);
/** These codes mean something else in each typeface. */
const isPrivate = (code: number): boolean => code >= 0xe000 && code < 0xf900;
const SYMBOL_FONTS = /Symbol|Dingbats/;
const SERIF_FLAG = 2;
const INVISIBLE_MODES = [3, 7];
const PATH = 2;
const IMAGE = 3;
const FORM = 5;

export function lettersWithoutFont(pdfium: WrappedPdfiumModule, memory: Memory, page: number): Letter[] {
  const text = pdfium.FPDFText_LoadPage(page);
  if (!text) return [];

  /** The order in which text objects are painted, and everything that covers what is below it. */
  let painted: { order: Map<number, number>; covers: Cover[] } | undefined;
  const isCovered = (object: number, x: number, y: number): boolean => {
    painted ??= paintedOn(pdfium, memory, page);
    const order = painted.order.get(object) ?? -1;
    return painted.covers.some(
      ({ at, left, bottom, right, top }) => at > order && x >= left && x <= right && y >= bottom && y <= top,
    );
  };

  const fonts = new Map<number, Pick<Letter, 'isSerif' | 'isBold'> | null>();
  /** Null for invisible text, which is only there to be searched, and for letters whose shapes are in the file. */
  const fontOf = (object: number) => {
    const known = fonts.get(object);
    if (known !== undefined) return known;
    const font = pdfium.FPDFTextObj_GetFont(object);
    const isMissing =
      font !== 0 &&
      !pdfium.FPDFFont_GetIsEmbedded(font) &&
      !INVISIBLE_MODES.includes(pdfium.FPDFTextObj_GetTextRenderMode(object)) &&
      !SYMBOL_FONTS.test(memory.latin(64, (at) => pdfium.FPDFFont_GetBaseFontName(font, at, 64)));
    const look = isMissing
      ? {
          isSerif: (pdfium.FPDFFont_GetFlags(font) & SERIF_FLAG) !== 0,
          isBold: pdfium.FPDFFont_GetWeight(font) >= 600,
        }
      : null;
    fonts.set(object, look);
    return look;
  };

  const letters: Letter[] = [];
  const count = pdfium.FPDFText_CountChars(text);
  for (let i = 0; i < count; i++) {
    const code = pdfium.FPDFText_GetUnicode(text, i);
    if (isKnownToLibrary(code) || isPrivate(code) || pdfium.FPDFText_IsGenerated(text, i) === 1) continue;
    const object = pdfium.FPDFText_GetTextObject(text, i);
    const font = fontOf(object);
    if (!font) continue;
    const [x = 0, y = 0] = memory.doubles(2, (at) => pdfium.FPDFText_GetCharOrigin(text, i, at, at + 8));
    if (isCovered(object, x, y)) continue;
    const [a = 1, b = 0, c = 0, d = 1] = memory.floats(6, (at) => pdfium.FPDFText_GetMatrix(text, i, at));
    const size = pdfium.FPDFText_GetFontSize(text, i);
    const [red = 0, green = 0, blue = 0, opacity = 255] = memory.integers(4, (at) =>
      pdfium.FPDFText_GetFillColor(text, i, at, at + 4, at + 8, at + 12),
    );
    letters.push({
      ...font,
      text: String.fromCodePoint(code),
      matrix: [a * size, b * size, c * size, d * size, x, y],
      color: `rgb(${red} ${green} ${blue} / ${opacity / 255})`,
    });
  }
  pdfium.FPDFText_ClosePage(text);
  return letters;
}

interface Cover {
  /** Its place in the order of painting. */
  at: number;
  left: number;
  bottom: number;
  right: number;
  top: number;
}
function paintedOn(pdfium: WrappedPdfiumModule, memory: Memory, page: number) {
  const order = new Map<number, number>();
  const covers: Cover[] = [];
  const count = pdfium.FPDFPage_CountObjects(page);
  for (let at = 0; at < count; at++) {
    const object = pdfium.FPDFPage_GetObject(page, at);
    const type = pdfium.FPDFPageObj_GetType(object);
    const place = (inner: number) => {
      order.set(inner, at);
      if (pdfium.FPDFPageObj_GetType(inner) !== FORM) return;
      const size = pdfium.FPDFFormObj_CountObjects(inner);
      for (let i = 0; i < size; i++) place(pdfium.FPDFFormObj_GetObject(inner, i));
    };
    place(object);
    const isFilled = () =>
      memory.integers(2, (mode) => pdfium.FPDFPath_GetDrawMode(object, mode, mode + 4))[0] !== 0;
    const covered =
      type === IMAGE ? !hasMark(pdfium, memory, object, LAYER_MARK) : type === PATH && isFilled();
    if (!covered || pdfium.FPDFPageObj_HasTransparency(object)) continue;
    const [left = 0, bottom = 0, right = 0, top = 0] = memory.floats(4, (box) =>
      pdfium.FPDFPageObj_GetBounds(object, box, box + 4, box + 8, box + 12),
    );
    covers.push({ at, left, bottom, right, top });
  }
  return { order, covers };
}
