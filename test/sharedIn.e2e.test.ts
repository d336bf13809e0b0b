import { expect, test } from 'vitest';
import { webPages } from '../noteservice/features/webPages/readPage';
import { type Device, signedIn, titles, written } from './app';

/** An installed app gets the same form from the system. Without a network, a file comes along. */
async function share(
  { page, url }: Device,
  words: string,
  offline?: { stop(): Promise<void> },
): Promise<void> {
  await page.evaluate(async () => void (await navigator.serviceWorker.ready));
  await expect.poll(() => page.evaluate(() => navigator.serviceWorker.controller !== null)).toBe(true);
  // The app's own page may send no forms.
  await page.goto(`${url}/legal.html`);
  await offline?.stop();
  await page.evaluate(
    ({ value, withFile }) => {
      const form = Object.assign(document.createElement('form'), {
        action: '/share',
        method: 'post',
        enctype: 'multipart/form-data',
      });
      form.append(Object.assign(document.createElement('input'), { name: 'text', value }));
      if (withFile) {
        const file = Object.assign(document.createElement('input'), { name: 'files', type: 'file' });
        const chosen = new DataTransfer();
        chosen.items.add(new File(['low tide'], 'tide.txt', { type: 'text/plain' }));
        file.files = chosen.files;
        form.append(file);
      }
      document.body.append(form);
      form.submit();
    },
    { value: words, withFile: offline !== undefined },
  );
}

test('what another app shares becomes one note with its files, without a network and whenever the app ends', async () => {
  const { app, device } = await signedIn({ isKept: true });
  await share(device, 'Look at this', app);
  await device.newNoteButton.waitFor();
  await expect.poll(() => device.page.url()).toBe(`${app.url}/`);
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

test('a shared page becomes a note with its words and pictures, once, though the app ends before it is read', async () => {
  const { device } = await signedIn({ isKept: true });
  const { readPage, readPicture } = webPages;
  const words = 'The lower berth is warmer and closer to the bags. '.repeat(20);
  /** The title is read at once; reading it again waits until the app has ended. */
  let isSlow = true;
  let asked = 0;
  webPages.readPage = async (address) => {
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
    isSlow = false;
    await device.open();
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
