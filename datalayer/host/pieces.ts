/** Binds the engine to the service, to synchronization and to the plugins. */
import { createLogger } from '../../core/logger';
import { createTraceContext, type Trace } from '../../core/trace';
import type { WorkerHost } from '../../host/types';
import { TClientType } from '../../protocol/service';
import { OfflineContentStrategy } from '../contracts/plugins';
import { generateResourceUrl, getBestSyncContextForNode } from '../convert/contexts';
import { ThriftGraphInterface } from '../convert/executor';
import { initAccountLimitsNode } from '../convert/limits';
import { onNodeDeleted } from '../convert/registry';
import { convertUserFromService } from '../convert/user';
import type { GraphStore } from '../engine/graph/store';
import { vantleManagerPlugin } from '../plugins/stream';
import { getThriftPlugin } from '../plugins/thrift';
import { getUrlPlugin } from '../plugins/urls';
import {
  AuthErrorHandler,
  AuthState,
  type AuthTokenAndState,
  authOfContext,
  CommandOutbox,
  fixupAuth,
  getAuthPlugin,
  HalcyonResourceManager,
  httpClient,
  httpProtocol,
  idSource,
  MiravaConnectorAndExecutor,
  makeThriftComm,
  NoteAttachmentUploader,
  PluginTokenRefreshManager,
  RunningCalls,
  ThriftRemoteMutationExecutor,
  ThriftStagedBlobManager,
  tokenRefresher,
  vaultUserIDOf,
} from '../service';
import { initUserSyncContext, SyncEngine } from '../sync/engine';
import type { VantleEventManager } from '../sync/stream/manager';
import { DownsyncMode, type SyncEngineDI } from '../sync/types';
import type { Accounts } from './accounts';
import type { Pieces, SyncWork, VelloraParams } from './assemble';
import { type EventChannelSettings, eventChannelStarter, versionsToAwait } from './eventChannel';
import { setupDevicePlugins } from './features';

const logger = createLogger('vellora-core');

/** How an account is downloaded; the program that starts the data layer may set each value. */
interface SyncConfig extends Pick<SyncEngineDI, 'downsyncConfig' | 'loadingScreenConfig'> {
  backgroundNoteMetadataSyncConfig: SyncEngineDI['backgroundNoteMetadataSyncConfig'];
  backgroundNoteContentSyncConfig?: SyncEngineDI['backgroundNoteContentSyncConfig'];
  offlineSearchIndexingConfig?: SyncEngineDI['offlineSearchIndexingConfig'];
  betaFeatureIDs: readonly number[];
  promotionIDs: readonly string[];
  /**
   * Spread last into the arguments of the event channel, so a value given here wins over one of
   * the same name set by makePieces.
   */
  stream?: EventChannelSettings;
}
const defaults: SyncConfig = {
  downsyncConfig: {
    downsyncMode: DownsyncMode.ADAPTIVE,
    initialNotesToFetch: 250,
    notesPerFetch: 250,
    limitedDownsyncNotesCeiling: 1_000_000,
  },
  backgroundNoteMetadataSyncConfig: { notesPerFetch: 250, pollingIntervalMilliseconds: 250 },
  // A text takes one call: with the usual second of work in ten, thousands of notes would take a day.
  backgroundNoteContentSyncConfig: { maxTimePerPollMilliseconds: 5000, pollingIntervalMilliseconds: 1000 },
  loadingScreenConfig: { showDuringIncrementalSyncAfterStartup: false },
  betaFeatureIDs: [],
  promotionIDs: [],
};

/**
 * Builds the parts that outlive a single account, such as the transport and the token refresher,
 * and returns functions that make or find the rest for each store. It runs before the accounts
 * exist, so whatever depends on them is reached through a function at the time of use. The caller
 * has to run plugins() before using any part that asks for the accounts.
 */
