/*
 * Words a due date relative to now in the given locale and tells whether it is late. Calendar days
 * decide between "today", weekdays and dates, while a late time on the same day is counted in
 * hours or minutes.
 */
import { dayIn, MILLIS_IN_ONE_DAY, MILLIS_IN_ONE_HOUR, MILLIS_IN_ONE_MINUTE } from '../../../../core/time';

const capital = (text: string, locale?: string) => text.charAt(0).toLocaleUpperCase(locale) + text.slice(1);

export interface Due {
  dueDate: number;
  /** "date_only" means the whole day, in whatever zone somebody looks at it. */
  dueDateUIOption?: string | null;
  timeZone?: string | null;
}
/** "Today, 6:00 PM", "2 days ago", "Friday", "Mar 5". */
export function dueText(
  { dueDate, dueDateUIOption, timeZone }: Due,
  locale: string | undefined,
  now = Date.now(),
): { text: string; isLate: boolean } {
  const isWholeDay = dueDateUIOption === 'date_only';
  const day = dayIn(dueDate, isWholeDay ? timeZone : null);
  const days = day - dayIn(now);
  const isLate = isWholeDay ? days < 0 : dueDate < now;
  const relative = new Intl.RelativeTimeFormat(locale, { numeric: 'auto' });
  if (isLate) {
    // On the same day, 90 minutes late gives 1 hour, and 20 minutes gives 0 hours, so the minutes
    // are shown.
    const hours = Math.floor((now - dueDate) / MILLIS_IN_ONE_HOUR);
    const minutes = Math.floor((now - dueDate) / MILLIS_IN_ONE_MINUTE);
    const text =
      days < 0
        ? relative.format(days, 'day')
        : hours
          ? relative.format(-hours, 'hour')
          : relative.format(-minutes, 'minute');
    return { text: capital(text, locale), isLate };
  }
  // This is midnight UTC of the day, so it must also be read in UTC. In a zone to the west, it
  // would show the day before.
  const shown = new Date(day * MILLIS_IN_ONE_DAY);
  const written = (options: Intl.DateTimeFormatOptions) =>
    new Intl.DateTimeFormat(locale, { ...options, timeZone: 'UTC' }).format(shown);
  const isThisYear = shown.getUTCFullYear() === new Date(now).getFullYear();
  // 0 and 1 become "Today" and "Tomorrow", 2 to 6 a weekday. From 7 on, a weekday could be
  // mistaken for the nearer one.
  const date =
    days < 2
      ? capital(relative.format(days, 'day'), locale)
      : days < 7
        ? capital(written({ weekday: 'long' }), locale)
        : written({ month: 'short', day: 'numeric', ...(!isThisYear && { year: 'numeric' }) });
  if (isWholeDay) return { text: date, isLate };
  const time = new Intl.DateTimeFormat(locale, { timeStyle: 'short' }).format(dueDate);
  return { text: `${date}, ${time}`, isLate };
}
