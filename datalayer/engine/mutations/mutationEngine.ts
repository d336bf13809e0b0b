/**
 * Runs every change. A mutation first runs over both layers and is on disk before its caller gets an answer. Then it
 * waits for its executor, which runs it again on the confirmed state and sends the outcome to the service.
 */
import { type AuthError, InvalidOperationError, RetryError } from '../../../core/errors';
import { uuid } from '../../../core/ids';
import { isEqual } from '../../../core/immutable';
import { recordEvent } from '../../../core/telemetry';
import type { Trace } from '../../../core/trace';
import { CoreEntityTypes } from '../../contracts/constants';
import type {
  AnalyticsEvent,
  ExecutionResult,
  GraphChangeOp,
  GraphTransaction,
  MutationResult,
  MutationRule,
  MutatorDefinition,
  MutatorRemoteExecutorType,
  NodeRecord,
  NodeRef,
  PendingMutation,
  RemoteGraphInterface,
  RemoteMutationExecutor,
} from '../../contracts/graph';
import type { RefusedMutation, UnsentChange } from '../../contracts/plugins';
import { redirected } from '../graph/pendingTable';
import type { GraphStore } from '../graph/store';
import { applyOps } from './apply';
import { type IdSource, RunContext } from './context';
import { OptimisticRuns } from './optimistic';
import { Outbox } from './outbox';
import { type Entry, intersects, Queue } from './queue';
import { Refusals } from './refusals';
import { SendOrder } from './sendOrder';
import { take } from './states';

export interface MutationEngineOptions {
  store: GraphStore;
  mutatorDefs: Readonly<Record<string, MutatorDefinition>>;
  mutationRules: readonly MutationRule[];
  ids: IdSource;
  bestContext(trc: Trace, node: NodeRecord): Promise<string | null>;
  executors: Partial<Record<MutatorRemoteExecutorType, RemoteMutationExecutor>>;
  /** The service's ids for the signed-in user's own account and business account. */
  users(): { userID: number; vaultUserID: number | null };
  /** The account's auth string. Null while it isn't authorised, which keeps all changes waiting. */
  auth(trc: Trace): Promise<string | null>;
  /** Renews the credentials that the error names. Returns a retry error if that worked, else the error to report. */
  handleAuthError?(trc: Trace, error: AuthError): Promise<Error>;
  /** False while the account's data is being downloaded again and unsent changes wait for it. */
  isComplete?(trc: Trace): Promise<boolean>;
  /**
   * Called when the service has refused a change for good, to keep its contents elsewhere. Returns whether it did; the
   * change has then been deleted from disk in the same transaction.
   */
  onRefused?(trc: Trace, mutation: PendingMutation, error: Error): Promise<boolean>;
  now?(): number;
}

export class MutationEngine {
  private readonly options: MutationEngineOptions;
  private readonly store: GraphStore;
  /**
   * The key under which `markAllSynced` records a time. Each run of the app has its own, because its clock starts anew.
   */
  private readonly everything = `* ${uuid()}`;
  private readonly queue: Queue;
  private readonly order: SendOrder;
  private readonly runs: OptimisticRuns;
  private readonly refusals: Refusals;
  private readonly outbox: Outbox;
  private readonly stopListening: () => void;

