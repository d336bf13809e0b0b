/*
 * Two wrappers that render their children unchanged and tie device events to the data layer.
 * AppSetup compares the wanted tracing state with the one at the start and calls the connector
 * only for a difference or a later change; once per mount it also passes on the lock setting and,
 * on Android, the advertising ID. SessionTracker records a session on events from the host and
 * from touches.
 */
import { type ReactNode, useContext, useEffect, useRef } from 'react';
import { logger } from '../../core/logger';
import {
  AuthStateEnum,
  authStateQuery,
  connector,
  GlobalPreferenceKeys,
  GlobalPreferencesContext,
  recordClientEvent,
  recordSession,
  useGlobalPreference,
  useSubscription,
} from '../data';
import { host, isAndroid, RootViewFirstResponderCaptureListener } from '../kit';
import { AppConfigContext } from './shell/AppConfig';
import { getTracingConfig } from './shell/configuration';

/** Turns tracing on and off as the device's settings say. */
export function AppSetup({ children }: { children: ReactNode }) {
  const { testEnvironment = false, tracingConfig } = useContext(AppConfigContext);
  const { globalPrefs } = useContext(GlobalPreferencesContext);
  const { forceTracing, deleteOldTraceBeforeStarting, filepath } = tracingConfig;
  // The hook stands left of || so that it runs on every render; behind forceTracing it would be
  // skipped whenever that is true, which React's rules for hooks forbid.
  const isWanted =
    useGlobalPreference(GlobalPreferenceKeys.TracingEnabled, Boolean, testEnvironment) || forceTracing;
  /** Whether the worker already does what the settings say, as it was told at its start. */
  const isAsStarted = useRef(isWanted === (getTracingConfig(testEnvironment) !== undefined));

  // Only the first run may be skipped, and only if both sides agree: with tracing unwanted and no
  // config, false === false, so nothing is sent. The ref is then cleared, so each later change
  // reaches the connector, a new file path included.
  useEffect(() => {
    if (isAsStarted.current) {
      isAsStarted.current = false;
      return;
    }
    void switchTracing(isWanted, filepath, deleteOldTraceBeforeStarting);
  }, [isWanted, filepath, deleteOldTraceBeforeStarting]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever changes the lock also tells the device
  useEffect(() => {
    host().lifecycle.setAppSecured(globalPrefs.safeBooleanFor(GlobalPreferenceKeys.PasscodeEnabled));
    if (isAndroid()) void recordAdvertisingID();
  }, []);
  return children;
}

async function recordAdvertisingID(): Promise<void> {
  try {
    const label = await host().getAdvertisingDeviceId();
    // An empty or missing ID records nothing.
    if (label) recordClientEvent({ category: 'client-general', action: 'got-advertising-id', label });
  } catch (error) {
    logger.error('Failed to get the advertisement ID', { error });
  }
}

/**
 * Rejections from the connector end as log entries, so the effect can start this without waiting
 * for it.
 */
async function switchTracing(isWanted: boolean, filepath: string, deleteOld: boolean): Promise<void> {
  if (!isWanted)
    return connector.stopTracing().then(
      () => logger.info('Tracing disabled'),
      (err) => logger.error('stopTracing error', { err }),
    );
  if (deleteOld)
    try {
      // A file that can't be deleted must not prevent tracing, so this has its own try and the
      // start below runs in either case.
      if (await host().files.exists(filepath)) await host().files.unlink(filepath);
    } catch (err) {
      logger.warn('Failed to unlink', { err, filepath });
    }
  return connector.startTracing({ filename: filepath }).then(
    () => logger.info('Tracing enabled'),
    (err) => logger.error('startTracing error', { err }),
  );
}

/** Tells the data layer when the app is in use: each time it comes to the front, and with each touch while signed in. */
export function SessionTracker({ children }: { children: ReactNode }) {
  const isAuthorized = useSubscription(authStateQuery).data === AuthStateEnum.Authorized;
  useEffect(
    () =>
      host().appState.onChange((status) => {
        if (status === 'active') void recordSession();
      }),
    [],
  );
  return (
    <RootViewFirstResponderCaptureListener
      onFirstResponderCapture={() => {
        // Touches on the sign-in form don't count as use, unlike a return to the front, which is
        // recorded whatever the sign-in state.
        if (isAuthorized) void recordSession();
      }}
    >
      {children}
    </RootViewFirstResponderCaptureListener>
  );
}
