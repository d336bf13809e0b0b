import { expect, onTestFinished, test } from 'vitest';
import { Device, openApp } from './app';

const email = 'old@example.com';

test('who comes from an older app is welcomed once, on one of their devices', async () => {
  const { app, device } = await openApp({ testEnvironment: false });
  const { service } = app;
  const user = service.accounts.create({
    email,
    password: 'secret1',
    created: Date.parse('2019-03-04'),
    hasUsedOldApp: true,
  });
  await device.signIn(email, 'secret1');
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
  await expect.poll(() => service.promotion(user.id, 'ObeExistingUsers').shownCount).toBe(1);

  const other = new Device(app.url);
  onTestFinished(() => other.close());
  await other.open();
  await other.signIn(email, 'secret1');
  await other.page.getByRole('button', { name: 'Menu' }).click();
  // It is due only for people who have been welcomed.
  await other.page.getByText('Tap here to switch accounts').click();
  await expect
    .poll(() => service.promotion(user.id, 'MultipleAccountsContextualTooltipShown').shownCount)
    .toBe(1);
  expect(await heading('Welcome!', other).count()).toBe(0);
});
