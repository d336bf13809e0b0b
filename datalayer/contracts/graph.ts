/**
 * The contracts of the graph and its mutations, which all parts of the data layer share. Types only.
 *
 * The graph has two layers. The *confirmed store* holds what the service has confirmed. It is on disk; synchronization,
 * converters and the remote runs of mutations write it. The *optimistic layer* is the result of replaying the pending
 * mutations over it. It is in memory; only the pending mutations themselves are on disk. Queries and optimistic runs
 * read both layers together, remote runs read only the confirmed store.
 */
import type { SerializedError } from '../../core/errors';
import type { FieldType, Schema, ValueOf } from '../../core/fieldTypes';
import type { EdgeEntry, NodeRef, Stash } from '../../core/stash';
import type { Trace } from '../../core/trace';

export type { EdgeEntry, FieldType, NodeRef, Schema, Stash };

// ---------------------------------------------------------------------------------------------- nodes and edges

/** By port name, the edges that start or end there. */
export type Ports = Record<string, Stash>;

/** What nodes hold, by the names of their types. Files that define types add them, as `model/types` does. */
// biome-ignore lint/suspicious/noEmptyInterface: it is filled where types are defined
export interface FieldsByType {}
export type FieldsOf<Def extends NodeTypeDef> = { [D in Def as D['name']]: ValueOf<D['schema']> };

export interface NodeRecord<Type extends string = string> extends NodeRef<Type> {
  /** The service's update sequence number, 0 for a node that it hasn't seen. */
  version: number;
  label: string;
  localChangeTimestamp: number;
  /** Numeric id of the owning user, 0 when unknown. */
  owner: number;
  syncContexts: string[];
  NodeFields: Type extends keyof FieldsByType ? FieldsByType[Type] : Record<string, unknown>;
  /** A port with many edges is put together only when it is read, so don't spread these records. */
  inputs: Ports;
  outputs: Ports;
}

/** Names one end of an edge or both. One end alone stands for all edges at that port of that node. */
export type EdgePattern = Partial<EdgeEntry>;

/** The changed part of a node, with fields at any depth. Null clears a field, an absent one stays as it is. */
export interface NodeChange {
  label?: string;
  version?: number;
  localChangeTimestamp?: number;
  owner?: number;
  NodeFields?: Record<string, unknown>;
  /** Cached fields to set with the change, by dotted path ("content.content"). */
  CacheFields?: Record<string, unknown>;
}

export interface Step {
  edge: ['inputs' | 'outputs', string];
  type: string;
}
export interface Hit extends NodeRef {
  edge: EdgeEntry;
}
/** One result of a named query: the node's id and type and the query's `includeFields`. */
export interface QueryEntry extends NodeRef {
  [field: string]: unknown;
}

// ---------------------------------------------------------------------------------------------- type definitions

export const SyncSource = { THRIFT: 'THRIFT', VANTLE: 'VANTLE', LOCAL: 'LOCAL' } as const;
export type SyncSource = (typeof SyncSource)[keyof typeof SyncSource];
export const EdgeConstraint = { REQUIRED: 'REQUIRED', OPTIONAL: 'OPTIONAL', MANY: 'MANY' } as const;
export type EdgeConstraint = (typeof EdgeConstraint)[keyof typeof EdgeConstraint];
export const EdgeType = {
  ANCESTRY: 'ANCESTRY',
  ANCESTRY_LINK: 'ANCESTRY_LINK',
  LINK: 'LINK',
  VIEW: 'VIEW',
  MEMBERSHIP: 'MEMBERSHIP',
} as const;
export type EdgeType = (typeof EdgeType)[keyof typeof EdgeType];

