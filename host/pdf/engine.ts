import { init } from '@embedpdf/pdfium';
import type { PDFBox, PDFPageSize } from '../types';
import { type Letter, lettersWithoutFont, type Matrix } from './lettersWithoutFont';
import { memoryOf } from './memory';
import { ADDED_PAGE_MARK, hasMark, LAYER_MARK } from './objectMarks';
import { wordsWithin } from './wordsWithin';

/** Points from the upper left corner, with red, green, blue and opacity for each. */
export interface Pixels {
  width: number;
  height: number;
  data: Uint8ClampedArray<ArrayBuffer>;
}
export interface PDFEdit {
  /** Pictures that are drawn over a page. */
  layers: readonly { page: number; box: PDFBox; pixels: Pixels; isMultiplied: boolean }[];
  /** Pictures that replace a page. Nothing of the page is left in the file. */
  replaced: readonly { page: number; jpeg: Uint8Array }[];
  added: readonly { size: PDFPageSize; jpeg: Uint8Array }[];
}
interface MissingLetters {
  letters: readonly Letter[];
  /** From the page's own space to points from the upper left corner. */
  toView: Matrix;
}
export type EngineFailure = 'password' | 'damaged';
export class EngineError extends Error {
  readonly reason: EngineFailure;
  constructor(reason: EngineFailure) {
    super(reason);
    this.reason = reason;
  }
}

const RGBA = 4;
const WITH_ANNOTATIONS = 0x01;
const REVERSE_BYTES = 0x10;
const PASSWORD_ERROR = 4;
/** How many pages stay loaded, since they cost memory. These are the ones on the screen. */
const MOST_LOADED = 6;

export type Engine = Awaited<ReturnType<typeof openEngine>>;

/** Brings a file into the library. A stranger's file is only read here, because WebAssembly can't reach anything outside. */
async function takeIn(program: WebAssembly.Module, file: Uint8Array) {
  const pdfium = await init({
    instantiateWasm: (imports: WebAssembly.Imports, receive: (instance: WebAssembly.Instance) => object) =>
      receive(new WebAssembly.Instance(program, imports)),
  });
  pdfium.PDFiumExt_Init();
  const memory = memoryOf(pdfium);

  // The library reads from this copy as long as it runs.
  return { pdfium, memory, source: memory.keep(file), size: file.length };
}
type TakenIn = Awaited<ReturnType<typeof takeIn>>;

function openDocument({ pdfium, memory, source, size }: TakenIn, password: string) {
  const document = pdfium.FPDF_LoadMemDocument(source, size, password);
  if (!document)
    throw new EngineError(pdfium.FPDF_GetLastError() === PASSWORD_ERROR ? 'password' : 'damaged');
  const form = pdfium.PDFiumExt_InitFormFillEnvironment(document, pdfium.PDFiumExt_OpenFormFillInfo());
  pdfium.FPDF_SetFormFieldHighlightAlpha(form, 0);

  const pages = Array.from({ length: pdfium.FPDF_GetPageCount(document) }, (_, page): PDFPageSize => {
    const [width = 0, height = 0] = memory.floats(2, (at) =>
      pdfium.FPDF_GetPageSizeByIndexF(document, page, at),
    );
    // A page without a size gets that of a sheet of paper, so that the other pages can be shown.
    return width > 0 && height > 0 ? { width, height } : { width: 595, height: 842 };
  });

  const loaded = new Map<number, number>();
  const unload = (page: number) => {
    const handle = loaded.get(page);
    if (!handle) return;
    pdfium.FORM_OnBeforeClosePage(handle, form);
    pdfium.FPDF_ClosePage(handle);
    loaded.delete(page);
  };
  const load = (page: number): number => {
    const known = loaded.get(page);
    if (known) return known;
    const handle = pdfium.FPDF_LoadPage(document, page);
    if (!handle) throw new EngineError('damaged');
    pdfium.FORM_OnAfterLoadPage(handle, form);
    loaded.set(page, handle);
    if (loaded.size > MOST_LOADED) unload(loaded.keys().next().value!);
    return handle;
  };

  /** Converts a place on the page as it is shown to the page's own coordinates, which may be turned or cropped. */
  const toPageSpace = (page: number, handle: number, x: number, y: number): [x: number, y: number] => {
    const FINE = 100;
    const { width, height } = pages[page]!;
    const [columns, rows] = [Math.round(width * FINE), Math.round(height * FINE)];
    const [right = 0, up = 0] = memory.doubles(2, (at) =>
      pdfium.FPDF_DeviceToPage(
        handle,
        0,
        0,
        columns,
        rows,
        0,
        Math.round(x * FINE),
        Math.round(y * FINE),
        at,
        at + 8,
      ),
    );
    return [right, up];
  };

  return { pdfium, memory, document, form, pages, password, load, toPageSpace };
}
type OpenDocument = ReturnType<typeof openDocument>;

