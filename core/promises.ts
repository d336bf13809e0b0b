import { toError } from './errors';

export type ErrOrData<T> = { err: Error; data?: undefined } | { err?: undefined; data: T };

/** Resolves with the value or the error. Never rejects. */
export const withError = <T>(pending: Promise<T> | T): Promise<ErrOrData<T>> =>
  Promise.resolve(pending).then(
    (data) => ({ data }),
    (failure) => ({ err: toError(failure) }),
  );
export const allWithError = <T>(pending: readonly Promise<T>[]): Promise<ErrOrData<T>[]> =>
  Promise.all(pending.map((p) => withError(p)));
/** All values in order, with undefined for those that failed. */
export const allSettled = async <T>(pending: readonly Promise<T>[]): Promise<(T | undefined)[]> =>
  (await allWithError(pending)).map((outcome) => outcome.data);

export const sleep = (milliseconds: number): Promise<void> =>
  new Promise((done) => setTimeout(done, milliseconds));

export function cancellableSleep(milliseconds: number): { promise: Promise<void>; cancel(): void } {
  let end = () => {};
  const promise = new Promise<void>((done) => {
    const timer = setTimeout(done, milliseconds);
    end = () => {
      clearTimeout(timer);
      done();
    };
  });
  return { promise, cancel: () => end() };
}

export function chunkArray<T>(list: readonly T[], size: number): T[][] {
  const chunks: T[][] = [];
  for (let at = 0; at < list.length; at += size) chunks.push(list.slice(at, at + size));
  return chunks;
}