export interface EdgeEnd {
  type: string | readonly string[];
  constraint?: EdgeConstraint;
  /** The port on the other node, or several if the edge may be at any of them. */
  denormalize?: string | readonly string[];
}
export interface EdgeDef {
  constraint: EdgeConstraint;
  type: EdgeType;
  /** The other node is the edge's source; the edge ends at this node's `inputs`. */
  from?: EdgeEnd;
  /** The other node is the edge's target; a bare type name gives it no port. */
  to?: string | EdgeEnd;
}
export interface CachedFieldDef {
  type: FieldType;
  allowStale: boolean;
  allowStaleOnFillFailure?: boolean;
  cacheTimeout?: number;
  defaultValue?: unknown;
  dependentFields?: readonly string[];
  lookasideThreshold?: number;
}
export interface FieldRule {
  regex?: RegExp;
  min?: number;
  max?: number;
  debugName?: string;
}
export interface NodeTypeDef {
  name: string;
  syncSource: SyncSource;
  vantleFeatureGroup?: string;
  schema: Schema;
  fieldValidation?: { readonly [field: string]: FieldRule };
  cache?: { readonly [path: string]: CachedFieldDef };
  edges?: { readonly [port: string]: EdgeDef };
  autoDelete?: { path: readonly ['inputs' | 'outputs', string]; value: number };
}

// ---------------------------------------------------------------------------------------------- index configuration

export type IndexOrderType = 'ASC' | 'DESC';
/** What an index holds for one node; an edge counts as the id at its other end. */
export type IndexValue = string | number | boolean | null;

/**
 * Reads values of other nodes without loading them, if their type lists these values in `lookups`. The value that is
 * made from them is worked out again when the other node changes.
 */
interface LookupReader {
  lookup(ref: NodeRef, field: string): IndexValue;
}
export interface IndexResolver {
  schemaType: FieldType;
  /** Must be synchronous and depend only on the node and the lookups. */
  resolver(node: NodeRecord, lookups: LookupReader): readonly IndexValue[];
  /** The GraphQL field that also returns this value. */
  graphqlPath?: string;
  /** Reads other nodes' lookups, so it is worked out again when one of them changes. */
  usesLookups?: boolean;
  /**
   * For a value that is reached by one edge: the id at its other end if that node's type is `own`, or its lookup of
   * this name if the type is `from`. The engine follows the edge itself and never calls `resolver`.
   */
  via?: {
    direction: 'inputs' | 'outputs';
    port: string;
    own: string | null;
    from: string;
    lookup: string;
  };
  /** Text that is compared by code unit and not by language. */
  isRank?: boolean;
  /** For an edge: the types at the other end. */
  edgeTypes?: readonly string[];
  /**
   * For the nodes at the other end of this node's own edges at a port, the first one or all. They are read from the
   * edges, which are in memory, and not stored a second time. `resolver` must return the same.
   */
  ends?: { direction: 'inputs' | 'outputs'; port: string; isMany?: boolean };
  /** For a count of edges at a port of this node: kept by edge changes, never counted in a query. */
  edgeCount?: { direction: 'inputs' | 'outputs'; port: string };
}
export interface IndexPart {
  field: string;
  order: IndexOrderType;
  isMatchField: boolean;
}
interface IndexDef {
  index: readonly IndexPart[];
  indexCondition?: readonly { field: string; value: IndexValue; ignoreForFiltering?: boolean }[];
}
export interface SortKey {
  field: string;
  order: IndexOrderType;
}
type QueryParam =
  | { match: { field: string }; optional?: boolean; defaultValue?: IndexValue }
  | { range: { field: string }; optional?: boolean }
  | { sort: { readonly [option: string]: readonly SortKey[] }; defaultValue: string };
export interface NamedQuery {
  params?: { readonly [name: string]: QueryParam };
  sort?: readonly SortKey[];
  filter?: readonly { field: string; value: IndexValue; ignoreForFiltering?: boolean }[];
  includeFields?: readonly string[];
  traversalName?: string;
  cacheInMemory?: boolean;
  internalOnly?: boolean;
}
export interface NodeIndexConfig {
  /** Raise it when the values get another meaning: those on disk are then worked out again. */
  version?: number;
  indexResolvers: { readonly [name: string]: IndexResolver };
  indexes?: { readonly [name: string]: IndexDef };
  lookups?: readonly string[];
  queries?: { readonly [name: string]: NamedQuery };
  /** Which nodes the list of the whole type has, if not all. */
  listed?: NonNullable<NamedQuery['filter']>;
}

