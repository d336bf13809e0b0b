/*
 * Keeps the app's secrets and sealed values in two separate maps, and answers for the fingerprint
 * sensor and the lifecycle without doing anything. Each call to fakeLock starts with empty maps,
 * so tests don't share secrets.
 */
import type { Biometrics, Lifecycle, SecretsManager, SecureStore } from '../types';

/** A device with a fingerprint sensor. Tests set its answer. */
export function fakeLock() {
  const secrets = new Map<string, string>();
  const secretsManager: SecretsManager = {
    saveSecret: async (secret, service) => void secrets.set(service, secret),
    // A service without a saved secret matches no text, so the answer is false.
    compareSecret: async (secret, service) => secrets.get(service) === secret,
  };
  const biometrics: Biometrics = {
    isSupported: async () => true,
    authenticate: async () => 1,
    allowBackButton() {},
  };
  const sealed = new Map<string, string>();
  const secureStore: SecureStore = {
    get: async (key) => sealed.get(key) ?? null,
    set: async (key, value) => void sealed.set(key, value),
    remove: async (key) => void sealed.delete(key),
  };
  const lifecycle: Lifecycle = { startLifecycle() {}, setAppSecured() {}, dismissObscuredSnapshot() {} };
  return { secretsManager, secureStore, biometrics, lifecycle };
}
