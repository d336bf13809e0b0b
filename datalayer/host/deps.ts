/** What the engine is assembled from: the service, synchronization and the plugins. */
import type { Trace } from '../../core/trace';
import type { VelloraEvent } from '../../protocol/bridge';
import type { NodeRecord } from '../contracts/graph';
import type {
  FileUploader,
  OfflineContentStrategy,
  Plugin,
  PluginDeps,
  ResolverContext,
} from '../contracts/plugins';
import type { GraphStore, StoreHooks } from '../engine/graph/store';
import type { IdSource } from '../engine/mutations/context';
import type { MutationEngine, MutationEngineOptions } from '../engine/mutations/mutationEngine';
import type { Accounts, AccountsOptions } from './accounts';
import type { Contributions } from './contributions';

export interface Deps {
  thriftComm: ResolverContext['thriftComm'];
  /** Gives up all calls to the service that are still unanswered. */
  giveUpCalls(): void;
  /** What the current account keeps on the device. */
  offlineContentStrategy(): OfflineContentStrategy;
  plugins(of: Pick<PluginDeps, 'featureFlags' | 'emit'> & { accounts(): Accounts }): readonly Plugin[];
  ids: IdSource;
  bestContext(trc: Trace, node: NodeRecord, store: GraphStore): Promise<string | null>;
  executors(of: {
    store: GraphStore;
    mutations(): MutationEngine;
    vaultUserID(): number | null;
  }): MutationEngineOptions['executors'];
  /** The uploader for files of nodes whose type has none of its own. */
  uploaderOf(store: GraphStore): FileUploader | null;
  tokenOf(auth: string, context: string): string | null;
  vaultUserOf(auth: string): number | null;
  handleAuthError(trc: Trace, error: Error, accounts: Accounts): Promise<Error>;
  onDelete?: StoreHooks['onDelete'];
  onAuthChange?: AccountsOptions['onAuthChange'];
  renewAuth?: AccountsOptions['renewAuth'];
  onRemoved?: AccountsOptions['onRemoved'];
  sync(of: SyncedAccount): SyncWork;
}

export interface SyncedAccount {
  userID: number;
  store: GraphStore;
  accounts: Accounts;
  contributions: Contributions;
  mutations: MutationEngine;
  emit(event: VelloraEvent): void;
  /** If not, only what it has left is sent. */
  isInUse: boolean;
}

/** Keeps the account synchronized with the service. */
export interface SyncWork {
  start(options: { noSync: boolean }): Promise<void>;
  stop(): Promise<void>;
  /** Whether the download is complete, so that a node missing here doesn't exist elsewhere either. */
  isComplete(trc: Trace): Promise<boolean>;
  /** Tries again at once, since the network may be back. */
  retryNow(): void;
  /** Whether the service was started anew since the last visit. It may have lost something that this device has. */
  isServiceNew(trc: Trace): Promise<boolean>;
  /** Fetches what is new, and finds what is to be sent again. */
  visit(trc: Trace): Promise<unknown>;
  /** Sends the commands that belong to confirmed changes. Resolves when all are sent or have to wait. */
  sendCommands(): Promise<void>;
  /** Called when the account's data has been removed from the device. */
  onCleared(trc: Trace): Promise<void>;
  /** Pauses background work, since the user is waiting for something. */
  suppress(): void;
}
