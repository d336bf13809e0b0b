/** Fetches the changes of a note store, from the last one that the graph has up to the newest. */
import { AuthError } from '../../core/errors';
import type { Trace } from '../../core/trace';
import {
  TBusinessUserStatus,
  type TClientSyncRateConfig,
  type TSyncChunkFilter,
  type TSyncState,
} from '../../protocol/service';
import {
  CoreEntityTypes,
  PERSONAL_USER_CONTEXT,
  PERSONAL_USER_REF,
  VAULT_USER_CONTEXT,
} from '../contracts/constants';
import type { GraphTransaction, NodeRecord, NodeRef } from '../contracts/graph';
import { EmptySyncStateWithTurbo } from '../contracts/syncConstants';
import { type AccountCounts, updateAccountLimitsNode } from '../convert/limits';
import { ProfileConverter, profileFromUserProfile } from '../convert/people';
import { holdAlone, holdOwn, lastCommon } from '../convert/returns';
import { CHUNK_TYPES, convertSyncChunk, giveWay, processSyncUpdates } from './chunks';
import {
  checkIfSyncAvailable,
  getConverterParamsFromSyncParams,
  getLocalSyncState,
  hasRemoteValueChanged,
  interruptible,
  updateSyncRate,
} from './state';
import type { SyncParams } from './types';
import { settleUnreadable, unreadableBefore } from './unreadable';

export const SYNC_CHUNK_MAX_ENTRIES = 255;

interface NoteStoreSyncState extends Required<import('../contracts/syncConstants').LocalSyncState> {
  userLastUpdated: number | null;
  businessUsersUpdateCount: number | null;
  showChoiceScreen: boolean | null;
  currentDevicesUsed: number | null;
  uploaded: number | null;
  /** The runs of the service as they were known at the last visit. */
  runs?: TSyncState['runs'];
  /** Containers whose older content is still to be fetched. */
  catchup?: NodeRef[] | null;
  /** Everything is to be fetched again, once it is known that the service has lost nothing. */
  isOutdated?: boolean;
}
export const EmptyNoteStoreSyncState: Readonly<NoteStoreSyncState> = Object.freeze({
  ...EmptySyncStateWithTurbo,
  userLastUpdated: null,
  businessUsersUpdateCount: null,
  showChoiceScreen: null,
  currentDevicesUsed: null,
  uploaded: null,
});

const only = (...flags: (keyof TSyncChunkFilter)[]): Readonly<TSyncChunkFilter> =>
  Object.freeze(Object.fromEntries(flags.map((flag) => [flag, true])));
const NOTES = [
  'includeSharedNotes',
  'includeNotes',
  'includeNoteResources',
  'includeNoteAttributes',
] as const;
const CONTAINERS = [
  'includePreferences',
  'includeExpunged',
  'includeNotebooks',
  'includeLinkedNotebooks',
  'includeTags',
] as const;
const SPACES = ['includeWorkspaces', 'includeWorkspacesContent'] as const;
export const PERSONAL_BOOTSTRAP_FILTER = only(...CONTAINERS, 'includeSearches');
export const VAULT_BOOTSTRAP_FILTER = only(...CONTAINERS, ...SPACES);
export const PERSONAL_FULL_SYNC_FILTER = only(...CONTAINERS, 'includeSearches', ...NOTES);
export const VAULT_FULL_SYNC_FILTER = only(...CONTAINERS, ...SPACES, ...NOTES);
export const NOTES_ONLY_FILTER = only(...NOTES, 'includeWorkspacesContent');
const CATCHUP_FILTER = only(...NOTES, 'includeTags', 'includeNotebooks', 'includeWorkspacesContent');

// ---------------------------------------------------------------------------------------------- the account's values

