/*
 * Checks signing in from outside, by real requests and API calls to a test service that is started
 * anew before each test. The service reads its time from `now`, so a test ages sign-ins by adding
 * to that variable instead of waiting. `signInOnPage` posts the sign-in form and turns the cookie
 * it gets into a client, while `closePage` and `letAnHourPass` are the ways to end a sign-in that
 * the tables of cases pass in. Most refusals are paired with a request that succeeds, so that a
 * broken setup can't pass for a refusal.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { deployment } from '../../protocol/deployment';
import { joinBusiness } from '../accounts/business';
import { Service } from '../service';
import { type TestPerson, type TestService, testService } from '../testClient';

const MINUTE = 60_000;
/**
 * Shared with the service through the closure in `beforeEach`, so an assignment takes effect at
 * once. It is set back before each test, because several tests move it on.
 */
let now: number;
let running: TestService;
beforeEach(async () => {
  now = Date.UTC(2026, 5, 1);
  running = await testService({ now: () => now });
});
afterEach(() => running.end());

/**
 * `toMatchObject` compares this property alone. It tells a person who has to wait from one whose
 * password is wrong, where the parameter is `password`.
 */
const tooOften = { parameter: 'User.tooManyFailuresTryAgainLater' };
const signIn = (password: string) => {
  const parameters = { usernameOrEmail: 'ann@example.com', password, consumerKey: 'k' };
  return running.withToken('').user('authenticateLongSessionV2', { parameters });
};

test('whoever guesses passwords has to wait, and the person with them unless the password is chosen anew', async () => {
  const { accounts } = running.service;
  const { id } = accounts.create({ email: 'ann@example.com', password: 'secret1' });
  // The attempts go one after the other, and each must still fail as a wrong password. So the
  // limit takes effect after the tenth failure and not before.
  for (let i = 0; i < 10; i++)
    await expect(signIn(`guess ${i}`)).rejects.toMatchObject({ parameter: 'password' });
  // Even the right password is refused now, so the answer no longer tells a guesser whether a
  // guess was right.
  await expect(signIn('secret1')).rejects.toMatchObject(tooOften);
  // The clock has not moved here, so it is the new password alone that ends the wait.
  accounts.setPassword(id, 'secret2');
  await expect(signIn('secret2')).resolves.toBeDefined();

  for (let i = 0; i < 10; i++) await signIn('guess').catch(() => {});
  // This time the password stays the same, and only the passing of time lets the person in again.
  now += 61 * MINUTE;
  await expect(signIn('secret2')).resolves.toBeDefined();
});

test('who knows the password can’t try one code after the other with ever new sign-ins', async () => {
  const { accounts } = running.service;
  const { id } = accounts.create({ email: 'ann@example.com', password: 'secret1' });
  accounts.update(id, { secondFactor: { phone: '+49 123', code: '471147' } });
  const halves: string[] = [];
  // Each sign-in with the right password gives a token that still waits for its code. All four are
  // fetched first, since the wrong codes below also block new sign-ins.
  for (let i = 0; i < 4; i++) halves.push((await signIn('secret1')).authenticationToken!);
  const enter = (half: string, oneTimeCode: string) =>
    running
      .withToken(half)
      .user('completeTwoFactorAuthentication', { oneTimeCode, deviceIdentifier: 'd', deviceDescription: '' });
  // `i >> 2` spreads the ten codes over the tokens: 0 to 3 go to the first, 4 to 7 to the second,
  // 8 and 9 to the third. None gets the five wrong codes that would use it up, so only a count
  // across all of them can reach the limit.
  for (let i = 0; i < 10; i++) await enter(halves[i >> 2]!, String(i)).catch(() => {});
  // The fourth token has seen no wrong code and the code is right, yet it is refused, because the
  // failures count for the person and not for the token.
  await expect(enter(halves[3]!, '471147')).rejects.toMatchObject({ parameter: 'oneTimeCode' });
  await expect(signIn('secret1')).rejects.toMatchObject(tooOften);
});

