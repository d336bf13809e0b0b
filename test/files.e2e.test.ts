/*
 * Takes files into notes in the ways a person would: chosen, pasted, dragged, recorded, or handed
 * over by the system for import. The tests act in the browser and then look at the service's note
 * and resource tables, where a file shows up twice: as a hash in the note's content and as a
 * resource record that is active or not. Several tests kill the browser or stop the service
 * midway, so that only what the device had stored can finish the work.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { pdfOfPages } from '../host/fake/pdfFile';
import type { NoteRecord, ResourceRecord } from '../noteservice/library';
import { chromium } from '../tools/chromium';
import { beginNote, openApp, signedIn, titles } from './app';

/**
 * For the type checker alone: the number lives in the browser's page, and only a var becomes a
 * property of globalThis.
 */
declare global {
  var uploads: number;
}
// The recording test needs a microphone and nobody there to permit it; both flags must be set
// before the browser is launched.
chromium.args.push('--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream');

test('a file that is chosen while writing lies in the note once there is room for it, and goes along into another one, on the service too', async () => {
  const { app, device, userID } = await signedIn();
  const { page } = device;
  const { accounts } = app.service;
  const { limits } = accounts.byID(userID)!;
  // Changes the limit on the service and then has the device fetch it, since the app would
  // otherwise go on judging by the old one.
  const allow = async (resourceSizeMax: number) => {
    accounts.update(userID, { limits: { ...limits, resourceSizeMax } });
    await device.ask('mutation { ForceDownsync(wait: true, flushMutations: true) { success } }');
  };
  // "Walls" has five bytes, so a limit of 4 refuses it and 5 lets it through: the test stands
  // right on the boundary.
  await allow(4);
  await beginNote(device);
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
  await beginNote(device);
  await page.keyboard.press('Control+v');
  await file.waitFor();
  await device.back();
  // The second note is awaited first. Only when the file has arrived there does its absence from
  // the first one mean that it has moved.
  await expect.poll(() => notes()[1]).toMatch(shown);
  expect(notes()[0]).not.toMatch(shown);
  const resources = [...library.table<ResourceRecord>('resource').values()];
  // Moving leaves two records: the one of the first note stays, but inactive, and the one of the
  // second is active.
  expect(resources.map(({ mime, active }) => [mime, active])).toEqual([
    ['text/plain', false],
    ['text/plain', true],
  ]);
});

test('who looks at a picture while writing goes on writing behind it, and a deleted one can be brought back', async () => {
  const { device } = await signedIn();
  const { page, note } = device;
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  await beginNote(device);
  await page.keyboard.type('Home');
  await press('Insert');
  const choice = page.waitForEvent('filechooser');
  await press('Photos');
  const buffer = readFileSync('docs/home.png');
  await (await choice).setFiles({ name: 'home.png', mimeType: 'image/png', buffer });
  await note.locator('.media.image.loaded').click();
  // Twice, because coming back from the first look must leave the picture in a state from which a
  // second one works.
  for (let times = 0; times < 2; times++) {
    await press('View image');
    await press('Close current screen');
    // The picture is still selected, and has its bar.
    await page.getByRole('button', { name: 'View image' }).waitFor();
  }
  // Typed without a click into the note: closing the picture has to give the cursor back by
  // itself.
  await page.keyboard.type('again');
  await note.getByText('again').waitFor();

  await note.locator('.media.image').click();
  await press('View image');
  // On a busy device, the page tells only later that the writing goes on.
  await note.evaluate(() => {
    // Slows down what the note's frame sends. Every message waits for the one before it, so their
    // order is kept. A viewMode message whose info is set still leaves in its turn, but holds back
    // those behind it for 500 ms; after others the wait is a timer of 0.
    const { postMessage } = MessagePort.prototype;
    let last = Promise.resolve();
    // A function and not an arrow, as the message has to leave through the very port it was given
    // to.
    MessagePort.prototype.postMessage = function (message) {
      const hasEnded = message.name === 'viewMode' && message.info;
      last = last.then(() => {
        postMessage.call(this, message);
        return new Promise((resolve) => setTimeout(resolve, hasEnded ? 500 : 0));
      });
    };
  });
  await press('Delete image');
  await expect.poll(() => note.locator('.media.image').count()).toBe(0);
  await expect.poll(() => page.getByRole('button', { name: 'Bold' }).isVisible()).toBe(true);
  // Lands before "again", which shows that the cursor is where the picture was.
  await page.keyboard.type('and ');
  await note.getByText('and again').waitFor();

  const picture = note.locator('.media.image.loaded');
  // What was typed, and the deletion.
  for (let times = 0; times < 2; times++) await press('Undo');
  await picture.waitFor();
  await device.back();
  await device.openNote('Home again');
  await picture.click();
  // Whoever then draws nothing on it goes on reading.
  await press('Annotate image');
  await page.getByRole('button', { name: 'Crop' }).waitFor();
  await press('Close current screen');
  await page.getByRole('button', { name: 'Annotate image' }).waitFor();
  await press('Close current screen');
  // Edit is offered while a note is only read, so seeing it means that a look at the drawing tools
  // hasn't begun the writing.
  await page.getByRole('button', { name: 'Edit', exact: true }).waitFor();
  // Whoever deletes it is writing then.
  await picture.click();
  await press('Delete image');
  await expect.poll(() => picture.count()).toBe(0);
  await press('Undo');
  await picture.waitFor();
});

