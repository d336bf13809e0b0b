import {
  type MouseEvent,
  type ReactElement,
  type ReactNode,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { Animated, PanResponder, StyleSheet, View } from 'react-native';
import { useLatest } from '../../base/timing';
import { towardsEnd, useNativeDriver } from '../animation';

export interface SwipeableHandle {
  /** Closes the open row. */
  recenter(): void;
}
interface SwipeableProps {
  children: ReactNode;
  /** Empty as long as they aren't known. */
  rightButtons?: ReactElement[] | null;
  onSwipeStart?: () => void;
  onSwipeRelease?: () => void;
  onRightButtonsOpenComplete?: () => void;
  onRightButtonsCloseComplete?: () => void;
  /** If the finger lets go beyond this distance, the action runs at once. */
  rightActionActivationDistance?: number;
  onRightActionRelease?: () => void;
  bounceOnMount?: boolean;
  onRef?: (handle: SwipeableHandle) => void;
}

/** Of the buttons, until they are drawn. */
const USUAL_WIDTH = 100;

const stop = (event: Event) => event.stopPropagation();
/** Unlike a finger, a mouse that lets go also clicks what it has dragged. */
function ignoreClick(): void {
  addEventListener('click', stop, true);
  setTimeout(() => removeEventListener('click', stop, true));
}

/**
 * A row that can be swiped towards its start, to show the buttons at its end. Keyboard users reach the buttons behind the
 * row, and moving the focus there shows them. The right mouse button does that, too.
 */
export function Swipeable(props: SwipeableProps) {
  const { children, rightButtons, bounceOnMount, onRef } = props;
  const latest = useLatest(props);
  const offset = useRef(new Animated.Value(0)).current;
  const row = useRef({ width: 0, rest: 0, isAwaited: false }).current;
  const [isUncovered, setIsUncovered] = useState(false);

  const { responder, recenter, uncover } = useMemo(() => {
    const settle = (to: number, velocity = 0, isAwaited = false) => {
      const wasOpen = row.rest !== 0;
      row.rest = to;
      row.isAwaited = isAwaited;
      Animated.spring(offset, {
        toValue: to,
        velocity,
        overshootClamping: true,
        speed: 20,
        useNativeDriver,
      }).start(({ finished }) => {
        if (!finished) return;
        if (to !== 0) latest.current.onRightButtonsOpenComplete?.();
        else {
          if (!row.isAwaited) setIsUncovered(false);
          if (wasOpen) latest.current.onRightButtonsCloseComplete?.();
        }
      });
    };
    /** On a slow device the buttons may not be known or drawn yet when the finger lets go. The row opens once they are. */
    const uncover = (velocity?: number) => settle(-row.width, velocity, !row.width);
    const release = (dx: number, vx: number) => {
      const moved = row.rest + dx;
      const { rightActionActivationDistance: distance = Number.MAX_VALUE } = latest.current;
      latest.current.onSwipeRelease?.();
      if (-moved > distance) {
        latest.current.onRightActionRelease?.();
        settle(0);
      } else if (vx < -0.3 || (vx < 0.3 && -moved > (row.width || USUAL_WIDTH) / 2)) uncover(vx);
      else settle(0, vx);
    };
    const responder = PanResponder.create({
      onMoveShouldSetPanResponder: (_, { dx, dy }) =>
        !!latest.current.rightButtons &&
        Math.abs(dx) > 8 &&
        Math.abs(dx) > 2 * Math.abs(dy) &&
        (dx * towardsEnd() < 0 || row.rest !== 0),
      onPanResponderGrant: () => {
        offset.stopAnimation();
        row.isAwaited = false;
        setIsUncovered(true);
        latest.current.onSwipeStart?.();
      },
      onPanResponderMove: (_, { dx }) => {
        const moved = Math.min(0, row.rest + dx * towardsEnd());
        // Beyond its buttons, the row follows the finger more slowly.
        const beyond = Math.max(0, -moved - row.width);
        offset.setValue(moved + beyond * 0.6);
      },
      onPanResponderRelease: (_, { dx, vx }) => {
        ignoreClick();
        release(dx * towardsEnd(), vx * towardsEnd());
      },
      // The system has taken over the touch, so the user hasn't decided anything.
      onPanResponderTerminate: () => {
        latest.current.onSwipeRelease?.();
        settle(row.rest);
      },
      onPanResponderTerminationRequest: () => false,
    });
    return { responder, recenter: () => settle(0), uncover };
  }, [offset, row, latest]);

  useEffect(() => onRef?.({ recenter }), [onRef, recenter]);
  useEffect(() => {
    if (!bounceOnMount) return;
    setIsUncovered(true);
    const bounce = Animated.sequence([
      Animated.timing(offset, { toValue: -40, duration: 250, delay: 300, useNativeDriver }),
      Animated.spring(offset, { toValue: 0, useNativeDriver }),
    ]);
    bounce.start(() => setIsUncovered(false));
    return () => bounce.stop();
  }, [bounceOnMount, offset]);

  const openByMouse = (event: MouseEvent) => {
    // A long touch also triggers this event, but has a meaning of its own.
    if ((event.nativeEvent as PointerEvent).pointerType === 'touch') return;
    event.preventDefault();
    if (row.rest) return recenter();
    setIsUncovered(true);
    uncover();
  };

  return (
    <View
      style={styles.frame}
      {...responder.panHandlers}
      onFocus={() => setIsUncovered(true)}
      {...(rightButtons && { onContextMenu: openByMouse })}
      onBlur={(event) => {
        const { currentTarget, relatedTarget } = event as unknown as FocusEvent;
        if (row.rest && !(currentTarget as Node).contains(relatedTarget as Node | null)) recenter();
      }}
    >
      <Animated.View
        style={[styles.row, { transform: [{ translateX: Animated.multiply(offset, towardsEnd()) }] }]}
      >
        {children}
      </Animated.View>
      {!!rightButtons?.length && isUncovered && (
        <View
          style={styles.buttons}
          onFocus={() => uncover()}
          onLayout={({ nativeEvent }) => {
            row.width = nativeEvent.layout.width;
            if (row.isAwaited) uncover();
          }}
        >
          {rightButtons}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { overflow: 'hidden', touchAction: 'pan-y' as never },
  row: { zIndex: 1 },
  buttons: { position: 'absolute', end: 0, top: 0, bottom: 0, flexDirection: 'row' },
});
