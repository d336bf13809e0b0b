/*
 * Runs the engine on the real library with small PDFs that are put together here. Most tests write
 * an edit, open the result as a new file and look at its text, sizes or pixels, so they check what
 * was saved and not what the engine remembers. The shared `file` has an upright page 0 and a page
 * 1 turned by 90 degrees. Boxes are given in points from the upper left corner of the page as
 * shown, while the PDF sources count from the lower left.
 */
import { readFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { inflateSync } from 'node:zlib';
import { init } from '@embedpdf/pdfium';
import { expect, test } from 'vitest';
import { pdfFile, pdfStream } from '../fake/pdfFile';
import { EngineError, openEngine, type PDFEdit } from './engine';

const wasm = readFile(createRequire(import.meta.url).resolve('@embedpdf/pdfium/pdfium.wasm'));
/**
 * Compiled once for all tests; each engine makes its own instance of it, with its own memory.
 */
const program = wasm.then((bytes) => new WebAssembly.Module(bytes));
const open = async (file: Uint8Array, password?: string) => openEngine(await program, file, password);

const line = (text: string) => pdfStream(`BT /F1 40 Tf 50 300 Td (${text}) Tj ET`);
/**
 * Expects the font as object 7 and the page tree as object 2. Objects are numbered by their place
 * in the list, from 1.
 */
const page = (contents: number, more = '') =>
  `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 400 600] /Contents ${contents} 0 R /Resources << /Font << /F1 7 0 R >> >> ${more} >>`;
/** What a page says stands in an outline and a form as well, as other programs write it. */
const file = pdfFile([
  '<< /Type /Catalog /Pages 2 0 R /Outlines 8 0 R /AcroForm << /Fields [10 0 R] /DR << /Font << /F1 7 0 R >> >> >> >>',
  '<< /Type /Pages /Kids [3 0 R 4 0 R] /Count 2 >>',
  page(5, '/Annots [10 0 R]'),
  page(6, '/Rotate 90 /Annots [11 0 R]'),
  line('4711 secret'),
  line('plain'),
  '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
  '<< /Type /Outlines /First 9 0 R /Last 9 0 R /Count 1 >>',
  '<< /Title (outlined secret) /Parent 8 0 R /Dest [3 0 R /Fit] >>',
  '<< /Type /Annot /Subtype /Widget /FT /Tx /T (field) /V (typed secret) /Rect [50 100 300 140] /P 3 0 R /DA (/F1 20 Tf 0 g) >>',
  '<< /Type /Annot /Subtype /Link /Rect [0 0 50 50] /Dest [3 0 R /Fit] >>',
]);

/** All text that can be read in the file, including what is compressed. */
function unpacked(bytes: Uint8Array): string {
  // Latin-1 gives one character for each byte, so a place in the text is also a place in `bytes`.
  const text = Buffer.from(bytes).toString('latin1');
  const streams = [...text.matchAll(/stream\r?\n/g)].map(({ index, 0: { length } }) => {
    try {
      // The slice runs on to the end of the file, as zlib data marks its own end.
      return inflateSync(bytes.subarray(index + length), { finishFlush: 2 }).toString('latin1');
    } catch {
      // Not compressed, or the match was the end of a stream. What is plain stands in `text`
      // already.
      return '';
    }
  });
  // PDF may write text in hex: `<736563726574>` becomes "secret".
  return [text, ...streams]
    .join('\n')
    .replace(/<([0-9A-F]+)>/g, (_, hex) => Buffer.from(hex, 'hex').toString());
}
/** A grey point. */
const jpeg = Buffer.from(
  '/9j/4AAQSkZJRgABAQEASABIAAD/2wBDAP//////////////////////////////////////////////////////////////////////////////////////wgALCAABAAEBAREA/8QAFBABAAAAAAAAAAAAAAAAAAAAAP/aAAgBAQABPxA=',
  'base64',
);
const nothing: PDFEdit = { layers: [], replaced: [], added: [] };

test('of a replaced page nothing is left, wherever the file repeats it', async () => {
  const pdf = await open(file);
  // Page, outline and form field hold it once each. This also proves that `unpacked` finds them,
  // without which the next check would mean little.
  expect(unpacked(file).match(/secret/g)).toHaveLength(3);
  const written = pdf.write({ ...nothing, replaced: [{ page: 0, jpeg }] });
  expect(unpacked(written)).not.toContain('secret');
  const again = await open(written);
  expect(again.pages).toEqual(pdf.pages);
  expect([again.textOf(0), again.textOf(1)]).toEqual(['', 'plain']);
});

test.each([
  ['a line that reaches into its neighbours', { x: 45, y: 301, width: 105, height: 16 }, 'Happy beginnings'],
  ['most of a word', { x: 56, y: 301, width: 30, height: 16 }, 'Happy'],
  ['two lines', { x: 45, y: 301, width: 40, height: 26 }, 'Happy Spring'],
  ['the room between two lines', { x: 45, y: 301, width: 105, height: 3 }, ''],
])('of %s the words are told whose middle is covered', async (_, part, words) => {
  // On a page 600 high the baselines lie at 300, 312 and 324 from the top. A box from 301 to 317
  // thus holds the middle of the second line, though it touches the tails of the first.
  const written = ['Copying pages', 'Happy beginnings', 'Spring by the lake'].map(
    (text, i) => `1 0 0 1 50 ${300 - 12 * i} Tm (${text}) Tj`,
  );
  const lines = pdfFile([
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    page(4).replace('7 0 R', '5 0 R'),
    pdfStream(`BT /F1 10 Tf ${written.join(' ')} ET`),
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
  ]);
  expect((await open(lines)).textOf(0, part)).toBe(words);
});

test('a mark lies where it was drawn, on a turned page too, and the text stays', async () => {
  const pdf = await open(file);
  const red = { width: 1, height: 1, data: new Uint8ClampedArray([255, 0, 0, 255]) };
  const box = { x: 100, y: 200, width: 50, height: 20 };
  // The single red pixel is stretched over the whole box.
  const layers = [0, 1].map((page) => ({ page, box, pixels: red, isMultiplied: false }));
  const again = await open(pdf.write({ ...nothing, layers }));
  expect([again.textOf(0), again.textOf(1)]).toEqual(['4711 secret', 'plain']);
  expect(again.pages).toEqual([
    { width: 400, height: 600 },
    { width: 600, height: 400 },
  ]);
  for (const page of [0, 1]) {
    // The part starts 5 points before the mark on both axes, so the mark fills 5 to 55 across and
    // 5 to 25 down. Two points lie just inside opposite corners and two just outside, which a mark
    // turned the wrong way would fail.
    const { data } = again.draw(page, { x: 95, y: 195, width: 60, height: 30 }, 1);
    const at = (x: number, y: number) => [...data.subarray((y * 60 + x) * 4, (y * 60 + x) * 4 + 3)];
    expect([at(2, 2), at(7, 7), at(53, 23), at(57, 27)]).toEqual([
      [255, 255, 255],
      [255, 0, 0],
      [255, 0, 0],
      [255, 255, 255],
    ]);
  }
});

test('a page that was added is known again, also after others have changed', async () => {
  const plain = await open(file);
  expect(plain.endsWithAdded()).toBe(false);
  const added = await open(plain.write({ ...nothing, added: [{ size: { width: 100, height: 100 }, jpeg }] }));
  expect(added.endsWithAdded()).toBe(true);
  // Replacing copies the other pages into a new document, and the mark has to survive that.
  const again = await open(added.write({ ...nothing, replaced: [{ page: 0, jpeg }] }));
  expect([again.pages.length, again.endsWithAdded()]).toEqual([plain.pages.length + 1, true]);
});

test('a second try holds nothing of the first, whose mark was taken back', async () => {
  const pdf = await open(file);
  const red = { width: 1, height: 1, data: new Uint8ClampedArray([255, 0, 0, 255]) };
  const box = { x: 0, y: 0, width: 9, height: 9 };
  const added = [{ size: { width: 100, height: 100 }, jpeg }];
  // The result is dropped on purpose: only the second file may count, with one added page and no
  // mark.
  pdf.write({ ...nothing, layers: [{ page: 0, box, pixels: red, isMultiplied: false }], added });
  const again = await open(pdf.write({ ...nothing, added }));
  expect(again.pages).toHaveLength(pdf.pages.length + 1);
  for (const shown of [pdf, again])
    expect([...shown.draw(0, { x: 4, y: 4, width: 1, height: 1 }, 1).data]).toEqual([255, 255, 255, 255]);
});

test('what was filled in is seen', async () => {
  // The field's `/Rect` reaches from 100 to 140 above the bottom, which is 460 to 500 from the
  // top. The page's own text lies elsewhere, so dark pixels here come from the field.
  const { data } = (await open(file)).draw(0, { x: 50, y: 460, width: 250, height: 40 }, 1);
  expect(data.some((value) => value < 100)).toBe(true);
});

/**
 * Saves `file` encrypted, with an instance of the library apart from the engine's.
 */
async function protect(password: string): Promise<Uint8Array> {
  const library = await init({ wasmBinary: new Uint8Array(await wasm).buffer });
  library.PDFiumExt_Init();
  // Asked for anew each time, because the view is replaced when the memory grows.
  const heap = () => (library.pdfium as unknown as { HEAPU8: Uint8Array }).HEAPU8;
  const at = library.pdfium.wasmExports.malloc(file.length);
  heap().set(file, at);
  const document = library.FPDF_LoadMemDocument(at, file.length, '');
  library.EPDF_SetEncryption(document, password, 'owner', 4);
  const writer = library.PDFiumExt_OpenFileWriter();
  library.PDFiumExt_SaveAsCopy(document, writer);
  const size = library.PDFiumExt_GetFileWriterSize(writer);
  const to = library.pdfium.wasmExports.malloc(size);
  library.PDFiumExt_GetFileWriterData(writer, to, size);
  return heap().slice(to, to + size);
}

test('a protected file stays protected, whatever is done to it', async () => {
  await expect(open(new TextEncoder().encode('hello'))).rejects.toEqual(new EngineError('damaged'));
  const closed = await protect('open');
  await expect(open(closed)).rejects.toEqual(new EngineError('password'));
  await expect(open(closed, 'wrong')).rejects.toEqual(new EngineError('password'));
  // The two edits take different ways: the first saves the opened document itself, the second
  // builds a new one that has to be encrypted again.
  for (const edit of [nothing, { ...nothing, replaced: [{ page: 0, jpeg }] }]) {
    const written = (await open(closed, 'open')).write(edit);
    await expect(open(written)).rejects.toEqual(new EngineError('password'));
    expect((await open(written, 'open')).textOf(1)).toBe('plain');
  }
});

test('letters that neither the file nor the library has are named, so that they can be drawn where they are seen', async () => {
  // The octal codes 200 to 203 are 128 to 131, which `/Differences` maps to four Cyrillic letters.
  // The "a" is Latin, which the library can draw itself.
  const words = {
    shown: 'BT /F1 20 Tf 50 300 Td (\\200 a) Tj ET',
    inForm: '/X Do',
    covered: '0 0 1 rg BT /F1 20 Tf 50 200 Td (\\201) Tj ET 1 g 40 190 100 50 re f',
    invisible: 'BT 3 Tr /F1 20 Tf 50 100 Td (\\202) Tj ET',
  };
  // Doubles what is inside: size 20 at (50, 250) becomes size 40 at (100, 500).
  const form = '<< /Type /XObject /Subtype /Form /BBox [0 0 400 600] /Matrix [2 0 0 2 0 0] /Resources';
  // The `null` fills place 6, so that the font stays object 7.
  const pdf = await open(
    pdfFile([
      '<< /Type /Catalog /Pages 2 0 R >>',
      '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
      page(4, '/Rotate 90').replace('/Resources <<', '/Resources << /XObject << /X 5 0 R >>'),
      pdfStream(`1 g 0 0 400 600 re f 1 0 0 rg ${Object.values(words).join(' ')}`),
      pdfStream('BT /F1 20 Tf 50 250 Td (\\203) Tj ET').replace('<<', `${form} << /Font << /F1 7 0 R >> >>`),
      'null',
      '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding << /Differences [128 /afii10017 /afii10018 /afii10019 /afii10020] >> >>',
    ]),
  );
  // Painted last and over the whole page. An image would normally cover the letters below, but
  // layers carry a mark that exempts them.
  const layer = { page: 0, box: { x: 0, y: 0, width: 600, height: 400 }, isMultiplied: false };
  const pixels = { width: 1, height: 1, data: new Uint8ClampedArray(4) };
  const drawnOn = await open(pdf.write({ ...nothing, layers: [{ ...layer, pixels }] }));
  for (const { missingLetters } of [pdf, drawnOn]) {
    const { letters, toView } = missingLetters(0);
    // The array must match in length too, so the covered, the invisible and the Latin letter are
    // proven absent.
    expect(letters).toMatchObject([
      { text: 'А', color: 'rgb(255 0 0 / 1)', matrix: [20, 0, 0, 20, 50, 300] },
      { text: 'Г', matrix: [40, 0, 0, 40, 100, 500] },
    ]);
    // On the turned page, the height above the bottom becomes the distance from the left: (50,
    // 300) is shown at (300, 50).
    const [a, b, c, d, e, f] = toView;
    expect([a * 50 + c * 300 + e, b * 50 + d * 300 + f].map(Math.round)).toEqual([300, 50]);
  }
});
