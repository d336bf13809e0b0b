/*
 * Tries the ways into the app: through an organisation, with a new password, with Google or Apple,
 * with an account that has moved, and with an older business account. Accounts are prepared on the
 * service where a test needs them, the sign-in goes through the screens, and `me` then asks the
 * app whose session it has. Two places must be kept apart: `button` looks in the app itself,
 * `shown` in the service's page that lies over it in a frame. After a cancelled attempt the app
 * must be ready for the next one, which several tests rely on.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { joinBusiness } from '../noteservice/accounts/business';
import { TServiceLevel, TZIRMigrationState } from '../protocol/service';
import { type Device, shownPage } from '../tools/device';
import { openApp } from './app';

let app: Awaited<ReturnType<typeof openApp>>['app'];
let device: Device;
// A second try finds nothing of the first.
beforeEach(async () => {
  ({ app, device } = await openApp());
});

const button = (name: string) => device.page.getByRole('button', { name, exact: true });
/** The page that is shown over the app, or in it. */
const shown = () => device.page.frameLocator(shownPage);
async function prove(email: string | null, password: string) {
  // With `null` the page already knows the address and the password alone is filled in.
  if (email) await shown().getByLabel('E-mail address').fill(email);
  await shown().getByLabel('Password').fill(password);
  // While the page slides in, the press could miss the button.
  await device.page.locator(shownPage).hover({ trial: true });
  await shown().getByRole('button', { name: 'Sign in' }).click();
}
async function continueWith(email: string) {
  await device.page.getByPlaceholder('Email').fill(email);
  await button('Continue').click();
}
const me = () => device.ask<string>('{ me { email } }');

test('members of an organisation sign in on its page, and may think better of it', async () => {
  const { accounts } = app.service;
  const { id } = accounts.create({ email: 'sso@example.com', password: 'secret1' });
  // The identity ties the Google account to this one; without it the first way below wouldn't lead
  // to the organisation.
  accounts.update(id, { isSSO: true, identities: ['GOOGLE:sso@example.com'] });
  const ways = [
    async () => {
      await button('Sign in with Google').click();
      await prove('sso@example.com', 'secret1');
    },
    // Their user name will do.
    () => continueWith('sso'),
  ];
  // Both ways must reach the same page, and “Cancel” must lead back to the app each time.
  for (const begin of ways) {
    await begin();
    await shown().getByRole('heading', { name: 'Sign in to your organisation' }).waitFor();
    await button('Cancel').click();
  }
  // The second way left “sso” in the field, so nothing has to be typed again. With the two ways
  // swapped this wouldn't hold.
  await button('Continue').click();
  await prove(null, 'secret1');
  await device.newNoteButton.waitFor();
  expect(await me()).toBe('sso@example.com');
});

test('an organisation’s page that no other may show opens in a window, which leads back', async () => {
  const { accounts } = app.service;
  const { id } = accounts.create({ email: 'far@example.com', password: 'secret1' });
  accounts.update(id, { isSSO: true });
  const start = `${app.url}/service/business/sso?username=far%40example.com`;
  // It cuts every tie between the two windows.
  const headers = { 'cross-origin-opener-policy': 'same-origin', 'content-type': 'text/html' };
  const elsewhere = createServer((_, res) => {
    // The route below answers the bare address only. With `&isProven` added the link gets past it
    // and reaches the service.
    res.writeHead(200, headers).end(`<a href="${start}&isProven">It’s me</a>`);
  });
  // Port 0 lets the system pick a free one, which `address()` can tell only after the server
  // listens.
  await new Promise<void>((done) => elsewhere.listen(0, '127.0.0.1', done));
  // `close` alone would wait for connections that the browser keeps open.
  onTestFinished(() => void elsewhere.close().closeAllConnections());
  const location = `http://127.0.0.1:${(elsewhere.address() as AddressInfo).port}/`;
  // The service's start page is replaced by a redirect to the other server, as if the organisation
  // had a page of its own.
  await device.page.context().route(start, (route) => route.fulfill({ status: 302, headers: { location } }));

  await continueWith('far@example.com');
  await device.page.getByText('opens in a new window').waitFor();
  // Waiting begins before the click; otherwise the window could open unnoticed.
  const opened = device.page.context().waitForEvent('page');
  await button('Continue').last().click();
  const page = await opened;
  await page.getByRole('link').click();
  await page.getByLabel('Password').fill('secret1');
  await page.getByRole('button', { name: 'Sign in' }).click();
  // The password went into the new window, but it is the app's first page that must move on. As
  // the header cuts the window off from its opener, word of the sign-in has to come another way.
  await device.newNoteButton.waitFor();
  expect(await me()).toBe('far@example.com');
});

