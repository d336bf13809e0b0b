import { MILLIS_IN_ONE_HOUR } from '../../../core/time';
import { dateIsToday, getDayStartDate } from '../../data';
import type { CalendarEvent } from '../store/events';
import { EVENT_HEIGHT_PX_PER_HOUR } from './places';

const MORNING = 8;
/** Where people begin to read: today at the present time, any other day with its first event. */
export function beginningOf(date: Date, events: readonly CalendarEvent[]): Date {
  if (dateIsToday(date.getTime())) return date;
  const dayStart = getDayStartDate(date).getTime();
  const starts = events.flatMap(({ isAllDay, startTimestamp }) => (isAllDay ? [] : startTimestamp));
  const first = starts.length ? Math.min(...starts) : dayStart + MORNING * MILLIS_IN_ONE_HOUR;
  return new Date(Math.max(dayStart, first));
}

/** Where the hour before the given time begins. */
export const hourOffsetOf = (time: Date): number =>
  (time.getHours() + (time.getMinutes() < 30 ? 0 : 0.5) - 1) * EVENT_HEIGHT_PX_PER_HOUR;
/** The first event that is going on or comes; 0 if there is none. */
export const firstRowOf = (events: readonly CalendarEvent[], time: number): number =>
  Math.max(
    0,
    events.findIndex(
      ({ isAllDay, startTimestamp, endTimestamp }) =>
        !isAllDay && (startTimestamp >= time || endTimestamp > time),
    ),
  );
