import loadModule from '../search/clucene.generated';
import { searchEngine } from '../search/searchEngine';
import type { Files, NativeSearchEngine } from '../types';

interface NodeGlobals {
  process: { getBuiltinModule(name: 'node:fs'): { readFileSync(path: string): Uint8Array } };
}
/** The engine of the app, in the caller's thread. Tests and tools run in the project's folder. */
export const inProcessSearch = (files: Files): NativeSearchEngine =>
  searchEngine(async () => {
    const { readFileSync } = (globalThis as unknown as NodeGlobals).process.getBuiltinModule('node:fs');
    return loadModule({ wasmBinary: readFileSync('host/search/clucene.generated.wasm') });
  }, files);
