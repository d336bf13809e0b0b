/*
 * Keeps the calendar's shown day and chosen view, works out the widths that follow from the
 * window, and hands all of it down through one context. The day changes in two ways, through
 * setDate and by a tick each minute, and both rest while the calendar is off.
 */
import { createContext, type ReactNode, useCallback, useEffect, useMemo, useState } from 'react';
import { useWindowDimensions } from 'react-native';
import { dateIsToday, getDayStartDate, onMinute, useIsCalendarOn } from '../../data';
import { useSafeAreaInsets } from '../../kit';

export const CalendarView = { List: 'LIST', Timeline: 'TIMELINE' } as const;
export type CalendarView = (typeof CalendarView)[keyof typeof CalendarView];
const CALENDAR_CONTAINER_CANVAS_MARGINS = 16;
/** Beside the events stand the hours. */
const HOURS_WIDTH = 75;

/** What the calendar's widget and its screens share. */
export const CalendarContext = createContext({
  date: new Date(),
  // Without a provider above, setting does nothing.
  setDate(_date: Date) {},
  selectedView: CalendarView.Timeline as CalendarView,
  setSelectedView(_view: CalendarView) {},
  calendarEventsCanvasWidth: 0,
  calendarContainerWidth: 0,
});

const isToday = (date: Date) => dateIsToday(date.getTime());

export function CalendarProvider({ children }: { children?: ReactNode }) {
  const isEnabled = useIsCalendarOn();
  const { width } = useWindowDimensions();
  const { left, right } = useSafeAreaInsets();
  const [date, setShownDate] = useState(() => new Date());
  const [selectedView, setSelectedView] = useState<CalendarView>(CalendarView.Timeline);

  const setDate = useCallback(
    (next: Date) => {
      // Today is kept with the present time, and another day as its start. While the calendar is
      // off, the call is ignored.
      if (isEnabled) setShownDate(isToday(next) ? new Date() : getDayStartDate(next));
    },
    [isEnabled],
  );
  // Only a shown day that is today moves on with the clock; another day keeps its value, so nobody
  // is pulled away from it.
  useEffect(
    () =>
      isEnabled ? onMinute(() => setShownDate((shown) => (isToday(shown) ? new Date() : shown))) : undefined,
    [isEnabled],
  );

  // A window 400 wide without insets gives 325 for the events and 368 for the container.
  const free = width - left - right;
  // Keeps the same object until one of its parts changes, so readers of the context don't render
  // again for nothing.
  const value = useMemo(
    () => ({
      date,
      setDate,
      selectedView,
      setSelectedView,
      calendarEventsCanvasWidth: free - HOURS_WIDTH,
      calendarContainerWidth: free - 2 * CALENDAR_CONTAINER_CANVAS_MARGINS,
    }),
    [date, setDate, selectedView, free],
  );
  return <CalendarContext.Provider value={value}>{children}</CalendarContext.Provider>;
}
