import type { WrappedPdfiumModule } from '@embedpdf/pdfium';
import type { Memory } from './memory';

/** Names by which objects in a file are known as this app's own. */
export const ADDED_PAGE_MARK = 'QuilldexAdded';
export const LAYER_MARK = 'QuilldexLayer';

export function hasMark(pdfium: WrappedPdfiumModule, memory: Memory, object: number, mark: string): boolean {
  if (!object || pdfium.FPDFPageObj_CountMarks(object) < 1) return false;
  const first = pdfium.FPDFPageObj_GetMark(object, 0);
  const size = 2 * (mark.length + 1);
  // The length of the name follows the name.
  const name = memory.text(size / 2 + 2, (at) => pdfium.FPDFPageObjMark_GetName(first, at, size, at + size));
  return name.startsWith(mark);
}
