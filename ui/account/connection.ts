import { useEffect } from 'react';
import { isOffline, useNetwork } from '../base/network';
import { alertNoConnection } from './alerts';

/** Reports a lost connection while the caller is shown, unless it offers something that works without one. */
export function useAlertConnection(isNeeded: boolean): void {
  const hasNoConnection = useNetwork(isOffline);
  useEffect(() => {
    if (isNeeded && hasNoConnection) alertNoConnection();
  }, [isNeeded, hasNoConnection]);
}
