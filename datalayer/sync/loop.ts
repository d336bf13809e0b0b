/** The loop that runs the queue of synchronization, one activity at a time. */
import { AuthError, RetryError, SchemaMigrationError, StorageError, toError } from '../../core/errors';
import { isEqual } from '../../core/immutable';
import { safeStringify } from '../../core/json';
import { createLogger, logAndDiscardError, logIfSlow } from '../../core/logger';
import { cancellableSleep, sleep, Turns } from '../../core/promises';
import { steadyNow } from '../../core/time';
import { createTraceContext, type Trace } from '../../core/trace';
import type { AuthData } from '../contracts/auth';
import type { GraphTransaction } from '../contracts/graph';
import { patienceWith } from '../engine/mutations/outcomes';
import { asksForRest } from '../service/calls/mapFailure';
import {
  CancelActivityError,
  type DehydratedSyncActivity,
  hydrateActivity,
  type SyncActivity,
} from './activity';
import { IncrementalSyncActivity, VantleNewsActivity } from './incremental';
import { STORAGE_FULL, SYNC_FLAGS } from './state';
import {
  type SyncActivityContext,
  SyncActivityPriority,
  SyncActivityType,
  type SyncEngineAccess,
  type SyncEngineDI,
} from './types';

const logger = createLogger('vellora:SyncManager');
const QUEUE = ['SyncManager', 'activityQueue'] as const;
const FIRST_RETRY_MS = 500;
const FAILURES_AT_FULL_PACE = 5;
const LONGEST_RETRY_MS = 60_000;
const LONGEST_SLEEP_MS = 10_000;
const TRANSACTION_TIMEOUT_MS = 30_000;
const RESTART_DELAY_MS = 10_000;
const LEAST_BETWEEN_POLLS_MS = 1000;
/** How long background work pauses after a query of the user. */
export const SYNC_SUPPRESS_DELAY = 300;
/** After a pause it runs at least this long. Otherwise notes would never arrive during constant scrolling. */
const WORK_BETWEEN_PAUSES_MS = 700;

const inOrder = (a: SyncActivity, b: SyncActivity): number =>
  b.params.priority - a.params.priority ||
  a.params.subpriority - b.params.subpriority ||
  a.params.runAfter - b.params.runAfter;

function countUp(counts: Map<string, number>, type: string): number {
  const count = (counts.get(type) ?? 0) + 1;
  counts.set(type, count);
  return count;
}

export abstract class SyncLoop {
  readonly di: SyncEngineDI;
  abstract readonly activityContext: SyncActivityContext;
  protected auth: AuthData | null = null;
  /** Changes of the sign-in that are under way. Until they end the queue may be incomplete, and must not be started. */
  protected authChanges = 0;
  queue: SyncActivity[] = [];
  currentActivity: SyncActivity | null = null;
  private activityTimer: { promise: Promise<void>; cancel(): void } | null = null;
  private syncPromise: Promise<void> | null = null;
  isSyncing = false;
  protected isDestroyed = false;
  private isSuppressed = false;
  /** Background work waits until then, to leave the device to the first screen. */
  private readonly calmUntil: number;
  private undisturbedUntil = 0;
  private isWoken = false;
  private lastPoll = -LEAST_BETWEEN_POLLS_MS;
  private isNewsWaiting = false;
  private isPollDue = false;
  /** The network has come back since the present run began. If that run fails, the reason may be gone. */
  private isRunOutdated = false;
  protected initialDownsyncTimings: Record<string, number> | null = null;
  protected readonly syncTrc: Trace;
  /** Failures in a row, by activity type. The more there are, the longer the pause before the next try. */
  private readonly failures = new Map<string, number>();
  /** The same for tries that nobody has answered. An hour without a network makes nothing slower after that. */
  private readonly unanswered = new Map<string, number>();
  /** The types whose last try has found no room on the device. */
  private readonly withoutRoom = new Set<string>();
  /** Activities waiting for another try after a failure. */
  private readonly putOff = new WeakMap<SyncActivity, Error>();
  /** Called after each change of the queue and after each run. */
  private waiting: (() => void)[] = [];

