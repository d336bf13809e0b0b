/** Settings for downloading an account. The program may pass others when it starts the data layer. */
import { DownsyncMode, type SyncEngineDI } from '../sync/types';
import type { EventChannelSettings } from './eventChannel';

export interface SyncConfig
  extends Pick<SyncEngineDI, 'downsyncConfig' | 'loadingScreenConfig' | 'backgroundWorkAfterMilliseconds'> {
  backgroundNoteMetadataSyncConfig: SyncEngineDI['backgroundNoteMetadataSyncConfig'];
  backgroundNoteContentSyncConfig?: SyncEngineDI['backgroundNoteContentSyncConfig'];
  offlineSearchIndexingConfig?: SyncEngineDI['offlineSearchIndexingConfig'];
  betaFeatureIDs: readonly number[];
  promotionIDs: readonly string[];
  stream?: EventChannelSettings;
}

export const defaultSyncConfig: SyncConfig = {
  downsyncConfig: {
    downsyncMode: DownsyncMode.ADAPTIVE,
    initialNotesToFetch: 250,
    notesPerFetch: 250,
    limitedDownsyncNotesCeiling: 1_000_000,
  },
  backgroundNoteMetadataSyncConfig: { notesPerFetch: 250, pollingIntervalMilliseconds: 250 },
  // Each text takes a call of its own. If only one second in ten were used, thousands of notes would take a day.
  backgroundNoteContentSyncConfig: {
    maxTimePerPollMilliseconds: 5000,
    pollingIntervalMilliseconds: 1000,
    // New notes can soon be read and found offline.
    idlePollingIntervalMilliseconds: 5000,
  },
  // While there is something to index, pauses are short: no other work waits for a run of 200 ms.
  offlineSearchIndexingConfig: { pollingIntervalMilliseconds: 50 },
  loadingScreenConfig: { showDuringIncrementalSyncAfterStartup: false },
  betaFeatureIDs: [],
  promotionIDs: [],
};
