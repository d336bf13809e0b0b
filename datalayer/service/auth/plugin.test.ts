/*
 * Runs the assembled data layer with the Auth plugin against a test service and checks signing up,
 * in and out through GraphQL. The service starts once and is shared by the tests, so accounts stay
 * in it from one test to the next and each test uses its own email addresses. The app function
 * builds a new engine per call, with stubs for syncing and for sending changes, and queues it for
 * closing after the test. Its ask helper turns a GraphQL error into a rejection, which is why
 * failures are checked with rejects.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { LogLevel, setLogLevel } from '../../../core/logger';
import type { Trace } from '../../../core/trace';
import { fakeWorkerHost } from '../../../host/fake/worker';
import { type TestService, testService } from '../../../noteservice/testClient';
import type { AuthData } from '../../contracts/auth';
import { PERSONAL_USER_CONTEXT, PERSONAL_USER_REF } from '../../contracts/constants';
import type { MutatorDefinition } from '../../contracts/graph';
import { createEntity } from '../../engine/graph/nodes';
import { type Assembled, assemble } from '../../host/assemble';
import type { Deps } from '../../host/deps';
import { userTypeDef } from '../../model/types/user';
import { httpProtocol } from '../calls/client';
import { httpClient } from '../http';
import { makeThriftComm } from '../stores/thriftComm';
import { accountsPlugin } from './accountsPlugin';
import { getAuthPlugin } from './plugin';
import { refreshAuthToken } from './refresh';
import { PluginTokenRefreshManager } from './tokenRefreshManager';

setLogLevel(LogLevel.OFF);
vi.setConfig({ testTimeout: 30_000, hookTimeout: 30_000 });
let running: TestService;
beforeAll(async () => {
  running = await testService();
});
const open: Assembled[] = [];
afterEach(async () => {
  // Taking the items out with splice empties the list too, so the next test doesn't close them
  // again.
  for (const one of open.splice(0)) await one.close();
});
afterAll(() => running.end());

const serviceHost = 'https://www.quilldex.example';
/** A change that can't be sent, since it has no executor. */
const rename: MutatorDefinition = {
  type: 'Thrift',
  requiredParams: { name: 'string' },
  optionalParams: {},
  resultTypes: null,
  execute: async (_trc, _ctx, { name }: { name: string }) => ({
    results: {},
    ops: [{ changeType: 'Node:UPDATE', nodeRef: PERSONAL_USER_REF, node: { NodeFields: { name } } }],
  }),
};

/**
 * The default host is made anew for each call, so no stored sessions carry over between calls
 * unless a test passes a host in.
 */
async function app(host = fakeWorkerHost({ serviceUrl: running.url })) {
  const http = httpClient(host.http);
  const refresh = new PluginTokenRefreshManager({
    refreshAuthToken: (trc: Trace, auth: AuthData) => refreshAuthToken(trc, auth, http),
  });
  const deps: Deps = {
    offlineContentStrategy: () => 'EVERYTHING',
    giveUpCalls() {},
    uploaderOf: () => null,
    thriftComm: makeThriftComm({ getProtocol: httpProtocol(host.http) }),
    plugins: ({ accounts }) => [
      accountsPlugin,
      { name: 'rename', mutatorDefs: () => ({ rename }) },
      getAuthPlugin(http, refresh, 'dev', {
        async initUserSyncContext(trc, tx, context, { userID }) {
          await tx.createSyncContext(trc, context, { userID, isVaultUser: false });
          return context;
        },
        // Writes the service's user as the node that the me query reads. Without it, me would stay
        // null after a sign-in.
        async convertUserFromService(trc, { graphTransaction }, context, { id, name, email }) {
          const fields = { internal_userID: id, name, email };
          const node = createEntity(userTypeDef, PERSONAL_USER_REF, fields, id ?? 0);
          await graphTransaction.replaceNodeAndEdges(trc, context, node);
          return node;
        },
        initAccountLimitsNode: async () => {},
        // False means that nothing is left to send, which is also the answer when no account is
        // current.
        flushChanges: async (_userID, limit) => accounts().current?.work.flush(limit) ?? false,
      }),
    ],
    ids: { generateID: () => ['', ''], generateCustomID: () => null },
    bestContext: async () => PERSONAL_USER_CONTEXT,
    // No executors, so rename can't reach the service and stays among the pending changes.
    executors: () => ({}),
    tokenOf: (auth) => auth,
    vaultUserOf: () => null,
    handleAuthError: async (_trc, error) => error,
    // Syncing does nothing here, so what the queries show comes from the sign-in itself or from
    // local mutations.
    sync: () => ({
      async start() {},
      async stop() {},
      suppress() {},
      retryNow() {},
      isServiceNew: async () => false,
      async visit() {},
      async sendCommands() {},
      async onCleared() {},
      isComplete: async () => true,
    }),
  };
  const params = { consumerKey: 'k', consumerSecret: 's', deviceIdentifier: 'd', deviceDescription: '' };
  const assembled = await assemble(host, params, () => {}, deps);
  open.push(assembled);
  const ask = async (text: string) => {
    const answer = await assembled.engine.getData(text, {});
    if (answer.errors) throw answer.errors[0];
    return answer.data as never;
  };
  const signIn = (email: string, password = 'secret1') =>
    ask(`mutation { clientLogin(serviceHost: "${serviceHost}", email: "${email}", password: "${password}")
      { state secondFactorTempToken secondFactorDeliveryHint } }`) as Promise<{
      clientLogin: { state: string; secondFactorTempToken: string };
    }>;
  return { ask, signIn, host, assembled };
}
/**
 * Puts the account straight into the service without signing up. The password equals the default
 * in signIn.
 */