/** Reads from a file: its pictures and texts. */
function readerOf({ pdfium, memory, form, pages, load, toPageSpace }: OpenDocument) {
  const missing = new Map<number, MissingLetters>();
  /** Converts the page's own coordinates to those of the page as it is shown. */
  const matrixOf = (page: number, handle: number): Matrix => {
    const { width, height } = pages[page]!;
    const [x, y] = toPageSpace(page, handle, 0, 0);
    const [rightX, rightY] = toPageSpace(page, handle, width, 0);
    const [downX, downY] = toPageSpace(page, handle, 0, height);
    const [a, b, c, d] = [
      (rightX - x) / width,
      (rightY - y) / width,
      (downX - x) / height,
      (downY - y) / height,
    ];
    const size = a * d - b * c;
    return [d / size, -b / size, -c / size, a / size, (c * y - d * x) / size, (b * x - a * y) / size];
  };

  const draw = (page: number, part: PDFBox, scale: number): Pixels => {
    const handle = load(page);
    const [width, height] = [
      Math.max(1, Math.round(part.width * scale)),
      Math.max(1, Math.round(part.height * scale)),
    ];
    const bitmap = pdfium.FPDFBitmap_CreateEx(width, height, RGBA, 0, 0);
    if (!bitmap) throw new Error('There is no room for the page');
    pdfium.FPDFBitmap_FillRect(bitmap, 0, 0, width, height, 0xffffffff);
    const { width: across, height: down } = pages[page]!;
    const place = [
      -Math.round(part.x * scale),
      -Math.round(part.y * scale),
      Math.round(across * scale),
      Math.round(down * scale),
    ] as const;
    const flags = WITH_ANNOTATIONS | REVERSE_BYTES;
    pdfium.FPDF_RenderPageBitmap(bitmap, handle, ...place, 0, flags);
    pdfium.FPDF_FFLDraw(form, bitmap, handle, ...place, 0, flags);
    const data = new Uint8ClampedArray(memory.copy(pdfium.FPDFBitmap_GetBuffer(bitmap), width * height * 4));
    pdfium.FPDFBitmap_Destroy(bitmap);
    return { width, height, data };
  };

  /** The letters that `draw` leaves out, and where they are. The device may have a typeface for them. */
  const missingLetters = (page: number): MissingLetters => {
    const known = missing.get(page);
    if (known) return known;
    const handle = load(page);
    const letters = lettersWithoutFont(pdfium, memory, handle);
    const found = { letters, toView: matrixOf(page, handle) };
    missing.set(page, found);
    return found;
  };

  const textOf = (page: number, part: PDFBox = { x: 0, y: 0, ...pages[page]! }): string => {
    const handle = load(page);
    const [ax, ay] = toPageSpace(page, handle, part.x, part.y);
    const [bx, by] = toPageSpace(page, handle, part.x + part.width, part.y + part.height);
    return wordsWithin(pdfium, memory, handle, {
      left: Math.min(ax, bx),
      right: Math.max(ax, bx),
      bottom: Math.min(ay, by),
      top: Math.max(ay, by),
    });
  };

  /** Whether the last page of the file was added by this app. */
  const endsWithAdded = (): boolean =>
    hasMark(pdfium, memory, pdfium.FPDFPage_GetObject(load(pages.length - 1), 0), ADDED_PAGE_MARK);

  return { draw, missingLetters, textOf, endsWithAdded };
}

