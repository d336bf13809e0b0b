/*
 * Runs a NoteEditorResourceManager against a test host and a test data layer, and checks
 * downloads, the making of editor resources, uploads, and the counting of limits. Each test has a
 * device and a manager of its own. Downloads move only when a test emits cache events on the
 * device, and uploads end as the replaced `connector.uploadFile` says. The spy on limit events is
 * shared by the tests and cleared before each.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { MultiError, ServiceError } from '../../../core/errors';
import { toHex } from '../../../core/hex';
import { ResourceCacheEventNotification } from '../../../host/types';
import { setHost } from '../../base/host';
import { testHost } from '../../base/testHost';
import { connector } from '../../data/client';
import * as events from '../../data/events';
import { testDataLayer } from '../../data/testDataLayer';
import type { AttachmentRecord } from './documents';
import { mimeOfFile, validateMime } from './mimeTypes';
import { type DownloadUpdate, NoteEditorResourceManager } from './NoteEditorResourceManager';

/**
 * A change replaces whole fields: whoever gives `data` has to give url, hash and size together.
 */
const record = (change: Partial<AttachmentRecord> = {}): AttachmentRecord => ({
  id: 'a',
  mime: 'image/png',
  filename: 'map.png',
  width: 4,
  height: 3,
  applicationDataKeys: [],
  data: { url: 'qd-cache://a', hash: 'hash', size: 7 },
  ...change,
});
/**
 * Has the same url and hash as `record()`, so the results for a record can be compared with it.
 */
const image = { url: 'qd-cache://a', hash: 'hash' };

let device: ReturnType<typeof testHost>;
let manager: NoteEditorResourceManager;
/**
 * Replaced once for all tests, so that no limit event is really recorded; only the calls are
 * looked at.
 */
const limits = vi.spyOn(events, 'recordLimitErrorEvents').mockImplementation(() => {});
// The order matters: the host is set before the manager is made, so that the manager listens to
// the device whose events the test emits.
beforeEach(() => {
  device = testHost();
  setHost(device.host);
  manager = new NoteEditorResourceManager({ noteID: 'n', listenToCache: true, reportsLimitErrors: true });
  limits.mockClear();
});
// Ends the listening even if the test did so itself, as the one about downloads that can't be
// heard of does. A second removal has to do no harm.
afterEach(() => manager.removeEmitterListener());

// Both halves around the slash are needed, and parameters such as a charset make a type improper
// here, while `mimeOfFile` below accepts and cuts them off.
test.each([
  ['a/b', true],
  ['image/svg+xml', true],
  ['image', false],
  ['image/', false],
  ['text/plain; charset=utf-8', false],
])('%s is a proper type: %s', (mime, isValid) => expect(validateMime(mime)).toBe(isValid));

// A type that says something wins over the name's ending, as with log.txt, which stays text/csv.
// The ending decides if the type is empty or just application/octet-stream, which is also the last
// resort.
test.each([
  ['IMG_1.HEIC', '', 'image/heic'],
  ['plan.pdf', 'application/octet-stream', 'application/pdf'],
  ['log.txt', 'text/csv; charset=utf-8', 'text/csv'],
  ['log', '', 'application/octet-stream'],
])('a file %s of type "%s" is %s', (name, said, mime) => expect(mimeOfFile(name, said)).toBe(mime));

test('all who wait for a file hear of the one end of its one download, and the page of its course', async () => {
  // Starting does nothing here, so the download goes on only through the events that `tell` emits.
  const start = vi.spyOn(device.host.resourceCache, 'downloadAndCacheURL').mockImplementation(() => {});
  const updates: DownloadUpdate[] = [];
  manager.downloadProgressUpdateHandler = (update) => void updates.push(update);
  const tell = (event: object) =>
    device.host.events.emit(ResourceCacheEventNotification, { url: image.url, ...event });
  const both = Promise.allSettled([manager.downloadResource(image), manager.downloadResource(image)]);
  // The start comes a while after the calls, so the events have to wait for it. Two callers lead
  // to one start.
  await expect.poll(() => start.mock.calls).toHaveLength(1);
  // With a total of 0 no share can be worked out, so the update has no progress. The next event
  // gives 1 / 4 = 0.25.
  tell({ type: 'downloading', downloaded: 1, total: 0 });
  tell({ type: 'downloading', downloaded: 1, total: 4 });
  tell({ type: 'download-error' });
  expect((await both).map((end) => end.status === 'rejected' && end.reason.message)).toEqual([
    'Download error',
    'Download error',
  ]);
  // Three events make three updates, though two callers were waiting: the page is told once for
  // each event, not for each caller.
  expect(updates).toEqual([
    { hash: 'hash', state: 'loading' },
    { hash: 'hash', state: 'loading', progress: 0.25 },
    { hash: 'hash', state: 'error' },
  ]);

  // This one was begun elsewhere, and ends before that is known.
  vi.spyOn(device.host.resourceCache, 'isDownloadingURL').mockImplementation(async () => {
    // The end is told before the answer is given. The manager must be listening by the time it
    // asks, or the `await` below would never come back.
    tell({ type: 'finished-downloading' });
    return true;
  });
  await manager.downloadResource(image);
  // Still the one start from above, since a download that runs already isn't begun again.
  expect(start).toHaveBeenCalledTimes(1);
});

