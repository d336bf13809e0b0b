/** The page finder as the app reaches it: in a worker, so that the camera's view never waits for it. */
import type { PageCameraMode } from '../../types';
import type { Quad } from './geometry';
import type { ConvertedPicture, FoundPage } from './reading';

export interface FinderCall {
  id: number;
  name: 'look' | 'read' | 'convert';
  picture: ImageBitmap | Blob;
  mode: PageCameraMode;
}
export interface FinderAnswer {
  id: number;
  result?: unknown;
  error?: string;
}

/** The worker ends after this pause, because it keeps the memory that large pictures need. */
const REST_MS = 30_000;

let worker: Worker | null = null;
let rest: ReturnType<typeof setTimeout> | undefined;
let count = 0;
const waiting = new Map<number, { resolve(result: never): void; reject(error: Error): void }>();

function end(): void {
  worker?.terminate();
  worker = null;
  for (const { reject } of waiting.values()) reject(new Error('The page finder has ended'));
  waiting.clear();
}
function begin(): Worker {
  const begun = new Worker(new URL('./pageCamera.worker.ts', import.meta.url), { type: 'module' });
  begun.onmessage = ({ data: { id, result, error } }: MessageEvent<FinderAnswer>) => {
    const call = waiting.get(id);
    waiting.delete(id);
    if (error === undefined) call?.resolve(result as never);
    else call?.reject(new Error(error));
    if (!waiting.size) rest = setTimeout(end, REST_MS);
  };
  begun.onerror = end;
  begun.onmessageerror = end;
  return begun;
}

/** The worker gets the picture itself: a bitmap is gone afterwards. */
const ask = <T>(name: FinderCall['name'], picture: ImageBitmap | Blob, mode: PageCameraMode): Promise<T> =>
  new Promise((resolve, reject) => {
    clearTimeout(rest);
    const id = ++count;
    waiting.set(id, { resolve, reject });
    const call: FinderCall = { id, name, picture, mode };
    (worker ??= begin()).postMessage(call, picture instanceof Blob ? [] : [picture]);
  });

export const finder = {
  look: (picture: ImageBitmap) => ask<Quad | null>('look', picture, 'auto'),
  read: (picture: ImageBitmap, mode: PageCameraMode) => ask<FoundPage | null>('read', picture, mode),
  convert: (picture: Blob, mode: PageCameraMode) => ask<ConvertedPicture>('convert', picture, mode),
};
