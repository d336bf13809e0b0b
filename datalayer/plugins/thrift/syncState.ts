/** How far the download is, and the user's hand on it. */
import { InvalidOperationError, NotFoundError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import {
  deletePendingOfflineNotebookSyncState,
  dropNoteContents,
  seedPendingOfflineNotebook,
  updateOfflineNbsInLocalSettings,
} from '../../convert/offline';
import { schemaToGraphQLArgs, schemaToGraphQLType } from '../../engine/surface/types';
import { CoreEntityTypes } from '../../model/constants';
import type { SyncProgressRecord } from '../../sync/activity';
import type { SyncEngine } from '../../sync/engine';
import {
  BACKGROUND_SYNC_PROGRESS_TABLE,
  CONTENT_SYNC_PROGRESS_TABLE,
  INITIAL_DOWNSYNC_PROGRESS_TABLE,
  SYNC_TYPE_SYNC_STATE_PATH,
} from '../../sync/state';
import {
  AdaptiveDownsyncType,
  SyncActivityPriority,
  SyncActivityType,
  SyncProgressType,
} from '../../sync/types';
import { validateDB } from '../requestContext';
import { GenericMutationResult } from '../results';
import { OfflineContentStrategy, type ResolverContext, type ResolverEntry } from '../types';

const logger = createLogger('vellora:sync');
type Entries = Record<string, ResolverEntry>;
/** The synchronization of the account in use. */
export type CurrentSync = () => SyncEngine | null;

/**
 * progressPercent may be null, which means that it isn't known yet. The two kinds have NONE for
 * the time when nothing has been recorded.
 */
const SyncState = schemaToGraphQLType(
  {
    progressPercent: 'number?',
    backgroundProgressPercent: 'number',
    contentFetchSyncProgressPercent: 'number',
    syncProgressType: Object.keys(SyncProgressType),
    adaptiveDownsyncType: ['NONE', ...Object.keys(AdaptiveDownsyncType)],
  },
  'SyncState',
  true,
  false,
  { syncProgressType: 'SyncProgressType', adaptiveDownsyncType: 'AdaptiveDownsyncType' },
);
/** The app stands still while one of these is under way. */
const BLOCKING: readonly string[] = ['INITIAL_DOWNSYNC', 'INCREMENTAL_SYNC', 'DB_MIGRATION', 'REINDEXING'];

/** The share of the work in that table that is done; nothing to do counts as done. */
async function fractionOf({ trc, watcher, db }: ResolverContext, table: string): Promise<number> {
  const records = await db!.storage.ephemeralState.getValues<SyncProgressRecord>(trc, watcher, table);
  let done = 0;
  let total = 0;
  for (const { totalSize, percentComplete } of records.values()) {
    // Despite its name percentComplete is a fraction from 0 to 1. It is weighted by size and
    // capped, so a record that reports too much can't make up for an unfinished one. A size of 100
    // at 0.5 and one of 300 at 1 give 350 of 400, or 0.875.
    done += totalSize * Math.min(1, percentComplete);
    total += totalSize;
  }
  // Without this check an empty table would divide 0 by 0 and yield NaN.
  return total ? done / total : 1;
}
/**
 * Rounds down, so that 100 isn't shown before the work is done: 0.875 gives 87 and 0.999 gives 99.
 */
const percent = (fraction: number) => Math.floor(fraction * 100);

export function addSyncStateQueries(queries: Entries): void {
  queries.SyncState = {
    type: SyncState,
    args: {},
    async resolve(_parent, _args, context) {
      const { trc, watcher, db } = context;
      if (!db) return null;
      const isLoaded = await db.storage.ephemeralState.getValue(trc, watcher, 'SyncManager', 'queueLoaded');
      const kind = await db.getSyncState<{
        syncProgressType?: SyncProgressType;
        adaptiveDownsyncType?: AdaptiveDownsyncType;
      }>(trc, watcher, SYNC_TYPE_SYNC_STATE_PATH);
      // As long as no kind has been recorded, both count as NONE. That isn't a blocking kind, so
      // the progress below is then 100 once the queue is loaded.
      const { syncProgressType = 'NONE', adaptiveDownsyncType = 'NONE' } = kind ?? {};
      const isBlocking = BLOCKING.includes(syncProgressType);
      // The table of the initial download matters only while the app is blocked, so it isn't read
      // otherwise.
      const initial = isBlocking ? await fractionOf(context, INITIAL_DOWNSYNC_PROGRESS_TABLE) : 1;
      // progressPercent is null until the queue is loaded. During a blocking kind it stops at 99,
      // even if the table is empty or all its records are complete, so 100 always means that the
      // app is no longer blocked. The two other values have no such limit.
      return {
        progressPercent: isLoaded ? (isBlocking ? Math.min(99, percent(initial)) : 100) : null,
        backgroundProgressPercent: percent(await fractionOf(context, BACKGROUND_SYNC_PROGRESS_TABLE)),
        contentFetchSyncProgressPercent: percent(await fractionOf(context, CONTENT_SYNC_PROGRESS_TABLE)),
        syncProgressType,
        adaptiveDownsyncType,
      };
    },
  };
}

export function addSyncStateMutators(mutators: Entries, current: CurrentSync): void {
  // Looks up the engine anew on each call, since it may have been exchanged or stopped since these
  // mutations were added. Without an engine the mutation fails, so the caller isn't told that
  // something has started.
  const managerOf = (context: ResolverContext) => {
    validateDB(context);
    const engine = current();
    if (!engine) throw new InvalidOperationError('Synchronization is not running');
    return engine.syncManager;
  };
  // Makes a mutation without arguments from a single action. It answers only after the action has
  // finished, and an error of the action becomes the error of the mutation.
  const plain = (
    work: (manager: ReturnType<typeof managerOf>, context: ResolverContext) => Promise<void>,
  ): ResolverEntry => ({
    type: GenericMutationResult,
    args: {},
    async resolve(_parent, _args, context) {
      await work(managerOf(context), context);
      return { success: true };
    },
  });
  mutators.StartSync = plain((manager, { trc }) => manager.resumeSyncing(trc));
  mutators.PauseSync = plain((manager, { trc }) => manager.pauseSyncing(trc));
  mutators.CancelImmediateNotesDownsync = plain((manager, { trc }) =>
    manager.abortActivityByType(trc, SyncActivityType.NotesFetchActivity),
  );
  mutators.ForceDownsync = {
    type: GenericMutationResult,
    args: schemaToGraphQLArgs({ wait: 'boolean?', flushMutations: 'boolean?', waitForRoundtrip: 'boolean?' }),
    async resolve(
      _parent,
      args: { wait?: boolean; flushMutations?: boolean; waitForRoundtrip?: boolean },
      context,
    ) {
      const manager = managerOf(context);
      const { trc } = context;
      // Local changes are sent before the download starts, so that what comes down can already
      // include them.
      if (args.flushMutations) await validateDB(context).flushRemoteMutations();
      const download = () =>
        manager.addImmediateActivity(
          trc,
          manager.getImmediateIncrementalSync(trc, false, SyncActivityPriority.IMMEDIATE),
        );
      // waitForRoundtrip adds a second download, which starts only when the first has succeeded.
      // If the first fails, the second is skipped and the error goes on to the lines below.
      const work = download().then(() => (args.waitForRoundtrip ? download() : undefined));
      // waitForRoundtrip implies waiting, even if wait is false. Otherwise success means only that
      // the download was started; a later failure is logged, because without the catch it would be
      // an unhandled rejection.
      if (args.wait || args.waitForRoundtrip) await work;
      else work.catch((error) => logger.warn('A download that was asked for failed', error));
      return { success: true };
    },
  };
  mutators.ImmediateNotesDownsync = {
    type: schemaToGraphQLType({ needsSync: 'boolean' }, 'ImmediateNotesDownsyncResult', false),
    args: schemaToGraphQLArgs({ notesPerFetch: 'int?', maxNotes: 'int?', wait: 'boolean?' }),
    async resolve(
      _parent,
      { wait, ...args }: { notesPerFetch?: number; maxNotes?: number; wait?: boolean },
      context,
    ) {
      const manager = managerOf(context);
      const { trc } = context;
      // Here needsSync is the answer of the finished download. Without wait it comes from a check
      // made beforehand, and the download itself goes on after the mutation has answered.
      if (wait) return { needsSync: await manager.immediateNotesDownsync(trc, args) };
      const needsSync = await manager.needImmediateNotesDownsync(trc, args);
      if (needsSync)
        manager
          .immediateNotesDownsync(trc, args)
          .catch((error) => logger.warn('Failed to download notes', error));
      return { needsSync };
    },
  };
}

/** Keeps all contents of a notebook on the device, or no longer. */
export function addMarkedForOfflineMutators(
  mutators: Entries,
  current: CurrentSync,
  strategy: OfflineContentStrategy,
): void {
  // Records the choice in the local settings and on the node, then adjusts which notes await their
  // content. Unlike the mutations above, it also works while no engine is running.
  mutators.notebookToggleAvailableOffline = {
    type: GenericMutationResult,
    args: schemaToGraphQLArgs({ id: 'ID', setOffline: 'boolean', clearData: 'boolean?' }),
    async resolve(_parent, args: { id: string; setOffline: boolean; clearData?: boolean }, context) {
      const db = validateDB(context);
      const { trc, localSettings } = context;
      const ref = { id: args.id, type: CoreEntityTypes.Notebook };
      const { node, syncContext } = await db.getNodeWithContext(context, ref);
      const userID = await context.multiUserProvider.getCurrentUserID(trc, null);
      // The notebook and the user are checked before the first write, so an unknown ID changes
      // nothing.
      if (!node || !syncContext || userID === null) throw new NotFoundError(args.id, 'Notebook not found');
      await updateOfflineNbsInLocalSettings(trc, localSettings, userID, null, args.id, args.setOffline);
      // The mark on the node and the list of pending notes change in one transaction, so no reader
      // finds a marked notebook whose notes aren't queued yet.
      await db.transactSyncedStorage(trc, 'notebookToggleAvailableOffline', async (tx) => {
        const NodeFields = { markedForOffline: args.setOffline };
        await tx.updateNode(trc, syncContext, ref, { NodeFields });
        // Where everything is kept anyway, a mark changes nothing about what is downloaded.
        if (strategy !== OfflineContentStrategy.SELECTIVE) return;
        if (args.setOffline) await seedPendingOfflineNotebook(trc, tx, args.id);
        else await deletePendingOfflineNotebookSyncState(trc, tx, args.id);
        // clearData counts only when the mark is taken away. Without it the contents that are
        // already on the device stay there, and the notebook merely stops being filled up.
        if (!args.setOffline && args.clearData) await dropNoteContents(trc, tx, args.id);
      });
      // This comes after the transaction, so that the fetch finds the notes queued there. Without
      // an engine it is skipped, and the mark is kept all the same.
      if (args.setOffline) await current()?.syncManager.handleImmediateContentFetchSync(trc, {}, false);
      return { success: true };
    },
  };
}