// ---------------------------------------------------------------------------------------------- reading

/** A live query. It runs again when, and only when, something that it has read has changed. */
export interface Watcher {
  readonly id: string;
  /** `dependencyKey` in `engine/graph/dependencies` makes the keys. */
  dependOn(key: string): void;
  /** Runs the query again after that time, for values that expire. */
  triggerAfterTime(milliseconds: number): void;
}

export interface CachedField {
  values: Record<string, unknown>;
  isStale: boolean;
}

/**
 * The reads for converters, mutators, resolvers and activities. If something is missing they return null, never an
 * error.
 */
export interface GraphReader {
  getNode<T extends string>(
    trc: Trace,
    watcher: Watcher | null,
    ref: NodeRef<T>,
  ): Promise<NodeRecord<T> | null>;
  batchGetNodes<T extends string>(
    trc: Trace,
    watcher: Watcher | null,
    type: T,
    ids: readonly string[],
  ): Promise<(NodeRecord<T> | null)[]>;
  getGraphNodesByType<T extends string>(
    trc: Trace,
    watcher: Watcher | null,
    type: T,
  ): Promise<NodeRecord<T>[]>;
  getGraphNodeRefsByType(trc: Trace, watcher: Watcher | null, type: string): Promise<NodeRef[]>;
  getEdge(
    trc: Trace,
    watcher: Watcher | null,
    edge: { src: NodeRef; dst: NodeRef },
  ): Promise<EdgeEntry | null>;
  traverseGraph(trc: Trace, watcher: Watcher | null, start: NodeRef, path: readonly Step[]): Promise<Hit[]>;
  queryGraph(
    trc: Trace,
    watcher: Watcher | null,
    type: string,
    query: string,
    args: Record<string, unknown>,
  ): Promise<QueryEntry[]>;
  getNodeCachedField(
    trc: Trace,
    watcher: Watcher | null,
    ref: NodeRef,
    path: string,
  ): Promise<CachedField | null>;
}

/** Sync state, sync contexts and custom tables. Only the confirmed store has them. */
export interface SyncStateReader {
  getSyncState<T = unknown>(trc: Trace, watcher: Watcher | null, path: readonly string[]): Promise<T | null>;
  getSyncContextMetadata(
    trc: Trace,
    watcher: Watcher | null,
    context: string,
  ): Promise<SyncContextMetadata | null>;
  getAllSyncContextMetadata(trc: Trace, watcher: Watcher | null): Promise<Map<string, SyncContextMetadata>>;
  getCustomSyncState<T = unknown>(
    trc: Trace,
    watcher: Watcher | null,
    table: string,
    key: string,
  ): Promise<T | null>;
  getCustomSyncStateKeys(trc: Trace, watcher: Watcher | null, table: string): Promise<string[]>;
  /** Whether the table holds anything, without reading it. */
  hasCustomSyncState(trc: Trace, watcher: Watcher | null, table: string): Promise<boolean>;
  hasCustomSyncStateKey(trc: Trace, watcher: Watcher | null, table: string, key: string): Promise<boolean>;
  batchGetCustomSyncState<T = unknown>(
    trc: Trace,
    watcher: Watcher | null,
    table: string,
    keys: readonly string[],
  ): Promise<Map<string, T>>;
  getStoredLocale(trc: Trace, watcher: Watcher | null): Promise<string | null>;
}

/** Kept per sync context. `authToken` of the personal and the business context is filled on reading. */
export interface SyncContextMetadata {
  userID: number;
  isVaultUser: boolean;
  authToken?: string | null;
  privilege?: string;
  sharedNotebookGlobalID?: string;
  sharedNotebookNoteStoreUrl?: string;
  sharedNoteID?: string;
  [field: string]: unknown;
}

