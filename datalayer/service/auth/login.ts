/** The ways of signing in. Each returns the same kind of result, which the caller stores. */
import {
  AccessBlockedError,
  AuthError,
  InternalError,
  RetryError,
  ServiceError,
  toError,
} from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { type ErrOrData, sleep, withError } from '../../../core/promises';
import type { Trace } from '../../../core/trace';
import {
  QDRSErrorCode,
  type TAuthenticationParameters,
  type TAuthenticationResult,
  type TUser,
} from '../../../protocol/service';
import {
  fetchZIRConfiguration,
  type HttpClient,
  TokenRequestHandler,
  VelloraHttpRequestor,
  type ZIRLoginRecord,
} from '../../../protocol/zir';
import { type AuthData, AuthState, type AuthTokenAndState, type ServiceUrls } from '../../contracts/auth';
import type { ClientCredentials } from '../../contracts/plugins';
import type { AsyncUserStore, AsyncUtilityStore, ThriftComm } from '../../contracts/stores';
import { decodeAuthData, encodeAuthData, fixupAuthServiceUrls } from './authData';
import { type AuthResult, buildAuthResult, type Place } from './buildAuth';

const logger = createLogger('vellora:auth');

/** The client's own credentials, and those for the way of signing in that was chosen. */
export interface Credentials extends ClientCredentials {
  /**
   * login sends the fields from here on to the service as they are, except the last two.
   */
  usernameOrEmail?: string;
  password?: string;
  ssoLoginToken?: string;
  openIdCredential?: { tokenPayload: string; serviceProvider: number };
  exchangeToken?: string;
  /**
   * Used by loginWithTwoFactor. login takes it out of its request.
   */
  oneTimeCode?: string;
  /**
   * login takes this out of its request, too.
   */
  referrerCode?: string;
}
export interface LoginResult {
  /**
   * The encoded auth string, not the bare token of the service; decodeAuthData gets that out of
   * it.
   */
  token: string | null;
  state: AuthState;
  secondFactorDeliveryHint: string | null;
  /** The account name for single sign-on. */
  usernameOrEmail: string | null;
  /**
   * What loginWithTwoFactor needs as its temporary token when the state is NeedTwoFactor.
   */
  secondFactorTempToken: string | null;
  /**
   * Null doesn't mean signed out: the check of a stored sign-in returns a token without a user.
   */
  user: TUser | null;
  vaultUser: TUser | null;
}
type ServiceTokenLoginResult = LoginResult & { userID: number };

/**
 * The base for outcomes without a new record. Where the stored token has to survive, the caller
 * spreads this and puts the token back in.
 */
const noResult = (state: AuthState, usernameOrEmail: string | null = null): LoginResult => ({
  token: null,
  state,
  secondFactorDeliveryHint: null,
  usernameOrEmail,
  secondFactorTempToken: null,
  user: null,
  vaultUser: null,
});
/**
 * Token and state are passed separately because they may differ from those of the built record,
 * for instance after the access token was refused.
 */
const resultOf = (built: AuthResult, token: string, state: AuthState): LoginResult => ({
  token,
  state,
  secondFactorDeliveryHint: built.secondFactorDeliveryHint,
  usernameOrEmail: null,
  secondFactorTempToken: built.secondFactorTempToken,
  user: built.user,
  vaultUser: built.vaultUser,
});
const userStoreAt = (comm: ThriftComm, host: string): AsyncUserStore =>
  comm.getUserStore(`${host}/qdrs/user`);

/**
 * Whether a failure says nothing about the token: there was no answer, or it came from between us and the service. Being
 * offline must not end a sign-in.
 */
export const isUnrelatedToToken = (error: Error): boolean =>
  error instanceof RetryError ||
  error instanceof AccessBlockedError ||
  (error instanceof ServiceError && ['ThriftParseError', 'TransportException'].includes(error.errorType));

