/*
 * Shows one day of the calendar, either on a scale of hours or as a list. The day comes from
 * `CalendarContext`, and a `scrollTo` parameter can move it once. `CalendarScreen` chooses between
 * the unconnected, failed, loading and loaded states. When events are there, it mounts `DayEvents`
 * with the day as its key, so paging to another day starts with fresh scroll state. `DayEvents`
 * reads the same day again through `useDayEvents`, works out where to begin and scrolls there
 * without animation.
 */
import { useContext, useLayoutEffect, useRef, useState } from 'react';
import { type LayoutChangeEvent, ScrollView, StyleSheet, View } from 'react-native';
import { MILLIS_IN_ONE_HOUR } from '../../core/time';
import { useBar } from '../app/shell/useBar';
import { getDayStartDate, getNextDayStartDate } from '../data';
import { textsOf } from '../i18n';
import {
  HalcyonText,
  OverflowButton,
  space,
  useBarScale,
  useNavigation,
  usePullGesture,
  useTheme,
} from '../kit';
import { CalendarContext, CalendarView } from '../services/calendar/CalendarProvider';
import { CalendarAllDayEventsRow, CalendarEventsGrid } from './day/CalendarEventsGrid';
import { CalendarNavigation } from './day/CalendarNavigation';
import { beginningOf, firstRowOf, hourOffsetOf } from './day/scrolling';
import { CalendarEventsLoading, EventsFailed } from './day/waiting';
import { CalendarListView, useRowHeight } from './list/CalendarListView';
import { dayKeyOf } from './store/CalendarStore';
import { sortListViewEvents } from './store/order';
import { useCalendarStore, useDayEvents } from './store/useCalendar';
import { CalendarWidgetUnconnected } from './widget/CalendarWidgetUnconnected';
import { useCalendarOverflowMenu } from './widget/useCalendarOverflowMenu';

const text = textsOf('CalendarWidget');

/** A whole day, as hours or as a list. */
export function CalendarScreen() {
  const navigation = useNavigation<'CalendarStack'>();
  const options = useCalendarOverflowMenu(false);
  useBar({
    isList: true,
    title: text('title'),
    buttons: (
      <OverflowButton
        accessibilityLabel={text('calendarOptions')}
        onPress={() =>
          navigation.navigate('ActionSheet', {
            sections: [{ key: 'calendarOverflowMenu', title: '', data: options }],
          })
        }
      />
    ),
  });
  const { rootBackgroundColor } = useTheme();
  const { date, setDate } = useContext(CalendarContext);
  const scrollTo = navigation.getParam('scrollTo');
  // The screen may have been opened for another day than the one that was shown last.
  const isMoved = useRef<number>(undefined);
  // Runs before the screen is painted, so that the day shown last doesn't flash up first.
  useLayoutEffect(() => {
    // `date` is a dependency, so this runs again whenever the user pages to another day.
    // Remembering the value already handled keeps the parameter from pulling them back; a new
    // `scrollTo` counts again.
    if (scrollTo === undefined || isMoved.current === scrollTo) return;
    isMoved.current = scrollTo;
    // Compares the starts of the days, not the times: a `scrollTo` at 15:00 on the day already
    // shown leaves `date` alone.
    if (getDayStartDate(new Date(scrollTo)).getTime() !== getDayStartDate(date).getTime())
      setDate(new Date(scrollTo));
  }, [scrollTo, date, setDate]);
  const { events, hasFailed, readAgain } = useDayEvents(date);
  const { isConnected } = useCalendarStore().use();
  // Only a plain false counts as unconnected. While the answer isn't known, the screen goes on to
  // the states below. All hooks stand above this return, as their order must not change between
  // renders.
  if (isConnected === false)
    return (
      <ScrollView style={{ backgroundColor: rootBackgroundColor }} contentContainerStyle={styles.unconnected}>
        <CalendarWidgetUnconnected />
      </ScrollView>
    );
  // A failure is shown even if events are at hand. An empty array is truthy, so a day without
  // events gets `DayEvents`, and only missing events show the loading state.
  return (
    <View style={[styles.screen, { backgroundColor: rootBackgroundColor }]}>
      <CalendarNavigation />
      {hasFailed ? (
        <EventsFailed onTryAgain={() => void readAgain()} />
      ) : events ? (
        // Use a new component for each day, since each begins at another hour.
        <DayEvents key={dayKeyOf(date)} scrollTo={scrollTo} />
      ) : (
        <CalendarEventsLoading />
      )}
    </View>
  );
}

