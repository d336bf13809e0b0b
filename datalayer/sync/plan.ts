/** The activities that download a new account, in order. */
import type { Trace } from '../../core/trace';
import { VelloraEvent } from '../../protocol/bridge';
import type { GraphTransaction } from '../contracts/graph';
import { FINAL_ACTIVITY_ORDER } from '../contracts/syncConstants';
import type { SyncActivity } from './activity';
import {
  BootstrapActivity,
  FetchPrebuiltDatabaseActivity,
  MessagesSyncActivity,
  NoteMetadataFetchActivity,
  SnippetsFetchActivity,
  TrashedNoteMetadataFetchActivity,
  UserUpdateActivity,
  VantleInitialDownsyncActivity,
  VaultBootstrapActivity,
} from './download';
import { BackgroundNoteSyncActivity, VantleInitActivity } from './maintenance';
import { SchemaMigrationCompleteActivity } from './migrations';
import { NotesCountFetchActivity, NotesFetchActivity } from './notesFetch';
import { BetaFeatureSyncActivity, CadenzoSyncActivity, PromotionsSyncActivity } from './periodic';
import { clearSyncProgress, updateSyncProgressType } from './state';
import { step } from './step';
import { DownsyncMode, type SyncActivityContext, SyncActivityType, type SyncEngineDI } from './types';

export const InitialDownsyncCompleteActivity = step(
  { type: SyncActivityType.InitialDownsyncCompleteActivity, table: null, size: 0 },
  async ({ context, di }, trc) => {
    // Progress is cleared before the event goes out, so a listener doesn't find the finished
    // download still recorded as running.
    await clearSyncProgress(trc, context.syncEngine);
    di.emitEvent(VelloraEvent.BOOTSTRAP_SYNC_FINISHED);
  },
);

/**
 * Building is put off until an entry is known to be wanted, because only then is its subpriority
 * known.
 */
type Make = (subpriority: number) => SyncActivity;
/**
 * Fills the queue for a new account. The progress type and the activities are all written with the
 * caller's transaction, so they belong to the same change. Without auth it throws before anything
 * is written.
 */
export async function addInitialDownsyncActivities(
  trc: Trace,
  di: SyncEngineDI,
  context: SyncActivityContext,
  tx: GraphTransaction,
): Promise<void> {
  const { syncManager, syncEngine } = context;
  const auth = syncManager.getAuth();
  if (!auth) throw new Error('Cannot downsync without auth');
  const hasVault = auth.vaultAuth !== undefined;
  const mode = di.downsyncConfig.downsyncMode;
  const isIn = (...modes: DownsyncMode[]) => modes.includes(mode);
  const {
    LEGACY,
    LEGACY_FOR_PREBUILT,
    HYBRID,
    ADAPTIVE,
    NO_METADATA_WITH_BACKGROUND_SYNC,
    NO_METADATA_NO_BACKGROUND_SYNC,
  } = DownsyncMode;
  // Only the two legacy modes have the bootstrap steps bring notes along; in the other modes
  // separate entries further down the plan fetch notes or their metadata.
  const withNotes = { shouldBootstrapNotes: isIn(LEGACY, LEGACY_FOR_PREBUILT) };
  const forVault = { forVault: hasVault };
  await updateSyncProgressType(trc, syncEngine, 'INITIAL_DOWNSYNC', tx);

  // LEGACY_FOR_PREBUILT leaves out the fetch of a prebuilt database and the three periodic
  // activities.
  const isFull = !isIn(LEGACY_FOR_PREBUILT);
  // The order of the entries sets the subpriorities, so moving a line changes the order of the
  // download.
  const plan: [isWanted: boolean, make: Make][] = [
    [
      isFull && di.fetchPrebuiltDatabase !== undefined,
      (n) => new FetchPrebuiltDatabaseActivity(di, context, n),
    ],
    [true, (n) => new SchemaMigrationCompleteActivity(di, context, n)],
    [true, (n) => new UserUpdateActivity(di, context, n)],
    [isIn(ADAPTIVE), (n) => new NotesCountFetchActivity(di, context, n)],
    [hasVault, (n) => new VaultBootstrapActivity(di, context, n, 0, withNotes)],
    [true, (n) => new BootstrapActivity(di, context, n, 0, withNotes)],
    [true, (n) => new VantleInitActivity(di, context, n)],
    [true, (n) => new VantleInitialDownsyncActivity(di, context, n)],
    [isFull, (n) => new BetaFeatureSyncActivity(di, context, n)],
    [isFull, (n) => new CadenzoSyncActivity(di, context, n)],
    [isFull, (n) => new PromotionsSyncActivity(di, context, n)],
    [true, (n) => new MessagesSyncActivity(di, context, n)],
    [
      isIn(NO_METADATA_WITH_BACKGROUND_SYNC, NO_METADATA_NO_BACKGROUND_SYNC, ADAPTIVE),
      (n) => new NotesFetchActivity(di, context, null, n),
    ],
    [
      isIn(HYBRID, NO_METADATA_WITH_BACKGROUND_SYNC, ADAPTIVE),
      (n) => new BackgroundNoteSyncActivity(di, context, n),
    ],
    [isIn(HYBRID), (n) => new TrashedNoteMetadataFetchActivity(di, context, n, 0, forVault)],
    [isIn(HYBRID), (n) => new NoteMetadataFetchActivity(di, context, n, 0, forVault)],
    [true, (n) => new SnippetsFetchActivity(di, context, n)],
  ];
  // Starts at 1 because 0 has a meaning of its own: NotesFetchActivity would take immediate
  // priority, and the periodic activities would pass on errors that a first download tolerates.
  let subpriority = 1;
  // The number goes up only for wanted entries, so there are no gaps. In ADAPTIVE mode, without a
  // vault or a prebuilt database, the schema step gets 1, the user update 2, the count 3, the
  // bootstrap 4, and the snippets come last with 13.
  for (const [isWanted, make] of plan)
    if (isWanted) await syncManager.addActivity(trc, make(subpriority++), tx);
  await syncManager.addReindexingActivity(trc, tx);
  // The closing step has a fixed place instead of the next number, so it doesn't shift with the
  // length of the plan.
  const last = FINAL_ACTIVITY_ORDER.INITIAL_DOWNSYNC_ACTIVITY;
  await syncManager.addActivity(trc, new InitialDownsyncCompleteActivity(di, context, last), tx);
}
