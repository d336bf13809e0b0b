import { useRef } from 'react';
import type { Live } from '../data';

/** While the next answer is on its way the last one stays, so that nothing flashes while typing or sorting. */
export function useKeptData<D>(live: Live<D>): Live<D> {
  const last = useRef<Live<D>['data']>(undefined);
  if (!live.loading) last.current = live.data;
  return live.loading && last.current ? { ...live, data: last.current } : live;
}
