import { useEffect } from 'react';
import { useNetwork } from '../base/network';
import { useIsInternetReachable } from '../data';
import { host } from '../kit';
import { alertNoConnection } from './alerts';

/** Reports a lost connection while the caller is shown, unless it offers something that works without one. */
export function useAlertConnection(isNeeded: boolean): void {
  const isInternetReachable = useIsInternetReachable();
  const type = useNetwork(() => host().network.type);
  useEffect(() => {
    if (isNeeded && type !== 'unknown' && isInternetReachable === false) alertNoConnection();
  }, [isNeeded, type, isInternetReachable]);
}
