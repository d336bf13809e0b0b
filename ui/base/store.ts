import { useSyncExternalStore } from 'react';

/** A value that lives outside any component; setting it draws all components again that use it. */
export function createStore<T>(initial: T) {
  let value = initial;
  const listeners = new Set<() => void>();
  const subscribe = (listener: () => void) => {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  };
  return {
    get: () => value,
    set(next: T) {
      if (Object.is(next, value)) return;
      value = next;
      for (const listener of [...listeners]) listener();
    },
    follow: subscribe,
    use: () => useSyncExternalStore(subscribe, () => value),
  };
}
