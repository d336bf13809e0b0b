/** The regular poll for everything that may have changed. */
import { AuthError, NotFoundError, RetryError, StorageError, toError } from '../../core/errors';
import { logger } from '../../core/logger';
import { withError } from '../../core/promises';
import { steadyNow } from '../../core/time';
import type { Trace } from '../../core/trace';
import type { TMessageSyncChunk } from '../../protocol/service';
import type { AuthData } from '../contracts/auth';
import { CoreEntityTypes } from '../contracts/constants';
import { EmptySyncState } from '../contracts/syncConstants';
import { SHARED_NOTES, type SharedNotebookState, type SharedNoteState } from '../convert/invitation';
import { linkedNotebookSyncContext, SHARED_NOTEBOOKS } from '../convert/linked';
import { sendLostAgain } from '../convert/returns';
import { createSharedNotebookSyncContextMetadata } from '../convert/shareContexts';
import { decodeAuthData, encodeAuthData } from '../service/auth/authData';
import { isShareGone } from '../service/auth/shares';
import { CancelActivityError, registerSyncActivityType, SyncActivity, unlessResting } from './activity';
import { convertMessageSyncChunk, convertSyncChunk } from './chunks';
import { joinLinkedNotebooks, joinSharedNotes } from './colleagues';
import { forgetCatchup, PERSONAL_FULL_SYNC_FILTER, syncForward, syncNoteStoreChunks } from './noteStore';
import {
  CatchupSyncActivity,
  type FetchedShare,
  fetchSharedNote,
  sharedNoteSyncContext,
  storeSharedNotes,
} from './shared';
import {
  checkIfSyncAvailable,
  clearSyncProgress,
  getLocalSyncState,
  INITIAL_DOWNSYNC_PROGRESS_TABLE,
  interruptible,
  isChatComing,
  updateSyncContextPrivilege,
  updateSyncProgressType,
  updateSyncType,
} from './state';
import { step } from './step';
import {
  type SyncActivityContext,
  SyncActivityPriority,
  SyncActivityType,
  type SyncEngineDI,
  type SyncEventManager,
  type SyncMessage,
  type SyncParams,
} from './types';

/**
 * Brings the local store up to date with what the service has changed since the last poll. A run
 * takes the chat first, then the events the stream has delivered, the personal notes, those of a
 * vault if there is one, and at last what others share. Each step gets its own parameters with a
 * time box, and reads its position from the stored sync state, so the steps share little but the
 * activity. A retryable failure ends the run in the early steps, while among the shares it only
 * skips one piece of work. The end time is written after all steps.
 */
const TIMEBOX_MS = 200;
/**
 * Applies only to background polls created without a delay of their own.
 */
const POLL_INTERVAL_MS = 30_000;

/** Notes don't wait for the chat. What can't be fetched of it now comes with a later poll. */
export async function syncMessages(trc: Trace, params: SyncParams, isFirstPart = false): Promise<void> {
  // The step counts as done in either case. A caller that must learn of every failure uses
  // fetchMessages instead.
  try {
    await fetchMessages(trc, params, isFirstPart);
  } catch (error) {
    // These three concern more than the chat, so they must end the run. A RetryError isn't among
    // them: it is logged here, and the notes still get their turn.
    const isOurs = [AuthError, CancelActivityError, StorageError].some((type) => error instanceof type);
    if (isOurs) throw error;
    logger.warn('Could not bring the chat up to date', toError(error));
    await params.setProgress?.(trc, 1);
  }
}
/**
 * The key 'messages' gives the chat its own rest, apart from those of the shares, which use their
 * own keys.
 */
export const fetchMessages = (trc: Trace, params: SyncParams, isFirstPart = false): Promise<void> =>
  unlessResting(params.syncEngine, 'messages', () => fetchMessageChunks(trc, params, isFirstPart));
