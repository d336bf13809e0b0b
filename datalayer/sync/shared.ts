/**
 * Notes that are shared singly have no list of changes: each is read again when the service says that it has changed, and
 * every five minutes.
 */
import { AuthError, ServiceError } from '../../core/errors';
import { MILLIS_IN_ONE_MINUTE, steadyNow } from '../../core/time';
import type { Trace } from '../../core/trace';
import type { TNote } from '../../protocol/service';
import type { AuthData } from '../contracts/auth';
import { CoreEntityTypes } from '../contracts/constants';
import type { NodeRecord, NodeRef } from '../contracts/graph';
import type { ThriftComm } from '../contracts/stores';
import { EmptySyncState } from '../contracts/syncConstants';
import { holdIfLost } from '../convert/returns';
import {
  createSharedNoteSyncContextMetadata,
  deleteSharedNoteContext,
  sharedNoteSyncContext,
} from '../convert/shareContexts';
import { encodeAuthData } from '../service/auth/authData';
import { registerSyncActivityType, SyncActivity } from './activity';
import { convertSyncChunk } from './chunks';
import { forgetCatchup, syncCatchup, syncForward } from './noteStore';
import { checkIfSyncAvailable, interruptible, updateSyncContextPrivilege } from './state';
import {
  type SyncActivityContext,
  SyncActivityPriority,
  SyncActivityType,
  type SyncEngineDI,
  type SyncParams,
} from './types';

export { createSharedNoteSyncContextMetadata, deleteSharedNoteContext, sharedNoteSyncContext };

/** Fetches the complete contents of containers that came to a business after its first download. */
export class CatchupSyncActivity extends SyncActivity {
  constructor(
    di: SyncEngineDI,
    context: SyncActivityContext,
    isVault: boolean,
    catchupRefs: readonly NodeRef[],
    subBucketSize?: number,
    offset?: number,
    delay = 0,
  ) {
    super(
      di,
      context,
      {
        activityType: SyncActivityType.CatchupSyncActivity,
        priority: SyncActivityPriority.BACKGROUND,
        subpriority: 0,
        runAfter: steadyNow() + delay,
      },
      // `catchupRefs` are stored with the activity: after a restart, nothing else would know of these containers.
      { syncProgressTableName: null, isVault, subBucketSize, offset, catchupRefs: [...catchupRefs] },
    );
  }
  /**
   * With `catchupRefs` given, it goes straight to `syncCatchup`. An empty list means that the
   * containers aren't known yet, so `syncForward` has to find them first, and the run ends if it
   * finds none.
   */
  protected async runSyncImpl(trc: Trace): Promise<void> {
    const { isVault, subBucketSize, offset } = this.options as {
      isVault?: boolean;
      subBucketSize?: number;
      offset?: number;
    };
    const kind = isVault ? 'vault' : 'personal';
    const params = this.initParams(kind, 'notestore', 200, subBucketSize, offset);
    const known = this.options.catchupRefs as NodeRef[];
    const refs = known.length ? known : await syncForward(trc, params);
    if (refs.length === 0) return;
    await syncCatchup(trc, this.initParams(kind, null, 200), refs);
    // The comparison is by identity: `refs` is the same array as `known` unless `syncForward`
    // supplied it. `forgetCatchup` gets the same `params` as `syncForward`, and comes last so that
    // a failed or aborted `syncCatchup` skips it.
    if (refs !== known)
      await this.context.syncEngine.transact(trc, 'forgetCatchup', (tx) => forgetCatchup(trc, tx, params));
  }
}
registerSyncActivityType(SyncActivityType.CatchupSyncActivity, (di, context, { options }, delay) => {
  const { isVault, subBucketSize, offset, catchupRefs } = options as unknown as {
    isVault: boolean;
    subBucketSize?: number;
    offset?: number;
    catchupRefs?: NodeRef[];
  };
  // Stored options without `catchupRefs` give an empty list, with which the run looks for the
  // containers itself.
  return new CatchupSyncActivity(di, context, isVault, catchupRefs ?? [], subBucketSize, offset, delay);
});

/**
 * Gets one note along with its shares. If the service doesn't find the note's guid, the error
 * becomes PERMISSION_DENIED, so that callers treat a note that is gone like one they may no longer
 * read. Other errors pass through unchanged.
 */
export async function fetchNote(
  trc: Trace,
  thriftComm: ThriftComm,
  auth: AuthData,
  noteGuid: string,
  noteStoreUrl: string,
): Promise<TNote> {
  try {
    const spec = { includeSharedNotes: true };
    return await thriftComm.getNoteStore(noteStoreUrl).getNoteWithResultSpec(trc, auth.token, noteGuid, spec);
  } catch (error) {
    const isGone =
      error instanceof ServiceError &&
      error.errorType === 'QDRSNotFoundException' &&
      error.errorKey === 'Note.guid';
    throw isGone ? new AuthError('PERMISSION_DENIED', auth.token) : error;
  }
}

