import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { createLogger, type Logger, logger } from '../../core/logger';
import { createTraceContext, traceEventEnd, traceEventStart } from '../../core/trace';
import type { AppStateStatus } from '../../host/types';
import { host } from '../base/host';
import { useLatest } from '../base/timing';
import { markUserEvent } from './client';

export const useAppStatus = (): AppStateStatus =>
  useSyncExternalStore(
    (listener) => host().appState.onChange(listener),
    () => host().appState.current(),
  );
/** Null as long as it isn't known. */
export const useIsInternetReachable = (): boolean | null =>
  useSyncExternalStore(
    (listener) => host().network.onChange(listener),
    () => host().network.isInternetReachable,
  );
/** Calls each time the app comes back to the front. */
export function useAppDidBecomeActive(callback: () => void): void {
  const status = useAppStatus();
  const last = useRef(status);
  const latest = useLatest(callback);
  useEffect(() => {
    if (status === 'active' && last.current !== 'active') latest.current();
    last.current = status;
  }, [status, latest]);
}

const errorLog = createLogger('ui');
export function useLogErrorOnce(errors: readonly Error[] | undefined, tag: string): void {
  const isLogged = useRef(false);
  useEffect(() => {
    if (!errors?.length || isLogged.current) return;
    isLogged.current = true;
    errorLog.error(tag, errors);
  }, [errors, tag]);
}

/** Gives an accessor that tells when a screen comes and goes. */
export const createUseLogLifectyleEffect =
  (to: Pick<Logger, 'info'>) =>
  (name: string): void => {
    const [trace] = useState(() => {
      const context = createTraceContext('UI.Component');
      traceEventStart(context, `<${name}>`);
      markUserEvent(`<${name}>`);
      to.info(`<${name}>: mounted`);
      return context;
    });
    useEffect(
      () => () => {
        traceEventEnd(trace, `<${name}>`);
        to.info(`<${name}>: unmounted`);
      },
      [trace, name],
    );
  };
export const useLogLifecycleEffect = createUseLogLifectyleEffect(logger);