// ---------------------------------------------------------------------------------------------- writing

/**
 * A write transaction of the confirmed store. Its writes are collected in memory, where its own reads see them. The
 * commit applies them all in one synchronous step, so nobody else ever sees half of them.
 */
export interface GraphTransaction extends GraphReader, SyncStateReader {
  /**
   * Stores the node in that context, with exactly the given edges at the ports that its own type declares. Ports that
   * other types add (`children`, `attachments`, `memberships`, `shortcut` ...) stay as they are. A stored node with a
   * higher `version` is kept. Returns the node as it was stored before, with all its ports.
   */
  replaceNodeAndEdges(trc: Trace, context: string, node: NodeRecord): Promise<NodeRecord | null>;
  /** Creates or replaces the node and leaves its edges. */
  replaceNode(trc: Trace, context: string, node: NodeRecord): Promise<void>;
  updateNode(trc: Trace, context: string, ref: NodeRef, change: NodeChange): Promise<void>;
  /** Runs `work` right before the commit, when nobody else can change anything. */
  atEnd(work: () => Promise<void>): void;
  /** Sets one field when the transaction commits; several calls for one field leave the last value. */
  updateNodeDeferred(trc: Trace, ref: NodeRef, path: readonly string[], value: unknown): Promise<void>;
  /**
   * Removes the context from the node. With the last one, the node goes, and so do its edges, the nodes that it
   * contains and what its converter's `onDelete` clears. The real-time context removes the node at once. Returns
   * whether this has removed the node.
   */
  deleteNode(trc: Trace, context: string, ref: NodeRef): Promise<boolean>;
  replaceEdges(trc: Trace, remove: readonly EdgePattern[], create: readonly EdgeEntry[]): Promise<void>;
  /** The value becomes stale as soon as one of these fields differs from what is given here. */
  setNodeCachedField(
    trc: Trace,
    ref: NodeRef,
    path: string,
    value: unknown,
    dependentFields: Record<string, unknown>,
  ): Promise<void>;

  replaceSyncState(trc: Trace, path: readonly string[], value: unknown): Promise<void>;
  updateSyncState(trc: Trace, path: readonly string[], fields: Record<string, unknown>): Promise<void>;
  deleteSyncState(trc: Trace, path: readonly string[]): Promise<void>;
  createSyncContext(trc: Trace, context: string, metadata: SyncContextMetadata): Promise<void>;
  updateSyncContextMetadata(trc: Trace, context: string, fields: Partial<SyncContextMetadata>): Promise<void>;
  deleteSyncContext(trc: Trace, context: string): Promise<void>;
  replaceCustomSyncState(trc: Trace, table: string, key: string, record: unknown): Promise<void>;
  deleteCustomSyncState(trc: Trace, table: string, key: string): Promise<void>;
  /**
   * Removes the mutation from the pending ones in the same commit that stores its result. Otherwise the old state would
   * show for a moment, or the change be applied twice.
   */
  settleMutation(trc: Trace, mutationID: string): Promise<void>;
  /** Lets all pending changes concern another node, which takes the place of the one that they name. */
  redirectPending(trc: Trace, replaced: string, heir: string): Promise<void>;
  /** Adds a record after all others to a table of the account's `KeyValueStorage`, in the same commit. */
  appendValue(trc: Trace, table: string, value: unknown): Promise<void>;
  /** Empties the account's graph and sync state; pending mutations, staged files and drafts stay. */
  clearAllData(trc: Trace): Promise<void>;
}

