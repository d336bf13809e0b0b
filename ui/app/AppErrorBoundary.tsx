/*
 * Catches what its children throw while rendering and shows an error view in their place. React
 * first calls getDerivedStateFromError, whose result makes the next render choose one of two views
 * by build type, and then componentDidCatch for the side effects: logging, handing the error to
 * the host and clearing the saved screen. Nothing here resets the failure, so the children stay
 * away for as long as this boundary is mounted.
 */
import { Component, type ErrorInfo, type ReactNode, useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { serializeError, toError } from '../../core/errors';
import { logger } from '../../core/logger';
import { BuildType, GLOBAL_PREFERENCES, GlobalPreferenceKeys, getBuildType, preferencesOf } from '../data';
import { Colors, CtaButton, fonts, HalcyonText, HalcyonTextInput, host, space } from '../kit';
import { FatalError } from './shell/Splash';

/** The outermost error boundary. It stores the error for a report at the next start, and shows the user a way to go on. */
export class AppErrorBoundary extends Component<{ children: ReactNode }, { failure?: Error }> {
  override state: { failure?: Error } = {};
  /**
   * JavaScript can throw any value, but render needs an Error to read its message from, so the
   * value is converted here.
   */
  static getDerivedStateFromError = (error: unknown) => ({ failure: toError(error) });

  override componentDidCatch(error: unknown, errorInfo: ErrorInfo): void {
    logger.error('ErrorBoundary caught: ', { error, errorInfo });
    host().crash.keep(toError(error));
    // Don't return to the same screen at the next start.
    preferencesOf(GLOBAL_PREFERENCES).setValue(null, GlobalPreferenceKeys.StateRestoration);
    // An error during the first render comes before any screen has hidden the splash, which would
    // otherwise stay above the error view.
    host().splash.hide();
    if (getBuildType() === BuildType.Internal)
      logger.error('App error caught - this would crash on release:', serializeError(toError(error)));
  }
  override render(): ReactNode {
    const { failure } = this.state;
    if (!failure) return this.props.children;
    return getBuildType() === BuildType.Internal ? (
      <FatalErrorReport error={failure} />
    ) : (
      <FatalError error={failure.message} />
    );
  }
}

const texts = {
  title: 'Fatal error',
  report:
    'The app has crashed. Shake to open and close troubleshooting options. This message is only visible in Internal builds.',
  close: 'Close App',
};
/** Shown to those who build the app. */
function FatalErrorReport({ error }: { error: Error }) {
  // The initialiser runs once, so the text stays the same over later renders. JSON.stringify alone
  // would give {} for a plain Error, since its message and stack are not enumerable.
  const [text] = useState(() => JSON.stringify(serializeError(error), null, 1));
  return (
    <ScrollView contentContainerStyle={styles.report}>
      <HalcyonText role="heading" style={[fonts.main.bold, { fontSize: fonts.lg }]}>
        {texts.title}
      </HalcyonText>
      <HalcyonText>{texts.report}</HalcyonText>
      <HalcyonTextInput multiline value={text} style={styles.details} />
      <CtaButton text={texts.close} onPress={() => host().endApp('User closed the app')} />
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  report: { width: '100%', maxWidth: 440, alignSelf: 'center', padding: space.xl, gap: space.lg },
  details: { minHeight: 140, maxHeight: 500, borderWidth: 1, borderColor: Colors.Gray80 },
});