export function makePieces(host: WorkerHost, params: VelloraParams): Pieces {
  const calls = new RunningCalls();
  // The one transport under the Thrift calls, the plain HTTP client, the resources and the
  // connectors. It comes from the same RunningCalls object that giveUpCalls addresses later, so a
  // call made past it would not be covered there.
  const transport = calls.http(host.http);
  const thriftComm = makeThriftComm({ getProtocol: httpProtocol(transport) });
  const http = httpClient(transport);
  // The merge is shallow. A downsyncConfig with just notesPerFetch replaces the whole default
  // object, and initialNotesToFetch and the mode are then absent instead of falling back to the
  // values above. A key given as undefined also overwrites its default.
  const config = { ...defaults, ...(params.syncConfig as Partial<SyncConfig> | undefined) };
  const offlineContentStrategy = OfflineContentStrategy.EVERYTHING;
  const refresh = tokenRefresher(http);
  // Stands in until plugins() assigns the real function. The closures below call theAccounts()
  // afresh each time and so pick up the replacement; copying its value into a constant here would
  // keep the throwing one.
  let theAccounts: () => Accounts = () => {
    throw new Error('The accounts are not open yet');
  };

  const resourceManager = new HalcyonResourceManager({
    host: { files: host.files, http: transport, resourceCache: calls.resourceCache(host.resourceCache) },
    currentUserID: (trc) => theAccounts().getCurrentUserID(trc, null),
  });
  // One connector for each store, shared by the command executor, the outbox and the staged blobs.
  // The weak key lets a connector go together with its store, so stop() has nothing to remove
  // here.
  const connectors = new WeakMap<GraphStore, MiravaConnectorAndExecutor>();
  const connectorOf = (store: GraphStore): MiravaConnectorAndExecutor => {
    let connector = connectors.get(store);
    if (!connector) {
      // Engines and handleAuthError are constants declared further down. That works because
      // connectorOf is first called after makePieces has returned, and the event manager is looked
      // up at each question: before an engine exists, isEnabled simply answers false.
      const stream = () => engines.get(store)?.syncManager.activityContext.syncEventManager;
      connector = new MiravaConnectorAndExecutor({
        getHttpTransport: () => transport,
        handleAuthError,
        vantleEventManager: { isEnabled: () => stream()?.isEnabled() ?? false },
        findDependencies: (trc, changed) => versionsToAwait(trc, store, changed),
      });
      connectors.set(store, connector);
    }
    return connector;
  };
  // Unlike the weak maps around it, this one keeps its stores alive, so stop() must delete the
  // entry.
  const outboxes = new Map<GraphStore, CommandOutbox>();
  const stagedBlobs = new WeakMap<GraphStore, ThriftStagedBlobManager>();
  // Gives the attachment uploader and the Thrift executor the same manager for a store, so both
  // work on one set of staged blobs.
  const stagedBlobsOf = (store: GraphStore): ThriftStagedBlobManager => {
    let manager = stagedBlobs.get(store);
    if (!manager) {
      manager = new ThriftStagedBlobManager({
        graphStorage: store,
        blobStorage: store.keyValues,
        resourceManager,
        miravaConnector: connectorOf(store),
        generateResourceUrl,
      });
      stagedBlobs.set(store, manager);
    }
    return manager;
  };

  // -------------------------------------------------------------------------------------------- refused tokens

  const engines = new Map<GraphStore, SyncEngine>();
  // The engine of the account that is open now. It is undefined without an account, and also while
  // an account has no engine yet or no longer has one, so callers have to allow for that.
  const current = () => {
    const store = theAccounts().current?.store;
    return store && engines.get(store);
  };
  const authErrors = new AuthErrorHandler({
    users: () => theAccounts(),
    // With no engine running there is nobody to ask for a new token, and the handler gets null.
    revalidateAuth: async (trc, refused) => (await current()?.revalidateAuth(trc, refused)) ?? null,
  });
  const handleAuthError = authErrors.handle;
  /** Brings synchronization in line with what the account is authorised by now. */
  const follow = async (engine: SyncEngine): Promise<void> => {
    const trc = createTraceContext('followAuth');
    const record = await theAccounts().getAuthTokenAndState(trc, null);
    // Reading the record takes time, in which the engine may have been destroyed or another user
    // may have become current. Without this check an old engine could be started with the token of
    // somebody else.
    if (engine.isDestroyed || record?.userID !== engine.userId) return;
    // A token equal to the one in use leads to neither branch, so a repeated report does not set
    // up the engine again.
    if (record.state !== AuthState.Authorized || !record.token) await engine.syncManager.pauseSyncing(trc);
    else if (record.token !== engine.authStr) await engine.initAuth(trc, record.token);
    // Done in every case that gets this far. Without an authorised record the outbox is told null
    // by authorisedToken, so sending needs no condition here.
    void outboxes.get(engine.graphStorage)?.send();
  };
  const onAuthChange = (old: string | null, next: string | null): void => {
    // Noted before looking for an engine, because the error handler needs the change even when no
    // synchronization is running.
    authErrors.noteChange(old, next);
    // Not awaited: whoever reported the error may be the very work that has to stop first.
    const engine = current();
    // Nothing has to catch up in this case: start() reads the record itself once an engine is
    // there.
    if (!engine) return;
    follow(engine).catch((error) => {
      // An engine that is torn down meanwhile may well fail here, and that failure is of no
      // interest.
      if (!engine.isDestroyed) logger.error('Synchronization missed a new sign-in', error);
    });
  };

  // -------------------------------------------------------------------------------------------- synchronization

  const sync: Pieces['sync'] = ({
    userID,
    store,
    accounts: users,
    contributions,
    mutations,
    emit,
  }): SyncWork => {
    // Several callbacks in this object name the engine, which is built from this very object a few
    // lines below. They read the constant when they are called, so none of them may run before the
    // constructor has returned.
    const di: SyncEngineDI = {
      ...config,
      build: host.build,
      initSyncEventManager: eventChannelStarter({
        host,
        http,
        types: contributions.types,
        mutations,
        onNews: () => engine.syncManager.pollSoon(),
        ...config.stream,
      }),
      backgroundWork: contributions.backgroundWork,
      emitEvent: emit,
      setUserInfo: (trc, info) => users.setUserInfo(trc, info),
      getSystemLocale: () => host.getSystemLocale(),
      handleAuthError,
      refreshAuthToken: refresh,
      getBetaFeatureIDs: () => config.betaFeatureIDs,
      getPromotionIDs: () => config.promotionIDs,
      // Any system other than iOS is reported as Android.
      getCadenzoClientType: () => (host.os === 'ios' ? TClientType.IOS : TClientType.ANDROID),
      getCadenzoPlatform: () => host.os,
    };
    const engine = new SyncEngine({
      di,
      store,
      thriftComm,
      localSettings: users.localSettings,
      resourceManager,
      offlineContentStrategy,
      clientCredentials: params,
    });
    // From here on current() and the connector of this store can find the engine. Until then
    // refused tokens and the question for the event stream are answered as if nothing were
    // running.
    engines.set(store, engine);
    // Hands out a token only if the record belongs to the user this engine was made for and is
    // authorised. After a change of account the outbox therefore gets null, not the token of the
    // next user, and cannot send commands under the wrong name.
    const authorisedToken = async (trc: Trace) => {
      const record = await users.getAuthTokenAndState(trc, null);
      return record?.userID === userID && record.state === AuthState.Authorized ? record.token : null;
    };
    const outbox = new CommandOutbox({ store, executor: connectorOf(store), auth: authorisedToken });
    outboxes.set(store, outbox);
    /** What an older client has left, or what this one is allowed to do again. */
    const repair = async (record: AuthTokenAndState): Promise<void> => {
      const trc = createTraceContext('repairAuth');
      const repaired = await fixupAuth(trc, thriftComm, record);
      // The repair calls the service, and the account may be switched during that call. The result
      // is written only while this store is still the current one. The repaired fields are spread
      // last and replace the old ones, while the rest of the record stays as it was.
      if (repaired && users.current?.store === store)
        await users.setAuthTokenAndState(trc, { ...record, ...repaired });
    };
    return {
      async start({ noSync }) {
        const trc = createTraceContext('startSync');
        const record = await users.getAuthTokenAndState(trc, null);
        const token = record?.state === AuthState.Authorized ? record.token : null;
        // With noSync the engine still receives its token, but the third argument becomes false.
        // Without an authorised token it is paused instead, whatever noSync says.
        if (token) await engine.initAuth(trc, token, !noSync);
        else await engine.syncManager.pauseSyncing(trc);
        // Neither the outbox nor the repair below is awaited, so a slow or absent service does not
        // delay the start. A failed repair leaves a warning and the old record.
        void outbox.send();
        if (record) repair(record).catch((error) => logger.warn('The sign-in could not be repaired', error));
      },
      async stop() {
        // The outbox has to come to rest before the engine is destroyed, as both work on the same
        // store. Each map entry goes after its owner has stopped; in between, follow() can still
        // find the engine and relies on isDestroyed.
        await outbox.stop();
        outboxes.delete(store);
        await engine.destructor(createTraceContext('stopSync'));
        engines.delete(store);
      },
      isComplete: (trc) => engine.syncManager.isComplete(trc),
      retryNow() {
        engine.syncManager.retryNow();
        void outbox.send();
      },
      sendCommands: () => outbox.send(),
      // Without an event manager there is nothing to tell, and the call just resolves.
      onCleared: async (trc) => engine.syncManager.activityContext.syncEventManager?.onDBClear(trc),
      suppress: () => engine.syncManager.suppressSyncForQuery(),
    };
  };

  return {
    thriftComm,
    giveUpCalls: () => calls.giveUp(),
    plugins({ accounts: users, featureFlags, emit }) {
      // Replaces the throwing function from above. This has to stay ahead of everything else here,
      // since the plugins built below reach the accounts through it.
      theAccounts = users;
      const tokenRefreshManager = new PluginTokenRefreshManager({ refreshAuthToken: refresh });
      const own = [
        getAuthPlugin(http, tokenRefreshManager, params.deviceIdentifier, {
          initUserSyncContext,
          convertUserFromService,
          initAccountLimitsNode,
          // Answers false when no account is open, the same as when there is nothing to wait for.
          flushChanges: async (limit) => (await users().current?.work.flush(limit)) ?? false,
        }),
        getThriftPlugin(
          current,
          offlineContentStrategy,
          new NoteAttachmentUploader(resourceManager, () => stagedBlobsOf(theAccounts().current!.store)),
        ),
        getUrlPlugin(tokenRefreshManager),
        vantleManagerPlugin(
          () => current()?.syncManager.activityContext.syncEventManager as VantleEventManager | null,
        ),
      ];
      const clientCredentials = params;
      return setupDevicePlugins({ plugins: own }, { host, http, clientCredentials, featureFlags, emit });
    },
    ids: idSource,
    bestContext: (trc, node, store) => getBestSyncContextForNode(trc, node, null, store),
    executors: ({ store, mutations }) => ({
      CommandService: connectorOf(store),
      Thrift: new ThriftRemoteMutationExecutor({
        graph: new ThriftGraphInterface({
          graphStorage: store,
          thriftComm,
          localSettings: theAccounts().localSettings,
          offlineContentStrategy,
          stagedBlobManager: stagedBlobsOf(store),
          vaultUserProvider: { getVaultUserID: () => engines.get(store)?.vaultUserId || null },
          // The outbox is looked up at the time of the command, so the executors can be built
          // before sync() has made one for this store.
          dispatchCustomCommand: async (...command) => outboxes.get(store)?.keep(...command),
        }),
        mutationEngine: mutations,
        handleAuthError,
      }),
    }),
    tokenOf: authOfContext,
    vaultUserOf: vaultUserIDOf,
    handleAuthError,
    onDelete: onNodeDeleted(() => theAccounts().localSettings),
    onAuthChange,
    onRemoved: (userID) => resourceManager.deleteCacheForUser(createTraceContext('onRemoved'), userID),
    sync,
  };
}
