import loadModule from '../search/clucene.generated';
import { searchEngine } from '../search/engine';
import type { Files, NativeSearchEngine } from '../types';

interface NodeGlobals {
  process: { getBuiltinModule(name: 'node:fs'): { readFileSync(path: URL): Uint8Array } };
}
/** The engine of the app, in the thread of whoever asks. */
export const inProcessSearch = (files: Files): NativeSearchEngine =>
  searchEngine(async () => {
    const { readFileSync } = (globalThis as unknown as NodeGlobals).process.getBuiltinModule('node:fs');
    return loadModule({
      wasmBinary: readFileSync(new URL('../search/clucene.generated.wasm', import.meta.url)),
    });
  }, files);
