/*
 * Checks how files attached to notes travel between a device and a real test service when the
 * network, the service or the system gets in the way. One service runs for all tests, and each
 * test takes a new person from it, so that their libraries don't mix. A test typically writes a
 * file into the device's cache folder, hands it to the engine's uploadFile, disturbs the
 * connection, and then waits until the person's library at the service has the expected state.
 * Retries are hurried by switching the device offline and online again.
 */
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { md5 } from '../../core/md5';
import { MILLIS_IN_ONE_DAY } from '../../core/time';
import { cachePath } from '../../host/browser/resourceCache';
import { NetworkFailure } from '../../host/types';
import { type TestService, testService } from '../../noteservice/testClient';
import { type Device, person, until } from './testClient';

vi.setConfig({ testTimeout: 30_000, hookTimeout: 30_000 });
let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());

const picture = new TextEncoder().encode('a picture');
const hash = md5(picture);
const content = `<qd-note><qd-media type="image/png" hash="${hash}"/></qd-note>`;
/**
 * Adds two readers to a device. Both ask the data layer by GraphQL, so they show what a user would
 * see, not what the service has stored.
 */
async function withPictures(device: Promise<Device>) {
  const client = await device;
  const attachments = async (note: string) =>
    (
      await client.read<{ attachments: { id: string; isActive: boolean; data: { url: string } }[] }>(
        `Note(id: "${note}") { attachments { id isActive data { url } } }`,
      )
    ).attachments;
  const thumbnail = async (note: string) =>
    (await client.read<{ thumbnailUrl: string }>(`Note(id: "${note}") { thumbnailUrl }`)).thumbnailUrl;
  return { ...client, attachments, thumbnail };
}

// Follows one picture from the phone, through the service, to a tablet. The id that uploadFile
// gives must stay the same at each place.
test('a picture taken offline shows at once, arrives once, and opens on the other device', async () => {
  const { library, device } = person(running);
  const phone = await withPictures(device());
  const note = await phone.run('noteCreate(label: "Plan", noteContent: "<qd-note></qd-note>")');
  await until('the note has arrived', () => library.table('note').has(note));

  phone.host.setOnline(false);
  await phone.host.files.write('cache/taken.png', picture);
  const file = { path: 'cache/taken.png', mime: 'image/png', filename: 'taken.png' };
  const upload = () => phone.assembled.engine.uploadFile({ ...file, parentID: note, parentType: 'Note' });
  const { uploadedNodeID } = await upload();
  // The same file for the same note gives the same id again instead of a second attachment, so a
  // repeated call does no harm.
  expect((await upload()).uploadedNodeID).toBe(uploadedNodeID);
  // With the original gone, the picture can be shown only if uploadFile has kept a copy of its
  // own.
  await phone.host.files.unlink('cache/taken.png');
  await phone.run('noteSetContent', { note, noteContent: content });
  const [shown] = await phone.attachments(note);
  expect(shown).toMatchObject({ id: uploadedNodeID, isActive: true });
  // The address shown for the attachment must already lead to the bytes in the local cache, as the
  // phone is offline and can't fetch them.
  expect(phone.host.files.all.get(cachePath(shown!.data.url))).toEqual(picture);
  expect(await phone.thumbnail(note)).toBe(shown!.data.url);

  // The service has the file, but its answer gets lost.
  running.service.switches.next('upload', { drop: 'after' });
  // Going offline and online makes the device try again at once. The check on the content comes
  // last, so each round that fails has already started the next attempt.
  await until('the text has arrived', () => {
    phone.host.setOnline(false);
    phone.host.setOnline(true);
    return library.note(note).content === content;
  });
  // Exactly one resource, although the upload was repeated after its lost answer.
  expect(library.note(note).resources).toEqual([uploadedNodeID]);
  expect(library.resource(uploadedNodeID)).toMatchObject({ hash, active: true, mime: 'image/png' });

  // While offline, the thumbnail was the picture itself. Once the note is at the service, its
  // address changes to one that the service draws.
  await expect.poll(() => phone.thumbnail(note)).toContain('thm/note');

  const tablet = await withPictures(device());
  const [there] = await tablet.attachments(note);
  expect(there).toMatchObject({ id: uploadedNodeID, isActive: true });
  const url = there!.data.url;
  await tablet.host.resourceCache.fetchResource(url, false);
  expect(tablet.host.files.all.get(cachePath(url))).toEqual(picture);
});

// When two texts collide, one goes into a second note, along with its picture. That file can't be
// fetched here, and neither text may be lost because of it.
test('two texts for one note are both kept though a file of theirs has gone from the service', async () => {
  const { library, device } = person(running);
  const note = library.createNote({ seed: 'n', title: 'Ferry', content: '<qd-note></qd-note>' }).guid;
  library.addResource({ noteGuid: note, data: picture, mime: 'image/png', attributes: {} });
  library.updateNote({ guid: note, content });
  const phone = await device();
  phone.host.setOnline(false);
  const mine = content.replace('<qd-note>', '<qd-note>Mine');
  await phone.run('noteSetContent', { note, noteContent: mine, prevNoteHash: md5(content) });
  const theirs = content.replace('<qd-note>', '<qd-note>Theirs');
  library.updateNote({ guid: note, content: theirs });
  const { http } = phone.host;
  const { request } = http;
  // Downloads are answered with 404 while calls by other methods pass unchanged, so synchronizing
  // works but the picture can't be read.
  http.request = async (asked) => {
    const answer = await request(asked);
    return asked.method === 'GET' ? { ...answer, status: 404 } : answer;
  };
  phone.host.setOnline(true);
  await until('my text has arrived', () => library.note(note).content === mine);
  const texts = [...library.table<{ content: string }>('note').values()].map((each) => each.content);
  expect(texts.sort()).toEqual([mine, theirs]);
});

