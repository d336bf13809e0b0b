/*
 * Checks how the files of notes are converted, fetched and kept offline, with a test device that
 * talks to a test service. One service runs for the whole file, while each test gets a new user
 * and device, so tests don't see each other's notes. Several tests prepare the user's library at
 * the service, let the device pull or convert it, and then compare the device's graph, its pending
 * offline records or the library itself.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { md5 } from '../../core/md5';
import { type TestDevice, type TestService, testDevice, testService, trc } from '../../test/device';
import { PERSONAL_USER_CONTEXT as personal } from '../contracts/constants';
import { OfflineContentStrategy } from '../contracts/plugins';
import { decodeAuthData } from '../service';
import { NoteConverter } from './note';
import {
  deletePendingOfflineNotebookSyncState,
  deletePendingOfflineNoteSyncState,
  getPendingOfflineNote,
  getPendingOfflineNoteIDs,
  initPendingOfflineNoteSyncStates,
  resetOfflineNbsSyncStateOnInit,
  updateContentDownloadForNote,
  updateOfflineNbsInLocalSettings,
  updatePendingOfflineNoteSyncState,
} from './offline';
import { fetchAndCacheAttachmentData, ResourceConverter } from './resource';

let service: TestService;
let user: number;
let device: TestDevice;
beforeAll(async () => {
  service = await testService();
});
afterAll(() => service.close());
beforeEach(async () => {
  user = service.newUser();
  device = await testDevice(service, user);
});
/**
 * A function and not a value, because the user is another one in each test.
 */
const library = () => service.service.library(user);
/**
 * The seed is also the content, so the file's hash is md5(seed), which is how a note's text refers
 * to it. The coordinates are 0 to show that 0 isn't taken for a missing value.
 */
const file = (noteGuid: string, seed: string) =>
  library().addResource({
    noteGuid,
    seed,
    data: new TextEncoder().encode(seed),
    mime: 'text/plain',
    attributes: { fileName: `${seed}.txt`, latitude: 0, longitude: 0 },
  });

test('the files of a note come, are shown and hidden by its text, and go', async () => {
  const body = (...hashes: string[]) =>
    `<qd-note>${hashes.map((hash) => `<qd-media hash="${hash}" type="text/plain"></qd-media>`).join('')}</qd-note>`;
  const [one, two] = [md5('one'), md5('two')];
  // Both files belong to the note, but its text names only the hash of "one". So the first is
  // listed under attachments and the second under inactiveAttachments.
  const note = library().createNote({ seed: 'n', title: 'N', content: body(one) }).guid;
  const first = file(note, 'one').guid;
  const second = file(note, 'two').guid;
  await device.pull();
  expect(await device.at('Note', note, 'attachments')).toEqual([first]);
  expect(await device.at('Note', note, 'inactiveAttachments')).toEqual([second]);
  // A place on the equator is a place.
  expect((await device.get('Attachment', first))!.NodeFields).toMatchObject({
    filename: 'one.txt',
    data: { hash: one, url: expect.stringMatching(`/shard/s1/res/${first}$`) },
    Attributes: { Location: { latitude: 0, longitude: 0, altitude: null } },
  });

  // The new text names only the second file. No command mentions the files themselves, yet after
  // the push the service and the graph must both have swapped which one is shown.
  await device.run('noteSetContent', { note, noteContent: body(two), prevNoteHash: md5(body(one)) });
  await device.push();
  expect(device.engine.refused).toEqual([]);
  expect([library().resource(first).active, library().resource(second).active]).toEqual([false, true]);
  expect(await device.at('Note', note, 'attachments')).toEqual([second]);

  // A note without that file any more; an answer that says nothing of files leaves them.
  const present = library().toService(library().note(note));
  // Converts the same note one version further on, with nothing but its list of files replaced.
  const convert = (resources: typeof present.resources) =>
    device.convert((params) =>
      NoteConverter.convertFromService(trc(), params, personal, {
        ...present,
        updateSequenceNum: present.updateSequenceNum! + 1,
        resources,
      }),
    );
  await convert(null);
  expect(await device.at('Note', note, 'attachments')).toEqual([second]);
  // Unlike null, an empty list says that the note has no files. The shown file is deleted from the
  // graph, while the first one, hidden since the text changed, stays.
  await convert([]);
  expect(await device.get('Attachment', second)).toBeNull();
  expect(await device.get('Attachment', first)).not.toBeNull();
});

