/*
 * Puts a file on a user's drive in the service's journal and links it from a note through the
 * sign-in and the picker. The sign-in is cancelled once first, to see that writing goes on where
 * it stopped.
 */
import { expect, test } from 'vitest';
import type { NoteRecord } from '../noteservice/library';
import { beginNote, signedIn } from './app';

test('a file chosen on a drive that was just connected is in the note by its name, and whoever gives up the sign-in writes on', async () => {
  const { app, device, userID } = await signedIn();
  const { page } = device;
  const { journal } = app.service;
  const file = { id: 'plan', name: 'Floor plan', webViewLink: 'https://drive.google.com/file/d/plan/view' };
  journal.commit(() => journal.set(`drive:${userID}`, file.id, file));
  await beginNote(device);
  await page.keyboard.type('See');
  const openDrive = async () => {
    await page.getByRole('button', { name: 'Insert', exact: true }).click();
    await page.getByText('Google Drive', { exact: true }).click();
  };
  await openDrive();
  await page.getByRole('button', { name: 'Cancel' }).click();
  // Waits until the editor's bar is usable again, as the next words are typed without a click into
  // the note.
  await expect.poll(() => page.getByRole('button', { name: 'Bold' }).isEnabled()).toBe(true);
  await page.keyboard.type(' here');
  await openDrive();
  const google = page.frameLocator('dialog iframe');
  await google.getByLabel('E-mail address').fill('ann@example.com');
  await google.getByLabel('Password').fill('secret1');
  await google.getByRole('button', { name: 'Sign in' }).click();
  await page.frameLocator('iframe[src*=Picker]').getByText('Floor plan').click();
  const notes = () => [...app.service.library(userID).table<NoteRecord>('note').values()];
  // "See here" in one piece shows that the cursor kept its place through the cancelled sign-in.
  await expect.poll(() => notes()[0]?.content).toMatch(/See here.*<a [^>]*>Floor plan<\/a>/s);
  // Signing in to the drive has left no cookie behind.
  await expect.poll(() => page.context().cookies()).toEqual([]);
});
