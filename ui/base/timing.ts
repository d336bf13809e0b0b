import { useEffect, useMemo, useRef } from 'react';

export interface DebounceOptions {
  /** Act on the first call of a burst. */
  leading?: boolean;
  /** Act once the burst is over, on the last call; default true. */
  trailing?: boolean;
}
export interface Debounced<A extends unknown[]> {
  (...args: A): void;
  cancel(): void;
}

/** With both options a burst acts at once, and once more after it when there was more than one call. */
export function debounce<A extends unknown[]>(
  callback: (...args: A) => void,
  wait: number,
  { leading = false, trailing = true }: DebounceOptions = {},
): Debounced<A> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let waiting: A | undefined;
  const debounced = (...args: A) => {
    const isFirst = timer === undefined;
    clearTimeout(timer);
    timer = setTimeout(() => {
      timer = undefined;
      const last = waiting;
      waiting = undefined;
      if (last) callback(...last);
    }, wait);
    if (isFirst && leading) callback(...args);
    else if (trailing) waiting = args;
  };
  debounced.cancel = () => {
    clearTimeout(timer);
    timer = waiting = undefined;
  };
  return debounced;
}

/** Returns a stable function that calls the latest callback. A call still waiting is dropped on unmount. */
export function useDebounced<A extends unknown[]>(
  callback: ((...args: A) => void) | undefined,
  wait: number,
  { leading, trailing }: DebounceOptions = {},
): Debounced<A> {
  const latest = useLatest(callback);
  const debounced = useMemo(
    () => debounce((...args: A) => latest.current?.(...args), wait, { leading, trailing }),
    [latest, wait, leading, trailing],
  );
  useEffect(() => debounced.cancel, [debounced]);
  return debounced;
}

/** A ref to the value of the latest render, for callbacks that outlive it. */
export function useLatest<T>(value: T) {
  const latest = useRef(value);
  latest.current = value;
  return latest;
}
