/*
 * Gathers the writes of one transaction over the confirmed graph and sync state, and answers reads
 * as if they were already stored. Nodes and edges go through the writer into `layer`, sync state
 * into `changes`; settled and redirected mutations and appended values are only listed. Writes
 * pass through `check`, which counts them and refuses them after `end`. `finish` belongs after the
 * body and before `end`, since it applies deferred fields, removes orphans and runs the `atEnd`
 * work, which may write. In a transaction opened aside, reads of the stored state are recorded,
 * and `isCurrent` tells whether they still hold.
 */
import { InternalError } from '../../../core/errors';
import { walkObjectPath } from '../../../core/immutable';
import { createLogger } from '../../../core/logger';
import type { Trace } from '../../../core/trace';
import type {
  EdgeEntry,
  EdgePattern,
  GraphTransaction,
  NodeChange,
  NodeRecord,
  NodeRef,
  SyncContextMetadata,
  Watcher,
} from '../../contracts/graph';
import { nodeRecord } from './nodes';
import type { Redirection } from './pendingTable';
import { ViewReader } from './reader';
import { Recording } from './recording';
import type { GraphStore } from './store';
import { SyncChanges, type SyncView } from './syncTables';
import { Layer } from './view';
import { coreOf, GraphWriter } from './writer';

const logger = createLogger('graph');
/** The real-time stream speaks for all sync contexts: its updates don't add one, and its deletions apply to all. */
const REALTIME = 'VantleContext';

/** Changes to the confirmed state, which become visible with the commit. */
export class Transaction extends ViewReader implements GraphTransaction {
  readonly layer: Layer;
  readonly changes: SyncChanges;
  /** Sync contexts whose credentials are deleted after the commit. */
  readonly endedContexts = new Set<string>();
  /**
   * These three lists are only filled here, in the order of the calls; nothing in this class
   * applies them.
   */
  readonly settled: string[] = [];
  readonly redirected: Redirection[] = [];
  readonly appended: { table: string; value: unknown }[] = [];
  isClearing = false;
  private readonly store: GraphStore;
  private readonly writer: GraphWriter;
  /**
   * By node and path, so a later value for the same field replaces an earlier one before `finish`
   * applies it.
   */
  private readonly deferred = new Map<string, { ref: NodeRef; path: readonly string[]; value: unknown }>();
  private readonly atEndWork: (() => Promise<void>)[] = [];
  private readonly recordings: readonly Recording<object>[];
  private isOpen = true;
  /** Counts reads and writes. */
  uses = 0;

  /**
   * With `isAside`, other transactions may commit while this one is open. `isCurrent` tells whether they have changed
   * anything that it has read.
   */
  constructor(store: GraphStore, isAside = false) {
    const graph = isAside ? new Recording(store.disk) : null;
    const sync = isAside ? new Recording<SyncView>(store.sync) : null;
    // The base is looked up at each read, so setting `isClearing` empties the ground under the
    // layer at once. The function uses `this` and so must not run before `super` returns.
    const layer = new Layer(() => (this.isClearing ? EMPTY : (graph?.view ?? store.disk)));
    const source = store.sourceOver(layer);
    const rowsOf = (type: string) => {
      // The result is dropped: the call is made for the recording, so that listing a type counts
      // as a read of its last change.
      graph?.view.lastChange(type);
      return source.rowsOf(type);
    };
    super({ ...source, rowsOf }, () => {
      this.uses++;
      return layer;
    });
    // `flat` drops the recordings that don't exist. Without `isAside` the list is empty, and
    // `isCurrent` is true.
    this.recordings = [graph ?? [], sync ?? []].flat();
    this.store = store;
    this.layer = layer;
    this.changes = new SyncChanges(sync?.view ?? store.sync);
    this.writer = new GraphWriter(store.space, store.model, layer);
  }

  private check(): void {
    this.uses++;
    if (!this.isOpen) throw new InternalError('The transaction has ended');
  }
  /**
   * Only closes the transaction to further writes; `layer` and `changes` keep what was gathered.
   */
  end(): void {
    this.isOpen = false;
  }