/** The work chat counts its own events. */
async function fetchMessageChunks(trc: Trace, params: SyncParams, isFirstPart: boolean): Promise<void> {
  const { thriftComm, auth, setProgress, syncEngine } = params;
  const messageStore = thriftComm.getMessageStore(auth.urls.messageStoreUrl);
  let progress = 0;
  // One chunk is fetched and converted in each pass, until the service has nothing newer than the
  // local state.
  for (let pass = 1; ; pass++) {
    // Nobody knows how many chunks will come, so each pass takes a part of what is left, and
    // progress never goes back. Pass 1 starts at 0 and ends at 0.45. Pass 2 starts at max(0.45,
    // 0.5) = 0.5 and ends at 0.5 + 0.45 * 0.5 = 0.725. Pass 3 starts there, since 1 - 1/3 is less.
    const base = Math.max(progress, 1 - 1 / pass);
    const report = (part: number) => {
      progress = base + part * (1 - base);
      return setProgress?.(trc, progress);
    };
    await params.yieldCheck;
    // The position isn't carried in a variable but read again in each pass. The chunk before must
    // therefore be converted completely before this line runs again, or the same events would be
    // requested once more.
    const { lastUpdateCount } = await getLocalSyncState(trc, params, EmptySyncState);
    await report(0.15);
    const filter = { afterEventId: lastUpdateCount };
    const chunk = await interruptible(params, messageStore.getMessageSyncChunk(trc, auth.token, filter));
    await report(0.3);
    if (!(await checkIfSyncAvailable(trc, params, EmptySyncState, chunk.chunkMaxEventId))) {
      // An earlier call for the first part may have set this flag. It is cleared only once nothing
      // is left to fetch, and read first to spare a write in ordinary polls.
      if (await isChatComing(trc, syncEngine)) await updateSyncType(trc, syncEngine, { isChatComing: false });
      await setProgress?.(trc, 1);
      return;
    }
    try {
      await convertMessageSyncChunk(trc, params, chunk);
    } catch (error) {
      // A person in a thread isn't known yet, so fetch all identities.
      if (!(error instanceof NotFoundError)) throw error;
      const all = await interruptible(params, messageStore.getThreads(trc, auth.token));
      // The chunk's own identities take precedence, and only ids it lacks are added. With 1 and 2
      // in the chunk and 2 and 3 from the threads, the result holds 1, 2 and 3, without a second
      // 2.
      const known = new Set((chunk.identities ?? []).map(({ id }) => id));
      const missing = (all.identities ?? []).filter(({ id }) => !known.has(id));
      const complete: TMessageSyncChunk = {
        ...chunk,
        identities: [...(chunk.identities ?? []), ...missing],
      };
      // This second try isn't guarded: if somebody is still unknown, the NotFoundError leaves the
      // function.
      await convertMessageSyncChunk(trc, params, complete);
    }
    // The first part is a single chunk. The flag says that more will follow, and a later call
    // without isFirstPart goes on from the stored position.
    if (isFirstPart) return updateSyncType(trc, syncEngine, { isChatComing: true });
    await report(0.45);
  }
}

/** Applies what the stream has brought. */
export async function syncVantle(
  trc: Trace,
  events: SyncEventManager | null,
  params: SyncParams,
): Promise<void> {
  // Without a stream, or with one that is switched off, there is nothing to apply, but the step
  // must still report its full progress.
  if (events?.isEnabled()) await events.flush(trc, params);
  await params.setProgress?.(trc, 1);
}
/** The same, while the poll pauses after a failure. */
export const VantleNewsActivity = step(
  { type: SyncActivityType.VantleNewsActivity, steady: SyncActivityPriority.BACKGROUND, table: null },
  (activity, trc) =>
    syncVantle(trc, activity.context.syncEventManager, activity.initParams('personal', 'vantle', TIMEBOX_MS)),
);
/**
 * Returns the message with which the stream has reported a refused token, if any. It recovers from all other errors by
 * itself.
 */
function takeRefusal(events: SyncEventManager): SyncMessage | null {
  // The last relevant message decides. A refusal followed by a 'Connection' message without an
  // AuthError gives null, the reverse order gives the refusal.
  let refusal: SyncMessage | null = null;
  events.setMessageConsumer((message) => {
    if (message.error instanceof AuthError) refusal = message;
    else if (message.type === 'Connection') refusal = null;
  });
  // Nothing is awaited between setting the consumer and clearing it, so only messages handed over
  // during that call are seen here.
  events.clearMessageConsumer();
  return refusal;
}

