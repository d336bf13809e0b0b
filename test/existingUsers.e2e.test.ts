/*
 * Follows a person from an older app through the welcome on one device and the hints on a second.
 * What was shown is counted by the service for each user, so the devices agree on it, and the test
 * both reads those counts and sets one to bring a later hint forward. The steps build on one
 * another and can't be reordered.
 */
import { expect, onTestFinished, test } from 'vitest';
import { Device, openApp } from './app';

const email = 'old@example.com';
/** Their create button is another one, so they don't come in as all others do. */
async function enter({ page }: Device) {
  await page.getByPlaceholder('Email').fill(email);
  await page.getByRole('button', { name: 'Continue' }).click();
  await page.getByPlaceholder('Password').fill('secret1');
  await page.getByRole('button', { name: 'Log in' }).click();
}

test('who comes from an older app is welcomed once, and later told about the create button', async () => {
  const { app, device } = await openApp({ testEnvironment: false });
  const { service } = app;
  const user = service.accounts.create({
    email,
    password: 'secret1',
    created: Date.parse('2019-03-04'),
    hasUsedOldApp: true,
  });
  await enter(device);
  // Looks on the first device unless another is passed.
  const heading = (name: string, { page } = device) => page.getByRole('heading', { name });
  await heading('Welcome!').waitFor();
  for (const title of ['Create richer', 'Navigate more', 'Find things']) {
    await device.page.getByRole('button', { name: 'Next' }).click();
    await device.page.getByRole('img', { name: 'Page' }).waitFor();
    await heading(title).waitFor();
  }
  // The step back ends it as the check mark does.
  await device.page.keyboard.press('Escape');
  await heading('Find things').waitFor({ state: 'detached' });
  // The second device may sign in only after this count has arrived, or it would show the welcome
  // too.
  await expect.poll(() => service.promotion(user.id, 'ObeExistingUsers').shownCount).toBe(1);

  const other = new Device(app.url);
  // This device is opened by the test itself, so the test sees to its closing, also when an
  // expectation fails.
  onTestFinished(() => other.close());
  await other.open();
  await enter(other);
  await other.page.getByRole('button', { name: 'Get started' }).click();
  await other.page.getByRole('button', { name: 'Menu' }).click();
  // Hints take turns. The second is due only for people who have been welcomed.
  await other.page.getByRole('button', { name: 'Got it' }).click();
  await other.page.getByText('Tap here to switch accounts').click();
  await expect
    .poll(() => service.promotion(user.id, 'MultipleAccountsContextualTooltipShown').shownCount)
    .toBe(1);
  // Checked this late on purpose: right after the sign-in, a heading that was still to come would
  // be missing as well.
  expect(await heading('Welcome!', other).count()).toBe(0);

  // Some sessions later.
  const sessions = service.promotion(user.id, 'HalcyonSessionCount');
  expect(sessions.shownCount).toBeGreaterThan(0);
  // Spares the test from opening the app that often; the spread keeps the promotion's other
  // fields.
  service.setPromotion(user.id, { ...sessions, shownCount: 9 });
  await other.page.reload();
  await heading('Your new Create Button!', other).waitFor();
  await other.page.getByRole('button', { name: 'Close' }).click();
  await other.page.getByRole('button', { name: 'Got it' }).click();
  await expect.poll(() => service.promotion(user.id, 'CreateButtonOBEShown').shownCount).toBe(1);
  // Playwright clicks only what nothing covers, so this also shows that the hints are gone.
  await other.page.getByRole('button', { name: 'New note options' }).click();
});
