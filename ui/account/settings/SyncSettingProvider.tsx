import { createContext, type ReactNode, useContext, useEffect, useSyncExternalStore } from 'react';
import { createLogger } from '../../../core/logger';
import { GlobalPreferenceKeys, gql, useAppStatus, useGlobalPreference } from '../../data';
import { host, SyncProgressContext } from '../../kit';

const logger = createLogger('sync');
const startSyncMutation = gql('mutation { StartSync { success } }');
const pauseSyncMutation = gql('mutation { PauseSync { success } }');

export const SyncSettingsContext = createContext({});
const nothing = {};

const useNetworkType = () =>
  useSyncExternalStore(
    (listener) => host().network.onChange(listener),
    () => host().network.type,
  );

/**
 * Keeps the synchronization to wireless networks for whoever wants that. What has begun to come down is finished on any
 * network.
 */
export function SyncSettingProvider({ children }: { children: ReactNode }) {
  const isWifiOnly = useGlobalPreference(GlobalPreferenceKeys.SyncWifiOnly, Boolean, false);
  const network = useNetworkType();
  const status = useAppStatus();
  const { syncPercent, loading } = useContext(SyncProgressContext);
  const isDown = syncPercent === 100;
  useEffect(() => {
    if (loading || status !== 'active') return;
    logger.info('Sync WiFi Only:', String(isWifiOnly), 'Network Connection:', network);
    const isPaused = isWifiOnly && network !== 'wifi' && isDown;
    const mutation = isPaused ? pauseSyncMutation : startSyncMutation;
    mutation
      .execute()
      .catch((error) => logger.error(`Error ${isPaused ? 'pausing' : 'starting'} sync:`, error));
  }, [isWifiOnly, network, status, isDown, loading]);
  return <SyncSettingsContext.Provider value={nothing}>{children}</SyncSettingsContext.Provider>;
}
