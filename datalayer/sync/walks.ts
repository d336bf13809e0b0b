/** Downloads the notes of a new account: the newest first, then the rest. */
import { getDebugSetting } from '../../core/debugSettings';
import { logger } from '../../core/logger';
import { steadyNow } from '../../core/time';
import type { Trace } from '../../core/trace';
import { type TNotebook, TNoteSortOrder } from '../../protocol/service';
import { EmptySyncState } from '../contracts/syncConstants';
import { convertSyncChunk, fetchAndCacheSnippets } from './chunks';
import {
  EmptyNoteStoreSyncState,
  NOTES_ONLY_FILTER,
  PERSONAL_BOOTSTRAP_FILTER,
  syncForward,
  syncNoteStoreChunks,
  VAULT_BOOTSTRAP_FILTER,
} from './noteStore';
import {
  checkIfSyncAvailable,
  getInitialSnippetsToFetch,
  getLocalSyncState,
  interruptible,
  MAX_INITIAL_SNIPPETS_TO_FETCH,
  updateInitialSnippetsToFetch,
} from './state';
import type { SyncParams } from './types';

const NOTES_METADATA_PAGE_SIZE = 250;
/** How the progress of a download is measured. */
export const NotesSyncProgressType = {
  NOTES_COUNT: 'NotesCount',
  TIME_ELAPSED: 'TimeElapsed',
  USN: 'USN',
} as const;
export type NotesSyncProgressType = (typeof NotesSyncProgressType)[keyof typeof NotesSyncProgressType];
/**
 * Asks for the default notebook, the user's own one or both, depending on the kind of sign-in, and
 * passes them on as a chunk built here, so that they are stored like any other notebooks.
 */
async function syncDefaultNotebooks(trc: Trace, params: SyncParams): Promise<void> {
  const { thriftComm, auth, isVault } = params;
  const noteStore = thriftComm.getNoteStore(auth.urls.noteStoreUrl);
  const notebooks: TNotebook[] = [];
  const [notebook, own] = await Promise.all([
    auth.vaultAuth ? null : noteStore.getDefaultNotebook(trc, auth.token),
    isVault ? noteStore.getUserNotebook(trc, auth.token) : null,
  ]);
  if (notebook) notebooks.push({ ...notebook, defaultNotebook: true });
  if (own) {
    // Both requests can return the same notebook. It must then be listed once with both flags,
    // since a second entry would carry only `userNotebook`. The flag is set on the copy made
    // above.
    const same = notebooks.find(({ guid }) => guid === own.guid);
    if (same) same.userNotebook = true;
    else notebooks.push({ ...own, userNotebook: true });
  }
  await convertSyncChunk(trc, params, { currentTime: Date.now(), updateCount: 0, notebooks });
}

/**
 * Gets the default notebooks first, then either everything through `syncForward` or only what the
 * bootstrap filter lets through. Finally it sets the position from which `syncNotesReverse` works
 * down through the notes.
 */
export async function syncBootstrap(
  trc: Trace,
  params: SyncParams,
  shouldBootstrapNotes: boolean,
  backgroundNotesPath: readonly string[],
): Promise<void> {
  await syncDefaultNotebooks(trc, params);
  if (shouldBootstrapNotes) await syncForward(trc, params);
  else {
    const filter = params.isVault ? VAULT_BOOTSTRAP_FILTER : PERSONAL_BOOTSTRAP_FILTER;
    const hasTags = getDebugSetting('BootstrapTags', true);
    // The filter is copied to switch off the tags, because the constant is shared with other
    // calls.
    await syncNoteStoreChunks(trc, params, hasTags ? filter : { ...filter, includeTags: false }, false);
  }
  const { syncEngine, syncStatePath } = params;
  const background = { syncEngine, syncStatePath: backgroundNotesPath };
  // Reading the forward position and storing the background one in one transaction keeps the two
  // consistent. Without a forward state there is nothing to start from, and the background state
  // isn't changed here.
  if (syncStatePath)
    await syncEngine.transact(trc, 'setStartCount', async (tx) => {
      const forward = await tx.getSyncState<{ lastUpdateCount: number }>(trc, null, syncStatePath);
      if (!forward) return;
      await getLocalSyncState(trc, background, EmptyNoteStoreSyncState, tx);
      // Zero means that no notes are left to fetch backwards, as the forward sync has brought
      // them. Otherwise the walk starts where the forward one ended: at 900, for example, it goes
      // from 900 down to 0.
      const lastUpdateCount = shouldBootstrapNotes ? 0 : forward.lastUpdateCount;
      await tx.updateSyncState(trc, backgroundNotesPath, { lastUpdateCount });
    });
  await getLocalSyncState(trc, background, EmptyNoteStoreSyncState);
}

const checkNotesSyncAvailable = (trc: Trace, params: SyncParams): Promise<boolean> =>
  checkIfSyncAvailable(trc, params, EmptyNoteStoreSyncState, 0);

