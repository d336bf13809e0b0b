/** The credential of a connected calendar or drive, which the service keeps for the account. */
import type { Trace } from '../../../core/trace';
import type { ThriftComm } from '../../contracts/stores';
import { decodeAuthData } from './authData';

/**
 * Taken from the third parameter of the store's own setOAuthCredential, after the trace and the
 * token, so the type follows that contract.
 */
export type OAuthCredential = Parameters<ReturnType<ThriftComm['getUtilityStore']>['setOAuthCredential']>[2];

export function getScopedGoogleOAuthCredential(
  trc: Trace,
  comm: ThriftComm,
  authStr: string,
  scope: string,
): Promise<OAuthCredential> {
  // The store's address comes from the same auth string as the token. As the function isn't async,
  // an error in decoding is thrown at once, not as a rejection.
  const { token, urls } = decodeAuthData(authStr);
  return comm.getUtilityStore(urls.utilityUrl).getScopedGoogleOAuthCredential(trc, token, token, scope);
}
export function setOAuthCredential(
  trc: Trace,
  comm: ThriftComm,
  authStr: string,
  credential: OAuthCredential,
): Promise<undefined> {
  const { token, urls } = decodeAuthData(authStr);
  return comm.getUtilityStore(urls.utilityUrl).setOAuthCredential(trc, token, credential);
}
