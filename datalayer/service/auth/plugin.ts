/** The "Auth" plugin: signing up, in and out by GraphQL. The auth string itself never leaves the worker this way. */
import { GraphQLInterfaceType, GraphQLString } from 'graphql';
import { AuthError, InternalError, InvalidOperationError, ServiceError, toError } from '../../../core/errors';
import type { Schema } from '../../../core/fieldTypes';
import { keyStringForUserID, userIDForKeyString } from '../../../core/ids';
import { createLogger } from '../../../core/logger';
import { cancellableSleep, sleep } from '../../../core/promises';
import { MILLIS_IN_ONE_SECOND } from '../../../core/time';
import { TServiceProvider } from '../../../protocol/service';
import type { HttpClient } from '../../../protocol/zir';
import { AuthState } from '../../contracts/auth';
import type { Plugin, ResolverContext, ResolverEntry } from '../../contracts/plugins';
import type { AsyncUtilityStore, ThriftComm } from '../../contracts/stores';
import { validateDB } from '../../engine/surface/requestContext';
import { type ArgsOf, always, operation, schemaToGraphQLType } from '../../engine/surface/types';
import { decodeAuthData } from './authData';
import {
  type Credentials,
  type LoginResult,
  login,
  loginWithExistingAuth,
  loginWithServiceToken,
  loginWithTwoFactor,
  loginWithZIR,
} from './login';
import {
  BusinessUserType,
  getLoginInfo,
  LoginStatus,
  SERVICE_PROVIDER_ENUM,
  SERVICE_PROVIDER_STRING_TO_ENUM,
  userSignupandLogin,
  ZIR_MIGRATION_STATE_ENUM,
} from './loginInfo';
import { invalidateAuthToken, type SignOutAnswer } from './signOut';
import { type AccountSetUp, activationOf, setLoginAuthData, userInfoOf } from './storeLogin';
import type { PluginTokenRefreshManager } from './tokenRefreshManager';

const logger = createLogger('vellora:auth');

/** What signing in and out needs besides the service and the accounts. */
export interface AuthPluginDeps extends AccountSetUp {
  /** Sends an account's pending changes within a time limit. Returns whether some are left. */
  flushChanges(userID: number, limit: number): Promise<boolean>;
}

/**
 * Bounds two separate waits in signOut: sending the changes of an account, and revoking the
 * session. The first applies per account, one after the other, so signing out three accounts may
 * spend 3 × 10 = 30 seconds on sending alone.
 */
const SIGN_OUT_TIMEOUT_MS = 10 * MILLIS_IN_ONE_SECOND;

export const RemoteServiceCredentialGQL = new GraphQLInterfaceType({
  name: 'RemoteServiceCredential',
  description: 'Interface for managing authentication credentials to external, remote services.',
  fields: {
    apiKey: {
      type: GraphQLString,
      description: 'API Key used to authorize requests against a remote service.',
    },
    clientId: {
      type: GraphQLString,
      description: 'String identifying what kind of client is making the remote service requests.',
    },
  },
});

const AuthStateNames = Object.keys(AuthState);
/**
 * Has no field for the token, so a query can't select it even though the objects that the
 * resolvers return still carry one.
 */
