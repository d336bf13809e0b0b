import { useCallback, useEffect, useSyncExternalStore } from 'react';
import { useLatest } from '../../base/timing';
import type { UserPreferences } from '../../data';

/** A stored value, kept up to date. */
export function useStored<T extends string | number | boolean | undefined>(
  { userPrefs, key }: { userPrefs: UserPreferences; key: string },
  read: () => T,
): T {
  const follow = useCallback(
    (listener: () => void) => {
      const subscription = userPrefs.subscribe(key, listener);
      return () => subscription.unsubscribe();
    },
    [userPrefs, key],
  );
  return useSyncExternalStore(follow, read);
}

/** Calls back each time one of these is stored, even if its value is the same as before. */
export function useStoredEvent(
  userPrefs: UserPreferences,
  keys: readonly string[],
  onStored: () => void,
): void {
  const latest = useLatest(onStored);
  const names = keys.join('\n');
  useEffect(() => {
    const subscriptions = names.split('\n').map((key) => userPrefs.subscribe(key, () => latest.current()));
    return () => {
      for (const subscription of subscriptions) subscription.unsubscribe();
    };
  }, [userPrefs, names, latest]);
}
