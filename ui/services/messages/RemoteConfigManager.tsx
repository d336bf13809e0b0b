/*
 * Keeps the service's settings in state and provides them through context: a fetch at mount and
 * whenever the app becomes active only starts the reading, while the values come in through
 * onChange and replace the whole set.
 */
import { createContext, type ReactNode, useCallback, useEffect, useState } from 'react';
import { createLogger } from '../../../core/logger';
import { useAppDidBecomeActive } from '../../data';
import { host } from '../../kit';

const logger = createLogger('RemoteConfig');

/** Settings that the service changes without a new app, by their names. */
const RemoteConfigManagerContext = createContext<{ modulesState: Readonly<Record<string, string>> }>({
  modulesState: {},
});

export function RemoteConfigManagerProvider({ children }: { children?: ReactNode }) {
  const [value, setValue] = useState({ modulesState: {} });
  const fetch = useCallback(() => {
    host()
      .remoteConfig.fetchConfigFromRemote()
      .catch((error: unknown) => logger.warn('The settings of the service could not be read', error));
  }, []);
  // Stands before the effect that fetches: effects run in order, so the listener is in place when
  // the first fetch starts.
  useEffect(() => host().remoteConfig.onChange((modulesState) => setValue({ modulesState })), []);
  useEffect(fetch, [fetch]);
  useAppDidBecomeActive(fetch);
  return <RemoteConfigManagerContext.Provider value={value}>{children}</RemoteConfigManagerContext.Provider>;
}
