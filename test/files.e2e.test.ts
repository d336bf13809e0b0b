import { expect, test } from 'vitest';
import type { NoteRecord, ResourceRecord } from '../noteservice/library';
import { signedIn } from './app';

test('a file that is chosen while writing lies in the note, on the service too', async () => {
  const { app, device, userID } = await signedIn();
  const { page } = device;
  await device.newNoteButton.click();
  await expect.poll(() => page.getByRole('button', { name: 'Bold' }).isEnabled()).toBe(true);
  await page.keyboard.type('See here');
  await page
    .getByRole('button', { name: /insert/i })
    .first()
    .click();

  const choice = page.waitForEvent('filechooser');
  await page.getByText('File', { exact: true }).click();
  await (await choice).setFiles({ name: 'plan.txt', mimeType: 'text/plain', buffer: Buffer.from('Walls') });
  await device.note.getByText('plan.txt').waitFor();

  await device.back();
  const library = app.service.library(userID);
  const note = () => [...library.table<NoteRecord>('note').values()][0];
  await expect.poll(() => note()?.content).toMatch(/See here.*<qd-media [^>]*hash="\w{32}"/s);
  const [resource] = [...library.table<ResourceRecord>('resource').values()];
  expect(resource).toMatchObject({ mime: 'text/plain' });
});
