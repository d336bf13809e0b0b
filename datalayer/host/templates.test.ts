/*
 * Follows a template with a picture from an offline device to a second device of the same person.
 * The note, its file, its text and the template are all made offline, so they must reach the
 * service in a workable order after a restart. At the end the note is deleted, to show that the
 * template's picture doesn't depend on it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { md5 } from '../../core/md5';
import { cachePath, parseCacheUrl } from '../../host/browser/resourceCache';
import { type TestService, testService } from '../../noteservice/testClient';
import { type Device, person, until } from './testClient';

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
async function withTemplates(device: Promise<Device>) {
  const client = await device;
  const templates = async () =>
    (
      await client.read<{ list: Shown[] }>(
        'Templates { list { id label content files { filename data { url hash } } } }',
      )
    ).list;
  return { ...client, templates };
}

test('a template that was saved offline, with its note, comes to the other device and keeps its picture without the note', async () => {
  const { email, library, device } = person(running);
  const [phone, tablet] = [await withTemplates(device()), await withTemplates(device())];

  phone.host.setOnline(false);
  const note = await phone.run('noteCreate(label: "Trip", noteContent: "<qd-note></qd-note>")');
  const picture = new TextEncoder().encode('a map');
  await phone.host.files.write('cache/map.png', picture);
  const file = { path: 'cache/map.png', mime: 'image/png', filename: 'map.png' };
  await phone.assembled.engine.uploadFile({ ...file, parentID: note, parentType: 'Note' });
  // The text refers to the picture by the MD5 of its bytes, so the hash must be taken from the
  // same bytes that were uploaded.
  const content = `<qd-note>Pack<qd-media type="image/png" hash="${md5(picture)}"/></qd-note>`;
  await phone.run('noteSetContent', { note, noteContent: content });
  const save = (of: string) => phone.run('templateCreate', { note: of, label: 'Packing', content });
  await save(note);
  // A template can't be saved from a note that doesn't exist.
  await expect(save('gone')).rejects.toThrow();
  const [saved] = await phone.templates();
  expect(saved).toMatchObject({ label: 'Packing', content, files: [{ filename: 'map.png' }] });
  // Files of the note that are on the device needn't be fetched again.
  const { url } = saved!.files[0]!.data;
  expect(phone.host.files.all.get(cachePath(url))).toEqual(picture);

  // What waits for what must be known after the next start, too.
  await phone.restart();
  // The slow upload gives later commands time to overtake it, if they didn't wait for it.
  running.service.switches.next('upload', { delay: 1000 });
  phone.host.setOnline(true);
  await until('the other device has it', async () => (await tablet.templates()).length);
  expect(await tablet.templates()).toEqual([saved]);
  // The note's text must have arrived before the note is expunged, or this wait could not end.
  await until('the text has arrived', () => library.note(note).content === content);
  library.expungeNotes([note]);
  // The note is gone by now, so the picture has to come through the template's own address.
  await tablet.host.resourceCache.fetchResource(url, false);
  expect(tablet.host.files.all.get(cachePath(url))).toEqual(picture);
  const address = new URL(parseCacheUrl(url).url).pathname;
  const statusFor = async (person: string) => (await (await running.signIn(person)).get(address)).status;
  // The owner gets the picture, while another signed-in person is told that it doesn't exist.
  expect([await statusFor(email), await statusFor('ben@example.com')]).toEqual([200, 404]);
});