/** The confirmed store of one account. */
export interface GraphStorage extends GraphReader, SyncStateReader {
  readonly config: { nodeTypes: Readonly<Record<string, NodeTypeDef>> };
  /**
   * Write transactions run one after the other, in the order in which they were started. If `body` throws, nothing is
   * written. Inside a transaction, pass on the outer one: a nested call without it would wait for itself, and is
   * refused.
   */
  transact<T>(
    trc: Trace,
    name: string,
    body: (tx: GraphTransaction) => Promise<T>,
    outerOrTimeLimit?: GraphTransaction | number | null,
  ): Promise<T>;
  /**
   * For work that waits for the service. Other transactions may commit meanwhile. If that has changed anything that
   * `body` has read, nothing is written and `body` runs again, with `isAgain`.
   */
  transactAside<T>(
    trc: Trace,
    name: string,
    body: (tx: GraphTransaction, isAgain: boolean) => Promise<T>,
  ): Promise<T>;
  readonly ephemeralState: EphemeralState;
  configureIndexes(trc: Trace, setProgress: (fraction: number) => void): Promise<number>;
  addChangeHandler(handler: StorageChangeHandler): () => void;
}

/** Values that don't outlive the worker. */
export interface EphemeralState {
  getValue<T = unknown>(trc: Trace, watcher: Watcher | null, table: string, key: string): Promise<T | null>;
  getValues<T = unknown>(trc: Trace, watcher: Watcher | null, table: string): Promise<Map<string, T>>;
  getEphemeralFlag(trc: Trace, table: string, key: string): Promise<boolean>;
  transactEphemeral<T>(
    trc: Trace,
    name: string,
    body: (tx: {
      setValue(trc: Trace, table: string, key: string, value: unknown): Promise<void>;
      clearTable(trc: Trace, table: string): Promise<void>;
    }) => Promise<T>,
  ): Promise<T>;
}

export const StorageChangeType = {
  Create: 'Create',
  Replace: 'Replace',
  Delete: 'Delete',
  Undo: 'Undo',
} as const;
export type StorageChangeType = (typeof StorageChangeType)[keyof typeof StorageChangeType];
export const StorageChangePath = { TableName: 0, Key: 1 } as const;
export interface StorageChange {
  type: StorageChangeType;
  /** [table, key]; the table of a node type is `tableForNodeType(type)`, its key the node id. */
  path: readonly [table: string, key: string];
  value: unknown;
  /** Whether it was made on this device, and the service hasn't confirmed it yet. */
  isUnconfirmed?: boolean;
}
/**
 * Is told of every committed change, and of those that wait to be sent. If the app ends or the handler fails before it
 * is done, it is told again after the next start. So it may hear of a node twice, the second time only of its present
 * state.
 */
export interface StorageChangeHandler {
  handleChangeEvents(changes: readonly StorageChange[]): Promise<void>;
}

/** Key-value tables, of one account ("Auth", preferences of the data layer) or of the whole device. */
export interface KeyValueStorage {
  transact<T>(trc: Trace, name: string, body: (tx: KeyValueTransaction) => Promise<T>): Promise<T>;
  getValue<T = unknown>(trc: Trace, watcher: Watcher | null, table: string, key: string): Promise<T | null>;
}
export interface KeyValueTransaction {
  getValue<T = unknown>(trc: Trace, watcher: null, table: string, key: string): Promise<T | null>;
  batchGetValues<T = unknown>(
    trc: Trace,
    watcher: null,
    table: string,
    keys: readonly string[],
  ): Promise<Map<string, T>>;
  getKeys(trc: Trace, watcher: null, table: string): Promise<string[]>;
  setValue(trc: Trace, table: string, key: string, value: unknown): Promise<void>;
  removeValue(trc: Trace, table: string, key: string): Promise<void>;
  clearTable(trc: Trace, table: string): Promise<void>;
}
/** Settings of the device that converters and activities read: texts by user and key, and system values. */
export interface LocalSettings {
  getVelloraValue(trc: Trace, userID: number, key: string): Promise<string | null>;
  setVelloraValue(trc: Trace, userID: number, key: string, text: string): Promise<void>;
  getSystemValue(trc: Trace, watcher: Watcher | null, key: string): Promise<string | null>;
  setSystemValue(trc: Trace, key: string, value: string): Promise<void>;
}

