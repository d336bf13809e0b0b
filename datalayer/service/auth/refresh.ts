import { AuthError, RetryError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { recordEvent } from '../../../core/telemetry';
import { MILLIS_IN_ONE_HOUR } from '../../../core/time';
import { type Trace, traceEventEndWhenSettled, traceEventStart } from '../../../core/trace';
import {
  extractMonolithToken,
  fetchZIRConfiguration,
  GRANT_TYPE_REFRESH_TOKEN,
  type HttpClient,
  OAuthError,
  TokenRequestHandler,
  VelloraHttpRequestor,
  wrapTokenRequestResponseError,
} from '../../../protocol/zir';
import { type AuthData, AuthState, type AuthTokenAndState } from '../../contracts/auth';
import { encodeAuthData, hasZIRData } from './authData';

const logger = createLogger('vellora:auth');
const signedOut = (label: string): void => recordEvent({ category: 'account', action: 'logout', label });

/** The service writes the expiry time into its tokens. One without it needs no renewal. */
export function needMonolithTokenRefresh(token: string, now = Date.now()): boolean {
  const expires = /(?:^|:)E=([0-9a-f]+)(?::|$)/.exec(token)?.[1];
  return expires !== undefined && Number.parseInt(expires, 16) - now < MILLIS_IN_ONE_HOUR;
}

const isSpent = ({ message, extras }: OAuthError): boolean =>
  extras === 'invalid_client' || extras === 'invalid_grant' || message === '401';

/** Renews a record with the platform's refresh token. If that has been used up, the sign-in has expired. */
export async function refreshAuthToken(
  trc: Trace,
  auth: AuthData,
  http: HttpClient,
): Promise<AuthTokenAndState> {
  const { userID } = auth;
  if (!hasZIRData(auth)) {
    logger.info('refreshAuthToken (ZIR): token expired. No ZIR', userID);
    signedOut('expired');
    return { userID, token: null, state: AuthState.Expired };
  }
  const { zirAuthInfo } = auth;
  try {
    const requestor = new VelloraHttpRequestor(http);
    const configuration = await fetchZIRConfiguration(trc, zirAuthInfo.authUrl, requestor);
    traceEventStart(trc, 'performAuthTokenRequest');
    const answer = await traceEventEndWhenSettled(
      trc,
      'performAuthTokenRequest',
      new TokenRequestHandler(requestor).performTokenRequest(configuration, {
        grant_type: GRANT_TYPE_REFRESH_TOKEN,
        refresh_token: zirAuthInfo.refreshToken,
        redirect_uri: zirAuthInfo.redirectUri,
        client_id: zirAuthInfo.clientID,
        extras: { monolith_token: auth.token },
      }),
    );
    const token = extractMonolithToken(answer.access_token);
    if (!answer.refresh_token || !token) {
      signedOut('revoked');
      throw new AuthError('SESSION_REVOKED', auth.token);
    }
    logger.info('refreshAuthToken (ZIR)', userID);
    const renewed = {
      ...auth,
      token,
      zirAuthInfo: { ...zirAuthInfo, jwt: answer.access_token, refreshToken: answer.refresh_token },
    };
    return { userID, token: encodeAuthData(renewed), state: AuthState.Authorized };
  } catch (error) {
    if (error instanceof OAuthError && isSpent(error)) {
      logger.info('refreshAuthToken (ZIR): token expired', userID, error.extras ?? error.message);
      signedOut('expired');
      return { userID, token: encodeAuthData(auth), state: AuthState.Expired };
    }
    if (error instanceof AuthError || error instanceof RetryError) throw error;
    throw wrapTokenRequestResponseError(error);
  }
}

/**
 * Callers with the same refresh token share one renewal: a second one would find the token used up, and end the
 * session. A late caller with the old record gets the answer of the first.
 */
export function tokenRefresher(http: HttpClient): (trc: Trace, auth: AuthData) => Promise<AuthTokenAndState> {
  const latest = new Map<number, { spent: string; answer: Promise<AuthTokenAndState> }>();
  return (trc, auth) => {
    const spent = auth.zirAuthInfo?.refreshToken;
    if (!spent) return refreshAuthToken(trc, auth, http);
    const known = latest.get(auth.userID);
    if (known?.spent === spent) return known.answer;
    const made = { spent, answer: refreshAuthToken(trc, auth, http) };
    latest.set(auth.userID, made);
    made.answer.catch(() => {
      if (latest.get(auth.userID) === made) latest.delete(auth.userID);
    });
    return made.answer;
  };
}