const LoginResultType = schemaToGraphQLType(
  {
    state: AuthStateNames,
    secondFactorDeliveryHint: 'string?',
    usernameOrEmail: 'string?',
    secondFactorTempToken: 'string?',
  },
  'LoginResult',
  true,
  false,
  { state: 'AuthStateEnum' },
);
const LoginInfoType = schemaToGraphQLType(
  {
    loginStatus: Object.keys(LoginStatus),
    pendingInvites: 'int[]',
    businessUserType: Object.keys(BusinessUserType),
    facadeEnabled: 'boolean',
    zirMigrationState: ZIR_MIGRATION_STATE_ENUM,
    signedUsernameOrEmail: 'string?',
  },
  'LoginInfo',
);
const LogoutResultType = schemaToGraphQLType(
  {
    success: 'boolean',
    zirAddress: 'string?',
    currentUserID: 'string?',
    hasUnsentChanges: 'boolean?',
    unsentAccounts: 'string[]?',
  },
  'LogoutResult',
  false,
);
const AuthStateType = schemaToGraphQLType({ authState: AuthStateNames }, 'AuthState', true, false, {
  authState: 'AuthStateEnum',
});
const AuthRemoteHostType = schemaToGraphQLType({ remoteHost: 'string' }, 'AuthRemoteHost');
const MaskedPhoneNumbersType = schemaToGraphQLType(
  { primary: 'string?', secondary: 'string?' },
  'TwoFactorAuthMaskedPhoneNumbers',
  false,
);
const RequiredString = schemaToGraphQLType('string', '', false);

const entry: typeof operation = (...definition) => ({ ...always, ...operation(...definition) });

const hosts = { serviceHost: 'string', externalServiceHost: 'string?' } as const;
type Hosts = ArgsOf<typeof hosts>;

/**
 * Runs before the service is called, so that a sign-in can't open a session that there would then
 * be no place to store.
 */
function checkContext(context: ResolverContext | null | undefined): void {
  if (!context?.multiUserProvider || !context.clientCredentials)
    throw new Error('Context not correctly setup: MultiUserProvider or credentials missing');
}
/**
 * Translates a name into the service's number. The own-key check rejects inherited names such as
 * 'toString', and comparing with undefined instead of testing for truth would let a provider
 * numbered 0 through.
 */
function providerOf(name: string): number {
  const provider = Object.hasOwn(SERVICE_PROVIDER_STRING_TO_ENUM, name)
    ? SERVICE_PROVIDER_STRING_TO_ENUM[name]
    : undefined;
  if (provider === undefined) throw new Error('Unknown service provider');
  return provider;
}
/** The answer without the service's user records. */
const answerOf = ({ user: _user, vaultUser: _vaultUser, ...answer }: LoginResult) => answer;

/**
 * Signs in with the session that the browser already holds, starting from an empty NoAuth record.
 * A null from loginWithExistingAuth is handed on without storing anything, and
 * clientLoginWithCookies turns it into an error.
 */
export async function loginWithCookies(
  setUp: AccountSetUp,
  context: ResolverContext,
  comm: ThriftComm,
  serviceHost: string,
  userSlot: number | null,
  deviceIdentifier: string | null,
): Promise<LoginResult | null> {
  const none = { state: AuthState.NoAuth, token: null, userID: 0 };
  const result = await loginWithExistingAuth(context.trc, comm, serviceHost, serviceHost, none, userSlot);
  if (result) await setLoginAuthData(setUp, context, result, deviceIdentifier, { cookieAuth: true });
  return result;
}

const RETRY_BUDGET_MS = 10 * MILLIS_IN_ONE_SECOND;
/** How long to wait if the service is still busy splitting the account of the token. Throws other errors. */
function splitDelay(error: Error): number {
  // The delays are in milliseconds. Throwing at the end of this function stops the retry loop in
  // loginWithExchangeToken at once, so an error that should be retried needs its own line here.
  if (error instanceof AuthError && error.errorCode === 'LEGACY_ACCOUNT_NOT_PERMITTED') return 6000;
  if (error instanceof ServiceError && error.message.includes('StaleObjectStateException')) return 100;
  throw error;
}
/**
 * Repeats the sign-in while splitDelay considers the failure temporary. With a delay of 6000 the
 * waits add up to 6000 and then 12000, so the third failure is thrown; with 100 there can be a
 * hundred waits and 101 tries.
 */
