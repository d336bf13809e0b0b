/**
 * Runs every change. A mutation first runs over both layers and is on disk before its caller gets an answer. Then it
 * waits for its executor, which runs it again on the confirmed state and sends the outcome to the service.
 *
 * Optimistic runs follow each other, and commits of the confirmed state wait for them, so that a run never reads two
 * states. It may not wait for the network or for a transaction itself.
 */
import {
  AuthError,
  deserializeError,
  InvalidOperationError,
  MultiError,
  NotFoundError,
  RetryError,
  StorageError,
  serializeError,
  toError,
} from '../../../core/errors';
import { uuid } from '../../../core/ids';
import { createLogger } from '../../../core/logger';
import { recordEvent } from '../../../core/telemetry';
import { createTraceContext, type Trace } from '../../../core/trace';
import {
  ACCOUNT_LIMITS_REF,
  CoreEntityTypes,
  PERSONAL_USER_CONTEXT,
  VAULT_USER_CONTEXT,
} from '../../contracts/constants';
import type {
  AnalyticsEvent,
  BatchResults,
  ExecutionResult,
  GraphChangeOp,
  GraphReader,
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
import { dependencyKey } from '../graph/dependencies';
import { SHOWN } from '../graph/layout';
import type { GraphStore } from '../graph/store';
import { Layer } from '../graph/view';
import { type ApplyDeps, applyOps } from './apply';
import { type ContextSources, type IdSource, RunContext } from './context';
import { LocalGraph } from './local';
import { isMoot, outcomeOf, PrecedingChange, pauseAfter, TRIES_IN_ORDER } from './outcomes';
import { checkParams, combine } from './params';

const logger = createLogger('vellora:mutations');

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

interface Entry {
  mutation: PendingMutation;
  /** The nodes that it has read or changed, and `anyOf` each type that it has queried. */
  slots: Set<number>;
  /** Those of them that it changes. */
  writes: Set<number>;
  isRunning: boolean;
  /** Its outcome is in the confirmed state; only the executor's answer is still missing. */
  isSettled?: boolean;
  /** The earliest time for the next try, on a monotonic clock. */
  after: number;
  /** How often it failed although the service could be reached. */
  tries: number;
  /** It has already been given another try because the sign-in was renewed. */
  isRenewed?: boolean;
  /** The service has refused it, and it is being kept in another form. */
  isRefused?: boolean;
  /**
   * Why the service has refused it, as long as the disk can't keep that. It isn't sent again: later changes may have
   * arrived, and it would overwrite them.
   */
  refusal?: Error;
  /** Settles the promise of a caller that waits for the service's own answer. */
  done?: { resolve(results: Record<string, unknown>): void; reject(error: Error): void };
}

const NO_ANSWER_RETRY_MS = 500;
const LOCAL_TRY_INTERVAL_MS = 5000;
const SERVICE_TIMEOUT_MS = 30_000;
const EAGER_REPLAY_LIMIT = 50;
/** For how long a replay may hold up commits and everybody else. */
const REPLAY_SLICE_MS = 10;
const ROUNDS_WITHOUT_NEWS = 5;
const MISSING_ENTITY_RETRY_MS = 2000;

export class MutationEngine {
  private readonly options: MutationEngineOptions;
  private readonly store: GraphStore;
  private readonly deps: ApplyDeps;
  private readonly limitsSlot: number;
  /**
   * The key under which `markAllSynced` records a time. Each run of the app has its own, because its clock starts anew.
   */
  private readonly everything = `* ${uuid()}`;
  /** Finished changes that couldn't be deleted from disk yet. They would come back with the next start. */
  private readonly done = new Set<string>();
  private entries: Entry[] = [];
  /** The optimistic layer may not fit the confirmed state until the next rebuild. */
  private isRebuildWanted = false;
  private restUntil = 0;
  private rebuildTimer: ReturnType<typeof setTimeout> | undefined;
  private isStopped = false;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private consuming: Promise<void> | null = null;
  /** What the service has answered to the mutations that are being sent. */
  private answers: BatchResults = { mutationResults: {} };
  private isFlushing = false;
  /** Counts the calls of `resume`, so that one that comes while mutations are being sent isn't missed. */
  private openings = 0;
  private refusals: readonly RefusedMutation[] = [];
  private readonly listeners = new Set<() => void>();
  private readonly stopListening: () => void;

  constructor(options: MutationEngineOptions) {
    this.options = options;
    this.store = options.store;
    this.limitsSlot = this.store.space.slots.get(CoreEntityTypes.AccountLimits, ACCOUNT_LIMITS_REF.id);
    this.deps = {
      space: this.store.space,
      model: this.store.model,
      rules: options.mutationRules,
      contextOf: (owner) => this.contextOf(owner),
    };
    this.stopListening = this.store.onCommit((reached, settled) => {
      const { types } = this.store.space.slots;
      const news = new Set(reached);
      for (const type of new Set([...reached].map((slot) => types[slot]!))) news.add(this.anyOf(type));
      const isDropped = this.dropArrived();
      const concerned = this.entries.filter((entry) => {
        if (entry.isSettled) return false;
        if (settled.includes(entry.mutation.mutationID)) entry.isSettled = true;
        return entry.isSettled || intersects(entry.slots, news);
      });
      if (isDropped || concerned.length > 0) this.wantRebuild();
    });
  }

  /** The device's wall clock, for times that are stored. */
  private now(): number {
    return this.options.now?.() ?? Date.now();
  }
  /** A monotonic clock, for pauses. */
  private clock(): number {
    return performance.now();
  }
  private newEntry(mutation: PendingMutation, more: Partial<Entry> = {}): Entry {
    const wait = mutation.bufferUntil ? Math.max(0, mutation.bufferUntil - this.now()) : 0;
    const after = wait && this.clock() + wait;
    return { mutation, slots: new Set(), writes: new Set(), isRunning: false, after, tries: 0, ...more };
  }
  /** Stands for all nodes of the type, future ones included. */
  private anyOf(type: string): number {
    return this.store.space.slots.get(type, '*');
  }
  private contextOf(owner: NodeRef | number): string {
    const { vaultUserID } = this.options.users();
    if (typeof owner === 'number') return owner === vaultUserID ? VAULT_USER_CONTEXT : PERSONAL_USER_CONTEXT;
    const core = this.store.view.core(this.store.space.slots.get(owner.type, owner.id));
    return core?.syncContexts[0] ?? PERSONAL_USER_CONTEXT;
  }
  private definition(name: string): [string, MutatorDefinition] {
    const def = this.options.mutatorDefs[name];
    if (def) return [name, def];
    for (const [real, other] of Object.entries(this.options.mutatorDefs))
      if (other.clientAlias === name || other.formerNames?.includes(name)) return [real, other];
    throw new InvalidOperationError(`Unknown mutator ${name}`);
  }

  /** Restores the mutations that the last run left on disk. */
  async start(): Promise<void> {
    const known = this.loadKnown();
    // These times are from the last run's clock. Any connection of this run is newer.
    for (const mutation of known) if (mutation.answered !== undefined) mutation.answered = -1;
    for (const mutation of known) mutation.mayHaveArrived = true;
    this.entries = known.map((mutation) => this.newEntry(mutation, { after: 0 }));
    this.dropArrived();
    if (this.entries.length) await this.rebuild();
    this.wake();
  }
  /**
   * Mutations that this version of the app doesn't know stay on disk for one that does. The user sees them among the
   * refused ones.
   */
  private loadKnown(): PendingMutation[] {
    return this.store.loadPending().filter((mutation) => {
      if (mutation.state === 'refused') {
        this.addRefusal(mutation, deserializeError(mutation.refusal!));
        return false;
      }
      try {
        mutation.name = this.definition(mutation.name)[0];
        return true;
      } catch (error) {
        this.addRefusal(mutation, toError(error));
        return false;
      }
    });
  }
  async stop(): Promise<void> {
    this.isStopped = true;
    this.stopListening();
    clearTimeout(this.timer);
    await this.consuming;
    await this.store.whileSteady(() => clearTimeout(this.rebuildTimer));
  }

  get pending(): readonly PendingMutation[] {
    return this.entries.map((entry) => entry.mutation);
  }
  get unsent(): readonly UnsentChange[] {
    return this.entries.map(({ mutation, writes }) => ({
      mutationID: mutation.mutationID,
      mutationName: mutation.name,
      nodes: [...writes].map((slot) => this.store.space.slots.ref(slot).id),
      isSetAside: Boolean(mutation.isSetAside),
    }));
  }
  get refused(): readonly RefusedMutation[] {
    return this.refusals;
  }
  /** Calls `listener` whenever the queue changes. */
  onChange(listener: () => void): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }
  private changed(): void {
    for (const listener of this.listeners) listener();
    this.store.dependencies.fire([dependencyKey.unsent]);
  }

  // ------------------------------------------------------------------------------------------ the optimistic run

  private sources(
    reader: GraphReader,
    slots: Set<number>,
    events: Record<string, AnalyticsEvent>,
  ): ContextSources {
    return {
      types: this.store.config.nodeTypes,
      ids: this.options.ids,
      reader,
      bestContext: this.options.bestContext,
      contextOwner: async (trc, context) =>
        (await this.store.getSyncContextMetadata(trc, null, context))?.userID ?? null,
      recordEvents: (more) => Object.assign(events, more),
      onRead: (ref) => slots.add(this.store.space.slots.get(ref.type, ref.id)),
      onQuery: (type) => slots.add(this.anyOf(type)),
    };
  }

  async runMutator(
    trc: Trace,
    name: string,
    given: Record<string, unknown>,
    /** The refused mutation that this one replaces. */
    replaced?: string,
  ): Promise<ExecutionResult> {
    const [realName, def] = this.definition(name);
    const params = checkParams(name, def, given);
    const mutation = this.newMutation(realName, def, params);
    const slots = new Set<number>();
    const events: Record<string, AnalyticsEvent> = {};
    const prepare = async () => {
      if (!def.initParams) return;
      const ctx = new RunContext(this.sources(this.store.combined, slots, events), mutation, 'first');
      const stored: Record<string, unknown> = {};
      await def.initParams(trc, ctx, params, stored);
      mutation.params = { ...params, ...stored };
    };
    if (!def.execute) {
      await this.store.whileSteady(prepare);
      return { results: await this.runOnServiceOnly(mutation, slots), ops: [] };
    }
    const attempt = async () => {
      const layer = this.store.scratch();
      // Only now, so that it sees what the previous change has done.
      await prepare();
      const done = await this.runOver(trc, mutation, def, layer, 'first', slots, events);
      return { layer, done };
    };
    const result = await this.store.whileSteady(async () => {
      // With a long queue, the next replay corrects what this run has missed.
      if (this.isRebuildWanted && !this.isQueueLong) await this.rebuildNow(false);
      const { layer, done } = await attempt().catch(async (error) => {
        if (!this.isRebuildWanted) throw error;
        await this.rebuildNow(false);
        return attempt();
      });
      for (const slot of layer.reached()) slots.add(slot);
      // Save the change before anybody sees it or gets an answer. Once it is saved, showing it may not fail.
      this.store.disk.packs.readRests();
      this.queue(mutation, def, slots, layer, replaced);
      this.store.applyOptimistic(layer);
      return done;
    });
    for (const { category, action, label, dimensions } of Object.values(events))
      recordEvent({ category, action, ...(label !== undefined && { label }), ...dimensions });
    this.changed();
    this.wake();
    return result;
  }

  private newMutation(
    name: string,
    { buffering }: MutatorDefinition,
    params: Record<string, unknown>,
  ): PendingMutation {
    const time = this.now();
    return {
      mutationID: uuid(),
      name,
      params,
      timestamp: time,
      thriftTimestamp: time,
      ids: {},
      ...this.options.users(),
      state: 'queued',
      waitingFor: {},
      ...(buffering && {
        bufferUntil: time + buffering.time,
        rollupFlushInterval: buffering.time * 10,
      }),
    };
  }

  private async runOver(
    trc: Trace,
    mutation: PendingMutation,
    def: MutatorDefinition,
    layer: Layer,
    mode: 'first' | 'again',
    slots: Set<number>,
    events: Record<string, AnalyticsEvent>,
  ): Promise<ExecutionResult> {
    const ctx = new RunContext(this.sources(this.store.readerOver(layer), slots, events), mutation, mode);
    const result = await def.execute!(trc, ctx, mutation.params as never);
    const ops = await applyOps(trc, ctx, this.deps, layer, [...result.ops, ...(result.lateOps ?? [])]);
    return { results: result.results, ops };
  }

  private queue(
    mutation: PendingMutation,
    def: MutatorDefinition,
    slots: Set<number>,
    layer: Layer,
    replaced?: string,
  ): void {
    const writes = this.writesOf(layer);
    const last = this.entries.findLast((entry) => entry.mutation.name === mutation.name);
    // Add nothing to a mutation that may have arrived: when it is sent again, its own first half would look like
    // somebody else's change.
    const isFree =
      last &&
      !last.isRunning &&
      !last.refusal &&
      !last.mutation.mayHaveArrived &&
      last.mutation.state === 'queued';
    const combined = isFree ? combine(def, last.mutation, mutation) : null;
    // If a mutation in between touches the same nodes, the later half must not overtake it.
    const isUndisturbed =
      last &&
      !this.entries.slice(this.entries.indexOf(last) + 1).some((entry) => intersects(entry.slots, slots));
    if (last && combined && isUndisturbed) {
      this.store.savePending(combined, replaced);
      last.mutation = combined;
      const isOverdue =
        (combined.rollupInterval ?? 0) >= (combined.rollupFlushInterval ?? Number.POSITIVE_INFINITY);
      last.after = isOverdue ? 0 : this.newEntry(combined).after;
      for (const slot of slots) last.slots.add(slot);
      for (const slot of writes) last.writes.add(slot);
      return;
    }
    this.store.savePending(mutation, replaced);
    const place = this.entries.findIndex((entry) => entry.mutation.mutationID === replaced);
    this.entries.splice(
      place < 0 ? this.entries.length : place,
      0,
      this.newEntry(mutation, { slots, writes }),
    );
  }
  /** Queues a change before the one that can't be sent without it. Returns false if the disk fails. */
  private putBefore(entry: Entry, { mutationName, params, waitingParams }: PrecedingChange): boolean {
    const [name, def] = this.definition(mutationName);
    const first = this.newMutation(name, def, checkParams(name, def, params));
    const waiting = { ...entry.mutation, params: { ...entry.mutation.params, ...waitingParams } };
    try {
      this.store.savePendingBefore(first, waiting);
    } catch (failure) {
      logger.warn(`${name} could not be queued`, toError(failure));
      return false;
    }
    entry.mutation = waiting;
    this.entries.splice(this.entries.indexOf(entry), 0, this.newEntry(first));
    return true;
  }
  /** Leaves out the account's counts: nearly every change adds to them, which doesn't tie changes to each other. */
  private writesOf(layer: Layer): Set<number> {
    const writes = layer.touched();
    writes.delete(this.limitsSlot);
    return writes;
  }

  /** Runs a command that changes nothing on the device, and returns the service's answer. */
  private runOnServiceOnly(mutation: PendingMutation, slots: Set<number>): Promise<Record<string, unknown>> {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const answer = new Promise<Record<string, unknown>>((resolve, reject) => {
      const entry = this.newEntry(mutation, { slots, after: 0, done: { resolve, reject } });
      this.entries.push(entry);
      this.changed();
      // Somebody is waiting for the answer, so earlier mutations don't sit out their pauses.
      this.resume();
      timer = setTimeout(() => {
        if (entry.isRunning || !this.entries.includes(entry)) return;
        this.finish(entry, { timestamp: 0, error: new RetryError('The service is out of reach', 0) });
        this.changed();
      }, SERVICE_TIMEOUT_MS);
    });
    return answer.finally(() => clearTimeout(timer));
  }

  // ------------------------------------------------------------------------------------------ the optimistic layer

  private get isQueueLong(): boolean {
    return this.entries.length > EAGER_REPLAY_LIMIT;
  }
  private wantRebuild(): void {
    if (this.isRebuildWanted || this.isStopped) return;
    this.isRebuildWanted = true;
    this.planRebuild();
  }
  private planRebuild(): void {
    clearTimeout(this.rebuildTimer);
    // With a long queue, each answer would make all the other mutations run again.
    const rest = () => (this.isQueueLong ? this.restUntil - performance.now() : 0);
    const work = () =>
      void this.store
        .whileSteady(async () => {
          if (!this.isRebuildWanted) return;
          // This may have waited for another rebuild, after which a rest is due.
          if (rest() > 0) this.planRebuild();
          else await this.rebuildNow(false);
        })
        .catch((error) => logger.error('The pending changes could not be worked out again', error));
    if (rest() > 0) this.rebuildTimer = setTimeout(work, rest());
    else work();
  }
  private rebuild(isUndo = false): Promise<void> {
    return this.store.whileSteady(() => this.rebuildNow(isUndo));
  }
  /** Runs all pending mutations again, in order, over the present confirmed state. */
  private async rebuildNow(isUndo: boolean): Promise<void> {
    const start = performance.now();
    this.isRebuildWanted = false;
    const layer = this.store.freshOptimistic();
    const trc = createTraceContext('replay');
    let sliceStart = start;
    for (const entry of this.entries.filter(({ isSettled, isRefused }) => !isSettled && !isRefused)) {
      // A commit that is let in here makes the rest run over a newer state, and another replay corrects that.
      if (this.isQueueLong && performance.now() - sliceStart > REPLAY_SLICE_MS) {
        await this.store.giveWay();
        sliceStart = performance.now();
      }
      const def = this.options.mutatorDefs[entry.mutation.name];
      if (!def?.execute) continue;
      const upper = new Layer(() => layer);
      const slots = new Set<number>();
      try {
        await this.runOver(trc, entry.mutation, def, upper, 'again', slots, {});
        for (const slot of upper.reached()) slots.add(slot);
        for (const slot of this.writesOf(upper)) entry.writes.add(slot);
        layer.merge(upper);
      } catch (error) {
        // What it wants to change may be gone. The remote run decides what becomes of it.
        logger.info(`${entry.mutation.name} has no effect any more`, toError(error).message);
      }
      for (const slot of slots) entry.slots.add(slot);
    }
    this.store.replaceOptimistic(layer, isUndo);
    this.restUntil = performance.now() + 10 * (performance.now() - start);
  }

  // ------------------------------------------------------------------------------------------ the remote run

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
    if (this.continuesRefused(def, mutation))
      throw new RetryError('The change before it was refused, and that comes first', 0);
    // The run sees the confirmed state and its own changes, but no other pending ones.
    const layer = this.store.freshOptimistic();
    const reader = this.store.readerOver(layer);
    const ctx = new RunContext(this.sources(reader, new Set(), {}), mutation, 'remote');
    if (def.executeOnService) {
      const command = await def.executeOnService(trc, ctx, mutation.params as never);
      const result = await graph.runRemoteCommand(trc, mutation, command);
      return { timestamp: mutation.timestamp, results: { result: result ?? null } };
    }
    if (!def.execute) throw new InvalidOperationError(`${mutation.name} has no step to run`);
    // The executor carries out the operations later, when the store is free. `isStale` tells it whether their nodes
    // have changed by then.
    const changed = new Set<number>();
    const stop = this.store.onCommit((touched) => {
      for (const slot of touched) changed.add(slot);
    });
    try {
      const plan = await def.execute(trc, ctx, mutation.params as never);
      const ops = await applyOps(trc, ctx, this.deps, layer, plan.ops);
      const lateOps = await applyOps(trc, ctx, this.deps, layer, plan.lateOps ?? []);
      const targets = this.targetsOf(ops);
      const isStale = () => intersects(targets, changed);
      const results = await graph.runExecutionPlan(trc, mutation, {
        results: plan.results,
        ops,
        lateOps,
        isStale,
      });
      return { timestamp: mutation.timestamp, results };
    } finally {
      stop();
    }
  }

  /**
   * Whether it goes on from a change that was refused a moment ago. Once that is kept, this one is based on what the
   * service has: sent before that, it would look like a conflict.
   */
  private continuesRefused(def: MutatorDefinition, mutation: PendingMutation): boolean {
    return this.entries.some(
      ({ mutation: other }) =>
        this.answers.mutationResults[other.mutationID]?.error && combine(def, other, mutation) !== null,
    );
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

  private wake(delay = 0): void {
    if (this.isStopped) return;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => void this.consume(), delay);
  }
  /** Tries everything again at once. Call it when the account may have been authorised or the network is back. */
  resume(): void {
    this.openings++;
    for (const entry of this.entries) entry.after = 0;
    this.wake();
  }

  /** Sends all pending mutations without waiting for their buffering time. Resolves when nothing more can be sent. */
  async flushRemoteMutations(): Promise<void> {
    // A run that is already under way may leave out buffered mutations.
    await this.consuming;
    this.isFlushing = true;
    try {
      for (let left = ROUNDS_WITHOUT_NEWS; this.entries.length && left > 0; ) {
        const before = this.entries.length;
        for (const entry of this.entries) entry.after = 0;
        await this.consume();
        // A mutation that only collided with a change from the service succeeds on the next try.
        const isAlmostThrough = this.entries.some(({ after }) => after > 0 && after <= this.clock() + 10);
        if (this.entries.length === before) left = isAlmostThrough ? left - 1 : 0;
      }
    } finally {
      this.isFlushing = false;
    }
  }

  private consume(): Promise<void> {
    this.consuming ??= this.consumeAll()
      .catch((error) => {
        logger.error('Sending changes failed', error);
        this.wake(NO_ANSWER_RETRY_MS);
      })
      .finally(() => {
        this.consuming = null;
      });
    return this.consuming;
  }

  private executorOf({ mutation }: Entry): RemoteMutationExecutor | 'local' | null {
    const def = this.options.mutatorDefs[mutation.name];
    const type = def?.remoteExecutor ?? def?.type;
    if (type === 'Local') return 'local';
    const executor = type && this.options.executors[type];
    return executor?.isAvailable() ? executor : null;
  }

  /**
   * The mutations that can be sent now. A mutation waits for earlier ones of other executors that touch the same nodes.
   * Changes to the note store never wait for commands, though: these need the stream, which may be away for long, and
   * people write notes all the time. Mutations that were set aside are tried when nothing else can be sent, and hold up
   * only those that touch their nodes.
   */
  private nextBatch(now: number): { executor: RemoteMutationExecutor | 'local'; batch: Entry[] } | null {
    const blocked: { own: unknown; isCommand: boolean; isAside: boolean; entry: Entry }[] = [];
    const held = new Set<unknown>();
    let executor: RemoteMutationExecutor | 'local' | null = null;
    const batch: Entry[] = [];
    let aside: Entry | null = null;
    for (const entry of this.entries) {
      const own = this.executorOf(entry);
      const isForStore = own === this.options.executors.Thrift;
      const isSetAside = Boolean(entry.mutation.isSetAside);
      const obstacles = blocked.filter((other) => {
        if (isForStore && other.isCommand) return false;
        if (other.isAside || isSetAside) return areTied(entry, other.entry);
        return other.own !== own && intersects(entry.slots, other.entry.slots);
      });
      const isDue =
        own !== null && entry.mutation.state === 'queued' && entry.after <= now && obstacles.length === 0;
      // A mutation that waits for one that was set aside is treated as set aside, too.
      const isAside = isSetAside || obstacles.some((other) => other.isAside);
      if (isDue && !isAside && !held.has(own) && (executor === null || executor === own)) {
        executor = own;
        batch.push(entry);
        continue;
      }
      if (isDue && isSetAside) aside ??= entry;
      // Each executor's mutations are sent in order. Those that wait for the stream have been sent already.
      if (entry.mutation.state === 'queued' && !isAside) held.add(own);
      // A mutation that waits for a command holds up no more than the command does.
      const isCommand = this.isCommand(entry) || obstacles.some((other) => other.isCommand);
      blocked.push({ own, isCommand, isAside, entry });
    }
    if (executor && batch.length) return { executor, batch };
    return aside && { executor: this.executorOf(aside)!, batch: [aside] };
  }

  private async consumeAll(): Promise<void> {
    if (this.done.size) this.removeDone([]);
    let now = this.clock();
    while (!this.isStopped) {
      now = this.clock();
      const next = this.nextBatch(now);
      if (!next) break;
      const trc = createTraceContext('mutations');
      const { openings } = this;
      if (next.executor === 'local') {
        for (const entry of next.batch) await this.confirmLocally(trc, entry);
        continue;
      }
      const auth = await this.options.auth(trc);
      if (!auth) {
        // Without authorisation all changes wait; only a command whose caller is waiting fails.
        for (const entry of next.batch) {
          if (entry.done) this.finish(entry, { timestamp: 0, error: new AuthError('NO_USER', '') });
          else if (openings === this.openings) entry.after = Number.POSITIVE_INFINITY;
        }
        continue;
      }
      if ((await this.options.isComplete?.(trc)) === false) {
        // Notes that aren't downloaded yet would look as if somebody had deleted them.
        for (const entry of next.batch) entry.after = this.clock() + MISSING_ENTITY_RETRY_MS;
        continue;
      }
      // Later changes may be based on refused ones, which must be kept before those are sent.
      const refused = next.batch.filter(({ refusal }) => refusal);
      const refusals: BatchResults = { mutationResults: {} };
      for (const { mutation, refusal } of refused)
        refusals.mutationResults[mutation.mutationID] = { timestamp: 0, error: refusal! };
      await this.takeResults(trc, refused, refusals, openings);
      const batch = next.batch.filter(({ refusal }) => !refusal);
      if (batch.length === 0) continue;
      for (const entry of batch) entry.isRunning = true;
      const results: BatchResults = { mutationResults: {} };
      this.answers = results;
      try {
        await next.executor.runMutations(
          trc,
          auth,
          null,
          null,
          batch.map((entry) => entry.mutation),
          { stopConsumer: () => this.isStopped, isFlush: this.isFlushing },
          results,
        );
      } catch (error) {
        // Mutations that have a result keep it. The others are tried again.
        logger.error('Sending changes broke off', toError(error));
      }
      for (const entry of batch) entry.isRunning = false;
      await this.takeResults(trc, batch, results, openings);
    }
    // Compare with the time of the last `nextBatch`: a mutation that has come due since then needs no executor to come
    // back.
    const times = this.entries.map((entry) =>
      // If a mutation's executor is away, look again later: nobody tells when it is back. One that waits for other
      // mutations is tried after them.
      entry.after > now
        ? entry.after
        : now + (this.executorOf(entry) ? Number.POSITIVE_INFINITY : LOCAL_TRY_INTERVAL_MS),
    );
    const next = Math.min(...times, this.done.size ? now + LOCAL_TRY_INTERVAL_MS : Number.POSITIVE_INFINITY);
    if (Number.isFinite(next)) this.wake(Math.max(10, next - this.clock()));
  }

  private async takeResults(
    trc: Trace,
    batch: readonly Entry[],
    { mutationResults }: BatchResults,
    openings: number,
  ): Promise<void> {
    let isUndo = false;
    let isChanged = false;
    let isHalted = false;
    for (const entry of batch) {
      const result = mutationResults[entry.mutation.mutationID];
      if (entry.isSettled) {
        isChanged = true;
        this.finish(entry, { timestamp: 0, results: result?.results ?? {} });
        continue;
      }
      let error = result ? result.error : new RetryError('No answer', NO_ANSWER_RETRY_MS);
      if (error instanceof PrecedingChange && this.putBefore(entry, error)) {
        isChanged = true;
        isHalted = true;
        continue;
      }
      if (error instanceof AuthError && error.errorCode !== 'PERMISSION_DENIED') {
        const outcome = await this.options.handleAuthError?.(trc, error);
        // The error may concern something other than the account, such as a business. Then it mustn't hold up other
        // changes.
        error = outcome instanceof RetryError ? outcome : new RetryError(error.message, 0, 'SERVICE_FAILED');
      }
      // If the sign-in has ended meanwhile, any error may come from that.
      if (error && !(await this.options.auth(trc)))
        error = new RetryError(error.message, Number.POSITIVE_INFINITY);
      const outcome = error && outcomeOf(error);
      // A waiting caller hears of an expired sign-in only if renewing it didn't help.
      const isRenewed = error instanceof RetryError && error.reason === 'AUTH_UPDATED' && !entry.isRenewed;
      if (isRenewed) entry.isRenewed = true;
      const isAgain = outcome !== undefined && outcome !== 'refused' && (!entry.done || isRenewed);
      if (error && isAgain) {
        // Executors stop at the first mutation that must be tried again, so those after it can't have arrived.
        if (!isHalted) entry.mutation.mayHaveArrived = true;
        isHalted = true;
        this.postpone(entry, error, outcome === 'failed', openings !== this.openings);
        continue;
      }
      if (error && !(await this.keepRefusal(trc, entry, error))) {
        entry.refusal = error;
        entry.after = this.clock() + NO_ANSWER_RETRY_MS;
        continue;
      }
      isChanged = true;
      if (error) isUndo = true;
      this.finish(entry, error ? { timestamp: 0, error } : result!);
    }
    if (!isChanged) return;
    await this.rebuild(isUndo);
    this.changed();
  }

  private postpone(entry: Entry, error: Error, hasFailed: boolean, isOpenAgain = false): void {
    const { mutation } = entry;
    if (hasFailed) entry.tries++;
    const least = error instanceof RetryError && !isOpenAgain ? Math.max(error.timeout, 10) : 10;
    entry.after = this.clock() + Math.max(least, hasFailed ? pauseAfter(entry.tries) : 0);
    const isSetAside = !mutation.isSetAside && entry.tries >= TRIES_IN_ORDER;
    if (isSetAside) {
      logger.warn(`${mutation.name} has failed ${entry.tries} times; others go before it now`, error);
      mutation.isSetAside = true;
      this.changed();
    }
    if (!isSetAside) return;
    // The next try must know this even after a restart.
    try {
      this.store.savePending(mutation);
    } catch (failure) {
      logger.warn('What became of the last try is forgotten with a new start', toError(failure));
    }
  }

  /**
   * Keeps the contents of a refused change on the device: in another change that replaces it, in the editor's journal,
   * or as a refused mutation. Only a change that has lost its purpose (`isMoot`) is dropped. Returns false if the disk
   * fails; call it again later then.
   */
  private async keepRefusal(trc: Trace, entry: Entry, error: Error): Promise<boolean> {
    const { mutation, done } = entry;
    if (done) return true;
    const instead = this.options.mutatorDefs[mutation.name]?.instead?.(mutation.params, error);
    if (instead) {
      // Take the refused change out first, so that it doesn't use up the room that its replacement needs.
      entry.isRefused = true;
      await this.rebuild();
      try {
        await this.runMutator(trc, instead.name, instead.params, mutation.mutationID);
        return true;
      } catch (failure) {
        logger.warn(`${instead.name} can't take the place of ${mutation.name}`, toError(failure));
        if (failure instanceof StorageError) return this.takeBack(entry);
      }
    }
    try {
      if (await this.options.onRefused?.(trc, mutation, error)) return true;
      if (isMoot(error, mutation.params) && !this.isAboutRefused(mutation))
        this.store.removePending([mutation.mutationID]);
      else {
        const refused: PendingMutation = { ...mutation, state: 'refused', refusal: serializeError(error) };
        this.store.savePending(refused);
        entry.mutation = refused;
      }
      return true;
    } catch (failure) {
      logger.warn(`${mutation.name} was refused and couldn't be kept yet`, toError(failure));
      return this.takeBack(entry);
    }
  }
  /** Whether it changes something that a refused mutation was to create, which may still be retried. */
  private isAboutRefused({ params }: PendingMutation): boolean {
    const kept = this.store.loadPending().filter(({ state }) => state === 'refused');
    const refused = [...kept, ...this.entries.flatMap((entry) => (entry.refusal ? entry.mutation : []))];
    const made = new Set<unknown>(refused.flatMap(({ ids }) => Object.values(ids).map(([, id]) => id)));
    return Object.values(params).some((value) => made.has(value));
  }
  private async takeBack(entry: Entry): Promise<false> {
    if (entry.isRefused) {
      entry.isRefused = false;
      await this.rebuild();
    }
    return false;
  }

  private finish(entry: Entry, result: MutationResult): void {
    const { mutation, done } = entry;
    const { error, dependencies } = result;
    if (!error && dependencies && Object.keys(dependencies).length) {
      // The outcome comes on the stream. Until then the change stays in the optimistic layer.
      mutation.state = 'awaitingSync';
      mutation.answered = this.clock();
      mutation.waitingFor = dependencies;
      try {
        this.store.savePending(mutation);
      } catch (failure) {
        // After a restart the mutation would be sent again, and the service would give the same answer.
        logger.warn(`The answer to ${mutation.name} could not be written down`, toError(failure));
      }
      this.dropArrived();
      return;
    }
    this.entries = this.entries.filter((other) => other !== entry);
    if (!error || done) this.removeDone([mutation.mutationID]);
    if (error) {
      logger.warn(`${mutation.name} was refused`, error);
      if (done) done.reject(error);
      else this.addRefusal(mutation, error);
    } else done?.resolve(result.results ?? {});
  }
  private removeDone(mutationIDs: readonly string[]): void {
    for (const id of mutationIDs) this.done.add(id);
    try {
      this.store.removePending([...this.done]);
      this.done.clear();
    } catch (failure) {
      logger.warn('Changes that are done are still on the disk', toError(failure));
    }
  }
  private addRefusal({ mutationID, name, params, state }: PendingMutation, error: Error): void {
    const mutationJsonArgs = JSON.stringify(params);
    this.refusals = [
      ...this.refusals,
      { mutationID, mutationName: name, mutationJsonArgs, error, isKept: state === 'refused' },
    ];
    this.store.dependencies.fire([dependencyKey.refused]);
  }

  /** Sends a refused mutation again because the user wants it: things may have changed since. */
  async retryRefused(mutationID: string): Promise<void> {
    const { refusal: _, isSetAside: __, ...mutation } = this.takeRefused(mutationID);
    // It needs a new id: the service would answer the old one with what it remembers, whatever has changed since.
    const again: PendingMutation = { ...mutation, mutationID: uuid(), state: 'queued', mayHaveArrived: true };
    this.store.savePending(again, mutationID);
    this.entries.push(this.newEntry(again, { after: 0 }));
    this.forget(mutationID);
    await this.rebuild();
    this.changed();
    this.wake();
  }
  discardRefused(mutationID: string): void {
    this.takeRefused(mutationID);
    this.store.removePending([mutationID]);
    this.forget(mutationID);
    this.changed();
  }
  private takeRefused(mutationID: string): PendingMutation {
    const found = this.store.loadPending().find((one) => one.mutationID === mutationID);
    if (found?.state !== 'refused') throw new NotFoundError(mutationID, 'No such refused change');
    return found;
  }
  private forget(mutationID: string): void {
    this.refusals = this.refusals.filter((one) => one.mutationID !== mutationID);
    this.store.dependencies.fire([dependencyKey.refused]);
  }

  private isCommand({ mutation }: Entry): boolean {
    return this.options.mutatorDefs[mutation.name]?.type === 'CommandService';
  }
  /**
   * Records that the stream has shown `key` at `version`. Pass the transaction that stores what the stream has brought,
   * so that both are committed together. This is kept on disk because the answer that names the key may come later,
   * even after a restart.
   */
  async markDependencySynced(trc: Trace, key: string, version: number, tx?: GraphTransaction): Promise<void> {
    await this.noteShown(trc, key, version, tx);
  }
  /**
   * Records that everything has arrived that existed when a connection was opened. Changes answered before that stop
   * waiting: what they wait for may never come, for instance because the user has lost access to it.
   */
  async markAllSynced(trc: Trace, openedAt: number, tx?: GraphTransaction): Promise<void> {
    await this.noteShown(trc, this.everything, openedAt, tx);
  }
  private async noteShown(trc: Trace, key: string, version: number, open?: GraphTransaction): Promise<void> {
    if (!this.entries.some((entry) => this.isCommand(entry))) return;
    const write = async (tx: GraphTransaction) => {
      const known = await tx.getCustomSyncState<number>(trc, null, SHOWN, key);
      const shown = Math.min(version, Number.MAX_SAFE_INTEGER);
      if (known === null || shown > known) await tx.replaceCustomSyncState(trc, SHOWN, key, shown);
    };
    await this.store.transact(trc, 'markDependencySynced', write, open);
  }
  /** Drops the changes whose outcome the stream has brought. Returns whether there were any. */
  private dropArrived(): boolean {
    const shown = (key: string) => (this.store.sync.custom(SHOWN, key) as number | null) ?? -1;
    const arrived = this.entries.filter(
      ({ mutation }) =>
        mutation.state === 'awaitingSync' &&
        ((mutation.answered ?? 0) < shown(this.everything) ||
          Object.entries(mutation.waitingFor).every(([key, version]) => shown(key) >= version)),
    );
    if (arrived.length === 0) return false;
    this.entries = this.entries.filter((entry) => !arrived.includes(entry));
    this.removeDone(arrived.map(({ mutation }) => mutation.mutationID));
    if (!this.done.size && !this.entries.some((entry) => this.isCommand(entry)))
      try {
        this.store.sync.clearCustom(SHOWN);
      } catch (failure) {
        // These records do no harm, and the listeners must still hear that changes have gone.
        logger.warn('What the stream has shown is still on the disk', toError(failure));
      }
    this.changed();
    // Changes of other executors may have waited for these.
    this.wake();
    return true;
  }

  /** Makes a change that concerns only this device part of the confirmed state. */
  private async confirmLocally(trc: Trace, entry: Entry): Promise<void> {
    const { mutation } = entry;
    entry.isRunning = true;
    let result: MutationResult;
    try {
      result = await this.runMutation(
        trc,
        new LocalGraph(this.store, this.deps),
        false,
        null,
        null,
        mutation,
      );
    } catch (error) {
      result = { timestamp: 0, error: new MultiError([toError(error)]) };
    }
    entry.isRunning = false;
    const { error } = result;
    const outcome = error && outcomeOf(error);
    if (error && (outcome !== 'refused' || !(await this.keepRefusal(trc, entry, error))))
      return this.postpone(entry, error, outcome === 'failed');
    this.finish(entry, result);
    await this.rebuild(error !== undefined);
    this.changed();
  }
}

function intersects(a: ReadonlySet<number>, b: ReadonlySet<number>): boolean {
  const [small, large] = a.size < b.size ? [a, b] : [b, a];
  for (const value of small) if (large.has(value)) return true;
  return false;
}

/** Whether one changes what the other has read or changed. */
const areTied = (a: Entry, b: Entry): boolean =>
  intersects(a.writes, b.slots) || intersects(b.writes, a.slots);
