import { createLogger } from '../../core/logger';
import { ask, openDatabase, written } from '../browser/database';
import type { KeyValueStore } from '../types';

const logger = createLogger('host.keyValue');

interface Change {
  /** Null once the value was removed. */
  value: string | null;
  time: number;
}
const CHANGES = 'changes';
/** The time of the latest change that `localStorage` has. */
const LATEST = 'LatestChange';
/** A start without the last changes is better than none. */
const DATABASE_TIMEOUT_MS = 10_000;

/**
 * Values lie in `localStorage`, which the browser writes down up to a minute late, though in the order of the changes. A
 * database has the last change of each value at once, and whatever is newer there comes back at the next start.
 */
export function keyValueStore(): KeyValueStore {
  const database = openDatabase('settings', [CHANGES]);
  const latest = () => Number(localStorage.getItem(LATEST));
  const apply = (key: string, { value, time }: Change) => {
    if (value === null) localStorage.removeItem(key);
    else localStorage.setItem(key, value);
    localStorage.setItem(LATEST, String(time));
  };

  const restore = async () => {
    const changes = (await database).transaction(CHANGES).objectStore(CHANGES);
    const [keys, all] = await Promise.all([ask(changes.getAllKeys()), ask<Change[]>(changes.getAll())]);
    const last = latest();
    const missing = all
      .map((change, i) => ({ key: String(keys[i]), change }))
      .filter(({ change }) => change.time > last)
      .sort((a, b) => a.change.time - b.change.time);
    for (const { key, change } of missing) apply(key, change);
  };
  const restored = Promise.race([
    restore().catch((error) => logger.error('The last changes of settings can’t be read', error)),
    new Promise((done) => setTimeout(done, DATABASE_TIMEOUT_MS)),
  ]);

  const change = async (key: string, value: string | null) => {
    await restored;
    // The clock may have been set back.
    const latestChange = { value, time: Math.max(Date.now(), latest() + 1) };
    apply(key, latestChange);
    try {
      const changes = (await database).transaction(CHANGES, 'readwrite').objectStore(CHANGES);
      await written(changes.put(latestChange, key));
    } catch (error) {
      logger.warn(`${key} will be on the disk only when the browser writes it down`, error);
    }
  };
  return {
    async getItem(key) {
      await restored;
      return localStorage.getItem(key);
    },
    setItem: change,
    removeItem: (key) => change(key, null),
  };
}