test('one download serves all who ask for the data of a file', async () => {
  const note = library().createNote({ seed: 'n', title: 'N' }).guid;
  const { guid } = file(note, 'one');
  await device.pull();
  const auth = decodeAuthData((await device.metadata()).authToken ?? null);
  const { calls } = service.service;
  // The list of calls belongs to the service that all tests share, so only the difference from
  // this number means something.
  const before = calls.filter((name) => name === 'getResource').length;
  const ask = (blob: 'recognition' | 'alternateData') =>
    fetchAndCacheAttachmentData(
      trc(),
      device.thriftComm,
      auth,
      guid,
      personal,
      blob,
      device.store,
      device.localSettings,
      OfflineContentStrategy.NONE,
    );
  // Both calls start before either has an answer, so the second finds the download of the first
  // under the same guid: two requests, one more getResource. The file has neither kind of data,
  // hence null twice.
  expect(await Promise.all([ask('recognition'), ask('alternateData')])).toEqual([null, null]);
  expect(calls.filter((name) => name === 'getResource').length).toBe(before + 1);
  // Makes the next getResource fail. The error must reach the caller, and the failed download
  // mustn't stay registered, or the last request would get the same rejection instead of starting
  // a new download.
  service.service.switches.next('getResource', { drop: 'before' });
  await expect(ask('recognition')).rejects.toThrow();
  expect(await ask('recognition')).toBeNull();
});

test('text of a file that was read is kept until the service has another', async () => {
  // Without a body the key is left out altogether, like an answer that gives only the hash and the
  // size.
  const data = (hash: string, body?: string) => ({ bodyHash: hash, size: 3, ...(body && { body }) });
  const convert = (usn: number, recognition: ReturnType<typeof data>) =>
    device.convert((params) => {
      // Everything else is left to the converter's defaults. As there is no data, no url has to be
      // made for it.
      const resource = { guid: 'r', updateSequenceNum: usn, recognition } as never;
      return ResourceConverter.convertFromService(trc(), params, personal, resource);
    });
  const cached = async () => {
    const ref = { id: 'r', type: 'Attachment' };
    const field = await device.store.getNodeCachedField(trc(), null, ref, 'recognition.content');
    // A stale field counts as no text, so it makes no difference whether an outdated text is
    // removed or only marked.
    return field && !field.isStale ? field.values['recognition.content'] : null;
  };
  await convert(1, data('aa', '<x/>'));
  expect(await cached()).toBe('<x/>');
  // The same hash "aa" without a body leaves the text from version 1 in place. With "bb" in
  // version 3 that text belongs to other content and mustn't be returned.
  await convert(2, data('aa'));
  expect(await cached()).toBe('<x/>');
  await convert(3, data('bb'));
  expect(await cached()).toBeNull();
});

// ---------------------------------------------------------------------------------------------- kept offline