/** Fetches what has changed in a notebook that another account shares. */
async function syncLinkedNotebook(
  trc: Trace,
  params: SyncParams,
  share: SharedNotebookState,
  globalID: string,
): Promise<void> {
  const { syncEngine, syncContext, syncStatePath, auth, thriftComm } = params;
  // Written only if the context has no metadata yet. The share's credentials go in with it,
  // because later polls take them from there.
  if (!(await syncEngine.graphStorage.getSyncContextMetadata(trc, null, syncContext)))
    await syncEngine.transact(trc, 'initSyncContext', (tx) =>
      createSharedNotebookSyncContextMetadata(
        trc,
        tx,
        syncContext,
        share.ownerId ?? auth.userID,
        encodeAuthData(auth),
        globalID,
        share.noteStoreUrl,
        syncStatePath,
      ),
    );
  const id = share.notebookGuid;
  const ref = { id: id ?? '', type: CoreEntityTypes.Notebook };
  const noteRights = () => updateSyncContextPrivilege(trc, params, ref, () => true);
  if (id && !(await syncEngine.graphStorage.getNode(trc, null, ref))) {
    // Sharing it was its latest change, which comes after all its notes. Without it, nobody could write in them.
    const noteStore = thriftComm.getNoteStore(auth.urls.noteStoreUrl);
    const notebook = await interruptible(params, noteStore.getNotebook(trc, auth.token, id));
    // Wrapping the single notebook in a chunk sends it through the same conversion as regular
    // changes.
    await convertSyncChunk(trc, params, { currentTime: Date.now(), updateCount: 0, notebooks: [notebook] });
    await noteRights();
  }
  await syncNoteStoreChunks(trc, params, PERSONAL_FULL_SYNC_FILTER, false);
  // For a notebook that was already known this is the only call. For a new one it is the second:
  // the first makes sure that the rights are noted even if fetching the chunks fails.
  if (id) await noteRights();
}

/**
 * The steps of a poll, without its schedule and order. A subclass decides when to call them and
 * which failures may be passed over.
 */
export abstract class IncrementalSyncBaseActivity extends SyncActivity {
  /**
   * The parameters of the share fetched last. Steps for the chat, the stream and the user's own
   * notes don't set it, and it isn't reset after a share.
   */
  curParams: SyncParams | null = null;
  get ibaseDI(): SyncEngineDI {
    return this.di;
  }

  async syncMessages(trc: Trace, bucketSize: number, offset?: number): Promise<void> {
    await syncMessages(trc, this.initParams('personal', 'messages', TIMEBOX_MS, bucketSize, offset));
  }
  async syncVantle(
    trc: Trace,
    events: SyncEventManager | null,
    bucketSize: number,
    offset?: number,
  ): Promise<void> {
    await syncVantle(trc, events, this.initParams('personal', 'vantle', TIMEBOX_MS, bucketSize, offset));
  }
  async syncNotestore(trc: Trace, isVault: boolean, bucketSize: number, offset: number): Promise<void> {
    const kind = isVault ? 'vault' : 'personal';
    const params = this.initParams(kind, 'notestore', TIMEBOX_MS, bucketSize, offset);
    const refs = await syncForward(trc, params);
    // With nothing to catch up on, a queued catch-up stays as it is.
    if (refs.length === 0) return;
    const { syncManager, syncEngine } = this.context;
    // The queue finds activities by type alone. With A and B waiting for the same kind of store,
    // and B and C new, the catch-up gets A, B and C.
    const queued = syncManager.findActivity(trc, SyncActivityType.CatchupSyncActivity);
    const waiting = (queued?.options.isVault === isVault ? queued.options.catchupRefs : []) as typeof refs;
    // The new activity replaces the queued one, so it must also fetch the containers of that one.
    const all = [...waiting, ...refs.filter(({ id }) => !waiting.some((ref) => ref.id === id))];
    const catchup = new CatchupSyncActivity(this.di, this.context, isVault, all, bucketSize, offset);
    // Both changes share one transaction. If the stored record were cleared without the queue
    // being written, a restart in between would lose the containers still to be fetched.
    await syncEngine.transact(trc, 'queueCatchup', async (tx) => {
      await syncManager.addActivity(trc, catchup, tx);
      await forgetCatchup(trc, tx, params);
    });
  }

