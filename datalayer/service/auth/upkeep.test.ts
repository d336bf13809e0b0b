import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { encodeBase64Url } from '../../../core/base64';
import { AuthError, type AuthErrorCode, RetryError, ServiceError } from '../../../core/errors';
import { LogLevel, setLogLevel } from '../../../core/logger';
import { applyTelemetryDestination } from '../../../core/telemetry';
import { createTraceContext } from '../../../core/trace';
import type { HttpClient, HttpClientRequest } from '../../../protocol/zir';
import type { NewAuthData } from '../../contracts/auth';
import { PERSONAL_USER_CONTEXT } from '../../contracts/constants';
import type { SyncContextMetadata } from '../../contracts/graph';
import type { ResolverContext } from '../../contracts/plugins';
import type { ThriftComm } from '../../contracts/stores';
import { decodeAuthData, encodeAuthData } from './authData';
import { AuthErrorHandler } from './handleAuthError';
import { needMonolithTokenRefresh, refreshAuthToken, tokenRefresher } from './refresh';
import { fixupAuth, revalidateSyncContextAuth } from './revalidate';
import { authenticateToNote, authenticateToSharedNotebook } from './shares';
import { invalidateAuthToken } from './signOut';
import { PluginTokenRefreshManager } from './tokenRefreshManager';

setLogLevel(LogLevel.OFF);
const trc = createTraceContext('test');
const host = 'https://a.example';
const zir = 'https://zir.example';
const record: NewAuthData = {
  token: 'tok',
  userID: 7,
  businessID: null,
  userSlot: null,
  serviceLevel: 1,
  thriftHost: host,
  urlHost: host,
  shard: 's1',
  urls: {},
};
const zirAuthInfo = { jwt: 'j', refreshToken: 'r', authUrl: zir, clientID: 'c', redirectUri: 'q' };
const plain = encodeAuthData(record);
const withZir = encodeAuthData({ ...record, zirAuthInfo });
const credentials = { consumerKey: 'k', consumerSecret: 's', deviceIdentifier: 'd', deviceDescription: '' };

type Calls = Record<string, unknown>;
/** Stores that return the given values, and throw those that are errors. */
function comm(calls: Calls) {
  const store = () =>
    new Proxy(
      {},
      {
        get: (_target, name: string) => async () => {
          if (!(name in calls)) throw new Error(`unexpected ${name}`);
          const value = calls[name];
          const answer = typeof value === 'function' ? value() : value;
          if (answer instanceof Error) throw answer;
          return answer;
        },
      },
    );
  return { getUserStore: store, getUtilityStore: store, getNoteStore: store } as unknown as ThriftComm;
}
const offline = new RetryError('x', 1);
const expired = new AuthError('AUTH_EXPIRED', 'tok');

/** A token endpoint that always gives the same answer, and the issuer's configuration. */
function platform(status: number, body: unknown) {
  const posted: HttpClientRequest[] = [];
  const http: HttpClient = {
    async request(_trc, request) {
      const answer = (code: number, value: unknown) => ({
        status: code,
        statusText: '',
        headers: {},
        result: JSON.stringify(value),
      });
      if (request.method === 'POST') {
        posted.push(request);
        return answer(status, body);
      }
      return answer(200, {
        authorization_endpoint: `${zir}/a`,
        token_endpoint: `${zir}/t`,
        revocation_endpoint: `${zir}/r`,
      });
    },
  };
  return { http, posted };
}

afterEach(() => {
  vi.useRealTimers();
});

