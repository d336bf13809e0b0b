/*
 * Drives the password reset over HTTP against a test service that is started anew for each test.
 * Most tests take the same path: `forget` asks for a letter, `linkIn` finds the link on the mail
 * page, and `choose` posts a new password to it. They share the clock `now`, which moves only when
 * a test moves it, so expiry and the order of events are exact. The later tests look at what a
 * reset ends and what it leaves alone, after an account was separated or was opened by somebody
 * who didn't own the address.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { TContactType } from '../../protocol/service';
import { joinBusiness, separate } from '../accounts/business';
import { connectGoogle, googleCredential } from '../features/google/grants';
import { type TestService, testService } from '../testClient';

/**
 * Months count from zero here, so 5 is June.
 */
const START = Date.UTC(2026, 5, 1);
const MINUTE = 60_000;
let now: number;
let running: TestService;
// The service gets a function and not a number, so a test that changes `now` later also moves the
// clock of the running service.
beforeEach(async () => {
  now = START;
  running = await testService({ now: () => now });
});
afterEach(() => running.end());

async function forget(name: string, value: string) {
  // With a FormData body, fetch sets the multipart content type and its boundary itself, and the
  // handler needs that header to parse the form.
  const body = new FormData();
  body.set(name, value);
  const answer = await fetch(`${running.url}/ForgotPasswordJSON.action?sendEmail`, { method: 'POST', body });
  return answer.json();
}
const mail = async () => (await fetch(`${running.url}/mail`)).text();
/**
 * Takes the first reset link on the page and drops the dot before its slash, so that the rest can
 * be appended to the service's URL. Undefined if there is no such link.
 */
const linkIn = (page: string) => /href="\.(\/ResetPassword[^"]+)"/.exec(page)?.[1];
const choose = (link: string, password: string, repeated = password) =>
  fetch(running.url + link, { method: 'POST', body: new URLSearchParams({ password, repeated }) });
const canSignIn = (email: string, password: string) =>
  running.service.accounts.checkPassword(running.service.accounts.find(email)!, password);

test('a forgotten password is chosen anew once', async () => {
  const ann = await running.signIn();
  expect(await forget('email', 'ann@example.com')).toEqual({ success: true });
  const link = linkIn(await mail())!;
  // The first pair agrees but is too short, and the second is long enough but differs. Neither may
  // use up the link, because the same one has to work further down.
  for (const [password, repeated] of [
    ['short', 'short'],
    ['longer1', 'longer2'],
  ] as const)
    expect(await (await choose(link, password, repeated)).text()).toContain('role="alert"');
  expect(canSignIn(ann.email, 'secret1')).toBe(true);

  expect((await choose(link, 'longer1')).status).toBe(200);
  expect([canSignIn(ann.email, 'secret1'), canSignIn(ann.email, 'longer1')]).toEqual([false, true]);
  // The successful choice has used up the link, so a second password is refused and the letter no
  // longer shows on the mail page.
  expect((await choose(link, 'another1')).status).toBe(403);
  expect(linkIn(await mail())).toBeUndefined();
});

test('a link ends after half an hour', async () => {
  await running.signIn();
  await forget('username', 'ann');
  const link = linkIn(await mail())!;
  // One minute past the half hour that the link lives. The letter itself was read before, so only
  // its age can make the difference.
  now += 31 * MINUTE;
  expect((await choose(link, 'longer1')).status).toBe(403);
  expect(canSignIn('ann@example.com', 'secret1')).toBe(true);
});

test('nobody learns whether there is an account, and only this machine reads its mail', async () => {
  await running.signIn();
  // The two whole answers are compared, so any difference between an unknown and a known address
  // would fail here.
  expect(await forget('email', 'nobody@example.com')).toEqual(await forget('email', 'ann@example.com'));
  // The test runs on the same machine as the service, so the forwarded address is what makes this
  // request count as coming from elsewhere.
  const answer = await fetch(`${running.url}/mail`, { headers: { 'x-forwarded-for': '192.0.2.1' } });
  expect(answer.status).toBe(403);
  expect(linkIn(await answer.text())).toBeUndefined();
});

test('the half of a sign-in opens the help for the other half and nothing else', async () => {
  const { accounts } = running.service;
  const { id } = accounts.create({ email: 'two@example.com', password: 'secret1' });
  accounts.update(id, { secondFactor: { phone: '+49 123', code: '4711' } });
  // A token for somebody who has given the password but not yet the code of the second factor.
  const half = accounts.newToken(id, 'd', MINUTE, { isHalf: true });
  const open = (targetUrl: string) =>
    fetch(`${running.url}/setAuthToken?${new URLSearchParams({ auth: half, targetUrl })}`);
  const help = await open('/TwoStepHelp.action?utm_medium=login');
  // fetch follows redirects, so the final URL shows that the visit really ended on the help page.
  expect([help.status, help.url]).toEqual([200, expect.stringContaining('/TwoStepHelp.action')]);
  expect((await open('/Devices.action')).status).toBe(403);
});

