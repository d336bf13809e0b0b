/*
 * Runs the service in-process on a clock the tests control and goes through the password reset
 * over HTTP, as a browser would. A request for a forgotten password leaves a link on the `/mail`
 * page, from which the tests take it and post new passwords to it. Sign-ins are then checked
 * directly against the accounts. The last test covers a half-finished sign-in instead.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type TestService, testService } from './testClient';

const START = Date.UTC(2026, 5, 1);
const MINUTE = 60_000;
let now: number;
let running: TestService;
beforeEach(async () => {
  now = START;
  // The closure reads `now` at each call, so a test moves the service's time by assigning to it.
  running = await testService({ now: () => now });
});
afterEach(() => running.end());

async function forget(name: string, value: string) {
  const body = new FormData();
  body.set(name, value);
  const answer = await fetch(`${running.url}/ForgotPasswordJSON.action?sendEmail`, { method: 'POST', body });
  return answer.json();
}
const mail = async () => (await fetch(`${running.url}/mail`)).text();
/**
 * The dot stays outside the group, so the result starts with a slash and can follow `running.url`.
 * Undefined if the page lists no link.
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
  // Five characters are below the minimum of six, and the second pair differs. Neither may use up
  // the link, which has to work below.
  for (const [password, repeated] of [
    ['short', 'short'],
    ['longer1', 'longer2'],
  ] as const)
    expect(await (await choose(link, password, repeated)).text()).toContain('role="alert"');
  expect(canSignIn(ann.email, 'secret1')).toBe(true);

  expect((await choose(link, 'longer1')).status).toBe(200);
  expect([canSignIn(ann.email, 'secret1'), canSignIn(ann.email, 'longer1')]).toEqual([false, true]);
  // Setting the password ended the user's tickets and removed the entry from which `/mail` makes
  // its letter.
  expect((await choose(link, 'another1')).status).toBe(403);
  expect(linkIn(await mail())).toBeUndefined();
});

test('a link ends after half an hour', async () => {
  await running.signIn();
  await forget('username', 'ann');
  const link = linkIn(await mail())!;
  // One minute past the 30 that a link lasts.
  now += 31 * MINUTE;
  expect((await choose(link, 'longer1')).status).toBe(403);
  expect(canSignIn('ann@example.com', 'secret1')).toBe(true);
});

test('nobody learns whether there is an account, and only this machine reads its mail', async () => {
  await running.signIn();
  expect(await forget('email', 'nobody@example.com')).toEqual(await forget('email', 'ann@example.com'));
  // The connection still comes from this machine; the header alone makes it count as forwarded.
  const answer = await fetch(`${running.url}/mail`, { headers: { 'x-forwarded-for': '192.0.2.1' } });
  expect(answer.status).toBe(403);
  expect(linkIn(await answer.text())).toBeUndefined();
});

test('the half of a sign-in opens the help for the other half and nothing else', async () => {
  const { accounts } = running.service;
  const { id } = accounts.create({ email: 'two@example.com', password: 'secret1' });
  accounts.update(id, { secondFactor: { phone: '+49 123', code: '4711' } });
  const half = accounts.newToken(id, 'd', MINUTE, { isHalf: true });
  const open = (targetUrl: string) =>
    fetch(`${running.url}/setAuthToken?${new URLSearchParams({ auth: half, targetUrl })}`);
  const help = await open('/TwoStepHelp.action?utm_medium=login');
  // `fetch` follows redirects, so `url` is where the visit ended.
  expect([help.status, help.url]).toEqual([200, expect.stringContaining('/TwoStepHelp.action')]);
  expect((await open('/Devices.action')).status).toBe(403);
});
