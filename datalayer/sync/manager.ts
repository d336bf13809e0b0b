/** The scheduler of all synchronization: one persisted queue, one activity at a time. */
import {
  AuthError,
  InvalidOperationError,
  RetryError,
  SchemaMigrationError,
  toError,
} from '../../core/errors';
import { isEqual } from '../../core/immutable';
import { safeStringify } from '../../core/json';
import { createLogger, logAndDiscardError, logIfSlow } from '../../core/logger';
import { cancellableSleep, sleep } from '../../core/promises';
import { createTraceContext, type Trace } from '../../core/trace';
import { VelloraEvent } from '../../protocol/bridge';
import { getPendingOfflineNoteIDs, resetOfflineNbsSyncStateOnInit } from '../convert/offline';
import type { GraphTransaction } from '../engine/types';
import { PERSONAL_USER_CONTEXT, VANTLE_CONTEXT, VAULT_USER_CONTEXT } from '../model/constants';
import { OfflineContentStrategy } from '../plugins/types';
import { hasZIRData, hasZirAuthInfo } from '../service/auth/authData';
import type { AuthData } from '../service/auth/types';
import type { ThriftComm } from '../service/stores/types';
import {
  ACTIVITY_STOPPED,
  CancelActivityError,
  type DehydratedSyncActivity,
  hydrateActivity,
  type SyncActivity,
} from './activity';
import { FINAL_ACTIVITY_ORDER, INITIAL_DOWNSYNC_CHUNK_TIMEBOX } from './constants';
import { ContentFetchSyncActivity } from './contentFetch';
import { initUserSyncContext, type SyncEngine } from './engine';
import { IncrementalSyncActivity } from './incremental';
import {
  AccountSessionSyncActivity,
  OfflineSearchIndexActivity,
  ReindexActivity,
  VantleInitActivity,
} from './maintenance';
import { SchemaMigrationActivity } from './migrations';
import { NotesFetchActivity } from './notesFetch';
import { CadenzoSyncActivity, PromotionsSyncActivity } from './periodic';
import { addInitialDownsyncActivities } from './plan';
import { leaveSyncProgressType, NOTES_SYNC_STATE_PATH, QUEUE_LOADED, SYNC_FLAGS } from './state';
import {
  type ContentFetchArgs,
  DownsyncMode,
  type ImmediateSyncArgs,
  type SyncActivityContext,
  SyncActivityPriority,
  SyncActivityType,
  type SyncEngineDI,
} from './types';
import { checkNotesSyncAvailable } from './walks';

const logger = createLogger('vellora:SyncManager');
const QUEUE = ['SyncManager', 'activityQueue'] as const;
const RETRY = 500;
const FAILURES_AT_FULL_PACE = 5;
const LONGEST_RETRY = 60_000;
const LONGEST_SLEEP = 10_000;
const TIME_LIMIT = 30_000;
const RESTART = 10_000;
/** Background work waits that long after the user has asked for something. */
export const SYNC_SUPPRESS_DELAY = 300;

const inOrder = (a: SyncActivity, b: SyncActivity): number =>
  b.params.priority - a.params.priority ||
  a.params.subpriority - b.params.subpriority ||
  a.params.runAfter - b.params.runAfter;

export class SyncManager {
  readonly di: SyncEngineDI;
  readonly activityContext: SyncActivityContext;
  private auth: AuthData | null = null;
  queue: SyncActivity[] = [];
  currentActivity: SyncActivity | null = null;
  private activityTimer: { promise: Promise<void>; cancel(): void } | null = null;
  private syncPromise: Promise<void> | null = null;
  isSyncing = false;
  private isDestroyed = false;
  private isSuppressed = false;
  private initialDownsyncTimings: Record<string, number> | null = null;
  private readonly syncTrc: Trace;
  /** Failures in a row, by type: whatever keeps failing comes back more and more slowly. */
  private readonly failures = new Map<string, number>();
  /** What waits for another try after a failure. */
  private readonly putOff = new WeakSet<SyncActivity>();
  /** Told after each change of the queue and after each run. */
  private waiting: (() => void)[] = [];

