/*
 * Measures an account and downloads its most recently changed notes. In a first adaptive download,
 * the count over the note stores is turned into a download type and saved with the sync engine.
 * The fetch then walks the stores one after another, with limits taken either from the user's
 * request or from the download configuration. A first download hands the guids it got to the
 * snippet state, while a request from the user keeps its own progress record for as long as it
 * runs. The registration at the end builds the activity again from its parameters and options.
 */
import { logger } from '../../core/logger';
import { steadyNow } from '../../core/time';
import type { Trace } from '../../core/trace';
import { INITIAL_DOWNSYNC_CHUNK_TIMEBOX } from '../contracts/syncConstants';
import { registerSyncActivityType, SyncActivity } from './activity';
import {
  clearSyncProgress,
  INITIAL_DOWNSYNC_PROGRESS_TABLE,
  NOTES_SYNC_STATE_PATH,
  updateInitialSnippetsToFetch,
  updateSyncProgressType,
  updateSyncType,
} from './state';
import { step } from './step';
import {
  AdaptiveDownsyncType,
  DownsyncMode,
  type ImmediateSyncArgs,
  type SyncActivityContext,
  SyncActivityPriority,
  SyncActivityType,
  type SyncEngineDI,
} from './types';
import { getTotalNotesInAccount, NotesSyncProgressType, syncNoteCount, syncNotesReverse } from './walks';

const SMALL_ACCOUNT_NOTES = 250;
const LARGE_ACCOUNT_NOTES = 20_000;

/** Decides by the size of the account how much of it is downloaded before the user sees it. */
export const NotesCountFetchActivity = step(
  { type: SyncActivityType.NotesCountFetchActivity, steady: SyncActivityPriority.IMMEDIATE, table: null },
  async (activity, trc) => {
    const stores = activity.noteStoreParams(null, INITIAL_DOWNSYNC_CHUNK_TIMEBOX);
    // One failed count fails the whole step, so a type is never chosen from a partial sum.
    const counts = await Promise.all(stores.map((params) => syncNoteCount(trc, params)));
    const total = counts.reduce((sum, count) => sum + count, 0);
    // With no notes at all, no type is saved.
    if (total === 0) return;
    const { initialNotesToFetch, limitedDownsyncNotesCeiling } = activity.di.downsyncConfig;
    // Both bounds belong to the smaller class. With the defaults, 250 notes are a small account,
    // 251 to 20,000 get the limited download, and 20,001 are a large account. A configured 0
    // counts as not set.
    const adaptiveDownsyncType =
      total <= (initialNotesToFetch || SMALL_ACCOUNT_NOTES)
        ? AdaptiveDownsyncType.FULL_DOWNSYNC_SMALL_ACCOUNT
        : total > (limitedDownsyncNotesCeiling || LARGE_ACCOUNT_NOTES)
          ? AdaptiveDownsyncType.FULL_DOWNSYNC_LARGE_ACCOUNT
          : AdaptiveDownsyncType.LIMITED_DOWNSYNC;
    await updateSyncType(trc, activity.context.syncEngine, { adaptiveDownsyncType });
  },
);

/** Downloads the notes that were changed last, newest first: in a first download, and when the user asks for more. */
export class NotesFetchActivity extends SyncActivity {
  constructor(
    di: SyncEngineDI,
    context: SyncActivityContext,
    immediateSyncArgs: ImmediateSyncArgs | null,
    subpriority = 0,
    delay = 0,
  ) {
    // A subpriority above 0 marks a place in the first download plan; 0 means that the fetch runs
    // as immediate work. Requests from the user are also marked as not to be persisted.
    const { INITIAL_DOWNSYNC, IMMEDIATE } = SyncActivityPriority;
    super(
      di,
      context,
      {
        activityType: SyncActivityType.NotesFetchActivity,
        priority: subpriority > 0 ? INITIAL_DOWNSYNC : IMMEDIATE,
        subpriority,
        runAfter: steadyNow() + delay,
        ...(immediateSyncArgs && { dontPersist: true }),
      },
      { syncProgressTableName: INITIAL_DOWNSYNC_PROGRESS_TABLE, immediateSyncArgs },
    );
  }
  override get progressBucketSize(): number {
    return 10_000;
  }

  protected async runSyncImpl(trc: Trace): Promise<void> {
    const args = this.options.immediateSyncArgs as ImmediateSyncArgs | null;
    const { syncEngine } = this.context;
    if (args) await updateSyncProgressType(trc, syncEngine, 'IMMEDIATE_NOTE_SYNC');
    try {
      await this.fetch(trc, args);
    } finally {
      // Runs after a failure too, so a failed request doesn't leave its progress record behind.
      if (args) await clearSyncProgress(trc, syncEngine);
    }
  }
  private async fetch(trc: Trace, args: ImmediateSyncArgs | null): Promise<void> {
    const stores = this.noteStoreParams(NOTES_SYNC_STATE_PATH, INITIAL_DOWNSYNC_CHUNK_TIMEBOX);
    const { NOTES_COUNT, TIME_ELAPSED, USN } = NotesSyncProgressType;
    let wanted = Number.POSITIVE_INFINITY;
    let perFetch = args?.notesPerFetch || SMALL_ACCOUNT_NOTES;
    let measure: NotesSyncProgressType = USN;
    if (args) {
      await this.setProgress(trc, 0);
      // If both limits are given, the number of notes drives the progress, but the time limit
      // below still applies. With neither, the number wanted stays infinite and progress is
      // measured by USN.
      if (args.maxNotes) {
        wanted = args.maxNotes;
        measure = NOTES_COUNT;
      } else if (args.maxTime) measure = TIME_ELAPSED;
    } else {
      const config = this.di.downsyncConfig;
      measure = NOTES_COUNT;
      wanted = config.initialNotesToFetch ?? SMALL_ACCOUNT_NOTES;
      perFetch = config.notesPerFetch ?? SMALL_ACCOUNT_NOTES;
      if (config.downsyncMode === DownsyncMode.ADAPTIVE) {
        let total = 0;
        for (const params of stores) total += await getTotalNotesInAccount(trc, params);
        // Above the ceiling the limit is lifted to the whole account: with 30,000 notes and the
        // default ceiling, 30,000 are wanted.
        if (total > (config.limitedDownsyncNotesCeiling || LARGE_ACCOUNT_NOTES)) wanted = total;
      }
    }
    logger.debug(`NotesFetchActivity fetching ${wanted} notes with ${perFetch} per fetch`);
    const end = args?.maxTime ? steadyNow() + args.maxTime : null;
    for (const params of stores) {
      // The stores share one deadline. A store reached after it still gets 1 ms, not zero or a
      // negative time; without a time limit this stays null.
      const left = end && Math.max(1, end - steadyNow());
      // For a request of 100 notes, a first store that returns 60 leaves 40 for the next. In a
      // first download the number isn't reduced, so each store may return up to the full amount.
      const noteGuids = await syncNotesReverse(trc, params, wanted, perFetch, measure, left);
      if (!args) await updateInitialSnippetsToFetch(trc, params, noteGuids);
      // The user asks for a total number of notes, whichever store they are in.
      else if ((wanted -= noteGuids.length) <= 0) break;
    }
  }
}
registerSyncActivityType(
  SyncActivityType.NotesFetchActivity,
  (di, context, { subpriority, options }, delay) =>
    new NotesFetchActivity(
      di,
      context,
      (options.immediateSyncArgs as ImmediateSyncArgs | null) ?? null,
      subpriority,
      delay,
    ),
);