/**
 * Takes the note first and returns the filter that `updateSyncContextPrivilege` expects as
 * `isCounted`. A membership counts if its ID contains the note's ID.
 */
export const isValidSharedNoteMembershipProvider =
  (noteID: string) =>
  (membership: NodeRecord): boolean =>
    membership.id.includes(noteID);

/** A note that somebody else shares singly, as the service has it. */
export interface FetchedShare {
  params: SyncParams;
  note: TNote;
  noteStoreUrl: string;
  /**
   * The five-minute period in which the note was fetched. It stands in for the update count that a
   * single note doesn't have.
   */
  slot: number;
}
/** Null if there is nothing new. Pass the others to `storeSharedNotes`. */
export async function fetchSharedNote(
  trc: Trace,
  params: SyncParams,
  noteStoreUrl: string,
  noteGuid: string,
  ownerID: number,
): Promise<FetchedShare | null> {
  const { syncEngine, syncContext, syncStatePath, auth, thriftComm } = params;
  const authToken = encodeAuthData(auth);
  // The context must have its metadata before the note is fetched. The first visit creates it, and
  // later ones write only if the token or the URL differs, so an unchanged share costs no
  // transaction here.
  const metadata = await syncEngine.graphStorage.getSyncContextMetadata(trc, null, syncContext);
  if (!metadata)
    await syncEngine.transact(trc, 'initSyncContext', (tx) =>
      createSharedNoteSyncContextMetadata(
        trc,
        tx,
        noteGuid,
        syncContext,
        ownerID,
        authToken,
        noteStoreUrl,
        syncStatePath,
      ),
    );
  else if (metadata.authToken !== authToken || metadata.sharedNotebookNoteStoreUrl !== noteStoreUrl)
    await syncEngine.transact(trc, 'updateSyncContext', (tx) =>
      tx.updateSyncContextMetadata(trc, syncContext, {
        authToken,
        sharedNotebookNoteStoreUrl: noteStoreUrl,
      }),
    );
  // Counts five-minute periods on the clock, not from the last fetch. At 1,500,000 ms the slot is
  // 5, at 1,799,999 ms still 5, and at 1,800,000 ms it is 6. Two fetches on either side of a
  // boundary can thus be close together.
  const slot = Math.floor(Date.now() / (5 * MILLIS_IN_ONE_MINUTE));
  const { currentShares } = syncEngine;
  // Due means that the slot differs from the stored `lastUpdateCount`. A note that isn't in
  // `currentShares` is fetched even if it isn't due.
  const isDue = await checkIfSyncAvailable(trc, params, EmptySyncState, slot);
  if (currentShares.has(noteGuid) && !isDue) return null;
  // From now on, the service announces changes.
  currentShares.add(noteGuid);
  try {
    const note = await interruptible(params, fetchNote(trc, thriftComm, auth, noteGuid, noteStoreUrl));
    return note && { params, note, noteStoreUrl, slot };
  } catch (error) {
    // Without this, the next call in the same slot would return null, and the failed fetch would
    // wait for the next period.
    currentShares.delete(noteGuid);
    throw error;
  }
}
/**
 * Stores notes that belong to one account. The service is asked for its state only now: an earlier answer wouldn't tell that it
 * was put back to a backup before it gave one of these notes.
 */
export async function storeSharedNotes(trc: Trace, fetched: readonly FetchedShare[]): Promise<void> {
  // Needs at least one element, since the first is taken apart here. Its token and its store are
  // used for the state of the whole account, which is why the notes must not be mixed across
  // accounts.
  const [{ params: first, noteStoreUrl }] = fetched as [FetchedShare];
  const noteStore = first.thriftComm.getNoteStore(noteStoreUrl);
  const { runs } = await interruptible(first, noteStore.getSyncState(trc, first.auth.token));
  for (const { params, note, slot } of fetched) {
    const { syncEngine, syncContext, syncStatePath } = params;
    const ref = { id: note.guid ?? '', type: CoreEntityTypes.Note };
    // `holdIfLost` runs while the state still has the earlier `runs`, and only then is the new
    // value stored. Both are in one transaction, so a failure can't leave the new `runs` behind
    // without the check.
    await syncEngine.transact(trc, 'followRuns', async (tx) => {
      await holdIfLost(trc, tx, syncContext, ref, runs);
      if (syncStatePath) await tx.updateSyncState(trc, syncStatePath, { runs });
    });
    // Wraps the note as a chunk with a single entry, so that it takes the same way into the graph
    // as notes from a list of changes. The slot serves as the update count.
    await convertSyncChunk(trc, params, { currentTime: Date.now(), updateCount: slot, notes: [note] }, slot);
    // Reads the memberships from storage, so it has to follow the step that stores the fetched
    // note.
    await updateSyncContextPrivilege(trc, params, ref, isValidSharedNoteMembershipProvider(ref.id));
  }
}
