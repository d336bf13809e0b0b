/*
 * Puts two moving hints beside the button once the user is due for them. useIsDue combines stored
 * preferences, the current route and a date that it stores itself on first use. SwipeHints then
 * plays its lesson twice and records the promotion as shown, which is one of the conditions
 * useIsDue checks. Stopping early records nothing.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { Animated, StyleSheet, View } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { MILLIS_IN_SEVEN_DAYS } from '../../../core/time';
import { useNavigationState } from '../../app/navigation/controller';
import { getNavigationData } from '../../app/shell/appTree';
import {
  featuresEnabled,
  PromotionID,
  updatePromotionStatus,
  useDateEligibleForGesturesOnboardingU,
  useDefaultCreateButtonGesturesUsedU,
  useHasSeenPromotion,
} from '../../data';
import { I18NTable, type TextKey, translate } from '../../i18n';
import { fonts, HalcyonText, space, useNativeDriver, useTheme } from '../../kit';

/**
 * How far a hint travels from the button's side to its resting place.
 */
const distance = 75;

/** A week after the button was first seen, to users who haven’t found its swipes by themselves. */
function useIsDue(): boolean {
  const [eligibleFrom, setEligibleFrom] = useDateEligibleForGesturesOnboardingU();
  const [isUsed] = useDefaultCreateButtonGesturesUsedU();
  const isShown = useHasSeenPromotion(PromotionID.CreationButtonGestureOBEShown, true);
  const route = useNavigationState((tree) => getNavigationData(tree).currentRoute?.name);
  // Runs with effect only while no date is stored; the stored date then keeps later mounts from
  // moving it further away.
  useEffect(() => {
    if (!eligibleFrom) setEligibleFrom(new Date(Date.now() + MILLIS_IN_SEVEN_DAYS).toISOString());
  }, [eligibleFrom, setEligibleFrom]);
  // The clock is read during rendering, so the hints appear with the first render after the date,
  // not at that very moment. An unreadable date parses to NaN, and the comparison is then false.
  return (
    featuresEnabled.tasks &&
    !isShown &&
    (route === 'NoteList' || route === 'Home') &&
    !isUsed &&
    !!eligibleFrom &&
    Date.parse(eligibleFrom) < Date.now()
  );
}

/** Shows beside the button that it can be swiped both ways. */
export function OnboardingSliders({ children }: { children: ReactNode }) {
  const isDue = useIsDue();
  return (
    <View>
      {isDue && <SwipeHints />}
      {children}
    </View>
  );
}

export function SwipeHints() {
  // Both values of a hint run from 0 to 1 and are kept in state, so that a render doesn't restart
  // the lesson.
  const [hints] = useState(() => {
    const hint = () => ({ opacity: new Animated.Value(0), way: new Animated.Value(0) });
    return { note: hint(), task: hint() };
  });
  useEffect(() => {
    // With the default duration of 0 the value jumps, which the cycle uses for hiding and
    // resetting.
    const to = (value: Animated.Value, toValue: number, duration = 0) =>
      Animated.timing(value, { toValue, duration, useNativeDriver });
    const appear = ({ opacity, way }: typeof hints.note) =>
      Animated.parallel([to(opacity, 1, 1000), to(way, 1, 1000)]);
    // Each step starts 2 seconds after the one before: note appears at 0, task replaces it at 2,
    // task vanishes at 4, and the positions go back at 6 and 8. Those resets come after the hints
    // are hidden, so the jump can't be seen, and the second cycle starts from the same state as
    // the first.
    const cycle = () =>
      Animated.stagger(2000, [
        appear(hints.note),
        Animated.parallel([to(hints.note.opacity, 0), appear(hints.task)]),
        to(hints.task.opacity, 0),
        to(hints.task.way, 0),
        to(hints.note.way, 0),
      ]);
    const lesson = Animated.sequence([cycle(), cycle()]);
    // Leaving the screen stops the lesson with finished false, so the user can still get it
    // another time.
    lesson.start(({ finished }) => {
      if (finished) void updatePromotionStatus(PromotionID.CreationButtonGestureOBEShown);
    });
    return () => lesson.stop();
  }, [hints]);
  return (
    <>
      <Hint {...hints.note} side="left" text="note" />
      <Hint {...hints.task} side="right" text="task" />
    </>
  );
}

interface HintProps {
  opacity: Animated.Value;
  way: Animated.Value;
  side: 'left' | 'right';
  text: TextKey<'MainNavigation'>;
}
function Hint({ opacity, way, side, text }: HintProps) {
  const { primaryColor } = useTheme();
  // The left hint starts 75 to the right of its place and the right one 75 to the left, so that
  // each moves away from the button as the finger should.
  const inward = side === 'left' ? distance : -distance;
  const Swipe = side === 'left' ? SwipeLeftNote : SwipeRightTask;
  return (
    <Animated.View
      style={[
        styles.hint,
        side === 'left' ? styles.left : styles.right,
        { opacity },
        {
          transform: [{ translateX: way.interpolate({ inputRange: [0, 1], outputRange: [inward, 0] }) }],
        },
      ]}
    >
      <HalcyonText numberOfLines={1} style={[fonts.main.semiBold, { color: primaryColor }]}>
        {translate(I18NTable.MainNavigation, text)}
      </HalcyonText>
      <Swipe color={primaryColor} />
    </Animated.View>
  );
}

interface DrawingProps {
  color: string;
}
/** A trail that ends in an arrow. */
function Trail({ color, arrow, line }: DrawingProps & { arrow: string; line: string }) {
  return (
    <Svg width={44} height={14} viewBox="0 0 44 14" fill="none" stroke={color} strokeWidth={1.75}>
      <Path d={arrow} strokeLinecap="round" strokeLinejoin="round" />
      <Path d={line} strokeLinecap="round" strokeDasharray="14 5 6 5 2 5" />
    </Svg>
  );
}
/**
 * Both lines are drawn from the arrow's tip backwards, because the dash pattern begins with its
 * longest dash.
 */
const SwipeLeftNote = (props: DrawingProps) => <Trail {...props} arrow="M8 1 2 7l6 6" line="M3 7h40" />;
const SwipeRightTask = (props: DrawingProps) => <Trail {...props} arrow="m36 1 6 6-6 6" line="M41 7H1" />;

const styles = StyleSheet.create({
  hint: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'none',
  },
  left: { right: '100%', marginRight: space.lg },
  right: { left: '100%', marginLeft: space.lg },
});
