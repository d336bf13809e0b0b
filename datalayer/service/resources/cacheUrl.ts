/** Addresses of files that the resource cache fetches with an account's authorisation. */
import { md5 } from '../../../core/md5';

/** The key under which the secure store keeps the auth string of a user. */
export const getSecureStorageKey = (userKey: string): string => `auth ${userKey}`;

/**
 * The address of a cached file, or the plain address if there is no account to fetch it with. It contains the user key,
 * but never a token.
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
