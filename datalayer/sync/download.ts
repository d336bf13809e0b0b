/** The steps of a first download. */
import { AuthError, CorruptDBError } from '../../core/errors';
import { logger } from '../../core/logger';
import { withError } from '../../core/promises';
import { recordEvent } from '../../core/telemetry';
import { type Trace, traceTestCounts } from '../../core/trace';
import { PERSONAL_USER_REF } from '../contracts/constants';
import { OfflineContentStrategy } from '../contracts/plugins';
import { FINAL_ACTIVITY_ORDER, INITIAL_DOWNSYNC_CHUNK_TIMEBOX } from '../contracts/syncConstants';
import { initPendingOfflineNoteSyncStates } from '../convert/offline';
import { again, type SyncActivity } from './activity';
import { ContentFetchSyncActivity } from './contentFetch';
import { fetchMessages, IncrementalSyncActivity, syncMessages } from './incremental';
import { SchemaMigrationActivity } from './migrations';
import { interruptible, isChatComing, NOTES_SYNC_STATE_PATH, updateSyncProgressType } from './state';
import { step, whilePlanned } from './step';
import {
  SyncActivityPriority,
  SyncActivityType,
  type SyncEventManager,
  type SyncMessage,
  type SyncParams,
} from './types';
import { syncAllNotesMetadata, syncBootstrap, syncCurrentNoteSnippets } from './walks';

/**
 * Gives the steps of the first download the same limit per chunk; they differ in the kind of store
 * and in the leaf, which keeps their positions apart.
 */
const paramsOf = (activity: SyncActivity, kind: 'personal' | 'vault', leaf: string): SyncParams =>
  activity.initParams(kind, leaf, INITIAL_DOWNSYNC_CHUNK_TIMEBOX);

// ---------------------------------------------------------------------------------------------- the account

export const UserUpdateActivity = step(
  { type: SyncActivityType.UserUpdateActivity, table: null, size: 500 },
  async ({ context }, trc) => {
    const { syncEngine, syncManager, thriftComm } = context;
    // A download that is taken up again finds the user and asks no more. The check looks at the
    // personal user alone, so it relies on both users being written together below.
    if (await syncEngine.graphStorage.getNode(trc, null, PERSONAL_USER_REF)) return;
    const auth = syncManager.getAuth();
    if (!auth) throw new Error('Cannot downsync without auth');
    const { vaultAuth } = auth;
    // Each sign-in brings its own address and token, so the vault user is asked for with the
    // vault's and not with the personal ones.
    const userOf = ({ urls, token }: typeof auth) =>
      thriftComm.getUserStore(urls.userStoreUrl).getUser(trc, token);
    const [user, vaultUser] = await Promise.all([userOf(auth), vaultAuth && userOf(vaultAuth)]);
    // One transaction for both: if the app were killed between two separate writes, the check
    // above would find the personal user and the vault user would be left out for good.
    await syncEngine.transact(trc, 'initUser', async (tx) => {
      if (user) await syncEngine.updateUser(trc, tx, user, false, auth);
      if (vaultUser && vaultAuth) await syncEngine.updateUser(trc, tx, vaultUser, true, vaultAuth);
    });
  },
);

/**
 * Shared by the two steps below. Notes are part of it only if the option is exactly true; a
 * missing option means without.
 */
async function bootstrap(activity: SyncActivity, trc: Trace, isVault: boolean): Promise<void> {
  const params = paramsOf(activity, isVault ? 'vault' : 'personal', 'notestore');
  const withNotes = activity.options.shouldBootstrapNotes === true;
  await syncBootstrap(trc, params, withNotes, [params.syncContext, NOTES_SYNC_STATE_PATH]);
}
/**
 * Serves either store, depending on forVault, while the step after it is fixed to the vault.
 */
export const BootstrapActivity = step(
  { type: SyncActivityType.BootstrapActivity, size: 10_000 },
  (activity, trc) => bootstrap(activity, trc, activity.options.forVault === true),
);
export const VaultBootstrapActivity = step(
  { type: SyncActivityType.VaultBootstrapActivity, size: 10_000 },
  (activity, trc) => bootstrap(activity, trc, true),
);

// ---------------------------------------------------------------------------------------------- chat, real time

/** The first notes don't wait for a long chat: its first part comes before them, the rest right after them. */
export const MessagesSyncActivity = step(
  {
    type: SyncActivityType.MessagesSyncActivity,
    steady: SyncActivityPriority.BACKGROUND,
    table: whilePlanned,
  },
  async (activity, trc) => {
    const params = paramsOf(activity, 'personal', 'messages');
    // The rest keeps nobody waiting, so a failure isn't left to the next poll, which comes after all notes.
    if (activity.params.subpriority === 0) return fetchMessages(trc, params);
    await syncMessages(trc, params, true);
    // A short chat is complete after the first part, and the step ends here without a second
    // round.
    if (!(await isChatComing(trc, activity.context.syncEngine))) return;
    // Reports the step as done before it is planned again, so the rest of the chat doesn't hold
    // back the progress of the first download.
    await activity.setProgress(trc, 1);
    // Has to be set before the throw, since the next round reads it to know that the first part is
    // in. Throwing is how a step asks to be run again.
    activity.params.subpriority = 0;
    throw again(0);
  },
);

