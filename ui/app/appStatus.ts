/*
 * Hooks for the app's life cycle: the host's present status, a condition that sticks, and logging
 * of mounts.
 */
import { useEffect, useState, useSyncExternalStore } from 'react';
import { logger } from '../../core/logger';
import { host } from '../kit';

export const useAppStatus = () =>
  useSyncExternalStore(
    (listener) => host().appState.onChange(listener),
    () => host().appState.current(),
  );

/** Once true, a condition stays true. */
export function useLatch(condition: boolean): boolean {
  const [isSet, setIsSet] = useState(condition);
  // React allows a component to set its own state while rendering; without the isSet check this
  // would loop.
  if (condition && !isSet) setIsSet(true);
  return isSet || condition;
}

export function useLogLifecycleEffect(name: string): void {
  useEffect(() => {
    logger.debug(`${name} mounted`);
    return () => logger.debug(`${name} unmounted`);
  }, [name]);
}