async function loginWithExchangeToken(
  { trc, thriftComm, clientCredentials }: ResolverContext,
  { serviceHost, externalServiceHost }: Hosts,
  exchangeToken: string,
): Promise<LoginResult> {
  const credentials = { ...clientCredentials, exchangeToken };
  let waited = 0;
  let urlHost = externalServiceHost;
  for (;;)
    try {
      return await login(trc, thriftComm, serviceHost, urlHost, credentials);
    } catch (failure) {
      const delay = splitDelay(toError(failure));
      // Tested before sleeping, so the last wait may overshoot the budget. Time spent in login
      // itself isn't counted.
      if (waited >= RETRY_BUDGET_MS) throw failure;
      await sleep(delay);
      waited += delay;
      // From the second try on, the service host takes the place of the external one.
      urlHost = serviceHost;
    }
}

const logoutArgs = {
  reason: 'string',
  nextUserID: 'string?',
  all: 'boolean?',
  keepData: 'boolean?',
} as const;

interface LogoutAnswer extends SignOutAnswer {
  currentUserID: string | null;
  hasUnsentChanges: boolean;
  /** The names of the accounts that have such changes. */
  unsentAccounts: string[];
}

/**
 * Signs out the current account, and with all the others before it. The order matters: pending
 * changes are sent while the session still works, the token is read before it is cleared, local
 * data goes next, and the session is revoked at the end, when the device no longer depends on the
 * answer. Afterwards nextUserID becomes current if that account is known, or else nobody.
 */
async function signOut(
  { reason, nextUserID, all, keepData }: ArgsOf<typeof logoutArgs>,
  context: ResolverContext,
  http: HttpClient | null,
  deps: AuthPluginDeps,
): Promise<LogoutAnswer | null> {
  if (all && nextUserID)
    throw new InvalidOperationError('Invalid arguments: can not provide all and nextUserID for log out');
  const { trc, watcher, db, multiUserProvider: users, thriftComm, clientCredentials } = context;
  if (!users) return null;
  const userID = await users.getCurrentUserID(trc, watcher);
  if (userID === null) throw new Error('Unable to logout without a signed in user');

  // Changes that the service hasn't confirmed exist only here, and wait for the next sign-in to this account.
  const unsentAccounts: string[] = [];
  // Read before accounts are removed, since send looks up their names here for the answer.
  const known = await users.getUsers(trc, null);
  // Returns whether changes are left. A failed attempt counts as yes, because treating it as sent
  // would let signOut empty the graph below while the service may not have the changes.
  const send = async (account: number): Promise<boolean> => {
    const isUnsent = await deps.flushChanges(account, SIGN_OUT_TIMEOUT_MS).catch((error) => {
      logger.error('The changes could not be sent', toError(error));
      return true;
    });
    if (!isUnsent) return false;
    logger.warn('Some changes could not be sent before the sign-out; they are kept');
    const info = known.get(keyStringForUserID(account));
    // Falls back from email to username to the number, also past empty strings, so the user gets
    // some name to recognise.
    unsentAccounts.push(info?.email || info?.username || String(account));
    return true;
  };

  if (all) {
    // The current account is left out, because its graph and the switch to the next user are
    // handled separately below.
    const others = [...known.keys()].map(userIDForKeyString).filter((other) => other !== userID);
    for (const other of others) await send(other);
    await users.removeAllUsers(trc, others, keepData ?? false);
    logger.info('done logout other accounts');
  }
  // Without a database there is neither a graph to empty nor a token to read here, so the sign-out
  // ends with nobody current and a null answer.
  if (!db) {
    await users.setCurrentUser(trc, null);
    return null;
  }
  // Must come before clearAuth, as the token is needed for revoking at the end.
  const record = await db.getAuthTokenAndState(trc, null);
  const wanted = !all && nextUserID ? userIDForKeyString(nextUserID) : null;
  // An unknown account isn't an error; the sign-out goes on and nobody is current afterwards. With
  // all set, wanted is null and the result is the same.
  let next = wanted !== null && (await users.hasUser(trc, wanted)) ? wanted : null;

  // The send stands first so that it runs even when keepData is true. Unsent changes alone are
  // enough to keep the data.
  const keeps = (await send(userID)) || (keepData ?? false);
  if (!keeps)
    // Go on even if this fails: its files are deleted below in any case, and the account must not stay half emptied.
    await db
      .clear(trc, false)
      .catch((error) => logger.warn('The graph could not be emptied', toError(error)));
  // Has no catch, unlike the steps around it: if the auth can't be cleared, the sign-out fails
  // instead of reporting success with the account still signed in.
  await users.clearAuth(trc, userID);
  try {
    await users.setCurrentUser(trc, next, true);
  } catch (error) {
    // If the switch to the next account fails, the sign-out settles for nobody and next is reset,
    // so that the answer below names no current user.
    if (next !== null) {
      logger.warn(`Unable to smoothly switch to ${next}. Switch to no user.`, toError(error));
      next = null;
      await users.setCurrentUser(trc, null, true).catch(() => {});
    }
  }
  try {
    // Passing keeps leaves the data on the device for the next sign-in when changes are unsent or
    // the caller asked for it.
    await users.removeAllUsers(trc, [userID], keeps);
  } catch (error) {
    logger.warn('Not everything of the signed-out account could be removed', toError(error));
  }

  let outcome: SignOutAnswer = { success: true };
  if (record?.token) {
    const revoking = invalidateAuthToken(trc, record.token, thriftComm, http, clientCredentials ?? null);
    // The device is signed out already, so an unreachable service mustn't keep the user waiting, nor what they should know of.
    const limit = cancellableSleep(unsentAccounts.length ? 0 : SIGN_OUT_TIMEOUT_MS);
    // If the time runs out first, the result is still the success set above, since the device is
    // signed out by then. With unsent changes the limit is 0, so revoking is started but hardly
    // waited for.
    outcome = await Promise.race([revoking, limit.promise.then(() => outcome)]);
    limit.cancel();
  }
  logger.info('Client logging out', reason);
  const currentUserID = next === null ? null : String(next);
  return { ...outcome, currentUserID, hasUnsentChanges: unsentAccounts.length > 0, unsentAccounts };
}