test('a picture that is dragged moves though the note changes elsewhere, and selected words stay', async () => {
  const { app, device, userID } = await signedIn();
  const { page, note } = device;
  await beginNote(device);
  await page.keyboard.type('Harbour');
  await page.getByRole('button', { name: 'Insert', exact: true }).click();
  const choice = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Photos', exact: true }).click();
  await (await choice).setFiles('docs/home.png');
  const library = app.service.library(userID);
  const noteNow = () => [...library.table<NoteRecord>('note').values()][0]!;
  // The assertion in noteNow hides that there is no note at first; the question mark lets the poll
  // wait for it.
  await expect.poll(() => noteNow()?.content).toContain('<qd-media');
  await device.back();
  await device.openNote('Harbour');

  await note.getByText('Harbour').dblclick();
  const at = async (text: string) => (await note.locator(text).first().boundingBox())!;
  // Measured before the drag begins. These boxes and the mouse both count from the corner of the
  // main page, so the note's frame needs no conversion.
  const [picture, line] = [await at('.media.loaded img'), await at('text=Harbour')];
  await page.mouse.move(picture.x + 40, picture.y + 40);
  await page.mouse.down();
  // A browser starts a drag only after the pointer has moved a little with the button down; these
  // 10 pixels make sure of it before the note changes.
  await page.mouse.move(picture.x + 50, picture.y + 50, { steps: 2 });
  const { guid, content } = noteNow();
  // Comes in through the service as if from another device, while the picture is still held by the
  // mouse.
  library.updateNote({ guid, content: content.replace('</qd-note>', '<div>elsewhere</div></qd-note>') });
  await device.ask('mutation { ForceDownsync(wait: true, flushMutations: true) { success } }');
  await note.getByText('elsewhere').waitFor();
  // Two pixels inside the right end of the line and halfway down, so the picture is dropped into
  // the first line and not below it.
  await page.mouse.move(line.x + line.width - 2, line.y + line.height / 2, { steps: 2 });
  await page.mouse.up();
  const body = note.getByRole('textbox', { name: 'Note', exact: true });
  // The first block has the picture and the whole note has just one: it was moved, not copied.
  await expect.poll(() => body.locator('> *').first().locator('.media').count()).toBe(1);
  expect(await note.locator('.media').count()).toBe(1);
  await note.getByText('Harbour').waitFor();
});

