import { GlobalPreferenceKeys, useGlobalPreference } from '../../data';
import { host } from '../../kit';

export const useIsSyncWifiOnly = (): boolean =>
  useGlobalPreference(GlobalPreferenceKeys.SyncWifiOnly, Boolean);

/** Most computers don't say which network they have; only one that is known to cost is spared. */
export const isOnMobileData = (): boolean => host().network.type === 'cellular';

/** Whether the device tells one network from another at all. */
export const knowsNetworks = (): boolean => ['wifi', 'cellular', 'ethernet'].includes(host().network.type);
