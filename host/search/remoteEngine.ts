/** The search engine in a worker of its own, which starts with the first call. */
import { type NativeSearchEngine, SEARCH_ENGINE_LOST } from '../types';

export interface EngineCall {
  id: number;
  name: keyof NativeSearchEngine;
  args: readonly unknown[];
}
export interface EngineAnswer {
  id: number;
  result?: unknown;
  error?: string;
}

interface Waiting {
  resolve(result: never): void;
  reject(error: Error): void;
}

export function remoteSearchEngine(start: () => Worker): NativeSearchEngine {
  let worker: Worker | null = null;
  const waiting = new Map<number, Waiting>();
  let count = 0;

  /**
   * Called when the worker has run out of memory or can't be loaded. The next call starts a new one, which doesn't know the
   * earlier contexts.
   */
  const end = () => {
    worker?.terminate();
    worker = null;
    for (const { reject } of waiting.values()) reject(new Error(SEARCH_ENGINE_LOST));
    waiting.clear();
  };
  const begin = (): Worker => {
    const begun = start();
    begun.onmessage = ({ data: { id, result, error } }: MessageEvent<EngineAnswer>) => {
      const call = waiting.get(id);
      waiting.delete(id);
      if (error === undefined) call?.resolve(result as never);
      else call?.reject(new Error(error));
    };
    begun.onerror = end;
    begun.onmessageerror = end;
    return begun;
  };
  const remote =
    (name: keyof NativeSearchEngine) =>
    (...args: unknown[]): Promise<never> =>
      new Promise((resolve, reject) => {
        const id = ++count;
        waiting.set(id, { resolve, reject });
        const call: EngineCall = { id, name, args };
        (worker ??= begin()).postMessage(call);
      });
  return {
    createSearchEngineContext: remote('createSearchEngineContext'),
    deleteSearchEngineContext: remote('deleteSearchEngineContext'),
    importIndex: remote('importIndex'),
    exportIndex: remote('exportIndex'),
    addDocument: remote('addDocument'),
    deleteDocument: remote('deleteDocument'),
    search: remote('search'),
    parseQDML: remote('parseQDML'),
    parseRecognitionData: remote('parseRecognitionData'),
  };
}
