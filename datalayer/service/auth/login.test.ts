/*
 * Tests how an auth record is built, how each way of signing in ends, how a stored sign-in is
 * checked and how a sign-up is refused. A test gives the fake service just the remote calls it
 * expects, and every other call rejects. Where the calls themselves matter, the test reads the
 * names and addresses that the fake has recorded. Auth strings are really encoded and decoded, so
 * the tests look into a result by decoding its token. The platform tests use a fake HTTP client as
 * well, and one of them a fake clock.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import { AuthError, type AuthErrorCode, RetryError, ServiceError } from '../../../core/errors';
import { LogLevel, setLogLevel } from '../../../core/logger';
import { createTraceContext } from '../../../core/trace';
import type { HttpClient, HttpClientRequest } from '../../../protocol/zir';
import { AuthState } from '../../contracts/auth';
import type { ThriftComm } from '../../contracts/stores';
import { decodeAuthData, encodeAuthData } from './authData';
import { buildAuthResult } from './buildAuth';
import {
  login,
  loginWithExistingAuth,
  loginWithServiceToken,
  loginWithTwoFactor,
  loginWithZIR,
} from './login';
import { requestUserSignup } from './loginInfo';

// Many tests cause failures on purpose, which the sign-in code logs as warnings and errors.
setLogLevel(LogLevel.OFF);
const trc = createTraceContext('test');
const host = 'https://a.example';
const place = { thriftHost: host, urlHost: host, userSlot: null };
const credentials = {
  consumerKey: 'key',
  consumerSecret: 'sec',
  deviceIdentifier: 'dev',
  deviceDescription: '',
};
/**
 * Ann belongs to no business, so the tests that sign her in don't offer authenticateToBusiness.
 */
const ann = { id: 7, shardId: 's1', serviceLevel: 1, name: 'Ann' };
/**
 * Ann with a business and a higher service level. The facade test sets the level back to 1 but
 * keeps the business.
 */
const member = { ...ann, serviceLevel: 4, businessUserInfo: { businessId: 5 } };
/**
 * These addresses contain "shard", by which a test below tells them from the general ones under
 * the host.
 */
const urls = { userStoreUrl: `${host}/shard/s1/qdrs/user`, utilityUrl: `${host}/shard/s1/utility` };
const answer = { authenticationToken: 'tok', user: ann, urls };
const refusal = (code: AuthErrorCode, parameter?: string) => new AuthError(code, 'tok', parameter);

/**
 * With never[] as parameters, functions with any parameter types can be assigned.
 */
type Calls = Record<string, (...args: never[]) => unknown>;
/** A service that answers only the calls of the test. All others fail. */
function service(calls: Calls) {
  // The names of the called methods, in order.
  const asked: string[] = [];
  // One address for each store that was requested, whether or not it was called afterwards.
  const opened: string[] = [];
  const store = (url: string) => {
    opened.push(url);
    // Every property reads as an async function, so a handler that throws causes a rejection, as a
    // remote call would. This holds for "then", too: don't await a store or return it from an
    // async function, because it would be taken for a promise that never settles.
    return new Proxy(
      {},
      {
        get:
          (_target, name: string) =>
          async (_trc: unknown, ...args: never[]) => {
            // Noted before the check, so that refused calls are listed as well.
            asked.push(name);
            if (!calls[name]) throw new Error(`unexpected ${name}`);
            // The trace is dropped. The first argument of a handler is the one after it, such as
            // the token for getUser.
            return calls[name](...args);
          },
      },
    );
  };
  // The three kinds of store share one table of calls, so the method's name alone selects the
  // handler.
  const comm = { getUserStore: store, getUtilityStore: store, getNoteStore: store } as unknown as ThriftComm;
  return { comm, asked, opened };
}
/**
 * Throws when the handler is called, not when the table of calls is written.
 */
const fail = (error: Error) => () => {
  throw error;
};

// Runs after a failed test, too. Otherwise a fake clock could stop the pauses of later tests.
afterEach(() => {
  vi.useRealTimers();
});