  /**
   * Requires a signed-in user, which a run checks at its start. Requests use the credentials of
   * the share, while personalAuth stays that of the user. The state path begins with the share's
   * context, so each share keeps its own position. There is no setProgress, as the run itself
   * reports progress for the shares.
   */
  private shareParams(auth: AuthData, syncContext: string): SyncParams {
    const { thriftComm, syncEngine, syncManager } = this.context;
    // Inside the getter below, "this" would be the parameters object, not the activity.
    const activity = this;
    return {
      thriftComm,
      syncEngine,
      auth,
      personalAuth: syncManager.getAuth()!,
      isVault: false,
      syncContext,
      syncStatePath: [syncContext, 'notestore'],
      personalUserID: syncEngine.userId,
      vaultUserID: syncEngine.vaultUserId,
      chunkTimebox: TIMEBOX_MS,
      // A getter, so that each await sees the activity's present check. A plain property would
      // keep the one from the moment the parameters were built.
      get yieldCheck() {
        return activity.yieldCheck;
      },
      signal: activity.signal,
      localSettings: syncEngine.localSettings,
      offlineContentStrategy: syncEngine.offlineContentStrategy,
    };
  }
  /** The share's own credentials are kept with its context. */
  private async authOfShare(trc: Trace, syncContext: string): Promise<AuthData | null> {
    const storage = this.context.syncEngine.graphStorage;
    const metadata = await storage.getSyncContextMetadata(trc, null, syncContext);
    // Null both without metadata and without a token. Callers then leave the share out.
    return metadata?.authToken ? decodeAuthData(metadata.authToken) : null;
  }

  /** A notebook that can't be reached doesn't hold up the others. */
  async syncSharedNotebook(trc: Trace, globalID: string): Promise<void> {
    const storage = this.context.syncEngine.graphStorage;
    const path = [...SHARED_NOTEBOOKS, globalID];
    const share = await storage.getSyncState<SharedNotebookState>(trc, null, path);
    const guid = share?.linkedNotebook?.guid;
    // A share whose state is gone, or whose linked notebook has no guid, has no context to sync
    // into.
    if (!share || !guid) return;
    const syncContext = linkedNotebookSyncContext(guid);
    const auth = await this.authOfShare(trc, syncContext);
    if (!auth) return;
    const params = this.shareParams(auth, syncContext);
    this.curParams = params;
    logger.debug('syncSharedNotebook', globalID);
    const fetching = unlessResting(this.context.syncEngine, globalID, () =>
      syncLinkedNotebook(trc, params, share, globalID),
    );
    // The failure is taken as a value and sorted below. What is neither a refused token nor a
    // vanished share, even a RetryError, ends as a warning, and the run goes on to the next
    // notebook.
    const { err } = await withError(fetching);
    if (err instanceof AuthError) await this.di.handleAuthError(trc, err);
    // Its owner may have deleted it. The share is removed if the service says so once more.
    else if (isShareGone(err))
      await this.context.syncEngine.refreshSharedNotebookAuth(trc, globalID, syncContext);
    else if (err) logger.warn(`Could not bring the shared notebook ${globalID} up to date`, err);
  }
  /** Null if there is nothing new. */
  protected async fetchSharedNote(trc: Trace, noteGuid: string): Promise<FetchedShare | null> {
    const storage = this.context.syncEngine.graphStorage;
    // Null also comes back if the share or its credentials are missing. This method only fetches:
    // the caller gathers the results and stores them together.
    const share = await storage.getSyncState<SharedNoteState>(trc, null, [...SHARED_NOTES, noteGuid]);
    const syncContext = sharedNoteSyncContext(noteGuid);
    const auth = share && (await this.authOfShare(trc, syncContext));
    if (!auth) return null;
    this.curParams = this.shareParams(auth, syncContext);
    logger.debug('syncSharedNote', noteGuid);
    const ownerID = share.ownerId ?? auth.userID;
    try {
      return await fetchSharedNote(trc, this.curParams, share.noteStoreUrl, noteGuid, ownerID);
    } catch (error) {
      if (!(error instanceof AuthError)) throw error;
      // Handling the refusal may itself remove the share, so the state is read again afterwards.
      // If the share is still there, the error returned by the handler is thrown in place of the
      // first one, and may be one that allows another try.
      const failure = await this.di.handleAuthError(trc, error);
      // The share has ended, and its note has been removed.
      if (!(await storage.getSyncState(trc, null, [...SHARED_NOTES, noteGuid]))) return null;
      throw failure;
    }
  }
}