describe('shares', () => {
  const gone = new ServiceError('QDRSNotFoundException', 'Note.guid');
  test('a shared note has a record of its own', async () => {
    const { authStr } = (await authenticateToNote(
      trc,
      comm({ authenticateToNote: { authenticationToken: 'share' } }),
      decodeAuthData(plain),
      'guid',
      'https://b.example/notestore',
      's9',
    ))!;
    const auth = decodeAuthData(authStr);
    expect(auth).toMatchObject({
      userID: 7,
      shard: 's9',
      urls: { noteStoreUrl: 'https://b.example/notestore' },
    });
    expect(auth.token).toMatch(/^share.+guid$/);
  });
  test('a share that has gone is no error, an expired one is', async () => {
    const auth = decodeAuthData(plain);
    const ask = (error: Error) =>
      authenticateToNote(trc, comm({ authenticateToNote: error }), auth, 'g', 'u', 's');
    await expect(ask(gone)).resolves.toBeNull();
    await expect(ask(new AuthError('PERMISSION_DENIED', 'tok', 'Note'))).resolves.toBeNull();
    await expect(ask(new AuthError('PERMISSION_DENIED', 'tok', 'authenticationToken'))).rejects.toThrow();
    await expect(ask(expired)).rejects.toThrow();
  });
  test('a shared notebook comes with its record', async () => {
    const answer = {
      authenticationToken: 'share',
      user: { id: 9, shardId: 's9', username: 'bob' },
      urls: {},
    };
    const ask = (more = {}) =>
      authenticateToSharedNotebook(
        trc,
        comm({
          authenticateToSharedNotebook: { ...answer, ...more },
          getSharedNotebookByAuth: { notebookGuid: 'n' },
        }),
        decodeAuthData(plain),
        'key',
        'u',
      );
    const shared = await ask();
    expect(shared).toMatchObject({ notebookGuid: 'n', username: 'bob' });
    expect(decodeAuthData(shared!.authStr)).toMatchObject({ token: 'share', userID: 9 });
    await expect(ask({ secondFactorRequired: true })).resolves.toBeNull();
  });
});

describe('a refused token', () => {
  const contexts = (own: Partial<SyncContextMetadata>, personal = plain) => {
    const user = { userID: 7, isVaultUser: false, isUser: true, authToken: personal };
    const other = {
      userID: 8,
      isVaultUser: false,
      authToken: plain,
      sharedNotebookNoteStoreUrl: 'u',
      ...own,
    };
    return new Map<string, SyncContextMetadata>([
      [PERSONAL_USER_CONTEXT, user],
      ['other', other],
    ]);
  };
  const judge = (
    calls: Calls,
    error: AuthError,
    context = PERSONAL_USER_CONTEXT,
    all: ReadonlyMap<string, SyncContextMetadata> = contexts({}),
  ) => revalidateSyncContextAuth(trc, comm(calls), context, all.get(context)!, all, error);

  test('of the person: renewed, given up, or not to blame', async () => {
    await expect(judge({ getUser: expired }, expired)).resolves.toEqual({
      userID: 7,
      token: null,
      state: 'Expired',
    });
    const refreshable = contexts({}, withZir);
    await expect(
      judge({ getUser: expired }, expired, PERSONAL_USER_CONTEXT, refreshable),
    ).rejects.toMatchObject({
      tokenRefreshSource: 'ZIR',
    });
    const jwt = new AuthError('JWT_AUTH_EXPIRED', 'tok');
    await expect(judge({ getUser: { id: 7 } }, jwt)).rejects.toMatchObject({
      tokenRefreshSource: 'Monolith',
    });
    await expect(judge({ getUser: { id: 7 } }, expired)).resolves.toBeNull();
    await expect(judge({ getUser: offline }, expired)).resolves.toBeNull();
    await expect(judge({ getUser: { id: 9 } }, expired)).resolves.toMatchObject({ state: 'UserChanged' });
  });
  test('of the business identity', async () => {
    const all = contexts({ isVaultUser: true });
    const denied = new AuthError('PERMISSION_DENIED', 'tok', 'Note');
    await expect(judge({ getUser: { id: 7 } }, expired, 'other', all)).rejects.toMatchObject({
      errorType: 'WRONG_AUTH',
      errorKey: 'VaultAuthToken',
    });
    await expect(judge({ getUser: { id: 7 } }, denied, 'other', all)).rejects.toMatchObject({
      errorType: 'PERMISSION_DENIED',
      errorKey: 'Note',
    });
    const vault = { authenticationToken: 'new', user: { id: 8, shardId: 's1' }, urls: {} };
    const renewed = await judge({ getUser: expired, authenticateToBusiness: vault }, expired, 'other', all);
    expect(renewed).toMatchObject({ userID: 7, state: 'Authorized' });
    expect(decodeAuthData(renewed!.token).vaultAuth?.token).toBe('new');
  });
  test('of a share', async () => {
    const notebook = contexts({ sharedNotebookGlobalID: 'g' });
    const note = contexts({ sharedNoteID: 'n' });
    await expect(
      judge({ getSharedNotebookByAuth: expired }, expired, 'other', notebook),
    ).rejects.toMatchObject({
      type: 'Notebook',
      shareGuid: 'g',
    });
    await expect(judge({ getSharedNotebookByAuth: offline }, expired, 'other', notebook)).rejects.toBe(
      offline,
    );
    await expect(judge({ getNoteWithResultSpec: {} }, expired, 'other', note)).rejects.toMatchObject({
      errorKey: 'SharedNoteAuthToken',
    });
  });
});

