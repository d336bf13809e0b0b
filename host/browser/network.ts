import { Signal } from '../events';
import type { Network, NetworkType } from '../types';

const KNOWN = ['wifi', 'cellular', 'ethernet'] as const;
function networkType(isReachable: boolean | null): NetworkType {
  if (!navigator.onLine) return 'none';
  // Only browsers on phones tell.
  const { type } = (navigator as { connection?: { type?: string } }).connection ?? {};
  return KNOWN.find((known) => known === type) ?? (isReachable === null ? 'unknown' : 'other');
}

/** False when the browser says that there is no network, else the outcome of the last service call. */
export function browserNetwork(): Network {
  const state = new Signal<boolean | null>(navigator.onLine ? null : false);
  addEventListener('online', () => state.set(null));
  addEventListener('offline', () => state.set(false));
  return {
    get isInternetReachable() {
      return state.current;
    },
    get type() {
      return networkType(state.current);
    },
    onChange: state.onChange,
    report: (reachable) => state.set(navigator.onLine && reachable),
  };
}
