/*
 * Opens a PDF in a worker of its own and returns an object whose methods put questions to that
 * worker. The PDF library is compiled once and handed to each worker with its first question,
 * `open`, which must succeed before anything else can be asked. Answers find their question by a
 * number. Closing ends the worker and fails whatever still waits.
 */
import address from '@embedpdf/pdfium/pdfium.wasm?url';
import { newestFirst } from '../../../core/promises';
import type { Answer, Question, Questions } from '../../pdf/pdf.worker';
import { type Files, NetworkFailure, type OpenPDF, type PDFDrawOptions, PDFPasswordError } from '../../types';
import { MOST_PIXELS } from '../images';
import { editOf } from './edit';

/**
 * The name decides both the arguments and the answer, so a mismatched call doesn't compile.
 */
type Ask = <Name extends keyof Questions>(
  name: Name,
  ...args: Questions[Name]['ask']
) => Promise<Questions[Name]['answer']>;

const unreachable = (reason?: unknown) =>
  new NetworkFailure(`The program for PDFs can’t be loaded: ${reason ?? 'no answer'}`, address);

/** A download ends only if nothing arrives for this long, since a slow network is no reason to give up. */
const LONGEST_SILENCE_MS = 20_000;
async function download(): Promise<Response> {
  const abort = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const waitOn = () => {
    clearTimeout(timer);
    timer = setTimeout(() => abort.abort('no answer'), LONGEST_SILENCE_MS);
  };
  waitOn();
  const response = await fetch(address, { signal: abort.signal });
  // Passes the bytes on unchanged; it is there only to restart the timer at each part.
  const parts = new TransformStream<Uint8Array, Uint8Array>({
    transform(part, next) {
      waitOn();
      next.enqueue(part);
    },
  });
  // The old response serves as the options, which keeps its status and type. Compiling from a
  // stream requires `application/wasm`.
  return new Response(response.body?.pipeThrough(parts), response);
}

let program: Promise<WebAssembly.Module> | undefined;
/** Compiles the library once for all files. If it fails, the next call tries again. */
const compile = (): Promise<WebAssembly.Module> => {
  // The promise itself is kept, so files opened during the download share it.
  program ??= WebAssembly.compileStreaming(download()).catch((error) => {
    program = undefined;
    throw unreachable(error);
  });
  return program;
};

/**
 * Each file has a worker of its own, so that a file that crashes the library doesn't affect others. Ending the worker frees
 * all memory.
 */
function startWorker(): { ask: Ask; end(): void } {
  const worker = new Worker(new URL('../../pdf/pdf.worker.ts', import.meta.url), {
    type: 'module',
    name: 'pdf',
  });
  const waiting = new Map<number, { resolve(result: unknown): void; reject(error: Error): void }>();
  // Emptying the map means that an answer arriving later finds no question and is ignored.
  const failAll = (error: Error) => {
    for (const { reject } of waiting.values()) reject(error);
    waiting.clear();
  };
  worker.onerror = ({ message }) => failAll(message ? new Error(message) : unreachable());
  // Limits only the wait for the worker's first message, which may be an empty one. After that, an
  // answer may take as long as it needs.
  const timer = setTimeout(() => failAll(unreachable()), LONGEST_SILENCE_MS);
  worker.onmessage = ({ data }: MessageEvent<Answer | null>) => {
    clearTimeout(timer);
    if (!data) return;
    const asked = waiting.get(data.id);
    waiting.delete(data.id);
    if ('result' in data) asked?.resolve(data.result);
    else asked?.reject(data.failure === 'password' ? new PDFPasswordError() : new Error(data.message));
  };
  let last = 0;
  return {
    ask: (name, ...args) =>
      new Promise<never>((resolve, reject) => {
        // Noted before it is posted, so that an answer or a failure can reach it.
        waiting.set(++last, { resolve: resolve as (result: unknown) => void, reject });
        worker.postMessage({ id: last, name, args } as Question);
      }),
    // A terminated worker answers nothing, so open questions would wait forever if they weren't
    // failed here.
    end() {
      worker.terminate();
      failAll(new Error('The file has been closed'));
    },
  };
}

export async function openPdf(
  files: Pick<Files, 'getFile'>,
  source: string | Uint8Array,
  password?: string,
): Promise<OpenPDF> {
  // The worker starts only after both have succeeded, so a failure here leaves none to end.
  const [compiled, file] = await Promise.all([
    compile(),
    typeof source === 'string' ? files.getFile(source) : new Blob([source as Uint8Array<ArrayBuffer>]),
  ]);
  const { ask, end } = startWorker();
  try {
    const pages = await ask('open', compiled, file, password);
    const inTurn = newestFirst();
    const pdf: OpenPDF = {
      pages,
      draw(page, { part = { x: 0, y: 0, ...pages[page]! }, scale, signal }: PDFDrawOptions) {
        // The largest scale that keeps to the limit. If that were 1,000,000 pixels, a part of 500
        // by 500 would allow √4 = 2, and a scale of 3 would become 2. Callers must therefore take
        // the size from the picture.
        const most = Math.sqrt(MOST_PIXELS / (part.width * part.height));
        return inTurn(() => ask('draw', page, part, Math.min(scale, most)), signal);
      },
      textOf: (page, part) => ask('textOf', page, part),
      hasSummary: () => ask('endsWithAdded'),
      // `editOf` gets the object itself because it may draw pages before the worker is asked to
      // write.
      write: async (change) => ask('write', await editOf(pdf, change)),
      close: end,
    };
    return pdf;
  } catch (error) {
    // A file that doesn't open, for instance for want of its password, must not leave its worker
    // running.
    end();
    throw error;
  }
}