/** Gets the platform's access token by the service's own one. */
export async function refreshJWTFromMonolith(
  trc: Trace,
  auth: AuthData,
  comm: ThriftComm,
): Promise<AuthTokenAndState> {
  try {
    // Asks at the account's own address from the record. The business fields are requested only if
    // the record holds a business identity.
    const jwt = await comm.getUserStore(auth.urls.userStoreUrl).getZIRAccessJWT(trc, auth.token, {
      includeBusinessFields: auth.vaultAuth !== undefined,
    });
    // The new zirAuthInfo replaces the old one as a whole, so nothing but the jwt remains in it. A
    // missing jwt becomes an empty string.
    const token = encodeAuthData({ ...auth, zirAuthInfo: { jwt: jwt ?? '' } });
    return { state: AuthState.Authorized, token, userID: auth.userID };
  } catch (error) {
    // A refusal is an answer, not a failure: the caller gets Expired with a null token and must
    // decide what becomes of its old auth string. Everything else is thrown.
    if (error instanceof AuthError) return { state: AuthState.Expired, token: null, userID: auth.userID };
    logger.error('Error occured while refreshing token', error);
    throw error;
  }
}

/** Adds the access token if the account may be used. The sign-in is valid without one, too. */
async function finish(trc: Trace, comm: ThriftComm, built: AuthResult): Promise<LoginResult> {
  const token = encodeAuthData(built.data);
  // In any other state, such as NeedTwoFactor, no access token is requested.
  if (built.state !== AuthState.Authorized) return resultOf(built, token, built.state);
  // A failure such as a lost connection gives null here, and both values below fall back to the
  // built ones. A refusal gives Expired with a null token, so the state changes while the built
  // token stays.
  const refreshed = await refreshJWTFromMonolith(trc, decodeAuthData(token), comm).catch(() => null);
  return resultOf(built, refreshed?.token ?? token, refreshed?.state ?? built.state);
}

/**
 * The common end of the sign-ins by credentials and by second factor. Refusals that call for
 * another step by the user become states, so the caller can show the right screen; other errors
 * are thrown.
 */
async function completeLogin(
  trc: Trace,
  comm: ThriftComm,
  outcome: ErrOrData<TAuthenticationResult>,
  place: Place,
  userStore: AsyncUserStore,
  allowFacade: boolean,
): Promise<LoginResult> {
  if (outcome.err) {
    const { err } = outcome;
    // Codes without a case leave the switch and reach the throw below, as INVALID_AUTH does after
    // a wrong password.
    if (err instanceof AuthError)
      switch (err.errorCode) {
        case 'SSO_AUTHENTICATION_REQUIRED':
          // For this code the parameter of the error is the account name, which single sign-on
          // needs.
          return noResult(AuthState.NeedSSO, err.parameter ?? null);
        case 'BUSINESS_SECURITY_LOGIN_REQUIRED':
          return noResult(AuthState.NeedSSO);
        case 'AUTH_EXPIRED':
          return noResult(AuthState.Expired);
        case 'PASSWORD_RESET_REQUIRED':
          return noResult(AuthState.PasswordResetRequired);
      }
    throw err;
  }
  if (!outcome.data) throw new Error('Missing auth data');
  // Starts out empty because finish requests the access token once the record is complete.
  const zirAuthInfo = { jwt: '' };
  return finish(
    trc,
    comm,
    await buildAuthResult(trc, outcome.data, place, { userStore, zirAuthInfo, allowFacade }),
  );
}

export async function login(
  trc: Trace,
  comm: ThriftComm,
  serviceHost: string,
  externalServiceHost: string | null | undefined,
  credentials: Credentials,
  allowFacade = false,
): Promise<LoginResult> {
  // Pulled out only to keep them from the rest, which goes to the service.
  const { oneTimeCode: _code, referrerCode: _referrer, ...given } = credentials;
  // The two flags follow the spread, so nothing in the credentials can override them.
  const parameters: TAuthenticationParameters = {
    ...given,
    supportsBusinessOnlyAccounts: true,
    supportsTwoFactor: true,
  };
  const userStore = userStoreAt(comm, serviceHost);
  // withError turns a rejection into a value, so completeLogin can judge success and refusal in
  // one place.
  const outcome = await withError(userStore.authenticateLongSessionV2(trc, parameters));
  // Calls go to thriftHost. Only null or undefined makes urlHost fall back to the same host; an
  // empty string would be kept.
  const place = { thriftHost: serviceHost, urlHost: externalServiceHost ?? serviceHost, userSlot: null };
  return completeLogin(trc, comm, outcome, place, userStore, allowFacade);
}