// ---------------------------------------------------------------------------------------------- mutations

/** [seed, node id, owner's user id, owner from which the sync context is picked] */
export type IdTuple = [seed: string, nodeID: string, ownerUserID: number, owner: NodeRef | number];

export interface Blob {
  name: string;
  content: string;
  hash: string;
  size: number;
  editSequenceNumber?: number;
}
export type GraphChangeOp =
  | {
      changeType: 'Node:CREATE';
      node: NodeRecord;
      id: IdTuple;
      remoteFields?: Record<string, unknown>;
      blobs?: Record<string, Record<string, unknown>>;
    }
  | { changeType: 'Node:UPDATE'; nodeRef: NodeRef; node: NodeChange; remoteFields?: Record<string, unknown> }
  | { changeType: 'Node:DELETE'; nodeRef: NodeRef }
  | { changeType: 'Node:DELETE_MULTI'; nodes: readonly NodeRef[] }
  | {
      changeType: 'Edge:MODIFY';
      edgesToCreate?: readonly EdgeEntry[];
      edgesToDelete?: readonly EdgePattern[];
      remoteFields?: Record<string, unknown>;
    }
  | { changeType: 'Blob:UPLOAD'; stagedBlobID: string; id: IdTuple; remoteFields: Record<string, unknown> }
  | { changeType: 'Blob:REPLACE'; nodeRef: NodeRef; blob: Blob; remoteFields?: Record<string, unknown> }
  | {
      changeType: 'File:UPLOAD';
      stagedBlobID: string;
      remoteFields: Record<string, unknown>;
      remoteLocation: unknown;
    }
  | { changeType: 'Custom'; commandName: string; params: Record<string, unknown> };

export interface ExecutionResult {
  results: Record<string, unknown>;
  ops: GraphChangeOp[];
  /** Operations that the service gets after all of `ops`. The local run applies them at once. */
  lateOps?: GraphChangeOp[];
  /** Whether these nodes have got another version, or those of `ops` any change, since `ops` were worked out. */
  isStale?(nodes?: readonly NodeRef[]): boolean;
  /** Files and tasks that are still to be sent, and aren't needed once this has deleted their notes for good. */
  parts?: readonly { noteID: string; mutation: PendingMutation }[];
}
export interface RemoteCommand {
  command: string;
  nodeType: string;
  params: Record<string, unknown>;
  owner: NodeRef | number;
}

export const MutatorRemoteExecutorType = {
  Thrift: 'Thrift',
  CommandService: 'CommandService',
  Local: 'Local',
} as const;
export type MutatorRemoteExecutorType =
  (typeof MutatorRemoteExecutorType)[keyof typeof MutatorRemoteExecutorType];

