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

test('nobody takes a single value out of the secure store, and none is lost when two write', async () => {
  const [page, worker] = [encryptedStore(), encryptedStore()];
  await Promise.all([page.set('lock', 'on'), worker.set('token', 'T'), page.set('tries', '4')]);
  const database = await new Promise<IDBDatabase>((resolve) => {
    const request = indexedDB.open('secure');
    request.onsuccess = () => resolve(request.result);
  });
  const names = await new Promise((resolve) => {
    const request = database.transaction('values').objectStore('values').getAllKeys();
    request.onsuccess = () => resolve(request.result);
  });
  database.close();
  expect(names).toHaveLength(1);
  expect(await Promise.all(['lock', 'token', 'tries'].map(worker.get))).toEqual(['on', 'T', '4']);
  await page.remove('token');
  expect(await Promise.all(['lock', 'token'].map(worker.get))).toEqual(['on', null]);
});
