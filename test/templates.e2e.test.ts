/*
 * Drives the app in a browser and reads the service's own tables to see what a template leaves
 * behind. In the first test a phone saves a note as a template and a tablet, signed in to the same
 * account, begins two notes from it; in the second a template is applied and undone. The screens
 * do the work, and the `note` table is polled, since changes reach the service some time after the
 * click.
 */
import { expect, onTestFinished, test } from 'vitest';
import { md5 } from '../core/md5';
import type { NoteRecord, ResourceRecord } from '../noteservice/library';
import { Device, openApp, signedIn } from './app';

test('a note that was saved as a template begins one on another device, file and all, though it is gone itself and the app ends at once', async () => {
  const { app, device: phone } = await openApp();
  const { id } = app.service.accounts.create({ email: 'ann@example.com', password: 'secret1' });
  const library = app.service.library(id);
  const data = new TextEncoder().encode('Socks');
  // The element names its file by the MD5 of the bytes, so content, stored file and resource must
  // all come from the same `data`.
  const content = `<qd-note><div>Take along</div><qd-media hash="${md5(data)}" type="text/plain"/></qd-note>`;
  const { guid } = library.createNote({ seed: 'n', title: 'Packing', content });
  app.service.files.write(data);
  library.addResource({ noteGuid: guid, data, mime: 'text/plain', attributes: { fileName: 'list.txt' } });
  const tablet = new Device(app.url);
  onTestFinished(() => tablet.close());
  await tablet.open();
  await Promise.all([phone, tablet].map((device) => device.signIn('ann@example.com', 'secret1')));

  await phone.openNote('Packing');
  await phone.note.getByText('Take along').waitFor();
  await phone.page.getByRole('button', { name: 'Note menu options' }).click();
  await phone.page.getByText('Save as template').click();
  await phone.page.getByText('Saved template').waitFor();
  const templates = () => tablet.ask<unknown[]>('{ Templates { list { id } } }');
  await expect.poll(async () => (await templates()).length).toBe(1);
  // Gone only once the tablet lists the template, so nothing below can be copied from the note
  // itself.
  library.expungeNotes([guid]);

  const begin = async () => {
    await tablet.newNoteButton.click();
    await tablet.page.getByRole('button', { name: 'More', exact: true }).click();
    await tablet.page.getByRole('button', { name: 'More Templates' }).click();
    await tablet.page
      .getByRole('button', { name: /^Packing/ })
      .last()
      .click();
  };
  await begin();
  await tablet.note.getByText('list.txt').waitFor();
  await tablet.back();
  const notes = () => [...library.table<NoteRecord>('note').values()];
  // `toMatchObject` compares array lengths too: a leftover original or a second copy would fail
  // here.
  await expect.poll(notes).toMatchObject([{ title: 'Packing', content: expect.stringContaining(md5(data)) }]);
  const files = [...library.table<ResourceRecord>('resource').values()];
  expect(files).toMatchObject([{ active: true, attributes: { fileName: 'list.txt' } }]);

  await begin();
  await tablet.note.getByText('Take along').waitFor();
  // Whatever hasn't been sent within these 100 ms must follow after the restart, hence the longer
  // limit below.
  await tablet.page.waitForTimeout(100);
  await tablet.kill();
  await tablet.open();
  const withFile = { content: expect.stringMatching(`Take along.*${md5(data)}`) };
  await expect.poll(notes, { timeout: 20_000 }).toMatchObject([withFile, withFile]);
});

test('a new note whose template was taken back isn’t there any more', async () => {
  const { app, device, userID } = await signedIn();
  await device.newNoteButton.click();
  await device.page.getByRole('button', { name: 'To-do list', exact: true }).click();
  await device.page.getByRole('button', { name: 'Use template' }).click();
  const notes = () => [...app.service.library(userID).table<NoteRecord>('note').values()];
  await expect.poll(() => notes().length).toBe(1);
  await device.page.getByRole('button', { name: 'Undo' }).click();
  await device.back();
  // The row stays in the table; a number in `deleted` marks it.
  await expect.poll(notes).toMatchObject([{ deleted: expect.any(Number) }]);
  await device.row('Untitled').waitFor({ state: 'detached' });
});
