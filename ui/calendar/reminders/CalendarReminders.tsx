/*
 * Draws nothing and works through its hooks. Whenever the app becomes active the store is
 * refreshed; the events of today and tomorrow are then merged, cut down to what reminders need,
 * and given to useEventNotifications.
 */
import { useEffect, useMemo } from 'react';
import { getNextDayStartDate, useAppStatus, useToday } from '../../data';
import type { CalendarEvent } from '../store/events';
import { useCalendarStore, useDayEvents } from '../store/useCalendar';
import type { EventToRemindOf } from './eventReminders';
import { useEventNotifications } from './useEventNotifications';

const toRemindOf = (event: CalendarEvent): EventToRemindOf => ({
  id: event.id,
  title: event.summary,
  start: event.startTimestamp,
  end: event.endTimestamp,
  isAllDay: event.isAllDay,
  isDeclined: event.participationStatus === 'Cancelled',
  noteIds: event.linkedNotes.map(({ noteGuid }) => noteGuid),
});

/** Finds out whether there is a calendar, and reminds of what it has today and tomorrow. */
export function CalendarReminders(): null {
  const store = useCalendarStore();
  const { isConnected } = store.use();
  const status = useAppStatus();
  const today = useToday();
  useEffect(() => {
    if (status === 'active') void store.refresh();
  }, [status, store]);
  // The date is memoized so that the hook gets the same object until the day changes.
  const { events: now } = useDayEvents(useMemo(() => new Date(today), [today]));
  const { events: next } = useDayEvents(useMemo(() => getNextDayStartDate(new Date(today)), [today]));
  useEventNotifications(
    useMemo(() => {
      // An empty list, unlike undefined, counts as known, so that the reminders of a disconnected
      // calendar are cleared.
      if (isConnected === false) return [];
      // Stays undefined until both days are there. An event found in both, such as one that runs
      // past midnight, counts once because the map is keyed by id.
      return now && next && [...new Map([...now, ...next].map((one) => [one.id, toRemindOf(one)])).values()];
    }, [isConnected, now, next]),
  );
  return null;
}
