/*
 * Holds back the signed-in app until the account is downloaded, the experiments are settled and a
 * home board is there, and shows the progress meanwhile. LoadingScreen derives a few flags from
 * the contexts, and its effects follow them: the splash, the screen lock, the import of old notes
 * and the measurement. For an account that may be new it mounts the app under a cover, until the
 * shared isFirstRunAhead says that no first run is coming or a time limit passes. LoadingScreenUI
 * only draws what it is given, apart from offering other accounts when offline or late.
 */
import { type ReactNode, useContext, useEffect, useLayoutEffect, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { logger } from '../../core/logger';
import { KnownAccounts, useKnownAccounts } from '../account/KnownAccounts';
import { InFrontContext, useCloseHandler } from '../base/back';
import { isFirstRunAhead } from '../base/firstRunAhead';
import { isFirstScreenShown } from '../base/firstScreen';
import { lateComponent } from '../base/lateComponent';
import {
  beginMeasurement,
  boardBootstrapQuery,
  CadenzoContext,
  endMeasurement,
  featuresEnabled,
  getHomeBoardIdQuery,
  MetricName,
  SyncProgressTypeEnum,
  useDelay,
  useHasNoFirstRunAheadU,
  useIsCalendarOn,
  useIsInternetReachable,
  useLogLifecycleEffect,
  useSubscription,
} from '../data';
import { I18NTable, textsOf, translate } from '../i18n';
import {
  corners,
  DownSyncState,
  fonts,
  HalcyonText,
  HighlightBTags,
  host,
  SyncProgressContext,
  SyncStateContext,
  space,
  useFontScale,
  useTheme,
} from '../kit';
import { importLegacyNotes } from './legacyImport';
import { LogoImage, ThemedSplashScreen } from './shell/Splash';

const text = textsOf('LoadingScreen');

/** Long enough that downloaded accounts open before a percentage appears. */
const SHOW_PROGRESS_AFTER_MS = 400;
/**
 * Reindexing keeps the splash five times as long before the progress is shown.
 */
const SHOW_REINDEXING_AFTER_MS = 2000;
/** If a first run hasn't appeared by then, stop waiting for it. */
const LONGEST_COVER_MS = 5000;
/** Most accounts are open by then. */
const OFFER_OTHERS_AFTER_MS = 10_000;

const FirstRunLookout = lateComponent('FirstRunLookout', () =>
  import('../onboarding/firstRun/FirstRunLookout').then((file) => file.FirstRunLookout),
);

/**
 * Returns whether Home is ready. An existing board is updated later, when there is something to read. Without a board, the
 * app opens once it was created, or after four failures.
 */
function useHomeBoard(isComplete: boolean): boolean {
  const hasCalendar = useIsCalendarOn();
  // With the home feature off the query is skipped, and isPrepared below starts as true, so the
  // hook reports ready from the first render.
  const { data: boards, loading } = useSubscription(getHomeBoardIdQuery, undefined, {
    skip: !featuresEnabled.home,
  });
  const isThere = Boolean(boards?.length);
  const isFirstShown = isFirstScreenShown.use();
  // Without a board the work starts as soon as the download is complete, because opening depends
  // on it. With one, it waits until the first screen has been drawn, so as not to slow that down.
  const isDue = featuresEnabled.home && isComplete && !loading && (!isThere || isFirstShown);
  const [isPrepared, setIsPrepared] = useState(!featuresEnabled.home);
  useEffect(() => {
    if (!isDue) return;
    let isCurrent = true;
    const prepare = async () => {
      // A success returns out of the loop. After the fourth failure the loop just ends, so the
      // promise resolves in both cases and the app opens even without a board.
      for (let tries = 0; tries < 4; tries++)
        try {
          return await boardBootstrapQuery.execute({ features: hasCalendar ? { calendar: 1 } : {} });
        } catch (error) {
          logger.warn('The home board could not be prepared', error);
        }
    };
    // If the dependencies change or the screen goes, a run that is still under way must no longer
    // set the state.
    void prepare().then(() => isCurrent && setIsPrepared(true));
    return () => {
      isCurrent = false;
    };
  }, [isDue, hasCalendar]);
  // A board that exists is enough, so nobody waits for its update.
  return isPrepared || isThere;
}

/** Shows the progress until the account is downloaded and the experiments are known. */
export function LoadingScreen({ userID, children }: { userID: string; children: ReactNode }) {
  useLogLifecycleEffect('LoadingScreen');
  const { syncPercent, isStorageFull } = useContext(SyncProgressContext);
  const { downSyncState, syncProgressType } = useContext(SyncStateContext);
  const { loading } = useContext(CadenzoContext);
  const [hasNoFirstRunAhead] = useHasNoFirstRunAheadU();
  // Fixed at mounting, since the preference may change while this screen is up. Later changes
  // reach the cover through isFirstRunAhead instead, and an account known to have no first run
  // ahead never gets a cover.
  const [isPerhapsNew] = useState(!hasNoFirstRunAhead);
  const [syncEnded] = useState(() => beginMeasurement(MetricName.SyncEnded));
  // Both are needed: at 100 percent with the experiments still loading, the progress stays.
  const isComplete = syncPercent === 100 && !loading;
  // An undefined percentage means that nothing is known yet, and then the splash remains without a
  // timer.
  const isHolding = syncPercent !== undefined && !isComplete;

  useEffect(() => {
    logger.info('Loading screen mounted, downsync starting');
    host().keepScreenOn(true);
    // Also covers leaving before the download is complete. After completion the effect below has
    // already done the same, and a second call sets the same value.
    return () => host().keepScreenOn(false);
  }, []);
  useEffect(() => {
    if (!isComplete) return;
    host().keepScreenOn(false);
    logger.info('Downsync complete');
  }, [isComplete]);
  useEffect(() => {
    // Completing in time clears the timer: if the account is ready after 300 ms, the splash gives
    // way directly to the app and no percentage is seen.
    if (!isHolding) return;
    const isReindexing = syncProgressType === SyncProgressTypeEnum.Reindexing;
    const timer = setTimeout(
      host().splash.hide,
      isReindexing ? SHOW_REINDEXING_AFTER_MS : SHOW_PROGRESS_AFTER_MS,
    );
    return () => clearTimeout(timer);
  }, [isHolding, syncProgressType]);

  // The hook comes first so that it runs on every render. isComplete is needed again after it,
  // because an existing board makes the hook return true before the download has ended.
  const isReady = useHomeBoard(isComplete) && isComplete;
  useEffect(() => {
    if (!isReady) return;
    // Leaving the screen or changing the user aborts the import, so notes don't go on being
    // imported for a user who has left.
    const leaving = new AbortController();
    importLegacyNotes(userID, leaving.signal).catch((error) =>
      logger.warn('The notes of the earlier app could not be imported', error),
    );
    return () => leaving.abort();
  }, [isReady, userID]);
  useEffect(() => {
    if (isReady) endMeasurement(syncEnded);
  }, [isReady, syncEnded]);

  const isFirstRunNext = isFirstRunAhead.use();
  useEffect(() => {
    if (!isReady) return;
    // Counted from the moment when the app is ready, not from mounting, so a long download doesn't
    // use up the time.
    const timer = setTimeout(() => isFirstRunAhead.set(false), LONGEST_COVER_MS);
    return () => clearTimeout(timer);
  }, [isReady]);
  // A layout effect runs before the browser paints, so a new user whose account is ready at once
  // doesn't see the app for a frame before the cover. The value is shared, so it is reset on
  // leaving.
  useLayoutEffect(() => {
    isFirstRunAhead.set(isPerhapsNew);
    return () => isFirstRunAhead.set(false);
  }, [isPerhapsNew]);

  // True in two cases: the app isn't ready and isn't mounted yet, or it is mounted but a first run
  // may come. In the second, the progress lies above the app, which is inert and told that it
  // isn't in front.
  const isSeen = !isReady || isFirstRunNext;
  useEffect(() => {
    // Needed when the account opens so fast that the timer above never hid the splash.
    if (!isSeen) host().splash.hide();
  }, [isSeen]);
  // While the cover lies above the mounted app, this takes Escape and back steps and drops them.
  // Without it they would reach handlers in the app that nobody can see.
  useCloseHandler(isReady && isSeen, () => {});

  // Must stay below all the hooks, since an early return above one would change their number
  // between renders.
  if (syncPercent === undefined) return <ThemedSplashScreen showSpinner={false} />;
  return (
    <>
      {isReady && (
        <InFrontContext.Provider value={!isSeen}>
          <View {...({ inert: isSeen } as object)} style={{ flex: 1 }}>
            {children}
          </View>
        </InFrontContext.Provider>
      )}
      {isSeen && (
        <View style={isReady ? [StyleSheet.absoluteFill, { zIndex: 1 }] : { flex: 1 }}>
          <LoadingScreenUI
            percentage={Math.round(syncPercent)}
            downSyncState={downSyncState}
            syncProgressType={syncProgressType}
            isStorageFull={isStorageFull}
          />
        </View>
      )}
      {/* Only new users may get a first run. All others open their notes sooner without looking for one. */}
      {isSeen && isPerhapsNew && <FirstRunLookout />}
    </>
  );
}

/** Offers other accounts, since this one may not open for days without a network, or while the service fails. */
function OtherAccounts() {
  // Shows nothing both while the accounts are still unknown and when there are none.
  const accounts = useKnownAccounts();
  return accounts?.length ? <KnownAccounts accounts={accounts} disabled={false} /> : null;
}

interface LoadingProps {
  percentage: number;
  downSyncState?: DownSyncState;
  syncProgressType: string;
  isStorageFull?: boolean;
}
/**
 * At 0 percent the heading has no number, and from 1 on it has. A whole number is expected, so
 * LoadingScreen rounds before passing it.
 */
export function LoadingScreenUI({
  percentage,
  downSyncState,
  syncProgressType,
  isStorageFull,
}: LoadingProps) {
  const { bgPrimaryColor, textColor, progressBar, list } = useTheme();
  // Enlarges the least height of the text block along with the letters: 200 at a scale of 1, 300
  // at 1.5.
  const fontScale = useFontScale();
  const isReindexing = syncProgressType === SyncProgressTypeEnum.Reindexing;
  // Swaps the usual remark that this may take longer for two longer explanations.
  const isLong = downSyncState === DownSyncState.FullSyncSlow;
  // An account that is completely downloaded opens without a network, too.
  const isOffline = useIsInternetReachable() === false && percentage < 100;
  // The hook comes first so that it runs on every render. At 100 percent the offer goes away
  // again, as the account is about to open.
  const isLate = useDelay(OFFER_OTHERS_AFTER_MS) && percentage < 100;
  // Only one reason is given below the bar, in this order: full storage, reindexing, no network,
  // plain syncing. With full storage and no network at 20 percent, the storage is named.
  return (
    <ScrollView style={{ backgroundColor: bgPrimaryColor }} contentContainerStyle={styles.screen}>
      <View style={{ flex: 1 }} />
      <LogoImage />
      <View style={styles.below}>
        <View style={[styles.progress, { minHeight: 200 * fontScale }]}>
          <HalcyonText
            role="status"
            style={[
              fonts.main.semiBold,
              styles.centred,
              styles.first,
              { fontSize: fonts.md, color: textColor },
            ]}
          >
            {percentage > 0
              ? text('loadingPercentageText', { syncProgress: percentage })
              : text('loadingText')}
          </HalcyonText>
          <View
            role="progressbar"
            aria-valuenow={percentage}
            accessibilityLabel={translate(I18NTable.Alert, 'Loading')}
            style={[styles.track, { backgroundColor: progressBar.progressColor }]}
          >
            <View
              style={{
                width: `${percentage}%`,
                height: '100%',
                backgroundColor: progressBar.backgroundColor,
              }}
            />
          </View>
          <HalcyonText style={[styles.centred, { color: list.subtitleColor }]}>
            {isStorageFull
              ? translate(I18NTable.NotebookSettings, 'storageFullWaiting')
              : isReindexing
                ? text('reindexingLoadingScreen')
                : isOffline
                  ? translate(I18NTable.Settings, 'needInternet')
                  : text('syncingLoadingScreen')}
          </HalcyonText>
          {!isReindexing && !isLong && (
            <HalcyonText style={[styles.centred, { color: list.subtitleColor }]}>
              {text('thisMayTakeLongerText')}
            </HalcyonText>
          )}
          {isLong && (
            <HighlightBTags
              style={[styles.centred, { color: list.subtitleColor }]}
              textToHighlight={text('longSyncLoadScreenMessage')}
            />
          )}
          {isLong && (
            <HalcyonText style={[styles.centred, { color: list.subtitleColor }]}>
              {text('longSyncLoadScreenMessage2')}
            </HalcyonText>
          )}
        </View>
        {(isOffline || isLate) && <OtherAccounts />}
      </View>
    </ScrollView>
  );
}

/**
 * flexGrow lets the content fill a high window, so that the logo can be centred, while a low
 * window scrolls.
 */
const styles = StyleSheet.create({
  screen: { flexGrow: 1, alignItems: 'center', paddingHorizontal: space.xxl, paddingVertical: space.xl },
  // As much room as above the logo, so that it stays where the splash has shown it. In a low window, the text gets the room
  // that it needs.
  below: { flex: 1, minHeight: 'auto', width: '100%', maxWidth: 320, gap: space.md },
  progress: { gap: space.md },
  first: { marginTop: space.xxxl },
  centred: { textAlign: 'center' },
  track: { height: 4, borderRadius: corners.round, overflow: 'hidden' },
});
