/** The types of plugins, and of what every resolver gets. */
import type { GraphQLFieldConfigArgumentMap, GraphQLOutputType, GraphQLResolveInfo } from 'graphql';
import type { Trace } from '../../core/trace';
import type { WorkerHost } from '../../host/types';
import type { VelloraEvent } from '../../protocol/bridge';
import type { HttpClient } from '../../protocol/zir';
import type { AuthData, AuthTokenAndState } from './auth';
import type {
  CachedField,
  ExecutionResult,
  GraphReader,
  GraphStorage,
  GraphTransaction,
  Hit,
  KeyValueStorage,
  LocalSettings,
  MutationRule,
  MutatorDefinition,
  NodeIndexConfig,
  NodeRecord,
  NodeRef,
  NodeTypeDef,
  QueryEntry,
  RefusedContents,
  Step,
  StorageChangeHandler,
  SyncContextMetadata,
  Watcher,
} from './graph';
import type { ThriftComm } from './stores';

/** A change on its way to the service. */
export interface UnsentChange {
  mutationID: string;
  mutationName: string;
  /** The ids of the nodes that it changes. */
  nodes: readonly string[];
  /** It has failed so often that others go before it. */
  isSetAside: boolean;
}
/** A change that the service has refused for good. */
export interface RefusedMutation {
  mutationID: string;
  mutationName: string;
  params: Readonly<Record<string, unknown>>;
  error: Error;
  /** Whether it waits for the user's decision. If not, its contents are kept in another form. */
  isKept: boolean;
  /** For the screen that answers for it, if any. */
  contents: RefusedContents;
}

export interface ResolverEntry {
  type: GraphQLOutputType;
  args: GraphQLFieldConfigArgumentMap;
  resolve(parent: never, args: never, context: ResolverContext, info?: GraphQLResolveInfo): unknown;
  description?: string;
  deprecationReason?: string;
  /** Use `...always` from `engine/surface/types` if the answer is never null. */
  extensions?: object;
}
export interface TypeRegistry {
  NodeGraphQLTypes: Readonly<Record<string, GraphQLOutputType>>;
}
/** An entry, or a function that makes it once the query types of all node types exist. */
export type EntryOrFactory = ResolverEntry | ((types: TypeRegistry) => ResolverEntry);

export interface BlobUploadDef {
  customCommandName?: string;
  paramIDName?: string;
  maxSize?: number;
  mimeParam?: string;
  fileParam?: string;
  allowedMimeTypes?: readonly string[];
}
export interface EntityTypeEntry {
  typeDef: NodeTypeDef;
  indexConfig: NodeIndexConfig;
  /** Lets missing or partial data be fetched on demand, for a node that a query asks for by its id. */
  dataResolver?(
    context: ResolverContext,
    node: NodeRecord | NodeRef,
    selection: FieldSelection,
  ): Promise<NodeRecord | null>;
  vantleConverters?: Readonly<Record<number, unknown>>;
  blobUploadDefs?: Readonly<Record<string, BlobUploadDef>>;
}
export interface PluginContext {
  featureFlags: FeatureFlags;
  fileResolver(nodeType: string, field: string, withContent: boolean): ResolverEntry;
}
/** Extends the data layer. All members but the name are optional. */
export interface Plugin {
  name: string;
  init?(): Promise<void>;
  destructor?(): Promise<void>;
  /** Root queries; a key "Type.field" adds a computed field to that node type. */
  defineQueries?(context: PluginContext): Record<string, EntryOrFactory>;
  defineMutators?(context: PluginContext): Record<string, EntryOrFactory>;
  entityTypes?(context: PluginContext): Record<string, EntityTypeEntry>;
  /** Data resolvers for node types that are defined elsewhere, by the type's name. */
  dataResolvers?(context: PluginContext): Record<string, NonNullable<EntityTypeEntry['dataResolver']>>;
  mutatorDefs?(context: PluginContext): Record<string, MutatorDefinition>;
  /** `Custom` operations of rules and mutators reach the command service without being declared. */
  mutationRules?(context: PluginContext): MutationRule[];
  /** Work that goes on in the background of synchronization while somebody is signed in. */
  syncActivities?(context: PluginContext): Record<string, BackgroundWork>;
  /**
   * Runs once for each account that is opened, with the same plugin: reset here what it keeps about the last account.
   */
  defineStorageAccess?(access: StorageAccess): Promise<void>;
  defineFileUploaderOverrides?(): Record<string, FileUploader>;
}
/** What plugins are created with. */
export interface PluginDeps {
  host: WorkerHost;
  http: HttpClient;
  clientCredentials: ClientCredentials;
  featureFlags: FeatureFlags;
  /** Sends an event to every connected UI. */
  emit(event: VelloraEvent, data?: unknown): void;
}
/** Returns null if this configuration has no use for the plugin. */
export type PluginFactory = (deps: PluginDeps) => Plugin | null;

