/*
 * Answers the page's questions about one PDF file in a worker. Each message names a function in
 * `answers`, and its result or error goes back under the same id. `open` has to finish first,
 * because the others use the engine it stores and fail without one. A null message, sent once at
 * start-up, comes before the first answer.
 */
import type { PDFBox, PDFPageSize } from '../types';
import { type Engine, EngineError, type EngineFailure, openEngine, type PDFEdit } from './engine';

/** What the page may ask. Each question has a number, which the answer repeats. */
export interface Questions {
  open: {
    ask: [program: WebAssembly.Module, file: Blob, password: string | undefined];
    answer: readonly PDFPageSize[];
  };
  draw: { ask: [page: number, part: PDFBox, scale: number]; answer: ImageBitmap };
  textOf: { ask: [page: number, part: PDFBox | undefined]; answer: string };
  endsWithAdded: { ask: []; answer: boolean };
  write: { ask: [edit: PDFEdit]; answer: Uint8Array };
}
/**
 * Makes a union with one member for each question, so that `name` decides the type of `args`.
 */
export type Question = {
  [Name in keyof Questions]: { id: number; name: Name; args: Questions[Name]['ask'] };
}[keyof Questions];
export type Answer =
  { id: number; result: unknown } | { id: number; failure: EngineFailure | undefined; message: string };

const LETTER_PX = 100;

let engine: Engine | undefined;
const opened = (): Engine => {
  if (!engine) throw new Error('No file is open');
  return engine;
};

const answers: {
  [Name in keyof Questions]: (...args: Questions[Name]['ask']) => Promise<Questions[Name]['answer']>;
} = {
  async open(program, file, password) {
    engine = await openEngine(program, new Uint8Array(await file.arrayBuffer()), password);
    return engine.pages;
  },
  async draw(page, part, scale) {
    const { data, width, height } = opened().draw(page, part, scale);
    const pixels = new ImageData(data, width, height);
    const { letters, toView } = opened().missingLetters(page);
    if (!letters.length) return createImageBitmap(pixels);
    const canvas = new OffscreenCanvas(width, height);
    const pen = canvas.getContext('2d')!;
    pen.putImageData(pixels, 0, 0);
    for (const { text, matrix, color, isSerif, isBold } of letters) {
      // The transform added last applies to a letter first: it is shrunk to one unit and flipped,
      // then placed by `matrix` and `toView`, and at last moved into the part. With `part.x` 50
      // and `scale` 2, a view x of 60 lands on pixel 60 * 2 - 100 = 20. Setting it anew keeps the
      // previous letter's transforms out.
      pen.setTransform(scale, 0, 0, scale, -part.x * scale, -part.y * scale);
      pen.transform(...toView);
      pen.transform(...matrix);
      // Typefaces are measured downwards, and no browser draws letters of one pixel.
      pen.scale(1 / LETTER_PX, -1 / LETTER_PX);
      pen.font = `${isBold ? 'bold ' : ''}${LETTER_PX}px ${isSerif ? 'serif' : 'sans-serif'}`;
      pen.fillStyle = color;
      pen.fillText(text, 0, 0);
    }
    return canvas.transferToImageBitmap();
  },
  textOf: async (page, part) => opened().textOf(page, part),
  endsWithAdded: async () => opened().endsWithAdded(),
  write: async (edit) => opened().write(edit),
};

self.onmessage = async ({ data: { id, name, args } }: MessageEvent<Question>) => {
  try {
    const result = await (answers[name] as (...args: unknown[]) => Promise<unknown>)(...args);
    // Images and bytes are moved instead of copied, so the worker can't use them after the message
    // is posted.
    const moved =
      result instanceof ImageBitmap ? [result] : result instanceof Uint8Array ? [result.buffer] : [];
    self.postMessage({ id, result } satisfies Answer, { transfer: moved as Transferable[] });
  } catch (error) {
    // Other errors have no reason, and the page gets only their message.
    const failure = error instanceof EngineError ? error.reason : undefined;
    self.postMessage({ id, failure, message: String(error) } satisfies Answer);
  }
};
// Tells the page that the worker's program has loaded.
self.postMessage(null);