type Update = (tx: GraphTransaction) => Promise<unknown>;
async function updateUser(trc: Trace, params: SyncParams, userLastUpdated: number): Promise<void> {
  const { syncEngine, thriftComm, auth, isVault, syncStatePath } = params;
  if (!syncStatePath) return;
  const userStore = thriftComm.getUserStore(auth.urls.userStoreUrl);
  const user = await interruptible(params, userStore.getUser(trc, auth.token));
  if (user.id !== auth.userID) throw new AuthError('USER_CHANGED', auth.token);
  await syncEngine.transact(trc, 'updateUser', async (tx) => {
    await syncEngine.updateUser(trc, tx, user, isVault, auth);
    await tx.updateSyncState(trc, syncStatePath, { userLastUpdated });
  });
}
async function updateBusinessUsers(trc: Trace, params: SyncParams, count: number): Promise<void> {
  const { syncEngine, thriftComm, auth, syncContext, syncStatePath } = params;
  if (!syncStatePath) return;
  const userStore = thriftComm.getUserStore(auth.urls.userStoreUrl);
  const statuses = [TBusinessUserStatus.ACTIVE, TBusinessUserStatus.DEACTIVATED];
  const users = await interruptible(params, userStore.listBusinessUsers(trc, auth.token, { statuses }));
  const profiles = users.map((user) => profileFromUserProfile(user, true));
  await syncEngine.transact(trc, 'updateBusinessUsers', async (tx) => {
    const converterParams = await getConverterParamsFromSyncParams(trc, tx, params);
    await processSyncUpdates(trc, converterParams, syncContext, ProfileConverter, null, 0, profiles);
    await tx.updateSyncState(trc, syncStatePath, { businessUsersUpdateCount: count });
  });
}
async function store(
  trc: Trace,
  params: SyncParams,
  name: string,
  fields: object,
  also: Update,
): Promise<void> {
  const { syncEngine, syncStatePath } = params;
  if (!syncStatePath) return;
  await syncEngine.transact(trc, name, async (tx) => {
    await tx.updateSyncState(trc, syncStatePath, { ...fields });
    await also(tx);
  });
}
const updateLimits =
  (trc: Trace, params: SyncParams, counts: AccountCounts): Update =>
  (tx) =>
    updateAccountLimitsNode(
      trc,
      { graphTransaction: tx },
      params.isVault ? VAULT_USER_CONTEXT : PERSONAL_USER_CONTEXT,
      counts,
    );

/**
 * If the service was started anew, it may have been put back to a backup and have a different history since. Everything that
 * this device has from after the last common change gets a lower version than any new change of the service. The next chunks
 * bring all of it that isn't lost. Until then, such notes count as being only on this device.
 */
async function followRuns(
  trc: Trace,
  params: SyncParams,
  { runs: known, lastUpdateCount, isOutdated }: NoteStoreSyncState,
  remote: TSyncState,
): Promise<void> {
  const { runs, updateCount } = remote;
  const common = Math.min(updateCount ?? 0, known && runs ? lastCommon(known, runs) : lastUpdateCount);
  const isNewRun = runs && Object.keys(runs).some((run) => known?.[run] === undefined);
  if (common >= lastUpdateCount && !isNewRun) {
    const start = { lastUpdateCount: 0, isOutdated: false };
    if (isOutdated) await store(trc, params, 'fetchAgain', start, async () => {});
    return;
  }
  // The present run has no end.
  if (isNewRun) params.syncEngine.di.onServiceRun(Object.keys(runs).sort((a, b) => runs[b]! - runs[a]!)[0]!);
  if (params.syncContext === PERSONAL_USER_CONTEXT)
    await params.syncEngine.transact(trc, 'holdOwn', (tx) =>
      holdOwn(trc, tx, remote, common, lastUpdateCount),
    );
  const position = { lastUpdateCount: Math.min(common, lastUpdateCount), runs };
  const isFirstVisit = !known && common >= lastUpdateCount;
  const hold = async () => {
    const unsure = isFirstVisit ? [] : await laterThan(params, common);
    await store(trc, params, 'followRuns', position, async (tx) => {
      for (const node of unsure) await holdAlone(trc, tx, params.syncContext, node, common);
    });
  };
  await hold();
  // Answers to changes may have arrived meanwhile. Later ones see that the runs have changed.
  await hold();
}
async function laterThan(
  { syncEngine: { graphStorage }, syncContext }: SyncParams,
  version: number,
): Promise<NodeRecord[]> {
  const later: NodeRecord[] = [];
  for (const nodes of graphStorage.laterThan(syncContext, version)) {
    later.push(...nodes.filter(({ type }) => CHUNK_TYPES.some((each) => each === type)));
    await giveWay();
  }
  return later;
}