/** Does a slice of work. Returns after how many milliseconds to go on, or null to stop until the next start. */
export type BackgroundWork = (trc: Trace, account: BackgroundAccount) => Promise<number | null>;
interface BackgroundAccount {
  thriftComm: ThriftComm;
  /** Of the business account if the notes are there, else of the personal account. */
  auth: AuthData;
  personalUserID: number;
  /** Await it between two steps. It lets queries run first, and rejects when the work has to stop. */
  readonly yieldCheck: Promise<void>;
}
/** What a plugin can use outside a query. */
export interface StorageAccess {
  /** The owner of the account. */
  readonly userID: number;
  addChangeHandler(handler: StorageChangeHandler): () => void;
  /** Resolves when the change handlers have heard of every change so far. Otherwise they hear when there is leisure. */
  tellChanges(): Promise<void>;
  getLocalKeyValStorage(): KeyValueStorage;
  readonly localSettings: LocalSettings;
  readonly graph: GraphReader;
}

export interface FeatureFlags {
  isOfflineSearchEnabled?: boolean;
  isCalendarServiceEnabled?: boolean;
  boardPluginFeatures?: {
    /** Features by name. Missing ones are off. */
    schema: Readonly<Record<string, boolean | undefined>>;
    /** Keeps a text of the scratch pad that is replaced by somebody who hasn't seen it. */
    optimisticConflictDetectionEnabled?: boolean;
  };
  [flag: string]: unknown;
}

/** By field name, the fields selected below it. */
export interface FieldSelection {
  [field: string]: FieldSelection;
}

export const OfflineContentStrategy = {
  NONE: 'NONE',
  SELECTIVE: 'SELECTIVE',
  EVERYTHING: 'EVERYTHING',
} as const;
export type OfflineContentStrategy = (typeof OfflineContentStrategy)[keyof typeof OfflineContentStrategy];

export interface ClientCredentials {
  consumerKey: string;
  consumerSecret: string;
  deviceIdentifier: string;
  deviceDescription: string;
}

/** The third argument of every resolver. */
export interface ResolverContext {
  trc: Trace;
  watcher: Watcher | null;
  /** The current account's graph; null while nobody is signed in. */
  db: GraphDatabase | null;
  multiUserProvider: MultiUserProvider;
  thriftComm: ThriftComm;
  clientCredentials: ClientCredentials;
  localSettings: LocalSettings;
  offlineContentStrategy: OfflineContentStrategy;
  featureFlags: FeatureFlags;
  /** The index planner, whose type only the engine knows. */
  indexer: unknown;
  querySelectionFields: FieldSelection;
}

export interface FileInfo {
  path?: string;
  data?: Uint8Array;
  mime: string;
  filename: string;
  parentID: string;
  parentType: string;
  [more: string]: unknown;
}
export interface FileUploader {
  getHashAndSize(trc: Trace, file: FileInfo): Promise<{ hash: string; size: number }>;
  stageFileUpload(
    trc: Trace,
    file: FileInfo,
    userID: number,
    syncContext: string,
    hash: string,
    size: number,
  ): Promise<{ nodeGenID: unknown; stagedBlobID: string; url?: string }>;
  /** For parents that need more than a staged file. Does the whole upload and returns what it has created. */
  doFileUpload?(
    trc: Trace,
    db: GraphDatabase,
    file: FileInfo,
    hash: string,
    size: number,
  ): Promise<{
    uploadedNodeID: string;
    uploadedNodeType: string;
    uploadedHash: string;
    uploadedSize: number;
    /** Where a new file lies on the device. Its attachment may be gone at any moment. */
    uploadedURL?: string;
  }>;
}

