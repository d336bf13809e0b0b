import { afterEach, expect, test } from 'vitest';
import { md5 } from '../core/md5';
import { Device, startApp } from './app';

const ends: (() => Promise<unknown>)[] = [];
afterEach(async () => {
  for (const end of ends.splice(0).reverse()) await end();
});

async function started() {
  const app = await startApp();
  ends.push(app.close);
  const device = new Device(app.url);
  ends.push(() => device.close());
  const account = (email: string) => {
    const { id } = app.service.accounts.create({ email, password: 'secret1' });
    return { id, library: app.service.library(id) };
  };
  await device.open();
  return { device, account };
}
const text = (words: string) => `<qd-note><div>${words}</div></qd-note>`;

test('a reload comes back to the screen where the user was, also after another account was added', async () => {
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
  await device.row('Fence').click();
  await device.note.getByText('New words').waitFor();
  await device.page.reload();
  await device.note.getByText('New words').waitFor();
  await device.back();
  await device.row('Fence').waitFor();
});

test('notes of an earlier app come in once, whole, although a file can’t be finished', async () => {
  const { device, account } = await started();
  const { id, library } = account('ann@example.com');
  const work = library.createNotebook({ name: 'Work' }).guid!;
  await device.signIn('ann@example.com', 'secret1');

  const hash = md5('a picture');
  const picture = (data: string) =>
    `<resource><data encoding="base64">${data}</data><mime>image/png</mime></resource>`;
  const note = (title: string, rest = '') =>
    `<note><title>${title}</title><content><![CDATA[${text('Old words')}]]></content>${rest}</note>`;
  const whole = `<tag>house</tag><created>20201231T235959Z</created>
    <note-attributes><longitude>30</longitude></note-attributes>${picture(btoa('a picture'))}`;
  const file = (...notes: string[]) => `<?xml version="1.0"?><qd-export>${notes.join('')}</qd-export>`;
  const left = [
    [`${work}|a.qdex`, file(note('Roof', whole))],
    ['?|b.qdex', file(note('Fence'), note('Gate', picture('%')))],
  ] as const;
  await device.page.evaluate(
    async ([user, files]) => {
      let folder = await navigator.storage.getDirectory();
      for (const name of ['documents', 'legacy-notes', user])
        folder = await folder.getDirectoryHandle(name, { create: true });
      for (const [name, content] of files) {
        const stream = await (await folder.getFileHandle(name, { create: true })).createWritable();
        await stream.write(content);
        await stream.close();
      }
    },
    [String(id), left] as const,
  );
  const titles = async () => {
    const list = await device.ask<{ label: string }[]>('{ NoteList { list { label } } }');
    return list.map(({ label }) => label).sort();
  };
  for (let start = 0; start < 3; start++) {
    await device.page.reload();
    await device.row('Roof').waitFor();
    await expect.poll(titles).toEqual(['Fence', 'Roof']);
  }
  const roof = () =>
    [...library.table('note').keys()].map((guid) => library.note(guid)).find(({ title }) => title === 'Roof');
  await expect.poll(() => roof()?.content).toContain(`hash="${hash}"`);
  expect(roof()).toMatchObject({
    notebookGuid: work,
    created: Date.UTC(2020, 11, 31, 23, 59, 59),
    attributes: { latitude: 0, longitude: 30, altitude: 0 },
  });
  expect(roof()).toMatchObject({ tagGuids: [expect.anything()], resources: [expect.anything()] });
}, 60_000);