/**
 * Finds the utility service in two steps, first asking the user store for the URLs that belong to
 * the token. The temporary token from a sign-in that needs a second factor works here too, which
 * is what the two-factor operations rely on.
 */
async function utilityStoreFor(
  { trc, thriftComm }: ResolverContext,
  serviceHost: string,
  token: string,
): Promise<AsyncUtilityStore> {
  const urls = await thriftComm.getUserStore(`${serviceHost}/qdrs/user`).getUserUrls(trc, token);
  if (!urls?.utilityUrl) throw new Error('Unable to find api endpoint');
  return thriftComm.getUtilityStore(urls.utilityUrl);
}

/**
 * Ties the argument schema to the callback: run gets the types that ArgsOf derives from args, so a
 * renamed argument shows up as a type error.
 */
type LoginEntry = <const S extends Schema>(
  args: S,
  run: (args: ArgsOf<S>, context: ResolverContext) => Promise<LoginResult>,
  enumNames?: Readonly<Record<string, string>>,
) => ResolverEntry;
/** Makes the account current, unless the sign-in needs a further step. */
const loginEntryOf =
  (deps: AuthPluginDeps): LoginEntry =>
  (args, run, enumNames) =>
    entry(
      LoginResultType,
      args,
      async (given, context) => {
        checkContext(context);
        const result = await run(given, context);
        // Nothing is stored in these two states. The client has to go on with clientLoginWithSSO,
        // or with clientLoginWithTwoFactor and the secondFactorTempToken from this answer; those
        // entries pass through here again and store the account once the state allows it.
        if (result.state === AuthState.NeedSSO || result.state === AuthState.NeedTwoFactor)
          logger.info(`Current account cannot be activated: ${result.state}`);
        else await setLoginAuthData(deps, context, result, context.clientCredentials.deviceIdentifier);
        return answerOf(result);
      },
      enumNames,
    );
