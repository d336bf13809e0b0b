/** The thread of the search engine: a long note holds up only this thread for half a second. */
import { privateFiles } from '../browser/files';
import loadModule from './clucene.generated';
import type { EngineAnswer, EngineCall } from './remoteEngine';
import { searchEngine } from './searchEngine';

const engine = searchEngine(async () => {
  const response = await fetch(new URL('./clucene.generated.wasm', import.meta.url));
  if (!response.ok) throw new Error(`The search engine can't be loaded: ${response.status}`);
  return loadModule({ wasmBinary: await response.arrayBuffer() });
}, privateFiles());

self.onmessage = async ({ data: { id, name, args } }: MessageEvent<EngineCall>) => {
  const call = engine[name] as (...args: unknown[]) => Promise<unknown>;
  const answer: EngineAnswer = await call(...args).then(
    (result) => ({ id, result }),
    (error: Error) => ({ id, error: error.message }),
  );
  self.postMessage(answer);
};
