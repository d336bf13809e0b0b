/*
 * Starts a new service for each test and drives it over HTTP and through store clients, to show
 * which ways into an account `endWaysIn` closes and which stay open for a spared device. Further
 * tests show how a confirmed address decides who gets an identity or a share, and how wrong
 * guesses block a password. A way in is modelled as a function that resolves while the way is open
 * and rejects once it is closed. Tries over plain HTTP therefore assert the status, since `fetch`
 * resolves for refusals too. Several tests change accounts directly in the running service and
 * then look at the effect from outside.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { deployment } from '../../protocol/deployment';
import { QDRSErrorCode } from '../../protocol/service';
import { joinBusiness, separate } from '../accounts/business';
import { type TestPerson, type TestService, testService } from '../testClient';
import { endWaysIn } from './waysIn';

/**
 * Replaced before each test, so helpers must read it when they are called and not keep its URL or
 * service from an earlier test.
 */
let running: TestService;
beforeEach(async () => {
  running = await testService();
});
afterEach(() => running.end());

/**
 * `fetch` sets the form content type by itself, because the body is a `URLSearchParams`.
 */
const post = (path: string, fields: Record<string, string>, headers = {}) =>
  fetch(running.url + path, { method: 'POST', body: new URLSearchParams(fields), headers });
/**
 * Goes by the link back into the app, which the page holds only when the password was accepted.
 * Each call is a real attempt, so wrong passwords add up within a test.
 */
const isLetIn = async (password: string) => {
  const answer = await post('/identity/google', { email: 'ann@example.com', password });
  return (await answer.text()).includes('quilldex://identity/');
};
/**
 * The provider's page is asked in both cases, but only the proof by identity uses its payload.
 * Then the account is created from the payload alone, without an address or password in the form.
 */
async function signUp(person: { email: string; password: string }, proof: string) {
  const page = await (await post('/identity/google', person)).text();
  const openIdPayload = /quilldex:\/\/identity\/([\w.-]+)/.exec(page)![1]!;
  await post('/CreateUserJSON.action', proof === 'password' ? person : { openIdPayload });
}
/**
 * The dot before the slash stays outside the group, so that the result can be appended to the
 * service's URL: `./ConfirmAddress?a` becomes `/ConfirmAddress?a`.
 */
const linkInMail = async () =>
  /href="\.(\/ConfirmAddress[^"]+)"/.exec(await (await fetch(`${running.url}/mail`)).text())![1]!;
/** The tokens of an app that acts for the user. */
async function tokensOfApp({ id }: TestPerson) {
  const { platform, accounts } = running.service;
  // PKCE asks for a verifier of at least 43 characters, so this is the shortest that passes.
  const verifier = 'v'.repeat(43);
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', new TextEncoder().encode(verifier)));
  // The challenge is the base64url form of the verifier's SHA-256 digest. The verifier itself is
  // sent only with the code, and the two must match.
  const query = new URLSearchParams({ code_challenge: Buffer.from(digest).toString('base64url') });
  const answer = await post('/oxauth/restv1/token', {
    grant_type: 'authorization_code',
    client_id: deployment.zir.clientID,
    redirect_uri: deployment.zir.redirectUri,
    code: platform.authorize(query, accounts.byID(id)!),
    code_verifier: verifier,
  });
  return (await answer.json()) as { access_token: string; refresh_token: string };
}
const infoWith = (token: string) =>
  fetch(`${running.url}/oxauth/restv1/userinfo`, { headers: { authorization: `Bearer ${token}` } });
/**
 * A refused renewal also ends in a rejection: without a new access token in the answer, the
 * request for user information can't return 200.
 */
async function renew(refresh_token: string): Promise<void> {
  const fields = { grant_type: 'refresh_token', client_id: deployment.zir.clientID, refresh_token };
  const { access_token } = await (await post('/oxauth/restv1/token', fields)).json();
  expect((await infoWith(access_token)).status).toBe(200);
}

