/** Connects the engine with the service, synchronization and the plugins. */
import { sleep } from '../../core/promises';
import { createTraceContext } from '../../core/trace';
import type { WorkerHost } from '../../host/types';
import { OfflineContentStrategy } from '../contracts/plugins';
import { getBestSyncContextForNode } from '../convert/contexts';
import { ThriftGraphInterface } from '../convert/executor';
import { initAccountLimitsNode } from '../convert/limits';
import { onNodeDeleted } from '../convert/registry';
import { convertUserFromService } from '../convert/user';
import { keepFile } from '../plugins/drafts';
import { vantleManagerPlugin } from '../plugins/stream';
import { telemetryPlugins } from '../plugins/telemetry';
import { getThriftPlugin } from '../plugins/thrift';
import { getUrlPlugin } from '../plugins/urls';
import { searchFolderOf } from '../search';
import {
  AuthErrorHandler,
  authOfContext,
  decodeAuthData,
  FieldFileUploader,
  getAuthPlugin,
  hasZIRData,
  idSource,
  NoteAttachmentUploader,
  needMonolithTokenRefresh,
  PluginTokenRefreshManager,
  refreshJWTFromMonolith,
  ThriftRemoteMutationExecutor,
  tokenRefresher,
  vaultUserIDOf,
} from '../service';
import type { VantleEventManager } from '../sync/stream/manager';
import { initUserSyncContext } from '../sync/userContext';
import type { Accounts } from './accounts';
import type { VelloraParams } from './assemble';
import type { Deps } from './deps';
import { setupDevicePlugins } from './features';
import { ServiceAccess } from './serviceAccess';
import { defaultSyncConfig, type SyncConfig } from './syncConfig';
import { Synchronization } from './synchronization';

/**
 * The parts refer to one another in a circle, so they are given functions that look things up when
 * called, not values. The error handler and the service access even name synchronization before
 * its declaration has run. That works as long as their constructors don't call those functions
 * themselves.
 */
