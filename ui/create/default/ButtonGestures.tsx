/*
 * Turns a horizontal drag over its children into a new note or a new task. One pan responder, made
 * on the first render, follows the finger and writes the distance into two animated values, which
 * Colour draws as overlays that let touches through. On release, a colour that came all the way
 * runs its action and is reset later; otherwise it glides back. Props and callbacks reach the
 * responder through a ref-like holder, since its closures outlive the render that made them.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { Animated, Easing, PanResponder, StyleSheet, Vibration, View } from 'react-native';
import {
  featuresEnabled,
  NoteEventCreationButtonLabels,
  useDefaultCreateButtonGesturesUsedU,
} from '../../data';
import { Colors, NoteIcon, TaskIcon, useLatest, useNativeDriver } from '../../kit';
import { useCreateButtonActions } from '../actions';
import { useTrackedTimeouts } from '../useTrackedTimeouts';

/**
 * Movement up to and including 10 stays with the Pressable, so a slightly shaky tap still counts
 * as a tap.
 */
const startDistance = 10;
/**
 * How long a completed colour keeps covering the button before it is reset.
 */
const holdTimeMs = 2000;
const tickMs = 10;

interface Props {
  /** Absent until the button has been measured. */
  width?: number;
  height: number;
  children: ReactNode;
}
/** A swipe pulls a colour across the button: to the left for a new note, to the right for a new task. */
export function ButtonGestures({ width, height, children }: Props) {
  const { newNote, task } = useCreateButtonActions(NoteEventCreationButtonLabels.DefaultQuickAccess);
  const setIsUsed = useDefaultCreateButtonGesturesUsedU(true);
  const { setTimeoutTracked, clearTimeoutsTracked } = useTrackedTimeouts();
  // The circle already covers one height, so only the rest has to be pulled: 105 - 44 = 61. The
  // minimum of 1 matters because with 0 a finger that hasn't moved would count as having arrived.
  const way = Math.max(1, (width ?? 0) - height);
  // Without this the responder would go on using the width and the actions of the first render.
  const latest = useLatest({ isMeasured: width !== undefined, way, height, newNote, task, setIsUsed });
  const [isDrawn, setIsDrawn] = useState(false);
  useEffect(() => setTimeoutTracked(() => setIsDrawn(true), 0, 'draw'), [setTimeoutTracked]);

  /** How far each colour has been pulled out of its circle. */
  const [pulls] = useState(() => ({ note: new Animated.Value(0), task: new Animated.Value(0) }));
  // Kept in state so that a render in the middle of a swipe neither replaces the responder nor
  // loses the two variables below.
  const [responder] = useState(() => {
    // The distances as plain numbers, because release must compare them at once and an
    // Animated.Value offers no public synchronous read.
    let reached = { note: 0, task: 0 };
    let isAtEnd = false;
    /** The device vibrates when letting go would create something. Trembling at the end doesn't repeat that. */
    const tick = (distance: number) => {
      const { way, height } = latest.current;
      if (distance >= way && !isAtEnd) Vibration.vibrate(tickMs);
      // With a way of 61 and a height of 44, the end is reached at 61 but left only below 55.75,
      // where distance + 44 drops under 0.95 * 105 = 99.75.
      isAtEnd = distance >= way || (isAtEnd && distance + height >= 0.95 * (way + height));
    };
    const pull = (note: number, task: number) => {
      const { way } = latest.current;
      tick(Math.max(note, task));
      reached = { note: Math.min(note, way), task: Math.min(task, way) };
      pulls.note.setValue(reached.note);
      pulls.task.setValue(reached.task);
    };
    // When the gesture is taken away instead of finished, isWanted is false: the colours return or
    // reset as usual, but nothing is created.
    const release = (isWanted: boolean) => {
      const { way, height, setIsUsed, newNote, task } = latest.current;
      let isArmed = isWanted;
      for (const name of ['note', 'task'] as const) {
        // The return takes 3 ms for each unit of visible colour, circle included: from 30 it lasts
        // 3 * (30 + 44) = 222 ms.
        if (reached[name] < way)
          Animated.timing(pulls[name], {
            toValue: 0,
            duration: 3 * (reached[name] + height),
            easing: Easing.inOut(Easing.ease),
            useNativeDriver,
          }).start();
        else {
          // Tracked under the colour's name, so that the next swipe can cancel it.
          setTimeoutTracked(() => pulls[name].setValue(0), holdTimeMs, name);
          if (!isArmed) continue;
          isArmed = false;
          if (name === 'note') newNote();
          else task();
          setIsUsed(true);
        }
      }
    };
    return PanResponder.create({
      // Claimed on movement, not on touch, so that a tap reaches the Pressable inside. A second
      // finger prevents the claim.
      onMoveShouldSetPanResponder: (_, { dx, numberActiveTouches }) =>
        latest.current.isMeasured && numberActiveTouches === 1 && Math.abs(dx) > startDistance,
      // Running returns and pending resets have to go first, or a reset left from the last swipe
      // would empty the colour under the finger.
      onPanResponderGrant: () => {
        pulls.note.stopAnimation();
        pulls.task.stopAnimation();
        clearTimeoutsTracked();
        pull(0, 0);
      },
      // The sign of dx picks the colour: -70 pulls note by 70 and task by 0. Without tasks a pull
      // to the right stays at 0.
      onPanResponderMove: (_, { dx }) => pull(Math.max(0, -dx), featuresEnabled.tasks ? Math.max(0, dx) : 0),
      onPanResponderRelease: () => release(true),
      onPanResponderTerminate: () => release(false),
      // Keeps the swipe when another view, such as a surrounding scroll view, asks for it.
      onPanResponderTerminationRequest: () => false,
    });
  });

  return (
    <View style={styles.reach} {...responder.panHandlers}>
      {children}
      {isDrawn && width !== undefined && (
        <View style={styles.over}>
          <Colour name="task" pull={pulls.task} width={width} height={height} />
          <Colour name="note" pull={pulls.note} width={width} height={height} />
        </View>
      )}
    </View>
  );
}

