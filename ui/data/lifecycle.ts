import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { createLogger, type Logger, logger } from '../../core/logger';
import { createTraceContext, traceEventEnd, traceEventStart } from '../../core/trace';
import type { AppStateStatus } from '../../host/types';
import { host } from '../base/host';
import { useNetwork } from '../base/network';
import { useLatest } from '../base/timing';
import { markUserEvent } from './client';
import { getDayStartDate, millisecondsToNextMinute } from './dates';

export const useAppStatus = (): AppStateStatus =>
  useSyncExternalStore(
    (listener) => host().appState.onChange(listener),
    () => host().appState.current(),
  );
const minuteListeners = new Set<() => void>();
let stopMinutes: (() => void) | undefined;
function followMinutes(): () => void {
  const tell = () => {
    for (const listener of [...minuteListeners]) listener();
  };
  let timer: ReturnType<typeof setTimeout>;
  const wait = () => {
    timer = setTimeout(() => {
      tell();
      wait();
    }, millisecondsToNextMinute());
  };
  wait();
  // In the background, timers may be delayed, so also check when the app comes back.
  const stop = host().appState.onChange(tell);
  return () => {
    clearTimeout(timer);
    stop();
  };
}
/**
 * Calls `listener` at the beginning of each minute, and when the app comes back to the front. Returns a function that stops
 * this.
 */
export function onMinute(listener: () => void): () => void {
  minuteListeners.add(listener);
  stopMinutes ??= followMinutes();
  return () => {
    minuteListeners.delete(listener);
    if (minuteListeners.size) return;
    stopMinutes?.();
    stopMinutes = undefined;
  };
}
/** A value that depends on the present time. The component is only drawn again when the value changes. */
export const useClock = <T extends string | number>(read: (now: Date) => T): T =>
  useSyncExternalStore(onMinute, () => read(new Date()));
/** A number that changes with the day and with the device's time zone, for texts such as "Yesterday". */
export const useToday = (): number => useClock((now) => getDayStartDate(now).getTime());

/** Null as long as it isn't known. */
export const useIsInternetReachable = (): boolean | null =>
  useNetwork(() => host().network.isInternetReachable);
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
