/*
 * Checks what the app shows when it starts after something happened: a reload, a frozen page,
 * notes left by an earlier app, a full disk, or a strange page around it. Each test opens its own
 * app and device, prepares the trouble from outside through the page or the browser's debugging
 * protocol, and then starts or reloads. Most of them wait for a visible sign of the outcome, and
 * the import is also checked in the service's library.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';
import { md5 } from '../core/md5';
import { openApp } from './app';

/**
 * The accounts share one password, and each comes with its library, so that a test can fill it
 * before the device signs in.
 */
async function started() {
  const { app, device } = await openApp();
  const account = (email: string) => {
    const { id } = app.service.accounts.create({ email, password: 'secret1' });
    return { id, library: app.service.library(id) };
  };
  return { device, account };
}
const text = (words: string) => `<qd-note><div>${words}</div></qd-note>`;

test('a reload comes back to the screen where the user was, also after another account was added, but not to a note that froze the app', async () => {
  const { device, account } = await started();
  account('ann@example.com').library.createNote({ seed: 'a', title: 'Roof', content: text('Old words') });
  account('bob@example.com').library.createNote({ seed: 'b', title: 'Fence', content: text('New words') });
  await device.signIn('ann@example.com', 'secret1');
  await device.openNote('Roof');
  await device.note.getByText('Old words').waitFor();
  for (let reload = 0; reload < 3; reload++) {
    await device.page.reload();
    await device.note.getByText('Old words').waitFor();
  }

  await device.ask(
    'mutation ($email: String!) { clientLogin(email: $email, password: "secret1", serviceHost: "https://www.quilldex.example") { state } }',
    { email: 'bob@example.com' },
  );
  // The new account's list has to be on the screen without a further step after the login.
  await device.row('Fence').click();
  await device.note.getByText('New words').waitFor();
  await device.page.reload();
  await device.note.getByText('New words').waitFor();
  await device.back();
  await device.row('Fence').waitFor();

  await device.page.reload();
  // As a note does that the browser can't draw.
  await device.row('Fence').evaluate((row: HTMLElement) => {
    // The click opens the note, and a second later the page hangs for good. The timer lets
    // evaluate return before that.
    row.click();
    setTimeout(() => {
      for (;;);
    }, 1000);
  });
  // With the loop beginning after one second, the app has hung for about half a second when it is
  // ended, with the note still open.
  await new Promise((done) => setTimeout(done, 1500));
  await device.kill();
  await device.open();
  // This button belongs to the list, so the start has not gone back into the note.
  await device.newNoteButton.waitFor();
});

test('notes of an earlier app come in once and whole, whatever ends the import', async () => {
  const { device, account } = await started();
  const { id, library } = account('ann@example.com');
  const work = library.createNotebook({ name: 'Work' }).guid!;
  await device.signIn('ann@example.com', 'secret1');

  const hash = md5('a picture');
  const picture = (data: string) =>
    `<resource><data encoding="base64">${data}</data><mime>image/png</mime></resource>`;
  // The title sits beside the content, and rest takes whatever else a note may carry, such as tags
  // or pictures.
  const note = (title: string, rest = '') =>
    `<note><title>${title}</title><content><![CDATA[${text('Old words')}]]></content>${rest}</note>`;
  // Has a longitude without latitude or altitude. The note is expected to get 0 for those two.
  const whole = `<tag>house</tag><created>20201231T235959Z</created>
    <note-attributes><longitude>30</longitude></note-attributes>${picture(btoa('a picture'))}`;
  const file = (...notes: string[]) => `<?xml version="1.0"?><qd-export>${notes.join('')}</qd-export>`;
  // The part of a name before the bar is the notebook, or a question mark if there is none. The
  // second file has a picture whose data isn't base64, and its note is still expected. The third
  // loses its last 40 characters and so breaks off within the text of its second note; then its
  // first note, though complete, must not come in either.
  const left = [
    [`${work}|a.qdex`, file(note('Roof', whole))],
    ['?|b.qdex', file(note('Fence'), note('Gate', picture('%')))],
    ['?|c.qdex', file(note('Cut'), note('Off')).slice(0, -40)],
  ] as const;
  await device.page.evaluate(
    async ([user, files]) => {
      // Walks down the browser's private file system for this origin and makes the folders on the
      // way, the last one named after the user's id.
      let folder = await navigator.storage.getDirectory();
      for (const name of ['documents', 'legacy-notes', user])
        folder = await folder.getDirectoryHandle(name, { create: true });
      for (const [name, content] of files) {
        const stream = await (await folder.getFileHandle(name, { create: true })).createWritable();
        await stream.write(content);
        // What was written reaches the file only on closing.
        await stream.close();
      }
    },
    [String(id), left] as const,
  );
  const titles = async () => {
    const list = await device.ask<{ label: string }[]>('{ NoteList { list { label } } }');
    return list.map(({ label }) => label).sort();
  };
  // Every round starts the app twice, by a reload and after a kill. A note that came in again
  // would stand twice in the list.
  for (let start = 0; start < 3; start++) {
    await device.page.reload();
    await expect.poll(titles).toEqual(['Fence', 'Gate', 'Roof']);
    await device.kill();
    await device.open();
    await device.newNoteButton.waitFor();
  }
  // Gives a late second import time to show itself.
  await device.page.waitForTimeout(1000);
  expect(await titles()).toEqual(['Fence', 'Gate', 'Roof']);
  const roof = () =>
    [...library.table('note').keys()].map((guid) => library.note(guid)).find(({ title }) => title === 'Roof');
  // The text on the service has to refer to the picture by the MD5 of its bytes.
  await expect.poll(() => roof()?.content).toContain(`hash="${hash}"`);
  expect(roof()).toMatchObject({
    notebookGuid: work,
    created: Date.UTC(2020, 11, 31, 23, 59, 59),
    attributes: { latitude: 0, longitude: 30, altitude: 0 },
  });
  // One tag and one picture, whatever their ids: a list of another length doesn't match.
  expect(roof()).toMatchObject({ tagGuids: [expect.anything()], resources: [expect.anything()] });
}, 180_000);