test('who has no account yet makes one with a password that the rules allow', async () => {
  await continueWith('fresh@example.com');
  // Four letters are refused, and the seven of “secret1” are accepted. The address stays known in
  // between, so just the password is entered again.
  await device.page.getByPlaceholder('Password').fill('tiny');
  await button('Create account').click();
  await device.page.getByText('Password Too Short').waitFor();
  await button('OK').click();
  await device.page.getByPlaceholder('Password').fill('secret1');
  await button('Create account').click();
  await device.newNoteButton.waitFor();
  expect(await me()).toBe('fresh@example.com');
});

test('a Google account that nobody knows yet gets an account; one with a password is asked for it', async () => {
  app.service.accounts.create({ email: 'known@example.com', password: 'secret1' });
  const google = () => button('Sign in with Google').click();
  // The first attempt is given up, to see that a second can still begin.
  await google();
  await button('Cancel').click();
  await google();
  await prove('known@example.com', 'secret1');
  await device.page.getByText('Account not Linked').waitFor();
  await button('OK').click();
  // Google's word isn't enough for an account with a password. The app goes back to its own form,
  // with the address filled in.
  expect(await device.page.getByPlaceholder('Email').inputValue()).toBe('known@example.com');
  await device.page.getByPlaceholder('Email').click();
  await google();
  await prove('new@example.com', 'secret1');
  await device.newNoteButton.waitFor();
  expect(await me()).toBe('new@example.com');
});

test('Apple accounts and those that have moved sign in at the authentication platform', async () => {
  const { accounts } = app.service;
  const { id } = accounts.create({ email: 'moved@example.com', password: 'secret1' });
  // This state alone sends the account to the platform; it was made like the others.
  accounts.update(id, { zirMigrationState: TZIRMigrationState.MIGRATED });
  await button('Use Apple sign in').click();
  await shown().getByText('doesn’t reach Apple').waitFor();
  await button('Cancel').click();
  await continueWith('moved@example.com');
  // The platform knows who it is.
  await prove(null, 'secret1');
  await device.newNoteButton.waitFor();
  expect(await me()).toBe('moved@example.com');

  // The browser itself isn't signed in any more.
  const { guid } = app.service.library(id).createNote({ title: 'Plans' });
  // Run inside the page, `fetch` sends the browser's cookies along. A session left in them would
  // bring the note “Plans” instead of a form that asks for a password.
  const pageOfNote = await device.page.evaluate(
    (path) => fetch(path).then((answer) => answer.text()),
    `/service/nl/${id}/${guid}`,
  );
  expect(pageOfNote).toContain('Password');
});

test('an older business account becomes two, and both are signed in', async () => {
  const { accounts } = app.service;
  const { id } = accounts.create({ email: 'old@example.com', password: 'secret1' });
  joinBusiness(accounts, id, { id: 9, name: 'Harbour Works' });
  // Being in a business while the account's own level is `BASIC` is what brings up the offer to
  // separate the two.
  accounts.update(id, { serviceLevel: TServiceLevel.BASIC });
  await continueWith('old@example.com');
  // Putting it off leads back to the form with the address still in it, so “Continue” starts over,
  // this time to the end.
  await shown().getByRole('link', { name: 'Not now' }).click();
  await button('Continue').click();
  await prove(null, 'secret1');
  await shown().getByLabel('Your personal e-mail address').fill('own@example.com');
  await shown().getByRole('button', { name: 'Separate' }).click();
  await device.page.getByText('Congratulations, you’re done!').waitFor();
  await button('Continue to Quilldex').click();
  await device.newNoteButton.waitFor();
  expect(await me()).toBe('own@example.com');
  // The personal account is the one in use, and the business account must be in the list beside
  // it.
  expect(await device.ask<unknown[]>('{ userInfoList { email } }')).toHaveLength(2);
});
