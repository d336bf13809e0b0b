import { expect, test } from 'vitest';
import { signedIn, titles, written } from './app';

test('what another app shares becomes one note with its files, without a network and whenever the app ends', async () => {
  const { app, device } = await signedIn();
  const { page } = device;
  await page.evaluate(async () => void (await navigator.serviceWorker.ready));
  await expect.poll(() => page.evaluate(() => navigator.serviceWorker.controller !== null)).toBe(true);
  // The app's own page may send no forms.
  await page.goto(`${app.url}/legal.html`);
  await app.stop();
  // An installed app gets the same form from the system.
  await page.evaluate(() => {
    const form = Object.assign(document.createElement('form'), {
      action: '/share',
      method: 'post',
      enctype: 'multipart/form-data',
    });
    const text = Object.assign(document.createElement('input'), { name: 'text', value: 'Look at this' });
    const file = Object.assign(document.createElement('input'), { name: 'files', type: 'file' });
    const chosen = new DataTransfer();
    chosen.items.add(new File(['low tide'], 'tide.txt', { type: 'text/plain' }));
    file.files = chosen.files;
    form.append(text, file);
    document.body.append(form);
    form.submit();
  });
  await device.newNoteButton.waitFor();
  await expect.poll(() => page.url()).toBe(`${app.url}/`);
  const [shared, content] = (await written(device, 'shared-in')).split('\n').sort().reverse();
  expect(JSON.parse(shared!)).toMatchObject({
    text: 'Look at this',
    title: '',
    files: [{ name: 'tide.txt', mime: 'text/plain', size: 8 }],
  });
  expect(content).toBe('low tide');

  const save = () => device.page.getByRole('button', { name: 'Tap Save' });
  await save().waitFor();
  await device.kill();
  await device.open();
  await save().click();
  await device.page.getByText('Clip Saved!').waitFor();
  await device.kill();
  await device.open();
  await device.newNoteButton.waitFor();
  await expect.poll(() => titles(device)).toEqual(['tide.txt']);
  const [note] = await device.ask<{ attachments: { label: string }[] }[]>(
    '{ NoteList { list { attachments { label } } } }',
  );
  expect(note!.attachments).toHaveLength(1);
  expect(await save().count()).toBe(0);
});
