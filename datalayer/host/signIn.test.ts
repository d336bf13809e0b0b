/*
 * Exercises the ways into an account against one service that runs for all the tests here:
 * password, the platform's authorization, cookies, an organisation, another provider, split tokens
 * and a second factor. Tests create accounts directly in the service, then send mutations from a
 * client that device opens. Where a browser would take part, visit loads and posts the page over
 * HTTP and returns the link back to the app, from which a test cuts the token for its next
 * mutation. Accounts outlive the test that made them, so each test has email addresses of its own.
 */
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { fakeWorkerHost } from '../../host/fake/worker';
import { joinBusiness } from '../../noteservice/accounts/business';
import { type TestService, testService } from '../../noteservice/testClient';
import { deployment } from '../../protocol/deployment';
import {
  type AuthorizationAnswer,
  type AuthorizationRequest,
  AuthorizationRequestHandler,
  type ServiceConfiguration,
  VelloraZirAuth,
  VelloraZirCryptoUtils,
  type ZIRLoginRecord,
} from '../../protocol/zir';
import { httpClient } from '../service';
import { testClient } from './testClient';

vi.setConfig({ testTimeout: 30_000, hookTimeout: 30_000 });
let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());

const serviceHost = `https://${deployment.serviceHost}`;
/**
 * The name equals the email address, so that who can tell which account is signed in. The password
 * has to match the one in secrets.
 */
const person = (email: string) =>
  running.service.accounts.create({ email, password: 'secret1', name: email });
/**
 * Opens a separate client that is closed when the running test finishes, so this can be called
 * only inside a test. A host given in the options lets a client start with cookies or with the
 * storage of an earlier one.
 */
async function device(options: Parameters<typeof testClient>[1] = {}) {
  const client = await testClient(running.url, options);
  onTestFinished(() => client.assembled.close());
  const run = (mutation: string, args: Record<string, unknown>, answer = 'state') => {
    const given = Object.entries({ serviceHost, ...args }).map(([name, value]) => {
      // GraphQL takes enum values without quotes: GOOGLE is a provider, while "GOOGLE" would be a
      // string and be refused.
      const isEnum = name === 'serviceProvider' || name === 'oAuthProvider';
      return `${name}: ${isEnum ? value : JSON.stringify(value)}`;
    });
    return client.ask(`mutation { ${mutation}(${given.join(', ')}) { ${answer} } }`);
  };
  // Gives undefined when nobody is signed in, but an empty string for an account without a name.
  // Tests rely on that difference.
  const who = async () =>
    ((await client.ask('{ me { name } clientAuthState { authState } }')) as { me: { name: string } | null })
      .me?.name;
  return { ...client, run, who };
}

/** What people do in the browser: fills in the page until it leads back to the app. */
async function visit(address: string, fields: Record<string, string>) {
  // Addresses name the deployed host, but the service under test listens at running.url. Only
  // scheme and host are swapped; path and query stay.
  const url = address.replace(/^https:\/\/[\w.]+/, running.url);
  const page = await (await fetch(url)).text();
  expect(page).toContain('<form method="post">');
  const answer = await fetch(url, { method: 'POST', body: new URLSearchParams(fields) });
  const text = await answer.text();
  // The link stands in an HTML attribute, where & is written as &amp;. Left as it is, a query such
  // as code=1&amp;state=2 would yield a parameter called "amp;state".
  const back = /id="back" href="([^"]+)"/.exec(text)?.[1]?.replaceAll('&amp;', '&');
  // A page without a link back gives an empty string, which is how tests recognise a refusal.
  // Cookies are cut down to name=value, the form that a Cookie request header needs.
  return {
    back: back ?? '',
    text,
    cookies: answer.headers.getSetCookie().map((cookie) => cookie.split(';')[0]!),
  };
}
const secrets = { password: 'secret1' };

/**
 * Takes the place of the browser window during authorization. It fills in the page by itself,
 * keeps the code it was given, and calls onBack, which authorize uses to request the tokens.
 */