  constructor(di: SyncEngineDI) {
    this.di = di;
    this.calmUntil = steadyNow() + (di.backgroundWorkAfterMilliseconds ?? 0);
    this.syncTrc = createTraceContext(SYNC_FLAGS, di.getTestEventTracker?.());
  }
  /** Called when the local data can't be used any more. */
  abstract handleSchemaMigrationFailure(trc: Trace): Promise<void>;

  protected get syncEngine(): SyncEngineAccess {
    return this.activityContext.syncEngine;
  }
  getAuth(): AuthData | null {
    return this.auth;
  }
  protected nextChange(): Promise<void> {
    return new Promise((resolve) => this.waiting.push(resolve));
  }
  protected tellWaiting(): void {
    for (const tell of this.waiting.splice(0)) tell();
  }

  // -------------------------------------------------------------------------------------------- starting, stopping

  private async setFlag(trc: Trace, name: string, flag: string, value: boolean): Promise<void> {
    logger.debug(name);
    await this.syncEngine.transactEphemeral(trc, name, (tx) => tx.setValue(trc, SYNC_FLAGS, flag, value));
    await this.onSyncStateChange(trc);
  }
  pauseSyncing(trc: Trace): Promise<void> {
    return this.setFlag(trc, 'pauseSyncing', 'syncPaused', true);
  }
  resumeSyncing(trc: Trace): Promise<void> {
    return this.setFlag(trc, 'resumeSyncing', 'syncPaused', false);
  }
  disableSyncing(trc: Trace): Promise<void> {
    return this.setFlag(trc, 'disableSyncing', 'syncDisabled', true);
  }
  enableSyncing(trc: Trace): Promise<void> {
    return this.setFlag(trc, 'enableSyncing', 'syncDisabled', false);
  }
  protected flag(trc: Trace, name: string): Promise<boolean> {
    return this.syncEngine.getEphemeralFlag(trc, SYNC_FLAGS, name);
  }