test('a stored record is repaired, and left alone while nobody answers', async () => {
  const lacking = encodeAuthData({ ...record, vaultAuth: record });
  const fix = (
    getUser: unknown,
    token = lacking,
    state: 'Authorized' | 'ClientNotSupported' = 'Authorized',
  ) => fixupAuth(trc, comm({ getUser }), { token, state, userID: 7 });
  const fixed = await fix({ id: 7, businessUserInfo: { businessId: 5 } });
  expect(decodeAuthData(fixed!.token).businessID).toBe(5);
  await expect(fix(offline)).resolves.toBeNull();
  await expect(fix(expired)).resolves.toEqual({ userID: 7, token: null, state: 'BadAuthToken' });
  for (const answer of [{ id: 7 }, offline, expired]) await expect(fix(answer, plain)).resolves.toBeNull();
  // Who can't be signed in to their new business keeps their own account.
  const answers = comm({ getUser: { id: 7, serviceLevel: 4 }, authenticateToBusiness: expired });
  const member = { token: plain, state: 'Authorized', userID: 7 } as const;
  await expect(fixupAuth(trc, answers, member)).resolves.toBeNull();
  await expect(fix({ id: 7 }, plain, 'ClientNotSupported')).resolves.toMatchObject({ state: 'Authorized' });
});

describe('renewing at the platform', () => {
  const jwt = (claims: object) => `h.${encodeBase64Url(JSON.stringify(claims))}.s`;
  const access = jwt({ mono_authn_token: 'new' });
  const events: string[] = [];
  beforeEach(() => {
    events.length = 0;
    return applyTelemetryDestination({ recordEvent: ({ label }) => events.push(label ?? '') });
  });
  test('brings new tokens', async () => {
    const { http, posted } = platform(200, { access_token: access, refresh_token: 'r2' });
    const answer = await refreshAuthToken(trc, decodeAuthData(withZir), http);
    expect(answer).toMatchObject({ userID: 7, state: 'Authorized' });
    expect(decodeAuthData(answer.token)).toMatchObject({
      token: 'new',
      zirAuthInfo: { ...zirAuthInfo, jwt: access, refreshToken: 'r2' },
    });
    const sent = new URLSearchParams(posted[0]?.body);
    expect(Object.fromEntries(sent)).toMatchObject({ refresh_token: 'r', monolith_token: 'tok' });
  });
  test('ends with a spent token, a revoked session, or another try', async () => {
    const auth = decodeAuthData(withZir);
    const spent = platform(400, { error: 'invalid_grant' }).http;
    await expect(refreshAuthToken(trc, auth, spent)).resolves.toEqual({
      userID: 7,
      token: withZir,
      state: 'Expired',
    });
    const revoked = platform(200, { access_token: access }).http;
    await expect(refreshAuthToken(trc, auth, revoked)).rejects.toMatchObject({
      errorCode: 'SESSION_REVOKED',
    });
    await expect(refreshAuthToken(trc, auth, platform(403, {}).http)).rejects.toMatchObject({
      timeout: 5000,
    });
    await expect(refreshAuthToken(trc, decodeAuthData(plain), spent)).resolves.toMatchObject({ token: null });
    expect(events).toEqual(['expired', 'revoked', 'expired']);
  });
  test('happens once for all who have the same refresh token, however late they come', async () => {
    const { http, posted } = platform(200, { access_token: access, refresh_token: 'r2' });
    const refresh = tokenRefresher(http);
    const both = await Promise.all([
      refresh(trc, decodeAuthData(withZir)),
      refresh(trc, decodeAuthData(withZir)),
    ]);
    expect(await refresh(trc, decodeAuthData(withZir))).toEqual(both[0]);
    expect(posted).toHaveLength(1);
    await refresh(trc, decodeAuthData(both[0]!.token));
    expect(posted).toHaveLength(2);
    const failing = tokenRefresher(platform(403, {}).http);
    for (let i = 0; i < 2; i++) await expect(failing(trc, decodeAuthData(withZir))).rejects.toThrow('403');
  });
  test('is due in the last hour of the service token', () => {
    const token = (left: number) => `S=s1:U=3e9:E=${(1e12 + left).toString(16)}:H=00`;
    expect(needMonolithTokenRefresh(token(3_600_001), 1e12)).toBe(false);
    expect(needMonolithTokenRefresh(token(3_599_999), 1e12)).toBe(true);
    expect(needMonolithTokenRefresh('unreadable', 1e12)).toBe(false);
  });
});

