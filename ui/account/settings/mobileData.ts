import { GlobalPreferenceKeys, useGlobalPreference } from '../../data';
import { host } from '../../kit';

export const useIsSyncWifiOnly = (): boolean =>
  useGlobalPreference(GlobalPreferenceKeys.SyncWifiOnly, Boolean);

/**
 * Most computers don't tell what kind of network they use. So only networks that are known to cost something are avoided.
 */
export const isOnMobileData = (): boolean => host().network.type === 'cellular';

/** Whether the device tells one network from another at all. */
export const knowsNetworks = (): boolean => ['wifi', 'cellular', 'ethernet'].includes(host().network.type);
