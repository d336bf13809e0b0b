import { afterAll, beforeAll, expect, test } from 'vitest';
import { md5 } from '../../core/md5';
import { cachePath, parseCacheUrl } from '../../host/browser/resourceCache';
import { type TestService, testService } from '../../noteservice/testClient';
import { signedInClient, testClient, until } from './testClient';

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

test('a template that was saved offline, with its note, comes to the other device and keeps its picture without the note', async () => {
  const email = 'ann@example.com';
  const { id: userID } = running.service.accounts.create({ email, password: 'secret1' });
  const library = running.service.library(userID);
  const [phone, tablet] = [await device(email), await device(email)];
  const change = async (text: string, variables = {}): Promise<string> => {
    const answer = (await phone.ask(
      `mutation ($content: String!) { ${text} { result } }`,
      variables,
    )) as object;
    return (Object.values(answer)[0] as { result: string }).result;
  };

  phone.host.setOnline(false);
  const note = await change('noteCreate(label: "Trip", noteContent: $content)', {
    content: '<qd-note></qd-note>',
  });
  const picture = new TextEncoder().encode('a map');
  await phone.host.files.write('cache/map.png', picture);
  const file = { path: 'cache/map.png', mime: 'image/png', filename: 'map.png' };
  await phone.assembled.engine.uploadFile({ ...file, parentID: note, parentType: 'Note' });
  const content = `<qd-note>Pack<qd-media type="image/png" hash="${md5(picture)}"/></qd-note>`;
  await change(`noteSetContent(note: "${note}", noteContent: $content)`, { content });
  const save = (of: string) =>
    change(`templateCreate(note: "${of}", label: "Packing", content: $content)`, { content });
  await save(note);
  await expect(save('gone')).rejects.toThrow();
  const [saved] = await phone.templates();
  expect(saved).toMatchObject({ label: 'Packing', content, files: [{ filename: 'map.png' }] });
  // Files of the note that are on the device needn't be fetched again.
  const { url } = saved!.files[0]!.data;
  expect(phone.host.files.all.get(cachePath(url))).toEqual(picture);

  // What waits for what must be known after the next start, too.
  await phone.assembled.close();
  const again = await testClient(running.url, { host: phone.host });
  running.service.switches.next('upload', { delay: 1000 });
  phone.host.setOnline(true);
  await until('the other device has it', async () => (await tablet.templates()).length);
  expect(await tablet.templates()).toEqual([saved]);
  await until('the text has arrived', () => library.note(note).content === content);
  library.expungeNotes([note]);
  await tablet.host.resourceCache.fetchResource(url, false);
  expect(tablet.host.files.all.get(cachePath(url))).toEqual(picture);
  const address = new URL(parseCacheUrl(url).url).pathname;
  const statusFor = async (person: string) => (await (await running.signIn(person)).get(address)).status;
  expect([await statusFor(email), await statusFor('ben@example.com')]).toEqual([200, 404]);
  await again.assembled.close();
  await tablet.assembled.close();
});
