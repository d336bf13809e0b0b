/** The progress of the account's download, and the switches that the user has for synchronization. */
import type { Schema } from '../../core/fieldTypes';
import { logAndDiscardError } from '../../core/logger';
import type { Watcher } from '../contracts/graph';
import type { ResolverContext, ResolverEntry } from '../contracts/plugins';
import { GenericMutationResult } from '../engine/surface/results';
import { type ArgsOf, always, enumType, operation, schemaToGraphQLType } from '../engine/surface/types';
import type { SyncProgressRecord } from '../sync/activity';
import {
  BACKGROUND_SYNC_PROGRESS_TABLE,
  CONTENT_SYNC_PROGRESS_TABLE,
  INITIAL_DOWNSYNC_PROGRESS_TABLE,
  QUEUE_LOADED,
  STORAGE_FULL,
  SYNC_FLAGS,
  SYNC_TYPE_SYNC_STATE_PATH,
  type SyncTypeRecord,
} from '../sync/state';
import type { SyncEngine } from '../sync/syncEngine';
import {
  AdaptiveDownsyncType,
  SyncActivityPriority,
  SyncActivityType,
  SyncProgressType,
} from '../sync/types';

/** The sync engine of the current account. */
export type CurrentSync = () => SyncEngine | undefined;

// The two names registered here are the ones that the SyncState schema below refers to for its
// enum fields.
enumType('AdaptiveDownsyncType', ['NONE', ...Object.values(AdaptiveDownsyncType)]);
enumType('SyncProgressType', Object.values(SyncProgressType));
/**
 * The fields with a question mark may be missing. The resolver relies on that when there is no
 * state to report and returns just the two enum fields.
 */
const SyncStateResult = schemaToGraphQLType(
  {
    progressPercent: 'number?',
    backgroundProgressPercent: 'number?',
    contentFetchSyncProgressPercent: 'number?',
    adaptiveDownsyncType: ['NONE', ...Object.values(AdaptiveDownsyncType)],
    syncProgressType: Object.values(SyncProgressType),
    isStorageFull: 'boolean?',
    isChatComing: 'boolean?',
  },
  'SyncState',
  true,
  false,
  { adaptiveDownsyncType: 'AdaptiveDownsyncType', syncProgressType: 'SyncProgressType' },
);

/** During these the app shows its loading screen instead of everything else. */
const FOREGROUND = new Set<SyncProgressType>(['INITIAL_DOWNSYNC', 'DB_MIGRATION', 'REINDEXING']);

/** Returns exactly 100 only when everything is done, since callers wait for that. */
function percentOf(records: Iterable<SyncProgressRecord>): number {
  // Weighs each record by its size: half of 200 and all of 100 make 200 of 300, which gives 66.
  let done = 0;
  let total = 0;
  for (const { percentComplete, totalSize } of records) {
    done += percentComplete * totalSize;
    total += totalSize;
  }
  // No records, or only records of size zero, count as done, because 0 >= 0. Anything unfinished
  // is rounded down and held at 99, so that 99.9 percent, or a division that rounds up to 100,
  // can't look like the end.
  return done >= total ? 100 : Math.min(99, Math.floor((100 * done) / total));
}

/**
 * Gathers the state from three places: flags and progress records from the ephemeral state, the
 * kind of synchronization from the graph storage, and pending work from the sync manager. The
 * watcher goes along with the reads of the first two, but the questions to the sync manager don't
 * take it.
 */
async function readSyncState(engine: SyncEngine, { trc }: ResolverContext, watcher: Watcher | null) {
  const { ephemeralState, graphStorage, syncManager } = engine;
  const isLoaded = (await ephemeralState.getValue(trc, watcher, SYNC_FLAGS, QUEUE_LOADED)) === true;
  // Null makes the resolver answer with NONE for both types and no percentages, so a queue that
  // isn't loaded isn't mistaken for finished work.
  if (!isLoaded) return null;
  const stored = await graphStorage.getSyncState<SyncTypeRecord>(trc, watcher, SYNC_TYPE_SYNC_STATE_PATH);
  const syncProgressType = stored?.syncProgressType ?? 'NONE';
  // An empty table is ambiguous. If the named activity is still to be found in the manager, or no
  // activity is named, the answer is 0. If the named activity can't be found, there is nothing
  // left to do and percentOf turns the empty table into 100.
  const percent = async (table: string, waiting: SyncActivityType | null) => {
    const records = await ephemeralState.getValues<SyncProgressRecord>(trc, watcher, table);
    // Activities create their records when the loop starts.
    if (records.size === 0 && (!waiting || syncManager.findActivity(trc, waiting))) return 0;
    return percentOf(records.values());
  };
  const { BackgroundNoteSyncActivity } = SyncActivityType;
  // Foreground and content progress are held at 99 even when all their records are complete. They
  // reach 100 only when the stored type is no longer a foreground one, or when the manager says
  // that no content needs fetching. Background progress has no such second signal and takes its
  // 100 from the records.
  return {
    progressPercent: FOREGROUND.has(syncProgressType)
      ? Math.min(99, await percent(INITIAL_DOWNSYNC_PROGRESS_TABLE, null))
      : 100,
    backgroundProgressPercent: await percent(BACKGROUND_SYNC_PROGRESS_TABLE, BackgroundNoteSyncActivity),
    contentFetchSyncProgressPercent: (await syncManager.needContentFetchSync(trc))
      ? Math.min(99, await percent(CONTENT_SYNC_PROGRESS_TABLE, null))
      : 100,
    adaptiveDownsyncType: stored?.adaptiveDownsyncType ?? 'NONE',
    syncProgressType,
    isStorageFull: (await ephemeralState.getValue(trc, watcher, SYNC_FLAGS, STORAGE_FULL)) === true,
    isChatComing: stored?.isChatComing === true,
  };
}

