/** Finds the auth string of a sync context in that of the account. */
import { PERSONAL_USER_CONTEXT, VAULT_USER_CONTEXT } from '../../contracts/constants';
import { decodeAuthData, encodeAuthData } from './authData';

/** The auth string for calls in a sync context. Null if the account has none, as for contexts that keep their own. */
export function authOfContext(authStr: string, context: string): string | null {
  if (context === PERSONAL_USER_CONTEXT) return authStr;
  const vaultAuth = context === VAULT_USER_CONTEXT ? decodeAuthData(authStr).vaultAuth : undefined;
  return vaultAuth ? encodeAuthData(vaultAuth) : null;
}
export const vaultUserIDOf = (authStr: string): number | null =>
  decodeAuthData(authStr).vaultAuth?.userID ?? null;
