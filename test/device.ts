/*
 * Provides a device without a browser: the data layer's own store, mutation engine and converters
 * on a database in memory, talking over HTTP to a note service in a temporary directory. Mutations
 * apply locally and wait; push opens the way for them, while pull fetches the service's chunks,
 * converts them and moves a counter on. Thus a test decides in which order two devices meet. A
 * service comes first, since a device takes its address and account from it, and is closed last,
 * after the devices' engines have been stopped.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { LogLevel, setLogLevel } from '../core/logger';
import { createTraceContext } from '../core/trace';
import { type CoreEntityType, PERSONAL_USER_CONTEXT } from '../datalayer/contracts/constants';
import type { GraphTransaction, LocalSettings } from '../datalayer/contracts/graph';
import { OfflineContentStrategy } from '../datalayer/contracts/plugins';
import type { ThriftComm } from '../datalayer/contracts/stores';
import { getBestSyncContextForNode } from '../datalayer/convert/contexts';
import { ThriftGraphInterface } from '../datalayer/convert/executor';
import { initAccountLimitsNode } from '../datalayer/convert/limits';
import { NoteConverter } from '../datalayer/convert/note';
import { NotebookConverter } from '../datalayer/convert/notebook';
import { makeConverterParams } from '../datalayer/convert/params';
import { onNodeDeleted } from '../datalayer/convert/registry';
import { SavedSearchConverter } from '../datalayer/convert/savedSearch';
import { ShortcutConverter } from '../datalayer/convert/shortcut';
import { TagConverter } from '../datalayer/convert/tag';
import type { ConverterParams } from '../datalayer/convert/types';
import { convertUserFromService } from '../datalayer/convert/user';
import { GraphStore } from '../datalayer/engine/graph/store';
import { MutationEngine } from '../datalayer/engine/mutations/mutationEngine';
import { coreMutators, coreRules } from '../datalayer/model/mutators';
import { coreTypes } from '../datalayer/model/types';
import {
  decodeAuthData,
  encodeAuthData,
  httpProtocol,
  idSource,
  makeThriftComm,
  type ServiceUrls,
  ThriftRemoteMutationExecutor,
} from '../datalayer/service';
import { processSyncUpdates } from '../datalayer/sync/chunks';
import { fakeWorkerHost } from '../host/fake/worker';
import { openMemory } from '../host/worker/sqlite';
import { startNoteService } from '../noteservice';
import { SHARD } from '../noteservice/accounts/sessions';

setLogLevel(LogLevel.OFF);

export const trc = () => createTraceContext('test');

function memorySettings(): LocalSettings & { all: Map<string, string> } {
  // One map for both kinds of value: a user's lie under the user's ID, a slash and the key, such
  // as "7/theme", the system's under the key alone. It is handed out as well, so a test can read
  // or plant values directly.
  const all = new Map<string, string>();
  return {
    all,
    getVelloraValue: async (_trc, userID, key) => all.get(`${userID}/${key}`) ?? null,
    setVelloraValue: async (_trc, userID, key, text) => void all.set(`${userID}/${key}`, text),
    getSystemValue: async (_trc, _watcher, key) => all.get(key) ?? null,
    setSystemValue: async (_trc, key, value) => void all.set(key, value),
  };
}

export async function testService() {
  const dataDir = mkdtempSync(join(tmpdir(), 'notes-'));
  const running = await startNoteService({ dataDir });
  let accounts = 0;
  return {
    ...running,
    newUser: () =>
      running.service.accounts.create({ email: `${++accounts}@example.com`, password: 'secret1' }).id,
    async close() {
      // The service has to be down before its directory goes, or it could still be using files
      // there.
      await running.close();
      rmSync(dataDir, { recursive: true });
    },
  };
}
export type TestService = Awaited<ReturnType<typeof testService>>;

/** One person's device without its synchronization: it sends and fetches when it is told to. */
export async function testDevice({ service, url }: TestService, userID: number) {
  const host = fakeWorkerHost({ serviceUrl: url });
  const thriftComm: ThriftComm = makeThriftComm({ getProtocol: httpProtocol(host.http) });
  const localSettings = memorySettings();
  const authOf = () =>
    encodeAuthData({
      token: service.accounts.newToken(userID, 'test'),
      userID,
      businessID: null,
      userSlot: null,
      serviceLevel: 1,
      thriftHost: 'https://www.quilldex.example',
      urlHost: 'https://www.quilldex.example',
      shard: SHARD,
      urls: service.accounts.urls() as Partial<ServiceUrls>,
    });
  // Stands behind the store's contextToken: the store reads the sign-in from here and writes
  // changes back. It outlives a restart of the engine.
  const tokens = new Map([[PERSONAL_USER_CONTEXT, authOf()]]);
  const store = new GraphStore(await openMemory(), coreTypes, {
    onDelete: onNodeDeleted(() => localSettings),
    contextToken: {
      read: async (_trc, _watcher, context) => tokens.get(context) ?? null,
      async write(context, token) {
        if (token) tokens.set(context, token);
        else tokens.delete(context);
      },
    },
  });
  const offlineContentStrategy = OfflineContentStrategy.NONE;
  const common = { localSettings, offlineContentStrategy };
  // The assertion holds only after the 'set up' transaction below has created the personal
  // context.
  const metadata = async () => (await store.getSyncContextMetadata(trc(), null, PERSONAL_USER_CONTEXT))!;

  /** Runs converters as the steps of synchronization do. */
  const convert = async <T>(
    work: (params: ConverterParams, tx: GraphTransaction) => Promise<T>,
    more: Partial<ConverterParams> = {},
  ): Promise<T> => {
    const flow = trc();
    // The parameters and the work share one transaction, so what a converter reads includes what
    // it has just written.
    return store.transact(flow, 'convert', async (tx) => {
      const ids = { personalUserId: userID, vaultUserId: 0 };
      const params = await makeConverterParams({ trc: flow, graphTransaction: tx, ...ids, ...common });
      // The caller's values come last and so win, even over thriftComm; a test can put in its own
      // connection for a single conversion.
      return work({ ...params, thriftComm, ...more }, tx);
    });
  };

  await store.transact(trc(), 'set up', async (tx) => {
    const t = trc();
    // Comes first, because the user and the account limits are then written for this context.
    await tx.createSyncContext(t, PERSONAL_USER_CONTEXT, { userID, isVaultUser: false });
    const user = service.accounts.toService(service.accounts.byID(userID)!);
    const ids = { graphTransaction: tx, personalUserId: userID, vaultUserId: 0 };
    await convertUserFromService(t, ids, PERSONAL_USER_CONTEXT, user, false);
    const auth = decodeAuthData(tokens.get(PERSONAL_USER_CONTEXT)!);
    await initAccountLimitsNode(
      t,
      { graphTransaction: tx, thriftComm },
      PERSONAL_USER_CONTEXT,
      auth,
      user.accountLimits,
    );
  });

  // A function rather than a value, since restart needs a second engine on the same store.
  const start = () => {
    const engine: MutationEngine = new MutationEngine({
      store,
      mutatorDefs: coreMutators,
      mutationRules: coreRules,
      ids: idSource,
      bestContext: (t, node) => getBestSyncContextForNode(t, node, null, store),
      executors: {
        Thrift: new ThriftRemoteMutationExecutor({
          graph: new ThriftGraphInterface({
            graphStorage: store,
            thriftComm,
            ...common,
            stagedBlobManager: {
              // Staged files aren't carried: uploads answer null, and copying or dropping does
              // nothing. Tests on this device are about the graph, not about the bytes of
              // attachments.
              uploadStagedBlob: async () => null,
              uploadStagedFile: async () => null,
              async copyFile() {},
              async stageCopy() {},
              async dropStagedBlob() {},
            },
            async keepFile() {},
            vaultUserProvider: { getVaultUserID: () => null },
            dispatchCustomCommand: async () => {},
          }),
          // Passed as a function, because the constant has no value yet while its own
          // constructor's arguments are built; reading it directly here would throw.
          mutationEngine: () => engine,
          handleAuthError: async (_trc, error) => error,
        }),
      },
      users: () => ({ userID, vaultUserID: null }),
      // Changes go out when the test says so.
      auth: async () => (isSending ? 'auth' : null),
    });
    return engine;
  };
  // The gate for everything that goes out: the engine's auth callback reads it at each call and
  // answers null while it is false. It has to be declared before start() is called, since a
  // callback that ran earlier would throw on it.
  let isSending = false;
  let engine = start();
  // The update number up to which this device has fetched. It belongs to the device and not to the
  // engine, so after a restart pull goes on where it was.
  let usn = 0;

  const device = {
    store,
    thriftComm,
    localSettings,
    convert,
    metadata,
    // A getter, because restart puts another engine in place; a plain property would go on giving
    // the stopped one.
    get engine() {
      return engine;
    },
    run: async (name: string, params: Record<string, unknown>) =>
      (await engine.runMutator(trc(), name, params)).results.result as string,
    /** For what the service alone carries out. */
    async command(name: string, params: Record<string, unknown>) {
      isSending = true;
      // The gate closes again even if the mutator fails. Otherwise later changes could leave
      // without a push, and a test about waiting changes would prove nothing.
      const { results } = await engine.runMutator(trc(), name, params).finally(() => {
        isSending = false;
      });
      return results.result;
    },
    /** Tries to send everything that waits, once. */
    async push() {
      isSending = true;
      await engine.flushRemoteMutations();
      isSending = false;
    },
    /** Fetches what is new. */
    async pull() {
      const { authToken } = await metadata();
      // The addresses come from the stored sign-in, as they would on a real device, so a token
      // that the store has replaced is used from the next pull on.
      const { token, urls } = decodeAuthData(authToken ?? null);
      // Fetches chunk after chunk until the counter reaches the service's updateCount. If chunks
      // end at 500, 1000 and 1200 and the count is 1200, the first two go round again and the
      // third returns. Where both numbers are missing they count as 0, and a first pull ends after
      // one round.
      for (;;) {
        const chunk = await thriftComm
          .getNoteStore(urls.noteStoreUrl)
          .getFilteredSyncChunk(trc(), token, usn, 500, {
            includeNotes: true,
            includeNotebooks: true,
            includeTags: true,
            includeSearches: true,
            includePreferences: true,
            includeExpunged: true,
          });
        const high = chunk.chunkHighUSN ?? 0;
        await convert(async (params) => {
          // The lists differ in type from converter to converter; taking them as unknown and
          // casting lets one helper serve them all.
          const apply = (converter: Parameters<typeof processSyncUpdates>[3], gone: unknown, now: unknown) =>
            processSyncUpdates(
              trc(),
              params,
              PERSONAL_USER_CONTEXT,
              converter,
              gone as string[] | null,
              high,
              now as unknown[] | null,
            );
          // Notebooks and tags go before the notes that refer to them, so what arrives in the same
          // chunk is already there when a note is converted.
          await apply(NotebookConverter, chunk.expungedNotebooks, chunk.notebooks);
          await apply(TagConverter, chunk.expungedTags, chunk.tags);
          await apply(SavedSearchConverter, chunk.expungedSearches, chunk.searches);
          await apply(NoteConverter, chunk.expungedNotes, chunk.notes);
          // Preferences are one object and not a list, so they are wrapped in an array, and there
          // is no list of expunged ones to pass.
          if (chunk.preferences) await apply(ShortcutConverter, null, [chunk.preferences]);
          const position = { lastUpdateCount: high };
          // Shares the transaction of the entities above, so the stored position belongs to the
          // content that is stored with it.
          await params.graphTransaction.replaceSyncState(
            trc(),
            [PERSONAL_USER_CONTEXT, 'notestore'],
            position,
          );
        });
        // Moves only after the conversion has succeeded. If a converter throws, the next pull asks
        // for the same chunk again.
        usn = high;
        if (usn >= (chunk.updateCount ?? 0)) return;
      }
    },
    /** The program ends and starts again: what was only in memory is gone. */
    async restart() {
      // The old engine has stopped before a new one is built, so two never work on the store at
      // once. Store, tokens, settings and counter remain; the new engine can go on only with what
      // the old one had put into the store.
      await engine.stop();
      engine = start();
      await engine.start();
    },
    get: <T extends CoreEntityType>(type: T, id: string) => store.combined.getNode(trc(), null, { id, type }),
    // Gives the IDs at the far end of one port's edges. A node or port that doesn't exist gives an
    // empty array, so a test can't tell the two apart here.
    at: async (type: CoreEntityType, id: string, port: string) =>
      Object.values((await store.combined.getNode(trc(), null, { id, type }))?.outputs[port] ?? {}).map(
        (edge) => edge.dstID,
      ),
    all: <T extends CoreEntityType>(type: T) => store.combined.getGraphNodesByType(trc(), null, type),
    close: () => engine.stop(),
  };
  // Brings in what the account already holds, so a test starts with a device that is level with
  // the service.
  await device.pull();
  return device;
}
export type TestDevice = Awaited<ReturnType<typeof testDevice>>;
