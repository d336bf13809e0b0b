/*
 * Builds events for tests: clock times become local timestamps in December 2026, by default on the
 * 23rd, and the fields given last replace any of the others.
 */
import type { CalendarEvent } from './events';
import { sampleEvent } from './sampleEvent';

/** "9:30" on a certain day, here. */
export function at(time: string, day = 23): number {
  const [hours = 0, minutes = 0] = time.split(':').map(Number);
  return new Date(2026, 11, day, hours, minutes).getTime();
}
export const testEvent = (
  id: string,
  start: string,
  end: string,
  more: Partial<CalendarEvent> = {},
): CalendarEvent => ({
  ...sampleEvent,
  id,
  summary: id,
  iCalendarUid: 'home',
  startTimestamp: at(start),
  endTimestamp: at(end),
  ...more,
});
