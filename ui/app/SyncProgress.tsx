/*
 * Passes the download's progress to the app through two contexts. The first provider subscribes to
 * the figures and fills in defaults; the second reads the first one's context, so it has to be
 * mounted below it, and derives a coarser state. The first also feeds a hook that records the
 * stages of a first download as events, in the order of a small state machine.
 */
import { type ReactNode, useContext, useEffect, useMemo, useRef } from 'react';
import {
  AdaptiveDownsyncTypeEnum,
  recordClientEvent,
  SyncProgressTypeEnum,
  syncProgressQuery,
  useSubscription,
} from '../data';
import {
  DownSyncState,
  type SyncProgress,
  SyncProgressContext,
  type SyncState,
  SyncStateContext,
} from '../kit';
import { appStaticConfig } from './shell/configuration';

/** How far the account has come down from the service. */
export function SyncProgressProvider({ children }: { children: ReactNode }) {
  const { data, loading } = useSubscription(syncProgressQuery);
  // Stays undefined while unknown and is then left out of the context value, so that readers can
  // tell it from a real 0.
  const percent = data?.progressPercent ?? undefined;
  const background = data?.backgroundProgressPercent ?? 0;
  const adaptive = data?.adaptiveDownsyncType ?? AdaptiveDownsyncTypeEnum.None;
  const type = data?.syncProgressType ?? SyncProgressTypeEnum.None;
  const isStorageFull = data?.isStorageFull === true;
  // An unknown percentage counts as 0 here. Without data this starts nothing, as the type is then
  // `None`.
  useRecordDownsyncClientEvent(percent ?? 0, background, type);
  // The memo keeps the same object until a figure changes, so readers of the context aren't
  // rendered again with each render of the provider.
  const value = useMemo<SyncProgress>(
    () => ({
      ...(percent !== undefined && { syncPercent: percent }),
      backgroundSyncPercent: background,
      adaptiveDownsyncType: adaptive,
      syncProgressType: type,
      isStorageFull,
      loading,
    }),
    [percent, background, adaptive, type, isStorageFull, loading],
  );
  return <SyncProgressContext.Provider value={value}>{children}</SyncProgressContext.Provider>;
}

/**
 * Types that aren't listed, such as `None`, give undefined, and the state is then left out of the
 * context.
 */
const states: Record<string, DownSyncState | undefined> = {
  [AdaptiveDownsyncTypeEnum.FullDownsyncSmallAccount]: DownSyncState.FullSyncFast,
  [AdaptiveDownsyncTypeEnum.FullDownsyncLargeAccount]: DownSyncState.FullSyncSlow,
  [AdaptiveDownsyncTypeEnum.LimitedDownsync]: DownSyncState.LimitedSync,
};
/** Only the background percentage marks the end. */
const downSyncStateOf = (adaptiveType: string, backgroundPercent: number): DownSyncState | undefined =>
  backgroundPercent === 100 ? DownSyncState.Completed : states[adaptiveType];

export function SyncStateProvider({ children }: { children: ReactNode }) {
  const { adaptiveDownsyncType, backgroundSyncPercent, syncProgressType } = useContext(SyncProgressContext);
  // For example, `LimitedDownsync` with 40 in the background gives `LimitedSync`, which shows the
  // limited UI. At 100 it becomes `Completed`, and that UI goes away.
  const downSyncState = downSyncStateOf(adaptiveDownsyncType, backgroundSyncPercent);
  const value = useMemo<SyncState>(
    () => ({
      ...(downSyncState !== undefined && { downSyncState }),
      shouldShowLimitedSyncUI: downSyncState === DownSyncState.LimitedSync,
      syncProgressType,
    }),
    [downSyncState, syncProgressType],
  );
  return <SyncStateContext.Provider value={value}>{children}</SyncStateContext.Provider>;
}

const measuredModes: readonly string[] = ['ADAPTIVE', 'NO_METADATA_WITH_BACKGROUND_SYNC'];
const downsyncEvent = (action: string, label: string, certified: string) =>
  recordClientEvent({ category: 'downsync-halcyon', action, label, 'certified-event-id': certified });

/** Marks the beginning, the middle and the end of the first download. */
function useRecordDownsyncClientEvent(syncPercent: number, background: number, type: string): void {
  /** 1 while the loading screen waits for the first notes, 2 while the rest comes down behind the other screens. */
  const phase = useRef(0);
  const mode: string = appStaticConfig.syncConfig.downsyncConfig.downsyncMode;
  useEffect(() => {
    if (!measuredModes.includes(mode)) return;
    // The end is tested first and needs a phase above 0, so an account that is complete at the
    // start records nothing. A usual run goes from 0 and 0 (phase 1) over 100 and 30 (phase 2) to
    // 100 and 100 (phase 0). If both figures reach 100 at once, the middle event is skipped.
    if (phase.current > 0 && syncPercent === 100 && background === 100) {
      phase.current = 0;
      downsyncEvent('end-sync', 'main-nav', '951');
    } else if (type === SyncProgressTypeEnum.InitialDownsync && syncPercent === 0) {
      phase.current = 1;
      downsyncEvent('start-sync', 'downsync-screen', '949');
    } else if (phase.current === 1 && syncPercent === 100) {
      // The type isn't that of a first download any more.
      phase.current = 2;
      downsyncEvent('start-sync-phase-two', 'downsync-screen>main-nav', '950');
    }
  }, [syncPercent, background, type, mode]);
}
