import { safeParse } from '../../core/json';
import { SERVICE_MOUNT } from '../../protocol/deployment';
import type { Cookies } from '../types';
import { resolveAddress } from './addresses';
import { keyValue, updateItem } from './keyValue';

/** These cookies prove the user's identity, so they soon expire. */
const LIFE_MS = 3_600_000;
const NAMES = 'WebCookies';
/** With this path, a cookie has priority over one with the same name that the service has set for all paths. */
const path = SERVICE_MOUNT;

/** Somebody who signs in has to wait for this. */
const END_SESSION_LIMIT_MS = 5000;
/**
 * The service's own cookies can't be deleted from here, so the service does that. It is always asked: the user may have
 * signed in on a page in another tab.
 */
async function endServiceSession(): Promise<void> {
  try {
    const signal = AbortSignal.timeout(END_SESSION_LIMIT_MS);
    await fetch(`${location.origin}${SERVICE_MOUNT}/oxauth/end_session`, { signal });
  } catch {
    // Without a network no other sign-in works either. The next one tries this again.
  }
}

async function clearAll(): Promise<void> {
  await endServiceSession();
  const names = safeParse<string[]>(await keyValue.getItem(NAMES)) ?? [];
  await Promise.all(names.map((name) => cookieStore.delete({ name, path })));
  await keyValue.removeItem(NAMES);
}
let lastClearing: Promise<void> = Promise.resolve();

export const cookies: Cookies = {
  async setFromResponse(url, header) {
    if (!resolveAddress(url).startsWith(`${location.origin}${SERVICE_MOUNT}/`))
      throw new Error('Cookies can be set for the service only');
    const [, name, value] = /^\s*([^=;\s]+)\s*=\s*([^;]*)/.exec(header) ?? [];
    if (name === undefined || value === undefined) throw new Error('This is no cookie');
    // A clearing that is still waiting for the service would delete this cookie, too.
    await lastClearing.catch(() => {});
    await updateItem<string[]>(NAMES, (names) => [...new Set([...(names ?? []), name])]);
    await cookieStore.set({ name, value, path, expires: Date.now() + LIFE_MS, sameSite: 'strict' });
  },
  // One after another: a late answer would end a sign-in that has begun since.
  clearAll: () => (lastClearing = lastClearing.then(clearAll, clearAll)),
};
