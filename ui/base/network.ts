import { useSyncExternalStore } from 'react';
import { host } from './host';

const follow = (listener: () => void) => host().network.onChange(listener);
/** What `read` says of the network. It is asked again whenever that changes. */
export const useNetwork = <T extends string | boolean | null>(read: () => T): T =>
  useSyncExternalStore(follow, read);