const loginWith = (
  { serviceHost, externalServiceHost }: Hosts,
  { trc, thriftComm, clientCredentials }: ResolverContext,
  more: Partial<Credentials>,
  allowFacade = false,
) => login(trc, thriftComm, serviceHost, externalServiceHost, { ...clientCredentials, ...more }, allowFacade);

/** Signing in with what the user types, or with an account of another service. */
const logins = (loginEntry: LoginEntry) => ({
  clientLogin: loginEntry(
    { ...hosts, email: 'string', password: 'string?', allowFacadeAsPersonal: 'boolean?' },
    (args, context) => {
      const credentials = {
        usernameOrEmail: args.email,
        ...(args.password && { password: args.password }),
      };
      return loginWith(args, context, credentials, args.allowFacadeAsPersonal ?? false);
    },
  ),
  clientLoginWithSSO: loginEntry({ ...hosts, email: 'string', ssoLoginToken: 'string' }, (args, context) =>
    loginWith(args, context, { usernameOrEmail: args.email, ssoLoginToken: args.ssoLoginToken }),
  ),
  clientLoginWithOAuth: loginEntry(
    { ...hosts, tokenPayload: 'string', serviceProvider: SERVICE_PROVIDER_ENUM },
    (args, context) => {
      const serviceProvider = providerOf(args.serviceProvider);
      const { tokenPayload } = args;
      return loginWith(args, context, { openIdCredential: { tokenPayload, serviceProvider } });
    },
    { serviceProvider: 'ServiceProvider' },
  ),
  clientLoginWithServiceToken: loginEntry(
    { ...hosts, token: 'string?', userSlot: 'number?', allowFacadeAsPersonal: 'boolean?' },
    ({ serviceHost, externalServiceHost, token, userSlot, allowFacadeAsPersonal }, { trc, thriftComm }) =>
      loginWithServiceToken(
        trc,
        thriftComm,
        serviceHost,
        externalServiceHost ?? serviceHost,
        token ?? '',
        userSlot ?? null,
        allowFacadeAsPersonal ?? false,
      ),
  ),
  clientLoginWithTwoFactor: loginEntry(
    { ...hosts, oneTimeCode: 'string', secondFactorTempToken: 'string' },
    (
      { serviceHost, externalServiceHost, oneTimeCode, secondFactorTempToken },
      { trc, thriftComm, clientCredentials },
    ) =>
      loginWithTwoFactor(trc, thriftComm, serviceHost, externalServiceHost, secondFactorTempToken, {
        ...clientCredentials,
        oneTimeCode,
      }),
  ),
});

function signUps(http: HttpClient | null, loginEntry: LoginEntry) {
  type SignUp = {
    serviceHost: string;
    email?: string;
    password?: string;
    tokenPayload?: string;
    oAuthProvider?: string;
  };
  // Serves both sign-up entries, which differ in the arguments they let in. Empty values are left
  // out, so signupForm finds either a name with a password or an OpenID credential.
  const signUp = (args: SignUp, { trc, thriftComm, clientCredentials }: ResolverContext) => {
    const { serviceHost, email, password, tokenPayload, oAuthProvider } = args;
    if (!http) throw new InternalError('Http client is not configured');
    // For a sign-up by email the provider has no effect, because it is sent along with a
    // tokenPayload.
    const serviceProvider = oAuthProvider ? providerOf(oAuthProvider) : TServiceProvider.GOOGLE;
    return userSignupandLogin(trc, thriftComm, http, serviceHost, serviceHost, {
      ...clientCredentials,
      ...(email && { usernameOrEmail: email }),
      ...(password && { password }),
      ...(tokenPayload && { openIdCredential: { tokenPayload, serviceProvider } }),
    });
  };
  return {
    newUserSignUp: loginEntry({ serviceHost: 'string', email: 'string', password: 'string' }, signUp),
    newUserSignUpWithOAuth: loginEntry(
      { serviceHost: 'string', tokenPayload: 'string', oAuthProvider: SERVICE_PROVIDER_ENUM },
      signUp,
      { oAuthProvider: 'OAuthProvider' },
    ),
  };
}

