import { useEffect, useSyncExternalStore } from 'react';
import { host } from '../kit';
import { alertNoConnection } from './alerts';

const follow = (listener: () => void) => host().network.onChange(listener);

/** Reports a lost connection while the caller is shown, since signing in needs one. */
export function useAlertConnection(): { isInternetReachable: boolean | null; alertNoConnection(): void } {
  const isInternetReachable = useSyncExternalStore(follow, () => host().network.isInternetReachable);
  const type = useSyncExternalStore(follow, () => host().network.type);
  useEffect(() => {
    if (type !== 'unknown' && isInternetReachable === false) alertNoConnection();
  }, [type, isInternetReachable]);
  return { isInternetReachable, alertNoConnection };
}
