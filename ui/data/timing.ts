import { useEffect, useRef, useState } from 'react';
import { sleep } from '../../core/promises';
import { type DebounceOptions, useDebounced, useLatest } from '../base/timing';

/** False until this time has passed since the first drawing. */
export function useDelay(ms: number): boolean {
  const [isOver, setIsOver] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setIsOver(true), ms);
    return () => clearTimeout(timer);
  }, [ms]);
  return isOver;
}
/** True once a wait is long enough to show it. For a shorter one, the indicator would only flash. */
export const useIsLate = (): boolean => useDelay(300);
export function useInterval(callback: () => void, ms: number): void {
  const latest = useLatest(callback);
  useEffect(() => {
    const timer = setInterval(() => latest.current(), ms);
    return () => clearInterval(timer);
  }, [ms, latest]);
}
/** How much time has passed since it was made. */
export class TimeInterval {
  private readonly start = Date.now();
  getDuration(): number {
    return Date.now() - this.start;
  }
}

/** Calls the function after this time, and resolves with its result. */
export const timeout = <T>(callback: () => T | Promise<T>, ms: number): Promise<T> =>
  sleep(ms).then(callback);

export const useAsyncDebounced = <A extends unknown[]>(
  callback: (...args: A) => Promise<unknown>,
  ms: number,
  options?: DebounceOptions,
) => useDebounced((...args: A) => void callback(...args), ms, options);

/** Runs once, when the condition is true for the first time. The effect gets the time that this took. */
export function useOneTimeEffect(condition: boolean, effect: (elapsed: number) => void): void {
  const [start] = useState(Date.now);
  const isDone = useRef(false);
  const latest = useLatest(effect);
  useEffect(() => {
    if (!condition || isDone.current) return;
    isDone.current = true;
    latest.current(Date.now() - start);
  }, [condition, start, latest]);
}

/**
 * While enabled, reports how long each wait for the condition took. The first wait begins with the component, and later ones
 * when the condition becomes false.
 */
export function useStopWatchEffect(
  condition: boolean,
  onStop: (elapsed: number) => void,
  { enabled = true, onStart }: { enabled?: boolean; onStart?: () => void } = {},
): void {
  const watch = useRef<{ start?: number; hasRun: boolean }>({ hasRun: false }).current;
  const latest = useLatest({ onStop, onStart });
  useEffect(() => {
    if (!enabled) {
      watch.start = undefined;
      return;
    }
    if (watch.start === undefined && (!condition || !watch.hasRun)) {
      watch.start = Date.now();
      watch.hasRun = true;
      latest.current.onStart?.();
    }
    if (!condition || watch.start === undefined) return;
    const elapsed = Date.now() - watch.start;
    watch.start = undefined;
    latest.current.onStop(elapsed);
  }, [condition, enabled, watch, latest]);
}
/** For a flag that is true while something is shown, and null before that. */
export function useStopWatchEffectWithNullCondition(
  flag: boolean | null | undefined,
  onStop: (elapsed: number) => void,
): void {
  const start = useRef<number>(undefined);
  const latest = useLatest(onStop);
  useEffect(() => {
    if (flag) start.current ??= Date.now();
    else if (flag === false && start.current !== undefined) {
      const elapsed = Date.now() - start.current;
      start.current = undefined;
      latest.current(elapsed);
    }
  }, [flag, latest]);
}
