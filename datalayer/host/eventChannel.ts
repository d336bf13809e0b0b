/** Starts an account's stream of changes, and checks whether its service is available. */
import { uuid } from '../../core/ids';
import { createLogger } from '../../core/logger';
import type { Trace } from '../../core/trace';
import type { WorkerHost } from '../../host/types';
import type { ChangedInstances } from '../../protocol/commands';
import type { HttpClient } from '../../protocol/zir';
import { FEATURE_VERSION } from '../contracts/constants';
import { type NodeRef, type NodeTypeDef, SyncSource } from '../contracts/graph';
import type { EntityTypeEntry } from '../contracts/plugins';
import type { GraphStore } from '../engine/graph/store';
import type { MutationEngine } from '../engine/mutations/mutationEngine';
import { convertNodeTypeToVantleType, convertVantleTypeToNodeType } from '../model/vantle';
import { ServiceAvailability } from '../sync/stream/availability';
import { serviceResultsToMutationDeps } from '../sync/stream/keys';
import { VantleEventManager } from '../sync/stream/manager';
import { associationsOf, convertersOf, getVantleEntityFilter } from '../sync/stream/model';
import type { EventManagerDI } from '../sync/stream/types';
import type { SyncEngineDI } from '../sync/types';

const logger = createLogger('vellora-core');
/**
 * Both callbacks of the availability check use this one path, so what one start saves is what the
 * next start reads.
 */
const AVAILABILITY = ['SyncManager', 'EventSyncAvailable'] as const;

/** Settings that the program may pass when it starts the data layer. */
export interface EventChannelSettings {
  isEnabled?: boolean;
  /** "*" for all types, or the names and groups of some. By default those that come on the stream alone. */
  entityFilter?: EventManagerDI['vantleEntityFilter'];
  /** The address to ask whether the service is available, in place of its own. */
  serviceAvailabilityOverrideUrl?: string;
}
interface EventChannelDeps extends EventChannelSettings {
  host: WorkerHost;
  http: HttpClient;
  types: readonly EntityTypeEntry[];
  mutations: Pick<MutationEngine, 'markDependencySynced' | 'markAllSynced'>;
  onNews: EventManagerDI['onNews'];
  onConnected: EventManagerDI['onConnected'];
  onServiceRun: EventManagerDI['onServiceRun'];
}

/**
 * Turns the settings into the dependencies of the event manager. The default for isEnabled applies
 * only when the setting is undefined, so an explicit false stays false.
 */
function streamDI({
  host,
  types,
  mutations,
  onNews,
  onConnected,
  onServiceRun,
  entityFilter,
  isEnabled = true,
}: EventChannelDeps): EventManagerDI {
  // Keyed by type name, so if two entries shared a name the later one would win.
  const typeDefs: Record<string, NodeTypeDef> = Object.fromEntries(
    types.map(({ typeDef }) => [typeDef.name, typeDef]),
  );
  // Only a missing filter falls back to the default; an empty list is kept as it is. In the
  // default, flatMap drops a type from another source by giving an empty array for it.
  const filter =
    entityFilter ??
    types.flatMap(({ typeDef }) => (typeDef.syncSource === SyncSource.VANTLE ? typeDef.name : []));
  const streamed = getVantleEntityFilter(typeDefs, filter);
  // Worked out once here, as are the type definitions and associations, so the getters below
  // return the same objects at each call.
  const converters = convertersOf(types, filter);
  return {
    convertNodeTypeToVantleType,
    convertVantleTypeToNodeType,
    newEventSource: (url, headers) => host.newEventSource(url, headers),
    vantleEntityFilter: filter,
    isVantleEnabled: isEnabled,
    getNodeTypeDefs: () => typeDefs,
    // The name becomes a readable prefix of the id: "tab" gives "tab-" followed by a fresh uuid.
    uuid: (name) => `${name}-${uuid()}`,
    featureVersion: FEATURE_VERSION,
    getVantleConverters: () => converters,
    getVantleAssociation: associationsOf(typeDefs, streamed),
    markDependencySynced: (...shown) => mutations.markDependencySynced(...shown),
    markAllSynced: (...shown) => mutations.markAllSynced(...shown),
    onNews,
    onConnected,
    onServiceRun,
  };
}

/** The versions that the stream must still bring before the graph reflects the service's answer. */
export async function versionsToAwait(
  trc: Trace,
  store: GraphStore,
  changed: ChangedInstances,
): Promise<Record<string, number>> {
  // The lookup that serviceResultsToMutationDeps takes has no place for the store's second
  // argument, so these wrappers fill in null.
  const graph = {
    getNode: (t: Trace, ref: NodeRef) => store.getNode(t, null, ref),
    getEdge: (t: Trace, edge: { src: NodeRef; dst: NodeRef }) => store.getEdge(t, null, edge),
  };
  const missing = await serviceResultsToMutationDeps(trc, { convertVantleTypeToNodeType }, graph, changed);
  // No result counts as nothing to wait for and gives an empty record. Otherwise only the version
  // of each entry is kept: a key "k" with version 7 becomes { k: 7 }.
  return Object.fromEntries([...(missing ?? [])].map(([key, { version }]) => [key, version]));
}

/**
 * Returns the function that the sync engine calls to start the stream. The dependencies are built
 * once, outside it, while each start gets its own availability check and manager.
 */
export function eventChannelStarter(
  deps: EventChannelDeps,
): NonNullable<SyncEngineDI['initSyncEventManager']> {
  const di = streamDI(deps);
  return async (trc, host, token, jwt, clientID, storage, usedPrebuilt, switchEventSync) => {
    const availability = new ServiceAvailability({
      httpProvider: deps.http,
      host,
      url: deps.serviceAvailabilityOverrideUrl ?? null,
      async onChange(t, isAvailable) {
        try {
          // The flag is turned round: a service that is available passes false, one that is not
          // passes true.
          await switchEventSync(t, !isAvailable);
        } catch (error) {
          // The next change of availability will try again.
          logger.error('Event sync could not be switched', error);
        }
      },
      // This callback is given no trace, so it reads with the one from the start; saving uses the
      // trace it is handed.
      getLastAvailability: () => storage.getSyncState<boolean>(trc, null, AVAILABILITY),
      saveLastAvailability: (t, isAvailable) =>
        storage.transact(t, 'saveLastAvailability', (tx) =>
          tx.replaceSyncState(t, AVAILABILITY, isAvailable),
        ),
    });
    const manager = new VantleEventManager(di, {
      getServiceHost: async (_trc, own) => `${own}/sync`,
    });
    // The manager is handed out only after init has finished. If init fails, the start rejects and
    // the caller gets no manager.
    await manager.init(
      trc,
      host,
      token,
      jwt,
      storage,
      clientID,
      {},
      usedPrebuilt,
      switchEventSync,
      availability,
    );
    return manager;
  };
}
