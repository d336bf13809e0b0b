/*
 * Plays the part of another app that shares something into this one, and follows it until it is a
 * note. The share helper posts a form as the system would; the app then shows a screen for saving,
 * and the tests end the browser before and after the save to see that nothing is lost or doubled.
 * One test shares words and files while the service is stopped, the other shares an address whose
 * page is served by replaced functions of webPages, which have to be put back at the end.
 */
import { expect, test } from 'vitest';
import { webPages } from '../noteservice/features/webPages/readPage';
import { type Device, signedIn, titles, written } from './app';

/** An installed app gets the same form from the system. Without a network, three files come along. */
async function share(
  { page, url }: Device,
  words: string,
  offline?: { stop(): Promise<void> },
): Promise<void> {
  // The app's own page may send no forms.
  await page.goto(`${url}/legal.html`);
  // Only after the page has loaded, since the page itself still needs the service. The form is
  // then sent with nobody there to take it.
  await offline?.stop();
  await page.evaluate(
    ({ value, withFiles }) => {
      const form = Object.assign(document.createElement('form'), {
        action: '/share',
        method: 'post',
        enctype: 'multipart/form-data',
      });
      form.append(Object.assign(document.createElement('input'), { name: 'text', value }));
      if (withFiles) {
        const input = Object.assign(document.createElement('input'), { name: 'files', type: 'file' });
        input.multiple = true;
        // A script can't build the file list of an input directly, but it can take the one of a
        // DataTransfer.
        const chosen = new DataTransfer();
        for (const time of ['low', 'high', 'slack'])
          chosen.items.add(new File([`${time} tide`], `${time}.txt`, { type: 'text/plain' }));
        input.files = chosen.files;
        form.append(input);
      }
      // A form has to be part of the document, or the browser won't submit it.
      document.body.append(form);
      form.submit();
    },
    { value: words, withFiles: offline !== undefined },
  );
}

test('what another app shares becomes one note with its files in the chosen notebook, without a network and whenever the app ends', async () => {
  const { app, device, userID } = await signedIn({ isKept: true });
  const library = app.service.library(userID);
  library.createNotebook({ seed: 'boats', name: 'Boats' });
  const notebooks = () => device.ask<{ label: string }[]>('{ NotebookList { list { label } } }');
  // The default notebook and Boats both have to be on the device before share stops the service,
  // which isn't resumed in this test.
  await expect.poll(notebooks).toHaveLength(2);
  await share(device, 'Look at this', app);
  await device.newNoteButton.waitFor();
  await expect.poll(() => device.page.url()).toBe(`${app.url}/`);
  // The line of JSON begins with a brace, which sorts after small letters. So sorted backwards it
  // comes first, and the texts 'slack tide', 'low tide' and 'high tide' follow in some order.
  const [shared, ...contents] = (await written(device, 'shared-in')).split('\n').sort().reverse();
  const files = ['low.txt', 'high.txt', 'slack.txt'].map((name) => ({ name, mime: 'text/plain' }));
  expect(JSON.parse(shared!)).toMatchObject({ text: 'Look at this', title: '', files });
  // The app may already have noted beside them whose they are.
  expect(contents).toEqual(expect.arrayContaining(['slack tide', 'low tide', 'high tide']));

  const save = () => device.page.getByRole('button', { name: 'Tap Save' });
  await save().waitFor();
  // Nothing has been saved yet, and the screen for saving has to come back with what was shared.
  await device.kill();
  await device.open();
  // Until then, Home has a button of that name in front.
  await save().waitFor();
  await device.page.getByRole('button', { name: library.defaultNotebook.name! }).last().click();
  await device.page.getByRole('radio', { name: 'Boats' }).click();
  await save().click();
  await device.page.getByText('Clip Saved!').waitFor();
  await device.kill();
  await device.open();
  await device.newNoteButton.waitFor();
  const notes = () =>
    device.ask<{ parent: { label: string }; attachments: { label: string }[] }[]>(
      '{ NoteList { list { parent { label } attachments { label } } } }',
    );
  const labels = files.map(({ name }) => ({ label: name }));
  // The outer list is exact, so a second note would fail here. The attachments may come in any
  // order, but arrayContaining lets further ones pass, hence the count below.
  await expect
    .poll(notes)
    .toEqual([{ parent: { label: 'Boats' }, attachments: expect.arrayContaining(labels) }]);
  expect((await notes())[0]!.attachments).toHaveLength(3);
  expect(await save().count()).toBe(0);
});

test('a shared page becomes a note with its words and pictures, once, though the app ends before it is read', async () => {
  const { device } = await signedIn({ isKept: true });
  // The originals are kept because webPages is one object that others use too.
  const { readPage, readPicture } = webPages;
  const words = 'The lower berth is warmer and closer to the bags. '.repeat(20);
  /** The title is read at once; reading it again waits until the app has ended. */
  let isSlow = true;
  let asked = 0;
  webPages.readPage = async (address) => {
    // The first call sees 0 and passes; the second sees 1 and waits on a promise that nothing
    // resolves. Once isSlow is false, calls pass at once, but those already waiting stay so.
    if (isSlow && asked++ > 0) await new Promise(() => {});
    const text = `<title>Sleeping on trains</title><article><p><img src="/bed.png"></p><p>${words}</p></article>`;
    return { address, type: 'text/html', text };
  };
  webPages.readPicture = async (address) => {
    const dot =
      'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
    return { address, type: 'image/png', bytes: Buffer.from(dot, 'base64') };
  };
  try {
    await share(device, 'https://slow-travel.example/beds');
    await device.page.getByRole('button', { name: 'Tap Save' }).click();
    await device.page.getByText('Clip Saved!').waitFor();
    await device.kill();
    // Has to lie between the end and the new start: earlier, the page could be read before the app
    // ends; later, the new start could get stuck as well.
    isSlow = false;
    await device.open();
    // The whole list is compared, so a page that became a note twice would fail.
    await expect.poll(() => titles(device), { timeout: 60_000 }).toEqual(['Sleeping on trains']);
    const attachments = async () =>
      (
        await device.ask<{ attachments: { mime: string }[] }[]>(
          '{ NoteList { list { attachments { mime } } } }',
        )
      ).map((note) => note.attachments);
    // The note is there before its files.
    await expect.poll(attachments, { timeout: 30_000 }).toMatchObject([[{ mime: 'image/png' }]]);
  } finally {
    Object.assign(webPages, { readPage, readPicture });
  }
});