/** Each creates a way into the account, and returns a function that tries it. */
const ways: Record<string, (ann: TestPerson) => Promise<() => Promise<unknown>>> = {
  'a session': async (ann) => () => ann.user('getUser'),
  'the sign-in of a page that the app has opened': async (ann) => {
    const page = running.withToken(running.service.accounts.pageToken(ann.token));
    return async () => expect((await page.get('/Settings.action')).status).toBe(200);
  },
  'the session of the business': async (ann) => {
    joinBusiness(running.service.accounts, ann.id, { id: 7, name: 'Harbour Works' });
    const { authenticationToken } = await ann.user('authenticateToBusiness');
    return () => running.withToken(authenticationToken!).note('getSyncState');
  },
  'the key to what somebody shares': async (ann) => {
    // Ben owns the note and Ann is only its recipient. What is tried later is the token for this
    // one note, not Ann's own session.
    const ben = await running.signIn('ben@example.com');
    const { guid } = await ben.note('createNote', { note: { title: 'Menu' } });
    const request = { noteGuid: guid, recipientContacts: [{ type: 4, id: ann.email }], privilege: 0 };
    await ben.note('createOrUpdateSharedNotes', { request });
    const { authenticationToken } = await ann.note('authenticateToNote', { guid });
    return () => running.withToken(authenticationToken!).note('getNote', { guid });
  },
  'an identity at another provider': async (ann) => {
    // The identity has another address than Ann's account, so it leads there only through the
    // connection made here.
    const tokenPayload = running.service.identityToken('GOOGLE', 'thief@example.com');
    const credential = { serviceProvider: 0, tokenPayload };
    await ann.utility('associateOpenIDWithUser', { credential });
    return () => running.withToken('').user('authenticateOpenID', { credential, deviceIdentifier: 'd' });
  },
  'an access token of an app': async (ann) => {
    const { access_token } = await tokensOfApp(ann);
    return async () => expect((await infoWith(access_token)).status).toBe(200);
  },
  'a refresh token of an app': async (ann) => {
    const { refresh_token } = await tokensOfApp(ann);
    return () => renew(refresh_token);
  },
  'a ticket for another device': async (ann) => {
    const exchangeToken = running.service.accounts.exchangeToken(ann.id);
    const parameters = { exchangeToken, consumerKey: 'k' };
    return () => running.withToken('').user('authenticateLongSessionV2', { parameters });
  },
};
// The first try shows that the way was open, so that the rejection at the end can only come from
// `endWaysIn`.
test.each(Object.keys(ways))('%s ends with all others', async (name) => {
  const enter = await ways[name]!(await running.signIn());
  // A ticket can only be used once. The sign-in tests show that it works.
  if (!name.startsWith('a ticket')) await enter();
  endWaysIn(running.service, running.service.accounts.find('ann@example.com')!.id);
  await expect(enter()).rejects.toThrow();
});

test.each(['password', 'platform'])(
  'a spared device stays signed in by its %s, and no other',
  async (way) => {
    const { service } = running;
    const ann = await running.signIn();
    joinBusiness(service.accounts, ann.id, { id: 7, name: 'Harbour Works' });
    // Each call stands for one device with tokens of its own. By password, the session comes from
    // a new sign-in; by platform, it is the token carried inside the access token. The refresh
    // token is tried only in the second case, because only there does it belong to the same
    // sign-in as the session.
    const waysOfDevice = async () => {
      const { access_token, refresh_token } = await tokensOfApp(ann);
      const given = service.signer.read<{ mono_authn_token: string }>('access', access_token)!;
      const { token, user } =
        way === 'password' ? await running.signIn() : running.withToken(given.mono_authn_token);
      const { authenticationToken } = await user('authenticateToBusiness');
      const enter: (() => Promise<unknown>)[] = [
        () => user('getUser'),
        () => running.withToken(authenticationToken!).note('getSyncState'),
      ];
      if (way === 'platform') enter.push(() => renew(refresh_token));
      return { token, enter };
    };
    // Both devices belong to the same account and are signed in one after the other, so only the
    // spared token can make a difference between them.
    const [phone, laptop] = [await waysOfDevice(), await waysOfDevice()];
    // The spared token is a page token made from the phone's, so the phone must be recognised by a
    // token derived from its own.
    endWaysIn(service, ann.id, service.accounts.pageToken(phone.token));
    for (const enter of phone.enter) await enter();
    for (const enter of laptop.enter) await expect(enter()).rejects.toThrow();
  },
);

test('an identity at another provider opens the account that has confirmed its address', async () => {
  // One payload is used throughout, so each change of outcome comes from the accounts and not from
  // the credential.
  const credential = {
    serviceProvider: 0,
    tokenPayload: running.service.identityToken('GOOGLE', 'vera@example.com'),
  };
  const enter = async () =>
    (await running.withToken('').user('authenticateOpenID', { credential, deviceIdentifier: 'd' })).user!.id;
  const ann = await running.signIn();
  await ann.utility('associateOpenIDWithUser', { credential });
  expect(await enter()).toBe(ann.id);
  // Once an account with this very address exists, Ann's earlier connection no longer counts, but
  // Vera's account isn't opened either until she connects the identity herself.
  const vera = await running.signIn('vera@example.com');
  await expect(enter()).rejects.toMatchObject({ errorCode: QDRSErrorCode.USER_NOT_ASSOCIATED });
  await vera.utility('associateOpenIDWithUser', { credential });
  expect(await enter()).toBe(vera.id);
  const taken = { errorCode: QDRSErrorCode.OPENID_ALREADY_TAKEN };
  await expect(ann.utility('associateOpenIDWithUser', { credential })).rejects.toMatchObject(taken);

  const { accounts } = running.service;
  joinBusiness(accounts, vera.id, { id: 7, name: 'Harbour Works' });
  separate(running.service, accounts.byID(vera.id)!, 'vera@home.example');
  // The account is looked up by the address again, because the separation decides which account
  // keeps it.
  expect(await enter()).toBe(accounts.find(vera.email)!.id);
});