test('the page takes a code in the digits of the phone’s own keyboard', async () => {
  const { accounts } = running.service;
  const { id } = accounts.create({ email: 'ann@example.com', password: 'secret1' });
  accounts.update(id, { secondFactor: { phone: '+49 123', code: '471147' } });
  // Used twice, as the page works in two steps: address and password first, then the code together
  // with the hidden `half` from the answer.
  const enter = (fields: Record<string, string>) =>
    fetch(`${running.url}/Login.action?targetUrl=/nl/1/x`, {
      method: 'POST',
      redirect: 'manual',
      body: new URLSearchParams(fields),
    });
  const asked = await (await enter({ email: 'ann@example.com', password: 'secret1' })).text();
  const half = /name="half" value="([^"]+)"/.exec(asked)![1]!;
  // These are the digits 471147 in Arabic-Indic script, with a space in the middle. A refused code
  // would bring the form again instead of the redirect.
  expect((await enter({ half, code: '٤٧١ ١٤٧' })).status).toBe(303);
});

test('a link of a foreign page signs nobody in', async () => {
  const { token } = await running.signIn();
  const open = (site: string) =>
    fetch(`${running.url}/setAuthToken?${new URLSearchParams({ auth: token })}`, {
      headers: { 'sec-fetch-site': site },
      redirect: 'manual',
    });
  const foreign = await open('cross-site');
  expect([foreign.status, foreign.headers.get('set-cookie')]).toEqual([403, null]);
  // The same token works when only the header differs, so the refusal above was not due to the
  // token.
  expect((await open('same-origin')).headers.get('set-cookie')).toContain('auth=');
});

/** Signs Ann in where the page of a note asks for that, in the browser with these cookies. */
async function signInOnPage(page: string, cookie = '') {
  const { headers } = await fetch(`${running.url}/Login.action?${new URLSearchParams({ targetUrl: page })}`, {
    method: 'POST',
    redirect: 'manual',
    headers: { cookie },
    body: new URLSearchParams({ email: 'ann@example.com', password: 'secret1' }),
  });
  // `remember` sets `auth` before the numbered cookie, so the first header holds the token between
  // its quotes.
  return running.withToken(/^auth="([^"]+)"/.exec(headers.getSetCookie()[0]!)![1]!);
}
test('who signs in to read the note of a letter gets a sign-in that opens that note and those before it alone, for an hour', async () => {
  const { id, token } = await running.signIn();
  const { accounts, files } = running.service;
  const library = running.service.library(id);
  const data = new TextEncoder().encode('a map');
  const hash = files.write(data);
  const [menu, trip, diary] = ['Menu', 'Trip', 'Diary'].map((title) => {
    // All three notes hold the same file and hence the same hash. Whether a picture opens must
    // therefore depend on the note in its path.
    const { guid: noteGuid } = library.createNote({ title, content: `<qd-media hash="${hash}"/>` });
    const { guid: file } = library.addResource({ noteGuid, data, mime: 'image/png', attributes: {} });
    return { title, file, page: `/nl/${id}/${noteGuid}`, versions: `/NoteVersions.action?guid=${noteGuid}` };
  });
  const opened = async ({ get }: Pick<TestPerson, 'get'>) => {
    // Three paths for each note, in the order of the notes. The expected lists below rely on this
    // order.
    const paths = [menu!, trip!, diary!].flatMap(({ page, versions }) => [page, `${page}/${hash}`, versions]);
    const answers = await Promise.all(paths.map(get));
    // Requests follow redirects, so a page that asks for a sign-in shows in the final address.
    return answers.map(({ url }) => !url.includes('/Login.action'));
  };
  const [yes, no] = [Array(3).fill(true), Array(3).fill(false)];
  const first = await signInOnPage(menu!.page);
  expect(await opened(first)).toEqual([...yes, ...no, ...no]);
  // The earlier token comes along as a cookie, from which the new sign-in takes over the first
  // note.
  const browser = await signInOnPage(trip!.page, `auth-0="${first.token}"`);
  expect(await opened(browser)).toEqual([...yes, ...yes, ...no]);
  // Where the app has opened a page of its own, the browser sends that sign-in first.
  const cookie = [accounts.pageToken(token), browser.token].map((one) => `auth="${one}"`).join('; ');
  // The first of the two cookies opens no notes, so the page appears only if the service tries the
  // second as well.
  expect(await (await fetch(running.url + menu!.page, { headers: { cookie } })).text()).toContain('Menu');

  const others = [
    '/Settings.action',
    `/res/${menu!.file}`,
    '/GooglePickerEndpoint.action',
    '/sync/v1/connect',
  ];
  for (const path of others) expect([path, (await browser.get(path)).ok]).toEqual([path, false]);
  await expect(browser.note('getSyncState')).rejects.toThrow();
  await expect(browser.user('createSessionAuthenticationToken')).rejects.toThrow();
  letAnHourPass();
  // The clock stood still until `letAnHourPass`, so a sign-in that is exactly sixty minutes old
  // has already ended.
  expect(await opened(browser)).toEqual([...no, ...no, ...no]);
});

