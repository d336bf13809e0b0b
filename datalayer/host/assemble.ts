/** Assembles the data layer for one worker: accounts, engine, GraphQL schema and plugins. */
import type { GraphQLSchema } from 'graphql';
import { createLogger } from '../../core/logger';
import { sleep } from '../../core/promises';
import { createTraceContext, type Trace } from '../../core/trace';
import type { Files, WorkerHost } from '../../host/types';
import { VelloraEvent } from '../../protocol/bridge';
import { AuthState } from '../contracts/auth';
import type { NodeRecord, StorageChangeHandler } from '../contracts/graph';
import type { PluginContext } from '../contracts/plugins';
import { AccountDatabase } from '../engine/database';
import { Dependencies, dependencyKey } from '../engine/graph/dependencies';
import { Model } from '../engine/graph/model';
import type { GraphStore } from '../engine/graph/store';
import { MutationEngine } from '../engine/mutations/engine';
import { Requests } from '../engine/surface/requests';
import { buildSurface } from '../engine/surface/schema';
import { WaitingAdditions } from '../plugins/additions/waiting';
import { DraftRecovery } from '../plugins/draftRecovery';
import { keepRefused } from '../plugins/drafts';
import { FileResolverDI } from '../plugins/fields/files';
import type { TelemetrySettings } from '../plugins/telemetry';
import { urlToNativeCache } from '../service';
import { registerSchemaMigrations } from '../sync/schemaMigrations';
import { registerTaskMigrations } from '../tasks';
import { Accounts, type AccountWork } from './accounts';
import { collectContributions } from './contributions';
import type { Deps, SyncWork } from './deps';
import { DataEngine } from './engine';

const logger = createLogger('vellora-core');

/** How long a running call may still be answered while its account is being closed. */
const GRACE_MS = 1000;

export interface VelloraParams extends TelemetrySettings {
  consumerKey: string;
  consumerSecret: string;
  deviceIdentifier: string;
  deviceDescription: string;
  debug?: boolean;
  syncConfig?: Record<string, unknown>;
  featureFlags?: Record<string, unknown>;
}

export interface Assembled {
  engine: DataEngine;
  accounts: Accounts;
  schema: GraphQLSchema;
  close(): Promise<void>;
}

/** Removes temporary uploads and downloads of the last run. Files that belong to a note are kept elsewhere by then. */
async function removeLeftovers(files: Files): Promise<void> {
  for (const name of await files.list(files.cacheDir).catch(() => []))
    if (/^(?:up|down)load-/.test(name)) await files.unlink(`${files.cacheDir}/${name}`);
}

