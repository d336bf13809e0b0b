import { textsOf } from '../i18n';
import { host } from '../kit';

/** What to tell people of a call that has failed. Without a network, the error itself only says that nothing was fetched. */
export const failureReason = (error: unknown): string =>
  host().network.isInternetReachable === false
    ? textsOf('CalendarWidget')('connectFailedOffline')
    : error instanceof Error
      ? error.message
      : String(error);
