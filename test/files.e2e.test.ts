import { expect, test } from 'vitest';
import type { NoteRecord, ResourceRecord } from '../noteservice/library';
import { signedIn } from './app';

test('a file that is chosen while writing lies in the note once there is room for it, and goes along into another one, on the service too', async () => {
  const { app, device, userID } = await signedIn();
  const { page } = device;
  const { accounts } = app.service;
  const { limits } = accounts.byID(userID)!;
  const allow = async (resourceSizeMax: number) => {
    accounts.update(userID, { limits: { ...limits, resourceSizeMax } });
    await device.ask('mutation { ForceDownsync(wait: true, flushMutations: true) { success } }');
  };
  await allow(4);
  const begin = async () => {
    await device.newNoteButton.click();
    await expect.poll(() => page.getByRole('button', { name: 'Bold' }).isEnabled()).toBe(true);
  };
  await begin();
  await page.keyboard.type('See here');
  await page
    .getByRole('button', { name: /insert/i })
    .first()
    .click();

  const choice = page.waitForEvent('filechooser');
  await page.getByText('File', { exact: true }).click();
  await (await choice).setFiles({
    name: '100% plan.txt',
    mimeType: 'text/plain',
    buffer: Buffer.from('Walls'),
  });
  await page.getByText('the file is too large').waitFor();
  await page.getByRole('button', { name: 'OK' }).click();
  await allow(5);
  await device.note.getByRole('button', { name: 'Try again' }).click();
  const file = device.note.getByText('100% plan.txt');
  await file.waitFor();
  const library = app.service.library(userID);
  const notes = () => [...library.table<NoteRecord>('note').values()].map(({ content }) => content);
  const shown = /See here.*<qd-media [^>]*hash="\w{32}"/s;
  await expect.poll(() => notes()[0]).toMatch(shown);

  await device.note.getByText('See here').click();
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Control+x');
  await file.waitFor({ state: 'detached' });
  await device.back();
  await begin();
  await page.keyboard.press('Control+v');
  await file.waitFor();
  await device.back();
  await expect.poll(() => notes()[1]).toMatch(shown);
  expect(notes()[0]).not.toMatch(shown);
  const resources = [...library.table<ResourceRecord>('resource').values()];
  expect(resources.map(({ mime, active }) => [mime, active])).toEqual([
    ['text/plain', false],
    ['text/plain', true],
  ]);
});