function DayEvents({ scrollTo }: { scrollTo: number | undefined }) {
  const { date, selectedView } = useContext(CalendarContext);
  const { events = [], calendars, readAgain } = useDayEvents(date);
  const [refreshing, setRefreshing] = useState(false);
  const { scrollProps, spinner, scrolledTo } = usePullGesture({
    refreshing,
    // `finally` ends the spinner whether the reading succeeds or fails.
    onRefresh() {
      setRefreshing(true);
      void readAgain().finally(() => setRefreshing(false));
    },
  });
  const { list } = useTheme();
  const isTimeline = selectedView === CalendarView.Timeline;
  const wholeDays = events.filter(({ isAllDay }) => isAllDay);
  // Sorts a copy, so the order of `events`, which the grid also receives, can't be affected.
  const listed = sortListViewEvents([...events]);

  // The parameter outlives paging, so it counts only on the day that it falls on. On other days
  // the timeline begins where `beginningOf` says, and the list at the row for the present time.
  const isSameDay =
    scrollTo !== undefined &&
    getDayStartDate(new Date(scrollTo)).getTime() === getDayStartDate(date).getTime();
  const target = isSameDay ? new Date(scrollTo) : beginningOf(date, events);
  const from = getDayStartDate(date).getTime();
  // A day on which the clocks change has an hour more or less.
  const hours = (getNextDayStartDate(date).getTime() - from) / MILLIS_IN_ONE_HOUR;
  const rowHeight = useRowHeight();
  const dayScale = useBarScale();
  // Both views need a distance from the top. With a scale of 60 per hour and an hour offset of 9.5
  // the timeline begins at 570; with rows of 50 and a first row of 3 the list begins at 150. The
  // latter relies on all rows having the height that `useRowHeight` gives.
  const offset = isTimeline
    ? dayScale * hourOffsetOf(target)
    : firstRowOf(listed, isSameDay ? scrollTo : Date.now()) * rowHeight;
  const scroller = useRef<ScrollView>(null);
  // At an offset of 0 there is nothing to do, since a new ScrollView begins at its top.
  const scrollToOffset = () => {
    if (offset > 0) scroller.current?.scrollTo({ y: offset, animated: false });
  };
  // Only scroll when another view is shown. After that, people scroll themselves.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the offset moves on with the time
  useLayoutEffect(scrollToOffset, [isTimeline]);
  // While another screen covers this one, there is nothing to scroll yet.
  const isLaidOut = useRef(false);
  // Scrolls once, at the first layout that has a height; one of 0 is passed over without using up
  // the attempt. Later layouts, such as after a rotation, leave the user's position alone.
  const onLayout = ({ nativeEvent }: LayoutChangeEvent) => {
    if (isLaidOut.current || !nativeEvent.layout.height) return;
    isLaidOut.current = true;
    scrollToOffset();
  };
  // The all-day row stands outside the ScrollView and so stays in view. The key on the ScrollView
  // makes a new one for each kind of view, which begins at the top until the effect on
  // `isTimeline` moves it.
  return (
    <>
      {isTimeline && wholeDays.length > 0 && (
        <CalendarAllDayEventsRow events={wholeDays} calendars={calendars} />
      )}
      <View style={styles.day}>
        <ScrollView
          {...scrollProps}
          key={selectedView}
          scrollEventThrottle={16}
          onScroll={({ nativeEvent }) => scrolledTo(nativeEvent.contentOffset.y)}
          ref={scroller}
          onLayout={onLayout}
          showsVerticalScrollIndicator={false}
          contentContainerStyle={styles.content}
        >
          {isTimeline ? (
            <CalendarEventsGrid
              events={events}
              calendars={calendars}
              from={from}
              visibleHoursCount={hours}
              showCurrentTimeIndicator
            />
          ) : listed.length === 0 ? (
            <HalcyonText look="body" style={[styles.nothing, { color: list.subtitleColor }]}>
              {text('noEvents')}
            </HalcyonText>
          ) : (
            <CalendarListView events={listed} calendars={calendars} />
          )}
        </ScrollView>
        {spinner}
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, paddingTop: space.sm, gap: space.sm },
  /** In the free room, as the pictures of all empty screens. */
  unconnected: { flexGrow: 1, justifyContent: 'center' },
  day: { flex: 1, overflow: 'hidden' },
  nothing: { textAlign: 'center', paddingVertical: space.xxl },
  content: { paddingBottom: space.xl },
});
