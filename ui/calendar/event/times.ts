/*
 * Turns an event's start and end into the text for its time: a fixed one for whole days, otherwise
 * both times in the locale's short format.
 */
import { formatShortTimeForLocale } from '../../data';
import { textsOf } from '../../i18n';
import type { CalendarEvent } from '../store/events';

const text = textsOf('CalendarWidget');
/** A line never ends between a time and its "PM". */
const timeOf = (timestamp: number) => formatShortTimeForLocale(timestamp).replaceAll(' ', '\u00a0');
export const timesOf = ({ isAllDay, startTimestamp, endTimestamp }: CalendarEvent): string =>
  isAllDay
    ? text('allDay')
    : text('timeRangeFormat', {
        START: timeOf(startTimestamp),
        END: timeOf(endTimestamp),
      });
