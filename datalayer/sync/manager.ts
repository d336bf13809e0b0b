/**
 * Plans what the loop of synchronization does: after a sign-in, at every start, and when a caller asks for something at
 * once.
 */
import { InvalidOperationError, isDiskError, RetryError } from '../../core/errors';
import { createLogger, logAndDiscardError } from '../../core/logger';
import { sleep } from '../../core/promises';
import type { Trace } from '../../core/trace';
import { VelloraEvent } from '../../protocol/bridge';
import type { AuthData } from '../contracts/auth';
import { PERSONAL_USER_CONTEXT, VANTLE_CONTEXT, VAULT_USER_CONTEXT } from '../contracts/constants';
import type { GraphTransaction } from '../contracts/graph';
import { OfflineContentStrategy } from '../contracts/plugins';
import type { ThriftComm } from '../contracts/stores';
import { FINAL_ACTIVITY_ORDER, INITIAL_DOWNSYNC_CHUNK_TIMEBOX } from '../contracts/syncConstants';
import { getPendingOfflineNoteIDs, hasPendingOfflineNotes } from '../convert/offline';
import { deleteBusinessContext } from '../convert/shareContexts';
import { OUTLIVED } from '../engine/graph/layout';
import { hasZIRData, hasZirAuthInfo } from '../service/auth/authData';
import { ACTIVITY_STOPPED, CancelActivityError, type SyncActivity } from './activity';
import { ContentFetchSyncActivity, isAnyGivenUp, isGivenUp, wakeFiles } from './contentFetch';
import { IncrementalSyncActivity } from './incremental';
import { SyncLoop } from './loop';
import {
  AccountSessionSyncActivity,
  BackgroundNoteSyncActivity,
  LeftFilesActivity,
  OfflineSearchIndexActivity,
  ReindexActivity,
  VantleInitActivity,
} from './maintenance';
import { mustChangesWait, SchemaMigrationActivity } from './migrations';
import { NotesFetchActivity } from './notesFetch';
import { CadenzoSyncActivity, PromotionsSyncActivity } from './periodic';
import { addInitialDownsyncActivities } from './plan';
import { pluginActivities } from './pluginActivities';
import { leaveSyncProgressType, NOTES_SYNC_STATE_PATH, QUEUE_LOADED, SYNC_FLAGS } from './state';
import type { SyncEngine } from './syncEngine';
import {
  type ContentFetchArgs,
  DownsyncMode,
  type ImmediateSyncArgs,
  type SyncActivityContext,
  SyncActivityPriority,
  SyncActivityType,
  type SyncEngineDI,
} from './types';
import { initUserSyncContext } from './userContext';
import { areNotesLeftIn } from './walks';

const logger = createLogger('vellora:SyncManager');
const PAUSED_BY_APP = 'pausedByApp';

export class SyncManager extends SyncLoop {
  readonly activityContext: SyncActivityContext;
  /** `initAuth` has failed, so the queue may lack stored activities. */
  private isHalfSignedIn = false;

  constructor(di: SyncEngineDI, thriftComm: ThriftComm, syncEngine: SyncEngine) {
    super(di);
    this.activityContext = {
      thriftComm,
      syncEngine,
      syncManager: this,
      syncEventManager: null,
      usedPrebuilt: false,
    };
  }

  /** Downloads the account again. Unsent changes stay. */
  async handleSchemaMigrationFailure(trc: Trace): Promise<void> {
    await this.clearActivityQueue(trc);
    await this.syncEngine.transact(trc, 'initialDownsyncAfterFailedMigration', async (tx) => {
      await tx.clearAllData(trc);
      await this.initContexts(trc, tx);
      this.initialDownsyncTimings = {};
      this.di.emitEvent(VelloraEvent.START_SYNCING_WITH_AUTH);
      await this.initializeSync(trc, tx);
    });
    await this.activityContext.syncEventManager?.onDBClear(trc);
    await this.resumeSyncing(trc);
  }

