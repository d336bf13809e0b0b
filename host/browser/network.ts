import { Signal } from '../events';
import type { Network, NetworkType } from '../types';

const KNOWN = ['wifi', 'cellular', 'ethernet'] as const;
function networkType(isReachable: boolean | null): NetworkType {
  if (!navigator.onLine) return 'none';
  const type = connection()?.type;
  return KNOWN.find((known) => known === type) ?? (isReachable === null ? 'unknown' : 'other');
}

interface Connection extends EventTarget {
  type?: string;
}
/** Only browsers on phones have this. */
const connection = (): Connection | undefined => (navigator as { connection?: Connection }).connection;

/** False when the browser says that there is no network, else the outcome of the last service call. */
export function browserNetwork(): Network {
  const state = new Signal<boolean | null>(navigator.onLine ? null : false);
  const follow = (isOnline: boolean) => state.set(isOnline ? null : false);
  // Some browsers tell only pages, so these pass it on to the workers.
  const others = new BroadcastChannel('quilldex-network');
  others.onmessage = ({ data }: MessageEvent<boolean>) => follow(data);
  for (const name of ['online', 'offline'])
    addEventListener(name, () => {
      follow(name === 'online');
      others.postMessage(name === 'online');
    });
  return {
    get isInternetReachable() {
      return state.current;
    },
    get type() {
      return networkType(state.current);
    },
    onChange(listener) {
      const stop = state.onChange(listener);
      // A phone may go from one network to another without ever being offline.
      const tell = () => listener(state.current);
      connection()?.addEventListener?.('change', tell);
      return () => {
        stop();
        connection()?.removeEventListener?.('change', tell);
      };
    },
    report: (reachable) => state.set(navigator.onLine && reachable),
  };
}
