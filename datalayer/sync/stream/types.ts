/** What passes between the stream of changes, its documents and the converters that node types bring along. */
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
  /** For reading: what the converter answers is written by its caller. */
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
  /** All that the service streams ("*"), or the names and feature groups of the node types that live on the stream. */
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
  /** The graph has seen that key at that version; infinite for what is gone. */
  markDependencySynced(trc: Trace, key: string, version: number, tx: GraphTransaction): Promise<void>;
  /** All that was there when the connection was opened has arrived. */
  markAllSynced(trc: Trace, openedAt: number, tx: GraphTransaction): Promise<void>;
  /** Something has arrived that waits to be applied. */
  onNews(): void;
}
