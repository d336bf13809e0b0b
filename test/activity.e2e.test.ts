/*
 * Leads a new account through a tour and then its statistics, in a browser. Ann's note, and the
 * notebook that Ben shares with her, are made directly in the service before she signs in. The app
 * is stopped halfway, so the later pages have to work with what the device holds by then.
 */
import { expect, onTestFinished, test } from 'vitest';
import { linkNotebook } from '../noteservice/sharing/shares';
import { Device, keepsApp, startApp } from './app';

test('new people try one thing after the other, and see what their account holds, also offline', async () => {
  const app = await startApp({ testEnvironment: false, isKept: true });
  onTestFinished(app.close);
  const device = new Device(app.url);
  // Vitest runs these in reverse order, so the browser closes before the app does.
  onTestFinished(() => device.close());
  await device.open();
  const { service } = app;
  const { id } = service.accounts.create({ email: 'ann@example.com', password: 'secret1', firstRun: 3 });
  const firstRun = service.promotion(id, 'OnboardingExperienceForNewUsers');
  service.setPromotion(id, { ...firstRun, shownCount: 1 });
  const deskOf = (user: number) => service.desk(service.accounts.newToken(user, 'd'));
  const ann = deskOf(id);
  ann.own.createNote({ title: 'Garden' });
  const ben = deskOf(service.accounts.create({ email: 'ben@example.com', password: 'secret1' }).id);
  const notebookGuid = ben.own.createNotebook({ name: 'Trips' }).guid!;
  ben.own.createNote({ title: 'Rome', notebookGuid });
  const { globalId } = ben.share(notebookGuid, service.people.ofUser(ann.actor).id, 0);
  linkNotebook(service, ann, { sharedNotebookGlobalId: globalId });
  await device.signIn('ann@example.com', 'secret1');
  const { page } = device;
  const button = (name: string) => page.getByRole('button', { name, exact: true });

  // A tour that is left by the step back counts as seen, and leaves nothing over the note.
  await button('Explore the note editor').last().click();
  await page.getByText('This is your note').waitFor();
  await page.goBack();
  await device.back();
  await button('Explore the note editor, done').last().waitFor();

  // Ben's note has to arrive before the app stops. It needn't be visible, only in the page.
  await page.getByText('Rome').first().waitFor({ state: 'attached' });
  await keepsApp(device);
  await app.stop();
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('link', { name: 'My Activity' }).click();
  await page.getByRole('tab', { name: 'Stats' }).click();
  // Only Garden counts: Rome is Ben's, though Ann sees it. Without the exact match, “1 notebook”
  // would pass as well.
  await page.getByText('You’ve created 1 note', { exact: true }).first().waitFor();
  await button('See notebooks').click();
  await page.getByRole('heading', { name: /^Notebooks/ }).waitFor();
  expect(await button('New note').isEnabled()).toBe(true);
});
