/*
 * Words a note's time by the number of local calendar days between it and now, in the current
 * locale.
 */
import { getLocale } from '../i18n';

const DAY = 86_400_000;
const dayOf = (time: number) => new Date(time).setHours(0, 0, 0, 0);

/** The time of day for today, the weekday within a week, else the date. */
export function formatDateToNoteListStyleRelative(time: number, now = Date.now()): string {
  const locale = getLocale();
  // Rounded because a day with a clock change can have 23 or 25 hours: 23 / 24 becomes 1, not 0.
  const days = Math.round((dayOf(now) - dayOf(time)) / DAY);
  if (days === 0) return new Intl.DateTimeFormat(locale, { hour: 'numeric', minute: '2-digit' }).format(time);
  if (days === 1) {
    const text = new Intl.RelativeTimeFormat(locale, { numeric: 'auto' }).format(-1, 'day');
    return text.charAt(0).toLocaleUpperCase(locale) + text.slice(1);
  }
  // Times from tomorrow on give negative days and fall through to the date.
  if (days > 1 && days < 7) return new Intl.DateTimeFormat(locale, { weekday: 'long' }).format(time);
  const isThisYear = new Date(time).getFullYear() === new Date(now).getFullYear();
  return new Intl.DateTimeFormat(locale, {
    day: 'numeric',
    month: 'short',
    ...(!isThisYear && { year: 'numeric' }),
  }).format(time);
}