/** The current account's graph, as resolvers, plugins and services use it: both layers together. */
export interface GraphDatabase {
  getNode<T extends string>(context: ResolverContext, ref: NodeRef<T>): Promise<NodeRecord<T> | null>;
  getNodeWithContext<T extends string>(
    context: ResolverContext,
    ref: NodeRef<T>,
  ): Promise<{ node: NodeRecord<T> | null; syncContext: string | null }>;
  /** Reads only the confirmed store. */
  getSyncedNode<T extends string>(
    trc: Trace,
    watcher: Watcher | null,
    ref: NodeRef<T>,
  ): Promise<NodeRecord<T> | null>;
  getNodeWithoutGraphQLContext<T extends string>(trc: Trace, ref: NodeRef<T>): Promise<NodeRecord<T> | null>;
  batchGetNodes<T extends string>(
    context: ResolverContext,
    type: T,
    ids: readonly string[],
  ): Promise<(NodeRecord<T> | null)[]>;
  traverseGraph(context: ResolverContext, start: NodeRef, path: readonly Step[]): Promise<Hit[]>;
  queryGraph(
    context: ResolverContext,
    type: string,
    query: string,
    args: Record<string, unknown>,
  ): Promise<QueryEntry[]>;
  /**
   * The cached value if it is there and valid, else what `fill` returns, which must also store it. Parallel readers of
   * one field share one call of `fill`.
   */
  getNodeCachedField(
    context: ResolverContext,
    ref: NodeRef,
    path: string,
    fill?: (node: NodeRecord, syncContext: string) => Promise<unknown>,
  ): Promise<CachedField | null>;
  clearNodeFetchCache(context: ResolverContext, ref: NodeRef): void;
  getUserNode(context: ResolverContext): Promise<NodeRecord<'User'> | null>;
  isBusinessAccount(trc: Trace): Promise<boolean>;
  readonly syncContextMetadataProvider: {
    getSyncContextMetadata(trc: Trace, context: string): Promise<SyncContextMetadata | null>;
  };
  getSyncContextMetadata(context: ResolverContext, syncContext: string): Promise<SyncContextMetadata | null>;
  getSyncContextMetadataWithoutGraphQLContext(
    trc: Trace,
    syncContext: string,
  ): Promise<SyncContextMetadata | null>;
  getBestSyncContextForNode(trc: Trace, node: NodeRecord): Promise<string | null>;
  getSyncState<T = unknown>(trc: Trace, watcher: Watcher | null, path: readonly string[]): Promise<T | null>;
  transactSyncedStorage<T>(trc: Trace, name: string, body: (tx: GraphTransaction) => Promise<T>): Promise<T>;
  readonlyIndexingTreeForTypeAndIndex(trc: Trace, type: string, index: string): unknown;
  /** Runs a mutator exactly as a request of the UI would. */
  runMutator(trc: Trace, name: string, params: Record<string, unknown>): Promise<ExecutionResult>;
  /** Sends all pending mutations without waiting for their buffering time. Resolves when nothing more can be sent. */
  flushRemoteMutations(): Promise<void>;
  /** The changes that the service has refused for good since the start, and those that wait for a decision. */
  refusedMutations(watcher: Watcher | null): readonly RefusedMutation[];
  retryRefused(mutationID: string): Promise<void>;
  discardRefused(mutationID: string): void;
  /** The changes that the service doesn't have yet. */
  unsentChanges(watcher: Watcher | null): readonly UnsentChange[];
  getFileUploader(nodeType?: string): FileUploader;
  getAuthTokenAndState(trc: Trace, watcher: Watcher | null): Promise<AuthTokenAndState | null>;
  setAuthTokenAndState(trc: Trace, record: AuthTokenAndState): Promise<void>;
  /** Renews the credentials that the error names. Returns a retry error if that worked, else the error to report. */
  handleAuthError(trc: Trace, error: Error): Promise<Error>;
  clear(trc: Trace, clearAuth: boolean): Promise<void>;
  readonly storage: GraphStorage;
}

export interface UserInfo {
  userID: string;
  email: string;
  businessName: string;
  fullName: string;
  photoUrl: string;
  username: string;
}
export interface Activation {
  noSync: boolean;
  /** Runs in the first transaction of the account's store. Returns the locale by which labels are sorted. */
  update: (trc: Trace, tx: GraphTransaction) => Promise<string | null>;
}
/** The signed-in accounts. Auth records are kept in the secure store, each account's graph in a file of its own. */
export interface MultiUserProvider {
  getAuthTokenAndState(trc: Trace, watcher: Watcher | null): Promise<AuthTokenAndState | null>;
  setAuthTokenAndState(trc: Trace, record: AuthTokenAndState): Promise<void>;
  setUserInfo(trc: Trace, info: UserInfo): Promise<void>;
  setCurrentUser(
    trc: Trace,
    userID: number | null,
    isSwitch?: boolean,
    activation?: Activation | null,
  ): Promise<void>;
  getCurrentUserID(trc: Trace, watcher: Watcher | null): Promise<number | null>;
  getUsers(trc: Trace, watcher: Watcher | null): Promise<Map<string, UserInfo>>;
  removeAllUsers(trc: Trace, userIDs: readonly number[], keepData: boolean): Promise<void>;
  hasUser(trc: Trace, userID: number): Promise<boolean>;
  clearAuth(trc: Trace, userID: number): Promise<void>;
}
