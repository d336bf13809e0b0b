import { sha256 } from './sha256';

/** The user id that stands for no user. */
export const NullUserID = 0;

export function uuid(): string {
  const c = globalThis.crypto;
  if (c.randomUUID) return c.randomUUID();
  const b = c.getRandomValues(new Uint8Array(16));
  b[6] = (b[6]! & 15) | 64;
  b[8] = (b[8]! & 63) | 128;
  const hex = Array.from(b, (x) => x.toString(16).padStart(2, '0')).join('');
  return `${hex.slice(0, 8)}-${hex.slice(8, 12)}-${hex.slice(12, 16)}-${hex.slice(16, 20)}-${hex.slice(20)}`;
}

/** Converts user ids to text keys for maps and tables, and back. */
export const keyStringForUserID = (userID: number): string => String(userID);
export const userIDForKeyString = (key: string): number => Number(key);

/** Identifies the credentials that an error is about, without containing them. */
export const hashTokenForAuthError = (token: string): string => (token ? sha256(token).slice(0, 16) : '');
