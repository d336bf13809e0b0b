/** Dates as the user reads them, in the form of their country: in Britain the day comes before the month. */
import { type DateFormat, dateFormat, withCapital } from '../../core/dateFormat';
import { type DueWords, MOST_DAYS_AGO, MOST_HOURS_AGO, writeDate, writeYear } from '../../core/dueDates';
import { clockIn, MILLIS_IN_ONE_HOUR, MILLIS_IN_ONE_MINUTE } from '../../core/time';
import { getLocale, getSystemLocale, type TextKey, textsOf } from '../i18n';
import { calendarDaysFromNow } from './dates';

type When = Date | number;

const formats = new Map<string, DateFormat>();
/** Reuses formats. Creating one takes longer than a hundred uses, and every row of a list has a date. */
function format(when: When, name: string, options: Intl.DateTimeFormatOptions): string {
  const locale = getSystemLocale();
  const key = `${locale} ${name}`;
  let known = formats.get(key);
  // A format keeps its time zone, and the user may travel. So it gets what clocks show here, as if it were UTC.
  if (!known) formats.set(key, (known = dateFormat(locale, { ...options, timeZone: 'UTC' })));
  const clock = clockIn(Number(when));
  // Show nothing for an impossible time. An error would break the whole list.
  return Number.isNaN(clock) ? '' : known.format(clock);
}
const text = textsOf('Utils');

const SUNDAY = 7;
interface WeekInfo {
  firstDay: number;
}
/** From 0 for Sunday, as dates count them. Not every browser knows where a week begins. */
export function firstWeekday(locale: string): number {
  const known = new Intl.Locale(locale) as { getWeekInfo?: () => WeekInfo; weekInfo?: WeekInfo };
  return ((known.getWeekInfo?.() ?? known.weekInfo)?.firstDay ?? SUNDAY) % SUNDAY;
}

export const formatLongDateForLocale = (date: When): string => format(date, 'long', { dateStyle: 'long' });
export const formatDateNumeric = (date: When): string =>
  format(date, 'numeric', { year: 'numeric', month: 'numeric', day: 'numeric' });
const alone = (date: When, name: string, options: Intl.DateTimeFormatOptions): string =>
  withCapital(format(date, name, options), getSystemLocale());
const formatWeekday = (date: When): string => alone(date, 'weekday', { weekday: 'long' });
/** "Wednesday, March 11" */
export const formatDayName = (date: When): string =>
  alone(date, 'dayName', { weekday: 'long', month: 'long', day: 'numeric' });
/** "March 2026" */
export const formatMonthName = (date: When): string =>
  alone(date, 'monthName', { month: 'long', year: 'numeric' });
export const formatYear = (date: When): string => writeYear(clockIn(Number(date)), getSystemLocale());
/** On the calendar's lines for full hours, the minutes are left out. */
export const formatShortTimeForLocale = (date: When, hasMinutes = true): string =>
  hasMinutes ? format(date, 'time', { timeStyle: 'short' }) : format(date, 'hour', { hour: 'numeric' });
export const formatDateFull = (date: When): string =>
  text('atDateAndTime', { DATE: formatLongDateForLocale(date), TIME: formatShortTimeForLocale(date) });

/** Day and month, with the year unless it is this one. */
export const shortDate = (date: When, now = Date.now()): string =>
  new Date(date).getFullYear() === new Date(now).getFullYear()
    ? format(date, 'day', { day: 'numeric', month: 'short' })
    : format(date, 'dayOfYear', { day: 'numeric', month: 'short', year: 'numeric' });

const tasks = textsOf('Tasks');
const ago = (most: number, key: TextKey<'Tasks'>) =>
  Array.from({ length: most + 1 }, (_, N) => tasks(key, { N }));
const [MONTH_NAME, DAY_OF_MONTH, YEAR] = ['{MONTH_NAME}', '{DAY_OF_MONTH}', '{YEAR}'];
let known: { locale: string; words: DueWords } | undefined;
/** What due dates are written with, here and on the editor's page. */
export function dueWords(): DueWords {
  const locale = getLocale();
  if (known?.locale !== locale)
    known = {
      locale,
      words: {
        today: text('today'),
        tomorrow: text('tomorrow'),
        yesterday: text('yesterday'),
        daysAgo: ago(MOST_DAYS_AGO, 'dueDateDaysLabel'),
        hoursAgo: ago(MOST_HOURS_AGO, 'dueDateHoursLabel'),
        date: tasks('dueDate', { MONTH_NAME, DAY_OF_MONTH }),
        dateWithYear: tasks('dueDateWithYear', { MONTH_NAME, DAY_OF_MONTH, YEAR }),
        dateAndTime: tasks('dueDateAndTime', { DATE: '{DATE}', TIME: '{TIME}' }),
      },
    };
  return known.words;
}
/** A day without its time, as tasks and searches show it. */
export const formatDueDateForEditor = (date: When, now = Date.now()): string =>
  writeDate(clockIn(Number(date)), clockIn(now), dueWords(), getSystemLocale());

/** How long ago, as long as that is easy to grasp, then the date. */
export function formatDateToRelative(date: When, now = Date.now()): string {
  const past = now - Number(date);
  if (past >= 0) {
    if (past < MILLIS_IN_ONE_MINUTE) return text('justNow');
    if (past < MILLIS_IN_ONE_HOUR)
      return text('minuteShortPast', { MINUTES: Math.floor(past / MILLIS_IN_ONE_MINUTE) });
  }
  const days = calendarDaysFromNow(Number(date), now);
  if (days === 0 && past > 0) return text('hourShortPast', { HOURS: Math.floor(past / MILLIS_IN_ONE_HOUR) });
  if (days === 0) return text('today');
  if (days === -1) return text('yesterday');
  if (days === 1) return text('tomorrow');
  return shortDate(date, now);
}
export const formatDateFromNow = formatDateToRelative;

/** The time for today, the weekday within a week, or else the date. None of them becomes wrong while it is shown. */
export function formatDateToNoteListStyleRelative(date: When, now = Date.now()): string {
  const days = -calendarDaysFromNow(Number(date), now);
  if (days === 0) return formatShortTimeForLocale(date);
  if (days === 1) return text('yesterday');
  if (days > 1 && days < 7) return formatWeekday(date);
  return shortDate(date, now);
}

const near: Record<number, TextKey<'Utils'>> = { [-1]: 'yesterdayTime', 0: 'todayTime', 1: 'tomorrowTime' };
/** When a reminder is due, where there is no room for its day and time: the time for today, else the day. */
export const getShortReminderDate = (date: When, now = Date.now()): string =>
  calendarDaysFromNow(Number(date), now) === 0
    ? formatShortTimeForLocale(date)
    : formatDateToRelative(date, now);
/** When a reminder is due: its day and time. */
export function getReminderDate(date: When, now = Date.now()): string {
  const TIME = formatShortTimeForLocale(date);
  const key = near[calendarDaysFromNow(Number(date), now)];
  // The brackets mark words that aren't part of a date pattern.
  return key
    ? text(key, { TIME }).replace(/[[\]]/g, '')
    : tasks('dueDateAndTime', { DATE: shortDate(date, now), TIME });
}