describe('the token for web requests', () => {
  const due = encodeAuthData({ ...record, token: 'S=s1:E=1:H=0', zirAuthInfo });
  const setUp = (token: string, refreshAuthToken: () => Promise<never>) => {
    const db = { setAuthTokenAndState: vi.fn(), handleAuthError: vi.fn() };
    const context = {
      trc,
      db,
      clientCredentials: credentials,
      multiUserProvider: { getAuthTokenAndState: async () => ({ token, state: 'Authorized', userID: 7 }) },
      thriftComm: comm({ createSessionAuthenticationToken: 'short' }),
    } as unknown as ResolverContext;
    return { db, context, manager: new PluginTokenRefreshManager({ refreshAuthToken }) };
  };
  test('is a new one for an account with a password', async () => {
    const { manager, context } = setUp(plain, () => expect.unreachable());
    await expect(manager.renewAndSaveAuthToken(context)).resolves.toBe('short');
  });
  test('is the renewed one of the platform, which is kept', async () => {
    const answer = { userID: 7, token: plain, state: 'Authorized' } as never;
    const { manager, context, db } = setUp(due, async () => answer);
    await expect(manager.renewAndSaveAuthToken(context)).resolves.toBe('tok');
    expect(db.setAuthTokenAndState).toHaveBeenCalledWith(trc, answer);
  });
  test('signs nobody in again who has signed out meanwhile', async () => {
    const { manager, context, db } = setUp(due, async () => {
      context.multiUserProvider!.getAuthTokenAndState = async () => null;
      return { userID: 7, token: plain, state: 'Authorized' } as never;
    });
    await expect(manager.renewAndSaveAuthToken(context)).rejects.toThrow('Failed to refresh token');
    expect(db.setAuthTokenAndState).not.toHaveBeenCalled();
  });
  test('makes later requests wait after a failure, unless the session is revoked', async () => {
    const failing = setUp(due, () => Promise.reject(new Error('x')));
    const ask = () => failing.manager.renewAndSaveAuthToken(failing.context);
    await expect(ask()).rejects.toThrow('Failed to refresh token');
    await expect(ask()).rejects.toThrow('Slowing down auth request');
    const revoked = setUp(due, () => Promise.reject(new AuthError('SESSION_REVOKED', 'x')));
    await expect(revoked.manager.renewAndSaveAuthToken(revoked.context)).rejects.toThrow('SESSION_REVOKED');
    expect(revoked.db.handleAuthError).toHaveBeenCalled();
  });
});

