/*
 * Scrolls the goal switcher together with the page of the current goal, and animates the change to
 * another one. Two pages lie side by side in a row twice as wide as its window, the second being
 * empty until a goal arrives. A confirmed goal is put on the second page, slid into view, stored
 * through the context and then shown by the first page again. Scrolling is switched off while a
 * change is pending and comes back when it is dropped or has settled.
 */
import { useContext, useEffect, useRef, useState } from 'react';
import { Animated, type LayoutChangeEvent, ScrollView, StyleSheet, View } from 'react-native';
import { useTrackedTimeouts } from '../../../create';
import { space, useNativeDriver } from '../../../kit';
import { GoalPickers } from '../../firstRun/choices';
import { PersonalizationOnboardingContext } from '../../firstRun/personalization';
import { levelsOfGoal } from '../levels/levels';
import { Badges } from './Badges';
import { GoalSwitcher } from './GoalSwitcher';
import { LevelCard } from './LevelCard';

/** A goal's first level, and what can be reached on the way to it. */
const GoalPage = ({ goal }: { goal: GoalPickers }) =>
  goal === GoalPickers.NONE ? null : (
    <>
      <LevelCard goal={goal} level={1} />
      <Badges levels={levelsOfGoal[goal]} />
    </>
  );

/** The user's goal. A new one slides in from the side, and only then takes the place of the old one. */
export function Goals() {
  const { currentGoal, updateGoal } = useContext(PersonalizationOnboardingContext);
  // `NONE` leaves the second page empty, as `GoalPage` renders null for it.
  const [incomingGoal, setIncomingGoal] = useState<GoalPickers>(GoalPickers.NONE);
  const [isIncomingShown, setIsIncomingShown] = useState(false);
  const [canScroll, setCanScroll] = useState(true);
  const { setTimeoutTracked, clearTimeoutsTracked } = useTrackedTimeouts();
  const scroller = useRef<ScrollView>(null);
  // The scroll view's height, overwritten by its `onLayout`; the number serves only until then. A
  // ref will do, since it is read in a handler and needs no render.
  const height = useRef(802);
  const place = useRef(new Animated.Value(0)).current;

  useEffect(() => {
    // Jumps back without animation. `setValue` returns nothing, so this path has no cleanup.
    if (!isIncomingShown) return place.setValue(0);
    const slide = Animated.timing(place, { toValue: 1, duration: 300, useNativeDriver });
    slide.start();
    return () => slide.stop();
  }, [isIncomingShown, place]);

  // Counted from the call: the new page is mounted out of sight at 0 ms, slides from 500 to about
  // 800, the context takes the goal at 900, and the row jumps back at 1000. The order matters: an
  // update before the slide ends would change the old page in view, and a jump before the update
  // would bring the old goal back for a moment.
  const changeGoal = (goal: GoalPickers) => {
    clearTimeoutsTracked();
    setIncomingGoal(goal);
    setTimeoutTracked(() => setIsIncomingShown(true), 500, 'slide');
    setTimeoutTracked(() => updateGoal(goal), 900, 'update');
    setTimeoutTracked(
      () => {
        setIsIncomingShown(false);
        setIncomingGoal(GoalPickers.NONE);
        setCanScroll(true);
      },
      1000,
      'settle',
    );
  };
  // Only after scrolling has been switched off: switching it off would stop the movement.
  useEffect(() => {
    if (!canScroll) scroller.current?.scrollTo({ y: 0, animated: true });
  }, [canScroll]);
  /** Keeps the lower end of the switcher, with its buttons, in sight. */
  const showEndOfSwitcher = ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
    // The switcher is the first child, so its height is also where its lower end lies. At 900 high
    // in a view of 800 it scrolls to 100; if it fits, nothing moves. The check of `canScroll`
    // keeps this from competing with the scroll to the top.
    if (canScroll && layout.height > height.current)
      scroller.current?.scrollTo({ y: layout.height - height.current, animated: true });
  };

  // A percentage of `start` refers to the parent, so -100% is one window's width, which is one
  // page: 50% of 200%. Unlike `left`, `start` follows the reading direction.
  const start = place.interpolate({ inputRange: [0, 1], outputRange: ['0%', '-100%'] });
  return (
    <ScrollView
      ref={scroller}
      scrollEnabled={canScroll}
      onLayout={({ nativeEvent }) => {
        height.current = nativeEvent.layout.height;
      }}
    >
      <View onLayout={showEndOfSwitcher}>
        <GoalSwitcher
          currentGoal={currentGoal}
          onGoalChanged={changeGoal}
          onPendingGoalChange={(isPending) => setCanScroll(!isPending)}
        />
      </View>
      <View style={styles.window}>
        <Animated.View style={[styles.pages, { start }]}>
          <View style={styles.page} aria-hidden={isIncomingShown}>
            <GoalPage goal={currentGoal} />
          </View>
          <View style={styles.page} aria-hidden={!isIncomingShown}>
            <GoalPage goal={incomingGoal} />
          </View>
        </Animated.View>
      </View>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  window: { marginTop: space.lg, overflow: 'hidden' },
  pages: { flexDirection: 'row', width: '200%' },
  page: { width: '50%' },
});
