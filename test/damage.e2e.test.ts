/*
 * Breaks what lies beneath the app and expects it to carry on. One test overwrites the database
 * files in the browser's profile while the browser is dead, and the notes have to come back from
 * the service. The other crashes the process of the note's frame in the middle of writing, and the
 * next words have to land in the same note.
 */
import { closeSync, openSync, readdirSync, readSync, statSync, writeSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { NoteRecord } from '../noteservice/library';
import { shownPage } from '../tools/device';
import { beginNote, signedIn } from './app';

/** In the browser's files each begins with the name that it has in the app; what is in it follows behind that. */
const NAME = 512;
const CONTENT = 4096;

/** Overwrites the content of the database files whose name begins like that. */
function damage(profile: string, start: string): string[] {
  const damaged: string[] = [];
  for (const entry of readdirSync(profile, { recursive: true }) as string[]) {
    const path = join(profile, entry);
    // Chromium keeps the files that pages store privately under a directory with this name; the
    // rest of the profile stays as it is.
    if (!entry.includes('File System') || !statSync(path).isFile()) continue;
    const file = openSync(path, 'r+');
    const head = Buffer.alloc(NAME);
    readSync(file, head, 0, NAME, 0);
    // With latin1 each byte is one character, so cutting at the first zero byte works whatever
    // follows the name.
    const name = head.toString('latin1').split('\0')[0]!;
    if (name.startsWith(start)) {
      const size = statSync(path).size - CONTENT;
      // The head stays, so the file is still found by its name. Of 12288 bytes the last 8192
      // become sevens; a file of 4096 or less is left alone, yet still reported.
      if (size > 0) writeSync(file, Buffer.alloc(size, 7), 0, size, CONTENT);
      damaged.push(name);
    }
    closeSync(file);
  }
  return damaged;
}

test('the app opens though the files of the account are damaged, says so, and has the notes again', async () => {
  const { device, app, userID } = await signedIn();
  const content = '<qd-note><div>kept</div></qd-note>';
  app.service.library(userID).createNote({ seed: 'n', title: 'On the service', content });
  await device.ask('mutation { ForceDownsync(wait: true) { success } }');
  await device.kill();
  expect(damage(device.profile, '/user-')).toContain(`/user-${userID}.db`);
  await device.open();
  await device.page.getByText('Data on this device was damaged').waitFor();
  await device.page.getByRole('button', { name: 'OK' }).click();
  await device.row('On the service').waitFor();
});

test('the writing goes on in another page when the browser has ended the process of the note’s', async () => {
  const { device, app, userID } = await signedIn();
  const { page } = device;
  await beginNote(device);
  await page.keyboard.type('Harbour');
  const frame = await page.locator(shownPage).elementHandle();
  // Marks the frame that is about to die, so that the expression below matches only another one.
  await frame!.evaluate(({ dataset }) => {
    dataset.ended = '';
  });
  const editor = await page.context().newCDPSession((await frame!.contentFrame())!);
  // Playwright takes the whole tab for lost, so from here on the browser itself is asked.
  const tab = await page.context().newCDPSession(page);
  // Not awaited, as the crash can take the answer with it; the catch keeps that from surfacing as
  // an unhandled rejection.
  editor.send('Page.crash').catch(() => {});
  const expression = 'document.activeElement.matches("iframe:not([data-ended])")';
  await expect.poll(async () => (await tab.send('Runtime.evaluate', { expression })).result.value).toBe(true);
  await tab.send('Input.insertText', { text: ', at noon' });
  const library = app.service.library(userID);
  const texts = () => [...library.table<NoteRecord>('note').values()].map(({ content }) => content);
  await expect.poll(texts).toEqual([expect.stringMatching(/(?=.*Harbour).*, at noon/)]);
});
