/** Activities that run at every start, or again and again in the background. */

import { getDebugSetting } from '../../core/debugSettings';
import { AuthError, ServiceError } from '../../core/errors';
import { logger } from '../../core/logger';
import { MILLIS_IN_ONE_HOUR, MILLIS_IN_ONE_MINUTE } from '../../core/time';
import type { Trace } from '../../core/trace';
import { QDRSErrorCode } from '../../protocol/service';
import { OfflineContentStrategy } from '../contracts/plugins';
import { deleteLeftFiles } from '../convert/leftFiles';
import { hasZIRData, hasZirAuthInfo } from '../service/auth/authData';
import { again, type SyncActivity } from './activity';
import { ContentFetchSyncActivity } from './contentFetch';
import {
  BACKGROUND_SYNC_PROGRESS_TABLE,
  leaveSyncProgressType,
  NOTES_SYNC_STATE_PATH,
  updateInitialSnippetsToFetch,
  updateSyncProgressType,
} from './state';
import { step } from './step';
import {
  DownsyncMode,
  SyncActivityPriority,
  SyncActivityType,
  type SyncEngineDI,
  type SyncParams,
  type VantleGraphAccess,
} from './types';
import { areNotesLeftIn, currentBackgroundNoteSyncProgress, syncBackgroundNotes } from './walks';

const { BACKGROUND } = SyncActivityPriority;

// ---------------------------------------------------------------------------------------------- the real-time channel

export const VantleInitActivity = step(
  { type: SyncActivityType.VantleInitActivity, table: null },
  async ({ context, di }, trc) => {
    const { syncEngine, syncManager } = context;
    const auth = syncManager.getAuth();
    // Having no sign-in, no way to build the channel, or a channel already in the context ends the
    // activity quietly, so a repeated run cannot put a second channel in place of the first.
    if (context.syncEventManager || !auth || !di.initSyncEventManager) return;
    const storage = syncEngine.graphStorage;
    const graph: VantleGraphAccess = {
      transact: (t, name, body) => syncEngine.transact(t, name, body),
      getNode: (t, ref) => storage.getNode(t, null, ref),
      getEdge: (t, edge) => storage.getEdge(t, null, edge),
      getSyncState: (t, watcher, path) => storage.getSyncState(t, watcher, path),
      getEphemeralFlag: (t, table, key) => syncEngine.getEphemeralFlag(t, table, key),
      // Looks up the sign-in at each call instead of keeping the `auth` from above, so a later
      // change of user is seen. Without a sign-in it throws, since there is no ID it could return.
      getUserID() {
        const current = syncManager.getAuth();
        if (!current) throw new Error('Missing auth in initted SyncManager');
        return current.userID;
      },
    };
    // Accounts without this auth info still get a channel; the two values are then passed as empty
    // strings.
    const zir = hasZirAuthInfo(auth) ? auth.zirAuthInfo : undefined;
    const events = await di.initSyncEventManager(
      trc,
      auth.urlHost,
      auth.token,
      zir?.jwt ?? '',
      zir?.clientID ?? '',
      graph,
      context.usedPrebuilt,
      (t, isDisabled) => syncManager.toggleVantle(t, isDisabled),
    );
    // Stored only once the setup has resolved. If the setup throws, the field stays empty and the
    // guard at the top lets another run try again.
    context.syncEventManager = events;
    await syncEngine.transactEphemeral(trc, 'InitVantleDisabled', (tx) =>
      tx.setValue(trc, 'SyncManager', 'vantleDisabled', !events.isAvailable()),
    );
  },
);

// ---------------------------------------------------------------------------------------------- the remaining notes

const backgroundParams = (activity: SyncActivity): SyncParams[] =>
  activity.noteStoreParams(NOTES_SYNC_STATE_PATH, getDebugSetting('BackgroundNoteChunkTimebox', 400));

/**
 * Fetches the remaining notes store by store, in one of two ways. A run planned with a subpriority
 * above 0 belongs to the first download and has no time limit; a run with subpriority 0 gets a
 * limit and comes back until no notes are left. Lowering the subpriority is how a planned run
 * turns into the second kind.
 */
