/*
 * Runs plans through a real `ThriftGraphInterface` against a test service, then looks at what is
 * left in the graph. The service is shared by all tests, but each gets a new user, device and
 * interface. Uploads go to a stub that a test can make fail through `upload`, and converters
 * replaced through `override` are reset after each test.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { RetryError } from '../../core/errors';
import { type TestDevice, type TestService, testDevice, testService, trc } from '../../test/device';
import { PERSONAL_USER_CONTEXT as personal, VAULT_USER_CONTEXT as vault } from '../contracts/constants';
import type { ExecutionResult, GraphChangeOp, NodeRef, PendingMutation } from '../contracts/graph';
import { OfflineContentStrategy } from '../contracts/plugins';
import { createEntity } from '../engine/graph/nodes';
import { ErrorWithCleanup } from './errorWithCleanup';
import { ThriftGraphInterface } from './executor';
import { getNodeConverter, testOverrideConverters, testResetConverters } from './registry';
import type { NodeConverter } from './types';

let service: TestService;
let device: TestDevice;
let uploads: string[];
let upload: (id: string) => void;
let graph: ThriftGraphInterface;
beforeAll(async () => {
  service = await testService();
});
afterAll(() => service.close());
beforeEach(async () => {
  device = await testDevice(service, service.newUser());
  uploads = [];
  upload = () => {};
  // The hook runs before the id is noted, so an upload that throws leaves no trace in `uploads`.
  const stage = async (_trc: unknown, id: string) => {
    upload(id);
    uploads.push(id);
  };
  graph = new ThriftGraphInterface({
    graphStorage: device.store,
    thriftComm: device.thriftComm,
    localSettings: device.localSettings,
    offlineContentStrategy: OfflineContentStrategy.NONE,
    stagedBlobManager: {
      uploadStagedBlob: stage,
      uploadStagedFile: stage,
      async copyFile() {},
      async stageCopy() {},
      async dropStagedBlob() {},
    },
    async keepFile() {},
    vaultUserProvider: { getVaultUserID: () => 9 },
    dispatchCustomCommand: async () => {},
  });
});
afterEach(testResetConverters);

/**
 * It has no `params`, so it doesn't suit changes that read them: updating a note without giving a
 * label would fail on `params.isForWords`.
 */
const mutation = { mutationID: 'm' } as PendingMutation;
const run = (ops: GraphChangeOp[], lateOps?: GraphChangeOp[]) => {
  const plan: ExecutionResult = { results: { result: 'x' }, ops, ...(lateOps && { lateOps }) };
  return graph.runExecutionPlan(trc(), mutation, plan);
};
/**
 * The last entry of `id` is the owner. User 1 isn't the vault user 9, so these nodes are created
 * in the personal context.
 */
const made = (type: string, id: string): GraphChangeOp => ({
  changeType: 'Node:CREATE',
  node: createEntity(device.store.config.nodeTypes[type], { id, type }, { label: id }, 1),
  id: ['seed', id, 1, 1],
});
const file = (stagedBlobID: string): GraphChangeOp => ({
  changeType: 'Blob:UPLOAD',
  stagedBlobID,
  id: ['seed', 'r', 1, 1],
  remoteFields: {},
});
const exists = async (ref: NodeRef) => (await device.store.getNode(trc(), null, ref)) !== null;
/** Replaces some operations of a converter. */
const override = (type: string, more: Partial<NodeConverter>) =>
  testOverrideConverters({ [type]: { ...getNodeConverter('Stack')!, nodeType: type as never, ...more } });

test('late records wait until the others are committed, and fail by themselves', async () => {
  upload = () => {
    throw new RetryError('not staged yet', 5);
  };
  // `ops` are committed in a transaction of their own before `lateOps` begin. The late upload then
  // fails before the second transaction opens, so `Stack:a` stays and `Stack:b` is never created.
  await expect(run([made('Stack', 'Stack:a')], [file('f'), made('Stack', 'Stack:b')])).rejects.toThrow(
    'not staged',
  );
  expect(await exists({ id: 'Stack:a', type: 'Stack' })).toBe(true);
  expect(await exists({ id: 'Stack:b', type: 'Stack' })).toBe(false);
  upload = () => {};
  await expect(run([file('f'), made('Stack', 'Stack:b')])).resolves.toEqual({ result: 'x' });
  // One entry for two attempts, since the first threw before it was noted.
  expect(uploads).toEqual(['f']);
});

test('a converter may clean up and fail; any other failure leaves nothing written', async () => {
  await run([made('Stack', 'Stack:a')]);
  // Deletes the node first and throws afterwards, so the two errors differ only in whether that
  // deletion survives.
  const remove = (error: Error): Partial<NodeConverter> => ({
    async updateToService(t, { graphTransaction }, _context, id) {
      await graphTransaction.deleteNode(t, personal, { id, type: 'Stack' });
      throw error;
    },
  });
  const ref = { id: 'Stack:a', type: 'Stack' };
  const change: GraphChangeOp = { changeType: 'Node:UPDATE', nodeRef: ref, node: { label: 'x' } };
  override('Stack', remove(new Error('plain')));
  // A plain error leaves the transaction callback as a rejection, and the deletion is rolled back
  // with it.
  await expect(run([change])).rejects.toThrow('plain');
  expect(await exists(ref)).toBe(true);
  override('Stack', remove(new ErrorWithCleanup(new Error('no access'))));
  // Here the callback returns `actualErr` instead of throwing, so the deletion is committed and
  // the error is thrown only afterwards. Returning also ends the loop over the changes, which is
  // why `Stack:later` isn't created.
  await expect(run([change, made('Stack', 'Stack:later')])).rejects.toThrow('no access');
  expect(await exists(ref)).toBe(false);
  expect(await exists({ id: 'Stack:later', type: 'Stack' })).toBe(false);
});

test('advice is followed three times, then the failure stands', async () => {
  let tries = 0;
  override('Tag', {
    async createOnService() {
      tries++;
      throw new Error('no');
    },
    // The copy is no smaller than the operation it replaces (both have size 0), so each one counts
    // towards `REPLACEMENTS`. That makes one first try and three replacements; the fourth failure
    // is thrown without asking for advice.
    handleErrorToService: async (_trc, _error, _params, op) => ({ ...op }),
  });
  await expect(run([made('Tag', 't')])).rejects.toThrow('no');
  expect(tries).toBe(4);
});

test('the context of a change follows who or what it belongs to', async () => {
  const contextOf = (ref: NodeRef | number | null) => graph.getNodeBestSyncContext(trc(), device.store, ref);
  // Null means the vault if the store has metadata for it, and this user has none.
  expect(await contextOf(null)).toBe(personal);
  expect(await contextOf(9)).toBe(vault);
  expect(await contextOf(1)).toBe(personal);
  // An unknown node gives an empty string instead of an error; removal relies on this to skip
  // nodes that are already deleted.
  expect(await contextOf({ id: 'none', type: 'Note' })).toBe('');
  const [notebook] = await device.all('Notebook');
  expect(await graph.fetchNodeField(trc(), notebook!, 'label')).toBe('My notebook');
  expect(await graph.fetchNodeField(trc(), notebook!, 'no.such.field')).toBeNull();
});