const splitTokens = { ...hosts, token1: 'string', token2: 'string?' } as const;
/** An account that the service has split in two brings a token for each. */
const splitLogins = (deps: AuthPluginDeps) => {
  const splitLogin = async (args: ArgsOf<typeof splitTokens>, context: ResolverContext) => {
    checkContext(context);
    const { trc, multiUserProvider: users, clientCredentials } = context;
    // Both tokens are exchanged before anything is stored, so a failure of the second leaves no
    // half-finished split on the device.
    const first = await loginWithExchangeToken(context, args, args.token1);
    const second = args.token2 ? await loginWithExchangeToken(context, args, args.token2) : null;
    if (!second) {
      await setLoginAuthData(deps, context, first, clientCredentials.deviceIdentifier);
      return answerOf(first);
    }
    // The first account comes last, so that it is the current one in the end, and the only one that starts to sync.
    const accounts = [second, first].map((result) => {
      // Both ids are checked before the loop starts writing, so a missing one can't leave just one
      // of the two accounts stored.
      if (!result.user?.id) throw new Error('SplitFlow: auth has no user id');
      return { result, user: result.user, userID: result.user.id };
    });
    for (const { result, user, userID } of accounts) {
      const { state, token, vaultUser } = result;
      // The auth is stored before the account becomes current. With 7 as the first account and 9
      // as the second, the loop handles 9 and then 7, so 7 stays current.
      await users.setAuthTokenAndState(trc, { isBusinessAccount: vaultUser !== null, state, token, userID });
      const activation = activationOf(deps, result, result === second);
      await users.setCurrentUser(trc, userID, false, activation);
      await users.setUserInfo(trc, userInfoOf(user));
    }
    return answerOf(first);
  };
  return { clientMultiLoginWithSplitTokens: entry(LoginResultType, splitTokens, splitLogin) };
};

/** Signing in with what this device already has: the browser's cookies, or the platform's tokens. */
const loginsWithKnown = (http: HttpClient | null, deviceIdentifier: string | null, deps: AuthPluginDeps) => ({
  clientLoginWithCookies: entry(
    LoginResultType,
    { serviceHost: 'string', userSlot: 'int?' },
    async ({ serviceHost, userSlot }, context) => {
      if (!context) throw new InternalError('Missing GraphQL context');
      if (!serviceHost) throw new Error('Missing serviceHost!');
      // Takes the device identifier given to the plugin, while the other sign-ins take the one in
      // clientCredentials.
      const result = await loginWithCookies(
        deps,
        context,
        context.thriftComm,
        serviceHost,
        userSlot ?? null,
        deviceIdentifier,
      );
      if (!result) throw new Error('Unable to login with cookies');
      return answerOf(result);
    },
  ),
  saveZIRAuthInfo: entry(
    LoginResultType,
    {
      serviceHost: 'string',
      serviceToken: 'string',
      accessToken: 'string',
      refreshToken: 'string',
      zirAuthUrl: 'string',
      zirClientId: 'string',
      zirRedirectUri: 'string',
    },
    async (tokens, context) => {
      checkContext(context);
      if (!http) throw new InternalError('No HttpClient');
      const { trc, thriftComm, clientCredentials } = context;
      const result = await loginWithZIR(trc, thriftComm, tokens, clientCredentials, http);
      await setLoginAuthData(deps, context, result, clientCredentials.deviceIdentifier);
      return answerOf(result);
    },
  ),
});