/** Writes changes into a file. */
function writerOf({ pdfium, memory, document, pages, password, load, toPageSpace }: OpenDocument) {
  const addLayer = ({ page, box, pixels, isMultiplied }: PDFEdit['layers'][number]): void => {
    const handle = load(page);
    const image = pdfium.FPDFPageObj_NewImageObj(document);
    const { width, height, data } = pixels;
    const bitmap = pdfium.FPDFBitmap_CreateEx(width, height, RGBA, 0, 0);
    if (!bitmap) throw new Error('There is no room for what is drawn');
    memory.put(pdfium.FPDFBitmap_GetBuffer(bitmap), swapped(data));
    pdfium.FPDFImageObj_SetBitmap(0, 0, image, bitmap);
    pdfium.FPDFBitmap_Destroy(bitmap);
    const [left, bottom] = toPageSpace(page, handle, box.x, box.y + box.height);
    const [right, level] = toPageSpace(page, handle, box.x + box.width, box.y + box.height);
    const [across, top] = toPageSpace(page, handle, box.x, box.y);
    pdfium.FPDFImageObj_SetMatrix(
      image,
      right - left,
      level - bottom,
      across - left,
      top - bottom,
      left,
      bottom,
    );
    if (isMultiplied) pdfium.FPDFPageObj_SetBlendMode(image, 'Multiply');
    pdfium.FPDFPageObj_AddMark(image, LAYER_MARK);
    pdfium.FPDFPage_InsertObject(handle, image);
  };

  const addPicturePage = (
    target: number,
    at: number,
    { width, height }: PDFPageSize,
    jpeg: Uint8Array,
    mark?: string,
  ) => {
    const handle = pdfium.FPDFPage_New(target, at, width, height);
    const image = pdfium.FPDFPageObj_NewImageObj(target);
    const bytes = memory.keep(jpeg);
    const read = pdfium.pdfium.addFunction((_: number, from: number, to: number, size: number) => {
      memory.put(to, memory.view(bytes + from, size));
      return 1;
    }, 'iiiii');
    const access = memory.keep(new Uint8Array(new Uint32Array([jpeg.length, read, 0]).buffer));
    const isRead = pdfium.FPDFImageObj_LoadJpegFileInline(0, 0, image, access);
    pdfium.pdfium.removeFunction(read);
    memory.free(access);
    memory.free(bytes);
    if (!isRead) throw new Error('The page’s picture can’t be written');
    pdfium.FPDFImageObj_SetMatrix(image, width, 0, 0, height, 0, 0);
    if (mark) pdfium.FPDFPageObj_AddMark(image, mark);
    pdfium.FPDFPage_InsertObject(handle, image);
    pdfium.FPDFPage_GenerateContent(handle);
    pdfium.FPDF_ClosePage(handle);
  };

  /**
   * Forms, outlines and descriptions for screen readers may repeat the text of a page. So if something has to be removed,
   * the remaining pages are copied into a new file.
   */
  const withoutPages = (replaced: PDFEdit['replaced']): number => {
    const target = pdfium.FPDF_CreateNewDocument();
    const pictures = new Map(replaced.map(({ page, jpeg }) => [page, jpeg]));
    for (const [page, size] of pages.entries()) {
      const jpeg = pictures.get(page);
      if (jpeg) {
        addPicturePage(target, page, size, jpeg);
        continue;
      }
      // Makes what was filled into forms part of the page.
      if (pdfium.FPDF_GetFormType(document)) pdfium.FPDFPage_Flatten(load(page), 0);
      const indices = memory.keep(new Uint8Array(new Int32Array([page]).buffer));
      const isTaken = pdfium.FPDF_ImportPagesByIndex(target, document, indices, 1, page);
      memory.free(indices);
      if (!isTaken) throw new EngineError('damaged');
    }
    if (pdfium.EPDF_IsEncrypted(document)) {
      const rights = pdfium.FPDF_GetDocUserPermissions(document);
      const owner = password || crypto.randomUUID();
      if (!pdfium.EPDF_SetEncryption(target, password, owner, rights))
        throw new Error('The new file can’t be protected');
    }
    return target;
  };

  const write = ({ layers, replaced, added }: PDFEdit): Uint8Array<ArrayBuffer> => {
    const drawnOn = new Set(layers.map(({ page }) => page));
    for (const page of drawnOn) {
      for (const layer of layers) if (layer.page === page) addLayer(layer);
      if (!pdfium.FPDFPage_GenerateContent(load(page))) throw new Error('The page can’t be drawn on');
    }
    const target = replaced.length ? withoutPages(replaced) : document;
    for (const [i, { size, jpeg }] of added.entries())
      addPicturePage(target, pages.length + i, size, jpeg, ADDED_PAGE_MARK);
    const writer = pdfium.PDFiumExt_OpenFileWriter();
    pdfium.PDFiumExt_SaveAsCopy(target, writer);
    const size = pdfium.PDFiumExt_GetFileWriterSize(writer);
    if (!size) throw new Error('The file can’t be written');
    const bytes = memory.take(size, (at) => pdfium.PDFiumExt_GetFileWriterData(writer, at, size));
    pdfium.PDFiumExt_CloseFileWriter(writer);
    return bytes;
  };
  return write;
}

/** Reads, draws and writes one file. */
export async function openEngine(program: WebAssembly.Module, file: Uint8Array, password = '') {
  const taken = await takeIn(program, file);
  const document = openDocument(taken, password);
  return {
    pages: document.pages,
    ...readerOf(document),
    /** Opens the file anew: if this has to be done again, nothing of the first time may be in it. */
    write: (edit: PDFEdit) => writerOf(openDocument(taken, password))(edit),
  };
}

/** The library stores blue first, so red and blue are swapped. */
function swapped(data: Uint8ClampedArray): Uint8Array {
  const other = new Uint8Array(data);
  for (let at = 0; at < other.length; at += 4) {
    other[at] = data[at + 2]!;
    other[at + 2] = data[at]!;
  }
  return other;
}
