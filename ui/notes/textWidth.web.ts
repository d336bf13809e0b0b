import { fonts } from '../kit';

type Face = typeof fonts.main.regular | typeof fonts.main.semiBold;
const { regular } = fonts.main;
const fontOf = (size: number, { fontFamily, fontWeight }: Face = regular) =>
  `${fontWeight} ${size}px ${fontFamily}`;

const known = new Map<string, number>();
let canvas: CanvasRenderingContext2D | undefined;
/** The typeface can't be loaded, so the browser uses another one. */
let isMissing = false;

/** How wide a line of text will be, without a layout; undefined until its typeface is there. */
export function textWidth(text: string, fontSize: number, face?: Face): number | undefined {
  const font = fontOf(fontSize, face);
  const key = font + text;
  let width = known.get(key);
  if (width === undefined && (isMissing || document.fonts.check(font, text))) {
    canvas ??= document.createElement('canvas').getContext('2d')!;
    canvas.font = font;
    known.set(key, (width = canvas.measureText(text).width));
  }
  return width;
}

/** Ends when the widths of this text are known. */
export async function loadTypeface(text: string): Promise<void> {
  const font = fontOf(12);
  await document.fonts.load(font, text).catch(() => {});
  isMissing ||= !document.fonts.check(font, text);
}