class Browser extends AuthorizationRequestHandler {
  answer: AuthorizationAnswer | null = null;
  cookies: string[] = [];
  private readonly email: string;
  private readonly onBack: () => void;
  constructor(email: string, onBack: () => void) {
    super();
    this.email = email;
    this.onBack = onBack;
  }
  override performAuthorizationRequest(configuration: ServiceConfiguration, request: AuthorizationRequest) {
    void (async () => {
      // Must finish before the address is built, so that buildRequestUrl sees whatever this sets
      // on the request.
      await request.setupCodeVerifier();
      const { back, cookies } = await visit(this.buildRequestUrl(configuration, request), {
        email: this.email,
        ...secrets,
      });
      this.cookies = cookies;
      const { code = '', state = '' } = this.utils.parseQueryString(back.split('?')[1]!);
      // The answer has to be stored before onBack runs, because completeAuthorizationRequest hands
      // out whatever is here, and that is null until now.
      this.answer = { request, response: { code, state }, error: null };
      this.onBack();
    })();
  }
  protected override async completeAuthorizationRequest() {
    return this.answer;
  }
}
/** Gets the user's tokens from the platform. */
async function authorize(client: Awaited<ReturnType<typeof device>>, email: string) {
  // The promise's executor runs at once, so this is assigned long before the cookies are read at
  // the end.
  let browser!: Browser;
  const record = await new Promise<ZIRLoginRecord>((resolve, reject) => {
    const { authUrl: zirAuthUrl, clientID, redirectUri: redirectUrl } = deployment.zir;
    // The callback names auth before it is declared. That works because it runs only after the
    // page has been visited, when auth exists.
    browser = new Browser(email, () => auth.requestToken());
    const auth = new VelloraZirAuth(
      {
        zirAuthUrl,
        clientID,
        redirectUrl,
        consumerKey: 'key',
        serviceHost,
        // Instead of saving the tokens, the login hands them to the waiting test. A failure that
        // reaches onError rejects the same promise.
        login: async (tokens) => resolve(tokens),
        onError: reject,
      },
      browser,
      httpClient(client.host.http),
      new VelloraZirCryptoUtils(),
    );
    auth.requestAuthentication();
  });
  return { record, cookies: browser.cookies.join('; ') };
}

test('by the authentication platform, and by the browser session that it leaves', async () => {
  person('zoe@example.com');
  const phone = await device();
  const { record, cookies } = await authorize(phone, 'zoe@example.com');
  // The email is checked here and kept out of the mutation; the remaining fields of the record
  // become its arguments.
  const { email, ...tokens } = record;
  expect(email).toBe('zoe@example.com');
  await expect(phone.run('saveZIRAuthInfo', tokens)).resolves.toEqual({
    saveZIRAuthInfo: { state: 'Authorized' },
  });
  await expect(phone.who()).resolves.toBe('zoe@example.com');

  // This device has its own empty storage and shares nothing with the phone but the cookies that
  // the sign-in page set.
  const tab = await device({ host: fakeWorkerHost({ serviceUrl: running.url, cookies }) });
  for (const args of [{}, { userSlot: 0 }])
    await expect(tab.run('clientLoginWithCookies', args)).resolves.toMatchObject({
      clientLoginWithCookies: { state: 'Authorized' },
    });
  await expect(tab.who()).resolves.toBe('zoe@example.com');
  // The same mutation without cookies is refused, which shows that the cookies were what let the
  // tab in.
  await expect((await device()).run('clientLoginWithCookies', {})).rejects.toMatchObject({
    errorCode: 'INVALID_AUTH',
  });

  await expect(phone.ask('mutation { clientLogout(reason: "x") { success zirAddress } }')).resolves.toEqual({
    clientLogout: { success: true, zirAddress: deployment.zir.authUrl },
  });
  // The sign-out also ended the tokens at the service, so saving the same ones again doesn't bring
  // the account back.
  await expect(phone.run('saveZIRAuthInfo', tokens)).rejects.toMatchObject({ name: 'AuthError' });
});

test('whatever the account calls its language', async () => {
  const { id } = person('rui@example.com');
  // The underscore matters: JavaScript's Intl expects pt-PT and throws a RangeError on pt_PT.
  // Signing in has to work all the same.
  running.service.accounts.update(id, { preferredLanguage: 'pt_PT' });
  const { run, who } = await device();
  await run('clientLogin', { email: 'rui@example.com', ...secrets });
  await expect(who()).resolves.toBe('rui@example.com');
});

test('by the organisation of the person', async () => {
  const { id } = person('sue@example.com');
  running.service.accounts.update(id, { isSSO: true });
  const { run, who } = await device();
  await expect(
    run('clientLogin', { email: 'sue@example.com', password: 'secret1' }, 'state usernameOrEmail'),
  ).resolves.toEqual({ clientLogin: { state: 'NeedSSO', usernameOrEmail: 'sue@example.com' } });
  // The right password alone signs nobody in here; it only leads to the organisation's page.
  await expect(who()).resolves.toBeUndefined();
  const { back } = await visit(`${serviceHost}/business/sso?username=sue@example.com`, {
    email: 'sue@example.com',
    ...secrets,
  });
  const ssoLoginToken = back.split('quilldex://business/auth/success/')[1];
  await run('clientLoginWithSSO', { email: 'sue@example.com', ssoLoginToken });
  await expect(who()).resolves.toBe('sue@example.com');
  // The token is good for one sign-in. Using it a second time fails even though the first use
  // succeeded.
  await expect(run('clientLoginWithSSO', { email: 'sue@example.com', ssoLoginToken })).rejects.toMatchObject({
    errorCode: 'INVALID_AUTH',
  });
});

