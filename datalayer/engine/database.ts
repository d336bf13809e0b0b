/** The signed-in account's graph as resolvers, plugins and services use it: both layers read as one. */
import { InternalError } from '../../core/errors';
import { steadyNow } from '../../core/time';
import type { Trace } from '../../core/trace';
import type { AuthTokenAndState } from '../contracts/auth';
import { PERSONAL_USER_REF } from '../contracts/constants';
import type {
  CachedField,
  ExecutionResult,
  GraphTransaction,
  Hit,
  NodeRecord,
  NodeRef,
  QueryEntry,
  Step,
  SyncContextMetadata,
  Watcher,
} from '../contracts/graph';
import type { FileUploader, GraphDatabase, MultiUserProvider, ResolverContext } from '../contracts/plugins';
import { dependencyKey } from './graph/dependencies';
import type { GraphStore } from './graph/store';
import type { MutationEngine } from './mutations/mutationEngine';

export interface DatabaseDeps {
  store: GraphStore;
  mutations: MutationEngine;
  multiUserProvider: MultiUserProvider;
  /**
   * Null means that no sync context serves the node, and `getNodeCachedField` then starts no fill.
   */
  bestContext(trc: Trace, node: NodeRecord): Promise<string | null>;
  handleAuthError(trc: Trace, error: Error): Promise<Error>;
  uploaderFor(nodeType: string | undefined): FileUploader | null;
  /** The account's data has been removed from the device. */
  onCleared(trc: Trace): Promise<void>;
}

const FILL_PATIENCE_MS = 5000;

/**
 * Holds no graph data itself: reads go to the store, changes to the mutation engine and sign-in to
 * the multi-user provider. The one state it keeps is the set of running fills.
 */
export class AccountDatabase implements GraphDatabase {
  readonly storage: GraphStore;
  private readonly deps: DatabaseDeps;
  /**
   * Keyed by `type/id/path`. An entry goes when its promise settles, when a later fill replaces it
   * or when `clearNodeFetchCache` drops it.
   */
  private readonly fills = new Map<string, { start: number; value: Promise<unknown> }>();

  constructor(deps: DatabaseDeps) {
    this.deps = deps;
    this.storage = deps.store;
  }

  async getNode<T extends string>(context: ResolverContext, ref: NodeRef<T>) {
    return this.storage.combined.read(context.watcher, ref);
  }
  async getNodeWithContext<T extends string>(context: ResolverContext, ref: NodeRef<T>) {
    const node = this.storage.combined.read(context.watcher, ref);
    // A missing node gives null for both, without asking for a context.
    return { node, syncContext: node && (await this.deps.bestContext(context.trc, node)) };
  }
  /**
   * Reads the confirmed layer alone, while the other node getters read `combined`.
   */
  getSyncedNode<T extends string>(trc: Trace, watcher: Watcher | null, ref: NodeRef<T>) {
    return this.storage.confirmed.getNode(trc, watcher, ref);
  }
  /**
   * Passes no watcher, so a later change to the node makes nobody read again on account of this
   * call.
   */
  getNodeWithoutGraphQLContext<T extends string>(trc: Trace, ref: NodeRef<T>) {
    return this.storage.combined.getNode(trc, null, ref);
  }
  batchGetNodes<T extends string>(context: ResolverContext, type: T, ids: readonly string[]) {
    return this.storage.combined.batchGetNodes(context.trc, context.watcher, type, ids);
  }
  traverseGraph(context: ResolverContext, start: NodeRef, path: readonly Step[]): Promise<Hit[]> {
    return this.storage.combined.traverseGraph(context.trc, context.watcher, start, path);
  }
  queryGraph(
    context: ResolverContext,
    type: string,
    query: string,
    args: Record<string, unknown>,
  ): Promise<QueryEntry[]> {
    return this.storage.combined.queryGraph(context.trc, context.watcher, type, query, args);
  }

  /**
   * Returns a fresh cached value at once, and otherwise runs `fill` if there is one. A stale value
   * is returned early only if the rule allows it and there is a watcher: without one, nobody would
   * be told to come back for the new value, so the call waits.
   */
  async getNodeCachedField(
    context: ResolverContext,
    ref: NodeRef,
    path: string,
    fill?: (node: NodeRecord, syncContext: string) => Promise<unknown>,
  ): Promise<CachedField | null> {
    const cached = this.storage.combined.readCached(context.watcher, ref, path);
    // Without `fill` the caller gets what is cached, be it stale or null.
    if (!fill || (cached && !cached.isStale)) return cached;
    const node = this.storage.combined.read(context.watcher, ref);
    const syncContext = node && (await this.deps.bestContext(context.trc, node));
    // A fill needs both the node and a context. If either is missing, the stale value or null is
    // the best answer left.
    if (!node || !syncContext) return cached;
    // A path without a rule gets neither exception: its stale value is not returned early, nor
    // used when the fill fails.
    const rule = this.storage.config.nodeTypes[ref.type]?.cache?.[path];
    const key = `${ref.type}/${ref.id}/${path}`;
    // A caller that joins a running fill gets the result of the first caller's function, node and
    // context, and its own `fill` isn't called. So one path of a node must mean the same
    // computation for all callers.
    const filling = this.fillOnce(key, () => fill(node, syncContext));
    // Return the stale value now. Once `fill` has stored the new one, the watcher runs again.
    if (cached && rule?.allowStale && context.watcher) {
      // This reader already has its answer, so a failure is dropped here. Others that wait for the
      // same fill still get the error.
      filling.catch(() => {});
      return cached;
    }
    try {
      // The value comes straight from the fill and isn't read back from the store.
      return { values: { [path]: await filling }, isStale: false };
    } catch (error) {
      // `cached` can only be stale here, and it keeps its `isStale` mark, so the caller can tell
      // it from a new value.
      if (cached && rule?.allowStaleOnFillFailure) return cached;
      throw error;
    }
  }
  /**
   * Callers that ask for the same field at the same time share one fill. After `FILL_PATIENCE_MS` the next caller
   * starts a new one, since the first may never be answered.
   */
  private fillOnce(key: string, fill: () => Promise<unknown>): Promise<unknown> {
    const running = this.fills.get(key);
    // At exactly 5000 ms the fill is still shared, at 5001 ms it isn't. The old promise isn't
    // cancelled, and those who wait for it get its answer.
    if (running && steadyNow() - running.start <= FILL_PATIENCE_MS) return running.value;
    const next = { start: steadyNow(), value: fill() };
    this.fills.set(key, next);
    const end = () => {
      // A slow fill may end after another has taken its key. Comparing the entries keeps it from
      // removing its successor, which later callers should still join.
      if (this.fills.get(key) === next) this.fills.delete(key);
    };
    // `end` handles both outcomes, so a failed fill is forgotten too and the next caller tries
    // again. Callers see the failure through `next.value` itself.
    next.value.then(end, end);
    return next.value;
  }
  clearNodeFetchCache(_context: ResolverContext, ref: NodeRef): void {
    // The closing slash keeps ids apart: `Note/1/` doesn't match `Note/12/content`. Fills that are
    // under way go on for those who wait, but the next caller starts a new one.
    for (const key of this.fills.keys()) if (key.startsWith(`${ref.type}/${ref.id}/`)) this.fills.delete(key);
  }