describe('the record', () => {
  test('of a person who must show a second factor', async () => {
    // The answer holds Ann's ID and shard, but until the second factor is shown the record must
    // not name them: userID stays 0, and the token counts as temporary.
    const result = await buildAuthResult(trc, { ...answer, secondFactorRequired: true }, place);
    expect(result).toMatchObject({
      state: 'NeedTwoFactor',
      secondFactorTempToken: 'tok',
      data: { shard: '', urls: {}, userID: 0 },
    });
  });
  test('of a person of whom only public data came', async () => {
    const publicUserInfo = { userId: 7, serviceLevel: 3, shardId: 's1' };
    const result = await buildAuthResult(trc, { authenticationToken: 'tok', publicUserInfo, urls }, place);
    expect(result).toMatchObject({ user: null, data: { userID: 7, serviceLevel: 3 } });
    // The same public data without addresses isn't enough for a record.
    await expect(buildAuthResult(trc, { authenticationToken: 'tok', publicUserInfo }, place)).rejects.toThrow(
      'Insufficient data from RPC',
    );
  });
  test('of a member of a business holds the business identity', async () => {
    // ID 8 instead of 7 tells the business identity from the personal one.
    const vault = { authenticationToken: 'vault', user: { ...member, id: 8 }, urls };
    const { comm, asked } = service({ authenticateToBusiness: () => vault });
    const userStore = comm.getUserStore('u');
    const result = await buildAuthResult(trc, { ...answer, user: member }, place, { userStore });
    expect(result.data).toMatchObject({ businessID: 5, vaultAuth: { token: 'vault', userID: 8 } });
    expect(result.vaultUser?.id).toBe(8);
    // The addresses came with the answer, so getUserUrls must not be called.
    expect(asked).toEqual(['authenticateToBusiness']);
  });
  test.each<[AuthErrorCode, AuthState]>([
    ['PERMISSION_DENIED', 'BadAuthToken'],
    ['BUSINESS_SECURITY_LOGIN_REQUIRED', 'NeedSSO'],
  ])('of a member whom the business refuses with %s', async (code, state) => {
    // A refusal by the business doesn't reject. The record is built without vaultAuth, and its
    // state says what is to be done.
    const { comm } = service({ authenticateToBusiness: fail(refusal(code)) });
    const userStore = comm.getUserStore('u');
    const result = await buildAuthResult(trc, { ...answer, user: member }, place, { userStore });
    expect(result.state).toBe(state);
    expect(result.data.vaultAuth).toBeUndefined();
  });
  test('of a facade account is personal, or there is none', async () => {
    const userStore = service({}).comm.getUserStore('u');
    // Service level 1 together with a business makes the facade. The service offers no call at
    // all, so the personal record must be built without asking the business.
    const facade = { ...answer, user: { ...member, serviceLevel: 1 } };
    const result = await buildAuthResult(trc, facade, place, { userStore, allowFacade: true });
    expect(result).toMatchObject({ state: 'Authorized', data: { businessID: null } });
    await expect(buildAuthResult(trc, facade, place, { userStore })).rejects.toMatchObject({
      errorCode: 'LEGACY_ACCOUNT_NOT_PERMITTED',
    });
  });
});

/**
 * The external host is null, so login uses the service host for both.
 */
const logIn = (calls: Calls) =>
  login(trc, service(calls).comm, host, null, { ...credentials, password: 'p' });