test('what was shared before an old account was separated stays when its owner has forgotten the password', async () => {
  const { accounts } = running.service;
  const ann = await running.signIn();
  const ben = await running.signIn('ben@example.com');
  joinBusiness(accounts, ann.id, { id: 7, name: 'Harbour Works' });
  const share = async (title: string) => {
    const note = await ann.note('createNote', { note: { title } });
    const recipientContacts = [{ type: TContactType.EMAIL, id: ben.email }];
    const request = { noteGuid: note.guid, recipientContacts, privilege: 0 };
    await ann.note('createOrUpdateSharedNotes', { request });
    return note.guid!;
  };
  const before = await share('Before');
  // Puts the first share a minute before the separation. The clock stands still otherwise, and
  // both would bear the same time.
  now += MINUTE;
  const { personalEmail } = separate(running.service, accounts.byID(ann.id)!, 'ann@home.example');
  const since = await share('Since');
  await forget('email', personalEmail);
  expect((await choose(linkIn(await mail())!, 'longer1')).status).toBe(200);
  // The reset confirms the personal address and takes back what was shared while it was
  // unconfirmed. That is only the second note, so Ben still opens the first.
  await ben.note('authenticateToNote', { guid: before });
  await expect(ben.note('authenticateToNote', { guid: since })).rejects.toThrow();
});

test('letters from before an old account was separated open neither new one, and each address gets letters of its own', async () => {
  const { accounts } = running.service;
  const ann = await running.signIn();
  joinBusiness(accounts, ann.id, { id: 7, name: 'Harbour Works' });
  await forget('email', ann.email);
  // The link has to be read before the separation, since it is the old letter that must fail
  // afterwards.
  const old = linkIn(await mail())!;
  const { personalEmail } = separate(running.service, accounts.byID(ann.id)!, 'vera@home.example');
  expect((await choose(old, 'longer1')).status).toBe(403);
  expect(accounts.find(personalEmail)).toMatchObject({ isUnconfirmed: true });
  await forget('email', personalEmail);
  expect((await choose(linkIn(await mail())!, 'longer1')).status).toBe(200);
});

test('whoever signed up with an address before its owner came reads nothing there any more', async () => {
  const email = 'vera@example.com';
  const eve = await running.signIn('eve@example.com');
  const body = new URLSearchParams({ email, password: 'secret1' });
  await fetch(`${running.url}/CreateUserJSON.action`, { method: 'POST', body });
  const pretender = await running.signIn(email);
  const recipientContacts = [{ type: TContactType.EMAIL, id: eve.email }];
  // Privilege and recipient are the same for both notebooks, of which one is expunged afterwards.
  // The reset must also cope with a share whose notebook is gone.
  const shareNotebook = (notebookGuid: string | null | undefined) =>
    pretender.note('createOrUpdateNotebookShares', {
      shareTemplate: { notebookGuid, recipientContacts, privilege: 5 },
    });
  const { guid } = await pretender.note('getDefaultNotebook');
  const gone = await pretender.note('createNotebook', { notebook: { name: 'Gone' } });
  for (const notebookGuid of [guid, gone.guid]) await shareNotebook(notebookGuid);
  await pretender.note('expungeNotebook', { guid: gone.guid!, updateCount: 0 });
  const note = await pretender.note('createNote', { note: { title: 'Read me first' } });
  await pretender.note('createOrUpdateSharedNotes', {
    request: { noteGuid: note.guid, recipientContacts, privilege: 2 },
  });
  // Only the path is kept, so that the public page is fetched from the test service whatever host
  // the link names.
  const { pathname } = new URL((await pretender.note('publishNoteLink', { guid: note.guid })) as string);
  connectGoogle(running.service, pretender.id, 'calendar');
  // Each function fulfils while its way in is open and rejects once it is closed.
  const waysIn = [
    async () => {
      const joined = await eve.note('authenticateToSharedNotebook', { shareKeyOrGlobalId: guid! });
      await running.withToken(joined.authenticationToken!).note('getNote', { guid: note.guid! });
    },
    () => eve.note('authenticateToNote', { guid: note.guid! }),
    async () => {
      // fetch doesn't reject on an error status, so a closed page has to be turned into an
      // exception.
      if (!(await fetch(running.url + pathname)).ok) throw new Error('Not public');
    },
    async () => {
      if (!googleCredential(running.service, pretender.id, 'calendar')) throw new Error('Not connected');
    },
  ];
  const open = async () =>
    (await Promise.allSettled(waysIn.map((enter) => enter()))).map(({ status }) => status);
  // Without this check before the reset, ways that had never worked would pass as closed later.
  expect(await open()).toEqual(waysIn.map(() => 'fulfilled'));
  // What others have shared with the address was meant for its owner.
  const ben = await running.signIn('ben@example.com');
  const plan = await ben.note('createNote', { note: { title: 'Plan' } });
  await ben.note('createOrUpdateSharedNotes', {
    request: {
      noteGuid: plan.guid,
      recipientContacts: [{ type: TContactType.EMAIL, id: email }],
      privilege: 0,
    },
  });

  await forget('email', email);
  // The password is the same as before, so what closes the ways in is the reset itself and not a
  // changed password.
  expect((await choose(linkIn(await mail())!, 'secret1')).status).toBe(200);
  expect(await open()).toEqual(waysIn.map(() => 'rejected'));
  const vera = await running.signIn(email);
  // A rejection would fail the test: Ben's share with the address has to survive the reset that
  // ends the pretender's own shares.
  await vera.note('authenticateToNote', { guid: plan.guid! });
});
