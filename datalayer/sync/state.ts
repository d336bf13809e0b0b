/** Where each step of synchronization stands, and the small operations that all steps share. */
import { withError } from '../../core/promises';
import type { Trace } from '../../core/trace';
import { QDRS_SNIPPETS_NOTES_MAX, type TClientSyncRateConfig } from '../../protocol/service';
import { CoreEntityTypes } from '../contracts/constants';
import type { GraphTransaction, NodeRecord, NodeRef } from '../contracts/graph';
import type { LocalSyncState } from '../contracts/syncConstants';
import { makeConverterParams } from '../convert/params';
import type { ConverterParams } from '../convert/types';
import { highestPrivilege, MembershipPrivilege } from '../model/types/membership';
import {
  type AdaptiveDownsyncType,
  SyncActivityType,
  type SyncEngineAccess,
  type SyncParams,
  type SyncProgressType,
} from './types';

/**
 * The limit for the whole stored list, not for one call of `updateInitialSnippetsToFetch`.
 */
export const MAX_INITIAL_SNIPPETS_TO_FETCH = 2 * QDRS_SNIPPETS_NOTES_MAX;
export const NOTES_SYNC_STATE_PATH = 'backgroundNotes';
export const SYNC_TYPE_SYNC_STATE_PATH = ['SyncType'] as const;
export const INITIAL_DOWNSYNC_PROGRESS_TABLE = 'InitialSyncProgress';
export const BACKGROUND_SYNC_PROGRESS_TABLE = 'BackgroundSyncProgress';
export const CONTENT_SYNC_PROGRESS_TABLE = 'ContentFetchSyncProgress';
/** The ephemeral table in which the manager keeps its flags. */
export const SYNC_FLAGS = 'SyncManager';
export const QUEUE_LOADED = 'queueLoaded';
/** Set while notes for offline use can't be stored. */
export const STORAGE_FULL = 'storageFull';

/**
 * Reading can also write: if nothing is stored at the path, `empty` is stored and returned.
 * Without a `syncStatePath`, storage isn't touched at all. Inside a transaction, pass its `tx`,
 * which then serves for the read as well as for the write.
 */
export async function getLocalSyncState<T extends LocalSyncState>(
  trc: Trace,
  { syncStatePath, syncEngine }: Pick<SyncParams, 'syncStatePath' | 'syncEngine'>,
  empty: Readonly<T>,
  tx?: GraphTransaction | null,
): Promise<Readonly<T>> {
  if (!syncStatePath) return empty;
  const stored = await (tx ?? syncEngine.graphStorage).getSyncState<T>(trc, null, syncStatePath);
  if (stored) return stored;
  return syncEngine.transact(
    trc,
    'initSyncState',
    async (t) => {
      // Another run may have stored a position meanwhile, which must not get lost.
      const present = await t.getSyncState<T>(trc, null, syncStatePath);
      if (!present) await t.replaceSyncState(trc, syncStatePath, empty);
      return present ?? empty;
    },
    tx,
  );
}

export async function checkIfSyncAvailable(
  trc: Trace,
  params: SyncParams,
  empty: Readonly<LocalSyncState>,
  remoteCount: number | null | undefined,
): Promise<boolean> {
  // The first check of a path stores `empty` as a side effect. With a stored count of 40, a remote
  // count of 41 or 38 gives true and 40 gives false. A missing remote count gives false.
  const { lastUpdateCount } = await getLocalSyncState(trc, params, empty);
  // A lower count is news, too: the service has been restored from a backup.
  return typeof remoteCount === 'number' && remoteCount !== lastUpdateCount;
}

/**
 * A missing remote value is no news, whereas a missing local one makes any remote value a change.
 * For remote 5 and local 7, 'NEQ' gives true and 'GT' gives false. 'GT' is meant for numbers, as
 * the casts show.
 */
export function hasRemoteValueChanged(remote: unknown, local: unknown, mode: 'NEQ' | 'GT' = 'NEQ'): boolean {
  if (remote == null) return false;
  if (local == null) return true;
  return mode === 'NEQ' ? remote !== local : mode === 'GT' && (remote as number) > (local as number);
}

