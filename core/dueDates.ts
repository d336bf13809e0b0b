/** When a task is due, as people read it, and whether it is late. The app and the editor's page both follow this rule. */
import { type DateFormat, dateFormat, withCapital } from './dateFormat';
import {
  addSpan,
  clockIn,
  dayIn,
  MILLIS_IN_ONE_DAY,
  MILLIS_IN_ONE_HOUR,
  MILLIS_IN_ONE_MINUTE,
  spanBetween,
} from './time';

export interface Due {
  dueDate: number;
  /** "date_only" means the whole day. */
  dueDateUIOption?: string | null;
  /** The one that the date was chosen in. */
  timeZone?: string | null;
}

/** For tasks that may lack some of it, and for changes of a part. */
export type MaybeDue = { [K in keyof Due]?: Due[K] | null | undefined };

interface ReminderTimes {
  /** Only one that is "relative_to_due" follows the due date. */
  reminderDateUIOption?: string | null;
  reminderDate?: number | null;
  dueDateOffset?: number | null;
}
/**
 * When a reminder rings after the due date has changed: it stays the same time ahead. Null if the due date or its time of
 * day was removed, and the reminder with it. If the former distance isn't known, the one that the reminder was made with is
 * used. Undefined if the change doesn't concern the reminder.
 */
export function followDueDate(
  { reminderDate, reminderDateUIOption, dueDateOffset }: ReminderTimes,
  before: MaybeDue,
  { dueDate, dueDateUIOption, timeZone }: MaybeDue,
): number | null | undefined {
  if (reminderDateUIOption !== 'relative_to_due' || dueDate === undefined) return undefined;
  const hadTime = Boolean(before.dueDate) && before.dueDateUIOption !== 'date_only';
  if (!dueDate || (hadTime && dueDateUIOption === 'date_only')) return null;
  // Without a zone days have 24 hours, as the service can't know the user's clocks.
  const oldZone = before.timeZone ?? 'UTC';
  const offset =
    reminderDate && before.dueDate ? spanBetween(before.dueDate, reminderDate, oldZone) : dueDateOffset;
  return offset == null ? null : addSpan(dueDate, offset, timeZone ?? oldZone);
}

/** Texts of the catalogue in the user's language. Those with braces get their values when a date is written. */
export interface DueWords {
  today: string;
  tomorrow: string;
  yesterday: string;
  /** "3 days ago" is at index 3. */
  daysAgo: readonly string[];
  hoursAgo: readonly string[];
  /** {MONTH_NAME} {DAY_OF_MONTH} */
  date: string;
  /** {MONTH_NAME} {DAY_OF_MONTH}, {YEAR} */
  dateWithYear: string;
  /** {DATE}, {TIME} */
  dateAndTime: string;
}
/** Up to these limits, times are written as "hours ago" and "days ago". A day may have 25 hours. */
export const MOST_HOURS_AGO = 24;
export const MOST_DAYS_AGO = 6;

const fill = (text: string, values: Readonly<Record<string, string | number>>): string =>
  text.replace(/\{(\w+)\}/g, (_, name) => String(values[name] ?? ''));

const kinds = {
  day: { day: 'numeric', month: 'short' },
  dayInFull: { day: 'numeric', month: 'long' },
  month: { month: 'short' },
  year: { year: 'numeric' },
  weekday: { weekday: 'long' },
  time: { timeStyle: 'short' },
} as const satisfies Record<string, Intl.DateTimeFormatOptions>;
type Kind = keyof typeof kinds;

const formats = new Map<string, DateFormat>();
/** For readings of `clockIn`. Each is kept, since making it takes longer than a hundred uses. */
function formatOf(kind: Kind, locale?: string): DateFormat {
  const key = `${locale} ${kind}`;
  let format = formats.get(key);
  if (!format) formats.set(key, (format = dateFormat(locale, { ...kinds[kind], timeZone: 'UTC' })));
  return format;
}
const write = (clock: number, kind: Kind, locale?: string): string => formatOf(kind, locale).format(clock);