/** What takes longer arrives later, with the regular polls. */
const EXTRAS_TIMEOUT_MS = 10_000;
/**
 * Waits until the stream has sent everything or has failed: trouble with the stream must not keep people from their
 * notes.
 */
async function untilComplete(events: SyncEventManager, params: SyncParams): Promise<void> {
  const refusals: SyncMessage[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;
  // Resolves on the first message that isn't about the connection, or when the time is up. It has
  // no way to reject, so a broken stream costs ten seconds at most.
  const end = new Promise<void>((resolve) => {
    timer = setTimeout(resolve, EXTRAS_TIMEOUT_MS);
    events.setMessageConsumer((message) => {
      // Kept aside because this consumer takes the message in place of the usual handling. A
      // refusal of type Connection doesn't end the wait by itself.
      if (message.error instanceof AuthError) refusals.push(message);
      if (message.type !== 'Connection') resolve();
    });
  });
  try {
    // Lets go early when the activity is stopped; the clean-up below runs in that case too.
    await interruptible(params, end);
  } finally {
    clearTimeout(timer);
    events.clearMessageConsumer();
    // Pass refusals on, so that the next poll renews the token.
    for (const refusal of refusals) events.onSyncMessage(refusal);
  }
}
export const VantleInitialDownsyncActivity = step(
  { type: SyncActivityType.VantleInitialDownsyncActivity, size: 500 },
  async (activity, trc) => {
    const events = activity.context.syncEventManager;
    if (!events) return;
    const params = paramsOf(activity, 'personal', 'initialDownsync');
    // With the stream switched off there is nothing to wait for or to flush, but the step still
    // reports full progress.
    if (events.isEnabled()) {
      await untilComplete(events, params);
      await events.flush(trc, params);
    }
    await params.setProgress?.(trc, 1);
  },
);

// ---------------------------------------------------------------------------------------------- notes by page

const storeKind = (activity: SyncActivity) => (activity.options.forVault ? 'vault' : 'personal');
export const TrashedNoteMetadataFetchActivity = step(
  { type: SyncActivityType.TrashedNoteMetadataFetchActivity },
  (activity, trc) =>
    syncAllNotesMetadata(trc, paramsOf(activity, storeKind(activity), 'trashedNotesMetadata'), true),
);
export const NoteMetadataFetchActivity = step(
  { type: SyncActivityType.NoteMetadataFetchActivity, size: 10_000 },
  async (activity, trc) => {
    // Taken before the walk, so the stored start covers changes made while it runs. Both times are
    // written together after the walk; if it fails, neither is.
    const start = Date.now();
    await syncAllNotesMetadata(trc, paramsOf(activity, storeKind(activity), 'notesMetadata'), false);
    await activity.context.syncEngine.transact(trc, 'updateSyncTime', async (tx) => {
      await tx.replaceSyncState(trc, ['lastSyncTime'], Date.now());
      await tx.replaceSyncState(trc, ['lastDownsyncStartTime'], start);
    });
  },
);
export const SnippetsFetchActivity = step(
  { type: SyncActivityType.SnippetsFetchActivity },
  async (activity, trc) => {
    for (const params of activity.noteStoreParams('notestore', INITIAL_DOWNSYNC_CHUNK_TIMEBOX)) {
      // Snippets can be done without: a failure in one store is logged, and the loop goes on with
      // the next store instead of ending the download.
      const { err } = await withError(syncCurrentNoteSnippets(trc, params));
      if (err) logger.warn('Failed to fetch snippets ', err);
    }
  },
);

// ---------------------------------------------------------------------------------------------- a prebuilt database

const SYNC_DB_VERSION = '1';
/**
 * Stands in for the total when the service doesn't tell the size.
 */
const USUAL_SIZE_BYTES = 30 * 1024 * 1024;
/**
 * Steps whose results the imported database already contains. They stay planned until the import
 * has succeeded.
 */
const REPLACED = [
  'SchemaMigrationCompleteActivity',
  'BootstrapActivity',
  'VaultBootstrapActivity',
  'NotesCountFetchActivity',
  'NotesFetchActivity',
  'BackgroundNoteSyncActivity',
  'TrashedNoteMetadataFetchActivity',
  'NoteMetadataFetchActivity',
  'SnippetsFetchActivity',
] as const satisfies readonly SyncActivityType[];

function progressOf(activity: SyncActivity, trc: Trace) {
  let lastFraction = 0;
  let lastTotal = 1000;
  return (receivedBytes: number, totalBytes?: number): void => {
    // Without a total, 15 MB received of the assumed 30 MB gives 0.5. Beyond that size the total
    // keeps 1024 bytes ahead, so 40 MB gives 0.999 and the bar doesn't reach its end too early.
    const total = totalBytes || Math.max(USUAL_SIZE_BYTES, receivedBytes + 1024);
    const fraction = Math.floor((receivedBytes * 1000) / total) / 1000;
    // Rounding down to thousandths makes many calls equal, and those are dropped, so a fast
    // download doesn't cause a write for each piece of data.
    if (fraction === lastFraction && total === lastTotal) return;
    lastFraction = fraction;
    lastTotal = total;
    // Not awaited, as the callback is synchronous; a failed report is logged and the download goes
    // on.
    activity.setProgress(trc, fraction).catch((error) => logger.warn('Failed to setProgress', error));
    const progress = (fraction * 100).toFixed(2);
    logger.debug('Prebuilt download progress', { receivedBytes, totalBytes, progress });
  };
}

/**
 * Downloads the account's graph as a database that the service has prepared, which replaces most of the other steps.
 */
export const FetchPrebuiltDatabaseActivity = step(
  { type: SyncActivityType.FetchPrebuiltDatabaseActivity, size: 5000 },
  async (activity, trc) => {
    const { di, context } = activity;
    const { syncEngine, syncManager } = context;
    const auth = syncManager.getAuth();
    // Without a sign-in or a download function on this platform the step does nothing, and the
    // usual steps do the work.
    if (!auth || !di.fetchPrebuiltDatabase) return;
    const address = `${auth.urls.webApiUrlPrefix}cnbn/${SYNC_DB_VERSION}?cachebust=${Date.now()}`;
    const cookie = `auth="${auth.token}"`;
    const { err, data: file } = await withError(
      di.fetchPrebuiltDatabase(trc, cookie, address, progressOf(activity, trc)),
    );
    // A failed request and an empty answer are treated alike: the prepared database is a shortcut,
    // so its absence is no error.
    if (!file) {
      logger.info('Prebuilt DB not available', err);
      traceTestCounts(trc, { fetchPrebuiltDatabaseNotAvailable: 1 });
      return;
    }
    logger.info('Got prebuilt DB', file);
    traceTestCounts(trc, { fetchPrebuiltDatabase: 1 });
    const imported = await withError(syncEngine.importRemoteGraphDatabase(trc, file));
    // The file is removed and the usual steps are left in place. Damage to the database is also
    // recorded as an event, other failures are just logged.
    if (imported.err) {
      logger.error('Error trying to import prebuilt DB', imported.err);
      if (imported.err instanceof CorruptDBError)
        recordEvent({ category: 'account', action: 'sync', label: 'corrupted-db' });
      await di.cleanupTempFile?.(trc, file);
      return;
    }
    context.usedPrebuilt = true;
    await updateSyncProgressType(trc, syncEngine, 'INITIAL_DOWNSYNC');
    traceTestCounts(trc, { importRemoteGraphDatabase: 1 });
    // The fix-ups have to work on the imported graph, so they are planned after the import.
    const migration = new SchemaMigrationActivity(di, context, FINAL_ACTIVITY_ORDER.SCHEMA_MIGRATION);
    await syncManager.addActivity(trc, migration);
    await migration.setBucketSize(trc);
    const { offlineContentStrategy, localSettings, userId } = syncEngine;
    // The pending states are written first, because the activity added after them works through
    // what they list. Without a wish for offline use both are left out.
    if (offlineContentStrategy !== OfflineContentStrategy.NONE) {
      await syncEngine.transact(trc, 'initPendingOfflineNoteSyncStates', (tx) =>
        initPendingOfflineNoteSyncStates(trc, tx, offlineContentStrategy, localSettings, userId),
      );
      await syncManager.addActivity(trc, new ContentFetchSyncActivity(di, context, null));
    }
    if (di.loadingScreenConfig?.showDuringIncrementalSyncAfterPrebuilt) {
      const { INITIAL_DOWNSYNC } = SyncActivityPriority;
      const order = FINAL_ACTIVITY_ORDER.INCREMENTAL_SYNC;
      await syncManager.addActivity(
        trc,
        new IncrementalSyncActivity(di, context, INITIAL_DOWNSYNC, order, 0, true),
      );
    }
    // Comes last: if something above throws, the usual steps are still planned and can complete
    // the download.
    await syncManager.removeActivitiesByType(trc, REPLACED);
  },
);