export function makeDeps(host: WorkerHost, params: VelloraParams): Deps {
  const offlineContentStrategy = OfflineContentStrategy.EVERYTHING;
  // Holds the place until plugins() hands over the real accounts. Everything here that asks for
  // accounts() before then throws, so plugins() has to be called before the other functions that
  // need them.
  let accounts = (): Accounts => {
    throw new Error('The accounts are not open yet');
  };
  const authErrors = new AuthErrorHandler({
    users: () => accounts(),
    // Without a current engine the optional call gives undefined, which is turned into null here.
    revalidateAuth: async (trc, refused) =>
      (await synchronization.current?.revalidateAuth(trc, refused)) ?? null,
  });
  const handleAuthError = authErrors.handle;
  const access = new ServiceAccess({
    host,
    // Looked up at each call, because the variable accounts gets another function later on.
    currentUserID: (trc) => accounts().getCurrentUserID(trc, null),
    handleAuthError,
    isStreamed: (store) => synchronization.isStreamed(store),
    bringBack: (...lost) => synchronization.bringBack(...lost),
  });
  const { http, thriftComm, resourceManager } = access;
  const refreshAuthToken = tokenRefresher(http);
  // Fields of params.syncConfig replace the defaults one by one. Spreading undefined adds nothing,
  // so without a syncConfig the defaults hold as they are.
  const synchronization: Synchronization = new Synchronization({
    host,
    config: { ...defaultSyncConfig, ...(params.syncConfig as Partial<SyncConfig> | undefined) },
    access,
    clientCredentials: params,
    offlineContentStrategy,
    refreshAuthToken,
    // Passing accounts itself would hand over the function that throws, and the later assignment
    // would not reach it.
    accounts: () => accounts(),
    handleAuthError,
  });

  return {
    thriftComm,
    // The engine that is current at the time of the call decides. While there is none, the
    // strategy from above stands in.
    offlineContentStrategy: () => synchronization.current?.offlineContentStrategy ?? offlineContentStrategy,
    giveUpCalls: () => access.giveUpCalls(),
    plugins({ accounts: openAccounts, featureFlags, emit }) {
      // From here on, all the closures above see the open accounts.
      accounts = openAccounts;
      // Made anew at each call of plugins() and shared by the sign-in plugin and the URL plugin.
      const tokenRefreshManager = new PluginTokenRefreshManager({ refreshAuthToken });
      // A function, since the current engine can change while the plugins live on.
      const current = () => synchronization.current;
      const plugins = [
        ...telemetryPlugins(http, params),
        getAuthPlugin(http, tokenRefreshManager, params.deviceIdentifier, {
          initUserSyncContext,
          convertUserFromService,
          initAccountLimitsNode,
          // The current account sends its changes through its own work and gets the limit as a
          // number. Another user's changes go through sendLeft, which gets a promise that ends
          // after that time. The inner current is the account entry and hides the function of the
          // same name above.
          async flushChanges(userID, limit) {
            const { current } = accounts();
            if (current?.userID === userID) return current.work.flush(limit);
            return accounts().sendLeft(userID, sleep(limit));
          },
        }),
        getThriftPlugin(
          current,
          offlineContentStrategy,
          new NoteAttachmentUploader(resourceManager, () => access.stagedBlobsOf(accounts().current!.store)),
        ),
        getUrlPlugin(tokenRefreshManager),
        vantleManagerPlugin(
          () => current()?.syncManager.activityContext.syncEventManager as VantleEventManager | null,
        ),
      ];
      return setupDevicePlugins({ plugins }, { host, http, clientCredentials: params, featureFlags, emit });
    },
    ids: idSource,
    bestContext: (trc, node, store) => getBestSyncContextForNode(trc, node, null, store),
    // Called while an account builds its mutation engine, so mutations is a function that finds
    // the engine later. The local settings, however, are read at once, which requires that
    // plugins() has run.
    executors: ({ store, mutations, vaultUserID }) => ({
      CommandService: access.connectorOf(store),
      Thrift: new ThriftRemoteMutationExecutor({
        graph: new ThriftGraphInterface({
          graphStorage: store,
          thriftComm,
          localSettings: accounts().localSettings,
          // A getter, so that each access asks the engine of this store. A plain property would
          // keep the value from the time when the executor was built.
          get offlineContentStrategy() {
            return synchronization.engineOf(store)?.offlineContentStrategy ?? offlineContentStrategy;
          },
          stagedBlobManager: access.stagedBlobsOf(store),
          keepFile: (trc, file) => keepFile(trc, store, file),
          vaultUserProvider: {
            // With || a missing engine, null and 0 all lead to the number that the account has
            // taken from its token.
            getVaultUserID: () => synchronization.engineOf(store)?.vaultUserId || vaultUserID(),
          },
          dispatchCustomCommand: async (...command) => synchronization.outboxOf(store)?.keep(...command),
        }),
        mutationEngine: mutations,
        handleAuthError,
      }),
    }),
    uploaderOf: (store) => new FieldFileUploader(resourceManager, () => access.stagedBlobsOf(store)),
    tokenOf: authOfContext,
    vaultUserOf: vaultUserIDOf,
    handleAuthError,
    onDelete: onNodeDeleted(() => accounts().localSettings),
    onAuthChange(old, next) {
      authErrors.noteChange(old, next);
      synchronization.onAuthChange();
    },
    // Tokens without ZIR data are renewed through thriftComm in any case. The others are renewed
    // only if their token needs it, and otherwise the result is null.
    async renewAuth(trc, authStr) {
      const auth = decodeAuthData(authStr);
      if (!hasZIRData(auth)) return refreshJWTFromMonolith(trc, auth, thriftComm);
      return needMonolithTokenRefresh(auth.token) ? refreshAuthToken(trc, auth) : null;
    },
    // The search folder goes first, and a failure there is swallowed so that the cached resources
    // are still deleted. A failure of that second step reaches the caller.
    async onRemoved(userID) {
      // There may be no such folder.
      await host.files.unlink(searchFolderOf(host.files, userID)).catch(() => {});
      await resourceManager.deleteCacheForUser(createTraceContext('onRemoved'), userID);
    },
    sync: synchronization.open,
  };
}
