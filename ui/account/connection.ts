import { useEffect } from 'react';
import { sleep } from '../../core/promises';
import { deployment } from '../../protocol/deployment';
import { useNetwork } from '../base/network';
import { useIsInternetReachable } from '../data';
import { host } from '../kit';
import { alertNoConnection } from './alerts';
import { signInMethodQuery } from './documents';

const ASK_AGAIN_MS = 3000;

/** Reports a lost connection while the caller is shown, unless it offers something that works without one. */
export function useAlertConnection(isNeeded: boolean): void {
  const isInternetReachable = useIsInternetReachable();
  const type = useNetwork(() => host().network.type);
  useEffect(() => {
    if (!isNeeded || type === 'unknown' || isInternetReachable !== false) return;
    alertNoConnection();
    // Until somebody is signed in, nothing else calls the service, and would notice that it can be reached again.
    let isOver = false;
    const askAgain = async () => {
      await sleep(ASK_AGAIN_MS);
      if (isOver) return;
      await signInMethodQuery.execute({ serviceHost: `https://${deployment.serviceHost}` }).catch(() => {});
      void askAgain();
    };
    void askAgain();
    return () => {
      isOver = true;
    };
  }, [isNeeded, type, isInternetReachable]);
}