const secondFactor = {
  twoFactorAuthSendCode: entry(
    RequiredString,
    {
      serviceHost: 'string',
      token: 'string',
      sendToBackupPhone: 'boolean',
      textMsgTemplate: 'string',
      useVoice: 'boolean',
    },
    async ({ serviceHost, token, sendToBackupPhone, textMsgTemplate, useVoice }, context) => {
      if (!context) return null;
      const store = await utilityStoreFor(context, serviceHost, token);
      return store.sendOneTimeCode(
        context.trc,
        token,
        sendToBackupPhone ?? false,
        textMsgTemplate ?? '',
        useVoice ?? false,
      );
    },
  ),
};

/**
 * Needs nothing from getAuthPlugin's parameters, so one constant object can serve any plugin,
 * while the mutators are built with the plugin's own dependencies.
 */
const authQueries = {
  getLoginInfo: entry(
    LoginInfoType,
    {
      ...hosts,
      usernameOrEmail: 'string?',
      tokenPayload: 'string?',
      clientName: 'string',
    },
    ({ serviceHost, externalServiceHost, usernameOrEmail, tokenPayload, clientName }, context) => {
      checkContext(context);
      // An empty host or, without a token, an empty name is refused before a request goes out.
      if (!serviceHost || (!usernameOrEmail && !tokenPayload))
        throw new Error('Missing arguments for getLoginInfo');
      return getLoginInfo(
        context.trc,
        context.thriftComm,
        serviceHost,
        externalServiceHost ?? serviceHost,
        clientName ?? '',
        usernameOrEmail,
        tokenPayload,
      );
    },
  ),
  clientAuthState: entry(AuthStateType, {}, async (_args, { trc, watcher, multiUserProvider }) => {
    if (!multiUserProvider) throw new Error('Context not correctly setup: MultiUserProvider missing');
    const record = await multiUserProvider.getAuthTokenAndState(trc, watcher);
    // No record means that nobody is signed in, which is an ordinary answer here, while
    // authRemoteHost throws in that case.
    return { authState: record?.state ?? AuthState.NoAuth };
  }),
  authRemoteHost: entry(AuthRemoteHostType, {}, async (_args, context) => {
    // The host comes out of the stored token, so it belongs to the current account and needs no
    // argument.
    const record = await validateDB(context).getAuthTokenAndState(context.trc, context.watcher);
    if (!record?.token) throw new Error('Not logged in');
    return { remoteHost: decodeAuthData(record.token).thriftHost };
  }),
  twoFactorAuthMaskedPhoneNumbers: entry(
    MaskedPhoneNumbersType,
    { serviceHost: 'string', token: 'string' },
    async ({ serviceHost, token }, context) => {
      if (!context) return null;
      const store = await utilityStoreFor(context, serviceHost, token);
      const numbers = await store.getMasked2FAMobileNumbers(context.trc, token);
      // A number that the service doesn't report becomes null, as when there is no backup phone.
      return {
        primary: numbers?.AUTH_TWOFACTOR_MOBILE ?? null,
        secondary: numbers?.AUTH_TWOFACTOR_MOBILE_BACKUP ?? null,
      };
    },
  ),
};

export function getAuthPlugin(
  http: HttpClient | null,
  tokenRefreshManager: PluginTokenRefreshManager,
  deviceIdentifier: string | null,
  deps: AuthPluginDeps,
): Plugin {
  // One wrapper shared by the ordinary sign-ins and the sign-ups, so both store accounts in the
  // same way.
  const loginEntry = loginEntryOf(deps);
  return {
    name: 'Auth',
    // The groups are spread into one object, so an operation name has to be unique among them; a
    // later one would silently replace an earlier one.
    defineMutators: () => ({
      ...logins(loginEntry),
      ...loginsWithKnown(http, deviceIdentifier, deps),
      ...splitLogins(deps),
      ...signUps(http, loginEntry),
      ...secondFactor,
      clientLogout: entry(LogoutResultType, logoutArgs, (args, context) =>
        signOut(args, context, http, deps),
      ),
      sessionToken: entry(RequiredString, {}, (_args, context) =>
        tokenRefreshManager.renewAndSaveAuthToken(context),
      ),
    }),
    defineQueries: () => authQueries,
  };
}
