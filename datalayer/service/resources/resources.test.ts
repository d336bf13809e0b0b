/*
 * Drives staging, uploading, copying and caching of files against a real test service, with a fake
 * worker host and an in-memory graph store on the client side. The setup function creates an
 * account and wires one resource manager and one staged blob manager to it, so a test can stage a
 * file, send it and then look at both ends: the service's library and the local record. The
 * service is started once and shared, while accounts, stores and hosts are made anew by each call
 * of that setup. Failures are provoked by the service's switches or by taking the host offline.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { RetryError } from '../../../core/errors';
import { LogLevel, setLogLevel } from '../../../core/logger';
import { md5 } from '../../../core/md5';
import { createTraceContext } from '../../../core/trace';
import { cachePath, parseCacheUrl } from '../../../host/browser/resourceCache';
import { type FakeWorkerHost, fakeWorkerHost } from '../../../host/fake/worker';
import { openMemory } from '../../../host/worker/sqlite';
import { type TestService, testService } from '../../../noteservice/testClient';
import { serviceGuid } from '../../../protocol/ids';
import { PERSONAL_USER_CONTEXT } from '../../contracts/constants';
import type { NodeRecord } from '../../contracts/graph';
import type { GraphDatabase } from '../../contracts/plugins';
import { GraphStore } from '../../engine/graph/store';
import { coreTypes } from '../../model/types';
import { decodeAuthData, encodeAuthData } from '../auth/authData';
import { updateThriftBackoffManager } from '../calls/wrapThriftCall';
import { urlToNativeCache } from './cacheUrl';
import { NoteAttachmentUploader } from './noteAttachmentUploader';
import { convertUploadError, HalcyonResourceManager } from './resourceManager';
import { type FileConnector, ThriftStagedBlobManager } from './stagedBlobs';
import { fileHeadersFor, type NativeUploadRequest, uploadToService } from './upload';

// Several tests provoke failures on purpose, and the code under test logs some of them as errors.
setLogLevel(LogLevel.OFF);
const trc = createTraceContext('test');
const serviceHost = 'https://www.quilldex.example';
let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());
beforeEach(() => updateThriftBackoffManager(16_000));

const text = new TextEncoder().encode('a picture');
const hash = md5(text);
let people = 0;

/**
 * Without the cache, the staged blob manager gets no resource manager and holds bytes in memory.
 * The resource manager is still built and returned, but the staging code then doesn't use it.
 */
async function setUp({ withCache = true, miravaConnector = null as FileConnector | null } = {}) {
  const { service, url } = running;
  const user = service.accounts.create({ email: `p${people++}@example.com`, password: 'secret1' });
  const authStr = encodeAuthData({
    token: service.accounts.newToken(user.id, 'dev'),
    userID: user.id,
    businessID: null,
    userSlot: null,
    serviceLevel: 1,
    thriftHost: serviceHost,
    urlHost: serviceHost,
    shard: 's1',
    urls: {},
  });
  // The callbacks refer to the host that is being built. This works because they run only after
  // the assignment, and the explicit type is needed since TypeScript can't infer a constant from
  // an initializer that mentions it.
  const host: FakeWorkerHost = fakeWorkerHost({
    serviceUrl: url,
    headersFor: (key) => fileHeadersFor(host.secureStore, key),
    upload: (request, file) => uploadToService(host.http, request as unknown as NativeUploadRequest, file),
  });
  // The key has the form that a cache address carries as its token key, "auth 7" for account 7, so
  // the headers for a request can be looked up without the token being in the address.
  await host.secureStore.set(`auth ${user.id}`, authStr);
  // This is the file that the tests stage by path. Its bytes are those that the shared hash was
  // computed from.
  await host.files.write('picked.png', text);
  const files = new HalcyonResourceManager({ host, currentUserID: async () => user.id });
  const store = new GraphStore(await openMemory(), coreTypes);
  // The metadata reader gives the same answer for whatever context it is asked about, so the
  // personal context is found too. The records go to the key-value part of the store, where the
  // tests read and write them directly.
  const staged = new ThriftStagedBlobManager({
    graphStorage: {
      getSyncContextMetadata: async () => ({ userID: user.id, isVaultUser: false, authToken: authStr }),
    } as never,
    blobStorage: store.keyValues,
    resourceManager: withCache ? files : null,
    miravaConnector,
    generateResourceUrl: (_metadata, kind, guid) => `${serviceHost}/shard/s1/${kind}/${guid}`,
  });
  const library = service.library(user.id);
  const note = library.createNote({ title: 'Plan' });
  const auth = decodeAuthData(authStr);
  return { user, host, files, store, staged, library, note, auth };
}
type SetUp = Awaited<ReturnType<typeof setUp>>;
/**
 * The size is 9, the number of bytes in "a picture".
 */
