import { safeParse } from '../../core/json';
import { createLogger } from '../../core/logger';
import { ask, tablesOf, written } from '../browser/database';
import type { KeyValueStore } from '../types';

const logger = createLogger('host.keyValue');

interface Change {
  /** Null if the value was removed. */
  value: string | null;
  time: number;
}
const CHANGES = 'changes';
const timeKeyOf = (key: string) => `${key}::time`;
const copiedAt = (key: string) => Number(localStorage.getItem(timeKeyOf(key)));

/** Returns whether there was room for the copy. */
function copy(key: string, { value, time }: Change): boolean {
  try {
    if (value === null) localStorage.removeItem(key);
    else localStorage.setItem(key, value);
    localStorage.setItem(timeKeyOf(key), String(time));
    return true;
  } catch {
    return false;
  }
}

/**
 * Each change is in a database at once. `localStorage` has a copy, for when the database has no room or was lost; browsers
 * write it to disk up to a minute later. The newer value counts. While the database can't be read, `getItem` fails instead
 * of returning the copy, because a caller might write an old value over newer changes.
 */
export function keyValueStore(): KeyValueStore {
  const table = tablesOf('settings', [CHANGES]);
  const change = async (key: string, value: string | null) => {
    // The clock may have been set back.
    const latest = { value, time: Math.max(Date.now(), copiedAt(key) + 1) };
    const isCopied = copy(key, latest);
    try {
      const changes = await table(CHANGES, 'readwrite');
      const request = changes.put(latest, key);
      // Without this call the browser first asks the page for more changes, and the page may be gone by then.
      changes.transaction.commit();
      await written(request);
    } catch (error) {
      if (!isCopied) throw error;
      logger.warn(`${key} will be on the disk only when the browser writes it down`, error);
    }
  };
  return {
    async getItem(key) {
      const kept = await ask<Change | undefined>((await table(CHANGES, 'readonly')).get(key));
      return kept && kept.time > copiedAt(key) ? kept.value : localStorage.getItem(key);
    },
    setItem: change,
    removeItem: (key) => change(key, null),
  };
}

/** The store that the whole page uses. */
export const keyValue = keyValueStore();

/** Makes a new value from the present one. Other windows that do the same wait for it. */
export const updateItem = <T>(key: string, update: (value: T | null) => T): Promise<void> =>
  navigator.locks.request(`settings ${key}`, async () => {
    const text = await keyValue.getItem(key);
    const updated = JSON.stringify(update(safeParse<T>(text)));
    if (updated !== text) await keyValue.setItem(key, updated);
  });
