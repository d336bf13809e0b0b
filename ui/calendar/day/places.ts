/** Where the tiles of a day go. */
import { MILLIS_IN_ONE_HOUR } from '../../../core/time';
import { oneMinuteInMs } from '../../data';
import type { CalendarEvent } from '../store/events';
import { eventsSortRule } from '../store/order';

export const EVENT_HEIGHT_PX_PER_HOUR = 88;
/** One line of text. */
export const MIN_EVENT_HEIGHT = 24;
export const ALL_DAY_EVENT_HEIGHT = 44;
/** How far the last of several tiles is moved, of the whole width. */
const MIN_EVENT_WIDTH_PERCENTAGE = 0.5;
/** Two side by side never hide each other. */
const getEventWidthPercentage = (cluster: readonly CalendarEvent[]): number =>
  cluster.length > 1 ? 1 - MIN_EVENT_WIDTH_PERCENTAGE : 1;

export interface Place {
  start: { x: number; y: number };
  end: { x: number; y: number };
  /** Events with a higher number are drawn above the others. */
  overlapPosition: number;
  event: CalendarEvent;
}

export const getRelativeCalendarEventHeight = (from: number, to: number): number =>
  Math.floor(((to - from) / MILLIS_IN_ONE_HOUR) * EVENT_HEIGHT_PX_PER_HOUR);
const minutesOf = ({ startTimestamp, endTimestamp }: CalendarEvent) =>
  (endTimestamp - startTimestamp) / oneMinuteInMs;
function getCalendarEventHeight(event: CalendarEvent): number {
  const minutes = minutesOf(event);
  if (minutes < 25) return MIN_EVENT_HEIGHT;
  if (minutes < 30) return EVENT_HEIGHT_PX_PER_HOUR / 2;
  return getRelativeCalendarEventHeight(event.startTimestamp, event.endTimestamp);
}
export const shouldShowEllipsisCTA = (event: CalendarEvent): boolean =>
  !event.isAllDay && minutesOf(event) < 25;

/** The order must be definite. Otherwise two events could get the same place and hide each other. */
const inOrder = (events: readonly CalendarEvent[]): CalendarEvent[] =>
  [...events].sort((a, b) => eventsSortRule(a, b) || (a.id < b.id ? -1 : 1));

/** Groups of events that overlap, directly or through others between them, in order. */
function clustersOf(events: readonly CalendarEvent[]): Map<CalendarEvent, CalendarEvent[]> {
  const clusters = new Map<CalendarEvent, CalendarEvent[]>();
  let cluster: CalendarEvent[] = [];
  let end = Number.NEGATIVE_INFINITY;
  for (const event of [...events].sort((a, b) => a.startTimestamp - b.startTimestamp)) {
    if (event.startTimestamp >= end) cluster = [];
    cluster.push(event);
    clusters.set(event, cluster);
    end = Math.max(end, event.endTimestamp);
  }
  for (const one of new Set(clusters.values())) one.splice(0, one.length, ...inOrder(one));
  return clusters;
}

function acrossOf(cluster: readonly CalendarEvent[], event: CalendarEvent, width: number) {
  const overlapPosition = cluster.indexOf(event);
  const shift =
    cluster.length > 1 ? (MIN_EVENT_WIDTH_PERCENTAGE / (cluster.length - 1)) * overlapPosition : 0;
  const left = width * shift;
  return { left, right: left + width * getEventWidthPercentage(cluster), overlapPosition };
}

/** Places the events that are visible between two times. */
export function getEventsPositioningMap(
  events: readonly CalendarEvent[],
  from: number,
  to: number,
  width: number,
): Place[] {
  const height = getRelativeCalendarEventHeight(from, to);
  const seen = inOrder(
    events.filter(({ startTimestamp, endTimestamp }) => startTimestamp < to && endTimestamp > from),
  );
  const clusters = clustersOf(seen);
  return seen.map((event) => {
    const top = getRelativeCalendarEventHeight(from, event.startTimestamp);
    const { left, right, overlapPosition } = acrossOf(clusters.get(event)!, event, width);
    return {
      start: { x: left, y: Math.max(0, top) },
      end: { x: right, y: Math.min(height, top + getCalendarEventHeight(event)) },
      overlapPosition,
      event,
    };
  });
}

/** Places the events that cover this time, all side by side. */
export function getAllDayEventsPositioningMap(
  events: readonly CalendarEvent[],
  width: number,
  instant: number,
): Place[] {
  const seen = inOrder(
    events.filter(({ startTimestamp, endTimestamp }) => startTimestamp <= instant && endTimestamp > instant),
  );
  return seen.map((event) => {
    const { left, right, overlapPosition } = acrossOf(seen, event, width);
    return {
      start: { x: left, y: 0 },
      end: { x: right, y: ALL_DAY_EVENT_HEIGHT },
      overlapPosition,
      event,
    };
  });
}
