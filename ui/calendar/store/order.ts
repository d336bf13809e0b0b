import { MILLIS_IN_ONE_HOUR } from '../../../core/time';
import { getNextDayStartDate, oneMinuteInMs } from '../../data';
import { type CalendarEvent, CalendarEventParticipationStatus } from './events';

const SHORT = 15 * oneMinuteInMs;
const RECENTLY_ENDED = MILLIS_IN_ONE_HOUR + oneMinuteInMs;
const { Cancelled, Tentative, Confirmed } = CalendarEventParticipationStatus;
const statuses: readonly string[] = [Cancelled, Tentative, Confirmed];

const hasSameStartDate = (a: CalendarEvent, b: CalendarEvent): boolean =>
  (a.isAllDay && b.isAllDay) || a.startTimestamp === b.startTimestamp;

const isShort = ({ isAllDay, startTimestamp, endTimestamp }: CalendarEvent) =>
  !isAllDay && endTimestamp - startTimestamp <= SHORT;

/**
 * Among events that start together, the most important one is last, so that it is drawn above the others on the timeline.
 */
export function eventsSortRule(a: CalendarEvent, b: CalendarEvent): number {
  if (!hasSameStartDate(a, b)) return a.startTimestamp - b.startTimestamp;
  return (
    statuses.indexOf(a.participationStatus) - statuses.indexOf(b.participationStatus) ||
    a.linkedNotes.length - b.linkedNotes.length ||
    Number(isShort(b)) - Number(isShort(a)) ||
    a.created - b.created
  );
}

/** In a list, what matters most comes first. Sorts the list that it is given. */
export const sortListViewEvents = (events: CalendarEvent[]): CalendarEvent[] =>
  events.sort((a, b) => {
    if (a.isAllDay && b.isAllDay) return a.created - b.created;
    if (a.isAllDay !== b.isAllDay) return a.isAllDay ? -1 : 1;
    const order = eventsSortRule(a, b);
    return hasSameStartDate(a, b) ? -order : order;
  });

/**
 * The events to list, and how many of the coming ones don't fit. If there is room, events that have just ended are listed,
 * too: people come back from a meeting to write.
 */
export function getCurrentAndUpcomingListViewEvents(
  date: Date,
  events: readonly CalendarEvent[],
  rows: number,
): [CalendarEvent[], number] {
  const now = date.getTime();
  const dayEnd = getNextDayStartDate(date).getTime();
  const timed = events.filter(({ isAllDay }) => !isAllDay);
  const current = sortListViewEvents(
    timed.filter(({ startTimestamp, endTimestamp }) => startTimestamp < dayEnd && endTimestamp > now),
  );
  const free = Math.max(0, rows - current.length);
  const ended = sortListViewEvents(
    timed.filter(({ endTimestamp }) => endTimestamp < now && endTimestamp >= now - RECENTLY_ENDED),
  );
  return [
    [...ended.slice(Math.max(0, ended.length - free)), ...current.slice(0, rows)],
    Math.max(0, current.length - rows),
  ];
}