const person = (email: string, name: string) =>
  running.service.accounts.create({ email, password: 'secret1', name });
const who = '{ clientAuthState { authState } currentUserID me { name } userInfoList { email } }';

test('two people sign in side by side, switch, and never see each other', async () => {
  const ann = person('ann@example.com', 'Ann');
  const bob = person('bob@example.com', 'Bob');
  const { ask, signIn, host } = await app();
  await expect(ask(who)).resolves.toEqual({
    clientAuthState: { authState: 'NoAuth' },
    currentUserID: null,
    me: null,
    userInfoList: [],
  });
  await expect(signIn('ann@example.com')).resolves.toMatchObject({ clientLogin: { state: 'Authorized' } });
  // Leaves Ann signed in but makes no one current, so me is null until the next sign-in.
  await ask('mutation { NewCurrentUser { success } }');
  await expect(ask('{ me { name } }')).resolves.toEqual({ me: null });
  await signIn('bob@example.com');
  await expect(ask(who)).resolves.toMatchObject({
    currentUserID: String(bob.id),
    me: { name: 'Bob' },
    userInfoList: [{ email: 'ann@example.com' }, { email: 'bob@example.com' }],
  });
  // Switching back needs no password, since Ann's session was kept.
  await ask(`mutation { SetCurrentUser(userID: "${ann.id}") { success } }`);
  await expect(ask('{ me { name } authRemoteHost { remoteHost } }')).resolves.toEqual({
    me: { name: 'Ann' },
    authRemoteHost: { remoteHost: serviceHost },
  });

  // Counted before the sign-out, so that the check below can show that exactly one entry is gone.
  const sessions = host.secureStore.all.size;
  await expect(
    ask(`mutation { clientLogout(reason: "x", nextUserID: "${bob.id}") { success currentUserID } }`),
  ).resolves.toEqual({ clientLogout: { success: true, currentUserID: String(bob.id) } });
  expect(host.secureStore.all.size).toBe(sessions - 1);
  // Revoking is the last call signOut makes to the service, after the local clean-up.
  expect(running.service.calls.at(-1)).toBe('revokeLongSession');
  await expect(ask(who)).resolves.toMatchObject({
    me: { name: 'Bob' },
    userInfoList: [{ email: 'bob@example.com' }],
  });
  // The two arguments contradict each other, so signOut refuses before it touches an account.
  await expect(
    ask('mutation { clientLogout(all: true, nextUserID: "1", reason: "x") { success } }'),
  ).rejects.toMatchObject({ name: 'InvalidOperationError' });
});

