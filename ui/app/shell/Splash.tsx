/*
 * Draws what stands in for the app until it can be used: two waiting screens and one for a failed
 * start. Both waiting screens carry the same delayed offer to try again, which runs on its own
 * timer and vanishes with the screen that holds it. The failure screen turns the error into words.
 * Its button and the delayed one both restart through the host.
 */
import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, useColorScheme, View } from 'react-native';
import Svg, { Path, Rect } from 'react-native-svg';
import { isDiskError, isLoadFailure, toError } from '../../../core/errors';
import { logger } from '../../../core/logger';
import { useAppStatus, useLogLifecycleEffect } from '../../data';
import { I18NTable, type TextKey, translate } from '../../i18n';
import { BasicButton, Colors, HalcyonText, host, quillFeather, quillShaft, space, useTheme } from '../../kit';

/** The app's own mark, in the size that the page shows before anything runs. */
export const LogoImage = ({ size = 96 }: { size?: number }) => (
  <Svg width={size} height={size} viewBox="0 0 512 512" aria-hidden>
    <Rect width={512} height={512} rx={112} fill={Colors.QuilldexGreen} />
    <Path d={quillFeather} fill={Colors.White} />
    <Path d={quillShaft} fill="none" stroke={Colors.QuilldexGreen} strokeWidth={12} strokeLinecap="round" />
  </Svg>
);

/** Even on a slow device, a start that works takes a few seconds. Accounts that are being downloaded show their progress. */
const LONGEST_START_MS = 30_000;
/** Offers another try when nothing has happened for too long. */
function WayOutOfSlowStart({ color }: { color: string }) {
  const isInView = useAppStatus() !== 'background';
  const [isDue, setIsDue] = useState(false);
  // Only time in view counts. Going to the background clears the timer, and coming back starts a
  // full one: 20 seconds in view, a pause and 20 more show nothing yet, since the second stretch
  // must reach 30 by itself.
  useEffect(() => {
    if (!isInView) return;
    const timer = setTimeout(() => {
      logger.error(`Nothing to show ${LONGEST_START_MS / 1000} seconds after the start`);
      // The host's own splash could still cover the window, and the button below must be visible
      // to be pressed.
      host().splash.hide();
      setIsDue(true);
    }, LONGEST_START_MS);
    // Also runs when the screen goes away, so a start that finishes in time logs no error.
    return () => clearTimeout(timer);
  }, [isInView]);
  // Once due, the offer stays until this component unmounts, because nothing sets the state back.
  if (!isDue) return null;
  return (
    <View role="alert" style={styles.wayOut}>
      <HalcyonText style={{ textAlign: 'center', color }}>
        {translate(I18NTable.LoadingScreen, 'startIsSlow')}
      </HalcyonText>
      <BasicButton onPress={() => host().restart()}>
        {translate(I18NTable.LoadingScreen, 'tryAgain')}
      </BasicButton>
    </View>
  );
}

/** At this time, nothing is known about the user, so the device's theme is used. */
export function SplashScreen() {
  useLogLifecycleEffect('SplashScreen');
  const isDark = useColorScheme() === 'dark';
  return (
    <View style={[styles.centre, { backgroundColor: isDark ? Colors.Gray10 : Colors.White }]}>
      <LogoImage />
      <WayOutOfSlowStart color={isDark ? Colors.White : Colors.Gray10} />
    </View>
  );
}

/**
 * Takes its colours from the theme rather than the device. The empty view above and the spinner's
 * view below share the height equally with the logo's, so the logo stays in the middle whether or
 * not the spinner shows.
 */
export function ThemedSplashScreen({ showSpinner = false }: { showSpinner?: boolean }) {
  const { bgPrimaryColor, spinnerColor, textColor } = useTheme();
  return (
    <View style={{ flex: 1, backgroundColor: bgPrimaryColor }}>
      <View style={{ flex: 1 }} />
      <View style={styles.centre}>
        <LogoImage />
      </View>
      <View style={styles.centre}>
        {showSpinner && (
          <ActivityIndicator
            accessibilityLabel={translate(I18NTable.Alert, 'Loading')}
            size="large"
            color={spinnerColor}
          />
        )}
      </View>
      <WayOutOfSlowStart color={textColor} />
    </View>
  );
}

const oops = 'Oops! Something went wrong.';
/** By what the browser calls the reason for which it doesn't open the notes. */
const advice: Readonly<Record<string, TextKey<'LoadingScreen'>>> = {
  NoModificationAllowedError: 'notesAreLocked',
  // The same in Safari.
  InvalidStateError: 'notesAreLocked',
  SecurityError: 'privateWindow',
};
/** The app could not start. */
export function FatalError({ error }: { error: unknown }) {
  useLogLifecycleEffect('FatalError');
  const key = advice[toError(error).name];
  // A full disk goes before the table of names. Whatever neither knows leaves this undefined,
  // which brings up the general sentence and a second text with the details. A SecurityError thus
  // shows only the words for 'privateWindow', while a TypeError shows the general sentence and
  // then the error as a string, or the load failure's text if it counts as one.
  const plainWords = isDiskError(error)
    ? translate(I18NTable.NotebookSettings, 'storageFullTitle')
    : key && translate(I18NTable.LoadingScreen, key);
  return (
    <View style={[styles.centre, { backgroundColor: Colors.TomatoDark, padding: space.xl, gap: space.md }]}>
      <HalcyonText role="alert" style={styles.failure}>
        {plainWords ?? oops}
      </HalcyonText>
      {!plainWords && (
        <HalcyonText style={styles.failure}>
          {isLoadFailure(error) ? translate(I18NTable.Errors, 'webviewLoadFailedSubtitle') : String(error)}
        </HalcyonText>
      )}
      <BasicButton onPress={() => host().restart()}>
        {translate(I18NTable.LoadingScreen, 'tryAgain')}
      </BasicButton>
    </View>
  );
}

const styles = StyleSheet.create({
  centre: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  wayOut: {
    position: 'absolute',
    bottom: '12%',
    start: space.xl,
    end: space.xl,
    alignItems: 'center',
    gap: space.lg,
  },
  failure: { color: Colors.White, textAlign: 'center' },
});
