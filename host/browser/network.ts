import { Signal } from '../events';
import type { Network } from '../types';

/** False when the browser says that there is no network, else the outcome of the last service call. */
export function browserNetwork(): Network {
  const state = new Signal<boolean | null>(navigator.onLine ? null : false);
  addEventListener('online', () => state.set(null));
  addEventListener('offline', () => state.set(false));
  return {
    get isInternetReachable() {
      return state.current;
    },
    onChange: state.onChange,
    report: (reachable) => state.set(navigator.onLine && reachable),
  };
}