test('a second factor comes before everything else', async () => {
  const { id } = person('eve@example.com', 'Eve');
  running.service.accounts.update(id, { secondFactor: { phone: '+49 123', code: '4711' } });
  const { ask, signIn } = await app();
  const { clientLogin } = await signIn('eve@example.com');
  // The hint shows the last two digits of +49 123 behind the stars.
  expect(clientLogin).toMatchObject({ state: 'NeedTwoFactor', secondFactorDeliveryHint: '*****23' });
  // NeedTwoFactor stores nothing, so no one is current and the list of users stays empty.
  await expect(ask(who)).resolves.toMatchObject({ currentUserID: null, userInfoList: [] });
  const token = clientLogin.secondFactorTempToken;
  const args = `serviceHost: "${serviceHost}", token: "${token}"`;
  await expect(ask(`{ twoFactorAuthMaskedPhoneNumbers(${args}) { primary secondary } }`)).resolves.toEqual({
    twoFactorAuthMaskedPhoneNumbers: { primary: '*****23', secondary: null },
  });
  const complete = (code: string) =>
    ask(`mutation { clientLoginWithTwoFactor(serviceHost: "${serviceHost}", oneTimeCode: "${code}",
      secondFactorTempToken: "${token}") { state } }`);
  // A wrong code mustn't use up the temporary token, as the right code below is sent with the same
  // one.
  await expect(complete('1')).rejects.toMatchObject({ errorCode: 'INVALID_AUTH', parameter: 'oneTimeCode' });
  await complete('4711');
  await expect(ask('{ me { name } }')).resolves.toEqual({ me: { name: 'Eve' } });
});

test('a sign-out offline keeps what nobody has confirmed, for the next sign-in', async () => {
  person('kim@example.com', 'Kim');
  const { ask, signIn, host, assembled } = await app();
  await signIn('kim@example.com');
  await ask('mutation { rename(name: "Kimberley") { success } }');
  // Set before the sign-out, so neither the flush nor the revoking can reach the service, and
  // signing out must still succeed.
  host.setOnline(false);
  await ask('mutation { clientLogout(reason: "x") { success } }');
  await expect(ask(who)).resolves.toMatchObject({ clientAuthState: { authState: 'NoAuth' }, me: null });
  expect([...host.secureStore.all.values()].join()).not.toContain('S=');
  host.setOnline(true);
  await signIn('kim@example.com');
  // The service still has the name Kim, so Kimberley can only come from the change that was kept.
  await expect(ask('{ me { name } }')).resolves.toEqual({ me: { name: 'Kimberley' } });
  // Exactly one, so the change was neither lost nor stored twice.
  expect(assembled.accounts.current?.store.loadPending()).toHaveLength(1);
});

test('a new person signs up and is signed in, also after a lost answer; a known one is told', async () => {
  const { ask } = await app();
  const signUp = (email: string, password = 'secret1') =>
    ask(
      `mutation { newUserSignUp(serviceHost: "${serviceHost}", email: "${email}", password: "${password}") { state } }`,
    );
  // Lets the sign-up through and breaks the sign-in that follows it, so the account exists
  // although the caller gets an error.
  running.service.switches.next('authenticateLongSessionV2', { drop: 'before' });
  await expect(signUp('new@example.com')).rejects.toMatchObject({ name: 'RetryError' });
  // The service now reports an email conflict, and userSignupandLogin signs in with the same
  // password instead.
  await expect(signUp('new@example.com')).resolves.toEqual({ newUserSignUp: { state: 'Authorized' } });
  // With another password that sign-in is refused, so the original conflict comes back.
  await expect(signUp('new@example.com', 'another')).rejects.toMatchObject({
    name: 'SignupError',
    code: 'EMAIL_CONFLICT',
  });
  const info = (name: string) =>
    ask(`{ getLoginInfo(serviceHost: "${serviceHost}", clientName: "c", usernameOrEmail: "${name}")
      { loginStatus zirMigrationState pendingInvites } }`);
  await expect(info('new@example.com')).resolves.toEqual({
    getLoginInfo: { loginStatus: 'PASSWORD', zirMigrationState: 'LEGACY', pendingInvites: [] },
  });
  await expect(info('nobody@example.com')).resolves.toMatchObject({
    getLoginInfo: { loginStatus: 'NOT_FOUND' },
  });
  // Neither a name nor a token is given, so the resolver refuses before it contacts the service.
  await expect(ask('{ getLoginInfo(serviceHost: "x", clientName: "c") { loginStatus } }')).rejects.toThrow(
    'Missing arguments for getLoginInfo',
  );
  const first = await ask('mutation { recordSession { latestSessionBlock } }');
  await expect(ask('mutation { recordSession { latestSessionBlock } }')).resolves.toEqual(first);
});