describe('a sign-in', () => {
  test.each<[string, Calls, object]>([
    ['brings an access token', { getZIRAccessJWT: () => 'jwt' }, { state: 'Authorized', jwt: 'jwt' }],
    ['stands without one', { getZIRAccessJWT: fail(new RetryError('x', 1)) }, { state: 'Authorized' }],
    [
      'has expired when one is refused',
      { getZIRAccessJWT: fail(refusal('AUTH_EXPIRED')) },
      { state: 'Expired' },
    ],
  ])('%s', async (_name, calls, expected) => {
    // The calls of the row are added to a password check that succeeds, so the rows differ only in
    // how the request for the access token ends.
    const result = await logIn({ authenticateLongSessionV2: () => answer, ...calls });
    const { zirAuthInfo, ...auth } = decodeAuthData(result.token);
    // The comparison is exact: a row without a jwt also states that the decoded token holds none.
    // In the expired case there is still a token to decode, because finish keeps the one it built.
    expect({ state: result.state, ...zirAuthInfo }).toEqual(expected);
    expect(auth).toMatchObject({ token: 'tok', userID: 7 });
  });
  test('asks for the second factor and for nothing else', async () => {
    const result = await logIn({
      authenticateLongSessionV2: () => ({ ...answer, secondFactorRequired: true }),
    });
    expect(result).toMatchObject({ state: 'NeedTwoFactor', secondFactorTempToken: 'tok' });
  });
  // The parameter of the error is the account name, which has to arrive in usernameOrEmail.
  test.each<[AuthErrorCode, string | undefined, object]>([
    ['SSO_AUTHENTICATION_REQUIRED', 'ann', { state: 'NeedSSO', usernameOrEmail: 'ann' }],
    ['AUTH_EXPIRED', undefined, { state: 'Expired', token: null }],
    ['PASSWORD_RESET_REQUIRED', undefined, { state: 'PasswordResetRequired' }],
  ])('that ends with %s', async (code, parameter, expected) => {
    const result = await logIn({ authenticateLongSessionV2: fail(refusal(code, parameter)) });
    expect(result).toMatchObject(expected);
  });
  // INVALID_AUTH isn't among the codes that completeLogin turns into a state, so it reaches the
  // caller as an error.
  test('with a wrong password fails', () =>
    expect(
      logIn({ authenticateLongSessionV2: fail(refusal('INVALID_AUTH', 'password')) }),
    ).rejects.toMatchObject({ errorCode: 'INVALID_AUTH' }));
  test('without a temporary token needs no service', async () => {
    const { comm, asked } = service({});
    const result = await loginWithTwoFactor(trc, comm, host, null, null, credentials);
    expect(result.state).toBe('NoAuth');
    expect(asked).toEqual([]);
  });
  test('by cookies goes to the slot, by token to the account', async () => {
    const calls = { getUser: () => ann, getUserUrls: () => urls, getZIRAccessJWT: () => '' };
    const { comm, opened } = service(calls);
    await loginWithServiceToken(trc, comm, host, host, '', 1);
    const result = await loginWithServiceToken(trc, comm, host, host, 'tok', 1);
    // Leaves out the stores at the shard, which are opened for the access token. What remains is
    // one address for each sign-in: the empty token goes to /u/1, while 'tok' goes to the plain
    // host in spite of the slot.
    expect(opened.filter((url) => !url.includes('shard'))).toEqual([
      `${host}/u/1/qdrs/user`,
      `${host}/qdrs/user`,
    ]);
    // The slot is kept in the record even though the token named the account.
    expect(decodeAuthData(result.token).userSlot).toBe(1);
  });
});

/**
 * Built while the module loads, so if this fails, none of the tests in it run.
 */
const token = encodeAuthData((await buildAuthResult(trc, answer, place)).data);
describe('a stored sign-in', () => {
  // The stored account is always 7. A row varies what getUser answers and which state was stored.
  const check = (getUser: () => unknown, state: AuthState = AuthState.Authorized) =>
    loginWithExistingAuth(trc, service({ getUser }).comm, host, host, { token, state, userID: 7 }, null);
  // A null in the last column means that nothing is to be stored. Where a result is expected, it
  // has to bring the old token along.
  test.each<[string, () => unknown, AuthState, object | null]>([
    ['still holds', () => ann, 'Authorized', null],
    ['is left alone offline', fail(new RetryError('x', 1)), 'Authorized', null],
    [
      'is left alone behind a foreign page',
      fail(new ServiceError('ThriftParseError', 'x')),
      'Authorized',
      null,
    ],
    ['recovers', () => ann, 'ClientNotSupported', { state: 'Authorized', token }],
    ['belongs to somebody else now', () => ({ id: 9 }), 'Authorized', { state: 'UserChanged', token }],
    ['is refused', fail(new ServiceError('x', 'y')), 'Authorized', { state: 'BadAuthToken', token }],
  ])('%s', async (_name, getUser, state, expected) => {
    const result = await check(getUser, state);
    if (expected) expect(result).toMatchObject(expected);
    else expect(result).toBeNull();
  });
});