describe('a call that was refused', () => {
  const handler = (answer: () => Promise<unknown>) => {
    const users = {
      getAuthTokenAndState: async () =>
        ({ userID: 7, token: plain, state: 'Authorized', cookieAuth: true }) as const,
      setAuthTokenAndState: vi.fn(async () => {}),
    };
    const revalidateAuth = vi.fn(answer);
    const { handle } = new AuthErrorHandler({ users: () => users, revalidateAuth } as never);
    return { users, revalidateAuth, handle };
  };
  const renewed = { userID: 7, token: encodeAuthData({ ...record, token: 'new' }), state: 'Authorized' };
  test('is tried again with the renewed token, which all share', async () => {
    const { handle, users, revalidateAuth } = handler(async () => renewed);
    const outcomes = await Promise.all([handle(trc, expired), handle(trc, expired)]);
    outcomes.push(await handle(trc, new AuthError('AUTH_EXPIRED', 'tok')));
    for (const outcome of outcomes)
      expect(outcome).toMatchObject({ name: 'RetryError', reason: 'AUTH_UPDATED' });
    expect(revalidateAuth).toHaveBeenCalledTimes(1);
    expect(users.setAuthTokenAndState).toHaveBeenCalledExactlyOnceWith(trc, { ...renewed, cookieAuth: true });
  });
  test('is judged anew when only the access token beside it was renewed', async () => {
    const { handle, revalidateAuth } = handler(async () => ({ ...renewed, token: withZir }));
    const ended = new AuthError('JWT_AUTH_EXPIRED', 'tok');
    for (let i = 0; i < 2; i++) await expect(handle(trc, ended)).resolves.toBeInstanceOf(RetryError);
    expect(revalidateAuth).toHaveBeenCalledTimes(2);
  });
  test.each<[AuthErrorCode, object]>([
    ['SESSION_REVOKED', { state: 'BadAuthToken', token: null }],
    ['CLIENT_NOT_SUPPORTED', { state: 'ClientNotSupported', token: plain }],
  ])('tells the person of %s', async (code, expected) => {
    const error = new AuthError(code, 'tok');
    const { handle, users } = handler(() => Promise.reject(error));
    await expect(handle(trc, error)).resolves.toBe(error);
    expect(users.setAuthTokenAndState).toHaveBeenCalledWith(trc, expect.objectContaining(expected));
  });
  test('stays refused when nothing can be renewed', async () => {
    const ended = { userID: 7, token: null, state: 'Expired' };
    const { handle, users } = handler(async () => ended);
    await expect(handle(trc, expired)).resolves.toBe(expired);
    expect(users.setAuthTokenAndState).toHaveBeenCalledWith(trc, { ...ended, cookieAuth: true });
    await expect(handler(async () => null).handle(trc, expired)).resolves.toBe(expired);
    await expect(handler(() => Promise.reject(offline)).handle(trc, expired)).resolves.toBe(offline);
    await expect(handler(async () => null).handle(trc, offline)).resolves.toBe(offline);
  });
});

describe('signing out never fails', () => {
  test('at the service', async () => {
    const revokeLongSession = vi.fn(() => offline);
    await expect(invalidateAuthToken(trc, plain, comm({ revokeLongSession }), null, null)).resolves.toEqual({
      success: true,
    });
    expect(revokeLongSession).toHaveBeenCalled();
  });
  test('at the platform', async () => {
    vi.useFakeTimers();
    const revokeSession = vi.fn(() => offline);
    const { http, posted } = platform(200, {});
    const answer = invalidateAuthToken(trc, withZir, comm({ revokeSession }), http, credentials);
    await vi.advanceTimersByTimeAsync(2);
    await expect(answer).resolves.toEqual({ success: true, zirAddress: zir });
    expect(revokeSession).toHaveBeenCalledTimes(3);
    expect(posted[0]?.url).toBe(`${zir}/r`);
    const unreachable = { request: () => Promise.reject(offline) };
    await expect(invalidateAuthToken(trc, withZir, comm({}), unreachable, null)).resolves.toEqual({
      success: true,
    });
  });
});