test('a sign-in on the page of a note opens the latest 50, and has no room for what can’t be an id', async () => {
  const { id } = await running.signIn();
  const { accounts } = running.service;
  const earlier = Array.from({ length: 50 }, (_, i) => `note-${i}`);
  const before = accounts.newToken(id, 'browser', 60 * MINUTE, { isForPages: true, notes: earlier });
  const { token } = await signInOnPage(`/nl/${id}/note-50`, `auth="${before}"`);
  // The new note goes to the front and makes 51, so `note-49`, the last of the earlier ones, drops
  // out.
  expect(accounts.notesOpenedBy(token, id)).toEqual(['note-50', ...earlier.slice(0, 49)]);

  const madeUp = `/nl/${id}/${'x'.repeat(10_000)}`;
  const browser = await signInOnPage(madeUp);
  // Joined, an empty list and a list with one empty id look the same, and either will do here.
  expect(accounts.notesOpenedBy(browser.token, id).join()).toBe('');
  // Rather than to ask for the password again.
  expect((await browser.get(madeUp)).status).toBe(404);
});

test('the sign-ins that older versions gave browsers for a year end when the service starts', async () => {
  const ann = await running.signIn();
  const old = running.service.accounts.newToken(ann.id, 'browser');
  // A second service on the same data directory stands for a restart.
  const { accounts } = new Service({ dataDir: running.dataDir, now: () => now });
  expect(accounts.userOfAccountToken(ann.token).id).toBe(ann.id);
  expect(() => accounts.userOfAccountToken(old)).toThrow();
});

test.each([
  ['no sign-in in a frame of the app', 'iframe', []],
  ['its own sign-in in a tab', 'document', ['auth', 'auth-0']],
])('on the platform’s page, the browser gets %s', async (_, place, names) => {
  const { email } = await running.signIn();
  const query = new URLSearchParams({
    client_id: deployment.zir.clientID,
    redirect_uri: deployment.zir.redirectUri,
    ...{ response_type: 'code', code_challenge_method: 'S256', code_challenge: 'c', state: 's' },
  });
  const answer = await fetch(`${running.url}/oxauth/authorize?${query}`, {
    method: 'POST',
    body: new URLSearchParams({ email, password: 'secret1' }),
    headers: { 'sec-fetch-dest': place },
  });
  // The sign-in succeeds in both cases, so a missing cookie can't come from a failed one.
  expect(await answer.text()).toContain('code=');
  // The request brings no cookies, so the first numbered slot is free and the name is `auth-0`.
  expect(answer.headers.getSetCookie().map((cookie) => cookie.split('=')[0])).toEqual(names);
});

const closePage = (cookie: string) =>
  fetch(`${running.url}/oxauth/end_session`, { headers: { cookie: `auth="${cookie}"` } });
const letAnHourPass = () => {
  now += 60 * MINUTE;
};