  constructor(options: MutationEngineOptions) {
    this.options = options;
    this.store = options.store;
    const queue = new Queue(options);
    const order = new SendOrder(options, queue);
    const runs = new OptimisticRuns(options, queue);
    const refusals = new Refusals({
      options,
      queue,
      rebuild: () => runs.rebuild(),
      runMutator: (...change) => this.runMutator(...change),
    });
    this.queue = queue;
    this.order = order;
    this.runs = runs;
    this.refusals = refusals;
    this.outbox = new Outbox({
      options,
      queue,
      order,
      runs,
      refusals,
      everything: this.everything,
      runMutation: (trc, graph, mutation) => this.runMutation(trc, graph, false, null, null, mutation),
    });
    this.stopListening = this.store.onCommit((reached, settled, _versions, replaced) => {
      for (const each of replaced)
        for (const { mutation } of this.queue.entries) {
          const params = redirected(mutation.params, each);
          if (!isEqual(params, mutation.params)) mutation.params = params;
        }
      this.onCommit(reached, settled);
    });
  }
  private onCommit(reached: ReadonlySet<number>, settled: readonly string[]): void {
    const { types } = this.store.space.slots;
    const news = new Set(reached);
    for (const type of new Set([...reached].map((slot) => types[slot]!))) news.add(this.queue.anyOf(type));
    const isDropped = this.outbox.dropArrived();
    const needless = new Set<Entry>();
    const concerned = this.queue.entries.filter((entry) => {
      const { mutation, slots } = entry;
      if (mutation.state === 'done') return false;
      const isSettled = settled.includes(mutation.mutationID);
      // It hasn't been sent, and is no longer needed.
      if (isSettled && mutation.state !== 'sending') needless.add(entry);
      if (isSettled) take(mutation, 'settle');
      return isSettled || intersects(slots, news);
    });
    if (needless.size) this.queue.entries = this.queue.entries.filter((entry) => !needless.has(entry));
    if (isDropped || concerned.length > 0) this.runs.wantRebuild();
  }

  /** Restores the mutations that the last run left on disk. */
  async start(): Promise<void> {
    const known = this.refusals.load();
    for (const mutation of known) {
      // These times are from the last run's clock. Any connection of this run is newer.
      if (mutation.answered !== undefined) mutation.answered = -1;
    }
    this.queue.entries = known.map((mutation) => this.queue.newEntry(mutation, { after: 0 }));
    this.outbox.dropArrived();
    if (this.queue.entries.length) await this.runs.rebuild();
    this.outbox.wake();
  }
  async stop(): Promise<void> {
    this.stopListening();
    await Promise.all([this.outbox.stop(), this.runs.stop()]);
  }

  get pending(): readonly PendingMutation[] {
    return this.queue.entries.map((entry) => entry.mutation);
  }
  get unsent(): readonly UnsentChange[] {
    return this.queue.unsent;
  }
  get refused(): readonly RefusedMutation[] {
    return this.refusals.list;
  }
  willExpunge(noteID: string): boolean {
    return this.order.willExpunge(noteID);
  }
  onChange(listener: () => void): () => void {
    return this.queue.onChange(listener);
  }

  async runMutator(
    trc: Trace,
    name: string,
    given: Record<string, unknown>,
    /** The refused mutation that this one replaces. */
    replaced?: string,
  ): Promise<ExecutionResult> {
    const mutation = this.queue.newMutation(name, given);
    const events: Record<string, AnalyticsEvent> = {};
    if (!this.options.mutatorDefs[mutation.name]!.execute) {
      const slots = new Set<number>();
      await this.store.whileSteady(() => this.runs.prepare(trc, mutation, mutation.params, slots, events));
      return { results: await this.outbox.ask(mutation, slots), ops: [] };
    }
    const result = await this.runs.run(trc, mutation, events, replaced);
    for (const { category, action, label, dimensions } of Object.values(events))
      recordEvent({ category, action, ...(label !== undefined && { label }), ...dimensions });
    this.queue.changed();
    this.outbox.wake();
    return result;
  }

