/** How an account is downloaded; the program that starts the data layer may set each value. */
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
  // A text takes one call: with the usual second of work in ten, thousands of notes would take a day.
  backgroundNoteContentSyncConfig: {
    maxTimePerPollMilliseconds: 5000,
    pollingIntervalMilliseconds: 1000,
    // What has just arrived can soon be read and found without a network.
    idlePollingIntervalMilliseconds: 5000,
  },
  // As long as there is something to index, the pauses are short; nobody waits for a run that goes on for 200 ms.
  offlineSearchIndexingConfig: { pollingIntervalMilliseconds: 50 },
  loadingScreenConfig: { showDuringIncrementalSyncAfterStartup: false },
  betaFeatureIDs: [],
  promotionIDs: [],
};
