/*
 * Turns a finger's downward drag into a pull distance, and that distance into the place and
 * opacity of a spinner. The touch handlers write to one mutable `touch` record and one animated
 * value, so a moving finger causes no render here. On release, the distance decides whether
 * `onRefresh` is called. The caller has to pass scroll positions to `scrolledTo`, since the
 * handlers pull only while the last one isn't above 0.
 */
import { useEffect, useMemo, useRef } from 'react';
import { ActivityIndicator, Animated, type GestureResponderEvent, StyleSheet } from 'react-native';
import type { PullToRefresh } from '../../base/pullToRefresh';
import { useLatest } from '../../base/timing';
import { I18NTable, translate } from '../../i18n';
import { useNativeDriver } from '../animation';
import { HalcyonText } from '../text';
import { space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';

/**
 * Compared with the halved distance, so the finger itself has to travel 144 to start a refresh.
 */
const triggerDistance = 72;

/** Browsers give a position for each finger, not for the event. */
const finger = ({ nativeEvent }: GestureResponderEvent) => nativeEvent.touches[0] ?? nativeEvent;

/**
 * Browsers have no refresh control: this one follows the finger while a scroll view stands at its top. Spread
 * `scrollProps` onto the scroll view and draw `spinner` over it.
 */
export function usePullGesture(refresh: PullToRefresh | undefined) {
  const { actionMenu, primaryColor, textColor } = useTheme();
  const pull = useRef(new Animated.Value(0)).current;
  const touch = useRef({ startY: 0, startX: 0, isPulling: false, top: 0, distance: 0 }).current;
  const latest = useLatest(refresh);
  const refreshing = refresh?.refreshing ?? false;

  // Holds the spinner in view while `refreshing` is true and hides it afterwards, also when the
  // refresh began without a pull. Cleanup stops the running animation, so that it can't compete
  // with the next.
  useEffect(() => {
    const settle = Animated.timing(pull, {
      toValue: refreshing ? triggerDistance : 0,
      duration: 200,
      useNativeDriver,
    });
    settle.start();
    return () => settle.stop();
  }, [refreshing, pull]);

  // The handlers read `refresh` through `latest`, so they keep their identity when the caller
  // passes a new object.
  const scrollProps = useMemo(() => {
    const end = () => {
      // A tap or an ordinary scroll ends here too, and must neither refresh nor move the spinner.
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
        // While no pull is possible, the start follows the finger. When a list scrolled by 300
        // reaches its top in mid-touch, the pull then begins at 0 instead of jumping by the
        // distance already covered.
        if (enabled === false || refreshing || touch.top > 0) {
          touch.startY = pageY;
          return;
        }
        const dy = pageY - touch.startY;
        // Starting takes at least 8 downwards and no more sideways than down: 20 down and 5 across
        // pulls, 20 down and 30 across doesn't. Once begun, the pull also follows the finger back
        // up.
        if (!touch.isPulling && (dy < 8 || dy < Math.abs(pageX - touch.startX))) return;
        touch.isPulling = true;
        touch.distance = Math.max(0, dy * 0.5);
        // The spinner stops at 93.6, while `distance` goes on growing.
        pull.setValue(Math.min(touch.distance, triggerDistance * 1.3));
      },
      onTouchEnd: end,
      onTouchCancel: end,
      // Takes the touch over from the row under the finger, which then no longer counts as pressed.
      onMoveShouldSetResponderCapture: () => touch.isPulling,
    };
  }, [pull, touch, latest]);

  const spinner = refresh && (
    <Animated.View
      aria-hidden={!refreshing}
      style={[
        styles.spinner,
        { top: -48, backgroundColor: actionMenu.backgroundColor },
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
        <HalcyonText look="detail" style={{ color: textColor }}>
          {refresh.title}
        </HalcyonText>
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
    gap: space.sm,
    borderRadius: 20,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    zIndex: 2,
    pointerEvents: 'none',
    boxShadow: '0 1px 6px rgba(0, 0, 0, 0.2)',
  },
});
