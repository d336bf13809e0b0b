/*
 * Moves bytes and numbers between JavaScript and the PDF library's WebAssembly memory. Readers
 * built on `take` allocate a block, let a callback fill it, copy the bytes out and free the block,
 * then decode that copy. A block from `keep` stays allocated until its address is passed to
 * `free`.
 */
import type { WrappedPdfiumModule } from '@embedpdf/pdfium';

export type Memory = ReturnType<typeof memoryOf>;
/** The library's memory moves when it grows, so a view of it must not be kept. */
export function memoryOf({ pdfium }: WrappedPdfiumModule) {
  const { malloc, free } = pdfium.wasmExports;
  const all = () => (pdfium as unknown as { HEAPU8: Uint8Array<ArrayBuffer> }).HEAPU8;
  const view = (at: number, size: number) => all().subarray(at, at + size);
  const take = (size: number, fill: (at: number) => unknown): Uint8Array<ArrayBuffer> => {
    const at = malloc(size);
    if (!at) throw new Error('There is no memory left');
    fill(at);
    // The view is made after `fill`, which may have made the memory grow and left earlier views
    // without a buffer. The copy has to come before `free`.
    const bytes = view(at, size).slice();
    free(at);
    return bytes;
  };
  return {
    free,
    view,
    take,
    copy: (at: number, size: number) => view(at, size).slice().buffer,
    put: (at: number, bytes: Uint8Array) => all().set(bytes, at),
    keep(bytes: Uint8Array): number {
      const at = malloc(bytes.length);
      if (!at) throw new Error('There is no memory left');
      all().set(bytes, at);
      return at;
    },
    floats: (count: number, fill: (at: number) => unknown) => [
      ...new Float32Array(take(count * 4, fill).buffer),
    ],
    doubles: (count: number, fill: (at: number) => unknown) => [
      ...new Float64Array(take(count * 8, fill).buffer),
    ],
    integers: (count: number, fill: (at: number) => unknown) => [
      ...new Uint32Array(take(count * 4, fill).buffer),
    ],
    latin: (length: number, fill: (at: number) => unknown) =>
      new TextDecoder('latin1').decode(take(length, fill)).replace(/\0.*$/s, ''),
    // `length` counts UTF-16 units, so 5 takes a block of 10 bytes. Whatever follows the first NUL
    // is dropped.
    text: (length: number, fill: (at: number) => unknown) =>
      new TextDecoder('utf-16le').decode(take(length * 2, fill)).replace(/\0.*$/s, ''),
  };
}
