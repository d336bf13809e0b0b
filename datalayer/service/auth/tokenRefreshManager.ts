import { ExponentialBackoffManager } from '../../../core/backoff';
import { AuthError, RetryError } from '../../../core/errors';
import type { Trace } from '../../../core/trace';
import { type AuthData, AuthState, type AuthTokenAndState } from '../../contracts/auth';
import type { ResolverContext } from '../../contracts/plugins';
import { decodeAuthData, hasZIRData } from './authData';
import { acquireSessionToken } from './login';
import { needMonolithTokenRefresh } from './refresh';

/** Gives plugins a service token of the current account, for web requests and for links that sign the browser in. */
export class PluginTokenRefreshManager {
  private readonly di: { refreshAuthToken(trc: Trace, auth: AuthData): Promise<AuthTokenAndState> };
  private readonly backoffManager: ExponentialBackoffManager;

  constructor(di: PluginTokenRefreshManager['di'], maximumDelay = 16_000) {
    this.di = di;
    this.backoffManager = new ExponentialBackoffManager(maximumDelay);
  }

  async renewAndSaveAuthToken({
    trc,
    db,
    clientCredentials,
    multiUserProvider,
    thriftComm,
  }: ResolverContext): Promise<string> {
    if (!db || !clientCredentials || !multiUserProvider)
      throw new Error('Context not correctly setup: db or credentials missing');
    const delay = this.backoffManager.getDelayDuration();
    if (delay > 0) throw new RetryError('Slowing down auth request', delay);
    const current = await multiUserProvider.getAuthTokenAndState(trc, null);
    if (!current) throw new Error('Unable to get session token without an activated user');
    const auth = decodeAuthData(current.token);
    if (!current.token || !hasZIRData(auth)) return acquireSessionToken(trc, thriftComm, current);
    if (!needMonolithTokenRefresh(auth.token)) return auth.token;
    try {
      const { userID, token, state } = await this.di.refreshAuthToken(trc, auth);
      const present = await multiUserProvider.getAuthTokenAndState(trc, null);
      // If the user has signed out meanwhile, it stays so.
      if (present?.userID !== userID) throw new AuthError('NO_USER', auth.token);
      await db.setAuthTokenAndState(trc, { ...current, userID, token, state });
      if (state === AuthState.Expired) return auth.token;
      this.backoffManager.resetDelay();
      return token ? decodeAuthData(token).token : auth.token;
    } catch (error) {
      if (error instanceof AuthError && error.errorCode === 'SESSION_REVOKED') {
        await db.handleAuthError(trc, error);
        throw error;
      }
      this.backoffManager.bumpDelayTime();
      throw new RetryError('Failed to refresh token', this.backoffManager.getDelayDuration());
    }
  }
}