const remoteFields = { filename: 'p.png', mimeType: 'image/png', hash, size: text.length };

describe('a staged attachment', () => {
  // The attachment id is derived from the seed, the user and the kind. The upload below passes the
  // same seed, which is why the resource can afterwards be looked up on the service by the id
  // computed here.
  const stage = async ({ staged, note, user }: SetUp, seed = 'seed') => {
    const id = await staged.allocStagedBlobID(trc, 'Attachment');
    const attachmentID = serviceGuid(seed, user.id, 'Resource');
    const url = await staged.stageBlobForUploadAttachment(trc, id, {
      syncContext: PERSONAL_USER_CONTEXT,
      noteID: note.guid,
      attachmentID,
      hash,
      mimeType: 'image/png',
      filePath: 'picked.png',
      takeFileOwnership: false,
    });
    return { id, url, attachmentID };
  };
  const send = ({ staged, auth }: SetUp, id: string) =>
    staged.uploadStagedBlob(trc, id, {
      auth,
      syncContext: PERSONAL_USER_CONTEXT,
      serviceGuidSeed: 'seed',
      remoteFields,
    });

  test('shows before it is sent, arrives under its id, and leaves no record', async () => {
    const at = await setUp();
    const { id, url, attachmentID } = await stage(at);
    // The address isn't null here because a cache is present, and the content is readable before
    // anything was sent.
    await expect(
      at.files.getResourceContent(trc, { parentID: at.note.guid, hash, remoteUrl: url! }),
    ).resolves.toEqual(text);
    await send(at, id);
    expect(at.library.resource(attachmentID)).toMatchObject({
      hash,
      mime: 'image/png',
      noteGuid: at.note.guid,
    });
    await expect(at.store.keyValues.getValue(trc, null, 'StagedBlobs', id)).resolves.toBeNull();
    // A second send finds no record and returns without an error, so repeating a finished upload
    // does no harm.
    await send(at, id);
  });
  test('is kept when the upload fails, and sent once when only the answer was lost', async () => {
    const at = await setUp();
    const { id } = await stage(at);
    // The record is deleted only after a successful send, so the failed try leaves it in place and
    // the next one can use it.
    running.service.switches.next('upload', { status: 503 });
    await expect(send(at, id)).rejects.toMatchObject({ name: 'RetryError', message: 'http.503' });
    // The service handles this upload but its answer is lost. The client sees a broken connection,
    // which is reported as a failure of the service.
    running.service.switches.next('upload', { drop: 'after' });
    await expect(send(at, id)).rejects.toMatchObject({ name: 'RetryError', reason: 'SERVICE_FAILED' });
    // The third try meets the resource that the second one created. That conflict counts as
    // success, so the note ends up with one resource instead of two.
    await send(at, id);
    expect(at.library.note(at.note.guid).resources).toHaveLength(1);
  });
  test('of a copied note is fetched when its source could not be copied at once', async () => {
    const at = await setUp();
    const { id, attachmentID } = await stage(at);
    await send(at, id);
    const source = {
      parentID: at.note.guid,
      hash,
      remoteUrl: `${serviceHost}/shard/s1/res/${attachmentID}`,
    };
    // Removing the local file forces the copy to go to the network, and being offline then makes
    // that fetch fail.
    await at.files.deleteResource(trc, source);
    at.host.setOnline(false);
    const copy = await at.staged.allocStagedBlobID(trc, 'Attachment');
    const other = at.library.createNote({ title: 'Copy' });
    // Staging doesn't reject when the copy fails. It returns null, as nothing can be shown yet,
    // and keeps the source in the record for the upload.
    await expect(
      at.staged.stageBlobForUploadAttachment(trc, copy, {
        syncContext: PERSONAL_USER_CONTEXT,
        noteID: other.guid,
        attachmentID: 'new',
        hash,
        mimeType: 'image/png',
        source,
        takeFileOwnership: false,
      }),
    ).resolves.toBeNull();
    const upload = () =>
      at.staged.uploadStagedBlob(trc, copy, {
        auth: at.auth,
        syncContext: PERSONAL_USER_CONTEXT,
        serviceGuidSeed: 'copy',
        remoteFields,
      });
    // The copy isn't given up while the service can't be reached.
    await expect(upload()).rejects.toBeInstanceOf(RetryError);
    // Once online, the upload sees that the target file is missing, fetches the source, copies it
    // and sends it.
    at.host.setOnline(true);
    await upload();
    expect(at.library.note(other.guid).resources).toHaveLength(1);
  });
});