  async replaceNodeAndEdges(_trc: Trace, context: string, node: NodeRecord): Promise<NodeRecord | null> {
    this.check();
    const slot = this.writer.slot(node);
    const old = this.layer.core(slot);
    const previous = old && nodeRecord(this.store.space, this.layer, slot, old);
    // Only an older version is turned down: over version 7, a node of version 6 changes nothing,
    // not even the sync contexts, while another 7 replaces it.
    if (old && node.version < old.version) {
      logger.debug(`Kept ${node.type} ${node.id} of version ${old.version} over ${node.version}`);
      return previous;
    }
    this.layer.setCore(slot, coreOf(node, withContext(old?.syncContexts, context)));
    this.writer.setOwnEdges(slot, node);
    return previous;
  }
  async replaceNode(_trc: Trace, context: string, node: NodeRecord): Promise<void> {
    this.check();
    const slot = this.writer.slot(node);
    // Unlike `replaceNodeAndEdges`, takes any version and doesn't set the node's own edges.
    this.layer.setCore(slot, coreOf(node, withContext(this.layer.core(slot)?.syncContexts, context)));
  }
  async updateNode(_trc: Trace, context: string, ref: NodeRef, change: NodeChange): Promise<void> {
    this.check();
    const slot = this.writer.slot(ref);
    if (!this.writer.update(slot, change, this.store.now())) {
      logger.debug(`Nothing to update: ${ref.type} ${ref.id}`);
      return;
    }
    // Read after the update, so that adding the context keeps the fields just written.
    const core = this.layer.core(slot)!;
    if (!core.syncContexts.includes(context) && context !== REALTIME)
      this.layer.setCore(slot, { ...core, syncContexts: withContext(core.syncContexts, context) });
  }
  async updateNodeDeferred(
    _trc: Trace,
    ref: NodeRef,
    path: readonly string[],
    value: unknown,
  ): Promise<void> {
    this.check();
    this.deferred.set(`${ref.type}/${ref.id}/${path.join('.')}`, { ref, path, value });
  }
  async deleteNode(trc: Trace, context: string, ref: NodeRef): Promise<boolean> {
    this.check();
    const slot = this.writer.slot(ref);
    const core = this.layer.core(slot);
    if (!core) return false;
    // With contexts A and B, a deletion by A leaves B and the node stays; a deletion by B then
    // removes it. A context that the node doesn't have changes nothing while others hold it.
    const rest = context === REALTIME ? [] : core.syncContexts.filter((c) => c !== context);
    if (rest.length > 0) {
      if (rest.length < core.syncContexts.length) this.layer.setCore(slot, { ...core, syncContexts: rest });
      return false;
    }
    await this.remove(trc, slot);
    return true;
  }
  private async remove(trc: Trace, slot: number): Promise<void> {
    const { disk, hooks, space } = this.store;
    for (const gone of this.writer.remove(slot)) {
      // Read from the disk and not from the layer, so the hook gets the last confirmed state,
      // without this transaction's changes, and nothing for a node that the disk doesn't have. It
      // also gets the transaction, so it can write more.
      const core = disk.core(gone);
      const former = core && nodeRecord(space, disk, gone, core);
      await hooks.onDelete?.(trc, this, space.slots.ref(gone), former);
    }
  }
  async replaceEdges(
    _trc: Trace,
    remove: readonly EdgePattern[],
    create: readonly EdgeEntry[],
  ): Promise<void> {
    this.check();
    // Removals come first, so an edge that fits a pattern and is also created is there in the end.
    for (const pattern of remove) this.writer.removeEdges(pattern);
    for (const edge of create) this.writer.addEdge(edge);
  }
  async setNodeCachedField(
    _trc: Trace,
    ref: NodeRef,
    path: string,
    value: unknown,
    dependentFields: Record<string, unknown>,
  ): Promise<void> {
    this.check();
    this.writer.setCached(this.writer.slot(ref), path, value, dependentFields, this.store.now());
  }

  /** Whether everything that it has read is still true. */
  get isCurrent(): boolean {
    return this.recordings.every((recording) => recording.isCurrent);
  }
  atEnd(work: () => Promise<void>): void {
    this.check();
    this.atEndWork.push(work);
  }

  /** Applies deferred field updates and removes nodes that have lost their last edge. */
  async finish(trc: Trace): Promise<void> {
    for (const { ref, path, value } of this.deferred.values()) {
      const slot = this.writer.slot(ref);
      // Otherwise, work aside that has read such nodes runs again for nothing.
      if (walkObjectPath(this.layer.core(slot)?.NodeFields, path) === value) continue;
      // Builds the nested change from the inside out: path a, b, c with value 5 gives {c: 5}, then
      // {b: {c: 5}}, then {a: {b: {c: 5}}}.
      let fields: Record<string, unknown> = { [path.at(-1) ?? '']: value };
      for (const key of path.slice(0, -1).reverse()) fields = { [key]: fields };
      this.writer.update(slot, { NodeFields: fields }, this.store.now());
    }
    // Removing a node can leave others without their last edge, and the hooks in `remove` may
    // write too, so this goes on until a round finds no orphans.
    for (let orphans = this.writer.takeOrphans(); orphans.length; orphans = this.writer.takeOrphans())
      for (const slot of orphans) await this.remove(trc, slot);
    for (const work of this.atEndWork) await work();
  }

