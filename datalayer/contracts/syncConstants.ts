export const DEFAULT_POLL_INTERVAL = 30_000;
export const MIN_POLL_INTERVAL = 5000;
export const RETRY_TIMEOUT = 10_000;
export const POLL_JITTER = 0.25;
/** How long edits of a note are held back before they are sent: while the user types, and after the last letter. */
export const TURBO_SYNC_DEFAULTS = { NOTE_EDIT_BUFFER: 6000, NOTE_IDLE_BUFFER: 3000 } as const;

export interface LocalSyncState {
  /** The last update of the service that the graph has. */
  lastUpdateCount: number;
  syncInterval: number;
  turboSyncNoteIdleUpdateBuffer?: number;
  turboSyncNoteEditUpdateBuffer?: number;
}
export const EmptySyncState: Readonly<LocalSyncState> = Object.freeze({
  lastUpdateCount: 0,
  syncInterval: DEFAULT_POLL_INTERVAL,
});
export const EmptySyncStateWithTurbo: Readonly<Required<LocalSyncState>> = Object.freeze({
  ...EmptySyncState,
  turboSyncNoteIdleUpdateBuffer: TURBO_SYNC_DEFAULTS.NOTE_IDLE_BUFFER,
  turboSyncNoteEditUpdateBuffer: TURBO_SYNC_DEFAULTS.NOTE_EDIT_BUFFER,
});

/** For how long one transaction may write a chunk in a first download. */
export const INITIAL_DOWNSYNC_CHUNK_TIMEBOX = 30_000;
/** The last steps of every first download. */
export const FINAL_ACTIVITY_ORDER = {
  SCHEMA_MIGRATION: 997,
  REINDEX_ACTIVITY: 998,
  VANTLE_INIT_ACTIVITY: 999,
  INCREMENTAL_SYNC: 1000,
  INITIAL_DOWNSYNC_ACTIVITY: 1001,
} as const;