test('what was being pasted when the browser was killed is in the note, words and pictures, once each', async () => {
  const { app, device, userID } = await signedIn();
  const { page } = device;
  await beginNote(device);
  await page.keyboard.type('Boats');
  // The second picture is still on its way into the note.
  await page.evaluate(() => {
    globalThis.uploads = 0;
    // Patches both ways by which a page can reach a worker, a Worker itself and a port.
    for (const { prototype } of [Worker, MessagePort]) {
      const { postMessage } = prototype;
      prototype.postMessage = function (this: Worker, ...given: [unknown]) {
        // The question mark is for messages that JSON can't express, for which stringify gives
        // undefined.
        const isUpload = JSON.stringify(given[0])?.includes('parentType');
        // Only uploads are counted, as the increment isn't reached for other messages. Those pass,
        // and so does upload 1; from upload 2 on they are dropped, so the second picture never
        // leaves the page.
        if (!isUpload || ++globalThis.uploads === 1) postMessage.apply(this, given as never);
      };
    }
  });
  await device.note.locator('[contenteditable=true]').evaluate((text) => {
    const canvas = document.createElement('canvas');
    const pictureOf = (color: string) => {
      // Both pictures use the same canvas. The blue square covers the red one, but toDataURL has
      // copied the red before that, so their data and hashes differ.
      const pen = canvas.getContext('2d')!;
      pen.fillStyle = color;
      pen.fillRect(0, 0, 100, 100);
      return `<img src="${canvas.toDataURL()}">`;
    };
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/html', `<p>Red ${pictureOf('red')}</p><p>Blue ${pictureOf('blue')}</p>`);
    clipboardData.setData('text/plain', 'Red\nBlue');
    // Dispatched by hand with its own data, so the test doesn't depend on the system's clipboard.
    // It is cancelable, as an editor that handles a paste itself has to hold back the browser's
    // own.
    text.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  });
  // Both uploads have been asked for by now, though the second was only counted.
  await expect.poll(() => page.evaluate(() => globalThis.uploads)).toBe(2);
  await device.note.getByText('Red').waitFor();
  // Nobody has to wait for the pictures to write elsewhere, but to go elsewhere.
  await device.note.locator('.crumb').first().click();
  const title = device.note.getByRole('textbox', { name: 'Title' });
  await title.click();
  await page.keyboard.type('Harbour');
  // The title takes the words while a picture is still pending.
  expect(await title.inputValue()).toBe('Harbour');
  await device.kill();

  await device.open();
  const library = app.service.library(userID);
  const resources = () => [...library.table<ResourceRecord>('resource').values()];
  // The new page is without the patch above. The missing picture can come only from what the
  // device had kept of the paste.
  await expect.poll(() => resources().filter(({ active }) => active).length, { timeout: 20_000 }).toBe(2);
  // Any second note would land in others: the paste has to go on in its note and not make a new
  // one.
  const [note, ...others] = library.table<NoteRecord>('note').values();
  expect(others).toEqual([]);
  expect(note!.content).toMatch(/Boats.*Red.*Blue/s);
  const shown = [...note!.content.matchAll(/hash="(\w+)"/g)].map(([, hash]) => hash);
  // Compares all records, inactive ones too, so a picture that was taken in twice would show as a
  // surplus hash. Sorted, because records needn't be in the order of the text.
  expect(shown.sort()).toEqual(
    resources()
      .map(({ hash }) => hash)
      .sort(),
  );
});

