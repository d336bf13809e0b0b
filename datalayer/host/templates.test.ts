import { afterAll, beforeAll, expect, test } from 'vitest';
import { md5 } from '../../core/md5';
import { cachePath, parseCacheUrl } from '../../host/browser/resourceCache';
import { type TestService, testService } from '../../noteservice/testClient';
import { signedInClient, until } from './testClient';

let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());

interface Shown {
  id: string;
  label: string;
  content: string;
  files: { filename: string; data: { url: string; hash: string } }[];
}
async function device(email: string) {
  const client = await signedInClient(running.url, email);
  const templates = async () =>
    (
      (await client.ask(
        '{ Templates { list { id label content files { filename data { url hash } } } } }',
      )) as {
        Templates: { list: Shown[] };
      }
    ).Templates.list;
  return { ...client, templates };
}

test('a template that was saved offline comes to the other device, and keeps its picture without the note', async () => {
  const email = 'ann@example.com';
  const picture = new TextEncoder().encode('a map');
  const content = `<qd-note>Pack<qd-media type="image/png" hash="${md5(picture)}"/></qd-note>`;
  const { id: userID } = running.service.accounts.create({ email, password: 'secret1' });
  const library = running.service.library(userID);
  const { guid: note } = library.createNote({ seed: 'n', title: 'Trip', content });
  for (const [data, fileName] of [
    [picture, 'map.png'],
    [new TextEncoder().encode('another'), 'unused.png'],
  ] as const) {
    running.service.files.write(data);
    library.addResource({ noteGuid: note, data, mime: 'image/png', attributes: { fileName } });
  }
  const [phone, tablet] = [await device(email), await device(email)];

  phone.host.setOnline(false);
  const save = (of: string) =>
    phone.ask(
      `mutation ($content: String!) { templateCreate(note: "${of}", label: "Packing", content: $content) { result } }`,
      { content },
    );
  await save(note);
  await expect(save('gone')).rejects.toThrow();
  const [saved] = await phone.templates();
  expect(saved).toMatchObject({ label: 'Packing', content, files: [{ filename: 'map.png' }] });
  // What the device has of the note needn't be fetched again.
  const { Note } = (await phone.ask(`{ Note(id: "${note}") { attachments { data { url } } } }`)) as {
    Note: { attachments: { data: { url: string } }[] };
  };
  const { url } = saved!.files[0]!.data;
  expect(Note.attachments.map(({ data }) => data.url)).toContain(url);

  phone.host.setOnline(true);
  await until('the other device has it', async () => (await tablet.templates()).length);
  expect(await tablet.templates()).toEqual([saved]);
  library.expungeNotes([note]);
  await tablet.host.resourceCache.fetchResource(url, false);
  expect(tablet.host.files.all.get(cachePath(url))).toEqual(picture);
  const address = new URL(parseCacheUrl(url).url).pathname;
  const statusFor = async (person: string) => (await (await running.signIn(person)).get(address)).status;
  expect([await statusFor(email), await statusFor('ben@example.com')]).toEqual([200, 404]);
  await phone.assembled.close();
  await tablet.assembled.close();
});