test('a manager that can’t hear of the end of a download begins none', async () => {
  // Begun while the manager still listens. Without its listener it could never hear of the end, so
  // the promise has to fail rather than stay open.
  const waiting = manager.downloadResource(image);
  manager.removeEmitterListener();
  await expect(waiting).rejects.toThrow();
  await expect(manager.downloadResource(image)).rejects.toThrow('Manager not setup for downloadResource');
});

test('an attachment without a name is named by its kind, and knows the words in it', async () => {
  // Holds an entity, a nested element, and an item with nothing but x. The words come out as 'Tea
  // & Ü', with the nested text joined in, and the bare item gets empty strings and no text.
  const xml =
    '<?xml version="1.0"?><recoIndex lang="en" objID="o" recoType="printed" objWidth="9" objHeight="8">' +
    '<item x="1" y="2" w="3" h="4"><t w="90">Tea &amp; <b>Ü</b></t><t w="20">Ten</t></item><item x="5"/></recoIndex>';
  const recognition = { content: toHex(new TextEncoder().encode(xml)) };
  const applicationDataKeys = ['quilldex.handwriting'];
  // The url is in the device's cache, hence the state 'loaded' below.
  device.exchange.cached.add('qd-cache://a');
  const nameless = record({ filename: '', recognition, applicationDataKeys });
  expect(await manager.ceResources([nameless], true)).toEqual([
    {
      ...image,
      mime: 'image/png',
      isInk: true,
      filename: 'Image',
      filesize: 7,
      state: 'loaded',
      recognition: {
        lang: 'en',
        hash: 'o',
        type: 'printed',
        width: '9',
        height: '8',
        items: [
          { x: '1', y: '2', width: '3', height: '4', text: ['Tea & Ü', 'Ten'] },
          { x: '5', y: '', width: '', height: '', text: [] },
        ],
      },
    },
  ]);
  // Without a url there is nothing to be found in the cache, so the state is 'unloaded'. A type
  // that is no picture gives the name 'File'.
  const zip = record({ filename: '', mime: 'application/zip', data: { url: null, hash: 'z', size: 0 } });
  expect(await manager.commonEditorResource(zip)).toMatchObject({ filename: 'File', state: 'unloaded' });
});

test('a file that isn’t taken in keeps none of the others away, and a limit is counted once', async () => {
  // Answers for whichever id is asked, so every accepted upload gets the same url and hash.
  testDataLayer({ Attachment: ({ id }) => record({ id: id as string }) });
  const refusal = new MultiError([new ServiceError('LIMIT_REACHED', 'type=x limit=noteSizeMax')]);
  const sent: object[] = [];
  vi.spyOn(connector, 'uploadFile').mockImplementation(async (file) => {
    // Noted before the refusal is thrown, so `sent` has all four files, and the last one is at
    // index 3.
    sent.push(file);
    const name = String(file.filename);
    // Meets 'large' and 'larger', so one run has two refusals for the same limit.
    if (name.startsWith('large')) throw refusal;
    return { uploadedNodeID: name };
  });
  const files = ['one', 'large', 'larger', 'two'].map((filename) => ({
    path: `file:///${filename}`,
    mime: 'text/plain',
    filename,
    reference: `for ${filename}`,
    isInk: filename === 'two',
  }));
  // Resources keep the places of the files they came from, refused ones included, while
  // `resourceIDs` has only the accepted ones.
  const { resources, resourceIDs } = await manager.uploadResources(files, 'Plan');
  expect(resourceIDs).toEqual(['one', 'two']);
  expect(resources.map(({ state, reference }) => [state, reference])).toEqual([
    ['unloaded', 'for one'],
    ['error', 'for large'],
    ['error', 'for larger'],
    ['unloaded', 'for two'],
  ]);
  // The upload gets the path without its scheme and the note as parent. The reference isn't sent,
  // but comes back on the resource.
  expect(sent[0]).toEqual({
    path: '/one',
    mime: 'text/plain',
    filename: 'one',
    parentID: 'n',
    parentType: 'Note',
  });
  expect(sent[3]).toMatchObject({ applicationData: { 'quilldex.handwriting': '{"version":1}' } });
  // One call for two refusals.
  expect(limits.mock.calls).toEqual([['note-size']]);

  // On its way to the service an attachment is away for a moment.
  testDataLayer({ Attachment: () => null, Note: () => ({ attachments: [] }) });
  // The data layer has no attachment any more, so the answers come from what the manager remembers
  // of the upload. 'one' and 'two' share this url, and the first is given.
  expect(await manager.resourceIdForURL('qd-cache://a')).toBe('one');
  expect(await manager.ceResource('one')).toMatchObject({ hash: 'hash', url: 'qd-cache://a' });
  // A refused file is never remembered under its name.
  expect(await manager.ceResource('large')).toBeNull();
});

