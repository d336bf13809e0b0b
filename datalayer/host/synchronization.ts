/** Keeps each open account synchronized with the service, and up to date with its credentials. */
import { createLogger } from '../../core/logger';
import { createTraceContext, type Trace } from '../../core/trace';
import type { WorkerHost } from '../../host/types';
import { TClientType } from '../../protocol/service';
import type { PendingMutation } from '../contracts/graph';
import type { ClientCredentials, OfflineContentStrategy } from '../contracts/plugins';
import { OUTLIVED } from '../engine/graph/layout';
import type { GraphStore } from '../engine/graph/store';
import { convertVantleTypeToNodeType } from '../model/vantle';
import { AuthState, CommandOutbox, fixupAuth, type tokenRefresher } from '../service';
import { SyncEngine } from '../sync/syncEngine';
import { SyncActivityPriority, type SyncEngineDI } from '../sync/types';
import { keepRefusedTasks, stateOfTask, TaskEntityTypes } from '../tasks';
import { type Accounts, START_AGAIN_MS } from './accounts';
import type { SyncedAccount, SyncWork } from './deps';
import { eventChannelStarter } from './eventChannel';
import type { ServiceAccess } from './serviceAccess';
import type { SyncConfig } from './syncConfig';

const logger = createLogger('vellora-core');

interface SynchronizationDeps {
  host: WorkerHost;
  config: SyncConfig;
  access: ServiceAccess;
  clientCredentials: ClientCredentials;
  offlineContentStrategy: OfflineContentStrategy;
  refreshAuthToken: ReturnType<typeof tokenRefresher>;
  accounts(): Accounts;
  handleAuthError(trc: Trace, error: Error): Promise<Error>;
}

export class Synchronization {
  private readonly deps: SynchronizationDeps;
  private readonly engines = new Map<GraphStore, SyncEngine>();
  /** Engines that wait for a sign-in. It may bring the same token again. */
  private readonly unauthorised = new WeakSet<SyncEngine>();
  /** One that has been stopped still keeps the commands of changes that end after it. */
  private readonly outboxes = new WeakMap<GraphStore, CommandOutbox>();

  constructor(deps: SynchronizationDeps) {
    this.deps = deps;
  }
  engineOf(store: GraphStore): SyncEngine | undefined {
    return this.engines.get(store);
  }
  outboxOf(store: GraphStore): CommandOutbox | undefined {
    return this.outboxes.get(store);
  }
  /** Whether the stream will bring the outcome of commands: if not now, when the account is in use again. */
  isStreamed(store: GraphStore): boolean {
    const engine = this.engines.get(store);
    if (!engine) return this.outboxes.has(store);
    return engine.syncManager.activityContext.syncEventManager?.isEnabled() ?? false;
  }
  /** Another device has made the task, and may never come back. */
  bringBack(store: GraphStore, command: PendingMutation, { id, type }: { id: string; type: number }): void {
    const outbox = this.outboxes.get(store);
    if (!outbox || convertVantleTypeToNodeType(type) !== TaskEntityTypes.Task) return;
    const trc = createTraceContext('bringBack');
    store
      .transact(trc, 'bringBack', async (tx) => {
        const back = stateOfTask(await tx.getNode(trc, null, { id, type: TaskEntityTypes.Task }));
        if (back) await outbox.keep(trc, tx, back.name, back.params, { ...command, ...back });
      })
      .catch((error) => logger.error('A task that the service has lost isn’t on its way', error));
  }
  /** The engine of the current account. */
  get current(): SyncEngine | undefined {
    const store = this.deps.accounts().current?.store;
    return store && this.engines.get(store);
  }

  /** Called when the credentials of the current account have changed. */
  onAuthChange(): void {
    // Don't await it: the call may come from the very work that has to stop first.
    const engine = this.current;
    if (!engine) return;
    this.followAuth(engine).catch((error) => {
      if (engine.isDestroyed) return;
      logger.error('Synchronization missed a new sign-in', error);
      setTimeout(() => {
        if (this.current === engine) this.onAuthChange();
      }, START_AGAIN_MS);
    });
  }
  private async followAuth(engine: SyncEngine): Promise<void> {
    const trc = createTraceContext('followAuth');
    const record = await this.deps.accounts().getAuthTokenAndState(trc, null);
    // Ask the accounts for the user: an engine that was never authorised doesn't know whose it is.
    const { userID } = this.deps.accounts().current ?? {};
    if (engine.isDestroyed || this.current !== engine || !record || record.userID !== userID) return;
    if (record.state !== AuthState.Authorized || !record.token) {
      this.unauthorised.add(engine);
      await engine.syncManager.pauseSyncing(trc);
    } else if (record.token !== engine.authStr || this.unauthorised.has(engine)) {
      await engine.initAuth(trc, record.token);
      this.unauthorised.delete(engine);
    }
    void this.outboxes.get(engine.graphStorage)?.send();
  }
  /**
   * Repairs what an older client has left of a sign-in, or has marked as not allowed. Who has joined a business since then
   * is signed in there, too.
   */
  private repairAuth(store: GraphStore): void {
    this.repair(store).catch((error) => logger.warn('The sign-in could not be repaired', error));
  }
  private async repair(store: GraphStore): Promise<void> {
    const trc = createTraceContext('repairAuth');
    const accounts = this.deps.accounts();
    const record = await accounts.getAuthTokenAndState(trc, null);
    const repaired = record && (await fixupAuth(trc, this.deps.access.thriftComm, record));
    if (!repaired || accounts.current?.store !== store) return;
    const present = await accounts.getAuthTokenAndState(trc, null);
    // It has been renewed meanwhile, which ends the former one.
    if (present && present.token !== record.token) await this.repair(store);
    else await accounts.setAuthTokenAndState(trc, { ...record, ...repaired });
  }

