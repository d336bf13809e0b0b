/*
 * Ends sessions on the service in several ways, and checks that changes made meanwhile are kept on
 * the device and arrive later. A plain session that has expired or was revoked needs a new
 * sign-in, whereas one that came from the platform is renewed with its refresh token until that is
 * revoked, too. The tests share one service, so each has a person of its own, and the switches
 * that cause trouble are cleared after each test.
 */
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { encodeBase64Url } from '../../core/base64';
import { sha256Bytes } from '../../core/sha256';
import { type TestService, testService } from '../../noteservice/testClient';
import { deployment } from '../../protocol/deployment';
import { extractMonolithToken } from '../../protocol/zir';
import { person, testClient, until } from './testClient';

vi.setConfig({ testTimeout: 30_000, hookTimeout: 30_000 });
let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());
afterEach(() => running.service.switches.clear());

/**
 * Signs in a new person and adds helpers that look at both sides: `labels` reads what the device
 * lists, and `arrived` reads the titles from the service's own table. The difference between them
 * is what waits on the device.
 */
async function signedIn(email: string) {
  const { id, library, device } = person(running, { email, name: email });
  const client = await device();
  const write = (label: string) =>
    client.run(`noteCreate(label: "${label}", noteContent: "<qd-note></qd-note>")`);
  const arrived = () => [...library.table<{ title: string }>('note').values()].map(({ title }) => title);
  const labels = async () =>
    (
      await client.read<{ list: { label: string }[] }>('NotesNotInTrash(orderBy: label) { list { label } }')
    ).list.map(({ label }) => label);
  const state = async () =>
    (await client.read<{ authState: string }>('clientAuthState { authState }')).authState;
  return { ...client, id, write, arrived, labels, state };
}

test.each(['expired', 'revoked'] as const)(
  'a session that is %s ends, and its changes wait for the next one',
  async (how) => {
    const email = `${how}@example.com`;
    const { id, write, arrived, labels, state, signIn } = await signedIn(email);
    running.service.accounts.endSessions(id, how);
    await write('Written too late');
    await until(
      'the end is known',
      async () => (await state()) === (how === 'expired' ? 'Expired' : 'BadAuthToken'),
    );
    await write('Written while nobody is signed in');
    // Both notes are listed though neither is on the service. The list is sorted by label, and
    // 'too' comes before 'while'.
    expect(await labels()).toEqual(['Written too late', 'Written while nobody is signed in']);
    expect(arrived()).toEqual([]);
    await signIn(email, 'secret1');
    await until('both have arrived', () => arrived().length === 2);
    expect(await state()).toBe('Authorized');
  },
  20_000,
);

test('a session of the platform is renewed, and nobody notices', async () => {
  const email = 'ivy@example.com';
  const { id } = running.service.accounts.create({ email, password: 'secret1', name: 'Ivy' });
  const { platform, accounts } = running.service;
  const client = await testClient(running.url);
  onTestFinished(() => client.assembled.close());
  const { authUrl, clientID, redirectUri } = deployment.zir;
  // The challenge is the hash of the verifier, which is handed over in the grant below. Both have
  // to belong together, or the code can't be exchanged for tokens.
  const challenge = encodeBase64Url(sha256Bytes('verifier'));
  const code = platform.authorize(new URLSearchParams({ code_challenge: challenge }), accounts.byID(id)!);
  const grant = new URLSearchParams({
    grant_type: 'authorization_code',
    client_id: clientID,
    redirect_uri: redirectUri,
    code,
    code_verifier: 'verifier',
  });
  const tokens = platform.token(grant).body as { access_token: string; refresh_token: string };
  const args = {
    serviceHost: `https://${deployment.serviceHost}`,
    serviceToken: extractMonolithToken(tokens.access_token),
    accessToken: tokens.access_token,
    refreshToken: tokens.refresh_token,
    zirAuthUrl: authUrl,
    zirClientId: clientID,
    zirRedirectUri: redirectUri,
  };
  const given = Object.entries(args).map(([name, value]) => `${name}: ${JSON.stringify(value)}`);
  await client.ask(`mutation { saveZIRAuthInfo(${given.join(', ')}) { state } }`);
  await until('the first download is done', () => client.events.includes('BOOTSTRAP_SYNC_FINISHED'));
  const write = (label: string) =>
    client.run(`noteCreate(label: "${label}", noteContent: "<qd-note></qd-note>")`);
  const titles = () =>
    [...running.service.library(id).table<{ title: string }>('note').values()].map(({ title }) => title);
  const state = () => client.ask('{ clientAuthState { authState } }');

  // Each round ends the session before it writes, so the note can arrive only with renewed tokens.
  // The second round also shows that a renewal whose answer was lost can be repeated.
  for (const [label, misfortune] of [
    ['One', undefined],
    // The answer with the new tokens gets lost: the old refresh token must still be valid.
    ['Two', { drop: 'after' }],
  ] as const) {
    if (misfortune) running.service.switches.next('token', misfortune);
    accounts.endSessions(id, 'expired');
    await write(label);
    await until('it has arrived', () => {
      // Don't wait for the next try.
      client.host.setOnline(false);
      client.host.setOnline(true);
      return titles().includes(label);
    });
    await expect(state()).resolves.toEqual({ clientAuthState: { authState: 'Authorized' } });
  }

  // This time somebody waits for the answer of the call itself, so the renewal has to happen on
  // its way and not just in the background.
  accounts.endSessions(id, 'expired');
  // This changes nothing on the device, so the call waits for the service's own answer.
  await client.run('userSetReminderSetting(setting: DO_NOT_SEND)');

  // Now there is nothing left to renew the session with. The state becomes BadAuthToken, and
  // 'Three' stays on the device until the password is given again.
  platform.revokeAll(id);
  await write('Three');
  await until('the end is known', async () => JSON.stringify(await state()).includes('BadAuthToken'));
  expect(titles()).not.toContain('Three');
  await client.signIn(email, 'secret1');
  await until('it has arrived', () => titles().includes('Three'));
});
