import { useEffect, useSyncExternalStore } from 'react';
import { host } from '../kit';
import { alertNoConnection } from './alerts';

const follow = (listener: () => void) => host().network.onChange(listener);

/** Tells of a lost connection for as long as the caller is shown; nobody can sign in without one. */
export function useAlertConnection(): { isInternetReachable: boolean | null; alertNoConnection(): void } {
  const isInternetReachable = useSyncExternalStore(follow, () => host().network.isInternetReachable);
  const type = useSyncExternalStore(follow, () => host().network.type);
  useEffect(() => {
    if (type !== 'unknown' && isInternetReachable === false) alertNoConnection();
  }, [type, isInternetReachable]);
  return { isInternetReachable, alertNoConnection };
}
