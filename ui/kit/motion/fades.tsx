/*
 * Fades, slides and unfolds content while keeping whatever is out of sight away from focus and
 * touch. The two fading components turn `visible` into a target of 0 or 1, let `useProgress` run a
 * value towards it and derive the opacity from that value. They read `visible` in opposite senses,
 * so one can't simply replace the other. `ExpandableView` animates the layout instead.
 */
import { type ReactElement, type ReactNode, useEffect, useRef, useState } from 'react';
import { Animated, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { animateNextLayout, towardsEnd, useNativeDriver } from '../animation';

export const DEFAULT_DURATION = 300;
export const Direction = { RIGHT: 0, LEFT: 1 } as const;
export type Direction = (typeof Direction)[keyof typeof Direction];

interface FadeProps {
  visible: boolean;
  duration?: number;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/**
 * `start` counts at the first render only, as the ref keeps its value afterwards. When the target
 * changes midway, the cleanup stops the old run and the new one goes on from the value reached,
 * without a jump.
 */
function useProgress(target: number, start: number, duration: number) {
  const value = useRef(new Animated.Value(start)).current;
  useEffect(() => {
    const run = Animated.timing(value, { toValue: target, duration, useNativeDriver });
    run.start();
    return () => run.stop();
  }, [target, duration, value]);
  return value;
}

/** `visible` is the state in which the children are hidden: they fade out when it becomes true. */
export function FadeInOut({
  visible,
  duration = DEFAULT_DURATION,
  style,
  ignoreInitial,
  children,
}: FadeProps & { ignoreInitial?: boolean }) {
  const target = visible ? 0 : 1;
  // Starting at the opposite end makes the first render fade as well. With `ignoreInitial` start
  // and target are equal, so nothing is seen to move until `visible` changes.
  const opacity = useProgress(target, ignoreInitial ? target : 1 - target, duration);
  return (
    <Animated.View aria-hidden={visible} style={[style, { opacity }, visible && leaving(duration)]}>
      {children}
    </Animated.View>
  );
}

interface SlideProps extends FadeProps {
  direction?: Direction;
  distance?: number;
  /** Takes no room in the layout. */
  onlyAbsolute?: boolean;
}
export function FadeAndSlideInOut({
  visible,
  duration = DEFAULT_DURATION,
  style,
  direction = Direction.RIGHT,
  distance = 75,
  onlyAbsolute = false,
  children,
}: SlideProps) {
  const target = visible ? 1 : 0;
  const progress = useProgress(target, target, duration);
  // The sign of `distance` is dropped; the direction decides. If `towardsEnd()` gives 1, the
  // default 75 with `LEFT` becomes -75, and half way through the content stands at -37.5.
  const away = Math.abs(distance) * (direction === Direction.RIGHT ? 1 : -1) * towardsEnd();
  const translateX = progress.interpolate({ inputRange: [0, 1], outputRange: [away, 0] });
  // The moving view is absolute and takes no room, so unless `onlyAbsolute` is set an unseen
  // second copy of the children holds the space. The children are then mounted twice.
  return (
    <View>
      <Animated.View
        aria-hidden={!visible}
        style={[
          style,
          { position: 'absolute', top: 0, opacity: progress, transform: [{ translateX }] },
          !visible && leaving(duration),
          !onlyAbsolute && { start: 0, end: 0 },
        ]}
      >
        {children}
      </Animated.View>
      {!onlyAbsolute && (
        <View aria-hidden style={styles.unseen}>
          {children}
        </View>
      )}
    </View>
  );
}

interface ExpandableViewProps {
  sections: readonly { name: string; content: ReactElement }[];
  /** How many of the sections are visible. */
  expandedSections: number;
}
export function ExpandableView({ sections, expandedSections }: ExpandableViewProps) {
  // Lags behind the prop by one render, so that `animateNextLayout` is called before the heights
  // change. Sections beyond the count stay mounted at height 0 and keep their state.
  const [shown, setShown] = useState(expandedSections);
  useEffect(() => {
    if (expandedSections === shown) return;
    animateNextLayout();
    setShown(expandedSections);
  }, [expandedSections, shown]);
  return (
    <View>
      {sections.map(({ name, content }, place) => (
        <View key={name} aria-hidden={place >= shown} style={place < shown ? null : styles.collapsed}>
          {content}
        </View>
      ))}
    </View>
  );
}

/** Keeps the focus away from what can't be seen. */
const hidden = { visibility: 'hidden' } as ViewStyle;
/** The same for views that fade out, at the end of that. */
const leaving = (duration: number) =>
  ({
    ...hidden,
    pointerEvents: 'none',
    transitionProperty: 'visibility',
    transitionDuration: `${duration}ms`,
  }) as ViewStyle;
/**
 * `hidden` is spread while the module loads, so it has to be declared above this; `leaving` is
 * called only during a render.
 */
const styles = StyleSheet.create({
  unseen: { opacity: 0, pointerEvents: 'none', ...hidden },
  collapsed: { height: 0, overflow: 'hidden', ...hidden },
});