/**
 * Asks the stores one after the other and stops at the first with notes left. An empty list gives
 * false.
 */
export async function areNotesLeftIn(trc: Trace, stores: readonly SyncParams[]): Promise<boolean> {
  for (const params of stores) if (await checkNotesSyncAvailable(trc, params)) return true;
  return false;
}

/**
 * Downloads notes from the newest change backwards. The position below which notes are still missing is stored with
 * each chunk.
 */
export async function syncNotesReverse(
  trc: Trace,
  params: SyncParams,
  notesWanted: number,
  notesPerFetch: number,
  measure: NotesSyncProgressType,
  timeLimit?: number | null,
): Promise<string[]> {
  await params.yieldCheck;
  const { thriftComm, auth } = params;
  const noteStore = thriftComm.getNoteStore(auth.urls.noteStoreUrl);
  const filter = { ...NOTES_ONLY_FILTER, reverseOrder: true };
  let position = (await getLocalSyncState(trc, params, EmptyNoteStoreSyncState)).lastUpdateCount;
  const start = steadyNow();
  const noteGuids: string[] = [];
  for (;;) {
    await params.yieldCheck;
    // A limit of null, undefined or 0 means none. The time is checked only between chunks, so a
    // fetch that starts just before the limit may end after it.
    const isLate = Boolean(timeLimit) && steadyNow() - start >= timeLimit!;
    if (noteGuids.length >= notesWanted || isLate || !(await checkNotesSyncAvailable(trc, params))) break;
    // The last fetch asks only for what is still wanted. With 120 wanted and 50 per fetch, full
    // chunks are requested as 50, 50 and 20. If the number wanted is infinite, `notesPerFetch`
    // decides.
    const size = Math.min(notesWanted - noteGuids.length, notesPerFetch);
    const chunk = await interruptible(
      params,
      noteStore.getFilteredSyncChunk(trc, auth.token, position, size, filter),
    );
    // Without this number the loop would have no position to continue from, so it stops before
    // anything of the chunk is stored.
    if (chunk.prevChunkHighUSN == null) throw new Error('reverse syncing not supported');
    // If nothing is left, the service may return any number below the first one.
    position = Math.max(0, chunk.prevChunkHighUSN);
    // Only notes with a guid count towards `notesWanted`, and only they are returned.
    for (const { guid } of chunk.notes ?? []) if (guid) noteGuids.push(guid);
    const top = chunk.updateCount ?? position;
    await convertSyncChunk(trc, params, chunk, position);
    const fractions = {
      [NotesSyncProgressType.NOTES_COUNT]: () => noteGuids.length / notesWanted,
      [NotesSyncProgressType.TIME_ELAPSED]: () => (timeLimit ? (steadyNow() - start) / timeLimit : 0),
      // The share of the range already passed: with a top of 1000 and a position of 250 it is
      // 0.75. A top of 0 counts as finished, which also avoids dividing by zero.
      [NotesSyncProgressType.USN]: () => (top ? (top - position) / top : 1),
    };
    // Position 0 means the walk has reached the bottom, so progress is 1 under any measure, even
    // if fewer notes came than were wanted.
    await params.setProgress?.(trc, position === 0 ? 1 : fractions[measure]());
  }
  return noteGuids;
}
/** With a time limit as many as fit into it, else those of one fetch. */
export const syncBackgroundNotes = (
  trc: Trace,
  params: SyncParams,
  notesPerFetch: number,
  timeLimit?: number,
): Promise<string[]> =>
  syncNotesReverse(
    trc,
    params,
    timeLimit ? Number.POSITIVE_INFINITY : notesPerFetch,
    notesPerFetch,
    NotesSyncProgressType.USN,
    timeLimit,
  );

export async function currentBackgroundNoteSyncProgress(
  trc: Trace,
  stores: readonly SyncParams[],
): Promise<number> {
  let sum = 0;
  // Each store has the same weight, however many notes it holds: one that is finished and one at
  // 0.5 give 0.75.
  for (const params of stores) sum += await progressIn(trc, params);
  return sum / stores.length;
}
/**
 * Compares two positions: the top is where the forward sync of this context stands, the current
 * one is where the backward walk has got to. With 800 and 200 the result is 0.75.
 */
async function progressIn(trc: Trace, params: SyncParams): Promise<number> {
  const { syncEngine, syncContext } = params;
  const forward = await syncEngine.graphStorage.getSyncState<{ lastUpdateCount: number }>(trc, null, [
    syncContext,
    'notestore',
  ]);
  const top = forward?.lastUpdateCount ?? 0;
  // As long as the forward sync has no position, nothing counts as done. This has to come before
  // the division by `top`.
  if (top === 0) return 0;
  const current = (await getLocalSyncState(trc, params, EmptyNoteStoreSyncState)).lastUpdateCount;
  return current > 0 ? (top - current) / top : 1;
}

/**
 * Pages through the metadata of either the active or the inactive notes, and stores its position
 * with each page so that a later call can resume there.
 */