export async function syncNoteStoreState(
  trc: Trace,
  params: SyncParams,
  isCatchup: boolean,
): Promise<number> {
  const { thriftComm, auth, isVault, personalAuth } = params;
  const noteStore = thriftComm.getNoteStore(auth.urls.noteStoreUrl);
  const remote = await interruptible(params, noteStore.getSyncState(trc, auth.token));
  const updateCount = remote.updateCount ?? 0;
  if (isCatchup) return updateCount;
  const local = await getLocalSyncState(trc, params, EmptyNoteStoreSyncState);
  await followRuns(trc, params, local, remote);
  if (remote.clientSyncRateConfig)
    await updateSyncRate(trc, params, remote.clientSyncRateConfig as TClientSyncRateConfig, local);
  if (hasRemoteValueChanged(remote.userLastUpdated, local.userLastUpdated, 'GT'))
    await updateUser(trc, params, remote.userLastUpdated!);
  if (hasRemoteValueChanged(remote.businessUsersUpdateCount, local.businessUsersUpdateCount, 'GT'))
    await updateBusinessUsers(trc, params, remote.businessUsersUpdateCount!);
  const { showChoiceScreen, uploaded, currentDevicesUsed } = remote;
  if (hasRemoteValueChanged(showChoiceScreen, local.showChoiceScreen))
    await store(trc, params, 'showChoiceScreen', { showChoiceScreen }, (tx) =>
      tx.setNodeCachedField(trc, PERSONAL_USER_REF, 'showChoiceScreen', showChoiceScreen, {}),
    );
  // For members of a business the limits of the business account apply.
  if (!isVault && personalAuth.vaultAuth) return updateCount;
  if (hasRemoteValueChanged(uploaded, local.uploaded))
    await store(
      trc,
      params,
      'updateUploadedBytes',
      { uploaded },
      updateLimits(trc, params, { userUploadedAmount: uploaded! }),
    );
  if (hasRemoteValueChanged(currentDevicesUsed, local.currentDevicesUsed))
    await store(
      trc,
      params,
      'updateCurrentDevicesUsed',
      { currentDevicesUsed },
      updateLimits(trc, params, { userDeviceCount: currentDevicesUsed! }),
    );
  return updateCount;
}

// ---------------------------------------------------------------------------------------------- the walk

/** Asks again for objects that an earlier version of the app couldn't read: this one may be able to. */
async function askAgain(trc: Trace, params: SyncParams, filter: Readonly<TSyncChunkFilter>): Promise<void> {
  const { thriftComm, auth, syncContext, syncEngine } = params;
  const { build } = syncEngine.di;
  if (!build) return;
  const start = Date.now();
  const missing = await unreadableBefore(trc, syncEngine.graphStorage, syncContext, build);
  if (!missing) return;
  const noteStore = thriftComm.getNoteStore(auth.urls.noteStoreUrl);
  for (const { usn } of missing) {
    const question = noteStore.getFilteredSyncChunk(trc, auth.token, usn - 1, 1, filter);
    await convertSyncChunk(trc, params, await interruptible(params, question));
  }
  await syncEngine.transact(trc, 'askAgain', (tx) =>
    settleUnreadable(trc, tx, missing, { syncContext, build, since: start }),
  );
}