export async function assemble(
  host: WorkerHost,
  params: VelloraParams,
  emit: (event: VelloraEvent, data?: unknown) => void,
  deps: Deps,
): Promise<Assembled> {
  const dependencies = new Dependencies();
  let accounts: Accounts | undefined;
  const theAccounts = () => accounts!;
  const featureFlags = {
    isOfflineSearchEnabled: true,
    isCalendarServiceEnabled: true,
    ...params.featureFlags,
  };
  /** Runs open searches again when the index has changed. */
  const emitAndFire =
    (...searches: string[]) =>
    (event: VelloraEvent, data?: unknown) => {
      emit(event, data);
      if (event === VelloraEvent.SEARCH_INDEX_UPDATED) dependencies.fire(searches);
    };
  const { deviceSearch, serviceSearch } = dependencyKey;
  const plugins = deps.plugins({
    accounts: theAccounts,
    featureFlags,
    emit: emitAndFire(deviceSearch, serviceSearch),
  });
  const pluginContext: PluginContext = {
    featureFlags,
    // The service keeps these files on the account's own host.
    fileResolver: FileResolverDI({ getServiceHostSkipCache: async (urlHost) => urlHost }, urlToNativeCache),
  };
  const contributions = collectContributions(plugins, pluginContext);
  const { types, mutatorDefs, mutationRules, fileUploaders } = contributions;
  const schema = buildSurface({
    model: new Model(Object.fromEntries(types.map(({ typeDef }) => [typeDef.name, typeDef]))),
    types,
    mutatorDefs,
    plugins,
    pluginContext,
    names: contributions.names,
  });

  const databases = new Map<
    GraphStore,
    { database: AccountDatabase; mutations: MutationEngine; sync: SyncWork }
  >();
  const current = () => {
    const store = accounts?.current?.store;
    return store ? (databases.get(store) ?? null) : null;
  };
  let engine: DataEngine | undefined;

  const makeWork = (userID: number, store: GraphStore, users: Accounts): AccountWork => {
    // Opens the account that was used last before anything else can reach the accounts.
    accounts ??= users;
    const auth = async (trc: Trace) => {
      const record = await theAccounts().getAuthTokenAndState(trc, null);
      return record?.userID === userID && record.state === AuthState.Authorized ? record.token : null;
    };
    let vaultUserID: number | null = null;
    const bestContext = (trc: Trace, node: NodeRecord) => deps.bestContext(trc, node, store);
    const isComplete = async (trc: Trace) => (await databases.get(store)?.sync.isComplete(trc)) ?? false;
    const mutations: MutationEngine = new MutationEngine({
      store,
      mutatorDefs,
      mutationRules,
      ids: deps.ids,
      bestContext,
      executors: deps.executors({ store, mutations: () => mutations }),
      users: () => ({ userID, vaultUserID }),
      auth,
      handleAuthError: (trc, error) => deps.handleAuthError(trc, error, theAccounts()),
      onRefused: (trc, mutation, error) => keepRefused(trc, store, mutation, error, mutations.pending),
      isComplete,
      now: () => host.now(),
    });
    const database = new AccountDatabase({
      store,
      mutations,
      multiUserProvider: theAccounts(),
      bestContext,
      handleAuthError: (trc, error) => deps.handleAuthError(trc, error, theAccounts()),
      onCleared: async (trc) => databases.get(store)?.sync.onCleared(trc),
      uploaderFor: (nodeType) => (nodeType && fileUploaders[nodeType]) || deps.uploaderOf(store),
    });
    const sync = deps.sync({
      userID,
      store,
      accounts: theAccounts(),
      contributions,
      mutations,
      emit: emitAndFire(deviceSearch),
    });
    databases.set(store, { database, mutations, sync });
    const stopFollowing = host.network.onChange((isReachable) => {
      if (isReachable === false) return;
      mutations.resume();
      sync.retryNow();
      dependencies.fire([serviceSearch]);
    });
    const drafts = new DraftRecovery({
      store,
      runMutator: (trc, name, args) => mutations.runMutator(trc, name, args),
      isComplete,
      onMoreRoom: () => mutations.resume(),
    });
    const additions = new WaitingAdditions(store, async () => {
      const { data, errors } = await engine!.getData('mutation { additionsTakeIn { waiting } }', {});
      if (errors?.[0]) throw errors[0];
      return (data as { additionsTakeIn: { waiting: number } }).additionsTakeIn.waiting;
    });
    const access = {
      userID,
      addChangeHandler: (handler: StorageChangeHandler) => store.addChangeHandler(handler),
      tellChanges: () => store.journal.tellAll(),
      getLocalKeyValStorage: () => store.keyValues,
      localSettings: theAccounts().localSettings,
      graph: store.combined,
    };
    /** Each step is done once. If the disk fails, the next start goes on with the step that has failed. */
    const firstSteps: ((trc: Trace, isContinued: boolean) => Promise<void> | undefined)[] = [
      // Before the first change, so that listeners miss none.
      ...plugins.map((plugin) => () => plugin.defineStorageAccess?.(access)),
      () => mutations.start(),
      async () => store.tellLeftovers(),
      (trc, isContinued) => drafts.start(trc, isContinued),
      async () => additions.start(),
    ];
    return {
      async start(options) {
        const trc = createTraceContext('account');
        const token = await auth(trc);
        vaultUserID = token ? deps.vaultUserOf(token) : null;
        for (; firstSteps.length; firstSteps.shift()) await firstSteps[0]!(trc, options.isContinued ?? false);
        mutations.resume();
        options.onUsable?.();
        await sync.start(options);
      },
      async stop() {
        stopFollowing();
        // Calls under way get a moment to finish, but one that hangs must not hold up the next account.
        const impatience = setInterval(() => deps.giveUpCalls(), GRACE_MS);
        try {
          await additions.stop();
          await drafts.stop();
          await sync.stop();
          await mutations.stop();
        } finally {
          clearInterval(impatience);
        }
        databases.delete(store);
      },
      async flush(limit) {
        const sent = mutations.flushRemoteMutations().then(() => sync.sendCommands());
        await Promise.race([sent, sleep(limit)]);
        return mutations.pending.some(({ state }) => state !== 'awaitingStream') || store.isUnsent;
      },
    };
  };

  registerSchemaMigrations();
  registerTaskMigrations();
  // Waits until the store's files are open: before that, the last worker may still be using its temporary files.
  await host.sql.list();
  await removeLeftovers(host.files).catch((error) => logger.warn('Old files could not be removed', error));
  for (const plugin of plugins)
    await plugin.init?.().catch((error) => logger.error(`Plugin ${plugin.name} failed to start`, error));
  accounts = await Accounts.open({
    host,
    types,
    dependencies,
    hooks: deps.onDelete ? { onDelete: deps.onDelete } : {},
    tokenOf: deps.tokenOf,
    makeWork,
    onSwitch: () => engine?.refreshAll(),
    onAuthChange(old, next) {
      deps.onAuthChange?.(old, next);
      // Some changes may have been waiting for the next sign-in.
      if (next) current()?.mutations.resume();
    },
    ...(deps.onRemoved && { onRemoved: deps.onRemoved }),
  });
  engine = new DataEngine({
    host,
    dependencies,
    requests: (makeContext) => new Requests(schema, makeContext),
    resolverContext: {
      multiUserProvider: accounts,
      thriftComm: deps.thriftComm,
      clientCredentials: {
        consumerKey: params.consumerKey,
        consumerSecret: params.consumerSecret,
        deviceIdentifier: params.deviceIdentifier,
        deviceDescription: params.deviceDescription,
      },
      localSettings: accounts.localSettings,
      get offlineContentStrategy() {
        return deps.offlineContentStrategy();
      },
      featureFlags,
      indexer: null,
    },
    database: () => current()?.database ?? null,
    async clearAuth() {
      const trc = createTraceContext('clearAuth');
      const userID = await theAccounts().getCurrentUserID(trc, null);
      if (userID !== null) await theAccounts().clearAuth(trc, userID);
    },
    uploadDef: contributions.uploadDef,
    onQuery: () => current()?.sync.suppress(),
  });
  return {
    engine,
    accounts,
    schema,
    async close() {
      await accounts?.close();
      for (const plugin of plugins) await plugin.destructor?.();
    },
  };
}
