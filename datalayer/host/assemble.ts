/** Assembles the data layer for one worker: accounts, engine, GraphQL schema and plugins. */
import type { GraphQLSchema } from 'graphql';
import { createLogger } from '../../core/logger';
import { createTraceContext } from '../../core/trace';
import type { Files, WorkerHost } from '../../host/types';
import { VelloraEvent } from '../../protocol/bridge';
import type { PluginContext } from '../contracts/plugins';
import { Dependencies, dependencyKey } from '../engine/graph/dependencies';
import { Model } from '../engine/graph/model';
import type { GraphStore } from '../engine/graph/store';
import { Requests } from '../engine/surface/requests';
import { buildSurface } from '../engine/surface/schema';
import { FileResolverDI } from '../plugins/fields/files';
import type { TelemetrySettings } from '../plugins/telemetry';
import { urlToNativeCache } from '../service';
import { registerSchemaMigrations } from '../sync/schemaMigrations';
import { registerTaskMigrations } from '../tasks';
import { Accounts, type AccountWork } from './accounts';
import { collectContributions } from './contributions';
import { DataEngine } from './dataEngine';
import type { Deps } from './deps';
import { OpenAccount } from './openAccount';

const logger = createLogger('vellora-core');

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
  // A folder that can't be listed counts as empty, so nothing is removed then. Only names that
  // begin with `upload-` or `download-` go: `upload-7` is removed, while `my-upload-7` and
  // `taken.png` stay. A failing unlink ends the loop and reaches the caller, which logs it and
  // goes on.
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
  // The plugins are made before the accounts exist, so they get the function below and look the
  // accounts up when they need them. It gives undefined until makeWork or Accounts.open has set
  // this variable, so a plugin mustn't use it while it is being constructed.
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
      // The event goes out first, then the searches that the caller named run again. An account's
      // own emit names only the search on the device, that of the plugins both kinds.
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
  const { types, mutatorDefs } = contributions;
  const schema = buildSurface({
    model: new Model(Object.fromEntries(types.map(({ typeDef }) => [typeDef.name, typeDef]))),
    types,
    mutatorDefs,
    plugins,
    pluginContext,
    names: contributions.names,
  });

  const open = new Map<GraphStore, OpenAccount>();
  // Follows the account in use at each call. It gives null before there is one, and also once
  // onStopped has taken the store's entry out of the map, so callers must expect null.
  const current = () => {
    const store = accounts?.current?.store;
    return store ? (open.get(store) ?? null) : null;
  };
  let engine: DataEngine | undefined;
  // Goes through the engine as a GraphQL mutation, like any other request. The engine is made
  // after the accounts, so this can be called only once that has happened. Errors come back beside
  // the data; the first is thrown here so that the caller's promise fails.
  const takeInAdditions = async (areWordsOnly: boolean): Promise<number> => {
    const document = 'mutation ($only: Boolean) { additionsTakeIn(areWordsOnly: $only) { waiting } }';
    const { data, errors } = await engine!.getData(document, { only: areWordsOnly });
    if (errors?.[0]) throw errors[0];
    return (data as { additionsTakeIn: { waiting: number } }).additionsTakeIn.waiting;
  };
  // May run while Accounts.open is still at work, before its result is assigned, which is why the
  // accounts come along as `users`. An account that isn't in use gets an emit that does nothing.
  const makeWork = (userID: number, store: GraphStore, users: Accounts, isInUse: boolean): AccountWork => {
    // Opens the account that was used last before anything else can reach the accounts.
    accounts ??= users;
    const account = new OpenAccount({
      ...{ userID, store, accounts, host, deps, plugins, contributions, takeInAdditions, isInUse },
      emit: isInUse ? emitAndFire(deviceSearch) : () => {},
      onReachable: () => dependencies.fire([serviceSearch]),
      // Without this, current() would go on handing out an account whose work has ended.
      onStopped: () => open.delete(store),
    });
    open.set(store, account);
    return account;
  };

  registerSchemaMigrations();
  registerTaskMigrations();
  // Waits until the store's files are open: before that, the last worker may still be using its temporary files.
  await host.sql.list();
  await removeLeftovers(host.files).catch((error) => logger.warn('Old files could not be removed', error));
  // Plugins start one after the other, before the accounts are opened. If one rejects, that is
  // logged and the others still start.
  for (const plugin of plugins)
    await plugin.init?.().catch((error) => logger.error(`Plugin ${plugin.name} failed to start`, error));
  accounts = await Accounts.open({
    host,
    types,
    dependencies,
    hooks: deps.onDelete ? { onDelete: deps.onDelete } : {},
    tokenOf: deps.tokenOf,
    makeWork,
    // There is no engine while the accounts are being opened, so a switch at that time refreshes
    // nothing.
    onSwitch: () => engine?.refreshAll(),
    // The callback from outside runs first. After a sign-out `next` is empty, so no account is
    // looked up, and neither followAuth nor resume runs.
    onAuthChange(old, next) {
      deps.onAuthChange?.(old, next);
      const account = next ? current() : null;
      account
        ?.followAuth(createTraceContext('followAuth'))
        .catch((error) => logger.warn('A sign-in in a business counts from the next start on', error));
      // Some changes may have been waiting for the next sign-in.
      account?.mutations.resume();
    },
    ...(deps.renewAuth && { renewAuth: deps.renewAuth }),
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
      // A getter, so the strategy is asked for at each access and a later change of it counts
      // without a new engine.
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
    // The work on the accounts was built with these plugins, so the accounts are closed before the
    // plugins are taken down, which happens one by one in their order.
    async close() {
      await accounts?.close();
      for (const plugin of plugins) await plugin.destructor?.();
    },
  };
}
