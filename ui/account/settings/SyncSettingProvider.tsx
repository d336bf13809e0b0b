import { createContext, type ReactNode, useContext, useEffect, useRef } from 'react';
import { createLogger } from '../../../core/logger';
import { useNetwork } from '../../base/network';
import { gql, useAppStatus } from '../../data';
import { SyncProgressContext } from '../../kit';
import { isOnMobileData, useIsSyncWifiOnly } from './mobileData';

const logger = createLogger('sync');
const startSyncMutation = gql('mutation { StartSync { success } }');
const pauseSyncMutation = gql('mutation { PauseSync { success } }');

const SyncSettingsContext = createContext({});
const nothing = {};

/** Pauses synchronization on mobile data if the user wants that. A first download is finished on any network. */
export function SyncSettingProvider({ children }: { children: ReactNode }) {
  const isWifiOnly = useIsSyncWifiOnly();
  const isMobile = useNetwork(isOnMobileData);
  const isActive = useAppStatus() === 'active';
  const { syncPercent, loading } = useContext(SyncProgressContext);
  const isDown = syncPercent === 100;
  /** Synchronization runs from the start, so only tell the data layer about changes. */
  const isPaused = useRef(false);
  useEffect(() => {
    const pause = isWifiOnly && isMobile && isDown;
    if (loading || !isActive || pause === isPaused.current) return;
    isPaused.current = pause;
    logger.info(`${pause ? 'Pausing' : 'Starting'} sync`, { isWifiOnly, isMobile, isDown });
    (pause ? pauseSyncMutation : startSyncMutation).execute().catch((error) => {
      // The next change tries again.
      isPaused.current = !pause;
      logger.error(`Error ${pause ? 'pausing' : 'starting'} sync:`, error);
    });
  }, [isWifiOnly, isMobile, isActive, isDown, loading]);
  return <SyncSettingsContext.Provider value={nothing}>{children}</SyncSettingsContext.Provider>;
}