test('what was recorded before the browser was killed lies in its note', async () => {
  const { app, device, userID } = await signedIn();
  const { page } = device;
  await beginNote(device);
  await page.keyboard.type('Lecture');
  await page.getByRole('button', { name: 'Insert', exact: true }).click();
  await page.getByRole('button', { name: 'Audio', exact: true }).click();
  // The recorder writes every five seconds.
  await page.getByText('00:07').waitFor();
  // The write due at five seconds has happened and the one at ten hasn't, so the kill meets a
  // recording that is only partly on disk.
  await device.kill();

  await device.open();
  const notes = () => [...app.service.library(userID).table<NoteRecord>('note').values()];
  await expect
    .poll(() => notes().map(({ content }) => content), { timeout: 20_000 })
    .toEqual([expect.stringMatching(/Lecture.*<qd-media [^>]*type="audio/s)]);
});

test('a PDF that has come can be read without a network, though none was opened before', async () => {
  const { app, device, userID } = await signedIn({ isKept: true });
  const library = app.service.library(userID);
  const data = pdfOfPages(['Boiler']);
  // Written first, because the note's content has to name the hash before the resource is added to
  // the note.
  const hash = app.service.files.write(data);
  const content = `<qd-note><div>Boiler</div><qd-media hash="${hash}" type="application/pdf"/></qd-note>`;
  const { guid: noteGuid } = library.createNote({ seed: 'p', title: 'Papers', content });
  library.addResource({
    noteGuid,
    data,
    mime: 'application/pdf',
    attributes: { fileName: 'service.pdf' },
  });
  // The question fails while the device doesn't know the note yet. That counts as "not here", so
  // the poll goes on instead of ending the test.
  const isHere = () =>
    device.ask<boolean>(`{ Note(id: "${noteGuid}") { contentDownloaded } }`).catch(() => false);
  await expect.poll(isHere, { timeout: 60_000 }).toBe(true);
  const { page } = device;
  const isProgramHere = () =>
    page.evaluate(async () => {
      // Searches every cache by address, so the test doesn't depend on the name of the one in use.
      // The entry wanted is the WebAssembly program that draws PDFs.
      const found = await Promise.all(
        (await caches.keys()).map(async (name) => (await caches.open(name)).keys()),
      );
      return found.flat().some(({ url }) => /pdfium.*\.wasm$/.test(url));
    });
  await expect.poll(isProgramHere).toBe(true);
  // Only now, with the note and the program both on the device, may the service go; sooner, the
  // reload would have nothing to draw with.
  await app.stop();
  await page.reload();
  await device.newNoteButton.waitFor();
  await device.openNote('Papers');
  await device.note.getByText('service.pdf').click();
  await page.getByRole('img', { name: 'Boiler' }).waitFor();
});

test('an import that the browser’s end has cut off goes on at the next start', async () => {
  const { app, device } = await openApp({ isKept: true });
  app.service.accounts.create({ email: 'ann@example.com', password: 'secret1' });
  // As the system hands files to an installed app.
  type Take = (launch: { files: { getFile(): Promise<File> }[] }) => void;
  // Init scripts run before the page's own, from the next load on, hence the reload. The replaced
  // queue just keeps the app's consumer as a global named take, and the test later calls it with a
  // file.
  await device.page.context().addInitScript(() => {
    const value = { setConsumer: (take: Take) => Object.assign(globalThis, { take }) };
    Object.defineProperty(globalThis, 'launchQueue', { value });
  });
  await device.page.reload();
  await device.signIn('ann@example.com', 'secret1');
  const names = Array.from({ length: 20 }, (_, i) => `Letter ${i}`);
  const file = `<qd-export>${names.map((name) => `<note><title>${name}</title></note>`).join('')}</qd-export>`;
  await device.page.evaluate((words) => {
    const { take } = globalThis as unknown as { take: Take };
    take({ files: [{ getFile: async () => new File([words], 'letters.qdex') }] });
  }, file);
  // One title is enough to know that the import has begun, and the kill then comes as early as
  // possible among the 20 notes.
  await expect.poll(async () => (await titles(device)).length).toBeGreaterThan(0);
  await device.kill();
  // Nobody hands the file over again, so the remaining notes have to come from what the device had
  // stored of it.
  await device.open();
  // Each name exactly once: notes made before the kill mustn't be made again. The order is that of
  // strings, with "Letter 10" before "Letter 2".
  await expect.poll(() => titles(device), { timeout: 60_000 }).toEqual(names.sort());
});