const iconSize = 32;
/**
 * The end is the edge a colour is fixed to, so it grows the other way: task from the left edge to
 * the right.
 */
const looks = {
  task: { end: 'left', backgroundColor: Colors.Gray20, Icon: TaskIcon },
  note: { end: 'right', backgroundColor: Colors.QuilldexGreenDark, Icon: NoteIcon },
} as const;

interface ColourProps {
  name: keyof typeof looks;
  pull: Animated.Value;
  width: number;
  height: number;
}
/** Grows from a circle at its end of the button until it covers all of it. */
export function Colour({ name, pull, width, height }: ColourProps) {
  const { end, backgroundColor, Icon } = looks[name];
  // Must stay the same formula as in ButtonGestures, so that the button is fully covered exactly
  // when letting go creates something.
  const way = Math.max(1, width - height);
  // Spreads the given values evenly over the way: with a way of 60, four values lie at 0, 20, 40
  // and 60. It needs at least two, since one would divide by zero.
  const along = (...outputRange: number[]) =>
    pull.interpolate({
      inputRange: outputRange.map((_, i) => (way * i) / (outputRange.length - 1)),
      outputRange,
      extrapolate: 'clamp',
    });
  // The icon is centred in the whole button, not in the growing colour, whose edge uncovers it. At
  // a width of 105 the half-sized icon spans 44.5 to 60.5, just outside the first circle of 44.
  return (
    <Animated.View
      style={[
        styles.colour,
        { [end]: 0, height, borderRadius: height / 2, backgroundColor },
        // Solid from two thirds of the way.
        { width: along(height, height + way), opacity: along(0, 0.5, 1, 1) },
      ]}
    >
      <Animated.View
        style={[
          styles.icon,
          { [end]: (width - iconSize) / 2, top: (height - iconSize) / 2 },
          { transform: [{ scale: along(0.5, 0.5, 1) }] },
        ]}
      >
        <Icon size={iconSize} color={Colors.White} />
      </Animated.View>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  // Browsers would use the swipe to go back.
  reach: { touchAction: 'none' as never },
  over: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  colour: { position: 'absolute', top: 0, overflow: 'hidden' },
  icon: { position: 'absolute' },
});
