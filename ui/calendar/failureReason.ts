import { textsOf } from '../i18n';
import { host } from '../kit';

/** The reason to show for a failed call. Without a network, the error only says that nothing could be fetched. */
export const failureReason = (error: unknown): string =>
  host().network.isInternetReachable === false
    ? textsOf('CalendarWidget')('connectFailedOffline')
    : error instanceof Error
      ? error.message
      : String(error);