test('a picture that is too much for the network holds up nothing, and comes when it can', async () => {
  const { library, device } = person(running);
  const [album, old] = ['Album', 'Old'].map(
    (title) => library.createNote({ seed: title, title, content: '<qd-note></qd-note>' }).guid,
  ) as [string, string];
  const phone = await device();
  const { http, files } = phone.host;
  const { request } = http;
  let isSlow = true;
  // Only the upload address fails, with the error of a network that gives no answer. `isSlow` is
  // read at each request, so setting it to false later lets the same picture through.
  http.request = async (asked) => {
    if (isSlow && asked.url.includes('/upload?')) throw new NetworkFailure('No answer in time', asked.url);
    return request(asked);
  };
  await files.write('cache/taken.png', picture);
  const file = { path: 'cache/taken.png', mime: 'image/png', filename: 'taken.png' };
  for (const parentID of [old, album])
    await phone.assembled.engine.uploadFile({ ...file, parentID, parentType: 'Note' });
  // One request changes the album, makes a new note and removes the old one for good. The old note
  // also has an upload waiting, which must not hold up its deletion.
  await phone.ask(
    `mutation ($content: String!) {
      noteSetContent(note: "${album}", noteContent: $content) { result }
      noteCreate(label: "New", noteContent: "<qd-note></qd-note>") { result }
      noteDelete(note: "${old}") { success }
      noteExpunge(note: "${old}") { success }
    }`,
    { content },
  );
  const titles = () => [...library.table<{ title: string }>('note').values()].map(({ title }) => title);
  await until('the rest has arrived', () => library.note(album).content === content && titles().length === 2);
  // The two that are left are the album and the new note. A copy made because of the stuck upload
  // would be a third title.
  expect(titles()).toEqual(['Album', 'New']);

  isSlow = false;
  await until('the picture has arrived', () => {
    phone.host.setOnline(false);
    phone.host.setOnline(true);
    return library.note(album).resources.length;
  });
  expect(library.resource(library.note(album).resources[0]!).active).toBe(true);
  expect(titles()).toEqual(['Album', 'New']);
});

test('a photo that the system has cleared away before it was sent makes no second note', async () => {
  const { library, device } = person(running);
  const { run, ask, assembled, host } = await device();
  host.setOnline(false);
  const note = await run('noteCreate(label: "Plan", noteContent: "<qd-note></qd-note>")');
  await host.files.write('cache/taken.png', picture);
  const file = { path: 'cache/taken.png', mime: 'image/png', filename: 'taken.png' };
  await assembled.engine.uploadFile({ ...file, parentID: note, parentType: 'Note' });
  // Clears all files of the device, including any copy that uploadFile has made, so there is
  // nothing left to send.
  host.files.all.clear();
  host.setOnline(true);
  const refused = () => ask('{ RefusedMutations { mutationName label } }');
  // The upload has to end up among the refused changes, where it can be seen, instead of being
  // tried for ever.
  await expect
    .poll(refused)
    .toEqual({ RefusedMutations: [{ mutationName: 'attachmentCreateInternal', label: 'taken.png' }] });
  const notes = [...library.table<{ title: string }>('note').values()];
  expect(notes.map(({ title }) => title)).toEqual(['Plan']);
});

test('the film of a note that was deleted for good leaves the device after two weeks', async () => {
  const { library, device } = person(running);
  const noteID = library.createNote({ title: 'Film', content: '<qd-note></qd-note>' }).guid;
  const { restart, sync, assembled, ask, host } = await device();
  const { all } = host.files;
  await host.files.write('cache/taken.png', picture);
  const file = { path: 'cache/taken.png', mime: 'image/png', filename: 'taken.png' };
  await assembled.engine.uploadFile({ ...file, parentID: noteID, parentType: 'Note' });
  await host.files.unlink('cache/taken.png');
  await until('the film has arrived', () => library.note(noteID).resources.length);
  await ask(
    `mutation { noteDelete(note: "${noteID}") { success } noteExpunge(note: "${noteID}") { success } }`,
  );
  await until('the note is gone', () => !library.table('note').has(noteID));
  await sync();
  await assembled.close();
  // Looks for the bytes by their hash, so it finds the film under any file name.
  const isThere = () => [...all.values()].some((content) => md5(content) === hash);
  expect(isThere()).toBe(true);

  // The argument still reads the real time through the new spy, and from then on the clock stands
  // at that time plus 15 days, one more than the two weeks.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 15 * MILLIS_IN_ONE_DAY);
  onTestFinished(() => void vi.restoreAllMocks());
  // The film was still there when the layer closed, so it is the next start that has to remove it.
  await restart();
  await until('the film is gone', () => !isThere());
});