  /** Handles one change after the other: a stop that was overtaken by a start would wait for a loop that goes on. */
  onSyncStateChange(trc: Trace): Promise<void> {
    return this.turns.take(() => this.followState(trc));
  }
  private readonly turns = new Turns();
  private async followState(trc: Trace): Promise<void> {
    const isPaused = await this.flag(trc, 'syncPaused');
    const isDisabled = await this.flag(trc, 'syncDisabled');
    const isVantleDisabled = await this.flag(trc, 'vantleDisabled');
    const isWanted = !isPaused && !isDisabled && this.authChanges === 0;
    const shouldSync = this.auth !== null && isWanted && !this.isDestroyed;
    const { syncEventManager } = this.activityContext;
    await syncEventManager?.onSyncStateChange(trc, isVantleDisabled || isDisabled);
    if (shouldSync === this.isSyncing) return;
    await logIfSlow('SyncManager:onSyncStateChange', 5000, async (details) => {
      details.shouldSync = shouldSync;
      details.currentActivity = this.currentActivity?.params.activityType ?? 'none';
      details.queue = this.queue.map((activity) => activity.params.activityType);
      this.isSyncing = shouldSync;
      if (shouldSync) await this.startLoop();
      else await this.stopLoop();
    });
  }
  private async startLoop(): Promise<void> {
    logger.debug('SyncManager: starting sync activity queue');
    await this.syncPromise;
    const loop = this.runSyncActivities(this.syncTrc)
      .catch((error) => this.onLoopFailure(toError(error)))
      .finally(() => {
        if (this.syncPromise === loop) this.syncPromise = null;
      });
    this.syncPromise = loop;
  }
  private onLoopFailure(error: Error): void {
    logger.error('Caught error running sync activity queue', error);
    this.isSyncing = false;
    if (!(error instanceof SchemaMigrationError)) return this.startLater();
    this.handleSchemaMigrationFailure(this.syncTrc).catch((failure) => {
      logger.error('schema migration handle failure', toError(failure));
      this.startLater();
    });
  }
  /** Starts the loop again after a pause: nothing else would. */
  private startLater(): void {
    void sleep(RESTART_DELAY_MS).then(() => {
      if (!this.isDestroyed)
        return logAndDiscardError(this.onSyncStateChange(this.syncTrc), 'Failed to restart syncing');
    });
  }
  private async stopLoop(): Promise<void> {
    logger.debug('SyncManager: stopping sync activity queue');
    this.wakeUp();
    const running = this.currentActivity;
    if (running) {
      await running.abort();
      logger.debug(`SyncManager: Aborting ${running.params.activityType} completed!`);
    }
    await this.syncPromise;
    logger.debug('SyncManager: syncPromise completed!');
  }
  wakeUp(): void {
    this.isWoken = true;
    this.activityTimer?.cancel();
  }
  /**
   * Call it when the network may be back: failed activities are tried again at once, and so is the poll, since there
   * may be news.
   */
  retryNow(): void {
    this.isRunOutdated = true;
    for (const activity of this.queue) {
      const { params } = activity;
      const failure = this.putOff.get(activity);
      const isPoll = params.activityType === SyncActivityType.IncrementalSyncActivity;
      if ((failure || isPoll) && !asksForRest(failure)) params.runAfter = steadyNow();
    }
    this.wakeUp();
    const stream = this.activityContext.syncEventManager;
    const trc = createTraceContext('retryNow');
    if (stream) void logAndDiscardError(stream.clearBackoff(trc), 'The stream could not be opened again');
  }
  /** Call it when the service has news: the next poll doesn't wait for its time. */
  pollSoon(): void {
    if (this.isNewsWaiting || this.isDestroyed) return;
    this.isNewsWaiting = true;
    // Changes come in bursts, and one poll brings them all.
    void sleep(this.lastPoll + LEAST_BETWEEN_POLLS_MS - steadyNow()).then(() => {
      this.isNewsWaiting = false;
      const poll = this.findActivity(this.syncTrc, SyncActivityType.IncrementalSyncActivity);
      // A running poll may have missed the news, so another one follows. One that has failed keeps to its pause.
      if (!poll || poll.isRunning() || this.putOff.has(poll)) this.isPollDue = true;
      else poll.params.runAfter = Math.min(poll.params.runAfter, steadyNow());
      this.wakeUp();
    });
  }

  // -------------------------------------------------------------------------------------------- the loop

  async runSyncActivities(trc: Trace): Promise<void> {
    const isOn = () => this.isSyncing && !this.isDestroyed;
    if (isOn()) for (const activity of [...this.queue]) await activity.setBucketSize(trc);
    while (isOn()) {
      this.isWoken = false;
      const next = await this.getNextActivity(trc);
      if (!isOn()) return;
      if (typeof next === 'number') {
        // Something may have been added while the queue was searched.
        if (this.isWoken) continue;
        logger.debug('sleeping', next);
        this.activityTimer = cancellableSleep(next);
        await this.activityTimer.promise;
        this.activityTimer = null;
        continue;
      }
      await this.runActivity(trc, next);
      await sleep(5);
    }
  }

