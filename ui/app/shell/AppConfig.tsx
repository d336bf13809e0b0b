/*
 * Hands the start properties, the static configuration and the trace file's path to the components
 * below. The host must be set before the provider renders, because the path comes from it.
 */
import { createContext, type ReactNode, useMemo } from 'react';
import type { StartProperties } from '../../../host/types';
import { host } from '../../kit';
import { appStaticConfig, appTracingConfig } from './configuration';

export type AppProperties = StartProperties & { appStartTime: number };
type Configuration = Partial<Omit<AppProperties, 'consumerKey' | 'consumerSecret' | 'keychainAccessGroup'>> &
  typeof appStaticConfig & { tracingConfig: typeof appTracingConfig & { filepath: string } };

export const AppConfigContext = createContext<Configuration>({
  ...appStaticConfig,
  tracingConfig: { ...appTracingConfig, filepath: '' },
});

/** What the app was started with, without what only the data layer may know. */
export function AppConfigProvider({ children, ...properties }: AppProperties & { children: ReactNode }) {
  // The rest object is new on every render, so its text serves as the key: the context changes
  // only when the content does.
  const given = JSON.stringify(properties);
  const value = useMemo(() => {
    const {
      consumerKey: _,
      consumerSecret: __,
      keychainAccessGroup: ___,
      ...open
    } = JSON.parse(given) as AppProperties;
    const filepath = `${host().files.documentsDir}/trace.log`;
    // The static configuration comes later and wins over a start property of the same name.
    return { ...open, ...appStaticConfig, tracingConfig: { ...appTracingConfig, filepath } };
  }, [given]);
  return <AppConfigContext.Provider value={value}>{children}</AppConfigContext.Provider>;
}
