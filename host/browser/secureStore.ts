import type { SecureStore } from '../types';
import { ask, tablesOf, written } from './database';

interface Sealed {
  iv: Uint8Array<ArrayBuffer>;
  data: ArrayBuffer;
}
const ALL = 'all';

/**
 * Values are encrypted with a key that the browser never gives out. They are all in one record, because records can be
 * deleted with a browser's tools: without the one that says that there is a passcode, the app would be open.
 */
export function encryptedStore(): SecureStore {
  const table = tablesOf('secure', ['keys', 'values']);
  let key: Promise<CryptoKey> | undefined;
  const theKey = (): Promise<CryptoKey> => {
    key ??= findKey().catch((error) => {
      key = undefined;
      throw error;
    });
    return key;
  };
  const keptKey = async () => ask<CryptoKey | undefined>((await table('keys', 'readonly')).get('main'));
  // Starts reading the key at once, since the first caller usually waits for it. If this fails, callers try again.
  const ahead = keptKey().catch(() => undefined);
  const findKey = async (): Promise<CryptoKey> => {
    const kept = (await ahead) ?? (await keptKey());
    if (kept) return kept;
    const made = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
      'encrypt',
      'decrypt',
    ]);
    // The page and the worker may both be first: the one that adds the key wins.
    try {
      await written((await table('keys', 'readwrite')).add(made, 'main'));
      return made;
    } catch (error) {
      const theirs = await keptKey();
      if (!theirs) throw error;
      return theirs;
    }
  };

  const decrypt = async ({ iv, data }: Sealed): Promise<string | null> => {
    const secret = await theKey();
    try {
      return new TextDecoder().decode(await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, secret, data));
    } catch {
      // The value was encrypted with a key that is lost. The user has to sign in again.
      return null;
    }
  };
  const read = async (): Promise<Map<string, string>> => {
    const records = await table('values', 'readonly');
    const [names, sealed] = await Promise.all([ask(records.getAllKeys()), ask<Sealed[]>(records.getAll())]);
    const values = new Map<string, string>();
    for (const [i, record] of sealed.entries()) {
      const text = await decrypt(record);
      if (text === null) continue;
      if (names[i] === ALL) for (const [name, value] of JSON.parse(text)) values.set(name, value);
      // Earlier versions gave each value a record of its own.
      else values.set(String(names[i]), text);
    }
    return values;
  };
  /** The page and the worker both write. */
  const change = (edit: (values: Map<string, string>) => void): Promise<void> =>
    navigator.locks.request('secure-store', async () => {
      const values = await read();
      edit(values);
      const iv = crypto.getRandomValues(new Uint8Array(12));
      const text = new TextEncoder().encode(JSON.stringify([...values]));
      const data = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, await theKey(), text);
      const records = await table('values', 'readwrite');
      records.clear();
      await written(records.put({ iv, data }, ALL));
    });

  return {
    get: async (name) => (await read()).get(name) ?? null,
    set: (name, value) => change((values) => values.set(name, value)),
    remove: (name) => change((values) => values.delete(name)),
  };
}