test('without room on the disk nobody is signed in by halves, and who is signed in can read', async () => {
  const { device, account } = await started();
  account('ann@example.com').library.createNote({ seed: 'a', title: 'Roof', content: text('Old words') });
  const { page } = device;
  const session = await page.context().newCDPSession(page);
  const { origin } = new URL(page.url());
  await page.getByPlaceholder('Email').waitFor();
  await session.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1 });
  // Not awaited, because the sign-in may get stuck on the full disk. A failure is caught at once,
  // or it would count as unhandled.
  const signingIn = device.enter('ann@example.com', 'secret1').catch(() => {});
  await page.getByText('Your device is full').waitFor();
  // Without a size, the browser goes back to its usual quota.
  await session.send('Storage.overrideQuotaForOrigin', { origin });
  await page.reload();
  // The browser has room for the sign-in itself more often than for the notes.
  const email = page.getByPlaceholder('Email');
  await email.or(device.newNoteButton).waitFor();
  // If the sign-in was stored before the space ran out, the reload leads past this form. Both ways
  // are fine, as long as the notes come.
  if (await email.isVisible()) await device.enter('ann@example.com', 'secret1');
  await device.showNotes();
  await device.row('Roof').waitFor();
  await signingIn;
  // The disk is full again, but now the note is stored, and showing it must need no further room.
  await session.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1 });
  await page.reload();
  await device.row('Roof').waitFor();
});

test('a device without any room says so at the first start', async () => {
  const { device } = await openApp();
  const { page, url } = device;
  const devtools = await page.context().newCDPSession(page);
  const { origin } = new URL(url);
  // Leaves the app first, so that none of its code is running and writing while its storage is
  // cleared.
  await page.goto('about:blank');
  await devtools.send('Storage.clearDataForOrigin', { origin, storageTypes: 'all' });
  await devtools.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 2000 });
  await page.goto(url);
  await page.getByText('Your device is full').waitFor();
});

test('a page at another port of this machine shows nothing of the app', async () => {
  const { device } = await openApp();
  const { page, url } = device;
  await page.getByPlaceholder('Email').waitFor();
  const other = createServer((_, res) => {
    res.setHeader('content-type', 'text/html');
    res.end(`<iframe src="${url}"></iframe>`);
  }).listen(0);
  onTestFinished(() => void other.close());
  await page.goto(`http://localhost:${(other.address() as AddressInfo).port}`);
  // Chromium gives this address to a frame whose page it refused to show.
  expect(page.frames().map((frame) => frame.url())).toContain('chrome-error://chromewebdata/');
});
