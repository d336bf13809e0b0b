/*
 * Shows the calendar on Home, in one of three forms that follow the store's isConnected: a spinner
 * while it is undefined, then either the connected view or the way to connect. The connected view
 * takes its date from CalendarContext and that day's events from useDayEvents, and draws them as a
 * timeline or as a list. Either layout yields a number of events that didn't fit, which the footer
 * turns into a link or a closing remark.
 */
import { useContext, useEffect, useRef } from 'react';
import { ActivityIndicator, type LayoutChangeEvent, Pressable, StyleSheet, View } from 'react-native';
import { addHoursToDate, dateIsToday, getDayStartDate, getNextDayStartDate, useToday } from '../../data';
import { Widget } from '../../home/frame/Widget';
import { useReportWidgetLoaded } from '../../home/HomeContext';
import type { WidgetProps } from '../../home/widgets';
import { textsOf } from '../../i18n';
import { HalcyonText, space, useAnyNavigation, useLatest, useTheme } from '../../kit';
import { CalendarContext, CalendarView } from '../../services/calendar/CalendarProvider';
import { CalendarAllDayEventsRow, CalendarEventsGrid } from '../day/CalendarEventsGrid';
import { CalendarNavigation } from '../day/CalendarNavigation';
import { beginningOf } from '../day/scrolling';
import { CalendarEventsLoading, CalendarWidgetFooterLoading, EventsFailed } from '../day/waiting';
import { CalendarListView, DEFAULT_LIST_VIEW_EVENTS_COUNT, useRowHeight } from '../list/CalendarListView';
import { getCurrentAndUpcomingListViewEvents } from '../store/order';
import { useCalendarStore, useDayEvents } from '../store/useCalendar';
import { CalendarWidgetUnconnected } from './CalendarWidgetUnconnected';
import { useCalendarOverflowMenu } from './useCalendarOverflowMenu';

const text = textsOf('CalendarWidget');
const LEAST_HEIGHT = 360;

/** What comes next today, or the way to a calendar. */
export function CalendarWidget(props: WidgetProps) {
  const store = useCalendarStore();
  const { isConnected } = store.use();
  const { spinnerColor } = useTheme();
  const options = useCalendarOverflowMenu();
  // Ends the undefined state: whether access is found, refused or the request fails, refresh
  // leaves isConnected true or false. With a stored calendar it is true from the start, so the
  // events show before the answer arrives.
  useEffect(() => void store.refresh(), [store]);
  // Counts as loaded once the connection is known, even if it is false or the day's events are
  // still being read.
  useReportWidgetLoaded(isConnected !== undefined);
  return (
    <Widget
      {...props}
      options={options}
      {...(isConnected && { onHeaderPress: ({ navigate }) => navigate('CalendarStack') })}
      renderContent={() =>
        isConnected === undefined ? (
          <ActivityIndicator size="large" color={spinnerColor} style={styles.empty} />
        ) : isConnected ? (
          <CalendarWidgetConnected />
        ) : (
          <CalendarWidgetUnconnected />
        )
      }
    />
  );
}

/** Whether this day was today when it was shown, and isn't any more. Only today has a time other than midnight. */
const isOver = (date: Date): boolean =>
  !dateIsToday(date.getTime()) && date.getTime() !== getDayStartDate(date).getTime();

/**
 * The hooks have to stay above the early returns for failed and loading days, so that they run in
 * the same order on every render.
 */
