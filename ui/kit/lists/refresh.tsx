import { useEffect, useMemo, useRef, useState } from 'react';
import { ActivityIndicator, Animated, type GestureResponderEvent, StyleSheet } from 'react-native';
import { createLogger } from '../../../core/logger';
import { I18NTable, translate } from '../../i18n';
import { useNativeDriver } from '../animation';
import { host, isAndroid } from '../host';
import { HalcyonText } from '../text';
import { useTheme } from '../theme/ThemeProvider';
import { useDebounced, useLatest } from '../timing';

const log = createLogger('ui');

export interface PullToRefresh {
  refreshing: boolean;
  onRefresh: () => void;
  title?: string;
  enabled?: boolean;
}

let download: () => Promise<unknown> = async () => {};
/** The app tells how everything is fetched from the service at once. */
export const setForceDownload = (next: () => Promise<unknown>) => {
  download = next;
};

const betweenDownloads = 5000;
const longestSpinner = 2000;

/** A pull fetches from the service; pulls in a row fetch once more when they are over. */
export function usePullToRefresh(): PullToRefresh {
  const [refreshing, setRefreshing] = useState(false);
  const [reachable, setReachable] = useState(host().network.isInternetReachable);

  useEffect(() => host().network.onChange(setReachable), []);
  useEffect(() => {
    if (!refreshing) return;
    const timer = setTimeout(() => setRefreshing(false), longestSpinner);
    return () => clearTimeout(timer);
  }, [refreshing]);

  const onRefresh = useDebounced(
    () => {
      setRefreshing(true);
      download()
        .catch((error) => log.error('Exec fetch failed', error))
        .finally(() => setRefreshing(false));
    },
    betweenDownloads,
    { leading: true },
  );

  const title = isAndroid() ? undefined : reachable ? '' : translate(I18NTable.Errors, 'errorOffline');
  const enabled = isAndroid() ? (reachable ?? undefined) : undefined;
  return useMemo(() => ({ refreshing, onRefresh, title, enabled }), [refreshing, onRefresh, title, enabled]);
}

const triggerDistance = 72;

/** Browsers tell the place of each finger, not of the event. */
const finger = ({ nativeEvent }: GestureResponderEvent) => nativeEvent.touches[0] ?? nativeEvent;

/**
 * Browsers have no refresh control: this one follows the finger while a scroll view stands at its top. Spread
 * `scrollProps` onto the scroll view and draw `spinner` over it.
 */
export function usePullGesture(refresh: PullToRefresh | undefined, offset = 0) {
  const { actionMenu, primaryColor, textColor } = useTheme();
  const pull = useRef(new Animated.Value(0)).current;
  const touch = useRef({ startY: 0, startX: 0, isPulling: false, top: 0, distance: 0 }).current;
  const latest = useLatest(refresh);
  const refreshing = refresh?.refreshing ?? false;

  useEffect(() => {
    const settle = Animated.timing(pull, {
      toValue: refreshing ? triggerDistance : 0,
      duration: 200,
      useNativeDriver,
    });
    settle.start();
    return () => settle.stop();
  }, [refreshing, pull]);

  const scrollProps = useMemo(() => {
    const end = () => {
      if (!touch.isPulling) return;
      touch.isPulling = false;
      if (touch.distance >= triggerDistance) latest.current?.onRefresh();
      const back = latest.current?.refreshing ? triggerDistance : 0;
      Animated.timing(pull, { toValue: back, duration: 200, useNativeDriver }).start();
    };
    return {
      onTouchStart: (event: GestureResponderEvent) => {
        const { pageX, pageY } = finger(event);
        touch.startX = pageX;
        touch.startY = pageY;
        touch.isPulling = false;
        touch.distance = 0;
      },
      onTouchMove: (event: GestureResponderEvent) => {
        const { pageX, pageY } = finger(event);
        const { enabled, refreshing } = latest.current ?? { enabled: false, refreshing: false };
        if (enabled === false || refreshing || touch.top > 0) {
          touch.startY = pageY;
          return;
        }
        const dy = pageY - touch.startY;
        if (!touch.isPulling && (dy < 8 || dy < Math.abs(pageX - touch.startX))) return;
        touch.isPulling = true;
        touch.distance = Math.max(0, dy * 0.5);
        pull.setValue(Math.min(touch.distance, triggerDistance * 1.3));
      },
      onTouchEnd: end,
      onTouchCancel: end,
      // A row under the finger is let go: it isn't pressed any more.
      onMoveShouldSetResponderCapture: () => touch.isPulling,
    };
  }, [pull, touch, latest]);

  const spinner = refresh && (
    <Animated.View
      aria-hidden={!refreshing}
      style={[
        styles.spinner,
        { top: offset - 48, backgroundColor: actionMenu.backgroundColor },
        {
          opacity: pull.interpolate({
            inputRange: [0, 16, triggerDistance],
            outputRange: [0, 0.4, 1],
            extrapolate: 'clamp',
          }),
          transform: [{ translateY: pull }],
        },
      ]}
    >
      <ActivityIndicator
        accessibilityLabel={translate(I18NTable.Alert, 'Loading')}
        size="small"
        color={primaryColor}
        animating={refreshing}
        hidesWhenStopped={false}
      />
      {refresh.title ? (
        <HalcyonText style={{ fontSize: 14, color: textColor }}>{refresh.title}</HalcyonText>
      ) : null}
    </Animated.View>
  );
  /** Called with every scroll position, so that only a list at its top can be pulled. */
  const scrolledTo = (top: number) => {
    touch.top = top;
  };
  return { scrollProps: refresh ? scrollProps : {}, spinner, scrolledTo };
}

const styles = StyleSheet.create({
  spinner: {
    position: 'absolute',
    alignSelf: 'center',
    minWidth: 40,
    height: 40,
    paddingHorizontal: 10,
    gap: 8,
    borderRadius: 20,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    zIndex: 2,
    pointerEvents: 'none',
    boxShadow: '0 1px 6px rgba(0, 0, 0, 0.2)',
  },
});
