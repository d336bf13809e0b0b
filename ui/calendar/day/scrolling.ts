import type { CalendarEvent } from '../store/events';
import { EVENT_HEIGHT_PX_PER_HOUR } from './places';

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