/**
 * The poll as the queue runs it. The loop adds a new one in the background whenever the queue
 * holds none and nothing else is due, which keeps the polling going.
 */
export class IncrementalSyncActivity extends IncrementalSyncBaseActivity {
  /**
   * The factory at the end doesn't pass this on, so an activity it creates anew from a stored
   * record doesn't show progress.
   */
  readonly withProgress: boolean;
  constructor(
    di: SyncEngineDI,
    context: SyncActivityContext,
    priority: SyncActivityPriority,
    subpriority = 0,
    delay?: number,
    withProgress = false,
  ) {
    // An explicit delay of 0 counts, since only a missing one falls back to the interval. A
    // background poll created at 100,000 without a delay runs from 130,000, and one with a higher
    // priority at once.
    const wait = delay ?? (priority === SyncActivityPriority.BACKGROUND ? POLL_INTERVAL_MS : 0);
    super(
      di,
      context,
      {
        activityType: SyncActivityType.IncrementalSyncActivity,
        priority,
        subpriority,
        runAfter: steadyNow() + wait,
      },
      { priority, syncProgressTableName: withProgress ? INITIAL_DOWNSYNC_PROGRESS_TABLE : null },
    );
    this.withProgress = withProgress;
  }
  override get progressBucketSize(): number {
    return this.params.subpriority > 0 ? 5000 : 1000;
  }

  protected async runSyncImpl(trc: Trace): Promise<void> {
    // Only a poll with subpriority 0 shows and clears the progress. Others leave the display
    // alone.
    const isShown = this.withProgress && this.params.subpriority === 0;
    const { syncEngine } = this.context;
    if (isShown) await updateSyncProgressType(trc, syncEngine, 'INCREMENTAL_SYNC');
    try {
      await this.runIncrementalSync(trc);
    } finally {
      // Runs after a failure too, or the display would keep showing a sync that has ended.
      if (isShown) await clearSyncProgress(trc, syncEngine);
    }
  }

