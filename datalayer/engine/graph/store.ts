/**
 * The graph of one account: the confirmed state on disk, the optimistic layer over it, and the sorted rows for lists,
 * which show both together.
 */
import { InternalError, RetryError, StorageError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { sleep, Turns } from '../../../core/promises';
import { MILLIS_IN_ONE_DAY as DAY } from '../../../core/time';
import type { Trace } from '../../../core/trace';
import type { SqlDatabase } from '../../../host/types';
import type {
  CachedField,
  EdgeEntry,
  EphemeralState,
  GraphStorage,
  GraphTransaction,
  Hit,
  NodeIndexConfig,
  NodeRecord,
  NodeRef,
  NodeTypeDef,
  PendingMutation,
  QueryEntry,
  Step,
  StorageChange,
  StorageChangeHandler,
  StorageChangeType,
  SyncContextMetadata,
  Watcher,
} from '../../contracts/graph';
import { ChangeJournal } from './changeJournal';
import { Dependencies, dependencyKey } from './dependencies';
import { Disk } from './disk';
import { Ephemeral } from './ephemeral';
import { IndexValues } from './indexValues';
import { ADDITION_TABLE, COMMAND_TABLE, DRAFT_TABLE, FORM_DRAFT_TABLE, KeyValueTables } from './keyValue';
import { HELD_ALONE } from './layout';
import { Model } from './model';
import { nodeRecord, type Space } from './nodes';
import { PendingTable, type Redirection } from './pendingTable';
import { type ReaderSource, ViewReader } from './reader';
import { type Cell, type Row, TypeRows } from './rows';
import { RowUpdates } from './rowUpdates';
import { SentCommands } from './sentCommands';
import { Lanes, Slots } from './slots';
import { SyncTables } from './syncTables';
import { Transaction } from './transaction';
import { TransactionQueue } from './transactionQueue';
import { type Core, type Edges, Layer, sameCore, sameEdges, type View } from './view';

const logger = createLogger('graph');

export interface StoreHooks {
  /**
   * Called when a node leaves the graph, so that converters can clear what they keep for it. `former` is the node before the
   * transaction, or null if it was created in it.
   */
  onDelete?(trc: Trace, tx: GraphTransaction, ref: NodeRef, former: NodeRecord | null): Promise<void>;
  /** Keeps the credentials of sync contexts in the secure store. They are never in the database. */
  contextToken?: {
    read(trc: Trace, watcher: Watcher | null, context: string): Promise<string | null>;
    write(context: string, token: string | null): Promise<void>;
  };
  now?(): number;
  /** Resolves when the graph's listeners may start working. Without it they start at once. */
  leisure?(): Promise<void>;
  /** Pass one to share it with other things that the same queries read. */
  dependencies?: Dependencies;
}

/**
 * Gets the nodes that a commit has changed in any way, the ids of the mutations that it settles, the nodes that have got
 * another version, and those that others replace in pending changes.
 */
type CommitListener = (
  reached: ReadonlySet<number>,
  settled: readonly string[],
  renewed: Iterable<number>,
  redirected: readonly Redirection[],
) => void;
interface News {
  cachedFields: Layer['cachedFields'];
  /** The commit's journal entry, or null if it has none. Absent for changes that the service hasn't confirmed. */
  committed?: number | null;
  extra?: Iterable<string>;
  isUndo?: boolean;
  known?: ReadonlyMap<number, Row>;
  /** Nodes whose edge counts must be worked out again, besides those that `publish` finds by itself. */
  counted?: Set<number>;
}
interface Before {
  core: Core | null;
  edges: Edges;
}

export class GraphStore implements GraphStorage {
  readonly config: { nodeTypes: Readonly<Record<string, NodeTypeDef>> };
  readonly space: Space = { slots: new Slots(), lanes: new Lanes() };
  readonly model: Model;
  readonly dependencies: Dependencies;
  readonly disk: Disk;
  readonly sync: SyncTables;
  readonly keyValues: KeyValueTables;
  readonly hooks: StoreHooks;
  readonly journal: ChangeJournal;
  readonly pending: PendingTable;
  readonly sent: SentCommands;
  readonly values: IndexValues;
  readonly ephemeralState: EphemeralState;
  /** Counts the published changes. */
  updateNumber = 0;

  private readonly types: Map<string, TypeRows>;
  private readonly rowUpdates: RowUpdates;
  private optimistic: Layer;
  private readonly queue = new TransactionQueue();
  private readonly commitListeners = new Set<CommitListener>();
  /** Ends when the last work of `whileSteady` ends. */
  private readonly steady = new Turns();
  /** Commits the transaction that is finished and waits for that. */
  private commitDue: (() => void) | null = null;

  /** Reads the two layers together. */
  readonly combined: ViewReader;
  /** Reads what the service has confirmed. */
  readonly confirmed: ViewReader;

  constructor(
    db: SqlDatabase,
    types: readonly { typeDef: NodeTypeDef; indexConfig: NodeIndexConfig }[],
    hooks: StoreHooks = {},
  ) {
    this.hooks = hooks;
    this.dependencies = hooks.dependencies ?? new Dependencies();
    this.config = { nodeTypes: Object.fromEntries(types.map((t) => [t.typeDef.name, t.typeDef])) };
    this.model = new Model(this.config.nodeTypes);
    this.disk = new Disk(db, this.space);
    this.sync = new SyncTables(this.disk);
    this.journal = new ChangeJournal(this.disk, hooks.leisure);
    this.keyValues = new KeyValueTables(db, this.dependencies, (changes) => this.journal.tell(changes, null));
    this.pending = new PendingTable(this.disk, this.keyValues);
    this.sent = new SentCommands(this.disk, this.keyValues);
    this.optimistic = new Layer(() => this.disk);
    const locale = this.disk.getMeta('locale') ?? undefined;
    this.types = new Map(
      types.map(({ typeDef, indexConfig }) => [
        typeDef.name,
        new TypeRows(typeDef.name, indexConfig, locale),
      ]),
    );
    const graph = {
      space: this.space,
      types: this.types,
      rowsOf: (type: string) => this.rowsOf(type),
      isCurrent: (view: View) => view === this.disk || view === this.optimistic,
    };
    this.values = new IndexValues(graph);
    this.rowUpdates = new RowUpdates(graph, this.values);
    this.combined = new ViewReader(
      this.source(() => null),
      () => this.optimistic,
    );
    this.confirmed = new ViewReader(
      this.source(() => this.optimisticallyReached()),
      () => this.disk,
    );
    this.ephemeralState = new Ephemeral(this.dependencies);
    this.loadRows();
  }

  now(): number {
    return this.hooks.now?.() ?? Date.now();
  }
  rowsOf(type: string): TypeRows {
    const rows = this.types.get(type);
    if (!rows) throw new InternalError(`Unknown node type ${type}`);
    return rows;
  }
  get view(): View {
    return this.optimistic;
  }

  // ------------------------------------------------------------------------------------------ rows

  /** Names the index values that are on disk. When it changes, they are worked out again. */
  private signature(rows: TypeRows): string {
    const fields = rows.fields.map(({ name, resolver }) => (resolver.ends ? `${name} by edge` : name));
    const { version } = rows.config;
    return fields.join(',') + (version ? ` version ${version}` : '');
  }
  private loadRows(): void {
    const stale = new Set<string>();
    for (const rows of this.types.values())
      if (this.disk.getMeta(`cells ${rows.type}`) !== this.signature(rows)) stale.add(rows.type);
    for (const rows of this.types.values()) this.fillLater(rows);
    this.disk.load(
      (packed, fresh) => {
        const rows = this.types.get(packed.type);
        if (rows && !stale.has(packed.type)) rows.loadPacked(packed, fresh);
        else if (rows)
          for (let at = 0; at < packed.size; at++) {
            const slot = packed.slotAt(at);
            if (!fresh.has(slot)) rows.load({ slot, id: packed.idAt(at), cells: [] });
          }
      },
      (slot, type, id, cells) =>
        this.types.get(type)?.load({ slot, id, cells: stale.has(type) ? [] : cells }),
    );
    if (stale.size) this.renewCells([...stale].map((type) => this.rowsOf(type)));
  }
  private fillLater(rows: TypeRows): void {
    const ends = rows.fields.filter((f) => f.resolver.ends);
    rows.fillLater(ends, ({ slot, cells }) => {
      for (const { index, resolver } of ends)
        (cells as Cell[])[index] = this.values.endsOf(this.optimistic, slot, resolver.ends!);
    });
    const derived = rows.fields.filter((f) => f.resolver.edgeCount || f.resolver.usesLookups);
    rows.fillLater(derived, ({ slot, cells }) =>
      this.values.fillDerived(this.optimistic, slot, cells as Cell[], derived),
    );
  }

  /** Does, a few milliseconds at a time, the work that the start has left out. */
  *finishLoading(): Generator<void> {
    while (this.disk.unpackSome()) yield;
    for (const rows of this.types.values())
      yield* rows.completing(rows.fields.filter(({ resolver }) => resolver.ends).map(({ name }) => name));
  }

  private renewCells(stale: readonly TypeRows[]): void {
    for (const rows of stale)
      for (const { slot } of [...rows.allRows()]) {
        const fresh = this.values.rowIn(this.disk, slot, true);
        if (fresh) rows.reload(fresh);
      }
    try {
      this.disk.db.transaction(() => {
        for (const rows of stale) {
          for (const row of rows.allRows())
            this.disk.writeColumn(row.slot, this.disk.edges(row.slot), this.values.cellsForDisk(row));
          this.disk.setMeta(`cells ${rows.type}`, this.signature(rows));
        }
      });
    } catch (error) {
      if (!(error instanceof StorageError) || error.reason === 'damaged') throw error;
      logger.warn('New index values could not be written down; the next start works them out again', error);
    }
  }

  // ------------------------------------------------------------------------------------------ news

  private before(touched: Iterable<number>): Map<number, Before> {
    const state = new Map<number, Before>();
    for (const slot of touched)
      state.set(slot, { core: this.optimistic.core(slot), edges: this.optimistic.edges(slot) });
    return state;
  }

  /** Updates the orders, and tells watchers and listeners what has changed. */
  private publish(before: ReadonlyMap<number, Before>, news: News): void {
    const view = this.optimistic;
    const { cachedFields, committed, isUndo = false, counted = new Set<number>() } = news;
    const fired = new Set<string>(news.extra);
    const changed = new Set<number>();
    const changes: StorageChange[] = [];
    for (const [slot, old] of before) {
      const core = view.core(slot);
      const isSame = sameCore(old.core, core);
      const edges = view.edges(slot);
      const hasSameEdges = sameEdges(old.edges, edges);
      if (!isSame) fired.add(dependencyKey.node(slot));
      if (!hasSameEdges) this.edgeNews(slot, old.edges, edges, fired, counted);
      // Texts are stored as cached fields, so they can change while the node stays the same.
      const hasText = committed !== undefined && TEXTS.some((path) => cachedFields.get(slot)?.has(path));
      if (this.journal.isHeard && (core || old.core) && !(isSame && hasSameEdges && !hasText)) {
        const change = this.storageChange(slot, old.core, core, isUndo);
        if (committed === undefined) change.isUnconfirmed = true;
        changes.push(change);
      }
      if (!isSame || !hasSameEdges) changed.add(slot);
    }
    for (const [slot, fields] of cachedFields)
      for (const path of fields.keys()) fired.add(dependencyKey.cached(slot, path));
    for (const key of this.rowUpdates.refresh(view, changed, counted, news.known ?? new Map()))
      fired.add(key);
    this.updateNumber++;
    if (fired.size) this.dependencies.fire(fired);
    this.journal.tell(changes, committed);
  }
  /** See `ChangeJournal.tellLeftovers`. */
  tellLeftovers(): void {
    this.journal.tellLeftovers((ref) => {
      const slot = this.space.slots.get(ref.type, ref.id);
      const core = this.optimistic.core(slot);
      return this.storageChange(slot, core, core, false);
    });
  }

  private edgeNews(slot: number, old: Edges, next: Edges, fired: Set<string>, counted: Set<number>): void {
    const tell = (edges: Edges, others: Edges) => {
      for (let i = 0; i < edges.length; i += 2) {
        let isBoth = false;
        for (let j = 0; j < others.length && !isBoth; j += 2)
          isBoth = others[j] === edges[i] && others[j + 1] === edges[i + 1];
        if (isBoth) continue;
        const lane = this.space.lanes.all[edges[i]!]!;
        const peer = edges[i + 1]!;
        fired.add(dependencyKey.port(slot, lane.dir, lane.port));
        fired.add(dependencyKey.port(peer, lane.peerDir, lane.peerPort));
        if (this.values.isCounted(peer, lane)) counted.add(peer);
      }
    };
    tell(old, next);
    tell(next, old);
  }
  private storageChange(slot: number, old: Core | null, core: Core | null, isUndo: boolean): StorageChange {
    const { id, type } = this.space.slots.ref(slot);
    const kind: StorageChangeType = isUndo ? 'Undo' : !core ? 'Delete' : old ? 'Replace' : 'Create';
    return {
      type: kind,
      path: [tableForNodeType(type), id],
      value: core ? nodeRecord(this.space, this.optimistic, slot, core) : null,
    };
  }

  // ------------------------------------------------------------------------------------------ the optimistic layer

  private optimisticallyReached(): ReadonlySet<number> | null {
    return this.optimistic.isEmpty ? null : this.optimistic.reached();
  }
  /** An empty layer over both layers, in which one mutation can be tried. */
  scratch(): Layer {
    return new Layer(() => this.optimistic);
  }
  /** The changes that the service doesn't have yet, in order. */
  loadPending(): PendingMutation[] {
    return this.pending.load();
  }
  /** An empty layer over the confirmed state, in which all pending mutations are run again. */
  freshOptimistic(): Layer {
    return new Layer(() => this.disk);
  }
  applyOptimistic(upper: Layer): void {
    const before = this.before(upper.touched());
    this.optimistic.merge(upper);
    this.publish(before, { cachedFields: upper.cachedFields });
  }
  replaceOptimistic(next: Layer, isUndo: boolean): void {
    const old = this.optimistic;
    const before = this.before(new Set([...old.touched(), ...next.touched()]));
    this.optimistic = next;
    // An edge that was committed after the old layer was made is counted in it, even if a pending change has removed or
    // replaced that edge. The new layer doesn't count it any more.
    const counted = new Set<number>();
    for (const slot of next.ownEdges.keys()) this.values.addCounted(this.disk.edges(slot), counted);
    const cachedFields = new Map([...old.cachedFields, ...next.cachedFields]);
    this.publish(before, { cachedFields, isUndo, counted });
  }
  /** Runs `listener` after each commit, before anything else can happen. */
  onCommit(listener: CommitListener): () => void {
    this.commitListeners.add(listener);
    return () => this.commitListeners.delete(listener);
  }
  readerOver(layer: Layer): ViewReader {
    return new ViewReader(this.sourceOver(layer), () => layer);
  }
  sourceOver(layer: Layer): ReaderSource {
    return this.source(
      () => new Set([...layer.reachedThroughout(), ...(this.optimisticallyReached() ?? [])]),
    );
  }
  private source(differing: ReaderSource['differing']): ReaderSource {
    return {
      space: this.space,
      model: this.model,
      rowsOf: (type) => this.rowsOf(type),
      differing,
      rowIn: (view, slot, only) => this.values.rowIn(view, slot, false, only),
      now: () => this.now(),
    };
  }

  /** Whether anything that the user has written is on this device alone. The service has what awaits its stream. */
  get isUnsent(): boolean {
    return this.mayNeedFiles || this.isAnythingIn(['awaitingStream'], [FORM_DRAFT_TABLE]);
  }
  /** Whether some of it may still need files of notes. What is written outside of notes has none. */
  get mayNeedFiles(): boolean {
    const tables = [DRAFT_TABLE, COMMAND_TABLE, ADDITION_TABLE];
    return this.isAnythingIn(['awaitingStream'], tables) || this.sync.customKeys(HELD_ALONE).length > 0;
  }
  /** Whether some of it can be sent without the user and the screens. */
  get isSendable(): boolean {
    return this.isAnythingIn(['awaitingStream', 'refused'], [DRAFT_TABLE, COMMAND_TABLE]);
  }
  private isAnythingIn(settled: readonly PendingMutation['state'][], tables: readonly string[]): boolean {
    const among = 'in (select value from json_each(?))';
    const pending = `select 1 from pending where ifnull(json_extract(json, '$.state'), '') not ${among}`;
    const kept = `select 1 from kv where tbl ${among}`;
    const sql = `select exists(${pending}) or exists(${kept})`;
    return Boolean(this.disk.rows(sql, JSON.stringify(settled), JSON.stringify(tables))[0]?.[0]);
  }
  // ------------------------------------------------------------------------------------------ transactions

  transact<T>(
    trc: Trace,
    name: string,
    body: (tx: GraphTransaction) => Promise<T>,
    outerOrTimeLimit?: GraphTransaction | number | null,
  ): Promise<T> {
    if (outerOrTimeLimit && typeof outerOrTimeLimit === 'object') return body(outerOrTimeLimit);
    return this.queue.run(name, async (call) => {
      const tx = new Transaction(this);
      const run = call(
        () => body(tx),
        () => tx.uses,
      );
      return this.conclude(trc, tx, within(outerOrTimeLimit, name, run));
    });
  }
  async transactAside<T>(
    trc: Trace,
    name: string,
    body: (tx: GraphTransaction, isAgain: boolean) => Promise<T>,
  ): Promise<T> {
    for (let isAgain = false; ; isAgain = true) {
      const tx = new Transaction(this, true);
      let result: T;
      try {
        result = await body(tx, isAgain);
      } catch (error) {
        tx.end();
        if (error instanceof RetryError || tx.isCurrent) throw error;
        continue;
      }
      const isDone = await this.queue.run(name, async () => {
        if (tx.isCurrent) await this.conclude(trc, tx, result);
        else return false;
        return true;
      });
      if (isDone) return result;
    }
  }
  /** Commits a transaction once `body` has its result. */
  private async conclude<T>(trc: Trace, tx: Transaction, body: T | Promise<T>): Promise<T> {
    try {
      const result = await body;
      await tx.finish(trc);
      await new Promise<void>((resolve, reject) => {
        this.commitDue = () => {
          this.commitDue = null;
          try {
            resolve(this.commit(tx));
          } catch (error) {
            reject(error);
          }
        };
        void this.whileSteady(() => this.commitDue?.());
      });
      // Credentials go last: if the commit had failed, their sync contexts would still need them.
      for (const context of tx.endedContexts) await this.hooks.contextToken?.write(context, null);
      return result;
    } finally {
      tx.end();
    }
  }

  /**
   * Runs `work` while no commit changes the confirmed state; finished transactions wait with theirs. One after the
   * other, so it may not wait for a transaction itself. Long work calls `giveWay` now and then.
   */
  whileSteady<T>(work: () => T | Promise<T>): Promise<T> {
    return this.steady.take(work);
  }

  /** Lets others do their work, and lets their commits in. */
  async giveWay(): Promise<void> {
    this.commitDue?.();
    await sleep(0);
    this.commitDue?.();
  }

  private commit(tx: Transaction): void {
    const { layer, changes } = tx;
    const touched = layer.touched();
    if (tx.isClearing) return this.commitClear(tx);
    const rows = new Map<number, Row>();
    const cellsOf = (slot: number): readonly Cell[] => {
      const row = this.values.rowIn(layer, slot, true);
      if (!row) return [];
      rows.set(slot, row);
      return this.values.cellsForDisk(row);
    };
    const before = this.before(touched);
    const renewed = layer.renewed();
    // If a pending change hides the edges that are committed here, `publish` sees no difference, but the edge counts
    // change all the same.
    const counted = new Set<number>();
    for (const [slot, edges] of layer.ownEdges)
      if (this.optimistic.ownEdges.has(slot))
        for (const each of [this.disk.edges(slot), edges]) this.values.addCounted(each, counted);
    if (layer.isEmpty && changes.isEmpty && tx.settled.length + tx.appended.length === 0) return;
    const refs = () => [...touched].map((slot) => this.space.slots.ref(slot));
    const [appended, committed] = this.disk.db.transaction(() => {
      // Delete the settled mutations first: a full disk may need their space for the service's answer.
      const outcome = this.writeOutcome(tx);
      this.disk.write(layer, cellsOf);
      this.sync.write(changes);
      return [outcome, this.journal.write(refs())];
    });
    this.disk.adopt(layer);
    this.sync.adopt(changes);
    const { cachedFields } = layer;
    this.publish(before, { cachedFields, committed, counted, extra: changes.dependencies(), known: rows });
    this.keyValues.announce(appended);
    const reached = layer.reached();
    for (const listener of this.commitListeners) listener(reached, tx.settled, renewed, tx.redirected);
  }

  private writeOutcome({ settled, redirected, appended }: Transaction): StorageChange[] {
    for (const id of settled) this.disk.run('delete from pending where id = ?', id);
    for (const each of redirected) this.pending.redirect(each);
    return appended.map(({ table, value }) => this.keyValues.append(table, value));
  }

  private commitClear(tx: Transaction): void {
    const all = new Set<number>();
    for (const rows of this.types.values()) for (const row of rows.allRows()) all.add(row.slot);
    for (const slot of tx.layer.touched()) all.add(slot);
    const before = this.before(all);
    const refs = [...all].map((slot) => this.space.slots.ref(slot));
    const restore = this.disk.forget();
    let committed: number | null;
    try {
      committed = this.disk.db.transaction(() => {
        this.disk.clearTables();
        this.sync.write(tx.changes);
        this.disk.write(tx.layer, (slot) => {
          const row = this.values.rowIn(tx.layer, slot, true);
          return row ? this.values.cellsForDisk(row) : [];
        });
        this.writeOutcome(tx);
        return this.journal.write(refs);
      });
    } catch (error) {
      restore();
      throw error;
    }
    this.sync.forget();
    this.disk.adopt(tx.layer);
    // Everything that `dependencyKey` has for sync states, sync contexts and custom tables.
    const extra = this.dependencies.keysOf('sxt');
    this.publish(before, { cachedFields: new Map(), committed, extra });
    for (const listener of this.commitListeners) listener(all, tx.settled, all, tx.redirected);
  }

  // ------------------------------------------------------------------------------------------ GraphStorage

  addChangeHandler(handler: StorageChangeHandler): () => void {
    return this.journal.add(handler);
  }
  async configureIndexes(_trc: Trace, setProgress: (fraction: number) => void): Promise<number> {
    setProgress(1);
    return 0;
  }
  setLocale(locale: string | null): void {
    if (!locale || this.disk.getMeta('locale') === locale) return;
    this.disk.setMeta('locale', locale);
    for (const rows of this.types.values()) rows.setLocale(locale);
  }
  async getStoredLocale(): Promise<string | null> {
    return this.disk.getMeta('locale');
  }

  getNode<T extends string>(trc: Trace, watcher: Watcher | null, ref: NodeRef<T>) {
    return this.confirmed.getNode(trc, watcher, ref);
  }
  /** The confirmed nodes of a sync context that are newer than `version`, a few milliseconds of search at a time. */
  *laterThan(syncContext: string, version: number): Generator<NodeRecord[]> {
    for (const slots of this.disk.laterThan(syncContext, version))
      yield slots
        .flatMap((slot) => this.confirmed.read(null, this.space.slots.ref(slot)) ?? [])
        .filter((node) => node.version > version && node.syncContexts.includes(syncContext));
  }
  batchGetNodes<T extends string>(trc: Trace, watcher: Watcher | null, type: T, ids: readonly string[]) {
    return this.confirmed.batchGetNodes(trc, watcher, type, ids);
  }
  getGraphNodesByType<T extends string>(trc: Trace, watcher: Watcher | null, type: T) {
    return this.confirmed.getGraphNodesByType(trc, watcher, type);
  }
  getGraphNodeRefsByType(trc: Trace, watcher: Watcher | null, type: string): Promise<NodeRef[]> {
    return this.confirmed.getGraphNodeRefsByType(trc, watcher, type);
  }
  getEdge(
    trc: Trace,
    watcher: Watcher | null,
    edge: { src: NodeRef; dst: NodeRef },
  ): Promise<EdgeEntry | null> {
    return this.confirmed.getEdge(trc, watcher, edge);
  }
  traverseGraph(trc: Trace, watcher: Watcher | null, start: NodeRef, path: readonly Step[]): Promise<Hit[]> {
    return this.confirmed.traverseGraph(trc, watcher, start, path);
  }
  queryGraph(
    trc: Trace,
    watcher: Watcher | null,
    type: string,
    query: string,
    args: Record<string, unknown>,
  ): Promise<QueryEntry[]> {
    return this.confirmed.queryGraph(trc, watcher, type, query, args);
  }
  getNodeCachedField(
    trc: Trace,
    watcher: Watcher | null,
    ref: NodeRef,
    path: string,
  ): Promise<CachedField | null> {
    return this.confirmed.getNodeCachedField(trc, watcher, ref, path);
  }

  async getSyncState<T = unknown>(
    _trc: Trace,
    watcher: Watcher | null,
    path: readonly string[],
  ): Promise<T | null> {
    watcher?.dependOn(dependencyKey.syncState(path[0] ?? ''));
    return this.sync.at(path) as T | null;
  }
  async getSyncContextMetadata(
    trc: Trace,
    watcher: Watcher | null,
    context: string,
  ): Promise<SyncContextMetadata | null> {
    watcher?.dependOn(dependencyKey.syncContext(context));
    return this.withToken(trc, watcher, context, this.sync.context(context));
  }
  async getAllSyncContextMetadata(
    trc: Trace,
    watcher: Watcher | null,
  ): Promise<Map<string, SyncContextMetadata>> {
    watcher?.dependOn(dependencyKey.syncContexts);
    const all = new Map<string, SyncContextMetadata>();
    for (const [name, metadata] of this.sync.contexts())
      all.set(name, (await this.withToken(trc, watcher, name, metadata))!);
    return all;
  }
  async withToken(
    trc: Trace,
    watcher: Watcher | null,
    context: string,
    metadata: SyncContextMetadata | null,
  ): Promise<SyncContextMetadata | null> {
    if (!metadata || !this.hooks.contextToken) return metadata;
    return { ...metadata, authToken: await this.hooks.contextToken.read(trc, watcher, context) };
  }
  async getCustomSyncState<T = unknown>(
    _trc: Trace,
    watcher: Watcher | null,
    table: string,
    key: string,
  ): Promise<T | null> {
    watcher?.dependOn(dependencyKey.custom(table, key));
    return this.sync.custom(table, key) as T | null;
  }
  async getCustomSyncStateKeys(_trc: Trace, watcher: Watcher | null, table: string): Promise<string[]> {
    watcher?.dependOn(dependencyKey.customTable(table));
    return this.sync.customKeys(table);
  }
  async hasCustomSyncState(_trc: Trace, watcher: Watcher | null, table: string): Promise<boolean> {
    watcher?.dependOn(dependencyKey.customTable(table));
    return this.sync.hasCustom(table);
  }
  async hasCustomSyncStateKey(
    trc: Trace,
    watcher: Watcher | null,
    table: string,
    key: string,
  ): Promise<boolean> {
    return (await this.getCustomSyncState(trc, watcher, table, key)) !== null;
  }
  async batchGetCustomSyncState<T = unknown>(
    _trc: Trace,
    watcher: Watcher | null,
    table: string,
    keys: readonly string[],
  ): Promise<Map<string, T>> {
    for (const key of keys) watcher?.dependOn(dependencyKey.custom(table, key));
    return this.sync.customRecords(table, keys) as Map<string, T>;
  }

  close(): void {
    this.journal.close();
    this.disk.db.close();
  }
}

/** The cached fields that searches cover. */
const TEXTS = ['content.content', 'recognition.content'];

export const tableForNodeType = (type: string): string => `Nodes_${type}`;

/** Rejects when `body` takes too long, so that nothing is written. */
function within<T>(
  limit: GraphTransaction | number | null | undefined,
  name: string,
  body: Promise<T>,
): Promise<T> {
  if (typeof limit !== 'number') return body;
  return new Promise((resolve, reject) => {
    const timer = setTimeout(
      () => reject(new RetryError(`Transaction ${name} took too long`, 0)),
      Math.min(limit, DAY),
    );
    body.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}
