/** Access to the service: calls, and for each account's store the executors that send its commands and files. */
import { toError } from '../../core/errors';
import { createLogger } from '../../core/logger';
import type { Trace } from '../../core/trace';
import type { WorkerHost } from '../../host/types';
import { PERSONAL_USER_CONTEXT } from '../contracts/constants';
import type { PendingMutation } from '../contracts/graph';
import { generateResourceUrl } from '../convert/contexts';
import type { GraphStore } from '../engine/graph/store';
import {
  HalcyonResourceManager,
  httpClient,
  httpProtocol,
  MiravaConnectorAndExecutor,
  makeThriftComm,
  RunningCalls,
  ThriftStagedBlobManager,
} from '../service';
import { versionsToAwait } from './eventChannel';

const logger = createLogger('vellora-core');

interface AccessDeps {
  host: WorkerHost;
  currentUserID(trc: Trace): Promise<number | null>;
  handleAuthError(trc: Trace, error: Error): Promise<Error>;
  /** Whether changes made by the service arrive on the account's stream. */
  isStreamed(store: GraphStore): boolean;
  /** Gives the service what it has lost, and what the command is about. */
  bringBack(store: GraphStore, command: PendingMutation, missing: { id: string; type: number }): void;
}

/**
 * All clients made here send through one transport wrapped by the same RunningCalls, so giving up
 * reaches the calls of every account. What belongs to a single store is made when first asked for
 * and then reused.
 */
export class ServiceAccess {
  private readonly deps: AccessDeps;
  private readonly calls = new RunningCalls();
  private readonly transport;
  readonly thriftComm;
  readonly http;
  readonly resourceManager: HalcyonResourceManager;
  /**
   * Keyed weakly by store, so an entry doesn't keep a store alive that nothing else uses.
   */
  private readonly connectors = new WeakMap<GraphStore, MiravaConnectorAndExecutor>();
  private readonly stagedBlobs = new WeakMap<GraphStore, ThriftStagedBlobManager>();

  constructor(deps: AccessDeps) {
    const { host } = deps;
    // Deps and transport must be set before filesWith is called, since it reads both.
    this.deps = deps;
    this.transport = this.calls.http(host.http);
    this.thriftComm = makeThriftComm({ getProtocol: httpProtocol(this.transport) });
    this.http = httpClient(this.transport);
    this.resourceManager = this.filesWith(deps.currentUserID);
  }
  /**
   * Managers made here differ only in how they find the user; files, transport and cache wrapper
   * come from the same host.
   */
  private filesWith(currentUserID: AccessDeps['currentUserID']): HalcyonResourceManager {
    const { files, resourceCache } = this.deps.host;
    return new HalcyonResourceManager({
      host: { files, http: this.transport, resourceCache: this.calls.resourceCache(resourceCache) },
      currentUserID,
    });
  }
  giveUpCalls(): void {
    this.calls.giveUp();
  }

  /**
   * The same store gets the same connector each time, which stagedBlobsOf relies on to send files
   * and commands through one executor.
   */
  connectorOf(store: GraphStore): MiravaConnectorAndExecutor {
    let connector = this.connectors.get(store);
    if (!connector) {
      connector = new MiravaConnectorAndExecutor({
        getHttpTransport: () => this.transport,
        handleAuthError: this.deps.handleAuthError,
        vantleEventManager: { isEnabled: () => this.deps.isStreamed(store) },
        findDependencies: (trc, changed) => versionsToAwait(trc, store, changed),
        onMissing: (...missing) => this.deps.bringBack(store, ...missing),
        // The command is already carried out at this point, so a failure to remember it is only
        // logged and doesn't make the command itself fail.
        onDone(mutation) {
          try {
            store.sent.add(mutation);
          } catch (error) {
            logger.warn(`If the service loses ${mutation.name}, it won’t get it again`, toError(error));
          }
        },
      });
      this.connectors.set(store, connector);
    }
    return connector;
  }
  stagedBlobsOf(store: GraphStore): ThriftStagedBlobManager {
    let manager = this.stagedBlobs.get(store);
    if (!manager) {
      manager = new ThriftStagedBlobManager({
        graphStorage: store,
        blobStorage: store.keyValues,
        // Another account may be in use while this one sends what it has left.
        resourceManager: this.filesWith(async (trc) => {
          // The owner is read from the store itself. Only if no user is recorded there does the
          // current one count.
          const owner = await store.getSyncContextMetadata(trc, null, PERSONAL_USER_CONTEXT);
          return owner?.userID ?? this.deps.currentUserID(trc);
        }),
        miravaConnector: this.connectorOf(store),
        generateResourceUrl,
      });
      this.stagedBlobs.set(store, manager);
    }
    return manager;
  }
}