export async function syncAllNotesMetadata(
  trc: Trace,
  params: SyncParams,
  isInactive: boolean,
): Promise<void> {
  const { thriftComm, auth } = params;
  const utilityStore = thriftComm.getUtilityStore(auth.urls.utilityUrl);
  const spec = {
    includeTitle: true,
    includeCreated: true,
    includeUpdated: true,
    includeDeleted: true,
    includeUpdateSequenceNum: true,
    includeNotebookGuid: true,
    includeTagGuids: true,
    includeAttributes: true,
  };
  let searchContextBytes: Uint8Array | null | undefined;
  // In this walk `lastUpdateCount` holds the number of notes already listed, not an update
  // sequence number.
  let offset = (await getLocalSyncState(trc, params, EmptySyncState)).lastUpdateCount;
  for (;;) {
    await params.yieldCheck;
    const filter = {
      order: TNoteSortOrder.CREATED,
      inactive: isInactive,
      ...(searchContextBytes && { searchContextBytes }),
    };
    const start = steadyNow();
    const page = await utilityStore.findNotesMetadataForKib(
      trc,
      auth.token,
      filter,
      offset,
      NOTES_METADATA_PAGE_SIZE,
      spec,
    );
    const fetched = steadyNow();
    const notes = page.notes ?? [];
    // Tests the offset at which the page begins, so it must run before the offset is advanced. A
    // page that begins below the maximum is handed over whole.
    if (!isInactive && offset < MAX_INITIAL_SNIPPETS_TO_FETCH)
      await updateInitialSnippetsToFetch(
        trc,
        params,
        notes.flatMap(({ guid }) => guid ?? []),
      );
    // Advances by the notes received rather than the page size, as a page may be shorter.
    offset += notes.length;
    // A missing total becomes 0, which makes this page the last one and keeps the progress below
    // from dividing by zero.
    const total = page.totalNotes ?? 0;
    const chunk = {
      currentTime: Date.now(),
      updateCount: page.updateCount ?? 0,
      notes: notes.map((note) => ({ ...note, active: !isInactive, isMetadata: true })),
    };
    // An empty page before the end would come again for ever.
    const isEnd = offset >= total || notes.length === 0;
    // At the end the stored position is at least the total. If an empty page comes at 480 of 500,
    // 500 is stored; if 510 notes came, 510.
    await convertSyncChunk(trc, params, chunk, isEnd ? Math.max(offset, total) : offset);
    // Goes into the filter of the next request. It is kept only in memory, so a resumed walk makes
    // its first request without it.
    searchContextBytes = page.searchContextBytes;
    logger.debug(`findNotesMetadata ${offset}/${total}`, {
      fetch: fetched - start,
      convert: steadyNow() - fetched,
    });
    await params.setProgress?.(trc, isEnd ? 1 : offset / total);
    if (isEnd) return;
  }
}

const countPath = ({ syncContext }: SyncParams) => [syncContext, 'noteCount'];
export async function syncNoteCount(trc: Trace, params: SyncParams): Promise<number> {
  const { thriftComm, auth, syncEngine } = params;
  const utilityStore = thriftComm.getUtilityStore(auth.urls.utilityUrl);
  // Asks for zero notes with an empty spec, because only the total is needed.
  const count = async (inactive: boolean) =>
    (await utilityStore.findNotesMetadataForKib(trc, auth.token, { inactive }, 0, 0, {})).totalNotes ?? 0;
  const [active, inTrash] = await Promise.all([count(false), count(true)]);
  const totalNotes = active + inTrash;
  logger.info('Total notes in account', totalNotes);
  // Runs only once both counts have arrived. If either request fails, the stored total stays as it
  // was.
  await syncEngine.transact(trc, 'updateNoteCounts', (tx) =>
    tx.replaceSyncState(trc, countPath(params), { totalNotes }),
  );
  return totalNotes;
}
/**
 * Reads what `syncNoteCount` stored last, without asking the service. A result of 0 can also mean
 * that nothing has been counted yet.
 */
export async function getTotalNotesInAccount(trc: Trace, params: SyncParams): Promise<number> {
  const storage = params.syncEngine.graphStorage;
  return (await storage.getSyncState<{ totalNotes: number }>(trc, null, countPath(params)))?.totalNotes ?? 0;
}

export async function syncCurrentNoteSnippets(trc: Trace, params: SyncParams): Promise<void> {
  const { thriftComm, auth, syncEngine, setProgress } = params;
  const { noteGuids } = await getInitialSnippetsToFetch(trc, params);
  // The guids are those that `syncAllNotesMetadata` collected through
  // `updateInitialSnippetsToFetch`. `transact` is wrapped in a function so that it is still called
  // on the engine.
  await fetchAndCacheSnippets(
    trc,
    thriftComm,
    auth,
    noteGuids,
    (t, name, body) => syncEngine.transact(t, name, body),
    setProgress,
  );
}
