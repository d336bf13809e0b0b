/*
 * Keeps a secret as a random salt and a slow hash, and checks a guess by deriving the hash again
 * with the stored salt. The secret itself isn't stored. Beside this, fingerprint requests are
 * refused, while the back button can still be blocked and released.
 */
import { decodeBase64, encodeBase64 } from '../../core/base64';
import { safeParse } from '../../core/json';
import type { Back, Biometrics, SecretsManager, SecureStore } from '../types';

/** Makes each guess slow, since passcodes are short. */
const ROUNDS = 300_000;
async function derive(secret: string, salt: Uint8Array): Promise<string> {
  const key = await crypto.subtle.importKey('raw', new TextEncoder().encode(secret), 'PBKDF2', false, [
    'deriveBits',
  ]);
  // The stored record names neither the rounds nor the kind of hash, so after a change here no
  // secret saved before would match.
  const how = { name: 'PBKDF2', hash: 'SHA-256', salt: salt as Uint8Array<ArrayBuffer>, iterations: ROUNDS };
  return encodeBase64(new Uint8Array(await crypto.subtle.deriveBits(how, key, 256)));
}

export function secretsManager(store: SecureStore): SecretsManager {
  const nameOf = (service: string) => `secret:${service}`;
  return {
    async saveSecret(secret, service) {
      const salt = crypto.getRandomValues(new Uint8Array(16));
      const kept = { salt: encodeBase64(salt), hash: await derive(secret, salt) };
      await store.set(nameOf(service), JSON.stringify(kept));
    },
    async compareSecret(secret, service) {
      const kept = safeParse<{ salt: string; hash: string }>(await store.get(nameOf(service)));
      // With nothing saved, this is false without deriving a hash.
      return kept !== null && (await derive(secret, decodeBase64(kept.salt))) === kept.hash;
    },
  };
}

/** Web pages can use a fingerprint only to sign in to a service, not to unlock an app. */
export function biometrics(back: Back): Biometrics {
  const missing = async () => Promise.reject(new Error('no_hardware'));
  let allow: (() => void) | null = null;
  return {
    isSupported: missing,
    authenticate: missing,
    allowBackButton(isAllowed) {
      if (isAllowed) {
        // Calls what `addHandler` returned. Repeated calls with false keep the first handler, so a
        // single call with true undoes them.
        allow?.();
        allow = null;
      } else allow ??= back.addHandler(() => true);
    },
  };
}