export function addSyncStateQueries(queries: Record<string, ResolverEntry>, current: CurrentSync): void {
  queries.SyncState = {
    type: SyncStateResult,
    ...always,
    args: {},
    async resolve(_parent, _args, context: ResolverContext) {
      const { trc, watcher, multiUserProvider } = context;
      // Depend on the current user, since every account has its own state.
      await multiUserProvider.getCurrentUserID(trc, watcher);
      // Asked for only after the user has been looked up, and on every call, so the engine isn't
      // one remembered from when the queries were set up.
      const engine = current();
      const state = engine && (await readSyncState(engine, context, watcher));
      return state ?? { adaptiveDownsyncType: 'NONE', syncProgressType: 'NONE' };
    },
  };
}

export function addSyncStateMutators(mutators: Record<string, ResolverEntry>, current: CurrentSync): void {
  // Wraps an action on the current engine as a mutation. Without an engine the action doesn't run
  // and success is false. An action that returns undefined counts as successful, so only an
  // explicit false reports failure, while an exception passes through to the caller.
  const entry = <const S extends Schema>(
    args: S,
    run: (engine: SyncEngine, context: ResolverContext, args: ArgsOf<S>) => Promise<boolean | undefined>,
  ): ResolverEntry =>
    operation(GenericMutationResult, args, async (given, context) => {
      const engine = current();
      return { success: engine ? ((await run(engine, context, given)) ?? true) : false };
    });
  // StartSync and PauseSync set the same switch to opposite values, and neither waits for any
  // download.
  mutators.StartSync = entry({}, async ({ syncManager }, { trc }) => {
    await syncManager.setPausedByApp(trc, false);
    return undefined;
  });
  mutators.PauseSync = entry({}, async ({ syncManager }, { trc }) => {
    await syncManager.setPausedByApp(trc, true);
    return undefined;
  });
  mutators.ForceDownsync = entry(
    { wait: 'boolean?', flushMutations: 'boolean?', waitForRoundtrip: 'boolean?' },
    async ({ syncManager }, { trc, db }, given) => {
      syncManager.di.askAgain?.();
      // Awaited before the download is queued, so the flush has ended by the time the activity is
      // added. If the flush throws, no download is started.
      if (given.flushMutations) await db?.flushRemoteMutations();
      const activity = syncManager.getImmediateIncrementalSync(trc, false, SyncActivityPriority.IMMEDIATE);
      const run = syncManager.addImmediateActivity(trc, activity);
      // Either flag makes the mutation wait and report the activity's own result. With neither, it
      // answers success at once and a later failure is only logged.
      if (given.wait || given.waitForRoundtrip) return run;
      void logAndDiscardError(run, 'The forced download failed');
      return undefined;
    },
  );
  mutators.CancelImmediateNotesDownsync = entry({}, async ({ syncManager }, { trc }) => {
    await syncManager.abortActivityByType(trc, SyncActivityType.NotesFetchActivity);
    return undefined;
  });
  // Uses operation directly because its result is needsSync rather than success. A missing engine
  // therefore gives the same answer as having nothing to fetch.
  mutators.ImmediateNotesDownsync = operation(
    schemaToGraphQLType({ needsSync: 'boolean' }, 'ImmediateNotesDownsyncResult', false),
    { notesPerFetch: 'int?', maxNotes: 'int?', wait: 'boolean?' },
    async (given, { trc }) => {
      const manager = current()?.syncManager;
      // Limits that were left out become null. The same object goes to the check and to the run,
      // so both judge by the same limits.
      const args = { notesPerFetch: given.notesPerFetch ?? null, maxNotes: given.maxNotes ?? null };
      if (!manager || !(await manager.needImmediateNotesDownsync(trc, args))) return { needsSync: false };
      const run = manager.immediateNotesDownsync(trc, args);
      // When waiting, the answer is what the run returns. Otherwise it is true straight away,
      // since the check above has just found that notes are needed.
      if (given.wait) return { needsSync: await run };
      void logAndDiscardError(run, 'The download of notes failed');
      return { needsSync: true };
    },
  );
}
