import { SERVICE_MOUNT } from '../../protocol/deployment';
import type { Cookies } from '../types';
import { resolveAddress } from './addresses';

/** They prove the user's identity, so they don't stay. */
const LIFE_MS = 3_600_000;
const NAMES = 'WebCookies';
const names = (): string[] => JSON.parse(localStorage.getItem(NAMES) ?? '[]') as string[];
/** Below the service's path a cookie goes before one of the same name that the service has set for all. */
const path = SERVICE_MOUNT;

/** Pages of the service may have been shown, and the user may have signed in there. */
const VISITED = 'ServicePages';
export function noteVisit(url: string): void {
  if (url.startsWith(`${location.origin}${SERVICE_MOUNT}/`)) localStorage.setItem(VISITED, 'yes');
}
/** Its own cookies are out of reach here. */
async function endServiceSession(): Promise<void> {
  if (!localStorage.getItem(VISITED)) return;
  try {
    await fetch(`${location.origin}${SERVICE_MOUNT}/oxauth/end_session`);
    localStorage.removeItem(VISITED);
  } catch {
    // Without a network no other sign-in works either; the next attempt comes here again.
  }
}

export const cookies: Cookies = {
  async setFromResponse(url, header) {
    if (!resolveAddress(url).startsWith(`${location.origin}${SERVICE_MOUNT}/`))
      throw new Error('Cookies can be set for the service only');
    const [, name, value] = /^\s*([^=;\s]+)\s*=\s*([^;]*)/.exec(header) ?? [];
    if (name === undefined || value === undefined) throw new Error('This is no cookie');
    localStorage.setItem(NAMES, JSON.stringify([...new Set([...names(), name])]));
    await cookieStore.set({ name, value, path, expires: Date.now() + LIFE_MS, sameSite: 'strict' });
  },
  async clearAll() {
    await endServiceSession();
    await Promise.all(names().map((name) => cookieStore.delete({ name, path })));
    localStorage.removeItem(NAMES);
  },
};