export const BackgroundNoteSyncActivity = step(
  {
    type: SyncActivityType.BackgroundNoteSyncActivity,
    steady: BACKGROUND,
    table: BACKGROUND_SYNC_PROGRESS_TABLE,
  },
  async (activity, trc) => {
    const { di, context } = activity;
    const { pollingIntervalMilliseconds = 5000, notesPerFetch = 20 } =
      di.backgroundNoteMetadataSyncConfig ?? {};
    const { NO_METADATA_WITH_BACKGROUND_SYNC, ADAPTIVE } = DownsyncMode;
    const mode = di.downsyncConfig.downsyncMode;
    const stores = backgroundParams(activity);
    const isPlanned = activity.params.subpriority > 0;
    const isApart = mode === NO_METADATA_WITH_BACKGROUND_SYNC || mode === ADAPTIVE;
    // In these two modes a planned run fetches nothing while notes are left. It lowers its
    // subpriority, reports how far the notes have come and asks to run again, by default after
    // 5000 ms. The next run finds `isPlanned` false, passes over this branch and starts to fetch.
    if (isPlanned && isApart && (await areNotesLeftIn(trc, stores))) {
      // The first download doesn't wait for these notes.
      activity.params.subpriority = 0;
      await activity.setProgress(trc, await currentBackgroundNoteSyncProgress(trc, stores));
      throw again(pollingIntervalMilliseconds);
    }
    // The limit goes to the call for each store separately, so with two stores a poll may spend it
    // twice. Undefined leaves a planned run unlimited.
    const limit = isPlanned ? undefined : getDebugSetting('BackgroundNoteMaxTimePerPoll', 1000);
    for (const params of stores) {
      const noteGuids = await syncBackgroundNotes(trc, params, notesPerFetch, limit);
      await updateInitialSnippetsToFetch(trc, params, noteGuids);
    }
    // Notes can be left when the limit cut the fetch short. The subpriority must be lowered before
    // the throw, or the next run would count as planned again, and the table is set so that
    // further progress is recorded as background work.
    if (await areNotesLeftIn(trc, stores)) {
      activity.params.subpriority = 0;
      activity.options.syncProgressTableName = BACKGROUND_SYNC_PROGRESS_TABLE;
      throw again(pollingIntervalMilliseconds);
    }
    // Reached only with no notes left. Contents are queued after that point, and not at all if the
    // strategy is to keep none offline.
    await activity.setProgress(trc, 1);
    if (context.syncEngine.offlineContentStrategy !== OfflineContentStrategy.NONE)
      await context.syncManager.addActivity(trc, new ContentFetchSyncActivity(di, context, null));
  },
  (activity, trc) => currentBackgroundNoteSyncProgress(trc, backgroundParams(activity)),
);

// ---------------------------------------------------------------------------------------------- offline search

/** Does a slice of work and returns whether some is left. */
type Indexation = (trc: Trace, di: SyncEngineDI, params: SyncParams) => Promise<boolean>;
/**
 * Shared by the whole module: `setupIndexation` sets it and the activity reads it at each run, so
 * a replacement takes effect with the next slice.
 */
let indexation: Indexation | null = null;

const IndexActivity = step(
  { type: SyncActivityType.OfflineSearchIndexActivity, steady: BACKGROUND, table: null },
  async (activity, trc) => {
    // Without an indexer the activity ends instead of asking to run again, so setting one later
    // doesn't by itself wake an activity that has finished.
    if (!indexation) return;
    const { pollingIntervalMilliseconds = 6000, idlePollingIntervalMilliseconds = 6000 } =
      activity.di.offlineSearchIndexingConfig ?? {};
    const isMore = await indexation(trc, activity.di, activity.initParams('best', null, 0));
    const delay = isMore ? pollingIntervalMilliseconds : idlePollingIntervalMilliseconds;
    logger.debug(
      isMore
        ? `OfflineSearchIndexActivity: More content to be indexed. Retrying after ${delay}`
        : `OfflineSearchIndexActivity: All content indexed. Check again after ${delay}`,
    );
    // Thrown in both cases: even when everything is indexed the activity stays alive, to find
    // content that arrives later. Only the delay differs.
    throw again(delay);
  },
);
/**
 * `Object.assign` returns `IndexActivity` itself with the setter added, so the activity and its
 * setup are one export.
 */