type Params = Record<string, unknown>;
/** The contents of a refused change, for the screen that answers for it. */
export interface RefusedContents {
  /** The chat puts it back into its box. */
  chatMessage?: { thread: string; content: string };
  /** The note's editor says that this text is on the device alone, and goes on from the one below it. */
  noteText?: { note: string; hash?: string; hashBefore?: string };
  /** The note's editor says that there was no room for it. */
  noteFile?: { note: string; filename: string; stagedBlobID: string };
  /** Others have reworded the task meanwhile. The app asks which words stay. */
  taskWords?: { task: string; label: string; formerLabel?: string | null; others: string };
  /** The app says that the notebook wasn't deleted, since it has notes that the user hasn't seen. */
  fullNotebook?: string;
}
export interface MutatorDefinition {
  type: MutatorRemoteExecutorType;
  requiredParams: Schema;
  optionalParams: Schema;
  derivedParams?: Schema;
  resultTypes: Schema | null;
  /** Runs once, before the first run; what it stores belongs to the mutation in every run. */
  initParams?(trc: Trace, ctx: MutatorContext, given: Params, stored: Params): Promise<void>;
  /** Null if nothing changes on the device, and only the command goes to the service. */
  execute: ((trc: Trace, ctx: MutatorContext, params: never) => Promise<ExecutionResult>) | null;
  executeOnService?(trc: Trace, ctx: MutatorContext, params: never): Promise<RemoteCommand>;
  isInternal?: boolean;
  /** The executor for operations of a `Local` mutator that concern the service after all, such as a file. */
  remoteExecutor?: MutatorRemoteExecutorType;
  clientAlias?: string;
  /** Its names in earlier versions of the app, whose changes may still wait on somebody's device. */
  formerNames?: readonly string[];
  buffering?: { time: number };
  /** The mutation that replaces a change that was refused for good, so that nothing the user has written is lost. */
  instead?(
    params: Params,
    error: Error,
    ids: PendingMutation['ids'],
  ): { name: string; params: Params } | null;
  /**
   * Who tells the user that it was refused, and what they need for that. Where this says nothing, the app asks whether
   * to try the change again.
   */
  whenRefused?(params: Params, error: Error): RefusedContents;
  /**
   * The parameters with words of people that must not be lost. If these hold any, a refused change is kept though what it
   * was for is gone. A new name isn't worth that: it goes with what it named.
   */
  words?: readonly string[];
  /** It gives a new name to what is there, and nothing else. If it is refused, nothing waits for what becomes of it. */
  isRename?: true;
  /** What it has made stays in the lists though the service refuses it, and it is tried again now and then. */
  staysWhenRefused?(params: Params, error: Error): boolean;
  /** A letter, question or copy: it changes nothing that other commands are about, nor do they change what it means. */
  standsAlone?: true;
  /** It sends a file, which may take very long. Only changes that concern the file itself wait for it. */
  carriesFile?: true;
  /** Whether it makes a note together with files. It travels like a file, and what concerns the note waits for it. */
  bringsFiles?(params: Params): boolean;
  /** It goes before files that take long, though it concerns them. */
  overtakesFiles?: true;
  /** The note that gets a file, a task, or new words in a task, from it. */
  addsTo?(params: Params): string | undefined;
  /** The notes that it deletes for good. */
  expunges?(params: Params): readonly string[];
  rollupStrategy?: {
    ifParamsMatch: readonly { prev: string; next: string; isOptional?: boolean }[];
    combineParams: {
      readonly [param: string]: 'first' | 'last' | 'or' | ((held: unknown, next: unknown) => unknown);
    };
    /** Whether two changes, one after the other, do more than a single one with the parameters of both. */
    areSeparate?(held: Params, next: Params): boolean;
  };
}

export interface AnalyticsEvent {
  category: string;
  action: string;
  label?: string;
  dimensions?: Record<string, unknown>;
}
export interface DeterministicIds {
  createId(of: {
    entityType: string;
    userID: number;
    leadingSegments?: readonly { parts: readonly number[] }[];
  }): string;
  isDeterministicId(id: string): boolean;
}