  constructor(di: SyncEngineDI, thriftComm: ThriftComm, syncEngine: SyncEngine) {
    this.di = di;
    this.syncTrc = createTraceContext(SYNC_FLAGS, di.getTestEventTracker?.());
    this.activityContext = {
      thriftComm,
      syncEngine,
      syncManager: this,
      syncEventManager: null,
      usedPrebuilt: false,
    };
  }
  private get syncEngine(): SyncEngine {
    return this.activityContext.syncEngine;
  }
  getAuth(): AuthData | null {
    return this.auth;
  }
  private nextChange(): Promise<void> {
    return new Promise((resolve) => this.waiting.push(resolve));
  }
  private tellWaiting(): void {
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
  private flag(trc: Trace, name: string): Promise<boolean> {
    return this.syncEngine.getEphemeralFlag(trc, SYNC_FLAGS, name);
  }

  /** A stop that is overtaken by a start would wait for the end of a loop that goes on. */
  onSyncStateChange(trc: Trace): Promise<void> {
    const run = this.transition.then(() => this.followState(trc));
    this.transition = run.catch(() => {});
    return run;
  }
  private transition: Promise<void> = Promise.resolve();
  private async followState(trc: Trace): Promise<void> {
    const isPaused = await this.flag(trc, 'syncPaused');
    const isDisabled = await this.flag(trc, 'syncDisabled');
    const isVantleDisabled = await this.flag(trc, 'vantleDisabled');
    const shouldSync = this.auth !== null && !isPaused && !isDisabled && !this.isDestroyed;
    await this.activityContext.syncEventManager?.onSyncStateChange(
      trc,
      shouldSync,
      isVantleDisabled || isDisabled,
    );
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
    if (error instanceof SchemaMigrationError) {
      void logAndDiscardError(
        this.handleSchemaMigrationFailure(this.syncTrc),
        'schema migration handle failure',
      );
      return;
    }
    // Nobody else would start it again.
    void sleep(RESTART).then(() => {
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
    this.activityTimer?.cancel();
  }
  /** The network may be back: what failed needn't wait out its time, and there may be news. */
  retryNow(): void {
    for (const activity of this.queue) {
      const { params } = activity;
      if (this.putOff.has(activity) || params.activityType === SyncActivityType.IncrementalSyncActivity)
        params.runAfter = Date.now();
    }
    this.wakeUp();
  }

  // -------------------------------------------------------------------------------------------- the loop

  async runSyncActivities(trc: Trace): Promise<void> {
    const isOn = () => this.isSyncing && !this.isDestroyed;
    if (isOn()) for (const activity of [...this.queue]) await activity.setBucketSize(trc);
    while (isOn()) {
      const next = await this.getNextActivity(trc);
      if (!isOn()) return;
      if (typeof next === 'number') {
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
    const now = Date.now();
    let chosen: SyncActivity | null = null;
    let hasIncremental = false;
    let earliest = Number.POSITIVE_INFINITY;
    let isBlocked = false;
    for (const activity of this.queue) {
      const { activityType, runAfter, priority } = activity.params;
      if (activityType === SyncActivityType.IncrementalSyncActivity) hasIncremental = true;
      earliest = Math.min(earliest, runAfter);
      if (runAfter <= now) {
        chosen = activity;
        break;
      }
      // The steps of a first download keep their order.
      if (priority > SyncActivityPriority.IMMEDIATE) {
        isBlocked = true;
        break;
      }
    }
    if (!chosen && !hasIncremental && !isBlocked) {
      const { BACKGROUND } = SyncActivityPriority;
      const poll = new IncrementalSyncActivity(this.di, this.activityContext, BACKGROUND);
      await this.addActivity(trc, poll);
      earliest = Math.min(earliest, poll.params.runAfter);
    }
    if (this.isSuppressed && chosen && chosen.params.priority < SyncActivityPriority.IMMEDIATE) {
      chosen = null;
      earliest = now + SYNC_SUPPRESS_DELAY;
    }
    return chosen ?? Math.max(0, Math.min(LONGEST_SLEEP, earliest - Date.now()));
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
    const start = Date.now();
    this.currentActivity = activity;
    try {
      const failure = await activity.runSync(trc);
      this.addTiming(activity, Date.now() - start);
      if (!this.isDestroyed) await this.settle(trc, activity, failure);
    } finally {
      this.currentActivity = null;
      this.tellWaiting();
    }
  }
  /** Takes the activity off the queue, or puts the one in its place that goes on later. */
  private async settle(trc: Trace, activity: SyncActivity, failure: Error | undefined): Promise<void> {
    const { activityType } = activity.params;
    if (!failure || failure instanceof CancelActivityError) {
      logger.debug(`activity ${failure ? 'cancelled' : 'completed'} ${activityType}`);
      this.failures.delete(activityType);
      await this.removeExactly(trc, activity);
      return;
    }
    const stored = activity.dehydrate();
    const delay = await this.delayAfter(trc, activity, failure);
    try {
      const next = hydrateActivity(this.di, this.activityContext, stored, delay);
      if (activity.outcome?.failure?.message !== 'continue') this.putOff.add(next);
      // Unless it was removed meanwhile, or another one has taken its place.
      await this.changeQueue(trc, 'replaceActivity', () => {
        const at = this.queue.indexOf(activity);
        if (at >= 0) this.put(next, at);
      });
    } catch (error) {
      logger.error('Failed to hydrate activity', error);
      await this.removeExactly(trc, activity);
    }
  }
  private async delayAfter(trc: Trace, activity: SyncActivity, failure: Error): Promise<number> {
    if (failure instanceof SchemaMigrationError) throw failure;
    const type = activity.params.activityType;
    let error = failure;
    if (error instanceof AuthError) error = await this.di.handleAuthError(trc, error).catch(toError);
    activity.outcome = { failure: error };
    if (error instanceof RetryError) {
      if (error.message === 'continue') this.failures.delete(type);
      logger.debug('retrying activity', type, error.message);
      return error.timeout;
    }
    logger.error('activity threw an error', type, error);
    const count = (this.failures.get(type) ?? 0) + 1;
    this.failures.set(type, count);
    return Math.min(LONGEST_RETRY, RETRY * 2 ** Math.max(0, count - FAILURES_AT_FULL_PACE));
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
    await tx.replaceSyncState(trc, QUEUE, stored);
  }
  /** The queue in memory and the stored one change together, or not at all. */
  private async changeQueue(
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
      await this.syncEngine.transact(trc, name, run, tx, TIME_LIMIT);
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
  private put(activity: SyncActivity, at = -1): void {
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
  /** A newer activity of the same type may have taken its place meanwhile, and stays. */
  private removeExactly(trc: Trace, activity: SyncActivity): Promise<void> {
    return this.changeQueue(trc, 'removeActivity', () => {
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

  /** A query of the user's is running. */
  suppressSyncForQuery(query?: string): void {
    if (this.isSuppressed) return;
    this.isSuppressed = true;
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

  /** The account is downloaded anew; what hasn't been sent yet stays. */
  async handleSchemaMigrationFailure(trc: Trace): Promise<void> {
    await this.clearActivityQueue(trc);
    await this.syncEngine.transact(trc, 'initialDownsyncAfterFailedMigration', async (tx) => {
      await tx.clearAllData(trc);
      await this.initContexts(trc, tx);
      this.initialDownsyncTimings = {};
      this.di.emitEvent(VelloraEvent.START_SYNCING_WITH_AUTH);
      await this.initializeSync(trc, tx);
    });
    await this.resumeSyncing(trc);
  }

  // -------------------------------------------------------------------------------------------- a new authentication

  private async initContexts(trc: Trace, tx: GraphTransaction): Promise<void> {
    const { auth } = this;
    await initUserSyncContext(trc, tx, PERSONAL_USER_CONTEXT, auth);
    if (auth?.vaultAuth) await initUserSyncContext(trc, tx, VAULT_USER_CONTEXT, auth.vaultAuth);
    await initUserSyncContext(trc, tx, VANTLE_CONTEXT);
  }

  async initAuth(trc: Trace, auth: AuthData | null, isStayingPaused: boolean): Promise<void> {
    const isFirst = this.auth === null && auth !== null;
    this.auth = auth;
    logger.info('Pause sync to update or remove auth data.');
    await this.pauseSyncing(trc);
    if (auth) {
      logger.info('Update sync engine auth data and sync activities.');
      if (!auth.zirAuthInfo?.jwt) logger.warn('Missing ZIR JWT');
      this.initialDownsyncTimings = {};
      const { syncEventManager } = this.activityContext;
      if (syncEventManager) {
        const jwt = hasZirAuthInfo(auth) ? (auth.zirAuthInfo?.jwt ?? '') : '';
        await syncEventManager.updateToken(trc, jwt, auth.token);
        await this.setVantleDisabled(trc, 'InitVantleDisabled', !syncEventManager.isAvailable());
      }
      this.di.emitEvent(VelloraEvent.START_SYNCING_WITH_AUTH);
      const isKnown = await this.syncEngine.graphStorage.getSyncState(trc, null, ['syncInitialized']);
      const atStart: SyncActivity[] = [];
      if (isKnown) {
        await this.loadActivityQueue(trc);
        // What a killed program was about to end.
        await leaveSyncProgressType(trc, this.syncEngine);
        atStart.push(...(await this.startUpActivities(trc, isFirst)));
      } else await this.syncEngine.transact(trc, 'initialDownsync', (tx) => this.initializeSync(trc, tx));
      atStart.push(new OfflineSearchIndexActivity(this.di, this.activityContext));
      if (hasZIRData(auth)) atStart.push(new AccountSessionSyncActivity(this.di, this.activityContext));
      await this.addActivitiesOnInit(trc, atStart);
      await this.syncEngine.transact(trc, 'initUserSyncContext', (tx) => this.initContexts(trc, tx));
    } else {
      logger.info('Remove auth data and clear activity queue.');
      await this.clearActivityQueue(trc);
    }
    await this.syncEngine.transactEphemeral(trc, 'queueLoaded', (tx) =>
      tx.setValue(trc, SYNC_FLAGS, QUEUE_LOADED, auth !== null),
    );
    logger.info('Update or remove auth data completed!');
    if (isStayingPaused) return;
    logger.info('Resume sync after auth updated.');
    await this.resumeSyncing(trc);
  }

  private async startUpActivities(trc: Trace, isFirst: boolean): Promise<SyncActivity[]> {
    const { INITIAL_DOWNSYNC, IMMEDIATE } = SyncActivityPriority;
    const list = [this.getVantleInitActivity(trc)];
    if (isFirst) list.push(this.getSchemaMigrationActivity(trc), this.getReindexingActivity(trc));
    if (this.di.downsyncConfig.downsyncMode === DownsyncMode.LEGACY_FOR_PREBUILT) {
      if (isFirst) list.push(this.getImmediateIncrementalSync(trc, true, INITIAL_DOWNSYNC));
      return list;
    }
    const isShown = isFirst && (this.di.loadingScreenConfig?.showDuringIncrementalSyncAfterStartup ?? true);
    list.push(
      this.getImmediateIncrementalSync(trc, isShown, IMMEDIATE),
      new CadenzoSyncActivity(this.di, this.activityContext),
      new PromotionsSyncActivity(this.di, this.activityContext),
    );
    const content = await this.getContentFetchSyncActivity(trc);
    if (content) list.push(content);
    return list;
  }

  async initializeSync(trc: Trace, tx: GraphTransaction): Promise<void> {
    await tx.replaceSyncState(trc, ['syncInitialized'], true);
    await tx.replaceSyncState(trc, ['workspaces'], { wsToBackingNb: {}, backingNbToWs: {} });
    await tx.replaceSyncState(trc, ['offlineNbs'], {});
    await addInitialDownsyncActivities(trc, this.di, this.activityContext, tx);
  }
  async addActivitiesOnInit(trc: Trace, activities: readonly SyncActivity[]): Promise<void> {
    logger.debug(`addActivitiesOnInit ${activities.map(({ params }) => params.activityType).join(',')}`);
    await this.changeQueue(trc, 'addActivitiesOnInit', () => {
      for (const activity of activities)
        this.put(activity, this.findActivityIndex(trc, activity.params.activityType));
    });
  }

  // Reindexing follows the migration, which sets the kind of progress that is shown.
  getSchemaMigrationActivity(_trc: Trace): SyncActivity {
    return new SchemaMigrationActivity(this.di, this.activityContext);
  }
  getReindexingActivity(_trc: Trace): SyncActivity {
    return new ReindexActivity(this.di, this.activityContext, 1);
  }
  getVantleInitActivity(_trc: Trace): SyncActivity {
    return new VantleInitActivity(this.di, this.activityContext, 2);
  }
  getImmediateIncrementalSync(
    _trc: Trace,
    withProgress: boolean,
    priority: SyncActivityPriority,
  ): SyncActivity {
    return new IncrementalSyncActivity(this.di, this.activityContext, priority, 0, 0, withProgress);
  }
  addReindexingActivity(trc: Trace, tx: GraphTransaction): Promise<void> {
    const { REINDEX_ACTIVITY } = FINAL_ACTIVITY_ORDER;
    return this.addActivity(trc, new ReindexActivity(this.di, this.activityContext, REINDEX_ACTIVITY), tx);
  }

  // -------------------------------------------------------------------------------------------- immediate work

  async getContentFetchSyncActivity(trc: Trace): Promise<SyncActivity | null> {
    const { offlineContentStrategy, graphStorage } = this.syncEngine;
    if (offlineContentStrategy === OfflineContentStrategy.NONE) return null;
    await resetOfflineNbsSyncStateOnInit(trc, graphStorage);
    const { BackgroundNoteSyncActivity, ContentFetchSyncActivity: content } = SyncActivityType;
    return this.findActivity(trc, BackgroundNoteSyncActivity) || this.findActivity(trc, content)
      ? null
      : new ContentFetchSyncActivity(this.di, this.activityContext, null);
  }
  async needContentFetchSync(trc: Trace): Promise<boolean> {
    const { offlineContentStrategy, graphStorage } = this.syncEngine;
    if (offlineContentStrategy === OfflineContentStrategy.NONE) return false;
    return (await getPendingOfflineNoteIDs(trc, graphStorage)).length > 0;
  }
  async handleImmediateContentFetchSync(
    trc: Trace,
    args: ContentFetchArgs,
    isImmediate: boolean,
  ): Promise<void> {
    const make = (given: ContentFetchArgs | null) =>
      new ContentFetchSyncActivity(this.di, this.activityContext, given);
    if (isImmediate) await this.addImmediateActivity(trc, make(args));
    await this.addActivity(trc, make(null));
  }

  /** Answers whether the activity has run to its end, within the limit if there is one; raises what it failed with. */
  async addImmediateActivity(trc: Trace, activity: SyncActivity, limit?: number): Promise<boolean> {
    if (!this.auth || (await this.flag(trc, 'syncDisabled'))) return false;
    const wasPaused = await this.flag(trc, 'syncPaused');
    const { activityType } = activity.params;
    logger.debug(`Triggering immediate sync activity ${activityType}`);
    await this.addActivity(trc, activity);
    // The same work may be under way already; then that is what is waited for.
    const awaited = this.queue.includes(activity) ? activity : this.findActivity(trc, activityType);
    if (wasPaused) await this.resumeSyncing(trc);
    else {
      const running = this.currentActivity;
      // A step of a first download would come first again, from its start.
      const isInTheWay =
        running && running !== awaited && running.params.priority <= activity.params.priority;
      if (isInTheWay) await running.abort();
      this.wakeUp();
    }
    const done = this.untilDone(trc, awaited, false);
    try {
      return await (limit === undefined ? done : Promise.race([done, sleep(limit).then(() => false)]));
    } finally {
      if (wasPaused) await this.pauseSyncing(trc);
    }
  }
  /**
   * Follows an activity, and the ones that go on in its place, to the end. A failure is raised, or waited out by whoever
   * is patient. False for work that was called off.
   */
  private async untilDone(trc: Trace, first: SyncActivity | undefined, isPatient: boolean): Promise<boolean> {
    let activity = first;
    while (activity) {
      const { activityType, priority } = activity.params;
      while (this.currentActivity === activity || this.queue.includes(activity)) await this.nextChange();
      const failure = activity.outcome?.failure;
      if (activity.outcome && !failure) return true;
      activity = this.findActivity(trc, activityType);
      if (failure instanceof RetryError) {
        const { message, reason } = failure;
        // From now on it comes by itself in the background: what was waited for is done.
        if (message === 'continue' && (activity?.params.priority ?? 0) < priority) return true;
        const goesOn = message === 'continue' || message === ACTIVITY_STOPPED || reason !== undefined;
        if (!goesOn && !isPatient) throw failure;
      } else if (failure && !(failure instanceof CancelActivityError) && !isPatient) throw failure;
      if (this.isDestroyed) return false;
    }
    return false;
  }
  /** Whether everything the account holds is on this device, so that what isn't here is nowhere. */
  isComplete(trc: Trace): boolean {
    const { INITIAL_DOWNSYNC } = SyncActivityPriority;
    const isDownloading = this.queue.some(({ params }) => params.priority === INITIAL_DOWNSYNC);
    return !isDownloading && !this.findActivity(trc, SyncActivityType.BackgroundNoteSyncActivity);
  }

  private notesActivity(trc: Trace, args: ImmediateSyncArgs): NotesFetchActivity {
    const queued = this.findActivity(trc, SyncActivityType.NotesFetchActivity);
    if (queued?.params.priority === SyncActivityPriority.INITIAL_DOWNSYNC)
      throw new InvalidOperationError(
        'Cannot execute immediateNotesDownsync when initial downsync is in progress',
      );
    return (
      (queued as NotesFetchActivity | undefined) ??
      new NotesFetchActivity(this.di, this.activityContext, args)
    );
  }
  private areNotesLeft(trc: Trace, activity: SyncActivity): Promise<boolean> {
    const params = activity.initParams('best', NOTES_SYNC_STATE_PATH, INITIAL_DOWNSYNC_CHUNK_TIMEBOX);
    return checkNotesSyncAvailable(trc, params);
  }
  async needImmediateNotesDownsync(trc: Trace, args: ImmediateSyncArgs): Promise<boolean> {
    return this.areNotesLeft(trc, this.notesActivity(trc, args));
  }
  async immediateNotesDownsync(trc: Trace, args: ImmediateSyncArgs): Promise<boolean> {
    // It would take the place of the planned one.
    this.notesActivity(trc, args);
    const activity = new NotesFetchActivity(this.di, this.activityContext, args);
    await this.addImmediateActivity(trc, activity);
    return this.areNotesLeft(trc, activity);
  }

  async abortActivityByType(trc: Trace, type: SyncActivityType): Promise<void> {
    const activity = this.findActivity(trc, type);
    if (!activity) return;
    if (activity.params.priority === SyncActivityPriority.INITIAL_DOWNSYNC)
      throw new InvalidOperationError('Cannot abort initial downsync activities');
    if (this.currentActivity === activity) await activity.abort(true);
    await this.removeActivity(trc, activity);
  }
  async waitUntilReadyForMutations(): Promise<boolean> {
    if (!this.auth) return false;
    const last = this.queue.findLast(
      ({ params }) => params.priority === SyncActivityPriority.INITIAL_DOWNSYNC,
    );
    if (!last) return false;
    await this.untilDone(this.syncTrc, last, true);
    return true;
  }

  // -------------------------------------------------------------------------------------------- the real-time channel

  private setVantleDisabled(trc: Trace, name: string, isDisabled: boolean): Promise<void> {
    return this.syncEngine.transactEphemeral(trc, name, (tx) =>
      tx.setValue(trc, SYNC_FLAGS, 'vantleDisabled', isDisabled),
    );
  }
  async toggleVantle(trc: Trace, isDisabled: boolean): Promise<void> {
    const isAvailable = this.activityContext.syncEventManager?.isAvailable() ?? false;
    await this.setVantleDisabled(trc, 'toggleSyncing', !isAvailable || isDisabled);
    await this.onSyncStateChange(trc);
  }

  async destructor(trc: Trace): Promise<void> {
    await this.activityContext.syncEventManager?.destructor(trc);
    this.activityContext.syncEventManager = null;
    this.isDestroyed = true;
    await this.pauseSyncing(trc);
    this.queue = [];
    this.tellWaiting();
  }
}
