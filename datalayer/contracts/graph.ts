/**
 * The contracts of the data layer's heart. Types only: whoever builds a piece of it imports from here.
 *
 * There are two layers of graph state. The *confirmed store* holds what the service has confirmed; it is on disk, and
 * synchronization, converters and the remote runs of mutations write it. The *optimistic layer* is the result of
 * replaying the pending mutations over it; it lives in memory, only the pending mutations themselves are on disk.
 * Queries and optimistic runs read the two together; remote runs read the confirmed store alone.
 */
import type { SerializedError } from '../../core/errors';
import type { FieldType, Schema } from '../../core/fieldTypes';
import type { EdgeEntry, NodeRef, Stash } from '../../core/stash';
import type { Trace } from '../../core/trace';

export type { EdgeEntry, FieldType, NodeRef, Schema, Stash };

// ---------------------------------------------------------------------------------------------- nodes and edges

/** Port name to the edges that start or end there. */
export type Ports = Record<string, Stash>;

export interface NodeRecord extends NodeRef {
  /** The service's update sequence number, 0 for a node that it hasn't seen. */
  version: number;
  label: string;
  localChangeTimestamp: number;
  /** Numeric id of the owning user, 0 when unknown. */
  owner: number;
  syncContexts: string[];
  NodeFields: Record<string, unknown>;
  /**
   * A port that holds thousands of edges is only put together when it is read, so copy a node with the functions of
   * `engine/nodes` and not with a spread.
   */
  inputs: Ports;
  outputs: Ports;
}

/** Names one end or both ends; with one end alone it stands for every edge at that port of that node. */
export type EdgePattern = Partial<EdgeEntry>;

/** The changed part of a node: fields at any depth, null clears, absent leaves as it is. */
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
  /** The port on the other node, or the ports at any of which the edge may sit. */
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
 * Reads that a resolver may make for other nodes without loading them: the values that their type lists in `lookups`.
 * What it reads is noted, so that the value follows when the other node changes.
 */
export interface LookupReader {
  lookup(ref: NodeRef, field: string): IndexValue;
}
export interface IndexResolver {
  schemaType: FieldType;
  /** Synchronous, and a function of the node and the lookups alone. */
  resolver(node: NodeRecord, lookups: LookupReader): readonly IndexValue[];
  /** The field of the query surface that offers the value too. */
  graphqlPath?: string;
  isUnSyncedField?: boolean;
  /** Reads other nodes' lookups, so it is worked out again when one of them changes. */
  usesLookups?: boolean;
  /**
   * For a value that comes by way of one edge: the id at its other end for a node of type `own`, the lookup of that name
   * for one of type `from`. The engine follows the edge itself and never asks `resolver`.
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
   * For the nodes at the other end of this node's own edges at a port, the first one or all: read from the edges
   * themselves, which are at hand, and not kept a second time. `resolver` says the same.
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
export interface IndexDef {
  index: readonly IndexPart[];
  indexCondition?: readonly { field: string; value: IndexValue; ignoreForFiltering?: boolean }[];
}
export interface SortKey {
  field: string;
  order: IndexOrderType;
}
export type QueryParam =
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
  /** Counts the changes of what the values mean: those on disk are worked out again when it differs. */
  version?: number;
  indexResolvers: { readonly [name: string]: IndexResolver };
  indexes?: { readonly [name: string]: IndexDef };
  lookups?: readonly string[];
  queries?: { readonly [name: string]: NamedQuery };
}

// ---------------------------------------------------------------------------------------------- reading

/** A live query. Reads made on its behalf are noted; it runs again when, and only when, one of them has changed. */
export interface Watcher {
  readonly id: string;
  /** Keys are the engine's; see `dependencyKey` in `engine/dependencies`. */
  dependOn(key: string): void;
  /** Runs the query again after that time, for values that expire. */
  triggerAfterTime(milliseconds: number): void;
}

export interface CachedField {
  values: Record<string, unknown>;
  isStale: boolean;
}

