/** Addresses of files that the resource cache fetches with an account's authorisation. */
import { md5 } from '../../../core/md5';

/** Where the secure store keeps the auth string of the user with that key. */
export const getSecureStorageKey = (userKey: string): string => `auth ${userKey}`;

/**
 * The address of the cached file, or the address itself when there is no account to fetch it with. The user key, never a
 * token, goes into it.
 */
export function urlToNativeCache(
  name: string,
  hash: string | null | undefined,
  url: string,
  userKey: string | null | undefined,
): string {
  if (!url || !userKey) return url;
  const tokenKey = encodeURIComponent(`tokenKey="${getSecureStorageKey(userKey)}"`);
  return `qd-cache://${tokenKey}+${encodeURIComponent(name)}+${hash || md5(url)}+${encodeURI(url)}`;
}
