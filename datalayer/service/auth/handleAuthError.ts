import { AuthError, RetryError, RetryErrorReason, toError } from '../../../core/errors';
import { hashTokenForAuthError } from '../../../core/ids';
import type { Trace } from '../../../core/trace';
import { AuthState, type AuthTokenAndState } from '../../contracts/auth';
import type { MultiUserProvider } from '../../contracts/plugins';
import { decodeAuthData } from './authData';

export interface AuthErrorDeps {
  users(): Pick<MultiUserProvider, 'getAuthTokenAndState' | 'setAuthTokenAndState'>;
  /** Lets synchronization find the sync context whose token was refused. Returns what came of it. */
  revalidateAuth(trc: Trace, error: AuthError): Promise<AuthTokenAndState | null>;
}

/** The hashes of the user's own token and of that of the business identity. */
function tokenHashesOf(authStr: string | null): string[] {
  if (!authStr) return [];
  const { token, vaultAuth } = decodeAuthData(authStr);
  return [token, vaultAuth?.token ?? ''].filter(Boolean).map(hashTokenForAuthError);
}
const again = () => new RetryError('The authentication was renewed', 0, RetryErrorReason.AUTH_UPDATED);

/**
 * Renews the credentials that an error names. Returns a retry error if that worked, else the error to report. Calls
 * that failed with the same token share one renewal, and late ones learn that the token has been replaced.
 */
export class AuthErrorHandler {
  private readonly deps: AuthErrorDeps;
  private readonly running = new Map<string, Promise<Error>>();
  private readonly replaced = new Set<string>();
  constructor(deps: AuthErrorDeps) {
    this.deps = deps;
  }

  /**
   * Call it with every change of an account's record. A token that is also in the new one hasn't been replaced:
   * something else had expired, and will again.
   */
  noteChange(old: string | null, next: string | null): void {
    if (!next) return;
    const kept = tokenHashesOf(next);
    for (const hash of kept) this.replaced.delete(hash);
    for (const hash of tokenHashesOf(old)) if (!kept.includes(hash)) this.replaced.add(hash);
  }

  readonly handle = async (trc: Trace, error: Error): Promise<Error> => {
    if (!(error instanceof AuthError)) return error;
    const { tokenHash } = error;
    if (this.replaced.has(tokenHash)) return again();
    let pending = this.running.get(tokenHash);
    if (!pending) {
      pending = this.renew(trc, error).finally(() => this.running.delete(tokenHash));
      this.running.set(tokenHash, pending);
    }
    return pending;
  };

  private async renew(trc: Trace, error: AuthError): Promise<Error> {
    const users = this.deps.users();
    const current = await users.getAuthTokenAndState(trc, null);
    if (!current) return error;
    const isOwn = (refused: AuthError) => tokenHashesOf(current.token)[0] === refused.tokenHash;
    const end = async (reason: AuthError, ended: Partial<AuthTokenAndState>) => {
      // If the user has signed out meanwhile, it stays so.
      if ((await users.getAuthTokenAndState(trc, null))?.userID === current.userID)
        await users.setAuthTokenAndState(trc, { ...current, ...ended });
      return reason;
    };
    // Keep the token: a newer client can use it.
    if (error.errorCode === 'CLIENT_NOT_SUPPORTED' && isOwn(error))
      return end(error, { state: AuthState.ClientNotSupported });

    let result: AuthTokenAndState | null;
    try {
      result = await this.deps.revalidateAuth(trc, error);
    } catch (failure) {
      const reason = toError(failure);
      if (reason instanceof AuthError && reason.errorCode === 'SESSION_REVOKED' && isOwn(reason))
        return end(reason, { state: AuthState.BadAuthToken, token: null });
      return reason;
    }
    // Another account may be in use by now. Its own calls find out whether something is wrong with it.
    if (!result || (await users.getAuthTokenAndState(trc, null))?.userID !== result.userID) return error;
    await users.setAuthTokenAndState(trc, { ...current, ...result });
    if (result.state !== AuthState.Authorized || !result.token) return error;
    this.noteChange(current.token, result.token);
    return again();
  }
}
