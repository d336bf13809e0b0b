/*
 * Sets up synchronization for one signed-in account in tests. testEngine turns a sign-in answer
 * into an encoded token, opens a graph store on a given or in-memory database, and joins both with
 * settings held in a map and with stub callbacks. The returned start hands the token to initAuth,
 * and notes and state read from the store what has arrived.
 */
import { createTraceContext } from '../../core/trace';
import { fakeWorkerHost } from '../../host/fake/worker';
import type { SqlDatabase } from '../../host/types';
import { openMemory } from '../../host/worker/sqlite';
import type { TAuthenticationResult } from '../../protocol/service';
import type { LocalSettings } from '../contracts/graph';
import { OfflineContentStrategy } from '../contracts/plugins';
import type { ThriftComm } from '../contracts/stores';
import { onNodeDeleted } from '../convert/registry';
import { GraphStore } from '../engine/graph/store';
import { coreTypes } from '../model/types';
import { authOfContext, encodeAuthData, httpProtocol, makeThriftComm } from '../service';
import { buildAuthResult } from '../service/auth/buildAuth';
import { SyncEngine } from './syncEngine';
import { DownsyncMode, type ResourceFetcher, type SyncEngineDI } from './types';

const place = {
  thriftHost: 'https://www.quilldex.example',
  urlHost: 'https://www.quilldex.example',
  userSlot: null,
};
/**
 * One map serves both kinds of settings: user 7 with key "a" is stored under "7 a", a system value
 * under the bare key. Watchers are ignored, so a change notifies nobody.
 */
const settings = (): LocalSettings => {
  const values = new Map<string, string>();
  return {
    getVelloraValue: async (_trc, userID, key) => values.get(`${userID} ${key}`) ?? null,
    setVelloraValue: async (_trc, userID, key, text) => void values.set(`${userID} ${key}`, text),
    getSystemValue: async (_trc, _watcher, key) => values.get(key) ?? null,
    setSystemValue: async (_trc, key, value) => void values.set(key, value),
  };
};

export interface TestEngineOptions {
  /** The service's answer to a sign-in. */
  signIn: TAuthenticationResult;
  di?: Partial<SyncEngineDI>;
  /**
   * Pass the db of an earlier engine to imitate a restart on the same data. The settings do not
   * come along, since each engine gets a new map.
   */
  database?: SqlDatabase;
  /**
   * Lets a test intercept or replace calls to the service.
   */
  wrap?(comm: ThriftComm): ThriftComm;
  resourceManager?: ResourceFetcher | null;
  strategy?: OfflineContentStrategy;
}

/** Synchronization of one account with a real store and a real service, but without the rest of the data layer. */
export async function testEngine(
  serviceUrl: string,
  {
    signIn,
    di,
    database,
    wrap = (comm) => comm,
    resourceManager = null,
    strategy = OfflineContentStrategy.NONE,
  }: TestEngineOptions,
) {
  const trc = () => createTraceContext('test');
  const host = fakeWorkerHost({ serviceUrl });
  const { data } = await buildAuthResult(trc(), signIn, place);
  const authStr = encodeAuthData(data);
  const localSettings = settings();
  const db = database ?? (await openMemory());
  const store = new GraphStore(db, coreTypes, {
    onDelete: onNodeDeleted(() => localSettings),
    contextToken: {
      // Tokens are derived from the sign-in at each read, and write keeps nothing, so a renewed
      // token can't be read back through here.
      read: async (_trc, _watcher, context) => authOfContext(authStr, context),
      write: async () => {},
    },
  });
  const events: string[] = [];
  // The test's `di` is spread last and replaces whole entries: a downsyncConfig given there must
  // be complete, as it is not merged with the default.
  const engine = new SyncEngine({
    di: {
      // Only the event itself is recorded; its data is dropped.
      emitEvent: (event) => events.push(event),
      setUserInfo: async () => {},
      getSystemLocale: () => 'en-US',
      // Hands back the error it got, which means that nothing was renewed.
      handleAuthError: async (_trc, error) => error,
      onServiceRun() {},
      sendAgain: async () => {},
      downsyncConfig: { downsyncMode: DownsyncMode.ADAPTIVE, limitedDownsyncNotesCeiling: 1_000_000 },
      loadingScreenConfig: { showDuringIncrementalSyncAfterStartup: false },
      backgroundNoteMetadataSyncConfig: { notesPerFetch: 250, pollingIntervalMilliseconds: 1 },
      getBetaFeatureIDs: () => [],
      getPromotionIDs: () => [],
      getCadenzoClientType: () => 1,
      getCadenzoPlatform: () => 'test',
      ...di,
    },
    store,
    thriftComm: wrap(makeThriftComm({ getProtocol: httpProtocol(host.http) })),
    localSettings,
    resourceManager,
    offlineContentStrategy: strategy,
    clientCredentials: null,
  });
  return {
    engine,
    manager: engine.syncManager,
    store,
    db,
    host,
    events,
    trc,
    /** Plans the account's work and starts it, unless it is to stay paused. */
    start: (isResumed = true) => engine.initAuth(trc(), authStr, isResumed),
    // Counts the note nodes in the graph, whether or not their content has been downloaded.
    notes: async () => (await store.getGraphNodeRefsByType(trc(), null, 'Note')).length,
    state: <T>(...path: string[]) => store.getSyncState<T>(trc(), null, path),
  };
}
