import { AuthError, RetryError, RetryErrorReason, toError } from '../../../core/errors';
import type { Trace } from '../../../core/trace';
import type { MultiUserProvider } from '../../plugins/types';
import { AuthState, type AuthTokenAndState } from './types';

export interface AuthErrorParts {
  users: Pick<MultiUserProvider, 'getAuthTokenAndState' | 'setAuthTokenAndState'>;
  /** The synchronization's search for the sync context whose token was refused, and what came of it. */
  revalidateAuth(trc: Trace, error: AuthError): Promise<AuthTokenAndState | null>;
}

/**
 * Renews the credentials that an error speaks of and answers a retry error, or answers the error to report. Calls that
 * failed with the same token share one renewal, and late ones learn that it has been replaced.
 */
export function makeAuthErrorHandler({ users, revalidateAuth }: AuthErrorParts) {
  const running = new Map<string, Promise<Error>>();
  const replaced = new Set<string>();
  const again = () => new RetryError('The authentication was renewed', 0, RetryErrorReason.AUTH_UPDATED);

  const handle = async (trc: Trace, error: AuthError): Promise<Error> => {
    let result: AuthTokenAndState | null;
    try {
      result = await revalidateAuth(trc, error);
    } catch (failure) {
      return toError(failure);
    }
    if (!result) return error;
    const current = await users.getAuthTokenAndState(trc, null);
    // Another account is in use by now; its own calls find out about it.
    if (current?.userID !== result.userID) return error;
    await users.setAuthTokenAndState(trc, { ...current, ...result });
    if (result.state !== AuthState.Authorized || !result.token) return error;
    replaced.add(error.tokenHash);
    return again();
  };

  return async (trc: Trace, error: Error): Promise<Error> => {
    if (!(error instanceof AuthError)) return error;
    const { tokenHash } = error;
    if (replaced.has(tokenHash)) return again();
    let pending = running.get(tokenHash);
    if (!pending) {
      pending = handle(trc, error).finally(() => running.delete(tokenHash));
      running.set(tokenHash, pending);
    }
    return pending;
  };
}
