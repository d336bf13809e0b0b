import { host } from '../../kit';

/** Keeps `secret` under the name of its service, in the place of what was there. */
export const storeSecret = (secret: string, service: string): Promise<void> =>
  host().secretsManager.saveSecret(secret, service);
/** Compares within the device's own store; the app never reads the secret. False if there is none. */
export const checkSecret = (service: string, secret: string): Promise<boolean> =>
  host().secretsManager.compareSecret(secret, service);
