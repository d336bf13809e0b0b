/*
 * Lets a finger drag a bottom panel between its collapsed and full height. The gestures move one
 * animated `height`, which is passed to `children`; the content has to apply it, as the panel sets
 * no height itself. `isExpanded` holds the state in which the panel rests, and an effect brings
 * the height there whenever that state or one of the two heights changes.
 */
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import {
  Animated,
  LayoutAnimation,
  type LayoutAnimationConfig,
  PanResponder,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native';
import { useLatest } from '../../base/timing';
import { Colors } from '../theme';

interface DraggableViewProps {
  /** Height of the collapsed panel. */
  childHeight: number;
  /** Height of the expanded panel. */
  maxHeight: number;
  close: () => void;
  isListScrollable?: boolean;
  resizeAnimationConfig?: LayoutAnimationConfig;
  maxWidth?: number;
  children: (panel: { isExpanded: boolean; height: Animated.Value }) => ReactNode;
}

/** A panel at the bottom that is pulled up to its full height or flung down to close. */
export function DraggableView(props: DraggableViewProps) {
  const { childHeight, maxHeight, resizeAnimationConfig, maxWidth, children } = props;
  const [isExpanded, setIsExpanded] = useState(childHeight === maxHeight);
  const height = useRef(new Animated.Value(childHeight)).current;
  // The gesture handlers are made once, so they read the current props and state through this.
  const latest = useLatest({ ...props, isExpanded });

  const moveTo = useRef((target: number) => {
    // The native driver can't animate a height, which is part of the layout.
    Animated.timing(height, { toValue: target, duration: 200, useNativeDriver: false }).start();
  }).current;

  useEffect(() => {
    if (resizeAnimationConfig) LayoutAnimation.configureNext(resizeAnimationConfig);
    moveTo(isExpanded ? maxHeight : childHeight);
  }, [isExpanded, maxHeight, childHeight, resizeAnimationConfig, moveTo]);

  // Made once, because a new responder in the middle of a drag would lose track of the gesture.
  const { handle, panel } = useMemo(() => {
    const rest = () => {
      const { isExpanded, maxHeight, childHeight } = latest.current;
      return isExpanded ? maxHeight : childHeight;
    };
    const drag = (mayDrag: () => boolean) =>
      PanResponder.create({
        // Takes only moves that are more vertical than sideways and longer than 2 points, so taps
        // still reach the content.
        onMoveShouldSetPanResponder: (_, { dx, dy }) =>
          mayDrag() && Math.abs(dy) > Math.abs(dx) && Math.abs(dy) > 2,
        // `dy` grows downwards. From a rest of 200 with a maximum of 500, a pull of -120 gives
        // 320, and one of -400 stops at 500.
        onPanResponderMove: (_, { dy }) =>
          moveTo(Math.max(0, Math.min(latest.current.maxHeight, rest() - dy))),
        // The direction at the moment of release decides, not the distance: downwards closes, and
        // upwards or standing still expands.
        onPanResponderRelease: (_, { vy }) => {
          if (vy > 0) {
            latest.current.close();
            setIsExpanded(false);
            // If the panel was already collapsed, the state doesn't change and the effect doesn't
            // run, so the height has to be moved here.
            moveTo(latest.current.childHeight);
          } else {
            setIsExpanded(true);
            moveTo(latest.current.maxHeight);
          }
        },
        onPanResponderTerminationRequest: () => false,
        // The system has taken the finger away, for a call or a gesture of its own.
        onPanResponderTerminate: () => moveTo(rest()),
      }).panHandlers;
    // The handle can always drag. The content can't while it is an expanded list that scrolls, or
    // the two would compete for the same finger.
    return {
      handle: drag(() => true),
      panel: drag(() => !(latest.current.isExpanded && latest.current.isListScrollable)),
    };
  }, [latest, moveTo]);

  return (
    <View style={[styles.panel, { maxWidth }]}>
      <View {...handle} style={styles.handle}>
        <View style={styles.bar} />
      </View>
      <View
        {...panel}
        style={{ touchAction: isExpanded && props.isListScrollable ? 'auto' : 'none' } as ViewStyle}
      >
        {children({ isExpanded, height })}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { width: '100%', alignSelf: 'center' },
  /** 20 points are free above the bar; the finger may also begin a little higher. */
  handle: {
    alignItems: 'center',
    paddingTop: 30,
    marginTop: -10,
    paddingBottom: 10,
    touchAction: 'none' as never,
  },
  bar: { width: 37, height: 4, borderRadius: 2, backgroundColor: Colors.Gray95 },
});
