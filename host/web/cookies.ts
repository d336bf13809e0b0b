import { SERVICE_MOUNT } from '../../protocol/deployment';
import type { Cookies } from '../types';
import { resolveAddress } from './addresses';

/** They prove who somebody is, so they don't stay. */
const LIFE_MS = 3_600_000;
const NAMES = 'WebCookies';
const names = (): string[] => JSON.parse(localStorage.getItem(NAMES) ?? '[]') as string[];
/** Below the service's path a cookie goes before one of the same name that the service has set for all. */
const path = SERVICE_MOUNT;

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
    await Promise.all(names().map((name) => cookieStore.delete({ name, path })));
    localStorage.removeItem(NAMES);
  },
};
