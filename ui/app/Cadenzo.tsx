/*
 * Supplies the experiment properties to the app and acts on one of them, the list of unsupported
 * versions. CadenzoProvider merges the subscribed reply with built-in values and manual overrides,
 * and puts the result into a context together with a loading flag. That flag ends with the first
 * reply or shortly after the sync is complete, so a missing reply can't hold up the app for ever.
 * CadenzoBuildInvalidator reads the same context and moves between an alert and a sign-out until
 * one succeeds.
 */
import { type ReactNode, useContext, useEffect, useMemo, useRef, useState } from 'react';
import { deepUpdateImmutable, isRecord } from '../../core/immutable';
import { safeParse } from '../../core/json';
import { logger } from '../../core/logger';
import { signOut } from '../account/signOut';
import {
  beginMeasurement,
  type Cadenzo,
  CadenzoContext,
  CadenzoPropState,
  cadenzoPropsQuery,
  defaultProps,
  endMeasurement,
  MetricLevel,
  MetricName,
  type PropertyRecord,
  useCadenzoOverrides,
  useSubscription,
} from '../data';
import { I18NTable, textsOf, translate, translateAndFormatString, translateUnchecked } from '../i18n';
import { ActivityIndicatorOverlayBox, host, SyncProgressContext, showAlert } from '../kit';
import { cadenzoOverrideBranches } from '../services/debug/cadenzoOverrides';

/** The built-in values, then the service's, then the branches that were switched on by hand. */
export function mergeProps(reply: string | undefined, overrides: readonly string[]): PropertyRecord | null {
  // Null means no reply yet, which the provider turns into the Default state. A reply that can't
  // be read still gives a record, made of built-in values and overrides, and so counts as fetched.
  if (reply === undefined) return null;
  const answer = safeParse<{ props?: { halcyon_props?: unknown } }>(reply);
  if (!isRecord(answer)) logger.error('The experiment properties could not be read');
  const fetched = answer?.props?.halcyon_props;
  // Object.assign is shallow and skips undefined, so an unknown key adds nothing, and of two
  // branches with the same top-level property the later one replaces the whole value.
  const forced = Object.assign(
    {},
    ...overrides.map((key) => cadenzoOverrideBranches[key]?.override),
  ) as PropertyRecord;
  return deepUpdateImmutable(deepUpdateImmutable(defaultProps, isRecord(fetched) ? fetched : {}), forced);
}

/**
 * Turns trial_end_title into trialEndTitle, and step_2 into step2, to match the keys of the
 * bundled texts.
 */
const camelCase = (key: string) => key.replace(/_(\w)/g, (_, letter: string) => letter.toUpperCase());
export const translateCadenzoPartial: Cadenzo['translateCadenzoPartial'] =
  (props, namespace, params) => (key) => {
    // A text from the service goes before the bundled one. An empty string is also a text and is
    // returned as such; only a missing entry, a value of another type or the _IGNORE_ mark leads
    // on to the bundled translation.
    const entry = props?.[key];
    const text = isRecord(entry) ? entry.l10n_value : undefined;
    if (typeof text === 'string' && text !== '_IGNORE_')
      return params ? translateAndFormatString(text, params) : text;
    return namespace === undefined ? '' : translateUnchecked(namespace, camelCase(key), params);
  };

/**
 * Counted from the end of the sync, not from mounting.
 */
const CONFIGURATION_TIMEOUT_MS = 200;

