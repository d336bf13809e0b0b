import type { Biometrics, Lifecycle, SecretsManager } from '../types';

/** A device that knows its owner: tests change what the finger says. */
export function fakeLock() {
  const secrets = new Map<string, string>();
  const secretsManager: SecretsManager = {
    saveSecret: async (secret, service) => void secrets.set(service, secret),
    compareSecret: async (secret, service) => secrets.get(service) === secret,
  };
  const biometrics: Biometrics = {
    isSupported: async () => true,
    authenticate: async () => 1,
    allowBackButton() {},
  };
  const lifecycle: Lifecycle = { startLifecycle() {}, setAppSecured() {}, dismissObscuredSnapshot() {} };
  return { secretsManager, biometrics, lifecycle };
}