const partOf = (type: 'month' | 'year', clock: number, kind: Kind, locale?: string): string =>
  formatOf(kind, locale)
    .formatToParts(clock)
    .find((part) => part.type === type)?.value ?? '';

/**
 * The form of a month's name that is used beside a day, as in the Polish "5 maja". Some languages then shorten it to a
 * number.
 */
const monthBesideDay = (clock: number, locale?: string): string =>
  (['day', 'dayInFull'] as const)
    .map((kind) => partOf('month', clock, kind, locale))
    .find((month) => /\D/.test(month)) ?? write(clock, 'month', locale);

/** Thailand counts its own years. */
export const writeYear = (clock: number, locale?: string): string => partOf('year', clock, 'year', locale);

/** "Dec 24", or "Dec 24, 2027" in another year. Both are readings of `clockIn`. */
export function writeDate(clock: number, now: number, words: DueWords, locale?: string): string {
  const day = new Date(clock);
  // A stored time that no calendar has must not take its list away.
  if (Number.isNaN(day.getTime())) return '';
  const year = day.getUTCFullYear();
  return fill(year === new Date(now).getUTCFullYear() ? words.date : words.dateWithYear, {
    MONTH_NAME: monthBesideDay(clock, locale),
    DAY_OF_MONTH: day.getUTCDate(),
    YEAR: writeYear(clock, locale),
  });
}

/** Whether a time has come; its own minute counts. */
export const isPast = (time: number, now = Date.now()): boolean =>
  Math.floor(time / MILLIS_IN_ONE_MINUTE) <= Math.floor(now / MILLIS_IN_ONE_MINUTE);

/** A day is the same one in every time zone, and late when it is over here. A time is late as soon as it has come. */
export function isLate({ dueDate, dueDateUIOption, timeZone }: Due, now = Date.now()): boolean {
  return dueDateUIOption === 'date_only' ? dayIn(dueDate, timeZone) < dayIn(now) : isPast(dueDate, now);
}
const dayOf = (clock: number) => Math.floor(clock / MILLIS_IN_ONE_DAY);

/** Whether clocks in the task's time zone and here differ at that time. */
export const isElsewhere = ({ dueDate, timeZone }: Due): boolean =>
  clockIn(dueDate, timeZone) !== clockIn(dueDate);

interface WritingOptions {
  locale?: string | undefined;
  now?: number;
  /** Writes times in the time zone that they were chosen in. */
  isOwnZone?: boolean;
}
/**
 * "Today, 6:00 PM", "2 days ago", "Friday", "Mar 5". A day that was chosen in another time zone is told by its date,
 * since "today" might be another day there.
 */
export function writeDueDate(
  due: Due,
  words: DueWords,
  { locale, now = Date.now(), isOwnZone }: WritingOptions = {},
): string {
  const { dueDate, dueDateUIOption, timeZone } = due;
  const isWholeDay = dueDateUIOption === 'date_only';
  const isForeign = isElsewhere(due);
  const zone = isForeign && (isWholeDay || isOwnZone) ? timeZone : undefined;
  const [clock, today] = [clockIn(dueDate, zone), clockIn(now, zone)];
  const days = dayOf(clock) - dayOf(today);
  const isHoursAgo = !zone && days === 0 && !isWholeDay && isPast(dueDate, now);
  const isDaysAgo = !zone && days < -1 && days >= -MOST_DAYS_AGO;

  let text: string;
  if (isHoursAgo)
    text = words.hoursAgo[Math.max(0, Math.floor((now - dueDate) / MILLIS_IN_ONE_HOUR))] ?? words.today;
  else if (isDaysAgo) text = words.daysAgo[-days]!;
  else if (zone || Math.abs(days) > MOST_DAYS_AGO || Number.isNaN(days))
    text = writeDate(clock, today, words, locale);
  else if (days > 1) text = withCapital(write(clock, 'weekday', locale), locale);
  else text = days === 0 ? words.today : days === 1 ? words.tomorrow : words.yesterday;

  if (isWholeDay || ((isHoursAgo || isDaysAgo) && !isForeign)) return text;
  return fill(words.dateAndTime, { DATE: text, TIME: write(clock, 'time', locale) });
}
