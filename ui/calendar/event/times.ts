import { formatShortTimeForLocale } from '../../data';
import { textsOf } from '../../i18n';
import type { CalendarEvent } from '../store/events';

const text = textsOf('CalendarWidget');
export const timesOf = ({ isAllDay, startTimestamp, endTimestamp }: CalendarEvent): string =>
  isAllDay
    ? text('allDay')
    : text('timeRangeFormat', {
        START: formatShortTimeForLocale(startTimestamp),
        END: formatShortTimeForLocale(endTimestamp),
      });