  // -------------------------------------------------------------------------------------------- a new authentication

  private async initContexts(trc: Trace, tx: GraphTransaction): Promise<void> {
    const { auth } = this;
    await initUserSyncContext(trc, tx, PERSONAL_USER_CONTEXT, auth);
    if (auth?.vaultAuth) await initUserSyncContext(trc, tx, VAULT_USER_CONTEXT, auth.vaultAuth);
    else if (auth?.businessID === null) await deleteBusinessContext(trc, tx);
    await initUserSyncContext(trc, tx, VANTLE_CONTEXT);
  }

  async initAuth(trc: Trace, auth: AuthData | null, isStayingPaused: boolean): Promise<void> {
    const former = this.auth;
    this.authChanges++;
    try {
      await this.takeAuth(trc, auth);
      if (this.isHalfSignedIn) await this.tellStorageFull(trc, false);
      this.isHalfSignedIn = false;
    } catch (error) {
      // The next try repeats everything, from the same state as this one.
      this.isHalfSignedIn = true;
      this.auth = former;
      if (isDiskError(error)) await this.openWithoutRoom(trc);
      throw error;
    } finally {
      this.authChanges--;
    }
    if (isStayingPaused) {
      // Another caller may have resumed syncing meanwhile.
      await this.onSyncStateChange(trc);
      return;
    }
    logger.info('Resume sync after auth updated.');
    await this.resumeAfterAuth(trc);
  }
  /** Opens the account when the disk is full. Downloaded notes can be read, although there is no room for new ones. */
  private async openWithoutRoom(trc: Trace): Promise<void> {
    if (!(await this.isKnown(trc))) return;
    await this.tellStorageFull(trc, true);
    await this.tellLoaded(trc, true);
  }
  private isKnown(trc: Trace): Promise<boolean | null> {
    return this.syncEngine.graphStorage.getSyncState(trc, null, ['syncInitialized']);
  }
  private tellLoaded(trc: Trace, isLoaded: boolean): Promise<void> {
    return this.syncEngine.transactEphemeral(trc, 'queueLoaded', (tx) =>
      tx.setValue(trc, SYNC_FLAGS, QUEUE_LOADED, isLoaded),
    );
  }
  private async takeAuth(trc: Trace, auth: AuthData | null): Promise<void> {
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
      // Create these first: that registers their types, which the stored queue may contain.
      const fromPlugins = pluginActivities(this.di, this.activityContext);
      const atStart: SyncActivity[] = [];
      if (await this.isKnown(trc)) {
        await this.loadActivityQueue(trc);
        // If the app was killed, it may still show the progress of its last work.
        await leaveSyncProgressType(trc, this.syncEngine);
        atStart.push(...(await this.startUpActivities(trc, isFirst)));
      } else await this.syncEngine.transact(trc, 'initialDownsync', (tx) => this.initializeSync(trc, tx));
      atStart.push(new OfflineSearchIndexActivity(this.di, this.activityContext), ...fromPlugins);
      if (hasZIRData(auth)) atStart.push(new AccountSessionSyncActivity(this.di, this.activityContext));
      await this.addActivitiesOnInit(trc, atStart);
      await this.syncEngine.transact(trc, 'initUserSyncContext', (tx) => this.initContexts(trc, tx));
    } else {
      logger.info('Remove auth data and clear activity queue.');
      await this.clearActivityQueue(trc);
    }
    await this.tellLoaded(trc, auth !== null);
    logger.info('Update or remove auth data completed!');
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
      new LeftFilesActivity(this.di, this.activityContext),
    );
    const content = await this.getContentFetchSyncActivity(trc);
    if (content) list.push(content);
    // Older versions of the app never downloaded the older notes in the personal account of a business member.
    const background = new BackgroundNoteSyncActivity(this.di, this.activityContext);
    const isPlanned = this.findActivity(trc, SyncActivityType.BackgroundNoteSyncActivity) !== undefined;
    if (
      this.di.downsyncConfig.downsyncMode === DownsyncMode.ADAPTIVE &&
      !isPlanned &&
      (await this.areNotesLeft(trc, background))
    )
      list.push(background);
    return list;
  }

  async initializeSync(trc: Trace, tx: GraphTransaction): Promise<void> {
    await tx.replaceSyncState(trc, ['syncInitialized'], true);
    await tx.replaceSyncState(trc, ['workspaces'], { wsToBackingNb: {}, backingNbToWs: {} });
    await tx.replaceSyncState(trc, ['offlineNbs'], {});
    if (this.syncEngine.graphStorage.isUnsent) await tx.replaceSyncState(trc, [OUTLIVED], true);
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
    this.syncEngine.rests.clear();
    return new IncrementalSyncActivity(this.di, this.activityContext, priority, 0, 0, withProgress);
  }
  addReindexingActivity(trc: Trace, tx: GraphTransaction): Promise<void> {
    const { REINDEX_ACTIVITY } = FINAL_ACTIVITY_ORDER;
    return this.addActivity(trc, new ReindexActivity(this.di, this.activityContext, REINDEX_ACTIVITY), tx);
  }

  // -------------------------------------------------------------------------------------------- immediate work

  async getContentFetchSyncActivity(trc: Trace): Promise<SyncActivity | null> {
    if (this.syncEngine.offlineContentStrategy === OfflineContentStrategy.NONE) return null;
    const { BackgroundNoteSyncActivity, ContentFetchSyncActivity: content } = SyncActivityType;
    return this.findActivity(trc, BackgroundNoteSyncActivity) || this.findActivity(trc, content)
      ? null
      : new ContentFetchSyncActivity(this.di, this.activityContext, null);
  }
  async needContentFetchSync(trc: Trace): Promise<boolean> {
    const { offlineContentStrategy, graphStorage } = this.syncEngine;
    if (offlineContentStrategy === OfflineContentStrategy.NONE) return false;
    if (!(await hasPendingOfflineNotes(trc, graphStorage))) return false;
    // Few texts are ever given up, but many may be pending, so check that first.
    return !isAnyGivenUp() || !(await getPendingOfflineNoteIDs(trc, graphStorage)).every(isGivenUp);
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

  override retryNow(): void {
    wakeFiles();
    super.retryNow();
  }

  /**
   * How many immediate activities callers are waiting for, and whether syncing must be paused again after the last of
   * them.
   */
  private awaited = 0;
  private owesPause = false;
  override resumeSyncing(trc: Trace): Promise<void> {
    this.owesPause = false;
    return super.resumeSyncing(trc);
  }
  /** Pauses for the app, which keeps the synchronization off mobile data, until that ends the pause. */
  async setPausedByApp(trc: Trace, isPaused: boolean): Promise<void> {
    await this.syncEngine.transactEphemeral(trc, 'setPausedByApp', (tx) =>
      tx.setValue(trc, SYNC_FLAGS, PAUSED_BY_APP, isPaused),
    );
    await (isPaused ? this.pauseSyncing(trc) : this.resumeSyncing(trc));
  }
  /** A renewed sign-in ends only the pause that was due to it. */
  async resumeAfterAuth(trc: Trace): Promise<void> {
    if (!(await this.flag(trc, PAUSED_BY_APP))) return this.resumeSyncing(trc);
    // What a caller waits for goes on, with a pause after it.
    this.owesPause = this.awaited > 0;
    await (this.owesPause ? super.resumeSyncing(trc) : this.onSyncStateChange(trc));
  }

  /**
   * Runs an activity ahead of others. Returns whether it has run to its end, within `limit` if there is one. Throws if
   * it fails.
   */
  async addImmediateActivity(trc: Trace, activity: SyncActivity, limit?: number): Promise<boolean> {
    if (!this.auth || (await this.flag(trc, 'syncDisabled'))) return false;
    const { activityType } = activity.params;
    logger.debug(`Triggering immediate sync activity ${activityType}`);
    this.awaited++;
    try {
      await this.addActivity(trc, activity);
      // The same activity may be running already. Then wait for that one.
      const awaited = this.queue.includes(activity) ? activity : this.findActivity(trc, activityType);
      if (await this.flag(trc, 'syncPaused')) {
        await super.resumeSyncing(trc);
        this.owesPause = true;
      } else {
        const running = this.currentActivity;
        // Don't stop a step of a first download: it would start over, and still come first.
        const isInTheWay =
          running && running !== awaited && running.params.priority <= activity.params.priority;
        if (isInTheWay) await running.abort();
        this.wakeUp();
      }
      const done = this.untilDone(trc, awaited, false);
      return await (limit === undefined ? done : Promise.race([done, sleep(limit).then(() => false)]));
    } finally {
      this.awaited--;
      if (this.owesPause && this.awaited === 0) {
        this.owesPause = false;
        await this.pauseSyncing(trc);
      }
    }
  }
  /**
   * Waits for the end of an activity, or of those that continue it. Throws if it fails, unless `isPatient`: then it
   * waits for the next tries. Returns false if the work was cancelled.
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
        // The rest is done in the background. The part that the caller waited for is complete.
        if (message === 'continue' && (activity?.params.priority ?? 0) < priority) return true;
        const goesOn = message === 'continue' || message === ACTIVITY_STOPPED || reason !== undefined;
        if (!goesOn && !isPatient) throw failure;
      } else if (failure && !(failure instanceof CancelActivityError) && !isPatient) throw failure;
      if (this.isDestroyed) return false;
    }
    return false;
  }
  /**
   * Whether a note that is missing here has really been deleted. After the account's data had to be removed, that isn't
   * known until it has been downloaded again, and unsent changes wait. They also wait for some migrations.
   */
  async isComplete(trc: Trace): Promise<boolean> {
    if (await mustChangesWait(trc, this.syncEngine.graphStorage)) {
      // Changes are sent over mobile data, too, where the app pauses synchronization.
      if (await this.flag(trc, PAUSED_BY_APP)) {
        const migration = this.addImmediateActivity(trc, this.getSchemaMigrationActivity(trc));
        void logAndDiscardError(migration, 'Changes wait for a migration that has failed');
      }
      return false;
    }
    if (!(await this.syncEngine.graphStorage.getSyncState(trc, null, [OUTLIVED]))) return true;
    if ((await this.flag(trc, QUEUE_LOADED)) && this.isDownloaded) this.pollSoon();
    return false;
  }
  /**
   * Called at the end of a poll. A download may miss what others change meanwhile, so the data is complete only after
   * the poll that follows it.
   */
  async noteComplete(trc: Trace, tx: GraphTransaction): Promise<void> {
    if (this.isDownloaded && (await tx.getSyncState(trc, null, [OUTLIVED])))
      await tx.deleteSyncState(trc, [OUTLIVED]);
  }
  private get isDownloaded(): boolean {
    const { BackgroundNoteSyncActivity, CatchupSyncActivity } = SyncActivityType;
    const isLeft = ({ params: { priority, activityType } }: SyncActivity) =>
      priority === SyncActivityPriority.INITIAL_DOWNSYNC ||
      activityType === BackgroundNoteSyncActivity ||
      activityType === CatchupSyncActivity;
    return this.authChanges === 0 && !this.isHalfSignedIn && !this.queue.some(isLeft);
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
    const stores = activity.noteStoreParams(NOTES_SYNC_STATE_PATH, INITIAL_DOWNSYNC_CHUNK_TIMEBOX);
    return areNotesLeftIn(trc, stores);
  }
  async needImmediateNotesDownsync(trc: Trace, args: ImmediateSyncArgs): Promise<boolean> {
    return this.areNotesLeft(trc, this.notesActivity(trc, args));
  }
  async immediateNotesDownsync(trc: Trace, args: ImmediateSyncArgs): Promise<boolean> {
    // Throws during a first download, whose own activity would be replaced.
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
