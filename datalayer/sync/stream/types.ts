/** The types of the stream's documents, and of the converters that node types provide for them. */
import type { TestEventTracker, Trace } from '../../../core/trace';
import type { EventSourceClient } from '../../../host/types';
import type {
  EdgeEntry,
  EdgePattern,
  GraphTransaction,
  NodeRecord,
  NodeRef,
  NodeTypeDef,
} from '../../contracts/graph';
import type { VantleTypeConverter } from '../../model/vantle';
import type { VantleEventManager } from './manager';

export interface EntityRef {
  id: string;
  type: number;
}
/** The two ends of a membership or an association. */
export interface LinkRef {
  src: EntityRef;
  dst: EntityRef;
  type?: number | null;
}
/** An entity as the stream brings it, with the fields of its own type. */
export interface EntityInstance {
  ref: EntityRef;
  version?: number;
  label?: string | null;
  ownerId?: number | null;
  created?: number;
  updated?: number;
  [field: string]: unknown;
}
export interface StreamDocument {
  updated?: number;
  operation?: number;
  instance?: { type?: number; ref?: EntityRef | LinkRef; version?: number; [field: string]: unknown };
}

/** The changes that a document stands for. A pattern that names one end alone removes all edges at that port. */
export interface NodesAndEdges {
  nodes?: { nodesToUpsert: NodeRecord[]; nodesToDelete: NodeRef[] };
  edges?: { edgesToCreate: EdgeEntry[]; edgesToDelete: EdgePattern[] };
}
export interface VantleConverterContext {
  currentUserID: number;
  eventManager: VantleEventManager;
  converters: DocumentConverters;
  dataHelpers: DataHelpers;
  /** For reading only: the caller writes what the converter returns. */
  tx: GraphTransaction;
}
export type DocumentConverter = (
  trc: Trace,
  instance: EntityInstance,
  context: VantleConverterContext,
) => Promise<NodesAndEdges | null>;
/** By the number of the entity type. */
export type DocumentConverters = Readonly<Record<number, DocumentConverter | undefined>>;
export type DataHelpers = Readonly<Record<string, unknown>>;

export type AssociationEdge = Pick<EdgeEntry, 'srcType' | 'srcPort' | 'dstType' | 'dstPort'>;

export interface EventManagerDI extends VantleTypeConverter {
  newEventSource?(url: string, headers: Record<string, string>): EventSourceClient | null;
  /**
   * "*" for everything that the service streams, or the names and feature groups of the node types that come on the
   * stream alone.
   */
  vantleEntityFilter: '*' | readonly string[];
  isVantleEnabled: boolean;
  getNodeTypeDefs(): Readonly<Record<string, NodeTypeDef>>;
  uuid(name: string): string;
  /** For tests: how long a connection is good for, in milliseconds. */
  mockExpiration?: number;
  featureVersion: string;
  getTestEventTracker?(): TestEventTracker | undefined;
  getVantleConverters(): DocumentConverters;
  getVantleAssociation(srcType: number, dstType: number, type: number): AssociationEdge | null;
  /** Reports that the graph has `key` at `version`, which is infinite for something deleted. */
  markDependencySynced(trc: Trace, key: string, version: number, tx: GraphTransaction): Promise<void>;
  /** Reports that everything has arrived that existed when the connection was opened. */
  markAllSynced(trc: Trace, openedAt: number, tx: GraphTransaction): Promise<void>;
  /** Called when something has arrived, or can be fetched: what has changed may be the share of a single note. */
  onNews(sharedNote?: string): void;
  /** Called when a connection begins: what has changed before it isn't announced. */
  onConnected(): void;
  /** Called with the name of the service's present run, by which a return to a backup can be noticed. */
  onServiceRun(run: string): void;
}