test('by another provider, once the account knows it', async () => {
  person('gus@example.com');
  const { run, who } = await device();
  const payload = async (email: string) =>
    (await visit(`${serviceHost}/identity/google`, { email, ...secrets })).back.split(
      'quilldex://identity/',
    )[1];
  const logIn = async (email: string) =>
    run('clientLoginWithOAuth', { tokenPayload: await payload(email), serviceProvider: 'GOOGLE' });
  // Three refusals are told apart: 24 for an address whose account was made with a password, 25
  // for an address without an account, and 23 for a payload that the provider's page didn't issue.
  await expect(logIn('gus@example.com')).rejects.toMatchObject({ errorCode: 24 });
  await expect(logIn('new@example.com')).rejects.toMatchObject({ errorCode: 25 });
  await expect(
    run('clientLoginWithOAuth', { tokenPayload: 'x.y.z', serviceProvider: 'GOOGLE' }),
  ).rejects.toMatchObject({ errorCode: 23 });
  const tokenPayload = await payload('new@example.com');
  await run('newUserSignUpWithOAuth', { tokenPayload, oAuthProvider: 'GOOGLE' });
  // Empty rather than undefined: somebody is signed in, but the new account has no name yet.
  await expect(who()).resolves.toBe('');
  await expect(logIn('new@example.com')).resolves.toMatchObject({
    clientLoginWithOAuth: { state: 'Authorized' },
  });
});

test('by the two tokens of an account that was separated', async () => {
  const { id } = person('jay@example.com');
  const { accounts } = running.service;
  joinBusiness(accounts, id, { id: 77, name: 'Harbour Works' });
  accounts.update(id, { serviceLevel: 1 });
  const phone = await device();
  await expect(phone.signIn('jay@example.com', 'secret1')).rejects.toMatchObject({
    errorCode: 'LEGACY_ACCOUNT_NOT_PERMITTED',
  });
  const session = accounts.newToken(id, 'browser');
  const url = `${serviceHost}/setAuthToken?auth=${encodeURIComponent(session)}&targetUrl=%2FJexMigrationSplitFlow.action`;
  // The redirect isn't followed, because fetch keeps no cookies between requests. Both the cookies
  // and the location are read from this answer and used by hand in the next request.
  const arrived = await fetch(url.replace(serviceHost, running.url), { redirect: 'manual' });
  const cookie = arrived.headers
    .getSetCookie()
    .map((each) => each.split(';')[0])
    .join('; ');
  const answer = await fetch(new URL(arrived.headers.get('location')!, running.url), {
    method: 'POST',
    headers: { cookie },
    body: new URLSearchParams({ email: 'jay@home.example' }),
  });
  // The page carries its message as JSON inside an attribute, so the quotes must be restored
  // before it can be parsed.
  const text = /data-message="([^"]+)"/.exec(await answer.text())![1]!.replaceAll('&quot;', '"');
  const { payload } = JSON.parse(text) as { payload: Record<string, string> };
  // The personal token goes first and the business token second; the list of users below is
  // expected in the same order.
  const { personalToken: token1, businessToken: token2 } = payload;
  await phone.run('clientMultiLoginWithSplitTokens', { token1, token2 });
  await expect(phone.ask('{ currentUserID userInfoList { email businessName } }')).resolves.toEqual({
    currentUserID: String(id),
    userInfoList: [
      { email: 'jay@home.example', businessName: '' },
      { email: 'jay@example.com', businessName: 'Harbour Works' },
    ],
  });
});

test('a second factor on a page too, and not by trying', async () => {
  const { id } = person('eli@example.com');
  running.service.accounts.update(id, { secondFactor: { phone: '+49 123', code: '4711' } });
  const address = `${serviceHost}/business/sso`;
  const { text } = await visit(address, { email: 'eli@example.com', ...secrets });
  // The page after the password holds this hidden value, which stands for the finished first step.
  // The code is posted together with it, without the password.
  const half = /name="half" value="([^"]+)"/.exec(text)![1]!;
  const foreign = { method: 'POST', headers: { origin: 'https://evil.example' } };
  expect((await fetch(address.replace(serviceHost, running.url), foreign)).status).toBe(403);
  // Five wrong codes use up the first step. The right code then no longer helps, and the page asks
  // to start over.
  for (let i = 0; i < 5; i++) expect((await visit(address, { half, code: '0000' })).back).toBe('');
  const late = await visit(address, { half, code: '4711' });
  expect(late).toMatchObject({ back: '', text: expect.stringContaining('Sign in again') });
});

test('a sign-in whose secret is lost asks for a new one, and what is here waits for it', async () => {
  const { id } = person('lea@example.com');
  running.service.library(id).createNote({ title: 'Roof', content: '<qd-note></qd-note>' });
  const phone = await device();
  // State and notes are asked for in one query, so a poll succeeds only when the note is listed
  // while the client is in that very state.
  const has = (authState: string, { ask }: Pick<typeof phone, 'ask'>) =>
    expect
      .poll(() => ask('{ clientAuthState { authState } NoteList { list { label } } }'))
      .toEqual({ clientAuthState: { authState }, NoteList: { list: [{ label: 'Roof' }] } });
  await phone.signIn('lea@example.com', 'secret1');
  await has('Authorized', phone);
  await phone.assembled.close();
  // Only the secrets go. The next client gets the same host, so it finds the databases but no
  // token for them.
  phone.host.secureStore.all.clear();
  const later = await device({ host: phone.host });
  await has('BadAuthToken', later);
  await later.signIn('lea@example.com', 'secret1');
  await has('Authorized', later);
});
