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
