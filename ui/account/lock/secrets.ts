import { host } from '../../kit';

/** Keeps `secret` under the name of its service, in the place of what was there. */
export const storeSecret = (secret: string, service: string): Promise<void> =>
  host().secretsManager.saveSecret(secret, service);
/** The comparison happens in the device's own store: nobody here ever reads the secret. Without one it is false. */
export const checkSecret = (service: string, secret: string): Promise<boolean> =>
  host().secretsManager.compareSecret(secret, service);