/** Returns the containers that are new in a business and have older contents, which are not among these changes. */
export async function syncNoteStoreChunks(
  trc: Trace,
  params: SyncParams,
  filter: Readonly<TSyncChunkFilter>,
  isCatchup: boolean,
): Promise<NodeRef[]> {
  await params.yieldCheck;
  const { thriftComm, auth, isVault, syncStatePath, personalUserID } = params;
  const noteStore = thriftComm.getNoteStore(auth.urls.noteStoreUrl);
  if (!isCatchup) await askAgain(trc, params, filter);
  let remoteCount = await syncNoteStoreState(trc, params, isCatchup);
  const local = await getLocalSyncState(trc, params, EmptyNoteStoreSyncState);
  let afterUSN = local.lastUpdateCount;
  const isCollecting = isVault && afterUSN > 0 && !isCatchup;
  // Stored together with the position: after a restart, the changes that named these containers aren't fetched again.
  const catchup = isCatchup ? [] : [...(local.catchup ?? [])];
  const collect = (id: string | null | undefined, type: string) => {
    if (id && !catchup.some((ref) => ref.id === id)) catchup.push({ id, type });
  };
  for (;;) {
    await params.yieldCheck;
    const isMore = syncStatePath
      ? await checkIfSyncAvailable(trc, params, EmptyNoteStoreSyncState, remoteCount)
      : remoteCount > afterUSN;
    if (!isMore) break;
    const chunk = await interruptible(
      params,
      noteStore.getFilteredSyncChunk(trc, auth.token, afterUSN, SYNC_CHUNK_MAX_ENTRIES, filter),
    );
    if (typeof chunk.updateCount === 'number') remoteCount = chunk.updateCount;
    const high = chunk.chunkHighUSN;
    // A service that was restored from a backup may number its chunks below what was asked for, or not at all. Go on
    // from its newest change then: the same question would get the same answer for ever.
    afterUSN = typeof high === 'number' && high > afterUSN && high <= remoteCount ? high : remoteCount;
    if (isCollecting) {
      for (const { workspace } of chunk.workspaces ?? []) collect(workspace?.guid, CoreEntityTypes.Workspace);
      for (const { guid, contact } of chunk.notebooks ?? [])
        if (contact?.id !== personalUserID) collect(guid, CoreEntityTypes.Notebook);
    }
    await convertSyncChunk(trc, params, chunk, afterUSN, catchup.length ? { catchup } : {});
    await params.setProgress?.(trc, remoteCount ? afterUSN / remoteCount : 1);
  }
  const isSpace = ({ type }: NodeRef) => type === CoreEntityTypes.Workspace;
  return [...catchup.filter(isSpace), ...catchup.filter((ref) => !isSpace(ref))];
}
/** Call it once these containers are fetched, or are part of a stored activity. */
export const forgetCatchup = async (
  trc: Trace,
  tx: GraphTransaction,
  { syncStatePath }: SyncParams,
): Promise<void> => {
  if (syncStatePath) await tx.updateSyncState(trc, syncStatePath, { catchup: null });
};

export const syncForward = (trc: Trace, params: SyncParams): Promise<NodeRef[]> =>
  syncNoteStoreChunks(
    trc,
    params,
    params.isVault ? VAULT_FULL_SYNC_FILTER : PERSONAL_FULL_SYNC_FILTER,
    false,
  );

/** Fetches the complete contents of these containers. */
export async function syncCatchup(trc: Trace, params: SyncParams, refs: readonly NodeRef[]): Promise<void> {
  const of = (type: string) => refs.filter((ref) => ref.type === type).map((ref) => ref.id);
  const workspaceGuids = of(CoreEntityTypes.Workspace);
  const notebookGuids = of(CoreEntityTypes.Notebook);
  if (workspaceGuids.length)
    await syncNoteStoreChunks(
      trc,
      params,
      { ...CATCHUP_FILTER, includeWorkspaces: true, workspaceGuids },
      true,
    );
  if (notebookGuids.length)
    await syncNoteStoreChunks(trc, params, { ...CATCHUP_FILTER, notebookGuids }, true);
}