export async function loginWithTwoFactor(
  trc: Trace,
  comm: ThriftComm,
  serviceHost: string,
  externalServiceHost: string | null | undefined,
  temporaryToken: string | null,
  { oneTimeCode, deviceIdentifier, deviceDescription }: Credentials,
): Promise<LoginResult> {
  // Without a temporary token there is nothing to complete, so no request is made.
  if (!temporaryToken) return noResult(AuthState.NoAuth);
  const userStore = userStoreAt(comm, serviceHost);
  // A missing code is sent as an empty string, which leaves the judgment to the service.
  const outcome = await withError(
    userStore.completeTwoFactorAuthentication(
      trc,
      temporaryToken,
      oneTimeCode ?? '',
      deviceIdentifier,
      deviceDescription,
    ),
  );
  const place = { thriftHost: serviceHost, urlHost: externalServiceHost ?? serviceHost, userSlot: null };
  return completeLogin(trc, comm, outcome, place, userStore, false);
}

/** With an empty token, the cookies of the web session name the account. */
export async function loginWithServiceToken(
  trc: Trace,
  comm: ThriftComm,
  thriftHost: string,
  urlHost: string,
  token: string,
  userSlot: number | null,
  allowFacade = false,
): Promise<ServiceTokenLoginResult> {
  // The slot counts only if the cookies have to name the account. With slot 1, an empty token goes
  // to /u/1 under the host, and any other token to the host itself.
  const isSlot = userSlot !== null && !token;
  const userStore = userStoreAt(comm, isSlot ? `${thriftHost}/u/${userSlot}` : thriftHost);
  // A refusal here is thrown as it is. Unlike completeLogin, this way doesn't turn error codes
  // into states.
  const user = await userStore.getUser(trc, token);
  const urls = await userStore.getUserUrls(trc, token);
  const built = await buildAuthResult(
    trc,
    { authenticationToken: token, user, urls },
    { thriftHost, urlHost, userSlot },
    { userStore, zirAuthInfo: { jwt: '' }, allowFacade },
  );
  return { ...(await finish(trc, comm, built)), userID: built.data.userID };
}

/**
 * Either the user or an answer that the caller returns unchanged. As that answer may be null, test
 * for the key with "in", not for a truthy value.
 */
type UserCheck = { user: TUser } | { result: LoginResult | null };
/** A null result means that nothing is known now, and nothing changes. */
async function checkUser(
  trc: Trace,
  comm: ThriftComm,
  { token }: AuthTokenAndState,
  auth: AuthData,
): Promise<UserCheck> {
  try {
    // The host comes from the stored record, not from the caller, so the token goes to where it
    // was issued for.
    return { user: await userStoreAt(comm, auth.thriftHost).getUser(trc, auth.token) };
  } catch (failure) {
    const error = toError(failure);
    // Must come before the other cases. Otherwise the refusal would become a plain result and its
    // error code would be lost to the caller.
    if (error instanceof AuthError) throw error;
    if (isUnrelatedToToken(error)) return { result: null };
    logger.warn('loginWithExistingAuth: getUser returned an error', error);
    // Only the state changes. The stored token stays in the result.
    return { result: { ...noResult(AuthState.BadAuthToken), token } };
  }
}

/** Checks whether the stored sign-in is still valid. Null if nothing changes. */
export async function loginWithExistingAuth(
  trc: Trace,
  comm: ThriftComm,
  thriftHost: string,
  urlHost: string,
  current: AuthTokenAndState,
  userSlot: number | null,
): Promise<LoginResult | null> {
  const { token, state } = current;
  // In any other state, Expired for example, the stored token isn't tried again. The empty token
  // lets the cookies name the account.
  if (!token || (state !== AuthState.Authorized && state !== AuthState.ClientNotSupported))
    return loginWithServiceToken(trc, comm, thriftHost, urlHost, '', userSlot);
  const auth = decodeAuthData(token);
  const check = await checkUser(trc, comm, current, auth);
  if ('result' in check) return check.result;
  const { id } = check.user;
  const isRecovering = state === AuthState.ClientNotSupported;
  // With 7 as the stored ID and the state Authorized, an answer of 7 ends here with null, while 9
  // goes on to UserChanged. From ClientNotSupported, an answer of 7 goes on, because the state has
  // to become Authorized again.
  if (id === auth.userID && !isRecovering) return null;
  if (id !== auth.userID)
    logger.warn(
      'loginWithExistingAuth: userID in local DB no longer matches the userID for the current auth token',
      auth.userID,
      id,
    );
  if (isRecovering) logger.debug('Recovering auth state from ClientNotSupported');
  return { ...noResult(isRecovering ? AuthState.Authorized : AuthState.UserChanged), token };
}