  async runIncrementalSync(trc: Trace): Promise<void> {
    const { syncManager, syncEngine, syncEventManager } = this.context;
    const auth = syncManager.getAuth();
    if (!auth) throw new Error('Cannot downsync without auth');
    // Taken before the first request and stored at the end as lastDownsyncStartTime. Changes made
    // during the run are thus later than this time.
    const start = Date.now();
    await this.yieldCheck;
    await this.syncMessages(trc, 0.2);
    await this.yieldCheck;
    await this.syncVantle(trc, syncEventManager, 0.05);
    await this.yieldCheck;
    // A vault takes half of the note store's part: 0.175 for each of the two instead of 0.35 for
    // one.
    await this.syncNotestore(trc, false, auth.vaultAuth ? 0.175 : 0.35, 0.2);
    await this.yieldCheck;
    if (auth.vaultAuth) await this.syncNotestore(trc, true, 0.175, 0.2);
    // Joining comes before the list of shares is read below, so that shares joined now are already
    // fetched in this run.
    await this.unlessRetry(() => joinSharedNotes(trc, this.initParams('personal', null, TIMEBOX_MS)));
    await this.unlessRetry(() => joinLinkedNotebooks(trc, this.initParams('personal', null, TIMEBOX_MS)));
    const sharing = await syncEngine.graphStorage.getSyncState<{
      sharedNotebooks?: Record<string, unknown>;
      sharedNotes?: Record<string, SharedNoteState>;
    }>(trc, null, ['sharing']);
    for (const key of Object.keys(sharing?.sharedNotebooks ?? {}))
      await this.unlessRetry(() => this.syncSharedNotebook(trc, key));
    await this.setProgress(trc, 0.75);
    // Notes are grouped by owner, and a note without a known owner forms a group under its own
    // guid. With a and b from owner 7 and c from nobody known, the groups are 7 with a and b, and
    // c with c.
    const owners = new Map<number | string, string[]>();
    for (const [guid, { ownerId }] of Object.entries(sharing?.sharedNotes ?? {}))
      owners.set(ownerId ?? guid, [...(owners.get(ownerId ?? guid) ?? []), guid]);
    for (const [owner, guids] of owners)
      await this.unlessRetry(() =>
        unlessResting(syncEngine, String(owner), () => this.syncSharedNotes(trc, guids)),
      );
    await this.unlessRetry(() => sendLostAgain(trc, syncEngine));
    await this.setProgress(trc, 0.95);
    // Reached even if some shares were skipped because of a RetryError, but not after any other
    // error that left a step. Both times and the completion are stored together.
    await syncEngine.transact(trc, 'updateSyncTime', async (tx) => {
      await tx.replaceSyncState(trc, ['lastSyncTime'], Date.now());
      await tx.replaceSyncState(trc, ['lastDownsyncStartTime'], start);
      await syncManager.noteComplete(trc, tx);
    });
    // This comes last because a new token restarts everything, and notes don't need the stream.
    const refusal = syncEventManager && takeRefusal(syncEventManager);
    // The run is already recorded as complete here, so a failure in handling the token doesn't
    // undo that.
    const outcome = refusal?.error && (await this.di.handleAuthError(trc, refusal.error));
    const isRenewed = outcome instanceof RetryError && outcome.reason === 'AUTH_UPDATED';
    // takeRefusal has taken the message from the stream's manager. Unless the token was renewed,
    // it is handed back there so that the refusal isn't lost.
    if (refusal && !isRenewed) syncEventManager.onSyncMessage(refusal);
  }
  /** Brings notes up to date that one person shares singly. */
  private async syncSharedNotes(trc: Trace, guids: readonly string[]): Promise<void> {
    const { syncEngine } = this.context;
    const fetched: FetchedShare[] = [];
    try {
      // Each note is guarded on its own: a RetryError skips only that note, while another error
      // ends the loop, and the notes fetched so far are still stored.
      for (const guid of guids)
        await this.unlessRetry(() =>
          unlessResting(syncEngine, guid, async () => {
            const found = await this.fetchSharedNote(trc, guid);
            if (found) fetched.push(found);
          }),
        );
    } finally {
      // One that can't be read doesn't keep back those before it.
      if (fetched.length)
        await storeSharedNotes(trc, fetched).catch((error) => {
          // These notes were fetched but not stored, so they must not stay listed as current.
          for (const { note } of fetched) syncEngine.currentShares.delete(note.guid ?? '');
          throw error;
        });
    }
  }
  /** Leaves whatever may work later to the next run. */
  private async unlessRetry(work: () => Promise<void>): Promise<void> {
    // Outside the try block, so that whatever this check throws, such as a cancellation, ends the
    // run and isn't taken for a failure of the work.
    await this.yieldCheck;
    try {
      await work();
    } catch (error) {
      if (!(error instanceof RetryError)) throw toError(error);
    }
  }
}
// The priority is read from the options, where the constructor has put it. If it were missing
// there, a repeated poll would lose its place in the queue's order.
registerSyncActivityType(
  SyncActivityType.IncrementalSyncActivity,
  (di, context, { subpriority, options }, delay) =>
    new IncrementalSyncActivity(di, context, options.priority as SyncActivityPriority, subpriority, delay),
);
