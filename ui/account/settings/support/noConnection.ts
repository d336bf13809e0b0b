import { host, showNoConnection } from '../../../kit';
import { text } from '../texts';

export const alertNoConnection = (): void => showNoConnection(text('needInternet'));
/** As long as nothing is known of the network, a page may be tried. */
export const isOffline = (): boolean => {
  const { type, isInternetReachable } = host().network;
  return type !== 'unknown' && isInternetReachable === false;
};