  async getNextActivity(trc: Trace): Promise<SyncActivity | number> {
    const now = steadyNow();
    let chosen: SyncActivity | null = null;
    let earliest = Number.POSITIVE_INFINITY;
    let isBlocked = false;
    for (const activity of this.queue) {
      const { runAfter, priority } = activity.params;
      earliest = Math.min(earliest, runAfter);
      if (runAfter <= now) {
        chosen = activity;
        break;
      }
      // The steps of a first download keep their order, so nothing overtakes one that has to wait.
      if (priority > SyncActivityPriority.IMMEDIATE) {
        isBlocked = true;
        break;
      }
    }
    const hasPoll = this.queue.some(
      ({ params }) => params.activityType === SyncActivityType.IncrementalSyncActivity,
    );
    if ((this.isPollDue || !(chosen || hasPoll)) && !isBlocked) {
      const { BACKGROUND } = SyncActivityPriority;
      const delay = this.isPollDue ? 0 : undefined;
      this.isPollDue = false;
      // What the stream has brought doesn't wait for a poll that pauses.
      const next = hasPoll
        ? new VantleNewsActivity(this.di, this.activityContext)
        : new IncrementalSyncActivity(this.di, this.activityContext, BACKGROUND, 0, delay);
      await this.addActivity(trc, next);
      earliest = Math.min(earliest, next.params.runAfter);
    }
    const isHeldBack = this.isSuppressed || now < this.calmUntil;
    if (isHeldBack && chosen && chosen.params.priority < SyncActivityPriority.IMMEDIATE) {
      chosen = null;
      earliest = now + SYNC_SUPPRESS_DELAY;
    }
    return chosen ?? Math.max(0, Math.min(LONGEST_SLEEP_MS, earliest - steadyNow()));
  }

  private addTiming({ params }: SyncActivity, time: number): void {
    const timings = this.initialDownsyncTimings;
    if (!timings) return;
    if (params.priority === SyncActivityPriority.INITIAL_DOWNSYNC) {
      timings[params.activityType] = (timings[params.activityType] ?? 0) + time;
      return;
    }
    const total = Object.values(timings).reduce((sum, each) => sum + each, 0);
    logger.info(`Initial Downsync Total time ${total} Timings ${safeStringify(timings)}`);
    this.initialDownsyncTimings = null;
  }

  async runActivity(trc: Trace, activity: SyncActivity): Promise<void> {
    const { activityType } = activity.params;
    logger.debug('runActivity', activityType);
    const start = steadyNow();
    if (activityType === SyncActivityType.IncrementalSyncActivity) {
      this.lastPoll = start;
      this.isPollDue = false;
    }
    this.currentActivity = activity;
    this.isRunOutdated = false;
    try {
      const failure = await activity.runSync(trc);
      this.addTiming(activity, steadyNow() - start);
      if (!this.isDestroyed) await this.settle(trc, activity, failure);
    } finally {
      this.currentActivity = null;
      this.tellWaiting();
    }
  }
  /** Removes the activity from the queue, or replaces it by one that continues or repeats it later. */
  private async settle(trc: Trace, activity: SyncActivity, failure: Error | undefined): Promise<void> {
    const { activityType } = activity.params;
    if (!failure || failure instanceof CancelActivityError) {
      logger.debug(`activity ${failure ? 'cancelled' : 'completed'} ${activityType}`);
      await this.forgetFailures(trc, activityType);
      await this.removeExactly(trc, activity);
      return;
    }
    const stored = activity.dehydrate();
    const delay = await this.delayAfter(trc, activity, failure);
    let next: SyncActivity;
    try {
      next = hydrateActivity(this.di, this.activityContext, stored, delay);
    } catch (error) {
      logger.error('Failed to hydrate activity', error);
      await this.removeExactly(trc, activity);
      return;
    }
    const left = activity.outcome?.failure ?? failure;
    if (left.message !== 'continue') this.putOff.set(next, left);
    // Unless it was removed meanwhile, or another one has taken its place.
    await this.changeAfterRun(trc, 'replaceActivity', () => {
      const at = this.queue.indexOf(activity);
      if (at >= 0) this.put(next, at);
    });
  }
  /**
   * If the disk fails, only the queue in memory changes. After a restart some work is done twice, but none is left out.
   */
  private async changeAfterRun(trc: Trace, name: string, change: () => void): Promise<void> {
    try {
      await this.changeQueue(trc, name, change);
    } catch (error) {
      if (!(error instanceof StorageError)) throw error;
      logger.warn('The queue could not be written down', error);
      change();
      this.tellWaiting();
    }
  }
  private async forgetFailures(trc: Trace, type: string): Promise<void> {
    this.failures.delete(type);
    this.unanswered.delete(type);
    if (this.withoutRoom.delete(type) && !this.withoutRoom.size) await this.tellStorageFull(trc, false);
  }
  /** People wait for what can't be stored, and can make room. */
  protected async tellStorageFull(trc: Trace, isFull: boolean): Promise<void> {
    if ((await this.syncEngine.getEphemeralFlag(trc, SYNC_FLAGS, STORAGE_FULL)) === isFull) return;
    await this.syncEngine.transactEphemeral(trc, STORAGE_FULL, (tx) =>
      tx.setValue(trc, SYNC_FLAGS, STORAGE_FULL, isFull),
    );
  }
  private async delayAfter(trc: Trace, activity: SyncActivity, failure: Error): Promise<number> {
    if (failure instanceof SchemaMigrationError) throw failure;
    const type = activity.params.activityType;
    let error = failure;
    if (error instanceof AuthError) error = await this.di.handleAuthError(trc, error).catch(toError);
    activity.outcome = { failure: error };
    if (error instanceof RetryError) {
      logger.debug('retrying activity', type, error.message);
      if (error.message === 'continue') {
        await this.forgetFailures(trc, type);
        return error.timeout;
      }
      const wait = patienceWith(error, countUp(this.unanswered, type));
      return this.isRunOutdated && !asksForRest(error) ? Math.min(wait, FIRST_RETRY_MS) : wait;
    }
    logger.error('activity threw an error', type, error);
    if (error instanceof StorageError) {
      this.withoutRoom.add(type);
      await this.tellStorageFull(trc, true);
    }
    const count = countUp(this.failures, type);
    return Math.min(LONGEST_RETRY_MS, FIRST_RETRY_MS * 2 ** Math.max(0, count - FAILURES_AT_FULL_PACE));
  }