/** What a mutator can use. Its ids and times are the same in every run of one mutation. */
export interface MutatorContext {
  fetchEntity<T extends string>(trc: Trace, ref: NodeRef<T>): Promise<NodeRecord<T> | null>;
  fetchEntities<T extends string>(
    trc: Trace,
    type: T,
    ids: readonly string[],
  ): Promise<(NodeRecord<T> | null)[]>;
  /** The text of a note, if it is on this device. */
  fetchText(trc: Trace, note: NodeRef): Promise<string | null>;
  traverseGraph(trc: Trace, start: NodeRef, path: readonly Step[]): Promise<Hit[]>;
  queryGraph(trc: Trace, type: string, query: string, args: Params): Promise<QueryEntry[]>;
  /** A complete new node. Dotted names set values in nested records, missing fields get their type's default. */
  createEntity(ref: NodeRef, fields: Params, owner?: number): NodeRecord;
  assignFields(type: string, fields: Params): NodeChange;
  generateID(trc: Trace, owner: NodeRef | number, serviceType: string, seed?: string): Promise<IdTuple>;
  generateCustomID(
    trc: Trace,
    ownerUserID: number,
    type: string,
    params: Params,
    target?: NodeRef,
  ): Promise<IdTuple | null>;
  generateDeterministicID(
    trc: Trace,
    userID: number,
    type: string,
    generator: DeterministicIds,
    leadingSegments?: readonly { parts: readonly number[] }[],
  ): Promise<IdTuple>;
  generateFileUrl(
    trc: Trace,
    parent: NodeRef,
    parentType: string,
    parentID: string,
  ): Promise<[seed: string, name: string]>;
  resolveOwnerRef(trc: Trace, node: NodeRef): Promise<number>;
  updateAnalytics(events: Record<string, AnalyticsEvent>): void;
  md5(text: string): string;
  readonly timestamp: number;
  readonly thriftTimestamp: number;
  readonly userID: number;
  readonly vaultUserID: number | null;
  readonly isOptimistic: boolean;
  readonly isOptimisticRerun: boolean;
}

export const GraphMutationRuleWhen = { Always: 'Always' } as const;
export interface MutationRule {
  /** A `Node:DELETE` rule also fires for every node of a `Node:DELETE_MULTI` and for an automatic deletion. */
  on: GraphChangeOp['changeType'];
  where: { type: string };
  when: 'Always';
  getExtraOps(trc: Trace, ctx: MutatorContext, op: GraphChangeOp): Promise<GraphChangeOp[]>;
}

/** A change that the service hasn't confirmed, as it is kept on disk. */
export interface PendingMutation {
  mutationID: string;
  name: string;
  /** As they are after `initParams`. */
  params: Params;
  timestamp: number;
  thriftTimestamp: number;
  /** The ids that its runs have asked for, by keys like "Tag|<id key>|0". Every run gets the same ones. */
  ids: Record<string, IdTuple>;
  userID: number;
  vaultUserID: number | null;
  bufferUntil?: number;
  rollupInterval?: number;
  rollupFlushInterval?: number;
  /** `engine/mutations/states.ts` has the steps between them. */
  state: 'waiting' | 'sending' | 'unsure' | 'awaitingStream' | 'refused' | 'done';
  /** Why it was refused. */
  refusal?: SerializedError;
  /** How often it failed although the service could be reached. */
  failures?: number;
  /** The service has answered it before, and lost it since. */
  isLost?: boolean;
  /** While it is being sent: an earlier try may have arrived. */
  isRepeated?: boolean;
  /** For a change that awaits the stream, when the service answered, on the clock of that run of the app. */
  answered?: number;
  /** By dependency key, the version that the real-time stream must have shown. */
  waitingFor: Record<string, number>;
}

/** The service's side of a remote run: it carries out the operations, and its result answers the mutation. */
export interface RemoteGraphInterface {
  runExecutionPlan(trc: Trace, mutation: PendingMutation, plan: ExecutionResult): Promise<Params>;
  runRemoteCommand(trc: Trace, mutation: PendingMutation, command: RemoteCommand): Promise<unknown>;
}

export interface MutationResult {
  timestamp: number;
  error?: Error;
  results?: Params;
  /** The keys that the real-time stream must report before the change leaves the optimistic layer. */
  dependencies?: Record<string, number>;
}
/** What an executor fills in for a batch. */
export interface BatchResults {
  mutationResults: Record<string, MutationResult>;
  retryError?: Error | null;
}
export interface RemoteMutationExecutor {
  isAvailable(): boolean;
  /** Returns the time of the last mutation that succeeded, or 0. */
  runMutations(
    trc: Trace,
    auth: string,
    first: unknown,
    second: unknown,
    mutations: readonly PendingMutation[],
    flags: { stopConsumer(): boolean; isFlush: boolean },
    results: BatchResults,
  ): Promise<number>;
}
