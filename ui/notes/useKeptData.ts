import { useRef } from 'react';
import type { Live } from '../data';

/** Keeps the last answer until the next one arrives, so that nothing flashes while the user types or sorts. */
export function useKeptData<D>(live: Live<D>): Live<D> {
  const last = useRef<Live<D>['data']>(undefined);
  if (!live.loading) last.current = live.data;
  return live.loading && last.current ? { ...live, data: last.current } : live;
}