/** What converters, mutators, resolvers and activities may read. A missing thing is null, never an error. */
export interface GraphReader {
  getNode(trc: Trace, watcher: Watcher | null, ref: NodeRef): Promise<NodeRecord | null>;
  batchGetNodes(
    trc: Trace,
    watcher: Watcher | null,
    type: string,
    ids: readonly string[],
  ): Promise<(NodeRecord | null)[]>;
  getGraphNodesByType(trc: Trace, watcher: Watcher | null, type: string): Promise<NodeRecord[]>;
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

/** The sync state and its neighbours; only the confirmed store has them. */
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
  /** Whether the table holds anything, without a look at what. */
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
 * A write transaction of the confirmed store. Its writes are collected in memory, its reads see them, and the commit
 * applies them in one synchronous batch: nobody else ever sees a half of it, whatever it awaits in between.
 */
export interface GraphTransaction extends GraphReader, SyncStateReader {
  /**
   * Stores the node in that context with exactly the given edges at the ports its type declares; ports that other
   * types keep here (`children`, `attachments`, `memberships`, `shortcut` ...) stay as they are. Refuses a record of
   * a lower `version` and accepts an equal one. Answers the stored node as it was before, with all its ports.
   */
  replaceNodeAndEdges(trc: Trace, context: string, node: NodeRecord): Promise<NodeRecord | null>;
  /** Creates or replaces the node and leaves its edges. */
  replaceNode(trc: Trace, context: string, node: NodeRecord): Promise<void>;
  updateNode(trc: Trace, context: string, ref: NodeRef, change: NodeChange): Promise<void>;
  /** Sets one field when the transaction commits; several calls for one field leave the last value. */
  updateNodeDeferred(trc: Trace, ref: NodeRef, path: readonly string[], value: unknown): Promise<void>;
  /**
   * Takes the context off the node. With the last one go its edges, the nodes it contains and whatever its
   * converter's `onDelete` clears. The real-time context removes at once. Answers whether the node is gone.
   */
  deleteNode(trc: Trace, context: string, ref: NodeRef): Promise<boolean>;
  replaceEdges(trc: Trace, remove: readonly EdgePattern[], create: readonly EdgeEntry[]): Promise<void>;
  /** The value is dropped as soon as one of the named fields differs from what is given here. */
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
   * Takes the mutation out of the queue of pending ones in the same commit that stores its result, so that neither
   * the old state flashes up nor a change is applied twice.
   */
  settleMutation(trc: Trace, mutationID: string): Promise<void>;
  /** Adds a record behind all others of that table of the account's `KeyValueStorage`, in the same commit. */
  appendValue(trc: Trace, table: string, value: unknown): Promise<void>;
  /** Empties the account's graph and sync state; pending mutations, staged files and drafts stay. */
  clearAllData(trc: Trace): Promise<void>;
}

/** The confirmed store of one account. */
export interface GraphStorage extends GraphReader, SyncStateReader {
  readonly config: { nodeTypes: Readonly<Record<string, NodeTypeDef>> };
  /**
   * Write transactions run one after the other in the order they were started. A body that raises leaves nothing
   * written. Inside a transaction the outer one must be handed on: a nested call without it would wait for itself, and
   * is refused.
   */
  transact<T>(
    trc: Trace,
    name: string,
    body: (tx: GraphTransaction) => Promise<T>,
    outerOrTimeLimit?: GraphTransaction | number | null,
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
}
/**
 * Hears of every committed change, and of those that wait to be sent. What it hasn't dealt with when the app ends or it fails
 * is told again after the next start, so it may hear of a node twice, and then of its present state alone.
 */
export interface StorageChangeHandler {
  handleChangeEvents(changes: readonly StorageChange[]): Promise<void>;
}

/** Tables of keys and values: of one account ("Auth", preferences of the data layer), or of the whole device. */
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
  /** Carried out on the service after all of `ops`; the local run applies them at once. */
  lateOps?: GraphChangeOp[];
  /** Whether what the records change has been changed by somebody else since they were worked out. */
  isStale?(): boolean;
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
export interface MutatorDefinition {
  type: MutatorRemoteExecutorType;
  requiredParams: Schema;
  optionalParams: Schema;
  derivedParams?: Schema;
  resultTypes: Schema | null;
  /** Runs once, before the first run; what it stores belongs to the mutation in every run. */
  initParams?(trc: Trace, ctx: MutatorContext, given: Params, stored: Params): Promise<void>;
  /** Null: nothing changes on the device, the command alone goes to the service. */
  execute: ((trc: Trace, ctx: MutatorContext, params: never) => Promise<ExecutionResult>) | null;
  executeOnService?(trc: Trace, ctx: MutatorContext, params: never): Promise<RemoteCommand>;
  isInternal?: boolean;
  /** Who takes the records of a `Local` mutator to the service, where it has something for it: a file, say. */
  remoteExecutor?: MutatorRemoteExecutorType;
  clientAlias?: string;
  /** What it was called in earlier versions, whose changes may still wait on somebody's device. */
  formerNames?: readonly string[];
  buffering?: { time: number };
  /** What is done in place of a change that was refused for good, so that nothing a person has written is lost. */
  instead?(params: Params, error: Error): { name: string; params: Params } | null;
  rollupStrategy?: {
    ifParamsMatch: readonly { prev: string; next: string; isOptional?: boolean }[];
    combineParams: { readonly [param: string]: 'first' | 'last' | 'or' };
    /** True for two changes that do more, one after the other, than one with the parameters of both. */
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

/** What a mutator has at hand. Its ids and times are the same in every run of one mutation. */
export interface MutatorContext {
  fetchEntity(trc: Trace, ref: NodeRef): Promise<NodeRecord | null>;
  fetchEntities(trc: Trace, type: string, ids: readonly string[]): Promise<(NodeRecord | null)[]>;
  traverseGraph(trc: Trace, start: NodeRef, path: readonly Step[]): Promise<Hit[]>;
  queryGraph(trc: Trace, type: string, query: string, args: Params): Promise<QueryEntry[]>;
  /** A complete new node; dotted names place a value in a nested record, absent fields get their type's default. */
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

/** What is kept on disk of a change that the service hasn't confirmed. */
export interface PendingMutation {
  mutationID: string;
  name: string;
  /** As they are after `initParams`. */
  params: Params;
  timestamp: number;
  thriftTimestamp: number;
  /** "Tag|<id key>|0" to the tuple: the same in every run, however many ids a run asks for. */
  ids: Record<string, IdTuple>;
  userID: number;
  vaultUserID: number | null;
  bufferUntil?: number;
  rollupInterval?: number;
  rollupFlushInterval?: number;
  /** A refused one stays on disk until the person has decided on it. */
  state: 'queued' | 'awaitingSync' | 'refused';
  /** Why, for a refused one. */
  refusal?: SerializedError;
  /** It has failed so often that others go before it. */
  isSetAside?: boolean;
  /** It may have reached the service though no answer came. */
  mayHaveArrived?: boolean;
  /** By note, where a copy that was begun stands. */
  begunCopies?: Record<string, number>;
  /** When the service answered, for one that awaits the stream; on the clock of the run that has heard it. */
  answered?: number;
  /** Dependency key to the version that the real-time stream must have shown. */
  waitingFor: Record<string, number>;
}

/** The service side of a remote run: the records are carried out against it, and its result answers the mutation. */
export interface RemoteGraphInterface {
  runExecutionPlan(trc: Trace, mutation: PendingMutation, plan: ExecutionResult): Promise<Params>;
  runRemoteCommand(trc: Trace, mutation: PendingMutation, command: RemoteCommand): Promise<unknown>;
}

export interface MutationResult {
  timestamp: number;
  error?: Error;
  results?: Params;
  /** Keys that the real-time stream must report before the change leaves the optimistic layer. */
  dependencies?: Record<string, number>;
}
/** What an executor fills in for a batch. */
export interface BatchResults {
  mutationResults: Record<string, MutationResult>;
  retryError?: Error | null;
}
export interface RemoteMutationExecutor {
  isAvailable(): boolean;
  /** Answers the time of the last mutation that succeeded, or 0. */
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
