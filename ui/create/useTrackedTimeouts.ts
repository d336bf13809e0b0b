import { useEffect, useState } from 'react';

/** Timers by key. A new timer replaces the one with the same key, and all end with their component. */
export function useTrackedTimeouts() {
  const [timers] = useState(() => {
    const pending = new Map<string, ReturnType<typeof setTimeout>>();
    const clearTimeoutTracked = (key: string) => {
      clearTimeout(pending.get(key));
      pending.delete(key);
    };
    return {
      setTimeoutTracked(callback: () => void, milliseconds: number, key: string) {
        clearTimeoutTracked(key);
        pending.set(
          key,
          setTimeout(() => {
            pending.delete(key);
            callback();
          }, milliseconds),
        );
      },
      clearTimeoutTracked,
      clearTimeoutsTracked: () => [...pending.keys()].forEach(clearTimeoutTracked),
    };
  });
  useEffect(() => timers.clearTimeoutsTracked, [timers]);
  return timers;
}