  getUserNode(context: ResolverContext) {
    return this.getNode(context, PERSONAL_USER_REF);
  }
  async isBusinessAccount(trc: Trace): Promise<boolean> {
    const record = await this.getAuthTokenAndState(trc, null);
    // A missing record counts as false.
    return record?.isBusinessAccount === true;
  }

  readonly syncContextMetadataProvider = {
    // An arrow function keeps `this` on the database when the provider object is handed on alone.
    getSyncContextMetadata: (trc: Trace, context: string) =>
      this.getSyncContextMetadataWithoutGraphQLContext(trc, context),
  };
  getSyncContextMetadata(context: ResolverContext, syncContext: string): Promise<SyncContextMetadata | null> {
    return this.storage.getSyncContextMetadata(context.trc, context.watcher, syncContext);
  }
  getSyncContextMetadataWithoutGraphQLContext(
    trc: Trace,
    syncContext: string,
  ): Promise<SyncContextMetadata | null> {
    return this.storage.getSyncContextMetadata(trc, null, syncContext);
  }
  getBestSyncContextForNode(trc: Trace, node: NodeRecord): Promise<string | null> {
    return this.deps.bestContext(trc, node);
  }
  getSyncState<T = unknown>(trc: Trace, watcher: Watcher | null, path: readonly string[]): Promise<T | null> {
    return this.storage.getSyncState<T>(trc, watcher, path);
  }
  transactSyncedStorage<T>(trc: Trace, name: string, body: (tx: GraphTransaction) => Promise<T>): Promise<T> {
    return this.storage.transact(trc, name, body);
  }
  readonlyIndexingTreeForTypeAndIndex(_trc: Trace, type: string): unknown {
    return this.storage.rowsOf(type);
  }

  runMutator(trc: Trace, name: string, params: Record<string, unknown>): Promise<ExecutionResult> {
    return this.deps.mutations.runMutator(trc, name, params);
  }
  flushRemoteMutations(): Promise<void> {
    return this.deps.mutations.flushRemoteMutations();
  }
  refusedMutations(watcher: Watcher | null) {
    // Registers the reader under the key that stands for this list, so that firing the key makes
    // it read again. A null watcher just gets the present value.
    watcher?.dependOn(dependencyKey.refused);
    return this.deps.mutations.refused;
  }
  retryRefused(mutationID: string): Promise<void> {
    return this.deps.mutations.retryRefused(mutationID);
  }
  discardRefused(mutationID: string): void {
    this.deps.mutations.discardRefused(mutationID);
  }
  unsentChanges(watcher: Watcher | null) {
    watcher?.dependOn(dependencyKey.unsent);
    return this.deps.mutations.unsent;
  }
  getFileUploader(nodeType?: string): FileUploader {
    const uploader = this.deps.uploaderFor(nodeType);
    // Callers never get null: a type without an uploader is an error.
    if (!uploader) throw new InternalError('No file uploader is set up');
    return uploader;
  }

  getAuthTokenAndState(trc: Trace, watcher: Watcher | null): Promise<AuthTokenAndState | null> {
    return this.deps.multiUserProvider.getAuthTokenAndState(trc, watcher);
  }
  setAuthTokenAndState(trc: Trace, record: AuthTokenAndState): Promise<void> {
    return this.deps.multiUserProvider.setAuthTokenAndState(trc, record);
  }
  handleAuthError(trc: Trace, error: Error): Promise<Error> {
    return this.deps.handleAuthError(trc, error);
  }
  /**
   * The order matters: the data goes first, then `onCleared` hears of it, and the sign-in goes
   * last. If a step fails, the later ones don't run, so a failed removal leaves the account signed
   * in.
   */
  async clear(trc: Trace, clearAuth: boolean): Promise<void> {
    await this.storage.transact(trc, 'clear', (tx) => tx.clearAllData(trc));
    await this.deps.onCleared(trc);
    if (!clearAuth) return;
    const userID = await this.deps.multiUserProvider.getCurrentUserID(trc, null);
    // With no current user there is no sign-in to remove.
    if (userID !== null) await this.deps.multiUserProvider.clearAuth(trc, userID);
  }
}