describe('a staged file of another node', () => {
  // The mock is shared by both tests of this group and isn't reset. The count of one holds because
  // the first test runs before anything else has called it.
  const sent = vi.fn(async () => ({}));
  const fields = { parentType: 'Board', parentID: 'b', parentOwnerID: 7 };
  const send = ({ staged, auth }: SetUp, id: string) =>
    staged.uploadStagedFile(trc, id, { auth, seed: 's', remoteFields: fields });
  test('is sent once', async () => {
    // With no cache, the bytes stay in the manager's memory under the blob id.
    const at = await setUp({ withCache: false, miravaConnector: { uploadFileToService: sent } });
    const id = await at.staged.allocStagedBlobID(trc, 'Board');
    const file = {
      parentID: 'b',
      hash,
      remoteUrl: '/v1/f/x',
      mimeType: 'image/png',
      takeFileOwnership: false,
    };
    // A path alone can't be read without a cache. The refusal comes before the record is changed,
    // so the same id can still be staged with data below.
    await expect(at.staged.stageBlobForUpload(trc, id, { ...file, filePath: 'x' })).rejects.toMatchObject({
      name: 'MissingParameterError',
    });
    await at.staged.stageBlobForUpload(trc, id, { ...file, fileData: text });
    await send(at, id);
    // The first send removed the record, so this one returns early and the connector isn't called
    // again.
    await send(at, id);
    expect(sent).toHaveBeenCalledTimes(1);
    expect(sent).toHaveBeenCalledWith(trc, at.auth, 'Board', 'b', 's', text, 7);
    // A finished id is no longer allocated, and staging it again is refused.
    await expect(at.staged.stageBlobForUpload(trc, id, file)).rejects.toThrow('must be allocated');
  });
  test('that never got staged is given up after ten minutes', async () => {
    const at = await setUp({ miravaConnector: { uploadFileToService: sent } });
    // Writes the record directly, because allocating an id would stamp it with the current time
    // and the test needs an older one.
    const unstaged = (id: string, minutes: number) =>
      at.store.keyValues.transact(trc, 'test', (tx) =>
        tx.setValue(trc, 'StagedBlobs', id, {
          id,
          type: 'Board',
          timestamp: Date.now() - minutes * 60_000,
          resourceRef: null,
        }),
      );
    // Nine minutes is within the limit of ten, so the upload asks to be tried again in 500
    // milliseconds.
    await unstaged('young', 9);
    await expect(send(at, 'young')).rejects.toMatchObject({ name: 'RetryError', timeout: 500 });
    // Eleven minutes are 660,000 milliseconds, more than the limit of 600,000, so waiting ends
    // with a final error.
    await unstaged('old', 11);
    await expect(send(at, 'old')).rejects.toThrow('File never got staged');
  });
});

