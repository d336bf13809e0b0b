/*
 * Offers a switch for synchronizing on Wi-Fi only and a button that synchronizes now. The switch
 * just writes the global preference; pausing and starting aren't done here. The button checks the
 * connection, runs a mutation and reports success by a toast, which the presenter around the
 * screen shows if useToastsHere allows it. While the work runs, the button is disabled and its
 * icon turns.
 */
import { useContext, useEffect, useRef } from 'react';
import { Animated, Easing, StyleSheet, TouchableOpacity, View } from 'react-native';
import { logger } from '../../../core/logger';
import type { Screen } from '../../app/navigation/routes';
import { AppConfigContext } from '../../app/shell/AppConfig';
import { useBar } from '../../app/shell/useBar';
import {
  BuildType,
  forceDownSyncMutation,
  GlobalPreferenceKeys,
  getBuildType,
  gql,
  TimeInterval,
  useGlobalPreferences,
} from '../../data';
import {
  HalcyonText,
  host,
  SettingsRow,
  SyncIcon,
  showToast,
  space,
  ToastPresenter,
  useNativeDriver,
  useTheme,
  useWork,
} from '../../kit';
import { knowsNetworks, useIsSyncWifiOnly } from './mobileData';
import { alertNoConnection } from './support/noConnection';
import { text } from './texts';
import { useToastsHere } from './useToastsHere';

/** Waits until the service has seen what was sent, so that tests know it there. */
const forceDownSyncForTestsMutation = gql(
  'mutation { ForceDownsync(wait: true, flushMutations: true, waitForRoundtrip: true) { success } }',
);

/**
 * Being a component, it reads the toast colour from the theme where the toast is rendered, not
 * where showToast is called.
 */
function SyncComplete() {
  return <HalcyonText style={{ color: useTheme().toast.color }}>{text('syncComplete')}</HalcyonText>;
}

/**
 * The turning is one long animation instead of a loop: 1000 turns of 4000 ms last 4,000,000 ms, a
 * little over an hour, after which the icon would stand still.
 */
const TURNS = 1000;
const TURN_MS = 4000;
function TurningSyncIcon({ color }: { color: string }) {
  // The ref keeps one animated value across renders, so a new render doesn't set the icon back to
  // its start.
  const turn = useRef(new Animated.Value(0)).current;
  useEffect(() => {
    const turning = Animated.timing(turn, {
      toValue: TURNS,
      duration: TURNS * TURN_MS,
      easing: Easing.linear,
      useNativeDriver,
    });
    turning.start();
    // The icon is removed when the work ends, and without this the animation would run on.
    return () => turning.stop();
  }, [turn]);
  // The range names just one turn, but interpolation goes on past its end by default: a value of
  // 2.5 gives 900 degrees.
  const rotate = turn.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '360deg'] });
  return (
    <Animated.View style={{ transform: [{ rotate }] }}>
      <SyncIcon color={color} />
    </Animated.View>
  );
}

function SyncNowButton() {
  const { primaryColor, syncSettings } = useTheme();
  const { testEnvironment } = useContext(AppConfigContext);
  const [sync, isBusy] = useWork(async () => {
    // Compared with true, so a state that isn't known yet also counts as no connection.
    if (host().network.isInternetReachable !== true) return alertNoConnection();
    const time = new TimeInterval();
    // The ordinary mutation is used outside the test environment, so users don't wait for the full
    // round trip.
    const mutation = testEnvironment ? forceDownSyncForTestsMutation : forceDownSyncMutation;
    try {
      const isDone = await mutation.execute();
      logger.info(`ForceDownsync completed in ${time.getDuration()} ms`);
      // Only an answer of exactly true brings the toast. The time is logged for any answer, but
      // not when the mutation throws.
      if (isDone === true) showToast({ data: <SyncComplete />, position: 'bottom' });
    } catch (error) {
      logger.error('ForceDownsync error:', error);
    }
  });
  const color = isBusy ? syncSettings.disabledButtonColor : primaryColor;
  return (
    <TouchableOpacity role="button" disabled={isBusy} onPress={sync} style={styles.button}>
      <HalcyonText look="name" style={{ color }}>
        {text('syncNow')}
      </HalcyonText>
      {isBusy && <TurningSyncIcon color={color} />}
    </TouchableOpacity>
  );
}

export const SyncSettings: Screen = () => {
  useBar({ title: text('syncSettingsTitle') });
  const { bgPrimaryColor } = useTheme();
  const hasToasts = useToastsHere();
  const globalPrefs = useGlobalPreferences();
  const isWifiOnly = useIsSyncWifiOnly();
  // The switch is absent from App Store builds. Elsewhere it needs a device that can tell networks
  // apart, or a preference that is already on, since otherwise the user couldn't turn it off
  // again.
  return (
    <ToastPresenter enabled={hasToasts}>
      <View style={{ flex: 1, backgroundColor: bgPrimaryColor }}>
        {getBuildType() !== BuildType.AppStore && (isWifiOnly || knowsNetworks()) && (
          <SettingsRow
            text={text('syncOnWIFI')}
            subText={text('syncOnWIFIDescription')}
            isSwitch
            isSwitchSelected={isWifiOnly}
            onPress={() => globalPrefs.setValue(!isWifiOnly, GlobalPreferenceKeys.SyncWifiOnly)}
          />
        )}
        <SyncNowButton />
      </View>
    </ToastPresenter>
  );
};

const styles = StyleSheet.create({
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    minHeight: 50,
    paddingVertical: space.md,
    paddingHorizontal: space.lg,
  },
});
