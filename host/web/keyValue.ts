import { safeParse } from '../../core/json';
import { createLogger } from '../../core/logger';
import { ask, tablesOf, written } from '../browser/database';
import type { KeyValueStore } from '../types';

const logger = createLogger('host.keyValue');

interface Change {
  /** Null once the value was removed. */
  value: string | null;
  time: number;
}
const CHANGES = 'changes';
const timeKeyOf = (key: string) => `${key}::time`;
const copiedAt = (key: string) => Number(localStorage.getItem(timeKeyOf(key)));

/** Returns whether there was room for it. */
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
 * A database has each change at once. `localStorage` has a copy for when there is no room in the database, or when that was
 * lost; the browser writes it down up to a minute late. The newer one counts. While the database can't be read, `getItem`
 * fails instead of giving the copy: what a caller makes of an old value would be written over the last changes.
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
      // Without it the browser first asks the page for more, which may be gone by then.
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

/** For all of the page. */
export const keyValue = keyValueStore();

/** Makes a new value of the present one. Other windows that do the same wait for it. */
export const updateItem = <T>(key: string, update: (value: T | null) => T): Promise<void> =>
  navigator.locks.request(`settings ${key}`, async () => {
    const text = await keyValue.getItem(key);
    const updated = JSON.stringify(update(safeParse<T>(text)));
    if (updated !== text) await keyValue.setItem(key, updated);
  });
