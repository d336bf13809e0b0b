import { useEffect, useMemo, useState } from 'react';
import { createLogger } from '../../core/logger';
import { I18NTable, translate } from '../i18n';
import { host, isAndroid } from './host';
import { useNetwork } from './network';
import { useDebounced } from './timing';

const log = createLogger('ui');

export interface PullToRefresh {
  refreshing: boolean;
  onRefresh: () => void;
  title?: string;
  enabled?: boolean;
}

let download: () => Promise<unknown> = async () => {};
/** The app tells how everything is fetched from the service at once. */
export const setForceDownload = (next: () => Promise<unknown>) => {
  download = next;
};

const betweenDownloadsMs = 5000;
const longestSpinnerMs = 2000;

/** Fetches from the service when the user pulls. Several pulls in a row fetch once more at the end. */
export function usePullToRefresh(): PullToRefresh {
  const [refreshing, setRefreshing] = useState(false);
  // Ask the device whether there is a network. A failed call doesn't mean much: it may have been made in a tunnel.
  const hasNetwork = useNetwork(() => host().network.type !== 'none');

  useEffect(() => {
    if (!refreshing) return;
    const timer = setTimeout(() => setRefreshing(false), longestSpinnerMs);
    return () => clearTimeout(timer);
  }, [refreshing]);

  const onRefresh = useDebounced(
    () => {
      setRefreshing(true);
      download()
        .catch((error) => log.error('Exec fetch failed', error))
        .finally(() => setRefreshing(false));
    },
    betweenDownloadsMs,
    { leading: true },
  );

  const title = isAndroid() ? undefined : hasNetwork ? '' : translate(I18NTable.Errors, 'errorOffline');
  const enabled = isAndroid() ? hasNetwork : undefined;
  return useMemo(() => ({ refreshing, onRefresh, title, enabled }), [refreshing, onRefresh, title, enabled]);
}
