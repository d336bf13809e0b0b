/*
 * Leads one Firefox through logging in, writing, recording sound and sharing the app between two
 * tabs. What was written is looked for in the service's own note table, through `texts`, as well
 * as on the page. `enterNote` and `leaveNote` switch the frame in which later calls search, so the
 * note has to be left before a button of the app can be pressed.
 */
import { expect, onTestFinished, test } from 'vitest';
import type { NoteRecord } from '../noteservice/library';
import { firefox } from '../tools/chromium';
import { startApp } from './app';
import { openFirefox } from './firefox';

test.skipIf(!firefox)('Firefox keeps what is written and recorded, and its windows take turns', async () => {
  const app = await startApp();
  onTestFinished(app.close);
  const { id } = app.service.accounts.create({ email: 'ann@example.com', password: 'secret1' });
  const browser = await openFirefox();
  await browser.open(app.url);
  await browser.type('Email', 'ann@example.com');
  await browser.press('Continue');
  await browser.type('Password', 'secret1');
  await browser.press('Log in');

  await browser.press('New note');
  await browser.enterNote();
  await browser.type('Note', 'Roo');
  await browser.leaveNote();
  await browser.press('Add tag');
  await browser.sees('Find tags');
  const escapeKey = '\uE00C';
  // Escape closes the tag search, and the f goes to whatever has the focus then. "Roo" becomes
  // "Roof" only if that is the note again, at the end of its text.
  await browser.keys(`${escapeKey}f`);
  const texts = () =>
    [...app.service.library(id).table<NoteRecord>('note').values()].map(({ content }) => content);
  await expect.poll(texts).toEqual([expect.stringContaining('Roof')]);
  await browser.reload();
  await browser.enterNote();
  await browser.reads('Roof');
  await browser.leaveNote();

  await browser.press('Edit');
  await browser.press('Insert');
  await browser.press('Audio');
  // On a busy machine a second may pass unseen.
  await browser.reads('00:(?!00)');
  await browser.press('Stop recording');
  await browser.press('Done');
  await browser.press('Return to previous screen');
  await browser.sees('New note');
  await expect.poll(texts).toEqual([expect.stringMatching(/Roof.*<qd-media [^>]*type="audio/s)]);

  const windows = [await browser.newWindow(), await browser.window()];
  await browser.showWindow(windows[0]!);
  await browser.open(app.url);
  for (let turn = 0; turn < 3; turn++) {
    // Turns 0, 1 and 2 show the new tab, the old one and the new one again.
    await browser.showWindow(windows[turn % 2]!);
    await browser.press('Use here');
    await browser.reads('Roof');
  }
});
