import { useEffect, useSyncExternalStore } from 'react';
import { host } from '../kit';
import { alertNoConnection } from './alerts';

const follow = (listener: () => void) => host().network.onChange(listener);

/** Reports a lost connection while the caller is shown, unless it offers something that works without one. */
export function useAlertConnection(isNeeded: boolean): void {
  const isInternetReachable = useSyncExternalStore(follow, () => host().network.isInternetReachable);
  const type = useSyncExternalStore(follow, () => host().network.type);
  useEffect(() => {
    if (isNeeded && type !== 'unknown' && isInternetReachable === false) alertNoConnection();
  }, [isNeeded, type, isInternetReachable]);
}