describe('a sign-in at the platform', () => {
  const zir = 'https://zir.example';
  const tokens = {
    serviceHost: host,
    serviceToken: 'tok',
    accessToken: 'jwt',
    refreshToken: 'again',
    zirAuthUrl: zir,
    zirClientId: 'app',
    zirRedirectUri: 'app://back',
  };
  const platform = () => {
    const posted: HttpClientRequest[] = [];
    const http: HttpClient = {
      async request(_trc, request) {
        // The configuration is fetched first by another method, so only the revocation is counted.
        if (request.method === 'POST') posted.push(request);
        const result = `{"authorization_endpoint":"a","token_endpoint":"t","revocation_endpoint":"${zir}/revoke"}`;
        return { status: 200, statusText: '', headers: {}, result };
      },
    };
    return { http, posted };
  };
  test('registers the device', async () => {
    // The service refuses the registration with an error that registerSession tolerates, so the
    // sign-in must succeed all the same.
    const registerSession = vi.fn(fail(new ServiceError('x', '', '', 17)));
    const { comm } = service({ getUser: () => ann, getUserUrls: () => urls, registerSession });
    const result = await loginWithZIR(trc, comm, tokens, credentials, platform().http);
    expect(decodeAuthData(result.token).zirAuthInfo).toMatchObject({ jwt: 'jwt', refreshToken: 'again' });
    expect(registerSession).toHaveBeenCalledWith('tok', expect.objectContaining({ refreshToken: 'again' }));
  });
  test('gives the refresh token back when it fails for good', async () => {
    vi.useFakeTimers();
    const { http, posted } = platform();
    // The error asks for a pause of 30,000 ms, which loginWithZIR cuts to 2000. Three attempts
    // have two pauses between them, so the last one fails after 4000 ms.
    const getUser = vi.fn(fail(new RetryError('x', 30_000)));
    const failing = loginWithZIR(trc, service({ getUser }).comm, tokens, credentials, http);
    // The screens tell a missing connection by it.
    const judged = expect(failing).rejects.toThrow(RetryError);
    // One millisecond before the third attempt, nothing may be revoked yet. The expectation was
    // attached before the clock moves, so the rejection has a handler when it comes.
    await vi.advanceTimersByTimeAsync(3999);
    expect(posted).toEqual([]);
    await vi.advanceTimersByTimeAsync(1);
    await judged;
    // After the last attempt loginWithZIR doesn't wait for the revocation, so the request may come
    // after the rejection.
    await vi.waitFor(() => expect(posted).toHaveLength(1));
    expect(getUser).toHaveBeenCalledTimes(3);
    expect(posted[0]).toMatchObject({ url: `${zir}/revoke`, body: expect.stringContaining('token=again') });
  });
});

describe('a sign-up', () => {
  // The HTTP status is 200 in every case, so a refusal can only be read from the body. Values in
  // given come last and replace the defaults.
  const signUp = (result: string, given = {}) =>
    requestUserSignup(
      trc,
      { request: async () => ({ status: 200, statusText: '', headers: {}, result }) },
      host,
      { ...credentials, usernameOrEmail: 'a@b.example', password: 'hunter2', ...given },
    );
  // An unknown code gives UNKNOWN with an empty message. If errors isn't a list, its JSON goes
  // into the message, quotes included.
  test.each([
    [
      '{"success":false,"errors":[{"code":"registrationAction.captia"}]}',
      'CAPTCHA',
      'CAPTCHA required for signup.',
    ],
    ['{"success":false,"errors":[{"code":"new"}]}', 'UNKNOWN', ''],
    ['{"success":false,"errors":"down"}', 'UNKNOWN', 'User signup failed "down"'],
  ])('is refused with %s', async (result, code, message) => {
    await expect(signUp(result)).rejects.toMatchObject({ name: 'SignupError', code, message });
  });
  test('needs a password or another proof, and never tells the secrets', async () => {
    // The error is caught as a value to check both its code and its message. If the sign-up
    // succeeded, the check of the code would fail.
    const error = await signUp('{}', { password: undefined }).catch((e: Error) => e);
    expect(error).toMatchObject({ code: 'CREDENTIALS_INVALID' });
    expect((error as Error).message).not.toMatch(/sec|hunter2/);
  });
});
