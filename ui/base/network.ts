import { useSyncExternalStore } from 'react';
import { host } from './host';

const follow = (listener: () => void) => host().network.onChange(listener);
/** What `read` says of the network. It is asked again whenever that changes. */
export const useNetwork = <T extends string | boolean | null>(read: () => T): T =>
  useSyncExternalStore(follow, read);
/** As long as nothing is known of the network, it may be tried. */
export const isOffline = (): boolean => {
  const { type, isInternetReachable } = host().network;
  return type !== 'unknown' && isInternetReachable === false;
};