test.each<[string, (ann: TestPerson, taken: string) => unknown]>([
  ['is closed', (_, taken) => closePage(taken)],
  ['has been open for an hour', letAnHourPass],
  ['belongs to an app that signs out', (ann) => ann.user('revokeLongSession')],
])(
  'what other servers of this host get from a page of the app opens its own pages alone, and none once it %s',
  async (_, end) => {
    const ann = await running.signIn();
    joinBusiness(running.service.accounts, ann.id, { id: 7, name: 'Harbour Works' });
    // Follows a link as the app gives it. Returns the token from the new cookie and the address of
    // the redirect without its leading dot.
    const open = async (auth: string, path = 'Settings.action') => {
      const link = `/setAuthToken?${new URLSearchParams({ auth, targetUrl: `/${path}` })}`;
      const { headers } = await fetch(running.url + link, { redirect: 'manual' });
      return { taken: headers.getSetCookie()[0]!.split('"')[1]!, address: headers.get('location')!.slice(1) };
    };
    const { guid } = await ann.note('createNote', { note: { title: 'Menu' } });
    const file = { noteGuid: guid!, data: new Uint8Array(1), mime: 'text/plain', attributes: {} };
    const resource = running.service.library(ann.id).addResource(file);
    running.service.files.write(file.data);
    // The app's own token opens the file, so the refusals below are due to the kind of token.
    expect((await ann.get(`/res/${resource.guid}`)).status).toBe(200);
    const { taken } = await open(ann.token);
    now += 30 * MINUTE;
    // The second token was got with the first, which must not widen what it opens.
    const tokens = [taken, (await open(taken)).taken, await ann.user('createSessionAuthenticationToken')];
    // They are no devices of their own.
    expect(running.service.accounts.devices(ann.id)).toBe(1);
    for (const token of tokens) {
      const { user, get } = running.withToken(token);
      await expect(user('getUser')).rejects.toThrow();
      expect((await get('/sync/v1/connect')).status).toBe(401);
      expect((await get('/Settings.action')).status).toBe(200);
      expect((await get(`/nl/${ann.id}/${guid}`)).url).toContain('/Login.action');
      expect((await get(`/res/${resource.guid}`)).ok).toBe(false);
      const { address } = await open(token, 'JexMigrationSplitFlow.action');
      // `goTo` adds a ticket only for a token that may make calls. Without one, the page refuses.
      expect((await get(address)).status).toBe(403);
    }

    // 59 minutes have passed now, so closing the page or signing out must end a sign-in that would
    // still have a minute left.
    now += 29 * MINUTE;
    await end(ann, taken);
    expect((await running.withToken(taken).get('/Settings.action')).status).toBe(403);
  },
);

test.each<[string, (taken: string) => unknown]>([
  ['ends', closePage],
  ['is an hour old', letAnHourPass],
])('nothing that came from the browser’s own sign-in opens anything once that %s', async (_, end) => {
  const [ann, ben] = [await running.signIn(), await running.signIn('ben@example.com')];
  joinBusiness(running.service.accounts, ann.id, { id: 7, name: 'Harbour Works' });
  const { guid } = await ben.note('createNote', { note: { title: 'Menu' } });
  const request = { noteGuid: guid, recipientContacts: [{ type: 4, id: ann.email }], privilege: 0 };
  await ben.note('createOrUpdateSharedNotes', { request });

  const browser = running.withToken(running.service.accounts.newToken(ann.id, 'browser', 60 * MINUTE));
  now += 30 * MINUTE;
  const business = running.withToken((await browser.user('authenticateToBusiness')).authenticationToken!);
  const key = running.withToken((await browser.note('authenticateToNote', { guid })).authenticationToken!);
  const authorization = `Bearer ${await browser.user('getZIRAccessJWT')}`;
  const page = running.withToken(await browser.user('createSessionAuthenticationToken'));
  // Functions, so that each way can be tried before and after the end. `fetch` doesn't reject on a
  // refusal, so two of them throw by themselves.
  const ways: (() => Promise<unknown>)[] = [
    () => browser.user('getUser'),
    () => business.user('getUser'),
    () => key.note('getNote', { guid }),
    async () => {
      const { ok } = await fetch(`${running.url}/oxauth/restv1/userinfo`, { headers: { authorization } });
      if (!ok) throw new Error('refused');
    },
    async () => {
      if (!(await page.get('/Settings.action')).ok) throw new Error('refused');
    },
  ];
  // Each way has to work first, or the rejections below would prove nothing.
  for (const enter of ways) await enter();
  await end(browser.token);
  for (const enter of ways) await expect(enter()).rejects.toThrow();
});

// The URL parser drops tabs and line breaks and reads a backslash as a slash. So `/\t/` turns into
// `//`, which names another host, and the sign-in ends on `/signedIn` instead.
test.each([
  ['/nl/1/x?y=z', '/nl/1/x?y=z'],
  ['/nl/żółw 🐢', '/nl/%C5%BC%C3%B3%C5%82w%20%F0%9F%90%A2'],
  ['/a\r\nSet-Cookie: b=c', '/aSet-Cookie:%20b=c'],
  ...['//evil.example', '/\\evil.example', '/\t/evil.example', 'https://evil.example'].map((target) => [
    target,
    '/signedIn',
  ]),
])('a sign-in leads to a page of this service: %j', async (targetUrl, path) => {
  const { email } = await running.signIn();
  const response = await fetch(`${running.url}/Login.action?${new URLSearchParams({ targetUrl })}`, {
    method: 'POST',
    redirect: 'manual',
    body: new URLSearchParams({ email, password: 'secret1' }),
  });
  expect([response.status, response.headers.get('location')]).toEqual([303, `.${path}`]);
});
