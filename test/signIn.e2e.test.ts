/*
 * Takes people through the sign-in where it goes wrong: wrong codes, a forgotten password, and a
 * sign-out while the service can't be reached. Before each test a new app and device replace the
 * shared variables, and the helpers read these when called. Accounts are made directly in the
 * service, whose own data also shows in the end whether words typed on the device have arrived.
 */
import { beforeEach, expect, test } from 'vitest';
import type { NoteRecord } from '../noteservice/library';
import { type Device, openApp } from './app';

let app: Awaited<ReturnType<typeof openApp>>['app'];
let device: Device;
// A second try finds nothing of the first.
beforeEach(async () => {
  ({ app, device } = await openApp({ isKept: true }));
});

/**
 * Exact names keep a button apart from others whose names contain the same words.
 */
const button = (name: string) => device.page.getByRole('button', { name, exact: true });
const alert = () => device.page.getByRole('alertdialog');
/**
 * Types the password without choosing a field, so the characters have to end up in the right place
 * even if the field appears while they come.
 */
async function begin(email: string, password: string) {
  await device.page.getByPlaceholder('Email').fill(email);
  await button('Continue').click();
  // People don't wait until its field is there.
  await device.page.keyboard.type(password);
  await button('Log in').click();
}

test('who signs in with a code gets help, may mistake, and begins anew after too many mistakes', async () => {
  const { page } = device;
  const { accounts } = app.service;
  const { id } = accounts.create({ email: 'two@example.com', password: 'secret1' });
  accounts.update(id, { secondFactor: { phone: '+49 123', code: '471147' } });
  await begin('two@example.com', 'secret1');

  await page.getByRole('link', { name: 'I need help' }).click();
  await page
    .frameLocator('iframe[title="Help"]')
    .getByRole('heading', { name: 'Getting your code' })
    .waitFor();
  await button('Done').click();
  const code = page.getByPlaceholder('Verification code');
  // Five wrong codes are each answered as incorrect. After them even the right one is refused,
  // because the attempt to sign in has expired.
  for (let i = 0; i < 5; i++) {
    await code.fill('000000');
    await button('Continue').click();
    await expect.poll(() => alert().innerText()).toContain('The code you entered is incorrect.');
    await button('OK').click();
  }
  await code.fill('471147');
  await button('Continue').click();
  await expect.poll(() => alert().innerText()).toContain('Login session expired.');
  await button('OK').click();

  // The password isn't typed again: it has to be still in its field.
  await button('Log in').click();
  await page.getByPlaceholder('Six-digit code').click();
  // As authenticator apps show and copy it.
  await page.keyboard.insertText('471 147');
  await button('Continue').click();
  await device.newNoteButton.waitFor();
});

test('a forgotten password is chosen anew by the link that was mailed', async () => {
  const { page } = device;
  app.service.accounts.create({ email: 'ann@example.com', password: 'secret1' });
  // Signs in with a wrong password first, which stays in the field until the new one is typed at
  // the end.
  await begin('ann@example.com', 'forgotten');
  await button('Forgot password').click();
  await expect.poll(() => alert().innerText()).toContain('Reset Password Email Sent');
  await button('OK').click();

  const mail = await page.context().newPage();
  await mail.goto(`${app.url}/service/mail`);
  await mail.getByRole('link').click();
  // Without exact, this label would also match 'New password again', and two fields for one label
  // are an error.
  await mail.getByLabel('New password', { exact: true }).fill('remembered');
  await mail.getByLabel('New password again').fill('remembered');
  await mail.getByRole('button').click();
  await mail.getByText('Your new password is set').waitFor();
  await mail.close();

  // It takes the place of the wrong one.
  await page.keyboard.type('remembered');
  await button('Log in').click();
  await device.newNoteButton.waitFor();
});

test('what can’t be sent before a sign-out is told, hidden from the next person, and sent in the end', async () => {
  const { page } = device;
  const { accounts } = app.service;
  const email = 'ann@example.com';
  const next = 'bob@example.com';
  const ann = accounts.create({ email, password: 'secret1' });
  accounts.create({ email: next, password: 'secret1' });
  app.service.library(ann.id).createNote({ title: 'Plans' });
  // Uses plans, which is declared on the next line. That works because the function isn't called
  // until later.
  const texts = () => app.service.library(ann.id).table<NoteRecord>('note').get(plans)!.content;
  const [plans] = [...app.service.library(ann.id).table<NoteRecord>('note').keys()] as [string];
  const signOut = async () => {
    await button('Menu').click();
    await page.getByRole('link', { name: 'Settings' }).click();
    await button('Sign out').click();
    // Looks inside the dialog, since the button that opened it has the same name.
    await alert().getByRole('button', { name: 'Sign out' }).click();
  };

  await device.signIn(email, 'secret1');
  await device.openNote('Plans');
  await device.note.click();
  await button('Bold').waitFor();
  // The editor is ready before the service stops, and the typing starts after it, so these words
  // can't have been sent.
  await app.stop();
  await page.keyboard.type('only here');
  await device.back();
  await signOut();
  await expect.poll(() => alert().innerText(), { timeout: 30_000 }).toContain('only on this device');
  await button('OK').click();
  await expect.poll(() => alert().innerText()).toContain('need an internet connection to log in');
  await app.resume();
  // Nobody presses OK: the message has to go by itself when the service is back.
  await alert().waitFor({ state: 'detached' });

  await device.signIn(next, 'secret1');
  // The words of an empty list show that the next person gets none of the notes left on the
  // device.
  await page.getByText('It all begins with notes').waitFor();
  await signOut();
  await device.signIn(email, 'secret1');
  await expect.poll(texts, { timeout: 20_000 }).toContain('only here');

  accounts.endSessions(ann.id, 'revoked');
  // Gives the device a reason to call the service and so learn that its session has ended. That
  // the call itself may fail doesn't matter.
  await device.ask('mutation { ForceDownsync(wait: false) { success } }').catch(() => {});
  await expect.poll(() => alert().innerText(), { timeout: 20_000 }).toContain('You have been signed out');
});
