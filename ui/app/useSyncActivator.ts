import { useEffect } from 'react';
import { createLogger } from '../../core/logger';
import { isOnMobileData, useIsSyncWifiOnly } from '../account/settings/mobileData';
import { gql } from '../data';
import { host, useLatest } from '../kit';

const logger = createLogger('sync');
const checkForNewsMutation = gql('mutation { ForceDownsync(wait: false) { success } }');

/** Fetches what has changed elsewhere as soon as the app comes back into view, unless that may not cost mobile data. */
export function useSyncActivator(): void {
  const isWifiOnly = useLatest(useIsSyncWifiOnly());
  useEffect(() => {
    let wasAway = false;
    return host().appState.onChange((state) => {
      const isAllowed = !(isWifiOnly.current && isOnMobileData());
      if (state === 'active' && wasAway && isAllowed)
        checkForNewsMutation.execute().catch((error) => logger.warn('Could not look for news', error));
      wasAway = state === 'background' || (wasAway && state !== 'active');
    });
  }, [isWifiOnly]);
}