/** Stores how often the service wants to be asked. */
export async function updateSyncRate(
  trc: Trace,
  { syncEngine, syncStatePath, syncContext }: SyncParams,
  config: TClientSyncRateConfig,
  local: LocalSyncState,
): Promise<void> {
  // Collects only what differs from `local`. The interval goes to the sync state alone, the two
  // buffers to the sync state and to the metadata of the context.
  const state: Record<string, unknown> = {};
  const metadata: Record<string, unknown> = {};
  if (hasRemoteValueChanged(config.syncStateIntervalMillis, local.syncInterval))
    state.syncInterval = config.syncStateIntervalMillis;
  const buffers = {
    turboSyncNoteIdleUpdateBuffer: config.updateNoteWhenIdleForMillis,
    turboSyncNoteEditUpdateBuffer: config.updateNoteDuringEditIntervalMillis,
  } as const;
  for (const [name, value] of Object.entries(buffers))
    if (hasRemoteValueChanged(value, local[name as keyof typeof buffers]))
      state[name] = metadata[name] = value;
  // Checking `state` is enough, because `metadata` gets no value that `state` doesn't get too. If
  // the service repeats its known rates, no transaction is started.
  if (!syncStatePath || Object.keys(state).length === 0) return;
  await syncEngine.transact(trc, 'updateTurboSyncValues', async (tx) => {
    await tx.updateSyncState(trc, syncStatePath, state);
    await tx.updateSyncContextMetadata(trc, syncContext, metadata);
  });
}

/**
 * One record at `SYNC_TYPE_SYNC_STATE_PATH` for all contexts. The fields are optional because
 * callers of `updateSyncType` pass only those that they want to set.
 */
export interface SyncTypeRecord {
  syncProgressType?: SyncProgressType;
  adaptiveDownsyncType?: AdaptiveDownsyncType;
  /** A first download has brought the first part of the chat, and the rest is still to come. */
  isChatComing?: boolean;
}
export const updateSyncType = (
  trc: Trace,
  syncEngine: SyncEngineAccess,
  fields: SyncTypeRecord,
  tx?: GraphTransaction | null,
): Promise<void> =>
  syncEngine.transact(
    trc,
    'updateSyncType',
    (t) => t.updateSyncState(trc, SYNC_TYPE_SYNC_STATE_PATH, { ...fields }),
    tx,
  );
/**
 * A missing record or field counts as false.
 */
export const isChatComing = async (trc: Trace, { graphStorage }: SyncEngineAccess): Promise<boolean> =>
  (await graphStorage.getSyncState<SyncTypeRecord>(trc, null, SYNC_TYPE_SYNC_STATE_PATH))?.isChatComing ===
  true;
export const updateSyncProgressType = (
  trc: Trace,
  syncEngine: SyncEngineAccess,
  syncProgressType: SyncProgressType,
  tx?: GraphTransaction | null,
): Promise<void> => updateSyncType(trc, syncEngine, { syncProgressType }, tx);
/**
 * Stops showing the progress of an activity. A first download that it was part of stays visible until its last step.
 */
export async function leaveSyncProgressType(trc: Trace, syncEngine: SyncEngineAccess): Promise<void> {
  const { graphStorage, syncManager } = syncEngine;
  // The activity that completes the first download serves as the sign that the download is still
  // going on.
  const isDownloading = syncManager.findActivity(trc, SyncActivityType.InitialDownsyncCompleteActivity);
  const type = isDownloading ? 'INITIAL_DOWNSYNC' : 'NONE';
  const shown = await graphStorage.getSyncState<SyncTypeRecord>(trc, null, SYNC_TYPE_SYNC_STATE_PATH);
  // A missing record counts as 'NONE', so nothing is written when there is nothing to change.
  if ((shown?.syncProgressType ?? 'NONE') !== type) await updateSyncProgressType(trc, syncEngine, type);
}
export async function clearSyncProgress(trc: Trace, syncEngine: SyncEngineAccess): Promise<void> {
  // Clear the type first: a download without any progress would look as if it had just begun.
  await updateSyncProgressType(trc, syncEngine, 'NONE');
  await syncEngine.transactEphemeral(trc, 'clearInitialSyncProgressTable', (tx) =>
    tx.clearTable(trc, INITIAL_DOWNSYNC_PROGRESS_TABLE),
  );
}

// ---------------------------------------------------------------------------------------------- snippets, privilege

const snippetsPath = ({ syncContext }: SyncParams) => [syncContext, 'snippetsFetch'];
/**
 * Returns a copy of the list, which callers may change without touching the stored one. It is
 * empty if nothing has been stored.
 */
export async function getInitialSnippetsToFetch(
  trc: Trace,
  params: SyncParams,
): Promise<{ noteGuids: string[] }> {
  const storage = params.syncEngine.graphStorage;
  const stored = await storage.getSyncState<{ noteGuids: string[] }>(trc, null, snippetsPath(params));
  return { noteGuids: [...(stored?.noteGuids ?? [])] };
}
/**
 * Adds to the stored list until it is full. If two places are left and three new guids come, the
 * first two are stored and the third is dropped without an error. Guids that are already stored
 * take no place.
 */