  async getSyncState<T = unknown>(_t: Trace, _w: Watcher | null, path: readonly string[]): Promise<T | null> {
    return this.changes.at(path) as T | null;
  }
  async replaceSyncState(_trc: Trace, path: readonly string[], value: unknown): Promise<void> {
    this.check();
    this.changes.replace(path, value);
  }
  async updateSyncState(
    _trc: Trace,
    path: readonly string[],
    fields: Record<string, unknown>,
  ): Promise<void> {
    this.check();
    this.changes.update(path, fields);
  }
  async deleteSyncState(_trc: Trace, path: readonly string[]): Promise<void> {
    this.check();
    this.changes.delete(path);
  }
  async getSyncContextMetadata(trc: Trace, watcher: Watcher | null, context: string) {
    return this.store.withToken(trc, watcher, context, this.changes.context(context));
  }
  async getAllSyncContextMetadata(trc: Trace, watcher: Watcher | null) {
    const all = new Map<string, SyncContextMetadata>();
    for (const [name, metadata] of this.changes.contexts())
      all.set(name, (await this.store.withToken(trc, watcher, name, metadata))!);
    return all;
  }
  async createSyncContext(_trc: Trace, context: string, metadata: SyncContextMetadata): Promise<void> {
    this.check();
    // The token goes to the hook and stays out of `changes`; the getters ask the store for it
    // through `withToken`.
    const { authToken, ...rest } = metadata;
    if (authToken !== undefined) await this.store.hooks.contextToken?.write(context, authToken);
    // A context that is deleted and created again in the same transaction must keep its
    // credentials, which would otherwise be deleted after the commit.
    this.endedContexts.delete(context);
    this.changes.changedContexts.set(context, rest);
  }
  async updateSyncContextMetadata(
    trc: Trace,
    context: string,
    fields: Partial<SyncContextMetadata>,
  ): Promise<void> {
    // An unknown context is left alone, not created. `old` comes without a token, so one is only
    // written if `fields` brings it.
    const old = this.changes.context(context);
    if (old) await this.createSyncContext(trc, context, { ...old, ...fields });
  }
  async deleteSyncContext(_trc: Trace, context: string): Promise<void> {
    this.check();
    this.endedContexts.add(context);
    this.changes.changedContexts.set(context, null);
  }
  async getCustomSyncState<T = unknown>(_t: Trace, _w: Watcher | null, table: string, key: string) {
    return this.changes.custom(table, key) as T | null;
  }
  async getCustomSyncStateKeys(_trc: Trace, _watcher: Watcher | null, table: string): Promise<string[]> {
    return this.changes.customKeys(table);
  }
  async hasCustomSyncState(_trc: Trace, _watcher: Watcher | null, table: string): Promise<boolean> {
    return this.changes.hasCustom(table);
  }
  async hasCustomSyncStateKey(_trc: Trace, _watcher: Watcher | null, table: string, key: string) {
    return this.changes.custom(table, key) !== null;
  }
  async batchGetCustomSyncState<T = unknown>(
    __trc: Trace,
    __watcher: Watcher | null,
    table: string,
    keys: readonly string[],
  ): Promise<Map<string, T>> {
    return this.changes.customRecords(table, keys) as Map<string, T>;
  }
  async replaceCustomSyncState(_trc: Trace, table: string, key: string, record: unknown): Promise<void> {
    this.check();
    // Null means deletion in `changes`, so a record of null or undefined removes the entry, while
    // 0 and false are stored.
    this.changes.setCustom(table, key, record ?? null);
  }
  async deleteCustomSyncState(_trc: Trace, table: string, key: string): Promise<void> {
    this.check();
    this.changes.setCustom(table, key, null);
  }
  async getStoredLocale(): Promise<string | null> {
    return this.store.getStoredLocale();
  }
  async settleMutation(_trc: Trace, mutationID: string): Promise<void> {
    this.check();
    this.settled.push(mutationID);
  }
  async redirectPending(_trc: Trace, replaced: string, heir: string): Promise<void> {
    this.check();
    this.redirected.push({ replaced, heir });
  }
  async appendValue(_trc: Trace, table: string, value: unknown): Promise<void> {
    this.check();
    this.appended.push({ table, value });
  }
  async clearAllData(_trc: Trace): Promise<void> {
    this.check();
    // Must come before `changes.clear()`, after which no contexts are left to list.
    for (const [context] of this.changes.contexts()) this.endedContexts.add(context);
    this.isClearing = true;
    this.layer.clear();
    this.changes.clear();
  }
}

/**
 * Returns the same array if the context is in it and a new one otherwise, since cores are never
 * changed in place: a and b with c give a, b, c.
 */
const withContext = (contexts: readonly string[] | undefined, context: string): readonly string[] =>
  !contexts ? [context] : contexts.includes(context) ? contexts : [...contexts, context];

/**
 * What the layer reads from once `isClearing` is set: a graph without nodes or edges, whatever the
 * disk still holds.
 */
const EMPTY = {
  core: () => null,
  edges: () => [],
  owners: () => [],
  hasOwner: () => false,
  ownerCount: () => 0,
  lanesTo: () => [],
  cached: () => null,
};