/**
 * Unlike loginWithExistingAuth, it builds the record anew when the check succeeds, so the result
 * has a user, current addresses and a new auth string. It never falls back to cookies: without a
 * token it throws.
 */
export async function loginWithAuthInQueue(
  trc: Trace,
  comm: ThriftComm,
  current: AuthTokenAndState,
): Promise<LoginResult | null> {
  const { token, state } = current;
  if (!token) throw new Error('No existing token');
  const auth = decodeAuthData(token);
  const check = await checkUser(trc, comm, current, auth);
  if ('result' in check) return check.result;
  const isRecovering = state === AuthState.ClientNotSupported;
  if (isRecovering) logger.debug('Recovering auth state from ClientNotSupported');
  const { thriftHost, urlHost } = auth;
  const userStore = userStoreAt(comm, thriftHost);
  // The service's addresses are adapted to the two hosts of the stored record before the new one
  // is built.
  const urls = fixupAuthServiceUrls(await userStore.getUserUrls(trc, auth.token), thriftHost, urlHost);
  // The access token starts out empty, and as finish isn't called, none is requested here.
  const built = await buildAuthResult(
    trc,
    { authenticationToken: auth.token, user: check.user, urls },
    { thriftHost, urlHost, userSlot: null },
    { userStore, zirAuthInfo: { jwt: '' } },
  );
  // A stored state of Authorized or ClientNotSupported ends as Authorized, any other as
  // UserChanged.
  const isSame = isRecovering || state === AuthState.Authorized;
  return resultOf(built, encodeAuthData(built.data), isSame ? AuthState.Authorized : AuthState.UserChanged);
}

/** Gets a short-lived token for web requests. */
export async function acquireSessionToken(
  trc: Trace,
  comm: ThriftComm,
  current: AuthTokenAndState | null,
): Promise<string> {
  const auth = current?.token ? decodeAuthData(current.token) : null;
  // The inner token can be empty although an auth string exists: a sign-in by cookies stores it
  // that way.
  if (!auth?.token) throw new Error('Unable to request session token when not logged in');
  return userStoreAt(comm, auth.thriftHost).createSessionAuthenticationToken(trc, auth.token);
}

// ---------------------------------------------------------------------------------- the authentication platform

export async function registerSession(
  trc: Trace,
  utilityStore: AsyncUtilityStore,
  monolithToken: string,
  clientId: string,
  refreshToken: string,
  { consumerKey, deviceIdentifier, deviceDescription }: Omit<ClientCredentials, 'consumerSecret'>,
): Promise<void> {
  try {
    // The service's token is sent twice, to authorize the call and as part of the session to be
    // registered.
    await utilityStore.registerSession(trc, monolithToken, {
      authenticationToken: monolithToken,
      deviceDescription,
      deviceIdentifier,
      clientId,
      refreshToken,
      consumerKey,
    });
  } catch (error) {
    // A service that doesn't support registration must not prevent the sign-in. Every other error
    // is thrown, and if it is a RetryError, loginWithZIR repeats the whole attempt.
    if (!(error instanceof ServiceError) || error.errorCode !== QDRSErrorCode.UNSUPPORTED_OPERATION)
      throw error;
    logger.debug('Encountered an error during session registration process.', error);
  }
}