export async function updateInitialSnippetsToFetch(
  trc: Trace,
  params: SyncParams,
  guids: readonly string[],
): Promise<void> {
  const wanted = new Set((await getInitialSnippetsToFetch(trc, params)).noteGuids);
  let isOffered = false;
  for (const guid of guids) {
    if (wanted.size >= MAX_INITIAL_SNIPPETS_TO_FETCH) break;
    wanted.add(guid);
    // Also set for a guid that was there already, so a call with nothing but duplicates still
    // stores the list again. Only an empty `guids` or a full list skips the write.
    isOffered = true;
  }
  if (!isOffered) return;
  await params.syncEngine.transact(trc, 'updateSnippetsSyncState', (tx) =>
    tx.replaceSyncState(trc, snippetsPath(params), { noteGuids: [...wanted] }),
  );
}

type IsCounted = (membership: NodeRecord) => boolean;
/**
 * Stores the highest privilege among the counted memberships. Reading and writing come in as
 * functions, so it doesn't depend on `SyncParams`.
 */
export async function updateSyncContextPrivilegeImpl(
  trc: Trace,
  parent: NodeRef,
  syncContext: string,
  memberships: (parent: NodeRef) => Promise<readonly (NodeRecord<'Membership'> | null)[]>,
  transact: SyncEngineAccess['transact'],
  isCounted: IsCounted,
): Promise<void> {
  // The lowest result: if no membership counts, the context gets READ.
  let privilege: MembershipPrivilege = MembershipPrivilege.READ;
  for (const membership of await memberships(parent)) {
    if (!membership || !isCounted(membership)) continue;
    privilege = highestPrivilege(privilege, membership.NodeFields.privilege);
    // Nothing ranks above MANAGE, so the other memberships can't change the result.
    if (privilege === MembershipPrivilege.MANAGE) break;
  }
  await transact(trc, 'updateSyncContext', (tx) =>
    tx.updateSyncContextMetadata(trc, syncContext, { privilege }),
  );
}
export function updateSyncContextPrivilege(
  trc: Trace,
  { syncEngine, syncContext }: SyncParams,
  parent: NodeRef,
  isCounted: IsCounted,
): Promise<void> {
  const storage = syncEngine.graphStorage;
  const type = CoreEntityTypes.Membership;
  const memberships = async () => {
    // The query tells which memberships there are, and their fields are then loaded in one batch.
    // Entries may be null, which the loop in `updateSyncContextPrivilegeImpl` skips.
    const found = await storage.queryGraph(trc, null, type, 'MembershipsForMeInParent', { parent });
    const ids = found.map(({ id }) => id);
    return ids.length ? storage.batchGetNodes(trc, null, type, ids) : [];
  };
  // Calls `transact` on the engine. Passed on its own, the method would lose its `this`.
  const transact: SyncEngineAccess['transact'] = (...given) => syncEngine.transact(...given);
  return updateSyncContextPrivilegeImpl(trc, parent, syncContext, memberships, transact, isCounted);
}

// ---------------------------------------------------------------------------------------------- for steps

export const getConverterParamsFromSyncParams = (
  trc: Trace,
  graphTransaction: GraphTransaction,
  { personalUserID, vaultUserID, localSettings, offlineContentStrategy }: SyncParams,
): Promise<ConverterParams> =>
  makeConverterParams({
    trc,
    graphTransaction,
    personalUserId: personalUserID,
    vaultUserId: vaultUserID,
    localSettings,
    offlineContentStrategy,
  });

/** Waits for a service call, but throws as soon as the activity is aborted. */
export async function interruptible<T>(
  params: { readonly yieldCheck?: Promise<void>; readonly signal: AbortSignal },
  pending: Promise<T>,
): Promise<T> {
  const { signal } = params;
  // Makes a failure a value with `err`. A call that fails after the wait was given up thus leaves
  // no unhandled rejection.
  const call = withError(pending);
  let interrupt = () => {};
  // Resolves without a value, by which the code below tells an abort from an outcome of the call.
  const interruption = new Promise<void>((resolve) => {
    interrupt = resolve;
  });
  // A signal that was aborted earlier fires no event any more, so the listener alone would miss
  // it.
  if (signal.aborted) interrupt();
  signal.addEventListener('abort', interrupt);
  try {
    const outcome = await Promise.race([call, interruption]);
    // Rejects after an abort.
    await params.yieldCheck;
    // After an abort this is reached only if `yieldCheck` is absent or didn't reject. Then the
    // call is awaited after all.
    const { err, data } = outcome ?? (await call);
    if (err) throw err;
    return data as T;
  } finally {
    // The signal can outlive this call. Without the removal, each call made under it would leave a
    // listener behind.
    signal.removeEventListener('abort', interrupt);
  }
}
