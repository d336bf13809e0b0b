/** Sends pending changes in order, each through its executor, and decides what becomes of the answers. */
import { AuthError, MultiError, RetryError, toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { cancellableSleep } from '../../../core/promises';
import { steadyNow } from '../../../core/time';
import { createTraceContext, type Trace } from '../../../core/trace';
import type {
  BatchResults,
  GraphTransaction,
  MutationResult,
  PendingMutation,
  RemoteGraphInterface,
} from '../../contracts/graph';
import { SHOWN } from '../graph/layout';
import type { GraphStore } from '../graph/store';
import { LocalGraph } from './local';
import type { MutationEngineOptions } from './mutationEngine';
import type { OptimisticRuns } from './optimistic';
import {
  isCutOff,
  isMissing,
  isMoot,
  outcomeOf,
  PrecedingChange,
  patienceWith,
  pauseAfter,
  TRIES_IN_ORDER,
} from './outcomes';
import { combine } from './params';
import { areTied, type Entry, intersects, type Queue } from './queue';
import type { Refusals } from './refusals';
import { FILE_HEAD_START_MS, isSlow, type SendOrder } from './sendOrder';
import { type ChangeState, isUnsent, take } from './states';

const logger = createLogger('vellora:mutations');

const NO_ANSWER_RETRY_MS = 500;
const LOCAL_TRY_INTERVAL_MS = 5000;
const CALLER_TIMEOUT_MS = 30_000;
const ROUNDS_WITHOUT_NEWS = 5;
const MISSING_ENTITY_RETRY_MS = 2000;
/** For how long the same command, given again after a failure, counts as another try. */
const SAME_COMMAND_MS = 10 * 60_000;
/** For how long a flush waits for files. */
const FILES_FLUSH_MS = 10_000;

/** Files travel beside all other changes. */
type Lane = 'changes' | 'files';
const contentsOf = ({ name, params }: PendingMutation): string => JSON.stringify([name, params]);
interface OutboxDeps {
  options: MutationEngineOptions;
  queue: Queue;
  order: SendOrder;
  runs: OptimisticRuns;
  refusals: Refusals;
  /** The key under which `markAllSynced` records a time. */
  everything: string;
  runMutation(trc: Trace, graph: RemoteGraphInterface, mutation: PendingMutation): Promise<MutationResult>;
}

export class Outbox {
  private readonly deps: OutboxDeps;
  private readonly options: MutationEngineOptions;
  private readonly store: GraphStore;
  private readonly queue: Queue;
  private readonly order: SendOrder;
  /** Finished changes that couldn't be deleted from disk yet. They would come back with the next start. */
  private readonly undeleted = new Set<string>();
  private isStopped = false;
  private timer: ReturnType<typeof setTimeout> | undefined;
  /** When the timer goes off. */
  private wakesAt = Number.POSITIVE_INFINITY;
  private readonly consuming = new Map<Lane, Promise<void>>();
  private isFlushing = false;
  /** How many tries in a row have had no connection. */
  private missed = 0;
  /** Commands whose callers have given up without an answer. */
  private readonly unanswered = new Map<
    string,
    Pick<PendingMutation, 'name' | 'mutationID' | 'ids'> & { givenUp: number }
  >();
  /** Counts the calls of `resume`, so that one that comes while mutations are being sent isn't missed. */
  private openings = 0;

  constructor(deps: OutboxDeps) {
    this.deps = deps;
    this.options = deps.options;
    this.store = deps.options.store;
    this.queue = deps.queue;
    this.order = deps.order;
  }
  async stop(): Promise<void> {
    this.isStopped = true;
    clearTimeout(this.timer);
    await Promise.all(this.consuming.values());
  }

  wake(delay = 0): void {
    if (this.isStopped || this.wakesAt <= steadyNow() + delay) return;
    clearTimeout(this.timer);
    this.wakesAt = steadyNow() + delay;
    this.timer = setTimeout(() => {
      this.wakesAt = Number.POSITIVE_INFINITY;
      void this.consume('changes');
      void this.consume('files');
    }, delay);
  }
  /** Tries everything again at once. */
  resume(): void {
    this.openings++;
    for (const entry of this.queue.entries) entry.after = 0;
    this.wake();
  }

  /** Runs a command that changes nothing on the device, and returns the service's answer. */
  ask(given: PendingMutation, slots: Set<number>): Promise<Record<string, unknown>> {
    const mutation = this.again(given);
    let timer: ReturnType<typeof setTimeout> | undefined;
    const answer = new Promise<Record<string, unknown>>((resolve, reject) => {
      const caller = {
        resolve: (results: Record<string, unknown>) => {
          if (mutation === given) this.forgetUnanswered(mutation);
          resolve(results);
        },
        reject,
        deadline: steadyNow() + CALLER_TIMEOUT_MS,
      };
      const entry = this.queue.newEntry(mutation, { slots, after: 0, caller });
      this.queue.entries.push(entry);
      this.queue.changed();
      // The caller is waiting for the answer, so earlier mutations don't sit out their pauses.
      this.resume();
      timer = setTimeout(() => {
        if (mutation.state === 'sending' || !this.queue.entries.includes(entry)) return;
        this.finish(entry, { timestamp: 0, error: new RetryError('The service is out of reach', 0) });
        this.queue.changed();
      }, CALLER_TIMEOUT_MS);
    });
    return answer.finally(() => clearTimeout(timer));
  }

  /**
   * A letter may have been sent though its answer got lost. If the user sends it again, the service must know it by the
   * same name.
   */
  private again(mutation: PendingMutation): PendingMutation {
    const key = contentsOf(mutation);
    const earlier = this.unanswered.get(key);
    this.unanswered.delete(key);
    if (!earlier || steadyNow() - earlier.givenUp > SAME_COMMAND_MS) return mutation;
    return { ...mutation, mutationID: earlier.mutationID, ids: earlier.ids, state: 'unsure' };
  }

  /** After a new command, an earlier one may mean something new, such as an invitation after a removal. */
  private forgetUnanswered({ name }: PendingMutation): void {
    const { mutatorDefs } = this.options;
    if (mutatorDefs[name]?.standsAlone) return;
    for (const [key, earlier] of this.unanswered)
      if (!mutatorDefs[earlier.name]?.standsAlone) this.unanswered.delete(key);
  }

  /** Sends all pending mutations without waiting for their buffering time. Resolves when nothing more can be sent. */
  async flush(): Promise<void> {
    // A run that is already under way may leave out buffered mutations.
    await this.consuming.get('changes');
    this.isFlushing = true;
    const { queue } = this;
    const patience = cancellableSleep(FILES_FLUSH_MS);
    try {
      for (let left = ROUNDS_WITHOUT_NEWS; queue.entries.length && left > 0; ) {
        const before = queue.entries.length;
        for (const entry of queue.entries) entry.after = 0;
        await Promise.all([this.consume('changes'), Promise.race([this.consume('files'), patience.promise])]);
        // A mutation that only collided with a change from the service succeeds on the next try.
        const isAlmostThrough = queue.entries.some(({ after }) => after > 0 && after <= steadyNow() + 10);
        if (queue.entries.length === before) left = isAlmostThrough ? left - 1 : 0;
      }
    } finally {
      patience.cancel();
      this.isFlushing = false;
    }
  }

  private consume(lane: Lane): Promise<void> {
    const running = this.consuming.get(lane);
    if (running) return running;
    const run = this.consumeAll(lane)
      .catch((error) => {
        logger.error('Sending changes failed', error);
        this.wake(NO_ANSWER_RETRY_MS);
      })
      .finally(() => this.consuming.delete(lane));
    this.consuming.set(lane, run);
    return run;
  }

  private async consumeAll(lane: Lane): Promise<void> {
    if (this.undeleted.size) this.deleteDone([]);
    let now = steadyNow();
    while (!this.isStopped) {
      now = steadyNow();
      const next = lane === 'files' ? this.order.nextFile(now) : this.order.nextBatch(now);
      if (!next) break;
      const trc = createTraceContext('mutations');
      const { openings } = this;
      // Later changes may be based on refused ones, which must be kept before those are sent.
      const refused = next.batch.filter(({ refusal }) => refusal);
      if (refused.length) await this.takeResults(trc, refused, { mutationResults: {} }, openings);
      const batch = next.batch.filter(({ mutation }) => isUnsent(mutation));
      if (batch.length === 0) continue;
      if (next.executor === 'local') {
        for (const entry of batch) await this.confirmLocally(trc, entry);
        continue;
      }
      const auth = await this.options.auth(trc);
      if (!auth) {
        // Without authorisation all changes wait; only a command whose caller is waiting fails.
        for (const entry of batch) {
          if (entry.caller) this.finish(entry, { timestamp: 0, error: new AuthError('NO_USER', '') });
          else if (openings === this.openings) entry.after = Number.POSITIVE_INFINITY;
        }
        continue;
      }
      if ((await this.options.isComplete?.(trc)) === false) {
        // Notes that aren't downloaded yet would look as if they had been deleted.
        for (const entry of batch) entry.after = steadyNow() + MISSING_ENTITY_RETRY_MS;
        continue;
      }
      const mutations = batch.map(({ mutation }) => mutation);
      for (const entry of batch) {
        take(entry.mutation, 'send');
        entry.sentAt = steadyNow();
      }
      const results: BatchResults = { mutationResults: {} };
      if (lane === 'changes') this.queue.answers = results;
      else this.wake(FILE_HEAD_START_MS);
      const flags = { stopConsumer: () => this.isStopped, isFlush: this.isFlushing };
      try {
        await next.executor.runMutations(trc, auth, null, null, mutations, flags, results);
      } catch (error) {
        // Mutations that have a result keep it. The others are tried again.
        logger.error('Sending changes broke off', toError(error));
      }
      await this.takeResults(trc, batch, results, openings);
      // The other lane may have waited for these.
      this.wake();
    }
    // Compare with the time of the last `nextBatch`: a mutation that has come due since then needs no executor to come
    // back.
    const times = this.queue.entries.map((entry) => {
      if (entry.mutation.state === 'sending' && this.order.definition(entry)?.carriesFile)
        return isSlow(entry, now) ? Number.POSITIVE_INFINITY : entry.sentAt! + FILE_HEAD_START_MS;
      // If a mutation's executor is away, look again later: no event tells when it is back. One that waits for other
      // mutations is tried after them.
      return entry.after > now
        ? entry.after
        : now + (this.order.executorOf(entry) ? Number.POSITIVE_INFINITY : LOCAL_TRY_INTERVAL_MS);
    });
    const next = Math.min(
      ...times,
      this.undeleted.size ? now + LOCAL_TRY_INTERVAL_MS : Number.POSITIVE_INFINITY,
    );
    if (Number.isFinite(next)) this.wake(Math.max(10, next - steadyNow()));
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
      const { mutation } = entry;
      const result = mutationResults[mutation.mutationID];
      if (mutation.state === 'done') {
        isChanged = true;
        this.finish(entry, { timestamp: 0, results: result?.results ?? {} });
        continue;
      }
      if (mutation.state === 'sending') {
        // If the disk fails just now, nothing is known about the change.
        const error = await this.errorOf(trc, result).catch(
          (failure) => new RetryError(toError(failure).message, NO_ANSWER_RETRY_MS),
        );
        if (error && this.isWorthAnotherTry(entry, error)) {
          // Executors stop at the first mutation that must be tried again, so those after it can't have arrived.
          const isUntried = isHalted || error instanceof PrecedingChange;
          take(mutation, isUntried && !mutation.isRepeated ? 'skip' : 'lose');
          isHalted = true;
          if (error instanceof PrecedingChange && this.queue.putBefore(entry, error)) isChanged = true;
          else this.postpone(entry, error, openings !== this.openings);
          continue;
        }
        this.missed = 0;
        const needless = error ? this.thrownAwayWith(entry, error) : [];
        if (needless.length) {
          for (const each of needless) {
            take(each.mutation, 'settle');
            this.finish(each, { timestamp: 0, results: {} });
          }
          isChanged = true;
          isUndo = true;
          continue;
        }
        if (error && this.staysWaiting(entry, error)) {
          take(mutation, 'lose');
          entry.isShutOut = true;
          mutation.failures = Math.max(TRIES_IN_ORDER - 1, mutation.failures ?? 0);
          this.postpone(entry, error);
          continue;
        }
        if (!error) {
          isChanged = true;
          this.finish(entry, result!);
          continue;
        }
        take(mutation, 'refuse');
        entry.refusal = error;
      }
      const error = entry.refusal!;
      if (!entry.caller && !(await this.deps.refusals.keep(trc, entry, error))) {
        entry.after = steadyNow() + NO_ANSWER_RETRY_MS;
        continue;
      }
      isChanged = true;
      isUndo = true;
      // It was a file of a note that has been deleted for good in this moment.
      const isNeedless = (mutation.state as ChangeState) === 'done';
      this.finish(entry, isNeedless ? { timestamp: 0, results: {} } : { timestamp: 0, error });
    }
    if (!isChanged) return;
    await this.deps.runs.rebuild(isUndo);
    this.queue.changed();
  }
  private async errorOf(trc: Trace, result: MutationResult | undefined): Promise<Error | undefined> {
    let error = result ? result.error : new RetryError('No answer', NO_ANSWER_RETRY_MS);
    if (error instanceof AuthError && error.errorCode !== 'PERMISSION_DENIED') {
      const outcome = await this.options.handleAuthError?.(trc, error);
      // The error may concern something other than the account, such as a business. Then it mustn't hold up other
      // changes.
      error = outcome instanceof RetryError ? outcome : new RetryError(error.message, 0, 'SERVICE_FAILED');
    }
    // If the sign-in has ended meanwhile, any error may come from that.
    return error && !(await this.options.auth(trc))
      ? new RetryError(error.message, Number.POSITIVE_INFINITY)
      : error;
  }
  private isWorthAnotherTry({ caller, mutation }: Entry, error: Error): boolean {
    if (outcomeOf(error) === 'refused') return false;
    if (!caller) return true;
    const isNoAnswer = error instanceof RetryError && error.timeout === Number.POSITIVE_INFINITY;
    return !isNoAnswer && steadyNow() + pauseAfter((mutation.failures ?? 0) + 1) < caller.deadline;
  }

  /** Whether it is tried again though it was refused, since what it has made must not vanish from the lists. */
  private staysWaiting(entry: Entry, error: Error): boolean {
    const def = this.order.definition(entry);
    const { params, ids } = entry.mutation;
    return Boolean(def?.staysWhenRefused?.(params, error) && !def.instead?.(params, error, ids));
  }
  /**
   * If the user has deleted a new note for good since, what made it and what was done with it alone, its tasks included,
   * and with these. The service needn't know of any of that.
   */
  private thrownAwayWith(entry: Entry, error: Error): Entry[] {
    const def = this.order.definition(entry);
    // The service may have deleted an old note, too, before this device knows.
    const noteID = isMissing(error) && def?.addsTo?.(entry.mutation.params);
    if (noteID && this.order.willExpunge(noteID)) return [entry];
    if (!def?.staysWhenRefused) return [];
    const { made } = entry;
    const { slots } = this.store.space;
    const expunged = (other: Entry) => this.order.definition(other)?.expunges?.(other.mutation.params) ?? [];
    const { entries } = this.queue;
    if (!entries.some((other) => expunged(other).some((id) => made.has(slots.get('Note', id))))) return [];
    const gone = new Set(made);
    const isPartOfIt = (other: Entry) =>
      !other.caller &&
      !this.order.definition(other)?.standsAlone &&
      intersects(gone, other.slots) &&
      [...other.writes].every(
        (slot) => gone.has(slot) || (this.order.isCommand(other) && other.made.has(slot)),
      );
    return entries.filter((other) => {
      // The deletion itself stays, and takes the note's unsent files along.
      const isNeeded = other.mutation.state === 'done' || expunged(other).length > 0 || !isPartOfIt(other);
      if (isNeeded && other !== entry) return false;
      for (const slot of other.made) gone.add(slot);
      return true;
    });
  }

  private postpone(entry: Entry, error: Error, isOpenAgain = false): void {
    const { mutation } = entry;
    const hasFailed = outcomeOf(error) !== 'unreached';
    if (hasFailed) mutation.failures = (mutation.failures ?? 0) + 1;
    const isPatient = error instanceof RetryError && !isOpenAgain && !entry.caller;
    if (isPatient && isCutOff(error)) this.missed++;
    const least = Math.max(10, isPatient ? patienceWith(error, this.missed) : 0);
    entry.after =
      steadyNow() + Math.max(least, hasFailed || entry.caller ? pauseAfter(mutation.failures ?? 1) : 0);
    if (!hasFailed || mutation.failures !== TRIES_IN_ORDER) return;
    logger.warn(`${mutation.name} has failed ${TRIES_IN_ORDER} times; others go before it now`, error);
    this.queue.changed();
    if (entry.caller) return;
    // The next try must know this even after a restart.
    try {
      this.store.pending.save(mutation);
    } catch (failure) {
      logger.warn('What became of the last try is forgotten with a new start', toError(failure));
    }
  }

  private finish(entry: Entry, result: MutationResult): void {
    const { mutation, caller } = entry;
    const { error, dependencies } = result;
    if (!error && dependencies && Object.keys(dependencies).length) {
      // The outcome comes on the stream. Until then the change stays in the optimistic layer.
      take(mutation, 'answer');
      mutation.answered = steadyNow();
      mutation.waitingFor = dependencies;
      try {
        this.store.pending.save(mutation);
      } catch (failure) {
        // After a restart the mutation would be sent again, and the service would give the same answer.
        logger.warn(`The answer to ${mutation.name} could not be written down`, toError(failure));
      }
      this.dropArrived();
      return;
    }
    this.queue.entries = this.queue.entries.filter((other) => other !== entry);
    if (!error || caller) this.deleteDone([mutation.mutationID]);
    if (error) {
      logger.warn(`${mutation.name} was refused`, error);
      if (caller) {
        const { name, mutationID, ids } = mutation;
        if (outcomeOf(error) !== 'refused')
          this.unanswered.set(contentsOf(mutation), { name, mutationID, ids, givenUp: steadyNow() });
        caller.reject(error);
      } else if (
        mutation.refusal ||
        !mutation.isRepeated ||
        !isMoot(error, mutation, this.order.definition(entry))
      )
        // Else its first try had arrived, and deleted what the next one missed: nothing was refused.
        this.deps.refusals.add(mutation, error);
    } else caller?.resolve(result.results ?? {});
  }
  private deleteDone(mutationIDs: readonly string[]): void {
    for (const id of mutationIDs) this.undeleted.add(id);
    try {
      this.store.pending.remove([...this.undeleted]);
      this.undeleted.clear();
    } catch (failure) {
      logger.warn('Changes that are done are still on the disk', toError(failure));
    }
  }

  /**
   * Whether it goes on from a change that was refused a moment ago. Once that is kept, this one is based on what the
   * service has: sent before that, it would look like a conflict, or as if the new note had been deleted.
   */
  continuesRefused(mutation: PendingMutation): boolean {
    const def = this.options.mutatorDefs[mutation.name]!;
    const { entries } = this.queue;
    const own = entries.find((entry) => entry.mutation === mutation);
    return entries.some((other) => {
      const error = this.queue.answers.mutationResults[other.mutation.mutationID]?.error;
      if (other === own || !error) return false;
      const earlier = this.order.definition(other);
      const { params, ids } = other.mutation;
      const isAbout =
        own !== undefined &&
        areTied(own, other) &&
        !earlier?.isRename &&
        Boolean(earlier?.staysWhenRefused?.(params, error) || earlier?.instead?.(params, error, ids));
      return isAbout || combine(def, other.mutation, mutation) !== null;
    });
  }

  /** Makes a change that concerns only this device part of the confirmed state. */
  private async confirmLocally(trc: Trace, entry: Entry): Promise<void> {
    const { mutation } = entry;
    take(mutation, 'send');
    const results: BatchResults = { mutationResults: {} };
    try {
      const graph = new LocalGraph(this.store, this.deps.runs.deps);
      results.mutationResults[mutation.mutationID] = await this.deps.runMutation(trc, graph, mutation);
    } catch (error) {
      const failure = new MultiError([toError(error)]);
      results.mutationResults[mutation.mutationID] = { timestamp: 0, error: failure };
    }
    await this.takeResults(trc, [entry], results, this.openings);
  }

  // ------------------------------------------------------------------------------------------ what the stream brings

  /**
   * Records the version up to which the stream has shown something. This is kept on disk because the answer that names
   * the key may come later, even after a restart.
   */
  async noteShown(trc: Trace, key: string, version: number, open?: GraphTransaction): Promise<void> {
    if (!this.queue.entries.some((entry) => this.order.isCommand(entry))) return;
    const write = async (tx: GraphTransaction) => {
      const known = await tx.getCustomSyncState<number>(trc, null, SHOWN, key);
      const shown = Math.min(version, Number.MAX_SAFE_INTEGER);
      if (known === null || shown > known) await tx.replaceCustomSyncState(trc, SHOWN, key, shown);
    };
    await this.store.transact(trc, 'markDependencySynced', write, open);
  }
  /** Drops the changes whose outcome the stream has brought. Returns whether there were any. */
  dropArrived(): boolean {
    const shown = (key: string) => (this.store.sync.custom(SHOWN, key) as number | null) ?? -1;
    const arrived = this.queue.entries.filter(
      ({ mutation }) =>
        mutation.state === 'awaitingStream' &&
        ((mutation.answered ?? 0) < shown(this.deps.everything) ||
          Object.entries(mutation.waitingFor).every(([key, version]) => shown(key) >= version)),
    );
    if (arrived.length === 0) return false;
    for (const { mutation } of arrived) take(mutation, 'settle');
    this.queue.entries = this.queue.entries.filter((entry) => !arrived.includes(entry));
    this.deleteDone(arrived.map(({ mutation }) => mutation.mutationID));
    if (!this.undeleted.size && !this.queue.entries.some((entry) => this.order.isCommand(entry)))
      try {
        this.store.sync.clearCustom(SHOWN);
      } catch (failure) {
        // These records do no harm, and the listeners must still hear that changes have gone.
        logger.warn('What the stream has shown is still on the disk', toError(failure));
      }
    this.queue.changed();
    // Changes of other executors may have waited for these.
    this.wake();
    return true;
  }
}