  /** Runs a mutation for its executor, on the confirmed state alone. */
  async runMutation(
    trc: Trace,
    graph: RemoteGraphInterface,
    _isOptimistic: false,
    _first: unknown,
    _second: unknown,
    mutation: PendingMutation,
  ): Promise<MutationResult> {
    const def = this.options.mutatorDefs[mutation.name];
    if (!def) throw new InvalidOperationError(`Unknown mutator ${mutation.name}`);
    if (this.outbox.continuesRefused(mutation))
      throw new RetryError('The change before it was refused, and that comes first', 0);
    const { params } = mutation;
    // The run sees the confirmed state and its own changes, but no other pending ones.
    const layer = this.store.freshOptimistic();
    const sources = this.runs.sources(this.store.readerOver(layer), new Set(), {});
    const ctx = new RunContext(sources, mutation, 'remote');
    if (def.executeOnService) {
      const command = await def.executeOnService(trc, ctx, mutation.params as never);
      const result = await graph.runRemoteCommand(trc, mutation, command);
      return { timestamp: mutation.timestamp, results: { result: result ?? null } };
    }
    if (!def.execute) throw new InvalidOperationError(`${mutation.name} has no step to run`);
    // The executor carries out the operations later. `isStale` tells it whether their nodes have changed by then.
    const changed = new Set<number>();
    const renewed = new Set<number>();
    const stop = this.store.onCommit((touched, _settled, versions) => {
      for (const slot of touched) changed.add(slot);
      for (const slot of versions) renewed.add(slot);
    });
    try {
      const plan = await def.execute(trc, ctx, mutation.params as never);
      const ops = await applyOps(trc, ctx, this.runs.deps, layer, plan.ops);
      const lateOps = await applyOps(trc, ctx, this.runs.deps, layer, plan.lateOps ?? []);
      const targets = this.targetsOf(ops);
      const isStale = (nodes?: readonly NodeRef[]) =>
        // Something that it names goes on in something else since.
        mutation.params !== params ||
        (nodes
          ? nodes.some(({ type, id }) => renewed.has(this.store.space.slots.get(type, id)))
          : intersects(targets, changed));
      const { results: given } = plan;
      const parts = this.order.partsOf(def.expunges?.(mutation.params) ?? []);
      const whole = { results: given, ops, lateOps, isStale, parts };
      const results = await graph.runExecutionPlan(trc, mutation, whole);
      return { timestamp: mutation.timestamp, results };
    } finally {
      stop();
    }
  }
  private targetsOf(ops: readonly GraphChangeOp[]): Set<number> {
    const targets = new Set<number>();
    const add = ({ type, id }: NodeRef) => {
      // These counts change with every note that arrives, and can be added to all the same.
      if (type !== CoreEntityTypes.AccountLimits) targets.add(this.store.space.slots.get(type, id));
    };
    for (const op of ops)
      if ('nodeRef' in op) add(op.nodeRef);
      else if ('nodes' in op) op.nodes.forEach(add);
    return targets;
  }

  /** Tries everything again at once. Call it when the account may have been authorised or the network is back. */
  resume(): void {
    this.outbox.resume();
  }
  /** Sends all pending mutations without waiting for their buffering time. Resolves when nothing more can be sent. */
  flushRemoteMutations(): Promise<void> {
    return this.outbox.flush();
  }

  /** Sends a refused mutation again because the user wants it. */
  async retryRefused(mutationID: string): Promise<void> {
    const again = this.refusals.retry(mutationID);
    this.queue.entries.push(this.queue.newEntry(again, { after: 0 }));
    await this.runs.rebuild();
    this.queue.changed();
    this.outbox.wake();
  }
  discardRefused(mutationID: string): void {
    this.refusals.discard(mutationID);
    this.queue.changed();
  }

  /**
   * Records that the stream has shown `key` at `version`. Pass the transaction that stores what the stream has brought,
   * so that both are committed together.
   */
  markDependencySynced(trc: Trace, key: string, version: number, tx?: GraphTransaction): Promise<void> {
    return this.outbox.noteShown(trc, key, version, tx);
  }
  /**
   * Records that everything has arrived that existed when a connection was opened. Changes answered before that stop
   * waiting: what they wait for may never come, for instance because the user has lost access to it.
   */
  markAllSynced(trc: Trace, openedAt: number, tx?: GraphTransaction): Promise<void> {
    return this.outbox.noteShown(trc, this.everything, openedAt, tx);
  }
}