  private makeEngine(account: SyncedAccount): SyncEngine {
    const { host, config, access, clientCredentials, offlineContentStrategy } = this.deps;
    const { store, accounts, contributions, mutations, emit } = account;
    const onServiceRun = (run: string) => this.outboxes.get(store)?.followService(run);
    const di: SyncEngineDI = {
      ...config,
      onServiceRun,
      build: host.build,
      initSyncEventManager: eventChannelStarter({
        host,
        http: access.http,
        types: contributions.types,
        mutations,
        onNews: (sharedNote) => {
          if (sharedNote) engine.currentShares.delete(sharedNote);
          engine.syncManager.pollSoon();
        },
        onConnected: () => {
          engine.currentShares.clear();
          // At the start there may have been no network, or an expired token.
          this.repairAuth(store);
        },
        onServiceRun,
        ...config.stream,
      }),
      backgroundWork: contributions.backgroundWork,
      emitEvent: emit,
      setUserInfo: (trc, info) => accounts.setUserInfo(trc, info),
      getSystemLocale: () => host.getSystemLocale(),
      sendAgain: (trc, id) => mutations.runMutator(trc, 'sendAgain', { id }),
      askAgain: () => {
        host.http.askAgain();
        mutations.resume();
        void this.outboxes.get(store)?.send();
      },
      handleAuthError: this.deps.handleAuthError,
      refreshAuthToken: this.deps.refreshAuthToken,
      getBetaFeatureIDs: () => config.betaFeatureIDs,
      getPromotionIDs: () => config.promotionIDs,
      getCadenzoClientType: () => TClientType.HALCYON,
      getCadenzoPlatform: () => `PLATFORM_${host.os.toUpperCase()}`,
    };
    const engine: SyncEngine = new SyncEngine({
      di,
      store,
      thriftComm: access.thriftComm,
      localSettings: accounts.localSettings,
      resourceManager: access.resourceManager,
      offlineContentStrategy,
      clientCredentials,
    });
    return engine;
  }

  /** For an account that isn’t in use. Its next visit finds out what others have done. */
  private onlySending(store: GraphStore, outbox: CommandOutbox): SyncWork {
    return {
      start: async () => void outbox.send(),
      stop: async () => {
        await outbox.stop();
        this.outboxes.delete(store);
      },
      isComplete: async (trc) => !(await store.getSyncState(trc, null, [OUTLIVED])),
      retryNow: () => void outbox.send(),
      isServiceNew: async () => false,
      visit: async () => {},
      sendCommands: () => outbox.send(),
      onCleared: async () => {},
      suppress() {},
    };
  }
  readonly open = (account: SyncedAccount): SyncWork => {
    const { userID, store, accounts, mutations, isInUse } = account;
    const executor = this.deps.access.connectorOf(store);
    const outbox = new CommandOutbox({
      store,
      executor,
      auth: (trc) => accounts.authorisedToken(trc, userID),
      onRefused: (trc, command, error) => keepRefusedTasks(trc, { mutations, store }, command, error),
    });
    this.outboxes.set(store, outbox);
    if (!isInUse) return this.onlySending(store, outbox);
    const engine = this.makeEngine(account);
    this.engines.set(store, engine);
    return {
      start: async ({ noSync }) => {
        const trc = createTraceContext('startSync');
        const record = await accounts.getAuthTokenAndState(trc, null);
        const token = record?.state === AuthState.Authorized ? record.token : null;
        await engine.readOfflineChoice(trc, userID);
        if (token) await engine.initAuth(trc, token, !noSync);
        else await engine.syncManager.pauseSyncing(trc);
        void outbox.send();
        this.repairAuth(store);
      },
      stop: async () => {
        await outbox.stop();
        await engine.destructor(createTraceContext('stopSync'));
        this.engines.delete(store);
      },
      isComplete: (trc) => engine.syncManager.isComplete(trc),
      retryNow() {
        engine.syncManager.retryNow();
        void outbox.send();
      },
      isServiceNew: (trc) => engine.isServiceNew(trc).catch(() => false),
      visit: (trc) => {
        const { syncManager } = engine;
        const activity = syncManager.getImmediateIncrementalSync(trc, false, SyncActivityPriority.IMMEDIATE);
        return syncManager.addImmediateActivity(trc, activity);
      },
      sendCommands: () => outbox.send(),
      onCleared: async (trc) => engine.syncManager.activityContext.syncEventManager?.onDBClear(trc),
      suppress: () => engine.syncManager.suppressSyncForQuery(),
    };
  };
}
