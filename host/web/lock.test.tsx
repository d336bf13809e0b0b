/*
 * Checks, against the browser's own IndexedDB, that a saved secret can be compared but doesn't
 * stand in the store as text, and that two stores on the same database see and keep each other's
 * values. Another `encryptedStore()` plays a restart or a second thread, so nothing may depend on
 * what the first holds in memory.
 */
import { expect, test } from 'vitest';
import { encryptedStore } from '../browser/secureStore';
import { secretsManager } from './lock';

test('a secret is compared, never kept', async () => {
  const store = encryptedStore();
  const service = `test ${Date.now()}`;
  const manager = secretsManager(store);
  expect(await manager.compareSecret('', service)).toBe(false);
  await manager.saveSecret('2580', service);
  expect(await store.get(`secret:${service}`)).not.toContain('2580');
  await manager.saveSecret('0000', service);
  // A restart later.
  const later = secretsManager(encryptedStore());
  expect([await later.compareSecret('0000', service), await later.compareSecret('2580', service)]).toEqual([
    true,
    false,
  ]);
  await store.remove(`secret:${service}`);
});

const ask = <T,>(request: IDBRequest<T>) =>
  new Promise<T>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

test('nobody takes a single value out of the secure store, and none is lost when two write', async () => {
  const [page, worker] = [encryptedStore(), encryptedStore()];
  await page.set('lock', 'on');
  // As an earlier version kept it.
  const database = await ask(indexedDB.open('secure'));
  const key = await ask(database.transaction('keys').objectStore('keys').get('main'));
  const iv = new Uint8Array(12);
  const data = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, new TextEncoder().encode('old'));
  // A transaction ends by itself once no request is left, so each use opens a new one.
  const values = () => database.transaction('values', 'readwrite').objectStore('values');
  await ask(values().put({ iv, data }, 'auth 1'));
  expect(await worker.get('auth 1')).toBe('old');

  await Promise.all([page.set('tries', '4'), worker.set('auth 2', 'T'), page.remove('lock')]);
  // Even 'auth 1', which was put in as a record of its own, is by now part of the single record
  // that is left.
  expect(await ask(values().getAllKeys())).toHaveLength(1);
  database.close();
  const names = ['lock', 'tries', 'auth 1', 'auth 2'];
  // `get` is passed to `map` bare, so it has to work without its object.
  expect(await Promise.all(names.map(worker.get))).toEqual([null, '4', 'old', 'T']);
});
