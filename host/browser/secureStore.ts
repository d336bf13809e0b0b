import type { SecureStore } from '../types';

const ask = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

/** Resolves when it is written: without room on the disk a request succeeds, and its transaction fails. */
const written = ({ transaction }: IDBRequest): Promise<void> =>
  new Promise((resolve, reject) => {
    transaction!.oncomplete = () => resolve();
    transaction!.onabort = () => reject(transaction!.error);
  });

/** Values are encrypted with a key that the browser keeps and never gives out. */
export function encryptedStore(): SecureStore {
  const open = (): Promise<IDBDatabase> => {
    const request = indexedDB.open('secure', 1);
    request.onupgradeneeded = () => {
      request.result.createObjectStore('keys');
      request.result.createObjectStore('values');
    };
    return ask(request);
  };
  let database: Promise<IDBDatabase> | undefined;
  const table = async (name: string, mode: IDBTransactionMode) => {
    database ??= open();
    return (await database).transaction(name, mode).objectStore(name);
  };
  let key: Promise<CryptoKey> | undefined;
  const theKey = (): Promise<CryptoKey> => {
    key ??= findKey().catch((error) => {
      key = undefined;
      throw error;
    });
    return key;
  };
  const findKey = async (): Promise<CryptoKey> => {
    const kept = await ask<CryptoKey | undefined>((await table('keys', 'readonly')).get('main'));
    if (kept) return kept;
    const made = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
      'encrypt',
      'decrypt',
    ]);
    // The page and the worker may both be first: whoever adds the key wins.
    try {
      await written((await table('keys', 'readwrite')).add(made, 'main'));
      return made;
    } catch (error) {
      const theirs = await ask<CryptoKey | undefined>((await table('keys', 'readonly')).get('main'));
      if (!theirs) throw error;
      return theirs;
    }
  };

  return {
    async get(name) {
      const kept = await ask<{ iv: Uint8Array<ArrayBuffer>; data: ArrayBuffer } | undefined>(
        (await table('values', 'readonly')).get(name),
      );
      if (!kept) return null;
      const secret = await theKey();
      try {
        const data = await crypto.subtle.decrypt({ name: 'AES-GCM', iv: kept.iv }, secret, kept.data);
        return new TextDecoder().decode(data);
      } catch {
        // Written with a key that is lost: nobody can read it any more, and a new sign-in helps.
        return null;
      }
    },
    async set(name, value) {
      const iv = crypto.getRandomValues(new Uint8Array(12));
      const data = await crypto.subtle.encrypt(
        { name: 'AES-GCM', iv },
        await theKey(),
        new TextEncoder().encode(value),
      );
      await written((await table('values', 'readwrite')).put({ iv, data }, name));
    },
    async remove(name) {
      await written((await table('values', 'readwrite')).delete(name));
    },
  };
}