export const OfflineSearchIndexActivity = Object.assign(IndexActivity, {
  setupIndexation(process: Indexation | null): void {
    indexation = process;
  },
});

// ---------------------------------------------------------------------------------------------- session, files, orders

export const AccountSessionSyncActivity = step(
  {
    type: SyncActivityType.AccountSessionSyncActivity,
    steady: BACKGROUND,
    table: null,
    wait: MILLIS_IN_ONE_MINUTE,
  },
  async (activity, trc) => {
    // Members of a business, too, have signed in with their personal account, and that is the session which can end.
    const { auth, thriftComm, syncEngine } = activity.initParams('personal', null, 0);
    const { clientCredentials } = syncEngine;
    // Accounts without this kind of sign-in, or engines without client credentials, have nothing
    // to ask, and the check isn't repeated for them.
    if (!hasZIRData(auth) || !clientCredentials) return;
    const text = 'Encountered an error when checking session validity: ';
    try {
      const isActive = await thriftComm
        .getUtilityStore(auth.urls.utilityUrl)
        .hasActiveSessions(trc, auth.token, {
          authenticationToken: auth.token,
          deviceIdentifier: clientCredentials.deviceIdentifier,
          clientId: auth.zirAuthInfo.clientID,
          consumerKey: clientCredentials.consumerKey,
        });
      if (!isActive) throw new AuthError('SESSION_REVOKED', auth.token);
    } catch (error) {
      // The error thrown just above lands in this catch as well, so it has to be passed on here.
      // Other failures say nothing about the session: they are logged, and the check is made again
      // a minute later.
      if (error instanceof AuthError) throw error;
      const isOff = error instanceof ServiceError && error.errorCode === QDRSErrorCode.UNSUPPORTED_OPERATION;
      if (isOff) logger.debug(`${text}SDMS DISABED`);
      else logger.debug(text, error);
    }
    throw again(MILLIS_IN_ONE_MINUTE);
  },
);

export const LeftFilesActivity = step(
  { type: SyncActivityType.LeftFilesActivity, steady: BACKGROUND, table: null },
  async (activity, trc) => {
    const { graphStorage, resourceManager } = activity.context.syncEngine;
    await deleteLeftFiles(trc, graphStorage, {
      // A function, not a value, so that each pause reads `yieldCheck` afresh and a long clean-up
      // can be interrupted between files.
      pause: () => activity.yieldCheck,
      deleteFile: async (file) => resourceManager?.deleteResource?.(trc, file),
    });
    throw again(MILLIS_IN_ONE_HOUR);
  },
);

export const ReindexActivity = step(
  { type: SyncActivityType.ReindexActivity, size: 20_000 },
  async (activity, trc) => {
    const { syncEngine } = activity.context;
    const params = activity.initParams('best', null, 0);
    // If the orders are right already, no progress is shown.
    const isNeeded = await syncEngine.needsReindexing(trc);
    // Decided before the rebuild and remembered in `isNeeded`, because the `finally` must leave
    // the progress type exactly when it was entered, also if the rebuild throws.
    if (isNeeded) await updateSyncProgressType(trc, syncEngine, 'REINDEXING');
    try {
      const rebuilt = await syncEngine.configureIndexes(trc, (fraction) => {
        // Progress is not awaited, so the rebuild isn't held up by the reporting of it.
        void params.setProgress?.(trc, fraction);
      });
      if (rebuilt) logger.debug(`Rebuilt ${rebuilt} indexes`);
    } finally {
      if (isNeeded) await leaveSyncProgressType(trc, syncEngine);
    }
  },
);