export async function revokeZIRRefreshToken(
  trc: Trace,
  http: HttpClient,
  refreshToken: string,
  zirAuthUrl: string,
  clientID: string,
): Promise<void> {
  const requestor = new VelloraHttpRequestor(http);
  // The address for revoking is found in the platform's configuration, so this takes two requests,
  // and without a network the first one already fails.
  const configuration = await fetchZIRConfiguration(trc, zirAuthUrl, requestor);
  const isRevoked = await new TokenRequestHandler(requestor).performRevokeTokenRequest(configuration, {
    token: refreshToken,
    client_id: clientID,
    token_type_hint: 'refresh_token',
  });
  // A platform without such an address isn't an error. The promise resolves, and the token remains
  // as it was.
  if (!isRevoked) logger.warn('No revocation endpoint from the server');
}

/**
 * Counts all attempts, not just the repeats: three attempts have two pauses, so at most 4000 ms
 * are spent waiting between them.
 */
const ZIR_ATTEMPTS = 3;
/** Buttons are disabled during this pause. */
const LONGEST_PAUSE_MS = 2000;
/**
 * The email is left out because no step of the sign-in reads it.
 */
export type ZIRTokens = Omit<ZIRLoginRecord, 'email'>;

/**
 * One complete attempt. It keeps nothing for the next one, so a repeat starts again with getUser.
 */
async function attemptZIRLogin(
  trc: Trace,
  comm: ThriftComm,
  tokens: ZIRTokens,
  credentials: ClientCredentials,
): Promise<LoginResult> {
  const { serviceHost, serviceToken, refreshToken, zirClientId } = tokens;
  const userStore = userStoreAt(comm, serviceHost);
  const user = await userStore.getUser(trc, serviceToken);
  const urls = await userStore.getUserUrls(trc, serviceToken);
  // The platform has already issued the access token, so it goes straight into the record and
  // finish isn't needed.
  const built = await buildAuthResult(
    trc,
    { authenticationToken: serviceToken, user, urls },
    { thriftHost: serviceHost, urlHost: serviceHost, userSlot: null },
    {
      userStore,
      zirAuthInfo: {
        jwt: tokens.accessToken,
        refreshToken,
        authUrl: tokens.zirAuthUrl,
        clientID: zirClientId,
        redirectUri: tokens.zirRedirectUri,
      },
    },
  );
  // The cast admits that a record can lack its addresses, which the declared type doesn't show.
  const { utilityUrl } = built.data.urls as Partial<ServiceUrls>;
  if (!utilityUrl) throw new InternalError('Cannot register current session to the service');
  // Awaited before the result is returned, so the caller doesn't get a sign-in whose registration
  // failed.
  await registerSession(
    trc,
    comm.getUtilityStore(utilityUrl),
    serviceToken,
    zirClientId,
    refreshToken,
    credentials,
  );
  return resultOf(built, encodeAuthData(built.data), built.state);
}

export async function loginWithZIR(
  trc: Trace,
  comm: ThriftComm,
  tokens: ZIRTokens,
  credentials: ClientCredentials,
  http: HttpClient,
): Promise<LoginResult> {
  // Gives the refresh token back. Once the sign-in has failed for good, nobody would use it.
  const revoke = () =>
    revokeZIRRefreshToken(trc, http, tokens.refreshToken, tokens.zirAuthUrl, tokens.zirClientId);
  // The loop has no condition of its own. It ends by the return or by one of the throws.
  for (let tries = 1; ; tries++)
    try {
      // The await is needed: without it a rejection would pass by the catch, and nothing would be
      // repeated or revoked.
      return await attemptZIRLogin(trc, comm, tokens, credentials);
    } catch (error) {
      // Only a RetryError promises that another attempt may help. Anything else ends the sign-in
      // at once, even on the first attempt, and the revocation is awaited before the error goes
      // on.
      if (!(error instanceof RetryError)) {
        await revoke();
        throw error;
      }
      if (tries === ZIR_ATTEMPTS) {
        // Somebody is waiting, and without a network this fails, too.
        revoke().catch((failure) => logger.warn('The platform’s token was not revoked', toError(failure)));
        throw error;
      }
      // The error suggests the pause, and the limit cuts it: 30,000 ms become 2000, while 1 ms
      // stays 1.
      await sleep(Math.min(error.timeout, LONGEST_PAUSE_MS));
    }
}