  // -------------------------------------------------------------------------------------------- the queue

  findActivityIndex(_trc: Trace, type: string): number {
    return this.queue.findIndex(({ params }) => params.activityType === type);
  }
  findActivity(trc: Trace, type: string): SyncActivity | undefined {
    return this.queue[this.findActivityIndex(trc, type)];
  }
  async replaceActivityQueueSyncState(trc: Trace, tx: GraphTransaction): Promise<void> {
    const stored = this.queue.filter(({ params }) => !params.dontPersist).map((each) => each.dehydrate());
    const former = (await tx.getSyncState<DehydratedSyncActivity[]>(trc, null, QUEUE)) ?? [];
    // Its order is worked out again at each start. Activities that only look again change it all the time.
    const isStored =
      former.length === stored.length && stored.every((one) => former.some((other) => isEqual(one, other)));
    if (!isStored) await tx.replaceSyncState(trc, QUEUE, stored);
  }
  /** The queue in memory and the stored one change together, or not at all. */
  protected async changeQueue(
    trc: Trace,
    name: string,
    change: () => void,
    tx?: GraphTransaction | null,
  ): Promise<void> {
    let before: SyncActivity[] | null = null;
    const run = async (t: GraphTransaction) => {
      before = [...this.queue];
      change();
      await this.replaceActivityQueueSyncState(trc, t);
    };
    try {
      await this.syncEngine.transact(trc, name, run, tx, TRANSACTION_TIMEOUT_MS);
    } catch (error) {
      if (before && !tx) this.queue = before;
      throw error;
    } finally {
      this.tellWaiting();
    }
  }

