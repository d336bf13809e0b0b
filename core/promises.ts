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

/** A mutex: does one task after the other, in the order in which they come. One that fails holds up none behind it. */
export class Turns {
  private last: Promise<unknown> = Promise.resolve();

  /** Answers what the task does, and fails as it does. */
  take<T>(task: () => T | Promise<T>): Promise<T> {
    const run = this.last.then(task);
    this.last = run.catch(() => {});
    return run;
  }
  /** Resolves when all that have come until now are through. */
  get ended(): Promise<unknown> {
    return this.last;
  }
}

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

/** Does one task at a time. After scrolling past many pictures, the last ones are in sight, so the newest comes first. */
export function newestFirst() {
  const waiting: (() => Promise<unknown>)[] = [];
  let isBusy = false;
  const goOn = async () => {
    if (isBusy) return;
    isBusy = true;
    for (let next = waiting.pop(); next; next = waiting.pop()) await next().catch(() => {});
    isBusy = false;
  };
  return <T>(task: () => Promise<T>, signal?: AbortSignal): Promise<T> =>
    new Promise((resolve, reject) => {
      const run = async () => {
        if (signal?.aborted) return reject(signal.reason);
        await task().then(resolve, reject);
      };
      waiting.push(run);
      void goOn();
    });
}
