/*
 * Draws with swipes on a sketch and on a PDF and checks what reaches the note. The sketch has to
 * outlive a killed browser, be finished while the service is down, and replace its own file when
 * it is drawn on again. The PDF has to come back changed and then open after a reload without the
 * service. Both tests tell files apart by their hash, which changes with the content.
 */
import { expect, test } from 'vitest';
import { pdfOfPages } from '../host/fake/pdfFile';
import type { NoteRecord, ResourceRecord } from '../noteservice/library';
import { beginNote, type Device, signedIn } from './app';

const insert = async ({ page }: Device, what: string) => {
  await page.getByRole('button', { name: 'Insert', exact: true }).click();
  await page.getByText(what, { exact: true }).click();
};

test('a sketch outlives the app, comes into the note without a network, and can be drawn on again', async () => {
  const { app, device, userID } = await signedIn({ isKept: true });
  const paper = () => device.page.getByRole('img', { name: 'Sketch', exact: true });
  // Takes the last of several buttons with the same name; without a choice Playwright would refuse
  // to click.
  const press = (name: string) => device.page.getByRole('button', { name, exact: true }).last().click();
  const drawLine = async (y: number) => {
    // Waits until it has slid into its place.
    await paper().click({ trial: true });
    await device.swipe({ x: 60, y }, { x: 300, y: y + 20 });
    // Undo becomes available once the stroke has been taken in, so nothing that follows can
    // overtake it.
    await expect.poll(() => device.page.getByRole('button', { name: 'Undo' }).last().isEnabled()).toBe(true);
  };
  await beginNote(device);
  await device.page.keyboard.type('The way to the lake');
  await insert(device, 'Sketch');
  await drawLine(300);
  // Long enough for the disk.
  await device.page.waitForTimeout(1000);
  await device.kill();

  await device.open();
  await device.openNote('The way to the lake');
  await press('Edit');
  await insert(device, 'Sketch');
  await press('Recover it');
  await drawLine(400);
  // Down until resume: the finished picture has to show in the note from what the device itself
  // has.
  await app.stop();
  await press('Done');
  const picture = device.note.getByRole('img', { name: 'Sketch.png' });
  await picture.waitFor();
  await app.resume();
  await device.reconnect();
  const library = app.service.library(userID);
  const files = () => [...library.table<ResourceRecord>('resource').values()].filter(({ active }) => active);
  const [note] = library.table<NoteRecord>('note').values();
  await expect.poll(files).toHaveLength(1);
  const [first] = files();
  // An array, because a string with a dot would be read as a path through two nested properties.
  expect(first!.appData).toHaveProperty(['quilldex.handwriting']);
  expect(library.note(note!.guid).content).toMatch(new RegExp(`The way to the lake.*${first!.hash}`, 's'));

  await picture.click();
  await press('Edit sketch');
  await drawLine(500);
  await press('Done');
  // The change is awaited first: the count of one holds before the new drawing has arrived as
  // well, and checked alone would prove nothing.
  await expect.poll(() => files().map(({ hash }) => hash)).not.toEqual([first!.hash]);
  await expect.poll(files).toHaveLength(1);
  expect(library.note(note!.guid).content).toContain(files()[0]!.hash);
  await paper().waitFor({ state: 'detached' });
});

test('a PDF is drawn on, comes back into its note and can be read without a network after the next start', async () => {
  const { app, device, userID } = await signedIn({ isKept: true });
  const { page, note } = device;
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click();
  // What is fetched on first use is kept by the service worker.
  await expect.poll(() => page.evaluate(() => navigator.serviceWorker.controller !== null)).toBe(true);
  await beginNote(device);
  await page.keyboard.type('The letter');
  // Listens before the click, as a chooser that has already opened isn't reported afterwards.
  const choice = page.waitForEvent('filechooser');
  await insert(device, 'File');
  const buffer = Buffer.from(pdfOfPages(['Dear Ann', 'Yours, Ben']));
  await (await choice).setFiles({ name: 'letter.pdf', mimeType: 'application/pdf', buffer });
  const files = () =>
    [...app.service.library(userID).table<ResourceRecord>('resource').values()].filter(
      ({ active }) => active,
    );
  await expect.poll(files).toHaveLength(1);
  const [{ hash }] = files() as [ResourceRecord];

  await note.getByText('letter.pdf').click();
  await press('Annotate PDF');
  const paper = page.getByRole('img', { name: 'letter.pdf' });
  await paper.click({ trial: true });
  await device.swipe({ x: 100, y: 300 }, { x: 300, y: 420 });
  await press('Done');
  // Says two things at once: only one active file is left, and it isn't the original. Were both
  // still active, there would be two entries.
  await expect.poll(() => files().map((file) => file.hash === hash)).toEqual([false]);

  await app.stop();
  await page.reload();
  await device.openNote('The letter');
  await note.getByText('letter.pdf').click();
  // The page is found by its own text, so the PDF has really been read and not just listed.
  await page.getByRole('img', { name: 'Dear Ann' }).waitFor();
});