test('the page of another provider knows the present password, and lets nobody guess', async () => {
  const { id } = await running.signIn();
  expect(await isLetIn('secret1')).toBe(true);
  running.service.accounts.setPassword(id, 'secret2');
  expect([await isLetIn('secret1'), await isLetIn('secret2')]).toEqual([false, true]);
  // Ten wrong guesses block even the right password, which was accepted just before. This has to
  // come last, as nothing here lifts the block.
  for (let i = 0; i < 10; i++) await isLetIn(`guess ${i}`);
  expect(await isLetIn('secret2')).toBe(false);
});

test('whoever signs up with the address of an identity that another account has connected doesn’t get into that', async () => {
  // Gives the identity's payload, or undefined if the provider's page refuses the password.
  const identify = async (password: string) => {
    const answer = await post('/identity/google', { email: 'ann@mail.example', password });
    return /quilldex:\/\/identity\/([\w.-]+)/.exec(await answer.text())?.[1];
  };
  const ann = await running.signIn();
  const credential = { serviceProvider: 0, tokenPayload: await identify('of Ann') };
  await ann.utility('associateOpenIDWithUser', { credential });
  await post('/CreateUserJSON.action', { email: 'ann@mail.example', password: 'of Eve' });
  // The password first used for this identity stays the valid one. The account created later under
  // the same address doesn't replace it with its own.
  expect([await identify('of Eve'), typeof (await identify('of Ann'))]).toEqual([undefined, 'string']);
});

test.each(['password', 'identity'])(
  'who has signed up with a %s and confirms the address after too many mistakes learns that they have to wait',
  async (proof) => {
    const known = { email: 'zoe@example.com', password: 'secret1' };
    await signUp(known, proof);
    const link = await linkInMail();
    const confirm = async (password: string) => (await post(link, { password })).text();
    // Guesses 0 to 9 are answered as mistakes. The eleventh try has the right password and still
    // has to wait.
    for (let i = 0; i < 10; i++) expect(await confirm(`guess ${i}`)).toContain('The password is not right');
    expect(await confirm('secret1')).toContain('Try again in an hour');
  },
);

test.each(['password', 'identity'])(
  'what was shared with an address opens once its owner, who has signed up with a %s, has confirmed it',
  async (proof) => {
    const ann = await running.signIn();
    const { guid } = await ann.note('createNote', { note: { title: 'Menu' } });
    const recipientContacts = [{ type: 4, id: 'zoe@example.com' }];
    await ann.note('createOrUpdateSharedNotes', {
      request: { noteGuid: guid, recipientContacts, privilege: 0 },
    });
    const spec = { message: { body: '<msg>For you alone</msg>' }, participants: recipientContacts };
    await ann.message('createMessageThread', { spec });
    const known = { email: 'zoe@example.com', password: 'secret1' };
    await signUp(known, proof);
    const { id } = running.service.accounts.find(known.email)!;
    // The session is made directly in the accounts, so the test has a signed-in user whose address
    // is still unconfirmed.
    const zoe = running.withToken(running.service.accounts.newToken(id, 'd'));
    // Collects four signs of a confirmed address: the note opens, the thread is listed, its
    // message is synchronized, and the user has a time of confirmation. A refusal to open the note
    // becomes null instead of failing the test.
    const seen = async () => [
      await zoe.note('authenticateToNote', { guid }).then(
        () => 'note',
        () => null,
      ),
      (await zoe.message('getThreads')).threads!.length,
      (await zoe.message('getMessageSyncChunk', { filter: {} })).messages!.length,
      (await zoe.user('getUser')).attributes!.emailAddressLastConfirmed !== undefined,
    ];
    expect(await seen()).toEqual([null, 0, 0, false]);
    expect(
      (await zoe.note('getFilteredSyncChunk', { afterUSN: 0, maxEntries: 9, filter: { includeNotes: true } }))
        .notes,
    ).toBeUndefined();

    const link = await linkInMail();
    // A person who gets the mail but hasn't created the account doesn't confirm it just by opening the link.
    await fetch(running.url + link);
    // Opening the link and posting a wrong password must both leave everything as it was. Only the
    // right password confirms.
    await post(link, { password: 'a guess' });
    expect(await seen()).toEqual([null, 0, 0, false]);
    await post(link, { password: 'secret1' });
    expect(await seen()).toEqual(['note', 1, 1, true]);
  },
);
