import { useEffect } from 'react';
import { createLogger } from '../../core/logger';
import { gql } from '../data';
import { host } from '../kit';

const logger = createLogger('sync');
const checkForNewsMutation = gql('mutation { ForceDownsync(wait: false) { success } }');

/** Fetches what has changed elsewhere as soon as the app comes back into view. */
export function useSyncActivator(): void {
  useEffect(() => {
    let wasAway = false;
    return host().appState.onChange((state) => {
      if (state === 'active' && wasAway)
        checkForNewsMutation.execute().catch((error) => logger.warn('Could not look for news', error));
      wasAway = state === 'background' || (wasAway && state !== 'active');
    });
  }, []);
}
