/**
 * The optimistic layer: what pending changes make of the confirmed state. A change runs once over both layers, and again
 * with all others whenever the confirmed state has changed.
 *
 * These runs follow each other, and commits of the confirmed state wait for them, so that a run never reads two states.
 * It may not wait for the network or for a transaction itself.
 */
import { toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { steadyNow } from '../../../core/time';
import { createTraceContext, type Trace } from '../../../core/trace';
import { PERSONAL_USER_CONTEXT, VAULT_USER_CONTEXT } from '../../contracts/constants';
import type {
  AnalyticsEvent,
  ExecutionResult,
  GraphReader,
  MutatorDefinition,
  NodeRef,
  PendingMutation,
} from '../../contracts/graph';
import type { GraphStore } from '../graph/store';
import { Layer } from '../graph/view';
import { type ApplyDeps, applyOps } from './apply';
import { type ContextSources, RunContext } from './context';
import type { MutationEngineOptions } from './mutationEngine';
import type { Entry, Queue } from './queue';

const logger = createLogger('vellora:mutations');

const EAGER_REPLAY_LIMIT = 50;
/** For how long a replay may hold up commits and everybody else. */
const REPLAY_SLICE_MS = 10;

export class OptimisticRuns {
  readonly deps: ApplyDeps;
  private readonly options: MutationEngineOptions;
  private readonly store: GraphStore;
  private readonly queue: Queue;
  /** The optimistic layer may not fit the confirmed state until the next rebuild. */
  private isRebuildWanted = false;
  private restUntil = 0;
  private rebuildTimer: ReturnType<typeof setTimeout> | undefined;
  private isStopped = false;

  constructor(options: MutationEngineOptions, queue: Queue) {
    this.options = options;
    this.store = options.store;
    this.queue = queue;
    this.deps = {
      space: this.store.space,
      model: this.store.model,
      rules: options.mutationRules,
      contextOf: (owner) => this.contextOf(owner),
    };
  }
  async stop(): Promise<void> {
    this.isStopped = true;
    await this.store.whileSteady(() => clearTimeout(this.rebuildTimer));
  }

  private contextOf(owner: NodeRef | number): string {
    const { vaultUserID } = this.options.users();
    if (typeof owner === 'number') return owner === vaultUserID ? VAULT_USER_CONTEXT : PERSONAL_USER_CONTEXT;
    const core = this.store.view.core(this.store.space.slots.get(owner.type, owner.id));
    return core?.syncContexts[0] ?? PERSONAL_USER_CONTEXT;
  }
  sources(reader: GraphReader, slots: Set<number>, events: Record<string, AnalyticsEvent>): ContextSources {
    return {
      types: this.store.config.nodeTypes,
      ids: this.options.ids,
      reader,
      bestContext: this.options.bestContext,
      contextOwner: async (trc, context) =>
        (await this.store.getSyncContextMetadata(trc, null, context))?.userID ?? null,
      recordEvents: (more) => Object.assign(events, more),
      onRead: (ref) => slots.add(this.store.space.slots.get(ref.type, ref.id)),
      onQuery: (type) => slots.add(this.queue.anyOf(type)),
    };
  }

  /** Adds the values that a mutator derives from what the user sees now. */
  async prepare(
    trc: Trace,
    mutation: PendingMutation,
    given: PendingMutation['params'],
    slots: Set<number>,
    events: Record<string, AnalyticsEvent>,
  ): Promise<void> {
    const def = this.options.mutatorDefs[mutation.name]!;
    if (!def.initParams) return;
    const ctx = new RunContext(this.sources(this.store.combined, slots, events), mutation, 'first');
    const stored: Record<string, unknown> = {};
    await def.initParams(trc, ctx, given, stored);
    mutation.params = { ...given, ...stored };
  }

  /** Runs a new change, saves it and shows it. */
  run(
    trc: Trace,
    mutation: PendingMutation,
    events: Record<string, AnalyticsEvent>,
    replaced?: string,
  ): Promise<ExecutionResult> {
    const def = this.options.mutatorDefs[mutation.name]!;
    const { params } = mutation;
    const slots = new Set<number>();
    const attempt = async () => {
      const layer = this.store.scratch();
      // Only now, so that it sees what the previous change has done.
      await this.prepare(trc, mutation, params, slots, events);
      const done = await this.runOver(trc, mutation, def, layer, 'first', slots, events);
      return { layer, done };
    };
    return this.store.whileSteady(async () => {
      // With a long queue, the next replay corrects what this run has missed.
      if (this.isRebuildWanted && !this.isQueueLong) await this.rebuildNow(false);
      const { layer, done } = await attempt().catch(async (error) => {
        if (!this.isRebuildWanted) throw error;
        await this.rebuildNow(false);
        return attempt();
      });
      for (const slot of layer.reached()) slots.add(slot);
      // Save the change before anybody sees it or gets an answer. Once it is saved, showing it may not fail.
      this.queue.add(mutation, slots, layer, replaced);
      this.store.applyOptimistic(layer);
      return done;
    });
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

  private get isQueueLong(): boolean {
    return this.queue.entries.length > EAGER_REPLAY_LIMIT;
  }
  wantRebuild(): void {
    if (this.isRebuildWanted || this.isStopped) return;
    this.isRebuildWanted = true;
    this.planRebuild();
  }
  private planRebuild(): void {
    clearTimeout(this.rebuildTimer);
    // With a long queue, each answer would make all the other mutations run again.
    const rest = () => (this.isQueueLong ? this.restUntil - steadyNow() : 0);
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
  rebuild(isUndo = false): Promise<void> {
    return this.store.whileSteady(() => this.rebuildNow(isUndo));
  }
  /** Runs all pending mutations again, in order, over the present confirmed state. */
  private async rebuildNow(isUndo: boolean): Promise<void> {
    const start = steadyNow();
    this.isRebuildWanted = false;
    const layer = this.store.freshOptimistic();
    const trc = createTraceContext('replay');
    let sliceStart = start;
    // A mutation that is about to be removed mustn't affect what a later one has put in the place of a deleted note.
    const isShown = (entry: Entry) =>
      entry.mutation.state !== 'done' && entry.mutation.state !== 'refused' && !this.queue.isAboutToGo(entry);
    for (const entry of this.queue.entries.filter(isShown)) {
      // A commit that is let in here makes the rest run over a newer state, and another replay corrects that.
      if (this.isQueueLong && steadyNow() - sliceStart > REPLAY_SLICE_MS) {
        await this.store.giveWay();
        sliceStart = steadyNow();
      }
      const def = this.options.mutatorDefs[entry.mutation.name];
      if (!def?.execute) continue;
      const upper = new Layer(() => layer);
      const slots = new Set<number>();
      try {
        await this.runOver(trc, entry.mutation, def, upper, 'again', slots, {});
        for (const slot of upper.reached()) slots.add(slot);
        for (const slot of this.queue.writesOf(upper)) entry.writes.add(slot);
        for (const slot of upper.made()) entry.made.add(slot);
        layer.merge(upper);
      } catch (error) {
        // What it wants to change may be gone. The remote run decides what becomes of it.
        logger.info(`${entry.mutation.name} has no effect any more`, toError(error).message);
      }
      for (const slot of slots) entry.slots.add(slot);
    }
    this.store.replaceOptimistic(layer, isUndo);
    // Taking back a refused change writes no journal entry, so the existing ones stay until something is confirmed.
    const hasRefused = isUndo || this.queue.entries.some(({ mutation }) => mutation.state === 'refused');
    if (layer.isEmpty && !hasRefused) this.store.journal.onAllConfirmed();
    this.restUntil = steadyNow() + 10 * (steadyNow() - start);
  }
}