  async addActivity(trc: Trace, activity: SyncActivity, tx?: GraphTransaction | null): Promise<void> {
    const { activityType } = activity.params;
    const present = this.findActivity(trc, activityType);
    if (present) {
      if (present.isRunning()) {
        const stored = activity.dehydrate();
        if (isEqual(present.dehydrate(), stored)) {
          logger.info(
            `addActivity: Similar activity ${safeStringify(stored)} is already running. Ignoring new activity.`,
          );
          return;
        }
        logger.info(
          `addActivity: ${activityType} already running. Cancelling existing activity to replace with new one.`,
        );
        await present.abort(true);
      }
      await this.replaceActivity(trc, present, activity, tx);
      return;
    }
    logger.debug('addActivity', activityType);
    await this.changeQueue(trc, 'addActivity', () => this.put(activity), tx);
  }
  protected put(activity: SyncActivity, at = -1): void {
    if (at < 0) this.queue.push(activity);
    else this.queue[at] = activity;
    this.queue.sort(inOrder);
  }
  replaceActivity(
    trc: Trace,
    old: SyncActivity,
    activity: SyncActivity,
    tx?: GraphTransaction | null,
  ): Promise<void> {
    logger.debug('replaceActivity', activity.params.activityType);
    const change = () => this.put(activity, this.findActivityIndex(trc, old.params.activityType));
    return this.changeQueue(trc, 'replaceActivity', change, tx);
  }
  removeActivity(trc: Trace, activity: SyncActivity): Promise<void> {
    return this.changeQueue(trc, 'removeActivity', () => {
      const at = this.findActivityIndex(trc, activity.params.activityType);
      if (at >= 0) this.queue.splice(at, 1);
    });
  }
  /** Removes this activity only. A newer one of the same type that has replaced it stays. */
  private removeExactly(trc: Trace, activity: SyncActivity): Promise<void> {
    return this.changeAfterRun(trc, 'removeActivity', () => {
      const at = this.queue.indexOf(activity);
      if (at >= 0) this.queue.splice(at, 1);
    });
  }
  async removeActivitiesByType(trc: Trace, types: readonly string[]): Promise<void> {
    const isGone = (activity: SyncActivity) =>
      types.includes(activity.params.activityType) && !activity.isRunning();
    // They count as done in the progress.
    for (const activity of this.queue.filter(isGone)) await activity.setProgress(trc, 1);
    await this.changeQueue(trc, 'removeActivitiesByName', () => {
      this.queue = this.queue.filter((activity) => !isGone(activity));
    });
  }
  async loadActivityQueue(trc: Trace): Promise<void> {
    if (this.isSyncing) throw new Error('loadActivityQueue called while syncing');
    this.queue = [];
    this.currentActivity = null;
    const storage = this.syncEngine.graphStorage;
    const stored = await storage.getSyncState<DehydratedSyncActivity[]>(trc, null, QUEUE);
    if (!Array.isArray(stored)) return;
    for (const record of stored) {
      const present = this.findActivity(trc, record.type);
      if (present) {
        logger.warn(
          `Ignoring activity ${safeStringify(record)} as another activity of same type already exists ${safeStringify(present.dehydrate())}`,
        );
        continue;
      }
      try {
        this.queue.push(hydrateActivity(this.di, this.activityContext, record));
      } catch (error) {
        logger.error('Failed to hydrate sync activity', error);
      }
    }
  }
  async clearActivityQueue(trc: Trace): Promise<void> {
    if (this.isSyncing) throw new Error('clearActivityQueue called while syncing');
    await this.changeQueue(trc, 'clearActivityQueue', () => {
      this.queue = [];
      this.currentActivity = null;
    });
  }

  /** Pauses background work while the user waits for a query. */
  suppressSyncForQuery(query?: string): void {
    if (this.isSuppressed || steadyNow() < this.undisturbedUntil) return;
    this.isSuppressed = true;
    this.undisturbedUntil = steadyNow() + SYNC_SUPPRESS_DELAY + WORK_BETWEEN_PAUSES_MS;
    void sleep(SYNC_SUPPRESS_DELAY).then(() => {
      this.isSuppressed = false;
    });
    const running = this.currentActivity;
    if (!running || running.params.priority >= SyncActivityPriority.IMMEDIATE) return;
    if (!running.isRunning() || running.isSuppressed()) return;
    const about = { activity: running.params.activityType, query };
    logger.debug('Suppressing current sync activity because of active query', about);
    running.suppress(SYNC_SUPPRESS_DELAY);
  }
}