test('a picture that the service still had is taken in, though its new attachment is gone at once', async () => {
  testDataLayer({ Attachment: () => null });
  // Hash and url come with the upload's answer, so the resource can be made although the
  // attachment can't be read.
  vi.spyOn(connector, 'uploadFile').mockResolvedValue({
    uploadedNodeID: 'again',
    uploadedHash: 'hash',
    uploadedURL: 'qd-cache://again',
  });
  const map = { path: '/map.png', mime: 'image/png', filename: 'map.png' };
  const { resources, refused } = await manager.uploadResources([map], 'Plan');
  expect(refused).toEqual([]);
  expect(resources).toMatchObject([{ url: 'qd-cache://again', hash: 'hash', filename: 'map.png' }]);
});

// On Android only the scheme goes. On iOS escapes are decoded too, so a%20b becomes 'a b'; '%.p'
// is no proper escape, and such a path stays as it is. A path without a scheme isn't touched.
test.each([
  ['android', 'file:///100%.pdf', '/100%.pdf'],
  ['ios', 'file:///a%20b.pdf', '/a b.pdf'],
  ['ios', 'file:///100%.pdf', '/100%.pdf'],
  ['ios', '/100%.pdf', '/100%.pdf'],
] as const)('on %s, %s is the file %s', async (os, path, file) => {
  device.state.os = os;
  const upload = vi.spyOn(connector, 'uploadFile').mockResolvedValue({ uploadedNodeID: 'a' });
  // The connector is shared by all rows, and the check below expects exactly one call.
  upload.mockClear();
  await manager.uploadResources([{ path, mime: 'application/pdf', filename: '100%.pdf' }], 'Plan');
  expect(upload.mock.calls).toEqual([[expect.objectContaining({ path: file })]]);
});

// The key may be a bare name, have a value behind it, or follow a type. The last row has no type
// before `limit=` and isn't counted, unlike the refusal in the upload test above.
test.each([
  ['userUploadedLimit', 'quota'],
  ['type=x limit=userUploadedLimit', 'quota'],
  ['resourceSizeMax=5', 'note-size'],
  ['limit=noteSizeMax', undefined],
])('%s counts as the limit %s', (key, kind) => {
  expect(manager.handleResourceLimitErrors(key)).toBe(kind !== undefined);
  // An uncounted key must record nothing, not even an empty kind.
  expect(limits.mock.calls.flat()).toEqual(kind ? [kind] : []);
});

test('no copy is made of a picked file that is too large, and none stays after the run that made it', async () => {
  testDataLayer({
    Attachment: ({ id }) => record({ id: id as string }),
    me: () => ({ accountLimits: { Limits: { resourceSizeMax: 'content://plan'.length } } }),
  });
  vi.spyOn(connector, 'uploadFile').mockResolvedValue({ uploadedNodeID: 'plan' });
  const copied = vi.spyOn(device.host.resourceCache, 'moveFileToDirectory');
  const [plan, film] = ['plan', 'long film'].map((filename) => ({
    path: `content://${filename}`,
    mime: 'video/mp4',
    filename,
  }));
  // The film goes first, to show that its refusal doesn't stop the plan.
  const { refused, hasReachedLimit } = await manager.uploadResources([film!, plan!], 'Plan');
  expect([refused, hasReachedLimit]).toEqual([[film], true]);
  // The film was turned away before a copy was made.
  expect(copied.mock.calls).toEqual([[plan!.path]]);
});
