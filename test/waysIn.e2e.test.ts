import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { joinBusiness } from '../noteservice/business';
import { TServiceLevel, TZIRMigrationState } from '../protocol/service';
import { Device, startApp } from './app';

let app: Awaited<ReturnType<typeof startApp>>;
let device: Device;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.close());
beforeEach(async () => {
  device = new Device(app.url);
  await device.open();
});
afterEach(() => device.close());

const button = (name: string) => device.page.getByRole('button', { name, exact: true });
/** The page that is shown over the app, or in it. */
const shown = () => device.page.frameLocator('iframe:not([aria-hidden])');
async function prove(email: string | null, password: string) {
  if (email) await shown().getByLabel('E-mail address').fill(email);
  await shown().getByLabel('Password').fill(password);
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
  accounts.update(id, { isSSO: true });
  await continueWith('sso@example.com');
  await shown().getByRole('heading', { name: 'Sign in to your organisation' }).waitFor();
  await button('Cancel').click();
  await button('Continue').click();
  await prove(null, 'secret1');
  await device.newNoteButton.waitFor();
  expect(await me()).toBe('sso@example.com');
});

test('a Google account that nobody knows yet gets an account; one with a password is asked for it', async () => {
  app.service.accounts.create({ email: 'known@example.com', password: 'secret1' });
  const google = () => button('Sign in with Google').click();
  await google();
  await button('Cancel').click();
  await google();
  await prove('known@example.com', 'secret1');
  await device.page.getByText('Account not Linked').waitFor();
  await button('OK').click();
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
  accounts.update(id, { zirMigrationState: TZIRMigrationState.MIGRATED });
  await button('Use Apple sign in').click();
  await shown().getByText('doesn’t reach Apple').waitFor();
  await button('Cancel').click();
  await continueWith('moved@example.com');
  // The platform knows who it is.
  await prove(null, 'secret1');
  await device.newNoteButton.waitFor();
  expect(await me()).toBe('moved@example.com');
});

test('an older business account becomes two, and both are signed in', async () => {
  const { accounts } = app.service;
  const { id } = accounts.create({ email: 'old@example.com', password: 'secret1' });
  joinBusiness(accounts, id, { id: 9, name: 'Harbour Works' });
  accounts.update(id, { serviceLevel: TServiceLevel.BASIC });
  await continueWith('old@example.com');
  await prove(null, 'secret1');
  await shown().getByLabel('Your personal e-mail address').fill('own@example.com');
  await shown().getByRole('button', { name: 'Separate' }).click();
  await device.page.getByText('Congratulations, you’re done!').waitFor();
  await button('Continue').click();
  await device.newNoteButton.waitFor();
  expect(await me()).toBe('own@example.com');
  expect(await device.ask<unknown[]>('{ userInfoList { email } }')).toHaveLength(2);
});