function CalendarWidgetConnected() {
  const { date, setDate, selectedView } = useContext(CalendarContext);
  const { events, calendars, hasFailed, readAgain } = useDayEvents(date);
  const latest = useLatest({ date, setDate });
  useEffect(() => latest.current.setDate(latest.current.date), [latest]);
  // If the app stays open overnight, show the new day.
  const today = useToday();
  // Depends on today and not on the date, which is read through the ref, so choosing another day
  // doesn't trigger it. If the date is the 23rd at 14:10, it moves on after midnight; a day that
  // was chosen as a midnight stays.
  useEffect(() => {
    if (today && isOver(latest.current.date)) latest.current.setDate(new Date());
  }, [today, latest]);

  // While a day is loading, keep the height of the last one, so that everything below doesn't jump.
  const height = useRef(LEAST_HEIGHT);
  const keepHeight = ({ nativeEvent }: LayoutChangeEvent) => {
    // The loading placeholder reports its layout here as well. Without this check its own height
    // would replace that of the last day that was read.
    if (events) height.current = nativeEvent.layout.height;
  };

  // Has to be asked before the check for missing events: a failed day has no events either, and
  // would otherwise look as if it were still loading. If older events are known, hasFailed is
  // false and they stay visible.
  if (hasFailed)
    return (
      <>
        <CalendarNavigation />
        <EventsFailed onTryAgain={() => void readAgain()} />
      </>
    );
  // Only a day that hasn't been read stops here. One without events has an empty list and goes on
  // to the normal view.
  if (!events)
    return (
      <>
        <CalendarNavigation />
        <View onLayout={keepHeight} style={[styles.events, { minHeight: height.current }]}>
          <CalendarEventsLoading />
        </View>
        <CalendarWidgetFooterLoading />
      </>
    );
  const wholeDays = events.filter(({ isAllDay }) => isAllDay);
  // The row of whole-day events stands above the grid, which then shows one hour less.
  const hours = wholeDays.length ? 4 : 5;
  const isTimeline = selectedView === CalendarView.Timeline;
  // Whole-day events are neither listed nor counted as left over here.
  const [listed, left] = getCurrentAndUpcomingListViewEvents(date, events, DEFAULT_LIST_VIEW_EVENTS_COUNT);
  // The timeline begins at a full or half hour. Events after its end aren't visible.
  const beginning = beginningOf(date, events);
  // Rounds down on a copy: 9:47 becomes 9:30, and 9:10 becomes 9:00. With five hours, a window
  // from 9:30 ends at 14:30.
  const windowStart = new Date(beginning).setMinutes(beginning.getMinutes() < 30 ? 0 : 30, 0, 0);
  const windowEnd = addHoursToDate(new Date(windowStart), hours).getTime();
  const dayEnd = getNextDayStartDate(date).getTime();
  // Counts only what begins at or after the window's end. With an end at 14:30, an event from
  // 14:00 to 15:00 is partly visible and doesn't count, while one that starts at 14:30 does.
  const later = events.filter(
    ({ isAllDay, startTimestamp }) => !isAllDay && startTimestamp >= windowEnd && startTimestamp < dayEnd,
  );
  return (
    <>
      <CalendarNavigation />
      <View onLayout={keepHeight} style={styles.events}>
        {isTimeline ? (
          <>
            {wholeDays.length > 0 && <CalendarAllDayEventsRow events={wholeDays} calendars={calendars} />}
            <CalendarEventsGrid
              events={events}
              calendars={calendars}
              from={windowStart}
              visibleHoursCount={hours}
            />
          </>
        ) : (
          <>
            <CalendarListViewTimeline />
            <CalendarListView events={listed} calendars={calendars} />
          </>
        )}
      </View>
      <CalendarWidgetFooter
        isToday={dateIsToday(date.getTime())}
        hasEvents={events.length > 0}
        moreEventsCount={isTimeline ? later.length : left}
      />
    </>
  );
}

/** Rows without an event still have their lines. */
function CalendarListViewTimeline() {
  const { calendar } = useTheme();
  // The extra 1 is for the line, since a view's height includes its border.
  const height = useRowHeight() + 1;
  return (
    <View aria-hidden style={styles.lines}>
      {Array.from({ length: DEFAULT_LIST_VIEW_EVENTS_COUNT }, (_, row) => (
        <View
          // biome-ignore lint/suspicious/noArrayIndexKey: they are all the same
          key={row}
          style={{ height, borderBottomWidth: 1, borderColor: calendar.horizontalLineColor }}
        />
      ))}
    </View>
  );
}

interface FooterProps {
  isToday: boolean;
  hasEvents: boolean;
  moreEventsCount: number;
}
/**
 * With events left over, the footer has only the link with their number, such as 2 when seven are
 * coming and five fit. With none left, today gets a remark in any case, another day only if it is
 * empty, and the link offers the whole calendar.
 */
function CalendarWidgetFooter({ isToday, hasEvents, moreEventsCount }: FooterProps) {
  const { calendar } = useTheme();
  const { navigate } = useAnyNavigation();
  // If all events of another day are listed, there is nothing more to say.
  const nothingLeft = isToday
    ? hasEvents
      ? 'noMoreEventsToday'
      : 'noEventsToday'
    : !hasEvents && 'noEvents';
  // Either false or the key of the text to show, so it serves both as the condition and as the
  // argument of text().
  const isSaid = moreEventsCount === 0 && nothingLeft;
  return (
    <View style={styles.footer}>
      {isSaid && (
        <HalcyonText look="body" maxFontSizeMultiplier={1.4} style={{ color: calendar.textColor }}>
          {text(isSaid)}
        </HalcyonText>
      )}
      <View style={styles.all}>
        {isSaid && <View style={[styles.between, { backgroundColor: calendar.horizontalLineColor }]} />}
        <Pressable role="button" onPress={() => navigate('CalendarStack')} style={styles.link}>
          <HalcyonText look="body" maxFontSizeMultiplier={1.4} style={{ color: calendar.linkColor }}>
            {moreEventsCount ? text('moreEvents', { EVENTS_COUNT: moreEventsCount }) : text('viewAll')}
          </HalcyonText>
        </Pressable>
      </View>
    </View>
  );
}

/**
 * The lines are positioned absolutely, so they add nothing to the height that is measured for the
 * events, and overflow cuts off the rows that don't fit.
 */
const styles = StyleSheet.create({
  empty: { minHeight: 290, justifyContent: 'center' },
  events: { minHeight: LEAST_HEIGHT, paddingTop: space.sm },
  /** As many as there is room for. */
  lines: {
    position: 'absolute',
    top: space.sm,
    bottom: -space.sm,
    start: space.lg,
    end: space.lg,
    overflow: 'hidden',
  },
  footer: {
    minHeight: 48,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'flex-end',
    columnGap: space.md,
    paddingHorizontal: space.lg,
  },
  between: { width: 1, height: 20 },
  all: { flexDirection: 'row', alignItems: 'center', gap: space.md },
  link: { minHeight: 44, justifyContent: 'center' },
});