test('what a note kept offline still needs is noted, and its notebook shows it', async () => {
  const notebook = library().defaultNotebook.guid!;
  await updateOfflineNbsInLocalSettings(trc(), device.localSettings, user, null, notebook, true);
  const note = library().createNote({ seed: 'n', title: 'N' }).guid;
  const { guid } = file(note, 'one');
  // Converts the note as a device does that keeps only marked notebooks offline, with this
  // notebook marked.
  const convert = () =>
    device.convert(
      (params) =>
        NoteConverter.convertFromService(trc(), params, personal, library().toService(library().note(note))),
      {
        offlineContentStrategy: OfflineContentStrategy.SELECTIVE,
        nbsMarkedOffline: { [notebook]: true },
      },
    );
  await convert();
  const isDownloaded = async () => (await device.get('Notebook', notebook))!.NodeFields.contentDownloaded;
  // The device had nothing of this note, so both its content and its one file are still needed.
  // Until they are there, the notebook may not claim to be downloaded.
  expect(await getPendingOfflineNote(trc(), device.store, note)).toEqual({
    needsInit: false,
    notebookID: notebook,
    fetchContent: true,
    resources: { [guid]: 'NeedsDownload' },
  });
  expect(await isDownloaded()).toBe(false);
  // Stands in for a finished download: the content is marked as present and the pending record is
  // removed.
  await device.convert(async (_params, tx) => {
    await updateContentDownloadForNote(trc(), tx, personal, note, true);
    await deletePendingOfflineNoteSyncState(trc(), tx, note);
  });
  expect(await isDownloaded()).toBe(true);
  // The same note again needs nothing.
  await convert();
  // The file's hashes now equal those of the stored node, so the comparison in the converter finds
  // no change and no new record appears.
  expect(await getPendingOfflineNoteIDs(trc(), device.store)).toEqual([]);
});

test('another attribute of a file takes back no name that it got elsewhere', async () => {
  const note = library().createNote({ seed: 'n', title: 'N' }).guid;
  const { guid } = file(note, 'old');
  await device.pull();
  const { attributes, ...known } = library().resource(guid);
  // Renames the file at the service only. The device isn't told, and still has "old.txt".
  library().commit(() =>
    library().putResource({ ...known, attributes: { ...attributes, fileName: 'new.txt' } }),
  );
  // Has no filename, so only cameraMake is sent. Were the device's whole record sent, "old.txt"
  // would replace "new.txt".
  const change = { NodeFields: { Attributes: { cameraMake: 'Box' } } };
  await device.convert((params) => ResourceConverter.updateToService(trc(), params, personal, guid, change));
  expect(library().resource(guid).attributes).toEqual({
    ...attributes,
    fileName: 'new.txt',
    cameraMake: 'Box',
  });
});

test('interrupted downloads begin again, and an unmarked notebook needs none', async () => {
  const notebook = library().defaultNotebook.guid!;
  const note = library().createNote({ seed: 'n', title: 'N' }).guid;
  await device.pull();
  // The note is on the device before its notebook is marked, so no conversion has noted what it
  // lacks. The record made below therefore only says needsInit and lists no files yet.
  await updateOfflineNbsInLocalSettings(trc(), device.localSettings, user, null, notebook, true);
  await device.convert(async (_params, tx) => {
    const { SELECTIVE } = OfflineContentStrategy;
    await initPendingOfflineNoteSyncStates(trc(), tx, SELECTIVE, device.localSettings, user);
  });
  expect(await getPendingOfflineNote(trc(), device.store, note)).toEqual({
    needsInit: true,
    notebookID: notebook,
  });
  await device.convert(async (_params, tx) => {
    const record = {
      needsInit: false,
      notebookID: notebook,
      resources: { a: 'InProgress', b: 'NeedsDownload' } as const,
    };
    // Adds 450 records, n0 to n449, whose notes needn't exist, so that the reset has to get
    // through a long list. The first, the last and the real note are checked.
    for (let i = 0; i < 450; i++) await updatePendingOfflineNoteSyncState(trc(), tx, `n${i}`, record);
    await updatePendingOfflineNoteSyncState(trc(), tx, note, record);
  });
  // A download can't go on after a restart, so "InProgress" goes back to "NeedsDownload". What was
  // waiting already stays as it is.
  await resetOfflineNbsSyncStateOnInit(trc(), device.store);
  for (const id of ['n0', 'n449', note])
    expect((await getPendingOfflineNote(trc(), device.store, id))!.resources).toEqual({
      a: 'NeedsDownload',
      b: 'NeedsDownload',
    });
  await device.convert((_params, tx) =>
    deletePendingOfflineNotebookSyncState(trc(), tx, { id: notebook, type: 'Notebook' }),
  );
  expect(await getPendingOfflineNote(trc(), device.store, note)).toBeNull();
  expect((await device.get('Notebook', notebook))!.NodeFields.contentDownloaded).toBe(false);
});