describe('attaching a file to a note', () => {
  const attach = async (
    at: SetUp,
    attachments: Record<string, { hash: string; size: number }>,
    answer?: string,
  ) => {
    const edges = (ids: string[]) => Object.fromEntries(ids.map((id) => [id, { dstID: id }]));
    // Echoes the second part of the generated id as the id of the new node, as if the mutator had
    // accepted it. A given answer replaces it to imitate a mismatch.
    const runMutator = vi.fn(
      async (_trc: unknown, _name: string, { attachmentGenID }: Record<string, unknown>) => ({
        results: { result: answer ?? (attachmentGenID as string[])[1] },
        ops: [],
      }),
    );
    // Just enough of a database for the uploader. The attachments hang on the inactive port but
    // have version 0, which makes them count as present when the content is compared.
    const db = {
      async getNodeWithoutGraphQLContext(_trc: unknown, { id, type }: { id: string; type: string }) {
        if (type === 'Attachment') return { id, version: 0, NodeFields: { data: attachments[id] } };
        if (id !== at.note.guid) return null;
        return { outputs: { inactiveAttachments: edges(Object.keys(attachments)) } } as unknown as NodeRecord;
      },
      getBestSyncContextForNode: async () => PERSONAL_USER_CONTEXT,
      getSyncContextMetadataWithoutGraphQLContext: async () => ({ userID: at.user.id }),
      runMutator,
    } as unknown as GraphDatabase;
    const uploader = new NoteAttachmentUploader(at.files, () => at.staged);
    const file = {
      path: 'picked.png',
      mime: 'image/png',
      filename: 'p.png',
      parentID: at.note.guid,
      parentType: 'Note',
    };
    const info = await uploader.getHashAndSize(trc, file);
    return { runMutator, result: await uploader.doFileUpload(trc, db, file, info.hash, info.size) };
  };
  test('makes a new attachment under the id it was staged with, and says where its file is', async () => {
    const at = await setUp();
    // The existing attachment has the same hash but size 1 instead of 9. Both must match, so a new
    // attachment is made.
    const { result, runMutator } = await attach(at, { other: { hash, size: 1 } });
    const [, name, params] = runMutator.mock.calls[0]!;
    expect(name).toBe('attachmentCreateInternal');
    expect(params.attachmentGenID).toEqual([expect.any(String), result.uploadedNodeID, String(at.user.id)]);
    expect(result).toMatchObject({ uploadedNodeType: 'Attachment', uploadedHash: hash });
    // The file lies in the cache under the returned address although nothing has been uploaded
    // yet.
    expect(at.host.files.all.get(cachePath(result.uploadedURL!))).toEqual(text);
    await expect(attach(at, {}, 'another')).rejects.toThrow('does not match the ID passed in');
  });
  test('finds what the note has already', async () => {
    // Hash and size both match, so the known id is returned and no mutator runs.
    const { result, runMutator } = await attach(await setUp(), { known: { hash, size: text.length } });
    expect(result.uploadedNodeID).toBe('known');
    expect(runMutator).not.toHaveBeenCalled();
  });
});

describe('files and addresses', () => {
  test('a cache address names the account, never its token', () => {
    // The address has its own query and an escaped plus sign, so the round trip shows that nested
    // characters survive being packed into another address.
    const url = 'https://a.example/shard/s1/res/x?a=1&b=%2B';
    const address = urlToNativeCache('note+1', null, url, '7');
    // A missing hash is replaced by the hash of the address itself.
    expect(parseCacheUrl(address)).toEqual({ tokenKey: 'auth 7', name: 'note+1', hash: md5(url), url });
    // Without a user there is no token key to name, so the plain address comes back.
    expect(urlToNativeCache('n', 'h', url, null)).toBe(url);
    expect(urlToNativeCache('n', 'h', '', '7')).toBe('');
  });
  test('a download keeps no error page, and a signed-out account no files', async () => {
    const { files, host, note, user } = await setUp();
    const { filePath, mimeType } = await files.downloadUrl(trc, `${serviceHost}/privacy`);
    expect(mimeType).toContain('text/html');
    await expect(host.files.exists(filePath)).resolves.toBe(true);
    await expect(files.downloadUrl(trc, `${serviceHost}/nowhere`)).rejects.toMatchObject({ status: 404 });
    await expect(files.downloadUrl(trc, 'file:///etc/passwd')).rejects.toThrow('Only web addresses');
    // The remote address is only part of the file's identity here; the content comes from the
    // local path.
    const ref = { parentID: note.guid, hash, remoteUrl: 'https://a.example/x' };
    await files.stageResourceForUpload(trc, { ...ref, filePath: 'picked.png' });
    await files.deleteCacheForUser(trc, user.id);
    await expect(files.hasResource(trc, ref)).resolves.toBe(false);
    await expect(files.getFileInfo(trc, 'picked.png', text)).rejects.toThrow('not in-memory data');
    await expect(files.getFileInfo(trc, '')).rejects.toMatchObject({ name: 'MissingParameterError' });
  });
  test('failures of an upload are those of a call', () => {
    // Upload errors arrive as plain objects, not as error instances. The status nested in them has
    // to end up in the cause, where errors of ordinary calls carry it.
    const http = { masterType: 'TransportException', causeType: 'HTTPException', causeStatusCode: 503 };
    expect(convertUploadError(http)).toMatchObject({ cause: { status: 503 } });
    expect(convertUploadError({ masterType: 'QDRSUserException', errorCode: 6 })).toMatchObject({
      name: 'QDRSUserException',
      errorCode: 6,
    });
    const unknown = { masterType: 'Other' };
    // An unrecognized error is passed on as the very same object, so nothing in it is lost.
    expect(convertUploadError(unknown)).toBe(unknown);
  });
});