export function CadenzoProvider({ children }: { children: ReactNode }) {
  const { data: reply } = useSubscription(cadenzoPropsQuery);
  const [overrides] = useCadenzoOverrides();
  const isSynced = useContext(SyncProgressContext).syncPercent === 100;
  const [hasWaited, setHasWaited] = useState(false);
  const hasReply = reply !== undefined;
  // The timer below sees only the values of the render that started it. The ref lets it read
  // whether a reply has come since, without hasReply as a dependency that would restart the wait.
  const latest = useRef(hasReply);
  latest.current = hasReply;

  // The initialiser runs once per mount, so both measurements begin together and keep their
  // identity. The timeout one is ended only if the wait really runs out.
  const [measured] = useState(() => {
    logger.info('CadenzoProvider mounted & useSubscription set up');
    return {
      loaded: beginMeasurement(MetricName.CadenzoLoaded),
      timeout: beginMeasurement(
        MetricName.CadenzoTimeout,
        undefined,
        { timeout: CONFIGURATION_TIMEOUT_MS },
        MetricLevel.Prod,
      ),
    };
  });
  useEffect(() => {
    if (hasReply) endMeasurement(measured.loaded);
  }, [hasReply, measured]);
  useEffect(() => {
    // Until the sync is complete no wait begins, and loading stays true however long that takes,
    // unless a reply arrives. LoadingScreen needs loading to be false, so this also limits how
    // long it stays after reaching 100 percent.
    if (!isSynced) return;
    const timer = setTimeout(() => {
      if (latest.current) return;
      endMeasurement(measured.timeout);
      setHasWaited(true);
    }, CONFIGURATION_TIMEOUT_MS);
    return () => clearTimeout(timer);
  }, [isSynced, measured]);

  // Memoised so that consumers of the context render again only when the reply, the overrides or
  // the end of the wait change something.
  const value = useMemo<Cadenzo>(() => {
    const props = mergeProps(reply, overrides);
    return {
      cadenzoPropState: props ? CadenzoPropState.ValidFetched : CadenzoPropState.Default,
      cadenzoProps: props ?? defaultProps,
      loading: reply === undefined && !hasWaited,
      translateCadenzoPartial,
    };
  }, [reply, overrides, hasWaited]);
  return <CadenzoContext.Provider value={value}>{children}</CadenzoContext.Provider>;
}

/** A build that the service no longer supports signs out; what is not sent yet is sent first. */
export function CadenzoBuildInvalidator({ children }: { children: ReactNode }) {
  const { cadenzoProps } = useContext(CadenzoContext);
  const [isAlertUp, setIsAlertUp] = useState(false);
  const [isSigningOut, setIsSigningOut] = useState(false);
  const unsupported = cadenzoProps.unsupported_versions;
  const { version, buildNumber } = host().device;
  // The entry must match exactly: version 1.2 with build 3 is looked up as 1.2.3. The value comes
  // from outside, hence the check for an array.
  const isUnsupported = Array.isArray(unsupported) && unsupported.includes(`${version}.${buildNumber}`);

  useEffect(() => {
    // One round at a time. isAlertUp stays true from the first alert through the sign-out and the
    // failure alert; only OK on the latter clears it, which runs this effect again and brings back
    // the update alert.
    if (!isUnsupported || isAlertUp || isSigningOut) return;
    const text = textsOf('Alert');
    const leave = async () => {
      setIsSigningOut(true);
      // A rejection is turned into false, so it takes the same way as a sign-out that reports no
      // success.
      const isSignedOut = await signOut({ reason: 'client requested logout' }).catch((error) => {
        logger.error('Failed to logout', error);
        return false;
      });
      setIsSigningOut(false);
      // Signing out removes this component. Until then, the alert must not appear again.
      if (isSignedOut) return;
      const again = { text: text('alertOKButtonTitle'), onPress: () => setIsAlertUp(false) };
      showAlert(text('alertFailedToLogoutTitle'), '', [again], { cancelable: false });
    };
    setIsAlertUp(true);
    showAlert(
      text('updateAvailableTitle'),
      text('updateAvailableMessage'),
      [{ text: text('alertOKButtonTitle'), onPress: () => void leave() }],
      { cancelable: false },
    );
  }, [isUnsupported, isAlertUp, isSigningOut]);
  return (
    <>
      <ActivityIndicatorOverlayBox
        visible={isSigningOut}
        text={translate(I18NTable.Settings, 'signingOut')}
      />
      {children}
    </>
  );
}
